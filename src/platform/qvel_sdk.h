#pragma once
#include <set>
#include <utility>

#include "core/event_mgr.h"
#include "platform/sdk_mgr.h"

struct MsgData_sGetQvelRechargeorder;

// The channel's login and payment. The host application speaks with the channel's SDK and answers by calling the
// methods that end in "Callback", each with a JSON object. A payment first gets an order from the game server.
class VRN_QvelSDK : public engine::Component, public IThirdPartySDK {
public:
    void OnBegin() override;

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
    static std::string GetOrderID(int id = 0);    // for the tracking of installations

    static void Describe(engine::Class<VRN_QvelSDK>& c);

private:
    // A server's number and that of its order.
    using ServerOrder = std::pair<int, int>;

    void OnRechargeOrder(const MsgData_sGetQvelRechargeorder& order);
    bool isLogin = false;
    std::string uid, token;
    std::string timeStamp = "0";
    std::string deviceID, packetName, uuid;
    bool isShowCF = false;
    int curConfigId = 0;  // of the payment that the channel got last

    // To the channel, and never again: its answers don't tell which order has failed for sure.
    std::set<ServerOrder> given_;
    Listeners events_;
};
