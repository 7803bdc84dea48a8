#pragma once
#include <atomic>
#include <cstddef>
#include <stdexcept>
#include <string>

namespace engine {

// Codes are of the 10000 family, whatever the system's own numbers are.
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
    int receiveBufferSize = 0;  // 0 leaves the system's
    int sendBufferSize = 0;
    double receiveTimeout = 0;  // seconds; 0 waits without end
    double sendTimeout = 0;
};

// The first address of a host, as text. A silent name server holds the caller for a moment only: then the host's
// last address counts, or it is unknown until the answer has come. Main thread only.
std::string ResolveHost(const std::string& host, AddressFamily family = AddressFamily::IPv4);

// One connection. A reader, a writer and an owner may use it from three threads at once; the object itself must
// outlive their calls. Operations throw SocketError.
class TcpSocket {
public:
    explicit TcpSocket(AddressFamily family = AddressFamily::IPv4);
    ~TcpSocket();
    TcpSocket(const TcpSocket&) = delete;
    TcpSocket& operator=(const TcpSocket&) = delete;

    void Connect(const std::string& host, int port);  // resolves the host first; tries all its addresses
    void Configure(const TcpSettings& settings);      // before the reader and writer start

    std::size_t Available() const;                 // bytes that Read gives at once
    std::size_t Read(void* to, std::size_t room);  // waits for at least one byte; 0 at the end of the stream
    void WriteAll(const void* data, std::size_t size);

    bool WaitForData();  // false: nothing more comes, or EndReading was called

    void EndReading();  // for good, unnoticed by the peer
    void EndWriting();  // for good: the peer reads to the end, later writes fail

    void DropUnsent();  // what hasn't left yet when the connection ends never will

    // Ends the connection for good. Calls of other threads that wait return at once: Read with 0, the others with
    // an error. Harmless when repeated.
    void Shutdown();

    bool Connected() const { return connected_; }  // as the last operation left it: a silent loss goes unnoticed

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
