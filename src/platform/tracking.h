#pragma once
#include <string>

#include "engine/objects/single.h"

// The service that tracks installations. It gets a report when an account registers, logs in or pays. It is active
// when the host application's configuration has a "ReYunKey". Throws when a call fails in the host.
class VRN_Tracking : public engine::Single<VRN_Tracking> {
public:
    bool isTrack = false;
    std::string orderID;  // id of the order of the last `setDD`

    void init();
    void Register(const std::string& account);
    void login(const std::string& account);
    void setDD(const std::string& ryTID, const std::string& hbType, float hbAmount);  // reports an order
    void setryzfStart(const std::string& ryTID, const std::string& ryzfType, const std::string& hbType,
                      float hbAmount);
    void setryzf(const std::string& ryTID, const std::string& ryzfType, const std::string& hbType, float hbAmount);
    void setEvent(const std::string& eventName);
    std::string getDeviceId();
    void setPrintLog(bool print);
};
