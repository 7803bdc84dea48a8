#include "engine/screen/web_screen.h"

#include <netinet/tcp.h>
#include <boost/asio.hpp>
#include <boost/beast.hpp>
#include <boost/beast/websocket.hpp>
#include <chrono>
#include <list>
#include <map>
#include <set>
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
constexpr auto kSilence = std::chrono::seconds(3);  // a page says something each second
constexpr std::size_t kLongestMessage = 64 * 1024;

// Takes the same time for each wrong key, so that nobody can find it character by character.
bool SameKey(std::string_view given, std::string_view key) {
    if (given.size() != key.size()) return false;
    unsigned difference = 0;
    for (std::size_t i = 0; i < key.size(); ++i) difference |= unsigned(given[i] ^ key[i]);
    return difference == 0;
}

std::string_view View(beast::string_view text) { return {text.data(), text.size()}; }

// Sounds and pictures like these are packed already.
bool IsPacked(std::string_view type) {
    return type == "image/png" || type == "image/jpeg" || type == "image/webp" || type == "image/gif" ||
           type.starts_with("audio/");
}

std::string_view PathOf(std::string_view target) { return target.substr(0, target.find('?')); }
// `name`: such as "key="
std::string_view ValueIn(std::string_view target, std::string_view name) {
    const auto at = target.find(name);
    if (at == target.npos) return {};
    const std::string_view rest = target.substr(at + name.size());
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
    asio::io_context packing{1};  // destroyed first: visits that wait for a packed file have sockets of `context`
    std::optional<tcp::acceptor> acceptor;
    std::vector<std::shared_ptr<Page>> pages;
    std::list<std::weak_ptr<Visit>> visits;  // oldest first
    std::set<asio::ip::address> known;       // have shown the key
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
    // Returns the open connection of the page that asks for another one; null when there is none.
    std::shared_ptr<Page> LastOf(const Request& request) const;

    // A page that some other web site opens, or a site that gives its own name to this machine's address, must not
    // play.
    bool IsAllowed(const Request& request) const {
        const std::string_view host = View(request[http::field::host]);
        if (!options.key.empty()) return SameKey(ValueIn(View(request.target()), "key="), options.key);
        const std::string_view name = host.substr(0, host.rfind(':'));
        return name == "localhost" || name == options.host || name == "127.0.0.1" || name == "[::1]";
    }
    // Whether another web site asks: it could find out what the game has loaded. Some browsers say the same of the
    // page's own connection, for which `IsOwnPage` is enough.
    static bool IsForeign(const Request& request) {
        const std::string_view site = View(request["Sec-Fetch-Site"]);
        return site == "cross-site" || site == "same-site";  // the latter: another port of this machine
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
        name_ = NameIn(request);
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
        stream_.async_accept(request,
                             [self = shared_from_this(), last = server_.LastOf(request)](error_code error) {
                                 if (error) return;
                                 if (last) last->End();  // lifts its fingers
                                 self->server_.pages.push_back(self);
                                 ++self->server_.screen.pages_;
                                 self->Wait();
                                 self->Read();
                             });
    }

    // Each page chooses a name, and keeps it for its next connection.
    static std::string_view NameIn(const Request& request) { return ValueIn(View(request.target()), "page="); }
    const std::string& name() const { return name_; }
    bool IsHeard() const { return std::chrono::steady_clock::now() < heard_ + kSilence; }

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
            self->heard_ = std::chrono::steady_clock::now();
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
    std::string name_, message_;
    std::chrono::steady_clock::time_point heard_ = std::chrono::steady_clock::now();
    int number_, unseen_ = 0;
    bool waits_ = false, writing_ = false, ended_ = false;
};

