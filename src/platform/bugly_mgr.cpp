/*
 * Passes the crash-report setup and the user's id to a Java class in the host, using the
 * application context instead of the activity.
 */
#include "platform/bugly_mgr.h"

#include "core/common_setting.h"
#include "engine/services/host_bridge.h"

using engine::Host;

static constexpr const char* kReports = "com.tencent.bugly.crashreport.CrashReport";

void VRN_BuglyMgr::OnWake() {
    const std::string id = CommonSetting::Instance()->GetStringValue("CrashReportId");
    if (id.empty()) return;
    const engine::HostValue context = Host().Call(Host().Activity(), "getApplicationContext");
    // The last argument leaves the library's debug mode off.
    Host().Call(kReports, "initCrashReport", {context, id, false});
}

void VRN_BuglyMgr::SetUserId(const std::string& id) { Host().Call(kReports, "setUserId", {id}); }
