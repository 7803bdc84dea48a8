/*
 * Forwards reports on accounts, orders, payments and events to the tracking class in the host
 * application. `init` has to run first: it sets `isTrack` only when the configuration has a key,
 * and the other methods send nothing while `isTrack` is false. `setDD` also stores the order id
 * that `setryzf` reports later.
 */
#include "platform/tracking.h"

#include "core/platform_tool.h"
#include "engine/services/host_bridge.h"

using engine::Host;

namespace {

engine::HostValue Tell(std::string_view method, const engine::HostValues& args = {}) {
    return Host().Call("com.reyun.tracking.sdk.VRN_Tracking", method, args);
}

}  // namespace

void VRN_Tracking::init() {
    // Cleared first, so that a second `init` without a key switches tracking off again.
    isTrack = false;
    const std::string key = PlatformTool::GetConfig("ReYunKey");
    if (key.empty()) return;
    isTrack = true;
    Tell("initWithKeyAndChannelId", {Host().Call(Host().Activity(), "getApplicationContext"), key, "_default_"});
}

void VRN_Tracking::Register(const std::string& account) {
    if (isTrack) Tell("setRegisterWithAccountID", {account});
}

void VRN_Tracking::login(const std::string& account) {
    if (isTrack) Tell("setLoginSuccessBusiness", {account});
}

void VRN_Tracking::setDD(const std::string& ryTID, const std::string& hbType, float hbAmount) {
    if (!isTrack) return;
    orderID = ryTID;
    Tell("setOrder", {ryTID, hbType, hbAmount});
}

void VRN_Tracking::setryzfStart(const std::string& ryTID, const std::string& ryzfType, const std::string& hbType,
                                float hbAmount) {
    // Sends `ryTID` as given and leaves `orderID` alone, so starting a payment doesn't change the
    // order that `setryzf` reports.
    if (isTrack) Tell("setPaymentStart", {ryTID, ryzfType, hbType, hbAmount});
}

// The payment is reported for the order of the last `setDD`, whatever `ryTID` is.
void VRN_Tracking::setryzf(const std::string& /*ryTID*/, const std::string& ryzfType, const std::string& hbType,
                           float hbAmount) {
    if (isTrack) Tell("setPayment", {orderID, ryzfType, hbType, hbAmount});
}

void VRN_Tracking::setEvent(const std::string& eventName) {
    if (isTrack) Tell("setEvent", {eventName, engine::HostValue()});
}

std::string VRN_Tracking::getDeviceId() {
    return isTrack ? engine::HostAs<std::string>(Tell("getDeviceId")) : "unknown";
}

void VRN_Tracking::setPrintLog(bool print) {
    // Sets a field of a host class instead of calling a method. A call before `init` has no effect
    // and isn't remembered.
    if (isTrack) Host().Set("com.reyun.tracking.common.ReYunConst", "DebugMode", print);
}
