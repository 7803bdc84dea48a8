/*
 * Checks the TCP client socket and the host lookup against real connections on this machine. Names
 * ending in ".test" go to a replacement of `getaddrinfo`, whose flags let a test make the name
 * server silent or lost. `Listener` plays the server and leaves connections in the queue until the
 * test accepts them. Failures are compared by code through `CodeOf`, and calls that block run on
 * threads of their own, so that the test can read, shut down or change a flag meanwhile.
 */
#include "engine/services/tcp_socket.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <string>
#include <thread>
#include <vector>

#include "engine/services/text.h"
#include "kit/wait.h"
#include "sample_servers/listener.h"

// Replaces the system's name server for hosts that end in ".test". While `isSilent`, it doesn't answer; while
// `isLost`, it finds no host. "two.test" has two addresses: nobody listens at the first one. "six.test" has only
// an IPv6 address, "both.test" has one of each kind.
static std::atomic<bool> isSilent = false, isLost = false;
// Counts the lookups that reach the replaced name server, which shows when an answer came from
// memory.
static std::atomic<int> questions = 0;
// The program's own definition is found before the one in the C library, so the engine's calls
// arrive here. `RTLD_NEXT` finds the library's function, which still does the work for other
// hosts.
extern "C" int getaddrinfo(const char* host, const char* port, const addrinfo* hints, addrinfo** answer) {
    static const auto ask = reinterpret_cast<decltype(&getaddrinfo)>(::dlsym(RTLD_NEXT, "getaddrinfo"));
    if (!host || !std::string_view(host).ends_with(".test")) return ask(host, port, hints, answer);
    // The caller only wants to know whether the text is a numeric address. That needs no name
    // server, so it neither waits nor counts.
    if (hints->ai_flags & AI_NUMERICHOST) return EAI_NONAME;
    ++questions;
    while (isSilent) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    // This is read after the silence ends, so a question that is already waiting can still be made
    // to fail.
    if (isLost) return EAI_AGAIN;
    const bool hasTwo = std::string_view(host) == "two.test";
    // "both.test" shows its IPv6 address unless the caller asks for IPv4 only.
    const bool isNew = std::string_view(host) == "six.test" ||
                       (std::string_view(host) == "both.test" && hints->ai_family != AF_INET);
    const int error = ask(isNew ? "::1" : hasTwo ? "127.0.0.2" : "127.0.0.1", port, hints, answer);
    return error || !hasTwo ? error : ask("127.0.0.1", port, hints, &(*answer)->ai_next);
}

