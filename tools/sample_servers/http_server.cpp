#include "sample_servers/http_server.h"

#include <algorithm>
#include <boost/asio.hpp>
#include <boost/beast.hpp>
#include <chrono>
#include <fstream>
#include <stdexcept>

#include "engine/services/files.h"
#include "engine/services/text.h"

namespace asio = boost::asio;
namespace http = boost::beast::http;
using boost::system::error_code;

namespace sample {
namespace {

constexpr std::uint32_t kMostHeaderBytes = 65536;
constexpr std::uint64_t kMostBodyBytes = 256 << 20;
constexpr std::size_t kMostRequestsKept = 10000;

std::string Decode(std::string_view text) {
    auto digit = [](char c) {
        if (c >= '0' && c <= '9') return c - '0';
        c |= 0x20;
        return c >= 'a' && c <= 'f' ? c - 'a' + 10 : -1;
    };
    std::string out;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '%' && i + 2 < text.size() && digit(text[i + 1]) >= 0 && digit(text[i + 2]) >= 0) {
            out += char(digit(text[i + 1]) * 16 + digit(text[i + 2]));
            i += 2;
        } else {
            out += text[i];
        }
    }
    return out;
}

// Returns nothing when the connection ends or sends no HTTP.
std::optional<HttpRequest> ReadRequest(asio::ip::tcp::socket& socket) {
    boost::beast::flat_buffer buffer;
    http::request_parser<http::string_body> parser;
    parser.header_limit(kMostHeaderBytes);
    parser.body_limit(kMostBodyBytes);
    error_code error;
    http::read_header(socket, buffer, parser, error);
    if (error) return std::nullopt;
    if (parser.get()[http::field::expect] == "100-continue")
        http::write(socket, http::response<http::empty_body>(http::status::continue_, 11), error);
    http::read(socket, buffer, parser, error);
    if (error) return std::nullopt;
    const auto& read = parser.get();
    HttpRequest request{.method = std::string(read.method_string()),
                        .target = std::string(read.target()),
                        .path = {},
                        .query = {},
                        .headers = {},
                        .body = read.body()};
    const auto question = request.target.find('?');
    request.path = Decode(request.target.substr(0, question));
    if (question != std::string::npos) request.query = request.target.substr(question + 1);
    for (const auto& field : read)
        request.headers[engine::ToLower(std::string(field.name_string()))] = std::string(field.value());
    return request;
}

struct Range {
    std::uint64_t from, to;  // positions of the first and the last byte
};
// Reads a range header: "bytes=5-", "bytes=5-9" or "bytes=-3". Returns no range for other forms; then the server
// sends the whole file.
std::optional<Range> ParseRange(std::string_view text, std::uint64_t size) {
    if (!text.starts_with("bytes=") || text.find(',') != text.npos) return std::nullopt;
    std::vector<std::string> ends = engine::Split(text.substr(6), '-');
    if (ends.size() != 2) return std::nullopt;
    auto from = engine::ParseInt64(ends[0]), to = engine::ParseInt64(ends[1]);
    if (!from && !to) return std::nullopt;
    if (!from) return Range{size - std::min(size, std::uint64_t(*to)), size - 1};
    return Range{std::uint64_t(*from), to ? std::min(std::uint64_t(*to), size - 1) : size - 1};
}

}  // namespace

struct HttpServer::Connection {
    // Shared, because it takes three file descriptors. All calls wait, so nothing runs it.
    static inline asio::io_context context;
    asio::ip::tcp::socket socket{context};
    std::atomic<bool> ended = false;
    std::thread thread;
};

std::string HttpRequest::Header(const std::string& name) const {
    auto found = headers.find(name);
    return found == headers.end() ? "" : found->second;
}

HttpServer::HttpServer(int port) : mListener(port) {
    mAcceptor = std::thread([this] { Accept(); });
}

HttpServer::~HttpServer() {
    mStopping = true;
    ::shutdown(mListener.fd(), SHUT_RDWR);
    mAcceptor.join();
    for (const auto& connection : mConnections) ::shutdown(connection->socket.native_handle(), SHUT_RDWR);
    for (const auto& connection : mConnections) connection->thread.join();
}

std::string HttpServer::Url(const std::string& path) const {
    return engine::Format("http://127.0.0.1:{0}{1}{2}", Port(), path.starts_with('/') ? "" : "/", path);
}

void HttpServer::ServeFolder(const std::filesystem::path& folder) {
    std::lock_guard guard(mLock);
    mFolder = folder;
}

void HttpServer::Handle(const std::string& path, Handler handler) {
    std::lock_guard guard(mLock);
    if (handler)
        mHandlers[path] = std::move(handler);
    else
        mHandlers.erase(path);
}

void HttpServer::Handle(const std::string& path, HttpReply reply) {
    Handle(path, [reply = std::move(reply)](const HttpRequest&) { return reply; });
}

std::vector<HttpRequest> HttpServer::Requests() const {
    std::lock_guard guard(mLock);
    return mRequests;
}