std::shared_ptr<WebScreen::Server::Page> WebScreen::Server::LastOf(const Request& request) const {
    const std::string_view name = Page::NameIn(request);
    const auto last = std::ranges::find(pages, name, &Page::name);
    return name.empty() || last == pages.end() ? nullptr : *last;
}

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
        answer_ = {http::status::ok, request_.version()};
        answer_.keep_alive(request_.keep_alive());
        answer_.set("X-Content-Type-Options", "nosniff");
        answer_.set("X-Frame-Options", "DENY");
        // Unlike `IsForeign`, this also protects files that the browser has kept.
        answer_.set("Cross-Origin-Resource-Policy", "same-origin");
        answer_.set("Referrer-Policy", "no-referrer");  // the address may hold the key
        if (playing || isAsset || path == "/") {
            if (!server_.IsAllowed(request_) || (playing && !Server::IsOwnPage(request_)))
                return Refuse(http::status::forbidden,
                              "This address is not complete. Please copy all of it from the game's console.");
            if (!server_.options.key.empty()) server_.known.insert(address_);
        }
        // A page that gets no frames asks for a second connection. While the first one works, it is only slow, and
        // sending everything again would make it slower.
        const bool isSecond = playing && !ValueIn(View(request_.target()), "second=").empty();
        if (const auto last = isSecond ? server_.LastOf(request_) : nullptr; last && last->IsHeard())
            return Refuse(http::status::conflict);
        if (playing)
            return std::make_shared<Page>(server_, stream_.release_socket(), ++server_.lastPage)->Start(request_);
        if (path != "/" && Server::IsForeign(request_)) return Refuse(http::status::forbidden);
        if (request_.method() != http::verb::get && request_.method() != http::verb::head)
            return Refuse(http::status::method_not_allowed);
        file_ = isAsset ? ShownFiles::Find(std::string(path.substr(kAssets.size()))) : FindPageFile(path);
        if (!file_) return Refuse(http::status::not_found);
        answer_.set(http::field::content_type, beast::string_view(file_->type.data(), file_->type.size()));
        if (isAsset) {
            answer_.set(http::field::cache_control, "private, max-age=31536000, immutable");
            answer_.set("Content-Security-Policy", "sandbox");  // a picture opened by itself runs no scripts
            return SendFile();
        }
        const std::string version = Format("\"{0}\"", PageVersion());
        answer_.set(http::field::cache_control, "no-cache");
        answer_.set(http::field::etag, version);
        if (View(request_[http::field::if_none_match]) != version) return SendFile();
        answer_.result(http::status::not_modified);
        Send({});
    }

    void Refuse(http::status status, std::string_view why = {}) {
        answer_.result(status);
        answer_.set(http::field::content_type, "text/plain; charset=utf-8");
        answer_.set(http::field::cache_control, "no-store");
        Send(why);
    }

    void SendFile() {
        if (IsPacked(file_->type) ||
            View(request_[http::field::accept_encoding]).find("gzip") == std::string_view::npos)
            return Send(file_->content);
        answer_.set(http::field::content_encoding, "gzip");
        asio::post(server_.packing, [self = shared_from_this()]() mutable {
            const std::string& packed = self->file_->Packed();
            asio::io_context& context = self->server_.context;
            // Moved, because only the server's thread may destroy a visit.
            asio::post(context, [self = std::move(self), &packed] { self->Send(packed); });
        });
    }

    // `body` must exist until it is sent.
    void Send(std::string_view body) {
        answer_.body() = {body.data(), body.size()};
        answer_.prepare_payload();
        if (request_.method() == http::verb::head) answer_.body() = {};
        serializer_.emplace(answer_);
        SendPiece();
    }

    // Each piece may take its own time: on a slow connection, a large file needs minutes.
    void SendPiece() {
        stream_.expires_after(kPatience);
        http::async_write_some(stream_, *serializer_, [self = shared_from_this()](error_code error, std::size_t) {
            if (error) return;
            if (!self->serializer_->is_done()) return self->SendPiece();
            if (self->answer_.keep_alive()) self->Read();
        });
    }

    Server& server_;
    beast::tcp_stream stream_;
    asio::ip::address address_;
    beast::flat_buffer buffer_{kLongestMessage};
    Request request_;
    std::shared_ptr<const PageFile> file_;
    http::response<http::span_body<const char>> answer_;
    std::optional<http::response_serializer<http::span_body<const char>>> serializer_;
};

// Closes the oldest visit from the address with the most visits; from one that has shown the key only when there
// is no other. So nobody can keep others out with many idle connections, which would also use up the process's
// file descriptors.
void WebScreen::Server::MakeRoom() {
    constexpr std::size_t kMostVisits = 64;
    visits.remove_if([](const auto& visit) { return visit.expired(); });
    if (visits.size() < kMostVisits) return;
    std::map<asio::ip::address, int> counts;
    for (const auto& visit : visits) ++counts[visit.lock()->address()];
    const auto least = std::ranges::min_element(visits, {}, [&](const auto& visit) {
        const asio::ip::address& address = visit.lock()->address();
        return std::pair(known.contains(address), -counts[address]);
    });
    least->lock()->Close();
    visits.erase(least);
}

void WebScreen::Server::Accept() {
    acceptor->async_accept([this](error_code error, tcp::socket socket) {
        if (error) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));  // out of file descriptors
        } else {
            socket.set_option(tcp::no_delay(true), error);
            // Leaves little in the system's buffers, so that pings get through while a long message is on its way,
            // and the server sees how fast a file arrives.
            constexpr int kWaitingBytes = 64 * 1024;
            setsockopt(socket.native_handle(), IPPROTO_TCP, TCP_NOTSENT_LOWAT, &kWaitingBytes,
                       sizeof kWaitingBytes);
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
    const auto run = [](const char* name, asio::io_context& context) {
        return std::make_unique<Worker>(name, [name, &context](Worker& self) {
            const auto work = asio::make_work_guard(context);  // there may be nothing to do at times
            const std::stop_callback stop(self.Token(), [&] { context.stop(); });
            while (!self.Stopping()) Guard(name, [&] { context.run(); });
        });
    };
    worker_ = run("the screen's server", server_->context);
    packer_ = run("the screen's packer", server_->packing);
}

WebScreen::~WebScreen() {  // the threads end before the server that they run
    worker_.reset();
    packer_.reset();
}

void WebScreen::Send(std::shared_ptr<const FrameData> frame) {
    asio::post(server_->context, [server = server_.get(), frame = std::move(frame)] {
        const auto pages = server->pages;  // a failed write removes its page
        for (const auto& page : pages) page->Send(*frame);
    });
}

}  // namespace engine
