#include "sample_servers/listener.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <stdexcept>

#include "engine/services/text.h"

namespace sample {

Listener::Listener(int port, int backlog) : fd_(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    const int on = 1;
    ::setsockopt(fd_, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    socklen_t size = sizeof address;
    if (::bind(fd_, reinterpret_cast<sockaddr*>(&address), size) || ::listen(fd_, backlog) ||
        ::getsockname(fd_, reinterpret_cast<sockaddr*>(&address), &size)) {
        const std::string reason = std::strerror(errno);
        ::close(fd_);
        throw std::runtime_error(engine::Format("can't listen on port {0}: {1}", port, reason));
    }
    port_ = ntohs(address.sin_port);
}

Listener::~Listener() { ::close(fd_); }

}  // namespace sample
