#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "core/event_mgr.h"
#include "engine/services/files.h"

// Purchases in the phone's own store. The host answers to the object "IAP" with a receipt, which the game server
// verifies. What starts a purchase belongs to the build for that phone.
class VRN_IAPMgr : public engine::Component {
public:
    static VRN_IAPMgr* Instance();
    static inline const std::string mIAPGOName = "IAP";

    bool isInit = false;
    int payID = 0;  // of the purchase in progress

    void OnWake() override;
    void Init() {}
    void Pay(int /*id*/) {}
    void IAPPayCallback(const std::string& data);

    static void Describe(engine::Class<VRN_IAPMgr>& c);

private:
    struct Receipt {
        std::int64_t role;  // who bought; 0 when nobody was in the game
        engine::Bytes data;
    };
    void Verify(engine::Bytes data);
    void SendKept();

    std::vector<Receipt> kept_;  // paid for while there was no link; in memory only
    Listeners events_;
    static inline engine::Ref<VRN_IAPMgr> instance;
};
