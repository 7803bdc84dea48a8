#pragma once
#include <atomic>
#include <functional>
#include <memory>
#include <string>

#include "engine/screen/frame_data.h"
#include "engine/services/worker.h"

namespace engine {

// Offers the page, and sends frames to all browsers that show it. A thread of its own does this: a slow page never
// holds up the game, and gets fewer frames, but always new ones. Another thread packs files, or frames would wait
// for it.
class WebScreen {
public:
    struct Options {
        std::string host = "127.0.0.1";
        int port = 18090;  // or the next free one
        std::string key;   // must be part of the address that a browser opens; empty: none is needed
    };
    // A message of a page (page_input.h), or an empty text when the page has closed. Called by the thread of
    // the server. Returns false to close the page.
    using Listener = std::function<bool(int page, std::string message)>;

    // Throws when no port is free.
    WebScreen(const Options& options, Listener listener);
    ~WebScreen();

    int port() const { return port_; }
    bool IsWatched() const { return pages_ > 0; }
    bool WantsFrame() const { return waiting_ > 0; }  // a page has drawn what it got, and waits for the next frame
    void Send(std::shared_ptr<const FrameData> frame);

private:
    struct Server;
    std::atomic<int> pages_ = 0, waiting_ = 0;
    int port_ = 0;
    std::unique_ptr<Server> server_;
    std::unique_ptr<Worker> worker_, packer_;
};

}  // namespace engine
