#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "engine/services/files.h"
#include "net/manager.h"

// Purchases in the phone's own store. The host sends a receipt to the object "IAP", and the game server verifies
// it. The code that starts a purchase exists only in the build for that phone.
class VRN_IAPMgr : public engine::Component {
public:
    static VRN_IAPMgr* Instance();
    static inline const std::string mIAPGOName = "IAP";

    bool isInit = false;
    int payID = 0;  // id of the purchase in progress; always 0 in this build

    void OnLateTick() override;
    void Init() {}
    void Pay(int /*id*/) {}
    void IAPPayCallback(const std::string& data);

    static void Describe(engine::Class<VRN_IAPMgr>& c);

private:
    struct Receipt {
        engine::Bytes data;
        int server = 0;         // id of the server that the player used; 0 before the first login
        std::int64_t role = 0;  // id of the role that paid; 0 when no role was in the game
        NetMgr::Probe sent;
    };
    void Verify(engine::Bytes data);

    std::vector<Receipt> kept_;  // until the server has read them; not saved on disk
    static inline engine::Ref<VRN_IAPMgr> instance;
};
