#pragma once
#include <string>

#include "engine/objects/object.h"
#include "engine/services/log.h"

// Crash reports, sent by the host's library. The application's number there is the setting "CrashReportId";
// without one nothing starts.
class VRN_BuglyMgr : public engine::Component {
public:
    void OnWake() override;
    void SetUserId(const std::string& id);
    // The lines of the log stay on the device.
    static void LogCallback(const std::string& /*condition*/, const std::string& /*stackTrace*/, engine::LogKind) {
    }
};
