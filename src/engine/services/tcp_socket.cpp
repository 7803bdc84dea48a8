#include "engine/services/tcp_socket.h"

#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstring>
#include <future>
#include <map>
#include <thread>
#include <utility>
#include <vector>

#include "engine/services/text.h"

using namespace std::chrono_literals;

namespace engine {
namespace {

int CodeOf(int systemError) {
    switch (systemError) {
        case ENETUNREACH:
            return SocketError::kNetworkUnreachable;
        case ETIMEDOUT:
            return SocketError::kTimedOut;
        case ECONNREFUSED:
            return SocketError::kRefused;
        default:
            return 10000 + systemError;
    }
}

struct Address {
    sockaddr_storage storage{};
    socklen_t size = 0;
};

using Families = std::vector<int>;
// Returns the host's addresses of the first of the families in which it has any.
std::vector<Address> Resolve(const std::string& host, const std::string& port, const Families& families,
                             int flags) {
    addrinfo hints{};
    hints.ai_socktype = SOCK_STREAM;
    hints.ai_flags = flags | AI_NUMERICSERV;
    addrinfo* list = nullptr;
    std::vector<Address> addresses;
    if (host.empty()) return addresses;
    for (const int family : families) {
        hints.ai_family = family;
        const int error = ::getaddrinfo(host.c_str(), port.c_str(), &hints, &list);
        if (error == 0 || error == EAI_AGAIN) break;  // EAI_AGAIN: the name server is silent
    }
    for (addrinfo* item = list; item; item = item->ai_next) {
        Address& address = addresses.emplace_back();
        std::memcpy(&address.storage, item->ai_addr, item->ai_addrlen);
        address.size = item->ai_addrlen;
    }
    if (list) ::freeaddrinfo(list);
    return addresses;
}

int SystemFamily(AddressFamily family) { return family == AddressFamily::IPv6 ? AF_INET6 : AF_INET; }

std::string TextOf(const Address& address) {
    char text[NI_MAXHOST] = "";
    ::getnameinfo(reinterpret_cast<const sockaddr*>(&address.storage), address.size, text, sizeof text, nullptr, 0,
                  NI_NUMERICHOST);
    return text;
}

// Resolves a host on another thread, because a name server may take half a minute and can't be interrupted. A
// caller that stops waiting just leaves the thread behind: it uses none of our data.
using Answer = std::future<std::vector<Address>>;
Answer LookUp(const std::string& host, const std::string& port, const Families& families) {
    std::packaged_task<std::vector<Address>()> task([=] { return Resolve(host, port, families, 0); });
    Answer answer = task.get_future();
    std::thread(std::move(task)).detach();
    return answer;
}

}  // namespace

std::string ResolveHost(const std::string& host) {
    const Families families{AF_INET, AF_INET6};
    if (const auto numeric = Resolve(host, "0", families, AI_NUMERICHOST); !numeric.empty())
        return TextOf(numeric[0]);
    struct Host {
        Answer asked;         // the running query; valid until its answer is taken
        std::string address;  // last known address
        bool isNew = true;
    };
    static std::map<std::string, Host> hosts;
    Host& known = hosts[host];
    if (!known.asked.valid()) known.asked = LookUp(host, "0", families);
    // Waits only briefly, because the frame stands still meanwhile. The next call uses an answer that arrives
    // later.
    const auto patience = std::exchange(known.isNew, false) ? 2000ms : 100ms;
    if (known.asked.wait_for(patience) == std::future_status::ready)
        if (const auto addresses = known.asked.get(); !addresses.empty()) known.address = TextOf(addresses[0]);
    if (known.address.empty())
        throw SocketError(SocketError::kHostNotFound,
                          known.asked.valid() ? Format("the name server hasn't answered yet for \"{0}\"", host)
                                              : Format("unknown host \"{0}\"", host));
    return known.address;
}

TcpSocket::TcpSocket(AddressFamily family) : family_(SystemFamily(family)) {
    socket_ = ::socket(family_, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (socket_ < 0) Fail(errno);
    wakeUp_ = ::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    if (wakeUp_ < 0) {
        int reason = errno;
        ::close(socket_);
        Fail(reason);
    }
}

TcpSocket::~TcpSocket() {
    ::close(socket_);
    ::close(wakeUp_);
}

void TcpSocket::Fail(int systemError) {
    connected_ = false;
    throw SocketError(CodeOf(systemError), std::strerror(systemError));
}

// Waits until the socket is ready or shut down. Throws after `timeout` seconds; 0 means no limit.
void TcpSocket::WaitFor(short events, double timeout) {
    pollfd files[] = {{socket_, events, 0}, {wakeUp_, POLLIN, 0}};
    auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(timeout);
    for (;;) {
        int wait = -1;
        if (timeout > 0) {
            auto left = std::chrono::ceil<std::chrono::milliseconds>(end - std::chrono::steady_clock::now());
            if (left.count() <= 0) Fail(ETIMEDOUT);
            wait = int(left.count());
        }
        int ready = ::poll(files, 2, wait);
        if (ready > 0) return;
        if (ready < 0 && errno != EINTR) Fail(errno);
    }
}

void TcpSocket::Connect(const std::string& host, int port) {
    if (port < 1 || port > 65535) Fail(EINVAL);
    std::string service = ToText(port);
    std::vector<Address> addresses = Resolve(host, service, {family_}, AI_NUMERICHOST);
    if (addresses.empty()) {
        Answer answer = LookUp(host, service, {family_});
        while (answer.wait_for(20ms) != std::future_status::ready)
            if (ShutDown()) Fail(ECONNABORTED);
        addresses = answer.get();
    }
    if (addresses.empty()) throw SocketError(SocketError::kHostNotFound, Format("unknown host \"{0}\"", host));

    int error = 0;
    for (const Address& address : addresses) {
        const auto connect = [&] {
            const auto* to = reinterpret_cast<const sockaddr*>(&address.storage);
            return ::connect(socket_, to, address.size) == 0 ? 0 : errno;
        };
        error = connect();
        // After a refused address, Linux answers the next call with this error, whatever its address.
        if (error == ECONNABORTED) error = connect();
        if (error == EINPROGRESS || error == EINTR) {
            WaitFor(POLLOUT, 0);
            socklen_t size = sizeof error;
            ::getsockopt(socket_, SOL_SOCKET, SO_ERROR, &error, &size);
        }
        if (ShutDown()) Fail(ECONNABORTED);
        if (error == 0) {
            connected_ = true;
            if (ShutDown()) Fail(ECONNABORTED);  // in case `Shutdown` came after the check above
            return;
        }
    }
    Fail(error);
}

void TcpSocket::Configure(const TcpSettings& settings) {
    auto set = [this](int level, int name, int value) {
        if (::setsockopt(socket_, level, name, &value, sizeof value) != 0) Fail(errno);
    };
    set(IPPROTO_TCP, TCP_NODELAY, settings.noDelay);
    if (settings.receiveBufferSize > 0) set(SOL_SOCKET, SO_RCVBUF, settings.receiveBufferSize);
    if (settings.sendBufferSize > 0) set(SOL_SOCKET, SO_SNDBUF, settings.sendBufferSize);
    receiveTimeout_ = settings.receiveTimeout;
    sendTimeout_ = settings.sendTimeout;
}

std::size_t TcpSocket::Available() const {
    int count = 0;
    return ::ioctl(socket_, FIONREAD, &count) == 0 && count > 0 ? std::size_t(count) : 0;
}

std::size_t TcpSocket::Read(void* to, std::size_t room) {
    if (room == 0) return 0;
    while (!ShutDown()) {
        ssize_t count = ::recv(socket_, to, room, 0);
        if (count > 0) return std::size_t(count);
        if (count == 0) break;
        if (errno == EAGAIN)
            WaitFor(POLLIN, receiveTimeout_);
        else if (errno != EINTR)
            Fail(errno);
    }
    connected_ = false;
    return 0;
}

bool TcpSocket::WaitForData() {
    WaitFor(POLLIN, 0);
    return !ShutDown() && Available() > 0;
}

void TcpSocket::WriteAll(const void* data, std::size_t size) {
    auto from = static_cast<const char*>(data);
    while (size > 0) {
        if (ShutDown()) Fail(ECONNABORTED);
        ssize_t count = ::send(socket_, from, size, MSG_NOSIGNAL);
        if (count >= 0) {
            from += count;
            size -= std::size_t(count);
        } else if (errno == EAGAIN) {
            WaitFor(POLLOUT, sendTimeout_);
        } else if (errno != EINTR) {
            Fail(errno);
        }
    }
}

void TcpSocket::EndReading() { ::shutdown(socket_, SHUT_RD); }
void TcpSocket::EndWriting() { ::shutdown(socket_, SHUT_WR); }

void TcpSocket::DropUnsent() {
    const linger atOnce{.l_onoff = 1, .l_linger = 0};
    ::setsockopt(socket_, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
}

void TcpSocket::Shutdown() {
    shut_ = true;
    connected_ = false;
    std::uint64_t one = 1;
    [[maybe_unused]] ssize_t written = ::write(wakeUp_, &one, sizeof one);
    ::shutdown(socket_, SHUT_RDWR);
}

}  // namespace engine
