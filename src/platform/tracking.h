#pragma once
#include <string>

#include "engine/objects/single.h"

// The service that tracks installations: who registers, logs in and pays. It is on when the host application's
// configuration has a "ReYunKey". A call that fails in the host throws.
class VRN_Tracking : public engine::Single<VRN_Tracking> {
public:
    bool isTrack = false;
    std::string orderID;  // of the last `setDD`

    void init();
    void Register(const std::string& account);
    void login(const std::string& account);
    void setDD(const std::string& ryTID, const std::string& hbType, float hbAmount);  // an order
    void setryzfStart(const std::string& ryTID, const std::string& ryzfType, const std::string& hbType,
                      float hbAmount);
    void setryzf(const std::string& ryTID, const std::string& ryzfType, const std::string& hbType, float hbAmount);
    void setEvent(const std::string& eventName);
    std::string getDeviceId();
    void setPrintLog(bool print);
};
