/*
 * Runs web downloads and uploads against small servers inside the test process: first WebRequest,
 * which is polled, then HttpGet, which blocks its caller, and last the sample server itself. A
 * test registers replies by path, starts a request and calls WaitFor(), which runs frames until
 * the request is done. HttpGet hands its bytes and their offset to a sink; Received is the sink
 * that keeps them for comparison. Replies can be cut, delayed or stalled to imitate broken
 * servers. WebRequest::SecondsOfSilence is static, so the tests that shorten it set it back to 30
 * before they end.
 */
#include "engine/services/web.h"

#include <gtest/gtest.h>

#include <netinet/in.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <stdexcept>
#include <thread>

#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "engine/services/worker.h"
#include "kit/temp_folder.h"
#include "kit/wait.h"
#include "sample_servers/http_server.h"
#include "sample_servers/listener.h"

namespace engine {
namespace {

using sample::HttpReply;
using SteadyClock = std::chrono::steady_clock;

// Frame(0) comes before each look at Done(), because a request publishes its result only when it
// is polled. Without it the wait would run into its limit.
bool WaitFor(WebRequest& request) {
    // Some answers here are many MiB long, and a busy machine may need a while for them. A test
    // that passes doesn't wait any longer because of this limit.
    constexpr std::chrono::minutes kForLargeAnswers(5);
    return kit::WaitFor([&] { return Frame(0), request.Done(); }, kForLargeAnswers);
}

TEST(WebRequest, ShowsItsResultOnlyWhenPolled) {
    sample::HttpServer server;
    server.Handle("/a", HttpReply{.body = "hello"});
    auto request = WebRequest::Get(server.Url("/a?x=1"));
    while (server.Count("/a") == 0) std::this_thread::yield();
    // The server has counted the request, and the pause gives its answer time to arrive. Done() is
    // still false afterwards because nothing has polled yet, not because the answer is slow.
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_FALSE(request->Done());
    EXPECT_TRUE(request->Text().empty());
    ASSERT_TRUE(WaitFor(*request));
    EXPECT_EQ(request->Text(), "hello");
    EXPECT_EQ(request->Error(), "");
    EXPECT_EQ(request->Status(), 200);
    EXPECT_EQ(request->Progress(), 1);
    // The handler is registered as "/a" and matches although the address has a query; the server
    // keeps the query apart from the path.
    EXPECT_EQ(server.Requests()[0].query, "x=1");
}

TEST(WebRequest, ReachesThisMachineWithoutAProxy) {
    sample::HttpServer server;
    server.Handle("/a", HttpReply{.body = "hello"});
    ::setenv("http_proxy", "http://127.0.0.1:1/", 1);
    // No server is expected at port 1, so a request that went through this proxy would fail. The
    // body "hello" proves a direct connection.
    const auto request = WebRequest::Get(server.Url("/a"));
    // This must not be an ASSERT: that would leave the function at once, and http_proxy would stay
    // set for the tests that follow.
    EXPECT_TRUE(WaitFor(*request));
    ::unsetenv("http_proxy");
    EXPECT_EQ(request->Text(), "hello");
}

TEST(WebRequest, ReportsEveryKindOfFailure) {
    const kit::TempFolder folder;
    // Created empty and then stretched to 66 MiB, so that a stall after 65 MiB lies inside the
    // file.
    WriteFileAtomically(folder / "large", std::string_view());
    std::filesystem::resize_file(folder / "large", 66 << 20);  // takes no room on the disk
    sample::HttpServer server;
    server.Handle("/garbage", HttpReply{.raw = "\x01\x02 nothing like HTTP"});
    server.Handle("/cut", HttpReply{.body = std::string(1000, 'x'), .cutAfter = 10});
    server.Handle("/error", HttpReply{.status = 500, .body = "why"});
    // The last MiB is never sent, so this answer can't complete and the request can end only with
    // an error.
    server.Handle("/endless", HttpReply{.file = folder / "large", .stallAfter = 65 << 20});
    server.Handle("/nowhere", HttpReply{.status = 302});
    // A redirect must not lead from a server to a file of this machine. The list below also asks
    // for the same file directly.
    server.Handle("/local", HttpReply{.status = 302, .headers = {{"Location", "file:///etc/hostname"}}});
    // Redirects to itself, so the client has to stop following at some point and report an error.
    server.Handle("/ring", HttpReply{.status = 302, .headers = {{"Location", "/ring"}}});
    // Beside the handled paths there are an unknown path, a port where no server is expected, a
    // file address and a text that is no address.
    const std::string urls[] = {server.Url("/garbage"), server.Url("/cut"),     server.Url("/error"),
                                server.Url("/endless"), server.Url("/nowhere"), server.Url("/local"),
                                server.Url("/ring"),    server.Url("/missing"), "http://127.0.0.1:1/",
                                "file:///etc/hostname", "not an address",       ""};
    for (const std::string& url : urls) {
        auto request = WebRequest::Get(url);
        // Even an address that can be refused at once fails only at a later poll, so callers see
        // the same order of events for each kind of failure.
        EXPECT_FALSE(request->Done()) << url;
        ASSERT_TRUE(WaitFor(*request)) << url;
        EXPECT_NE(request->Error(), "") << url;
        // None of these addresses uses https, so a message that speaks of it would mislead.
        EXPECT_EQ(request->Error().find("https"), std::string::npos) << request->Error();
        // An error status doesn't discard the page: its status and body can be read beside the
        // error text.
        if (url.ends_with("/error")) {
            EXPECT_EQ(request->Status(), 500);
            EXPECT_EQ(request->Text(), "why");
        }
    }
}

TEST(WebRequest, FollowsRedirects) {
    sample::HttpServer server;
    // The location is a bare path, which has to be resolved against the address of the first
    // request.
    server.Handle("/old", HttpReply{.status = 302, .headers = {{"Location", "/new"}}});
    server.Handle("/new", HttpReply{.body = "moved"});
    auto request = WebRequest::Get(server.Url("/old"));
    ASSERT_TRUE(WaitFor(*request));
    EXPECT_EQ(request->Text(), "moved");
}

TEST(WebRequest, PostsBytesAndForms) {
    sample::HttpServer server;
    // Sends the body back, so the content of the answer shows which bytes the server received.
    server.Handle("/post", [](const sample::HttpRequest& r) { return HttpReply{.body = r.body}; });
    Bytes bytes(3000000, 7);
    // A zero byte near the start would cut the upload to five bytes if it were handled as a C
    // string anywhere on the way.
    bytes[5] = 0;
    auto raw = WebRequest::Post(server.Url("/post"), bytes, "text/plain");
    ASSERT_TRUE(WaitFor(*raw));
    EXPECT_EQ(raw->Content(), bytes);
    EXPECT_EQ(server.Requests()[0].Header("content-type"), "text/plain");

    // The first field has a file name and a type, the second just a value. The bytes 1, 0, 2 again
    // put a zero in the middle.
    auto form =
        WebRequest::PostForm(server.Url("/post"), {{"file", {1, 0, 2}, "77.png", "image/png"}, {"n", {'5'}}});
    ASSERT_TRUE(WaitFor(*form));
    std::string text = form->Text();
    EXPECT_TRUE(server.Requests()[1].Header("content-type").starts_with("multipart/form-data; boundary="));
    // The length 5 counts \x01, \0, \x02, \r and \n. Without it the string would end before the
    // zero byte and the test would check less.
    EXPECT_NE(text.find("name=\"file\"; filename=\"77.png\"\r\nContent-Type: image/png\r\n\r\n" +
                        std::string("\x01\0\x02\r\n", 5)),
              text.npos);
    // Without a file name the part goes straight from its name to the blank line and the value.
    EXPECT_NE(text.find("name=\"n\"\r\n\r\n5\r\n"), text.npos);
}

TEST(WebRequest, ProgressGrowsWhileBytesArrive) {
    sample::HttpServer server;
    server.Handle("/half", HttpReply{.body = std::string(100000, 'x'), .stallAfter = 50000});
    // With no length given, the end of the connection marks the end of the answer, and the whole
    // MiB has to be there by then.
    std::string partial = "HTTP/1.1 200 OK\r\n\r\n" + std::string(1 << 20, 'x');  // without Content-Length
    server.Handle("/open", HttpReply{.raw = partial});
    auto request = WebRequest::Get(server.Url("/half"));
    // Polls directly, since this request won't be done. 50000 of 100000 bytes is exactly 0.5,
    // which a float can hold, so comparing with == works.
    EXPECT_TRUE(kit::WaitFor([&] { return PollWebRequests(), request->Progress() == 0.5f; }));
    EXPECT_FALSE(request->Done());
    auto other = WebRequest::Get(server.Url("/open"));  // not delayed by the unfinished request
    ASSERT_TRUE(WaitFor(*other));
    EXPECT_EQ(other->Content().size(), std::size_t(1 << 20));
    request.reset();  // aborts the transfer: nothing is left to wait for
    PollWebRequests();
}

TEST(WebRequest, MayBeDestroyedAtAnyMoment) {
    sample::HttpServer server;
    server.Handle("/a", HttpReply{.body = "hello"});
    server.Handle("/stall", HttpReply{.body = std::string(100, 'x'), .stallAfter = 50});
    std::vector<std::shared_ptr<WebRequest>> held;
    for (int i = 0; i < 60; ++i) {
        // Multiples of 3 ask for the answer that stalls, the others for the short one, so requests
        // are destroyed in different states.
        held.push_back(WebRequest::Get(server.Url(i % 3 ? "/a" : "/stall")));
        // Each odd round drops one held request at a changing position. Round 1 holds two and
        // drops index 1; round 3 holds three and drops index 0. Half of the 60 are left at the
        // end.
        if (i % 2) held.erase(held.begin() + i % int(held.size()));
        if (i % 5 == 0) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        if (i % 7 == 0) PollWebRequests();
    }
    Worker::JoinAll();  // as at quit
    PollWebRequests();
    // After JoinAll() a single poll has to settle each request that is left: with its body if that
    // had arrived, otherwise with an error.
    for (const auto& request : held)
        EXPECT_TRUE(request->Done() && (request->Text() == "hello" || request->Error() != ""));
    // Joining the workers is not final: a request made afterwards has to work again.
    auto later = WebRequest::Get(server.Url("/a"));
    ASSERT_TRUE(WaitFor(*later));
    EXPECT_EQ(later->Text(), "hello");
}

TEST(WebRequest, FailsWhenNoByteIsSentOrReceived) {
    sample::HttpServer server;
    // Three kinds of silence follow: no answer for a long time, an answer that stops after 50
    // bytes, and an upload that nobody reads.
    server.Handle("/late", HttpReply{.body = "x", .delay = 30});
    server.Handle("/stall", HttpReply{.body = std::string(100, 'x'), .stallAfter = 50});
    sample::Listener deaf;  // accepts the connection but never reads from it
    const std::string nobody = Format("http://127.0.0.1:{0}/", deaf.port());
    WebRequest::SecondsOfSilence = 0.4;
    // 20 MiB is more than socket buffers usually take, so the last request gets stuck while it is
    // still sending.
    const std::shared_ptr<WebRequest> requests[] = {WebRequest::Get(server.Url("/late")),
                                                    WebRequest::Get(server.Url("/stall")),
                                                    WebRequest::Post(nobody, Bytes(20 << 20))};
    for (const auto& request : requests) {
        // EXPECT instead of ASSERT, so that the limit is set back below even after a failure.
        EXPECT_TRUE(WaitFor(*request)) << request->Url();
        EXPECT_EQ(request->Error(), "no byte was sent or received for 0.4 seconds");
    }
    WebRequest::SecondsOfSilence = 30;
}

TEST(WebRequest, KeepsSlowUploadsRunning) {
    sample::Listener listener;
    const int small = 64 << 10;  // with a larger buffer the system would accept the whole upload at once
    // Accepted connections inherit the buffer size of the listening socket, so it has to be set
    // before the request connects.
    setsockopt(listener.fd(), SOL_SOCKET, SO_RCVBUF, &small, sizeof small);
    std::vector<char> piece(60000);
    // 60 pieces of at most 60000 bytes are 3.6 million, less than the 5 MiB of the upload. The
    // sender therefore still has data left when the loop ends.
    const int kPieces = 60;
    // When a busy machine delays the test for too long, it starts again with a longer limit.
    bool isDelayed = true;
    // Each round doubles the limit, 0.4, 0.8 and so on, until one runs without a delay.
    for (double limit = 0.4; isDelayed; limit *= 2) {
        WebRequest::SecondsOfSilence = limit;
        auto request = WebRequest::Post(Format("http://127.0.0.1:{0}/", listener.port()), Bytes(5 << 20));
        const int connection = accept(listener.fd(), nullptr, nullptr);
        isDelayed = false;
        int pieces = 0;
        for (auto last = SteadyClock::now(); pieces < kPieces; ++pieces) {
            // Zero or less means that the request has closed its connection, so it gave up too
            // early.
            if (read(connection, piece.data(), piece.size()) <= 0) break;
            // With a limit of 0.4 each pause is 0.02 seconds, and 60 of them take 1.2. The upload
            // thus lasts three times the limit while no single gap comes near it.
            std::this_thread::sleep_for(std::chrono::duration<double>(limit / 20));
            const auto now = SteadyClock::now();
            // std::exchange returns the time of the previous piece and stores the new one. A gap
            // above half the limit makes the round worthless, because the request might then give
            // up rightly.
            isDelayed |= now - std::exchange(last, now) > std::chrono::duration<double>(limit / 2);
        }
        EXPECT_TRUE(pieces == kPieces || isDelayed) << "gave up after " << pieces << " pieces";
        close(connection);
    }
    WebRequest::SecondsOfSilence = 30;
}

// Behaves like a partly downloaded file: each call cuts it at the offset and appends. With 150000
// bytes held, offset 150000 goes on behind them, while offset 0 throws them away and starts again.
// The sink points to this object, which therefore has to outlive the download.
struct Received {
    std::string file;
    HttpSink Sink() {
        return [this](std::int64_t offset, std::string_view data) {
            file.resize(std::size_t(offset));
            file += data;
        };
    }
};

TEST(HttpGet, ResumesOrStartsAgainDependingOnTheServer) {
    kit::TempFolder folder;
    std::string content;
    // The letters repeat after 23, so bytes at a wrong offset show up unless the shift is a
    // multiple of 23.
    for (int i = 0; i < 200000; ++i) content += char('a' + i % 23);
    WriteFileAtomically(folder / "sub/big file", content);
    sample::HttpServer server;
    server.ServeFolder(folder.Path());
    // This path ignores the requested range and sends the whole file with status 200, where the
    // served folder answers 206 with the rest.
    server.Handle("/whole", HttpReply{.file = folder / "sub/big file", .ranges = false});
    for (const char* path : {"/sub/big%20file", "/whole"}) {
        // Starts with the first 150000 bytes, as if an earlier download had been interrupted
        // there.
        Received received{content.substr(0, 150000)};
        HttpResult result = HttpGet(server.Url(path), 150000, received.Sink());
        EXPECT_TRUE(result.Ok()) << result.error;
        EXPECT_EQ(result.status, path == std::string("/whole") ? 200 : 206);
        EXPECT_TRUE(received.file == content);
        EXPECT_EQ(server.Requests().back().Header("range"), "bytes=150000-");
    }
    Received received;
    EXPECT_TRUE(HttpGet(server.Url("/whole"), 0, received.Sink()).Ok());
    EXPECT_TRUE(received.file == content);
    // A download from the start sends no range at all.
    EXPECT_EQ(server.Requests().back().Header("range"), "");
}

TEST(HttpGet, KeepsTheBytesBeforeAnErrorAndSkipsErrorPages) {
    kit::TempFolder folder;
    WriteFileAtomically(folder / "f", std::string("0123456789"));
    sample::HttpServer server;
    server.ServeFolder(folder.Path());
    server.Handle("/cut", HttpReply{.file = folder / "f", .cutAfter = 4});
    // Underscores stand for the bytes held before the call, which tells them from new ones. "/cut"
    // from 2 sends the four bytes 2 to 5, giving "__2345"; "/f" from 10 has nothing left to send,
    // so 416 leaves the file as it was.
    struct {
        const char* path;
        int from;
        int status;
        const char* file;
    } cases[] = {
        {"/cut", 0, 200, "0123"},  {"/cut", 2, 206, "__2345"},      {"/f", 10, 416, "__________"},
        {"/missing", 0, 404, ""},  {"/../f", 0, 200, "0123456789"},  // the client resolves ".." itself
        {"/%2e%2e/f", 0, 404, ""},
    };
    for (const auto& c : cases) {
        Received received{std::string(std::size_t(c.from), '_')};
        HttpResult result = HttpGet(server.Url(c.path), c.from, received.Sink());
        EXPECT_EQ(result.status, c.status) << c.path;
        // A cut answer has a good status, 200 or 206, and is an error nevertheless. Just the case
        // that ends with the ten bytes may have no error text.
        EXPECT_EQ(result.error.empty(), received.file == "0123456789") << c.path;
        EXPECT_EQ(received.file, c.file) << c.path;
    }
    // Nobody answers, so the status stays 0 and there is nothing to hand to the missing sink.
    EXPECT_EQ(HttpGet("http://127.0.0.1:1/", 0, nullptr).status, 0);
    // An exception of the sink reaches the caller of HttpGet instead of turning into an error
    // text.
    EXPECT_THROW(HttpGet(server.Url("/f"), 0, [](auto, auto) { throw std::runtime_error("disk full"); }),
                 std::runtime_error);
}

TEST(HttpGet, UsesTheConnectionOfTheThreadsLastDownload) {
    sample::Listener listener;
    int connections = 0;
    std::thread server([&] {
        // The length tells the client where the answer ends while the connection stays open,
        // without which it couldn't be used again.
        const std::string_view answer = "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nhi";
        // Serves one connection until the client closes it, then accepts the next. A negative
        // result of accept() ends the loop.
        for (int fd = 0; (fd = accept(listener.fd(), nullptr, nullptr)) >= 0; close(fd)) {
            ++connections;
            char request[4096];
            while (read(fd, request, sizeof request) > 0) send(fd, answer.data(), answer.size(), MSG_NOSIGNAL);
        }
    });
    // The downloads have a thread of their own because the kept connection is closed when that
    // thread ends. This ends the read() loop of the server; otherwise server.join() would wait for
    // it.
    std::thread([&] {
        const std::string url = Format("http://127.0.0.1:{0}/", listener.port());
        for (int i = 0; i < 3; ++i) {
            Received received;
            EXPECT_TRUE(HttpGet(url, 0, received.Sink()).Ok());
            EXPECT_EQ(received.file, "hi");
        }
    }).join();
    // Wakes the accept() that the server is waiting in and makes it fail. The counter is read
    // after the join, so it needs no lock.
    shutdown(listener.fd(), SHUT_RDWR);
    server.join();
    EXPECT_EQ(connections, 1);
}

TEST(HttpGet, GivesUpOnSilentServersAndStopsOnRequest) {
    sample::HttpServer server;
    server.Handle("/late", HttpReply{.body = "x", .delay = 30});
    server.Handle("/stall", HttpReply{.body = std::string(100, 'x'), .stallAfter = 50});
    const auto begin = SteadyClock::now();
    Received received;
    // Here the limit for the start of the answer is short and the one for pauses within it long.
    // The next call swaps them for an answer that begins and then stalls.
    HttpResult late = HttpGet(server.Url("/late"), 0, received.Sink(), {}, {0.2, 30});
    EXPECT_NE(late.error, "");
    EXPECT_EQ(late.status, 0);
    HttpResult stall = HttpGet(server.Url("/stall"), 0, received.Sink(), {}, {30, 0.2});
    EXPECT_NE(stall.error, "");
    EXPECT_EQ(received.file.size(), 50u);
    // Counts to 2 because the call before has already asked for this path once. The download stops
    // as soon as the server has seen this one.
    HttpResult stopped =
        HttpGet(server.Url("/stall"), 0, received.Sink(), [&] { return server.Count("/stall") == 2; });
    EXPECT_TRUE(stopped.stopped);
    EXPECT_FALSE(stopped.Ok());
    // Shows that neither the long limits nor the delay of the server were waited for.
    EXPECT_LT(SteadyClock::now() - begin, std::chrono::seconds(30));
}

TEST(SampleHttpServer, AnswersBesideManyConnectionsAndOddRequests) {
    rlimit before{};
    getrlimit(RLIMIT_NOFILE, &before);
    // Both ends of the 300 connections belong to this process, which takes up to 600 descriptors
    // and fits into 1024. The old limit is restored at the end.
    const rlimit usual{std::min(before.rlim_max, rlim_t(1024)), before.rlim_max};
    setrlimit(RLIMIT_NOFILE, &usual);
    sample::HttpServer server;
    server.Handle("/a", HttpReply{.body = "hello"});
    std::vector<int> connections;
    for (int i = 0; i < 300; ++i) {
        connections.push_back(socket(AF_INET, SOCK_STREAM, 0));
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_port = htons(std::uint16_t(server.Port()));
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        ASSERT_EQ(connect(connections.back(), reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    }
    // The target has no leading slash. The server has to answer it with 400 and go on working.
    const std::string_view odd = "GET ?x HTTP/1.1\r\n\r\n";
    send(connections.back(), odd.data(), odd.size(), 0);
    char answer[12] = {};
    // MSG_WAITALL waits for the full 12 bytes, the length of "HTTP/1.1 400", even if they arrive
    // in pieces.
    EXPECT_EQ(recv(connections.back(), answer, sizeof answer, MSG_WAITALL), int(sizeof answer));
    EXPECT_EQ(std::string_view(answer, sizeof answer), "HTTP/1.1 400");
    Received received;
    // The 300 connections are still open here, and they must not keep a new one from its answer.
    EXPECT_TRUE(HttpGet(server.Url("/a"), 0, received.Sink()).Ok());
    for (const int connection : connections) close(connection);
    setrlimit(RLIMIT_NOFILE, &before);
}

}  // namespace
}  // namespace engine