int HttpServer::Count(const std::string& path) const {
    std::lock_guard guard(mLock);
    return int(std::count_if(mRequests.begin(), mRequests.end(), [&](const auto& r) { return r.path == path; }));
}

void HttpServer::ForgetRequests() {
    std::lock_guard guard(mLock);
    mRequests.clear();
}

void HttpServer::Accept() {
    while (!mStopping) {
        int fd = ::accept4(mListener.fd(), nullptr, nullptr, SOCK_CLOEXEC);
        mConnections.remove_if([](const auto& connection) {
            if (!connection->ended) return false;
            connection->thread.join();
            return true;
        });
        if (fd < 0) {
            if (!mStopping) std::this_thread::sleep_for(std::chrono::milliseconds(10));  // out of file descriptors
            continue;
        }
        Connection& connection = *mConnections.emplace_back(std::make_unique<Connection>());
        connection.socket.assign(asio::ip::tcp::v4(), fd);
        connection.thread = std::thread([this, &connection] {
            Serve(connection);
            error_code ignored;
            connection.socket.shutdown(asio::socket_base::shutdown_both, ignored);
            connection.ended = true;
        });
    }
}

void HttpServer::Serve(Connection& connection) {
    auto& socket = connection.socket;
    error_code ignored;
    socket.set_option(asio::ip::tcp::no_delay(true), ignored);
    const auto request = ReadRequest(socket);
    if (!request) return;
    {
        std::lock_guard guard(mLock);
        if (mRequests.size() >= kMostRequestsKept) mRequests.erase(mRequests.begin());
        mRequests.push_back(*request);
    }
    const HttpReply reply = Answer(*request);
    for (double left = reply.delay; left > 0 && !mStopping; left -= 0.01)
        std::this_thread::sleep_for(std::chrono::duration<double>(std::min(left, 0.01)));
    Send(connection, *request, reply);
}

HttpReply HttpServer::Answer(const HttpRequest& request) {
    if (!request.path.starts_with('/')) return {.status = 400, .body = "not a path\n"};
    Handler handler;
    std::filesystem::path folder;
    {
        std::lock_guard guard(mLock);
        auto found = mHandlers.find(request.path);
        if (found != mHandlers.end()) handler = found->second;
        folder = mFolder;
    }
    try {
        if (handler) return handler(request);
    } catch (const std::exception& error) {
        return {.status = 500, .body = error.what()};
    }
    if (!folder.empty() && (request.method == "GET" || request.method == "HEAD")) {
        auto file = engine::SafeJoin(folder, std::string_view(request.path).substr(1));
        std::error_code error;
        if (file && std::filesystem::is_regular_file(*file, error)) return {.file = *file};
    }
    return {.status = 404, .body = "no such file\n"};
}

void HttpServer::Send(Connection& connection, const HttpRequest& request, const HttpReply& reply) {
    auto& socket = connection.socket;
    error_code error;
    if (reply.raw) {
        asio::write(socket, asio::buffer(*reply.raw), error);
        return;
    }
    int status = reply.status;
    std::ifstream file;
    std::uint64_t size = reply.body.size();
    if (!reply.file.empty()) {
        file.open(reply.file, std::ios::binary | std::ios::ate);
        size = file ? std::uint64_t(file.tellg()) : 0;
        if (!file) status = 404;
    }
    std::uint64_t from = 0, count = size;
    http::response<http::empty_body> head(http::status(status), 11);
    if (reply.ranges && status == 200) {
        head.set(http::field::accept_ranges, "bytes");
        if (auto range = ParseRange(request.Header("range"), size)) {
            if (range->from >= size || range->from > range->to) {
                status = 416, count = 0;
                head.set(http::field::content_range, engine::Format("bytes */{0}", size));
            } else {
                status = 206, from = range->from, count = range->to - range->from + 1;
                head.set(http::field::content_range,
                         engine::Format("bytes {0}-{1}/{2}", range->from, range->to, size));
            }
            head.result(unsigned(status));
        }
    }
    for (const auto& [name, value] : reply.headers) head.insert(name, value);
    head.content_length(count);
    head.keep_alive(false);
    http::response_serializer<http::empty_body> serializer(head);
    http::write_header(socket, serializer, error);
    count = std::min({count, reply.cutAfter.value_or(count), reply.stallAfter.value_or(count)});
    if (request.method == "HEAD") count = 0;
    if (file.is_open()) {
        file.seekg(std::streamoff(from));
        std::vector<char> block(std::min<std::uint64_t>(count, 1 << 20));
        for (std::uint64_t left = count; left > 0 && !error && file; left -= std::uint64_t(file.gcount())) {
            file.read(block.data(), std::streamsize(std::min<std::uint64_t>(left, block.size())));
            asio::write(socket, asio::buffer(block.data(), std::size_t(file.gcount())), error);
        }
    } else if (!error) {
        asio::write(socket, asio::buffer(std::string_view(reply.body).substr(from, count)), error);
    }
    if (!error && reply.stallAfter)
        while (!mStopping) std::this_thread::sleep_for(std::chrono::milliseconds(5));
}

}  // namespace sample
