#pragma once

namespace sample {

// A listening socket on the loopback address.
class Listener {
public:
    explicit Listener(int port = 0, int backlog = 128);  // 0 takes a free port; throws when it is in use
    ~Listener();
    Listener(const Listener&) = delete;
    Listener& operator=(const Listener&) = delete;

    int fd() const { return fd_; }
    int port() const { return port_; }

private:
    int fd_, port_;
};

}  // namespace sample
