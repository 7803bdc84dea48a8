#include "sample_servers/http_server.h"

#include <fcntl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <signal.h>
#include <sys/sendfile.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <stdexcept>

#include "engine/services/files.h"
#include "engine/services/text.h"

namespace sample {
namespace {

constexpr std::size_t kMostHeaderBytes = 65536;
constexpr std::uint64_t kMostBodyBytes = 256 << 20;
constexpr std::size_t kMostRequestsKept = 10000;

bool SendAll(int fd, std::string_view data) {
    while (!data.empty()) {
        ssize_t n = ::send(fd, data.data(), data.size(), MSG_NOSIGNAL);
        if (n < 0 && errno == EINTR) continue;
        if (n <= 0) return false;
        data.remove_prefix(std::size_t(n));
    }
    return true;
}

bool SendFile(int fd, int file, std::uint64_t from, std::uint64_t count) {
    off_t offset = off_t(from);
    while (count > 0) {
        ssize_t n = ::sendfile(fd, file, &offset, std::min<std::uint64_t>(count, 1 << 20));
        if (n < 0 && errno == EINTR) continue;
        if (n <= 0) return false;
        count -= std::uint64_t(n);
    }
    return true;
}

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

// Reads until `buffer` has `size` bytes, including those that it already has. Returns false when the connection
// ends.
bool Fill(int fd, std::string& buffer, std::size_t size) {
    char block[65536];
    while (buffer.size() < size) {
        ssize_t n = ::recv(fd, block, sizeof block, 0);
        if (n < 0 && errno == EINTR) continue;
        if (n <= 0) return false;
        buffer.append(block, std::size_t(n));
    }
    return true;
}

std::optional<HttpRequest> ReadRequest(int fd) {
    std::string buffer;
    std::size_t end;
    while ((end = buffer.find("\r\n\r\n")) == buffer.npos)
        if (buffer.size() > kMostHeaderBytes || !Fill(fd, buffer, buffer.size() + 1)) return std::nullopt;
    HttpRequest request;
    std::vector<std::string> lines = engine::Split(std::string_view(buffer).substr(0, end), '\n');
    std::vector<std::string> words = engine::Split(engine::Trim(lines[0]), ' ');
    if (words.size() != 3 || !words[1].starts_with('/')) return std::nullopt;
    request.method = words[0];
    request.target = words[1];
    auto question = words[1].find('?');
    request.path = Decode(words[1].substr(0, question));
    if (question != std::string::npos) request.query = words[1].substr(question + 1);
    for (std::size_t i = 1; i < lines.size(); ++i) {
        auto colon = lines[i].find(':');
        if (colon != std::string::npos)
            request.headers[engine::ToLower(lines[i].substr(0, colon))] = engine::Trim(lines[i].substr(colon + 1));
    }
    auto length = engine::ParseInt64(request.Header("content-length")).value_or(0);
    if (length < 0 || std::uint64_t(length) > kMostBodyBytes) return std::nullopt;
    if (request.Header("expect") == "100-continue" && !SendAll(fd, "HTTP/1.1 100 Continue\r\n\r\n"))
        return std::nullopt;
    request.body = buffer.substr(end + 4);
    if (!Fill(fd, request.body, std::size_t(length))) return std::nullopt;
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

const char* Reason(int status) {
    switch (status) {
        case 200:
            return "OK";
        case 206:
            return "Partial Content";
        case 302:
            return "Found";
        case 404:
            return "Not Found";
        case 416:
            return "Range Not Satisfiable";
        case 500:
            return "Internal Server Error";
        default:
            return "Status";
    }
}

}  // namespace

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
    for (Connection& connection : mConnections) ::shutdown(connection.fd, SHUT_RDWR);
    for (Connection& connection : mConnections) {
        connection.thread.join();
        ::close(connection.fd);
    }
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
        mConnections.remove_if([](Connection& connection) {
            if (!connection.ended) return false;
            connection.thread.join();
            ::close(connection.fd);
            return true;
        });
        if (fd < 0) {
            if (!mStopping) std::this_thread::sleep_for(std::chrono::milliseconds(10));  // out of file descriptors
            continue;
        }
        Connection& connection = mConnections.emplace_back();
        connection.fd = fd;
        connection.thread = std::thread([this, &connection] {
            Serve(connection.fd);
            ::shutdown(connection.fd, SHUT_RDWR);
            connection.ended = true;
        });
    }
}

void HttpServer::Serve(int fd) {
    sigset_t pipe;  // SIGPIPE must be blocked: `sendfile` has no flag against it
    sigemptyset(&pipe);
    sigaddset(&pipe, SIGPIPE);
    ::pthread_sigmask(SIG_BLOCK, &pipe, nullptr);
    int on = 1;
    ::setsockopt(fd, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    auto request = ReadRequest(fd);
    if (!request) return;
    {
        std::lock_guard guard(mLock);
        if (mRequests.size() >= kMostRequestsKept) mRequests.erase(mRequests.begin());
        mRequests.push_back(*request);
    }
    HttpReply reply = Answer(*request);
    for (double left = reply.delay; left > 0 && !mStopping; left -= 0.01)
        std::this_thread::sleep_for(std::chrono::duration<double>(std::min(left, 0.01)));
    Send(fd, *request, reply);
}

HttpReply HttpServer::Answer(const HttpRequest& request) {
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

void HttpServer::Send(int fd, const HttpRequest& request, const HttpReply& reply) {
    if (reply.raw) {
        SendAll(fd, *reply.raw);
        return;
    }
    int status = reply.status;
    int file = -1;
    std::uint64_t size = reply.body.size();
    if (!reply.file.empty()) {
        file = ::open(reply.file.c_str(), O_RDONLY | O_CLOEXEC);
        off_t end = file < 0 ? -1 : ::lseek(file, 0, SEEK_END);
        size = end < 0 ? 0 : std::uint64_t(end);
        if (end < 0) status = 404;
    }
    std::uint64_t from = 0, count = size;
    std::string headers;
    if (reply.ranges && status == 200) {
        headers = "Accept-Ranges: bytes\r\n";
        if (auto range = ParseRange(request.Header("range"), size)) {
            if (range->from >= size || range->from > range->to) {
                status = 416, count = 0;
                headers += engine::Format("Content-Range: bytes */{0}\r\n", size);
            } else {
                status = 206, from = range->from, count = range->to - range->from + 1;
                headers += engine::Format("Content-Range: bytes {0}-{1}/{2}\r\n", range->from, range->to, size);
            }
        }
    }
    for (const auto& [name, value] : reply.headers) headers += name + ": " + value + "\r\n";
    std::string head = engine::Format("HTTP/1.1 {0} {1}\r\nContent-Length: {2}\r\nConnection: close\r\n{3}\r\n",
                                      status, Reason(status), count, headers);
    count = std::min({count, reply.cutAfter.value_or(count), reply.stallAfter.value_or(count)});
    if (request.method == "HEAD") count = 0;
    bool sent = SendAll(fd, head);
    if (sent)
        sent = file >= 0 ? SendFile(fd, file, from, count)
                         : SendAll(fd, std::string_view(reply.body).substr(from, count));
    if (file >= 0) ::close(file);
    if (sent && reply.stallAfter)
        while (!mStopping) std::this_thread::sleep_for(std::chrono::milliseconds(5));
}

}  // namespace sample
