#pragma once
#include <atomic>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "sample_servers/listener.h"

namespace sample {

struct HttpRequest {
    std::string method;
    std::string target;  // as sent, with the query
    std::string path;    // decoded, without the query
    std::string query;
    std::map<std::string, std::string> headers;  // names in lower case
    std::string body;

    std::string Header(const std::string& name) const;  // empty when missing
};

struct HttpReply {
    int status = 200;
    std::string body{};
    std::filesystem::path file{};  // sent in place of `body` when set
    std::map<std::string, std::string> headers{};

    bool ranges = true;                         // false: ignores range requests and sends everything
    double delay = 0;                           // seconds before the first byte
    std::optional<std::uint64_t> cutAfter{};    // closes the connection after this many bytes of the body
    std::optional<std::uint64_t> stallAfter{};  // sends this many bytes, then nothing until the server stops
    std::optional<std::string> raw{};           // these bytes are the whole answer, headers included
};

// A small HTTP server on the loopback interface. Each connection has a thread, which also runs the handlers.
class HttpServer {
public:
    using Handler = std::function<HttpReply(const HttpRequest&)>;

    explicit HttpServer(int port = 0);  // 0 takes a free port
    ~HttpServer();
    HttpServer(const HttpServer&) = delete;
    HttpServer& operator=(const HttpServer&) = delete;

    int Port() const { return mListener.port(); }
    std::string Url(const std::string& path = "/") const;  // "http://127.0.0.1:port/path"

    void ServeFolder(const std::filesystem::path& folder);  // serves its files for all paths without a handler
    void Handle(const std::string& path, Handler handler);  // replaces an earlier handler; null removes it
    void Handle(const std::string& path, HttpReply reply);

    std::vector<HttpRequest> Requests() const;  // the latest requests, oldest first
    int Count(const std::string& path) const;
    void ForgetRequests();

private:
    struct Connection;
    void Accept();
    void Serve(Connection& connection);
    HttpReply Answer(const HttpRequest& request);
    void Send(Connection& connection, const HttpRequest& request, const HttpReply& reply);

    Listener mListener;
    std::atomic<bool> mStopping = false;
    std::thread mAcceptor;
    std::list<std::unique_ptr<Connection>>
        mConnections;          // for the accepting thread only, and after its end for the destructor
    mutable std::mutex mLock;  // guards the members below
    std::filesystem::path mFolder;
    std::map<std::string, Handler> mHandlers;
    std::vector<HttpRequest> mRequests;
};

}  // namespace sample
