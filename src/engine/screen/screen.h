#pragma once
#include <string>

namespace engine {

// Shows the client in a browser, where it can also be touched. Without an open screen, nothing is drawn.
struct Screen {
    // `place` is an address of this machine and a port, such as "127.0.0.1:18090"; if the port is in use, the
    // screen takes the next free one. Returns the address to open in a browser. When other machines can reach the
    // screen, the address contains a key, without which they can't. Throws when the place can't be used.
    static std::string Open(const std::string& place);
    static void Close();
    static bool IsWatched();  // a page is open
    static void ShowFrame();  // called by each frame
};

}  // namespace engine
