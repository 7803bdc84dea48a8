#include "engine/screen/web_screen.h"

#include <boost/asio.hpp>
#include <boost/beast.hpp>
#include <boost/beast/websocket.hpp>
#include <chrono>
#include <stop_token>
#include <vector>

#include "engine/objects/frame.h"
#include "engine/screen/page_files.h"
#include "engine/screen/page_state.h"
#include "engine/services/json.h"
#include "engine/services/log.h"
#include "engine/services/text.h"

namespace engine {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using boost::system::error_code;
using tcp = asio::ip::tcp;
using Request = http::request<http::string_body>;

namespace {

constexpr auto kPatience = std::chrono::seconds(30);
constexpr std::size_t kLongestMessage = 64 * 1024;

// Takes the same time for each wrong key, so that nobody can find it character by character.
bool SameKey(std::string_view given, std::string_view key) {
    if (given.size() != key.size()) return false;
    unsigned difference = 0;
    for (std::size_t i = 0; i < key.size(); ++i) difference |= unsigned(given[i] ^ key[i]);
    return difference == 0;
}

std::string_view View(beast::string_view text) { return {text.data(), text.size()}; }

std::string_view PathOf(std::string_view target) { return target.substr(0, target.find('?')); }
std::string_view KeyOf(std::string_view target) {
    const auto at = target.find("key=");
    if (at == target.npos) return {};
    const std::string_view rest = target.substr(at + 4);
    return rest.substr(0, rest.find('&'));
}

}  // namespace

struct WebScreen::Server {
    class Page;
    class Visit;

    WebScreen& screen;
    Options options;
    Listener listener;
    asio::io_context context{1};
    std::optional<tcp::acceptor> acceptor;
    std::vector<std::shared_ptr<Page>> pages;
    int lastPage = 0;

    Server(WebScreen& s, const Options& o, Listener l) : screen(s), options(o), listener(std::move(l)) {}

    // Returns the port.
    int Open() {
        const auto address = asio::ip::make_address(options.host);
        constexpr int kMostTries = 100;
        for (int tries = 0;; ++tries) {
            try {
                acceptor.emplace(context, tcp::endpoint(address, std::uint16_t(options.port + tries)));
                return acceptor->local_endpoint().port();
            } catch (const boost::system::system_error& error) {
                if (error.code() != asio::error::address_in_use || tries == kMostTries) throw;
            }
        }
    }
    void Accept();

    // A page that some other web site opens, or a site that gives its own name to this machine's address, must not
    // play.
    bool IsAllowed(const Request& request) const {
        const std::string_view host = View(request[http::field::host]);
        if (!options.key.empty()) return SameKey(KeyOf(View(request.target())), options.key);
        const std::string_view name = host.substr(0, host.rfind(':'));
        return name == "localhost" || name == options.host || name == "127.0.0.1" || name == "[::1]";
    }
    static bool IsOwnPage(const Request& request) {
        const std::string_view origin = View(request[http::field::origin]),
                               host = View(request[http::field::host]);
        return origin.substr(std::min(origin.find("//") + 2, origin.size())) == host && !host.empty();
    }
};

// A browser that shows the game.
class WebScreen::Server::Page : public std::enable_shared_from_this<Page> {
public:
    Page(Server& server, tcp::socket socket, int number)
        : server_(server), stream_(std::move(socket)), number_(number) {}

    void Start(const Request& request) {
        auto timeout = beast::websocket::stream_base::timeout::suggested(beast::role_type::server);
        // A browser answers pings even while its page sleeps. A phone that has left the network doesn't: its
        // fingers must be lifted.
        timeout.idle_timeout = kPatience;
        timeout.keep_alive_pings = true;
        stream_.set_option(timeout);
        beast::websocket::permessage_deflate compression;
        compression.server_enable = !server_.options.key.empty();  // phones have slower connections
        compression.compLevel = 1;
        stream_.set_option(compression);
        stream_.read_message_max(kLongestMessage);
        stream_.binary(true);
        stream_.async_accept(request, [self = shared_from_this()](error_code error) {
            if (error) return;
            self->server_.pages.push_back(self);
            ++self->server_.screen.pages_;
            self->Wait();
            self->Read();
        });
    }

    void Send(const FrameData& frame) {
        if (!waits_) return;
        waits_ = false;
        --server_.screen.waiting_;
        ++unseen_;
        message_ = state_.Update(frame);
        writing_ = true;
        stream_.async_write(asio::buffer(message_), [self = shared_from_this()](error_code error, std::size_t) {
            self->writing_ = false;
            if (error) return self->End();
            self->Wait();
        });
    }

private:
    // Waits for another frame unless the page still has to draw two.
    void Wait() {
        constexpr int kMostUnseen = 2;
        if (waits_ || writing_ || ended_ || unseen_ >= kMostUnseen) return;
        waits_ = true;
        ++server_.screen.waiting_;
    }

