#include "engine/screen/screen.h"

#include <boost/asio.hpp>
#include <map>
#include <mutex>
#include <random>
#include <sstream>

#include "engine/objects/frame.h"
#include "engine/objects/post.h"
#include "engine/objects/single.h"
#include "engine/screen/frame_data.h"
#include "engine/screen/page_input.h"
#include "engine/screen/web_screen.h"
#include "engine/services/device.h"
#include "engine/services/prefs.h"
#include "engine/services/text.h"

namespace engine {

namespace asio = boost::asio;

namespace {

struct OpenScreen : Single<OpenScreen> {
    bool wasWatched = false;
    std::mutex mutex;
    std::map<int, std::size_t> waiting;  // by page: bytes of the messages that no frame has applied yet
    std::unique_ptr<WebScreen> web;
};

// Called by the thread of the server; see `WebScreen::Listener`.
bool Receive(int page, std::string message) {
    constexpr std::size_t kMostWaiting = 4 << 20;  // a page that floods the game is closed
    OpenScreen& screen = *OpenScreen::Instance();
    const std::lock_guard lock(screen.mutex);
    const std::size_t waiting = screen.waiting[page] += message.size();
    Post([page, message = std::move(message)] {
        {
            OpenScreen& screen = *OpenScreen::Instance();
            const std::lock_guard lock(screen.mutex);
            screen.waiting[page] -= message.size();
            if (message.empty()) screen.waiting.erase(page);
        }
        ApplyPageInput(page, message);
    });
    return waiting < kMostWaiting;
}

// Returns the same key in each run, so that a page comes back after a restart of the game.
std::string TheKey() {
    constexpr const char* kDigits = "0123456789abcdef";
    constexpr const char* kStored = "screenKey";
    std::string key = Prefs::GetText(kStored);
    if (!key.empty()) return key;
    std::random_device random;
    for (int i = 0; i < 32; ++i) key += kDigits[random() & 15];
    Prefs::SetText(kStored, key);
    return key;
}

// The address by which other machines in the network reach this one.
asio::ip::address OwnAddress() {
    asio::io_context context;
    asio::ip::udp::socket socket(context);
    boost::system::error_code error;
    // Sends nothing: the system only chooses the address from which it would reach other networks.
    socket.connect({asio::ip::make_address("192.0.2.1"), 9}, error);
    return error ? asio::ip::address_v4::loopback() : socket.local_endpoint().address();
}

}  // namespace

std::string Screen::Open(const std::string& place) {
    const auto colon = place.rfind(':');
    const int port = colon == place.npos ? 0 : ParseInt(place.substr(colon + 1)).value_or(0);
    std::string host = place.substr(0, colon);
    if (host.starts_with('[') && host.ends_with(']')) host = host.substr(1, host.size() - 2);  // IPv6
    boost::system::error_code error;
    asio::ip::address address = asio::ip::make_address(host == "localhost" ? "127.0.0.1" : host, error);
    if (error || port < 1 || port > 65535)
        throw std::invalid_argument(Format("\"{0}\" is no address with a port, such as 127.0.0.1:18090", place));
    const std::string key = address.is_loopback() ? "" : TheKey();
    OpenScreen& screen = *OpenScreen::Instance();
    screen.web = std::make_unique<WebScreen>(WebScreen::Options{address.to_string(), port, key}, Receive);
    Device().imageEffects = true;
    if (address.is_unspecified()) address = OwnAddress();
    std::ostringstream text;
    text << "http://" << asio::ip::tcp::endpoint(address, std::uint16_t(screen.web->port())) << '/';
    if (!key.empty()) text << "?key=" << key;
    return text.str();
}

void Screen::Close() {
    if (OpenScreen::Exists()) OpenScreen::Instance()->web.reset();
}

bool Screen::IsWatched() {
    return OpenScreen::Exists() && OpenScreen::Instance()->web && OpenScreen::Instance()->web->IsWatched();
}

void Screen::ShowFrame() {
    if (!OpenScreen::Exists()) return;
    OpenScreen& screen = *OpenScreen::Instance();
    const bool isWatched = IsWatched();
    if (std::exchange(screen.wasWatched, isWatched) && !isWatched) ForgetFrames();
    if (isWatched && screen.web->WantsFrame()) Guard("the screen", [&] { screen.web->Send(MakeFrame()); });
}

}  // namespace engine