namespace engine {
namespace {

using namespace std::chrono_literals;

// Accepts connections only when the test calls `Accept`.
class Listener : public sample::Listener {
public:
    ~Listener() {
        for (int peer : peers_) ::close(peer);
    }
    // The listener keeps the descriptor and closes it, so callers mustn't close it themselves.
    int Accept() { return peers_.emplace_back(::accept(fd(), nullptr, nullptr)); }
    void CloseLast() {
        ::close(peers_.back());
        // Without this the destructor would close the same number again, which may belong to
        // another file by then.
        peers_.pop_back();
    }

private:
    std::vector<int> peers_;
};

// Returns the code of the `SocketError` that the action throws, or 0 if it succeeds. Other
// exceptions pass through.
int CodeOf(const std::function<void()>& action) {
    try {
        action();
    } catch (const SocketError& error) {
        EXPECT_STRNE(error.what(), "");
        return error.code;
    }
    return 0;
}

TEST(TcpSocket, CarriesBytesBothWays) {
    Listener listener;
    TcpSocket socket;
    EXPECT_FALSE(socket.Connected());
    socket.Connect("localhost", listener.port());
    socket.Configure({true, 32768, 32768, 10, 10});
    EXPECT_TRUE(socket.Connected());
    int peer = listener.Accept();
    int sendsAtOnce = 0;
    socklen_t size = sizeof sendsAtOnce;
    EXPECT_EQ(::getsockopt(socket.socket_, IPPROTO_TCP, TCP_NODELAY, &sendsAtOnce, &size), 0);
    EXPECT_TRUE(sendsAtOnce);

    // More than all buffers between the two sides can hold: the writer has to wait for the reader.
    std::string sent, received;
    while (sent.size() < 1'000'000) sent += Format("{0},", sent.size());
    // `WriteAll` blocks until the peer has read enough. On the test's own thread it would wait for
    // a reader that never starts.
    std::thread writer([&] { socket.WriteAll(sent.data(), sent.size()); });
    std::vector<char> block(65536);
    while (received.size() < sent.size()) {
        ssize_t count = ::read(peer, block.data(), block.size());
        ASSERT_GT(count, 0);
        received.append(block.data(), std::size_t(count));
    }
    writer.join();
    // `EXPECT_EQ` would print both long texts on failure.
    EXPECT_TRUE(received == sent);

    EXPECT_EQ(socket.Available(), 0u);
    EXPECT_EQ(::write(peer, "hello", 5), 5);
    while (socket.Available() < 5) std::this_thread::yield();
    EXPECT_EQ(socket.Read(block.data(), 3), 3u);
    // `Read` returns what is there, here the last 2 of 5 bytes, without waiting to fill the 30.
    EXPECT_EQ(socket.Read(block.data(), 30), 2u);

    listener.CloseLast();
    std::this_thread::sleep_for(10ms);
    EXPECT_TRUE(socket.Connected());  // no operation has noticed it yet
    // Reading 0 bytes means the end of the stream, and only this makes `Connected` false.
    EXPECT_EQ(socket.Read(block.data(), 1), 0u);
    EXPECT_FALSE(socket.Connected());
    // The peer rejects the first bytes, so that a later write fails: with an error, not with a signal.
    EXPECT_TRUE(kit::WaitFor([&] { return CodeOf([&] { socket.WriteAll("x", 1); }) != 0; }));
}

TEST(TcpSocket, ResolveHostDoesNotWaitLongForASilentNameServer) {
    const auto find = [](const char* host) -> std::string {  // returns the address, or the error
        try {
            return ResolveHost(host);
        } catch (const SocketError& error) {
            EXPECT_EQ(error.code, 11001);
            return error.what();
        }
    };
    // The first call for a host waits for two seconds, the others for a tenth of a second.
    EXPECT_TRUE(kit::WaitFor([&] { return find("known.test") == "127.0.0.1"; }));
    // From here on "known.test" can be answered only from the address found before.
    isSilent = true;
    questions = 0;
    const auto begin = std::chrono::steady_clock::now();
    for (int i = 0; i < 2; ++i) EXPECT_EQ(find("known.test"), "127.0.0.1");
    EXPECT_TRUE(find("new.test").starts_with("the name server hasn't answered"));
    EXPECT_LT(std::chrono::steady_clock::now() - begin, 6s);
    // There is one question for each host: the second call for "known.test" doesn't add another
    // while the first is open.
    EXPECT_TRUE(kit::WaitFor([] { return questions == 2; }));
    // Also when the name server gives up and is asked again.
    isLost = true;
    // `isLost` is set before the silence ends, so the waiting question can't succeed in between.
    // The next two lines after the check keep to the same rule in reverse.
    isSilent = false;
    EXPECT_TRUE(kit::WaitFor([&] { return find("new.test").starts_with("unknown host"); }));
    isSilent = true;
    isLost = false;
    const auto again = std::chrono::steady_clock::now();
    EXPECT_TRUE(find("new.test").starts_with("the name server hasn't answered"));
    EXPECT_LT(std::chrono::steady_clock::now() - again, 2s);
    isSilent = false;
    EXPECT_TRUE(kit::WaitFor([&] { return find("new.test") == "127.0.0.1"; }));
    // Only the call after the failure has asked again. Its question is also the one that brings
    // the address at last.
    EXPECT_EQ(questions, 3);
}

TEST(TcpSocket, ConnectCanBeCancelledWhileTheNameServerIsSilent) {
    isSilent = true;
    TcpSocket socket;
    std::atomic<int> code = 0;
    std::thread caller([&] { code = CodeOf([&] { socket.Connect("slow.test", 80); }); });
    // The thread may not have reached `Connect` yet. The call has to end with an error in either
    // case.
    socket.Shutdown();
    EXPECT_TRUE(kit::WaitFor([&] { return code != 0; }));
    // The silence ends only after the check, which proves that `Connect` didn't need the answer.
    isSilent = false;
    caller.join();
}

TEST(TcpSocket, ResolveHostFindsIPv6AddressesToo) {
    for (const char* host : {"::1", "six.test"}) EXPECT_EQ(ResolveHost(host), "::1");
    EXPECT_EQ(ResolveHost("both.test"), "127.0.0.1") << "a game server may listen only there";
}

TEST(TcpSocket, ConnectTriesTheNextAddress) {
    Listener server;
    TcpSocket socket;
    socket.Connect("two.test", server.port());
    EXPECT_TRUE(socket.Connected());
}

TEST(TcpSocket, UnsentDataCanBeDiscarded) {
    // This is more than the buffers on both sides take, so `WriteAll` can't finish while nobody
    // reads.
    const std::string much(50'000'000, 'x');
    std::vector<char> block(1 << 20);
    for (const bool drops : {false, true}) {
        Listener listener;
        const int peer = [&] {
            TcpSocket socket;
            socket.Connect("127.0.0.1", listener.port());
            socket.Configure({.sendTimeout = 0.05});
            EXPECT_EQ(CodeOf([&] { socket.WriteAll(much.data(), much.size()); }), 10060);
            if (drops) socket.DropUnsent();
            socket.Shutdown();
            // The connection is accepted before `socket` is destroyed at the end of this lambda.
            // The system had completed it in the queue, so the writing above could start without
            // `Accept`.
            return listener.Accept();
        }();
        ssize_t count = 1;
        while (count > 0) count = ::read(peer, block.data(), block.size());
        EXPECT_EQ(count, drops ? -1 : 0);  // connection reset, or end of the stream
    }
}

TEST(TcpSocket, ErrorsCarryTheirCodes) {
    // The temporary listener is gone at the end of this statement, so its port refuses
    // connections.
    int closed = Listener().port();
    EXPECT_EQ(CodeOf([&] { TcpSocket().Connect("127.0.0.1", closed); }), 10061);
    EXPECT_EQ(CodeOf([&] { TcpSocket().Connect("255.255.255.255", 80); }), 10051);  // no network leads there
    EXPECT_EQ(CodeOf([&] { TcpSocket().Connect("no.such.host.invalid", 80); }), 11001);
    EXPECT_EQ(CodeOf([&] { TcpSocket().Connect("127.0.0.1", 70000); }), 10022);
    // Well-known failures carry the Winsock numbers, such as 10061 for a refused connection or
    // 10060 for a timeout. Others, like this one, are 10000 plus `errno`.
    EXPECT_EQ(CodeOf([&] { TcpSocket().WriteAll("x", 1); }), 10000 + EPIPE);

    Listener listener;
    TcpSocket socket;
    socket.Connect("127.0.0.1", listener.port());
    socket.Configure({.receiveTimeout = 0.05, .sendTimeout = 0.05});
    char byte;
    EXPECT_EQ(CodeOf([&] { socket.Read(&byte, 1); }), 10060);
    std::string much(50'000'000, 'x');
    EXPECT_EQ(CodeOf([&] { socket.WriteAll(much.data(), much.size()); }), 10060);
    EXPECT_FALSE(socket.Connected());
}

TEST(TcpSocket, ShutdownEndsWaitingCalls) {
    Listener listener;
    TcpSocket socket;
    socket.Connect("127.0.0.1", listener.port());
    // 99 can't result from reading one byte, so the 0 below shows that `Read` has returned.
    std::size_t read = 99;
    int writeCode = 0;
    std::thread reader([&] {
        char byte;
        read = socket.Read(&byte, 1);
    });
    std::thread writer([&] {
        std::string much(50'000'000, 'x');
        writeCode = CodeOf([&] { socket.WriteAll(much.data(), much.size()); });
    });
    // Gives both threads time to get into their blocking calls.
    std::this_thread::sleep_for(50ms);
    socket.Shutdown();
    // A repeated call must be accepted as well.
    socket.Shutdown();
    reader.join();
    writer.join();
    // The waiting read ends as at the end of a stream, the waiting write with an error.
    EXPECT_EQ(read, 0u);
    EXPECT_NE(writeCode, 0);
    EXPECT_FALSE(socket.Connected());

    // This connection attempt gets no answer, because the listener's queue is full.
    sample::Listener full(0, 0);
    TcpSocket first, second;
    // This connection is never accepted, so it keeps the only place in the queue and `second` has
    // to wait.
    first.Connect("127.0.0.1", full.port());
    int connectCode = 0;
    std::thread connector([&] { connectCode = CodeOf([&] { second.Connect("127.0.0.1", full.port()); }); });
    std::this_thread::sleep_for(50ms);
    second.Shutdown();
    connector.join();
    EXPECT_EQ(connectCode, 10000 + ECONNABORTED);
    EXPECT_FALSE(second.Connected());
}

}  // namespace
}  // namespace engine