    void Read() {
        stream_.async_read(received_, [self = shared_from_this()](error_code error, std::size_t) {
            if (error) return self->End();
            const std::string text = beast::buffers_to_string(self->received_.data());
            self->received_.clear();
            if (text.starts_with("{\"seen\"")) {
                self->unseen_ = std::max(0, self->unseen_ - 1);
                self->Wait();
            } else if (!text.empty()) {
                self->server_.listener(self->number_, text);
            }
            self->Read();
        });
    }

    void End() {
        if (std::exchange(ended_, true)) return;
        if (std::exchange(waits_, false)) --server_.screen.waiting_;
        --server_.screen.pages_;
        std::erase(server_.pages, shared_from_this());
        server_.listener(number_, "");
        error_code ignored;
        beast::get_lowest_layer(stream_).socket().close(ignored);
    }

    Server& server_;
    beast::websocket::stream<beast::tcp_stream> stream_;
    beast::flat_buffer received_;
    PageState state_;
    std::string message_;
    int number_, unseen_ = 0;
    bool waits_ = false, writing_ = false, ended_ = false;
};

// A connection that asks for files, until it becomes a page.
class WebScreen::Server::Visit : public std::enable_shared_from_this<Visit> {
public:
    Visit(Server& server, tcp::socket socket) : server_(server), stream_(std::move(socket)) {}

    void Read() {
        request_ = {};
        stream_.expires_after(kPatience);
        http::async_read(stream_, buffer_, request_, [self = shared_from_this()](error_code error, std::size_t) {
            if (!error) self->Answer();
        });
    }

private:
    void Answer() {
        const std::string_view path = PathOf(View(request_.target()));
        const bool playing = beast::websocket::is_upgrade(request_);
        if (const bool needsKey = playing || path == "/";
            needsKey && (!server_.IsAllowed(request_) || (playing && !IsOwnPage(request_))))
            return Send(http::status::forbidden,
                        {"", "text/plain; charset=utf-8",
                         "This address is not complete. Please copy all of it from the game's console."});
        if (playing)
            return std::make_shared<Page>(server_, stream_.release_socket(), ++server_.lastPage)->Start(request_);
        if (request_.method() != http::verb::get && request_.method() != http::verb::head)
            return Send(http::status::method_not_allowed, {});
        const PageFile* file = FindPageFile(path);
        Send(file ? http::status::ok : http::status::not_found, file ? *file : PageFile{});
    }

    void Send(http::status status, const PageFile& file) {
        answer_ = http::response<http::span_body<const char>>(status, request_.version());
        answer_.set(http::field::content_type, beast::string_view(file.type.data(), file.type.size()));
        answer_.set(http::field::cache_control, "no-cache");
        answer_.set("X-Content-Type-Options", "nosniff");
        answer_.set("X-Frame-Options", "DENY");
        answer_.set("Referrer-Policy", "no-referrer");  // the address may hold the key
        answer_.keep_alive(request_.keep_alive());
        answer_.body() = {file.content.data(), file.content.size()};
        answer_.prepare_payload();
        if (request_.method() == http::verb::head) answer_.body() = {};
        stream_.expires_after(kPatience);  // the request may have come late
        http::async_write(stream_, answer_, [self = shared_from_this()](error_code error, std::size_t) {
            if (!error && self->answer_.keep_alive()) self->Read();
        });
    }

    Server& server_;
    beast::tcp_stream stream_;
    beast::flat_buffer buffer_{kLongestMessage};
    Request request_;
    http::response<http::span_body<const char>> answer_;
};

void WebScreen::Server::Accept() {
    acceptor->async_accept([this](error_code error, tcp::socket socket) {
        if (error) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));  // out of file descriptors
        } else {
            socket.set_option(tcp::no_delay(true), error);
            std::make_shared<Visit>(*this, std::move(socket))->Read();
        }
        Accept();
    });
}

WebScreen::WebScreen(const Options& options, Listener listener)
    : server_(std::make_unique<Server>(*this, options, std::move(listener))) {
    port_ = server_->Open();
    server_->Accept();
    worker_ = std::make_unique<Worker>("screen", [server = server_.get()](Worker& self) {
        const std::stop_callback stop(self.Token(), [&] { server->context.stop(); });
        while (!self.Stopping()) Guard("the screen's server", [&] { server->context.run(); });
    });
}

WebScreen::~WebScreen() { worker_.reset(); }  // before the server that it runs

void WebScreen::Send(std::shared_ptr<const FrameData> frame) {
    asio::post(server_->context, [server = server_.get(), frame = std::move(frame)] {
        const auto pages = server->pages;  // a failed write removes its page
        for (const auto& page : pages) page->Send(*frame);
    });
}

}  // namespace engine
