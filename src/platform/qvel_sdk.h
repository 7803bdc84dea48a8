#pragma once
#include <map>
#include <set>
#include <utility>

#include "core/event_mgr.h"
#include "platform/sdk_mgr.h"

struct MsgData_sGetQvelRechargeorder;

// Login and payment through the phone's channel. The host application talks to the channel's SDK and answers by
// calling the methods that end in "Callback", each with a JSON object. Before a payment, the game server creates
// an order.
class VRN_QvelSDK : public engine::Component, public IThirdPartySDK {
public:
    void OnBegin() override;
    void OnTick() override;

    void Init(const std::string& goName) override;
    void Login() override;
    void TokenExpire() override { isLogin = false; }
    void Logout() override;
    void Pay(int configID) override;
    void Exit() override;
    void SetExtData(Submit_Type type) override;
    std::string GetExtName(ThirdParty_ParamType type) override;
    bool IsLogin() override { return isLogin; }
    bool ShowExit() override { return true; }
    bool ShowExitConfirm() override { return false; }
    bool IsShowCF() override { return isShowCF; }
    void ShowCFPanel() override;
    void ShowCFFloat() override;
    void HideCFFloat() override;

    void InitCallback(const std::string& data);
    void LoginCallback(const std::string& data);
    void LogoutCallback(const std::string& data);
    void PayCallback(const std::string& data);
    void ExitCallback(const std::string& /*data*/) {}

    void CallBackPay(int configID, int OrderId);  // pays an order
    static std::string GetOrderID(int id = 0);    // an order id for `VRN_Tracking`

    static void Describe(engine::Class<VRN_QvelSDK>& c);

private:
    // The id of a server and the id of one of its orders.
    using ServerOrder = std::pair<int, int>;

    void TellPaid(int result, int goods);
    void OnRechargeOrder(const MsgData_sGetQvelRechargeorder& order);

    bool isLogin = false;
    std::string uid, token;
    std::string timeStamp = "0";
    std::string deviceID, packetName, uuid;
    bool isShowCF = false;
    int curConfigId = 0;  // recharge row of the last payment that the channel got

    // Purchases under way, by recharge row. Meanwhile, `Pay` ignores further requests for the same goods.
    std::map<int, double> requests_;  // those that wait for the server's order: seconds until they count as failed
    std::map<int, double> opening_;  // those that the channel has got: the real time until which it may be opening
                                     // its payment screen
    // The goods of ended purchases whose orders may still arrive. These must not be paid, because the player may
    // have bought the goods again.
    std::multiset<int> late_;
    // Orders that were passed to the channel. They are never passed again, because the channel's answers don't say
    // for certain which order has failed.
    std::set<ServerOrder> given_;
    Listeners events_;
};
