#pragma once
#include <atomic>
#include <cstddef>
#include <stdexcept>
#include <string>

namespace engine {

// `code` is one of these constants, or 10000 plus the system's error number.
struct SocketError : std::runtime_error {
    static constexpr int kNetworkUnreachable = 10051;
    static constexpr int kTimedOut = 10060;
    static constexpr int kRefused = 10061;
    static constexpr int kHostNotFound = 11001;

    SocketError(int code, const std::string& text) : std::runtime_error(text), code(code) {}
    int code;
};

enum class AddressFamily { IPv4, IPv6 };

struct TcpSettings {
    bool noDelay = false;
    int receiveBufferSize = 0;  // bytes; 0 keeps the system's default
    int sendBufferSize = 0;
    double receiveTimeout = 0;  // seconds; 0 means no limit
    double sendTimeout = 0;
};

// Returns the first address of a host as text: an IPv6 address only when the host has no other one. When the name
// server is silent or doesn't know the host, returns the host's last address, or throws if there is none. Blocks
// for up to 2 seconds at a host's first call, for 0.1 at the others. Main thread only.
std::string ResolveHost(const std::string& host);

// One TCP connection. A reader, a writer and an owner may use it from three threads at the same time. The object
// must outlive their calls. Operations throw SocketError.
class TcpSocket {
public:
    explicit TcpSocket(AddressFamily family = AddressFamily::IPv4);
    ~TcpSocket();
    TcpSocket(const TcpSocket&) = delete;
    TcpSocket& operator=(const TcpSocket&) = delete;

    void Connect(const std::string& host, int port);  // resolves the host first; tries all its addresses
    void Configure(const TcpSettings& settings);      // before the reader and writer start

    std::size_t Available() const;                 // number of bytes that Read returns without waiting
    std::size_t Read(void* to, std::size_t room);  // waits for at least one byte; 0 at the end of the stream
    void WriteAll(const void* data, std::size_t size);

    bool WaitForData();  // false when nothing is left to read: at the end of the stream or after EndReading

    void EndReading();  // permanent; the peer doesn't notice
    void EndWriting();  // permanent; the peer can still read what was sent, later writes fail

    void DropUnsent();  // from now on, data that is unsent when the connection ends is discarded

    // Ends the connection for good. Calls that wait on other threads return at once: Read returns 0, WaitForData
    // false, the others throw. May be called repeatedly.
    void Shutdown();

    bool Connected() const { return connected_; }  // state after the last operation; a silent loss isn't noticed

private:
    void WaitFor(short events, double timeout);
    bool ShutDown() const { return shut_; }
    [[noreturn]] void Fail(int systemError);

    int family_;
    int socket_ = -1;
    int wakeUp_ = -1;  // readable once the socket is shut down
    std::atomic<bool> connected_ = false;
    std::atomic<bool> shut_ = false;
    double receiveTimeout_ = 0;
    double sendTimeout_ = 0;
};

}  // namespace engine
