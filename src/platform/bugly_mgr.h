#pragma once
#include <string>

#include "engine/objects/object.h"
#include "engine/services/log.h"

// Starts the host's library for crash reports. The setting "CrashReportId" is the application's id there; without
// it nothing is started.
class VRN_BuglyMgr : public engine::Component {
public:
    void OnWake() override;
    void SetUserId(const std::string& id);
    // Does nothing, so that log lines stay on the device.
    static void LogCallback(const std::string& /*condition*/, const std::string& /*stackTrace*/, engine::LogKind) {
    }
};
