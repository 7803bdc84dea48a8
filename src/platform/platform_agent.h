#pragma once
#include <string>

// What the host application tells of the device. A call that fails in the host throws.
struct PlatformAgent {
    static int GetBatteryLevel();
    static std::string GetBrand();
    static std::string GetModel();
    static std::string GetSecureID();
    static std::string GetDeveiceId();
    static std::string GetMac();

    // Told on other phones only.
    static std::string GetConfig(const std::string& /*key*/) { return {}; }
    static std::string GetDeveiceName() { return {}; }
    static std::string GetSystemVerison() { return {}; }
    static std::string GetSystemName() { return {}; }
    static std::string GetDeviceModel() { return {}; }
    static int GetDeveicType() { return 0; }
};
