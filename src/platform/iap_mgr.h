#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "core/event_mgr.h"
#include "engine/services/files.h"

// Purchases in the phone's own store. The host sends a receipt to the object "IAP", and the game server verifies
// it. The code that starts a purchase exists only in the build for that phone.
class VRN_IAPMgr : public engine::Component {
public:
    static VRN_IAPMgr* Instance();
    static inline const std::string mIAPGOName = "IAP";

    bool isInit = false;
    int payID = 0;  // id of the purchase in progress; always 0 in this build

    void OnWake() override;
    void Init() {}
    void Pay(int /*id*/) {}
    void IAPPayCallback(const std::string& data);

    static void Describe(engine::Class<VRN_IAPMgr>& c);

private:
    struct Receipt {
        std::int64_t role;  // id of the role that paid; 0 when no role was in the game
        engine::Bytes data;
    };
    void Verify(engine::Bytes data);
    void SendKept();

    std::vector<Receipt> kept_;  // receipts that arrived without a connection; not saved on disk
    Listeners events_;
    static inline engine::Ref<VRN_IAPMgr> instance;
};
