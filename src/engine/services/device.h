#pragma once
#include <memory>
#include <string>
#include <vector>

namespace engine {

struct Sprite;

enum class Platform { Editor, Android, IOS, Desktop };
enum class NetworkKind { None = 0, LocalArea = 1, Carrier = 2 };

struct Notch {  // edges in pixels; all 0 when the screen has no notch
    int left = 0, top = 0, right = 0, bottom = 0;
};

// Properties of the device that the client runs on, and what the client has set or opened there.
struct DeviceState {
    Platform platform = Platform::Desktop;
    int memoryMegabytes = 4096;
    int batteryPercent = 100;
    NetworkKind network = NetworkKind::LocalArea;
    Notch notch;

    int nativeWidth = 1920, nativeHeight = 1080;
    int screenWidth = 1920, screenHeight = 1080;  // as set by SetScreenSize: never 0
    void SetScreenSize(int width, int height) {
        screenWidth = width > 0 ? width : 1;
        screenHeight = height > 0 ? height : 1;
    }

    // Abilities of the graphics. Without `imageEffects` no camera draws, and the callbacks for drawing aren't
    // called.
    bool imageEffects = false;
    bool renderTextures = false;
    bool castShadows = true;

    std::shared_ptr<const Sprite> icon;  // of the application, with its title as the name; null for the usual ones

    bool neverSleeps = false;
    bool autoRotation = true;
    std::vector<std::string> openedAddresses;  // pages that the system's browser was asked to show
    double openedAt = 0;                       // the last one, in real time
    void OpenAddress(const std::string& address);
};

DeviceState& Device();  // `Device() = {}` brings back the defaults; main thread only

}  // namespace engine
