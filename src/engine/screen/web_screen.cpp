#include "engine/screen/web_screen.h"

#include <netinet/tcp.h>
#include <zlib.h>
#include <boost/asio.hpp>
#include <boost/beast.hpp>
#include <boost/beast/websocket.hpp>
#include <chrono>
#include <list>
#include <map>
#include <stop_token>
#include <vector>

#include "engine/objects/frame.h"
#include "engine/screen/page_files.h"
#include "engine/screen/page_state.h"
#include "engine/screen/shown_files.h"
#include "engine/services/json.h"
#include "engine/services/log.h"
#include "engine/services/text.h"

namespace engine {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using boost::system::error_code;
using tcp = asio::ip::tcp;
using Request = http::request<http::empty_body>;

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

std::string Gzip(const std::string& content) {
    constexpr int kWithGzipHeader = 16 + MAX_WBITS, kMemory = 8;
    z_stream stream{};
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, kWithGzipHeader, kMemory, Z_DEFAULT_STRATEGY);
    std::string packed(deflateBound(&stream, content.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(content.data()));
    stream.avail_in = uInt(content.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = uInt(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

// Pictures like these are packed already.
bool IsPacked(std::string_view type) {
    return type == "image/png" || type == "image/jpeg" || type == "image/webp" || type == "image/gif";
}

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
    std::list<std::weak_ptr<Visit>> visits;  // oldest first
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
    void MakeRoom();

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
        : server_(server), stream_(std::move(socket)), state_(number), number_(number) {}

    void Start(const Request& request) {
        // Leaves little in the system's buffers, so that pings get through while a long message is on its way.
        constexpr int kWaitingBytes = 64 * 1024;
        setsockopt(beast::get_lowest_layer(stream_).socket().native_handle(), IPPROTO_TCP, TCP_NOTSENT_LOWAT,
                   &kWaitingBytes, sizeof kWaitingBytes);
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
            } else if (!text.empty() && !self->server_.listener(self->number_, text)) {
                return self->End();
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
    Visit(Server& server, tcp::socket socket)
        : server_(server), stream_(std::move(socket)), address_(AddressOf(stream_.socket())) {}

    void Read() {
        request_ = {};
        stream_.expires_after(kPatience);
        http::async_read(stream_, buffer_, request_, [self = shared_from_this()](error_code error, std::size_t) {
            if (!error) self->Answer();
        });
    }
    void Close() { stream_.close(); }
    const asio::ip::address& address() const { return address_; }

private:
    static asio::ip::address AddressOf(const tcp::socket& socket) {
        error_code error;
        return socket.remote_endpoint(error).address();
    }

    void Answer() {
        const std::string_view path = PathOf(View(request_.target()));
        constexpr std::string_view kAssets = "/files/";
        const bool playing = beast::websocket::is_upgrade(request_), isAsset = path.starts_with(kAssets);
        if (const bool needsKey = playing || isAsset || path == "/";
            needsKey && (!server_.IsAllowed(request_) || (playing && !IsOwnPage(request_))))
            return Send(http::status::forbidden,
                        {"text/plain; charset=utf-8",
                         "This address is not complete. Please copy all of it from the game's console."});
        if (playing)
            return std::make_shared<Page>(server_, stream_.release_socket(), ++server_.lastPage)->Start(request_);
        if (request_.method() != http::verb::get && request_.method() != http::verb::head)
            return Send(http::status::method_not_allowed, {});
        const auto file =
            isAsset ? ShownFiles::Find(std::string(path.substr(kAssets.size()))) : FindPageFile(path);
        if (!file) return Send(http::status::not_found, {});
        if (isAsset) return Send(http::status::ok, *file, "private, max-age=31536000, immutable");
        const std::string version = Format("\"{0}\"", PageVersion());
        const bool isKnown = View(request_[http::field::if_none_match]) == version;
        Send(isKnown ? http::status::not_modified : http::status::ok, isKnown ? PageFile{file->type, ""} : *file,
             "no-cache", version);
    }

    void Send(http::status status, const PageFile& file, const char* caching = "no-store",
              const std::string& version = "") {
        answer_ = http::response<http::string_body>(status, request_.version());
        answer_.set(http::field::content_type, beast::string_view(file.type.data(), file.type.size()));
        answer_.set(http::field::cache_control, caching);
        if (!version.empty()) answer_.set(http::field::etag, version);
        answer_.set("X-Content-Type-Options", "nosniff");
        answer_.set("X-Frame-Options", "DENY");
        answer_.set("Referrer-Policy", "no-referrer");  // the address may hold the key
        answer_.keep_alive(request_.keep_alive());
        const bool packs = !file.content.empty() && !IsPacked(file.type) &&
                           View(request_[http::field::accept_encoding]).find("gzip") != std::string_view::npos;
        if (packs) answer_.set(http::field::content_encoding, "gzip");
        answer_.body() = packs ? Gzip(file.content) : file.content;
        answer_.prepare_payload();
        if (request_.method() == http::verb::head) answer_.body().clear();
        stream_.expires_after(kPatience);  // the request may have come late
        http::async_write(stream_, answer_, [self = shared_from_this()](error_code error, std::size_t) {
            if (!error && self->answer_.keep_alive()) self->Read();
        });
    }

    Server& server_;
    beast::tcp_stream stream_;
    asio::ip::address address_;
    beast::flat_buffer buffer_{kLongestMessage};
    Request request_;
    http::response<http::string_body> answer_;
};

// Closes the oldest visit from the address with the most visits. So nobody can keep others out with many idle
// connections, which would also use up the process's file descriptors.
void WebScreen::Server::MakeRoom() {
    constexpr std::size_t kMostVisits = 64;
    visits.remove_if([](const auto& visit) { return visit.expired(); });
    if (visits.size() < kMostVisits) return;
    std::map<asio::ip::address, int> counts;
    for (const auto& visit : visits) ++counts[visit.lock()->address()];
    const auto most = std::ranges::max_element(counts, {}, [](const auto& entry) { return entry.second; });
    std::ranges::find_if(visits, [&](const auto& visit) { return visit.lock()->address() == most->first; })
        ->lock()
        ->Close();
}

void WebScreen::Server::Accept() {
    acceptor->async_accept([this](error_code error, tcp::socket socket) {
        if (error) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));  // out of file descriptors
        } else {
            socket.set_option(tcp::no_delay(true), error);
            MakeRoom();
            const auto visit = std::make_shared<Visit>(*this, std::move(socket));
            visits.push_back(visit);
            visit->Read();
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
