#pragma once
#include <string>

// Data about the device, from the host application. Throws when a call fails in the host.
struct PlatformAgent {
    static int GetBatteryLevel();
    static std::string GetBrand();
    static std::string GetModel();
    static std::string GetSecureID();
    static std::string GetDeveiceId();
    static std::string GetMac();

    // Other platforms provide these; here they are empty.
    static std::string GetConfig(const std::string& /*key*/) { return {}; }
    static std::string GetDeveiceName() { return {}; }
    static std::string GetSystemVerison() { return {}; }
    static std::string GetSystemName() { return {}; }
    static std::string GetDeviceModel() { return {}; }
    static int GetDeveicType() { return 0; }
};
