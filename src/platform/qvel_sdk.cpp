#include "platform/qvel_sdk.h"

#include <algorithm>

#include "actor/base_attr.h"
#include "actor/player_data.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/services/date_time.h"
#include "engine/services/host_bridge.h"
#include "engine/services/text.h"
#include "handlers/net_logic_game.h"
#include "handlers/role_mgr.h"
#include "messages/account.h"
#include "net/manager.h"
#include "platform/host_answer.h"
#include "platform/tracking.h"
#include "script/config/config_data_mgr.h"

using engine::Format;
using engine::Json;
using engine::ToText;

namespace {

constexpr double kPatience = 30;       // seconds to wait for an order of the server
constexpr double kStoreIsOpening = 5;  // seconds that the channel may take to show its payment screen

void Ask(std::string_view method, const engine::HostValues& args = {}) {
    // `Activity` is read each time, because the phone may have replaced it.
    engine::Host().Call(engine::Host().Activity(), method, args);
}

// Like `Ask`, but logs an error and returns false when the channel fails, so that the caller can report the
// failure.
bool TryToAsk(std::string_view method, const engine::HostValues& args = {}) {
    try {
        Ask(method, args);
        return true;
    } catch (const std::exception& error) {
        engine::LogError(Format("The channel's method {0} failed: {1}", method, error.what()));
        return false;
    }
}

LuaTable RechargeRow(int id) { return ConfigDataMgr::Instance()->Common().GetRechargeConfig(id); }

// Data about the player for the channel. The host accepts only numbers of 32 bits, so larger ones are sent as
// texts.
struct Player {
    const RoleMgr& account = *RoleMgr::Instance();
    PlayerData& data = *PlayerData::Instance();
    std::string money = ToText(data.BindMoney());
    std::string roleID = ToText(account.RoleID);
    std::string roleName = account.RoleName;
    int roleLevel = std::max({data.BaseAttr.Level(), account.RoleLevel(), 1});
    std::string serverID = ToText(account.ServerId);
    std::string serverName = account.ServerName;
    std::string vipLevel = ToText(std::max(data.BaseAttr.VIPLevel(), 0));

    engine::HostValues ForCF() const { return {roleID, roleName, roleLevel, serverID, serverName, vipLevel}; }
};

}  // namespace

void VRN_QvelSDK::OnBegin() { events_.On(GE_Qvil_RECHARGE_MSG, this, &VRN_QvelSDK::OnRechargeOrder); }

void VRN_QvelSDK::Init(const std::string& goName) {
    if (!TryToAsk("doInit", {goName})) Fire(GE_THIRDPARTY_INIT, EventParameter::Get(kHostRefused));
}

void VRN_QvelSDK::InitCallback(const std::string& data) {
    Fire(GE_THIRDPARTY_INIT, EventParameter::Get(ResultOf(Json::Parse(data))));
}

void VRN_QvelSDK::Exit() { Ask("doExit"); }

// ---- login

void VRN_QvelSDK::Login() {
    if (!isLogin && !TryToAsk("doLogin")) Fire(GE_THIRDPARTY_LOGIN, EventParameter::Get(kHostRefused));
}

void VRN_QvelSDK::LoginCallback(const std::string& data) {
    const Json answer = Json::Parse(data);
    const int result = ResultOf(answer);
    if (result == kHostOk) {
        const auto read = [&](const char* key) { return answer.At(key).As<std::string>(); };
        // Read all values before any of them is stored, so that an incomplete answer changes nothing.
        std::string values[] = {read("uid"), read("token"), read("deviceId"), read("packageName"), read("uuid")};
        isShowCF = read("isShowCF") == "1";
        std::string* const fields[] = {&uid, &token, &deviceID, &packetName, &uuid};
        for (std::size_t i = 0; i < std::size(fields); ++i) *fields[i] = std::move(values[i]);
    }
    isLogin = result == kHostOk;
    Fire(GE_THIRDPARTY_LOGIN, EventParameter::Get(result));
}

void VRN_QvelSDK::Logout() {
    if (!isLogin) return;
    TryToAsk("doLogout");  // the player is logged out even if the channel fails
    isLogin = false;
    Fire(GE_THIRDPARTY_LOGOUT, EventParameter::Get());
}

void VRN_QvelSDK::LogoutCallback(const std::string& data) {
    if (ResultOf(Json::Parse(data)) != kHostOk) return;
    isLogin = false;
    Fire(GE_THIRDPARTY_LOGOUT, EventParameter::Get());
}

std::string VRN_QvelSDK::GetExtName(ThirdParty_ParamType type) {
    using enum ThirdParty_ParamType;
    switch (type) {
        case TP_UID:
            return uid;
        case TP_TOKEN:
            return token;
        case TP_PLATFORM:
            return "Android";
        case TP_CHANNEL:
            return "Qvel";
        case TP_TIMESTAMP:
            return timeStamp;
        case TP_DEVICEID:
            return deviceID;
        case TP_PACKETNAME:
            return packetName;
        case UUID:
            return uuid;
        default:
            return {};
    }
}

// ---- payment

// Tells the scripts how a purchase has ended. The next one may follow at once: the game's clock, which
// `SDKMgr::Pay` uses, stands still while the channel's payment screen covers the client.
void VRN_QvelSDK::TellPaid(int result, int goods) {
    SDKMgr::Instance()->clickTime = 0;
    opening_.erase(goods);
    if (requests_.erase(goods)) late_.insert(goods);
    Fire(GE_THIRDPARTY_PAY, [&](EventParameter& p) { p.intParameter = result, p.intParameter1 = goods; });
}

void VRN_QvelSDK::Pay(int configID) {
    // On a slow network, players press again. A second order would open a second payment screen.
    if (requests_.contains(configID) || engine::Clock::RealTime() < opening_[configID]) return;
    const LuaTable row = RechargeRow(configID);
    if (!row) {
        engine::LogError(Format("There is no recharge row {0}", configID));
        return TellPaid(kHostRefused, configID);
    }
    requests_[configID] = kPatience;
    const std::string extension = Format("{0};{1};1", PlayerData::Instance()->RoleID, configID);
    NetLogicGame::Instance()->SendReqGetQvuRechargeorder("", RoleMgr::Instance()->ServerName, extension, "", "",
                                                         row.GetOr<std::string>("commodity_name"), "Qvel", "",
                                                         configID, row.GetOr<int>("buy_android"));
}

// Scripts may show a waiting screen until a purchase ends. So it also ends when the order doesn't arrive.
void VRN_QvelSDK::OnTick() {
    const bool isLinked = CoreEntry::netMgr()->IsNetConnectted();
    std::vector<int> ended;  // a listener may add a request
    for (auto& [goods, left] : requests_) {
        left -= engine::Clock::UnscaledDelta();
        if (!isLinked || left <= 0) ended.push_back(goods);
    }
    for (const int goods : ended) {
        engine::LogWarning(Format("The server sent no order for recharge row {0}", goods));
        TellPaid(kHostRefused, goods);
    }
}

void VRN_QvelSDK::OnRechargeOrder(const MsgData_sGetQvelRechargeorder& answer) {
    LogMgr::Log("OrderId:{0} configid:{1}", answer.OrderID, answer.GoodSID);
    const bool isAwaited = requests_.erase(answer.GoodSID) > 0;
    if (const auto late = late_.find(answer.GoodSID); !isAwaited && late != late_.end()) {
        late_.erase(late);
        return engine::LogWarning(Format("Order {0} is too late; it isn't paid", answer.OrderID));
    }
    if (answer.result != 0) {
        engine::LogError(
            Format("The server refused an order for recharge row {0}, result {1}", answer.GoodSID, answer.result));
        if (answer.GoodSID) return TellPaid(kHostRefused, answer.GoodSID);
        for (auto& [goods, left] : requests_) left = 0;  // it may be for any of them: `OnTick` ends them all
        return;
    }
    if (!RechargeRow(answer.GoodSID)) return;
    const ServerOrder order{RoleMgr::Instance()->ServerId, answer.OrderID};
    if (given_.insert(order).second) return CallBackPay(answer.GoodSID, answer.OrderID);
    engine::LogWarning(Format("The server sent order {0} again; it isn't paid twice", answer.OrderID));
    if (isAwaited) TellPaid(kHostRefused, answer.GoodSID);
}

void VRN_QvelSDK::CallBackPay(int configID, int OrderId) {
    const LuaTable row = RechargeRow(configID);
    if (!row) return;
    curConfigId = configID;
    opening_[configID] = engine::Clock::RealTime() + kStoreIsOpening;
    const Player player;
    const int price = row.GetOr<int>("buy_android");
    const bool asked =
        TryToAsk("doPay", {ToText(price), player.money, ToText(player.data.RoleID), player.roleName,
                           player.roleLevel, player.serverID, player.serverName,
                           row.GetOr<std::string>("commodity_name"), row.GetOr<std::string>("description"),
                           row.GetOr<std::string>("code"), player.vipLevel, ToText(OrderId)});
    if (!asked) return TellPaid(kHostRefused, configID);
    engine::Guard("VRN_Tracking.setDD", [&] {  // the payment goes on even if tracking fails
        VRN_Tracking::Instance()->setDD(GetOrderID(), "CNY", static_cast<float>(price));
    });
}

void VRN_QvelSDK::PayCallback(const std::string& data) {
    const int result = ResultOf(Json::Parse(data));
    TellPaid(result, curConfigId);
}

std::string VRN_QvelSDK::GetOrderID(int /*id*/) {
    return Format("Qvel_1_{0}_{1}", PlayerData::Instance()->RoleID, engine::DateTime::Now().Text("%y%m%d%H%M%S"));
}

// ---- reports to the channel, and its panels

void VRN_QvelSDK::SetExtData(Submit_Type type) {
    using enum Submit_Type;
    const auto commitType = [&] {
        switch (type) {
            case ST_LOGIN:
                return 1;
            case ST_CREATE:
                return 2;
            case ST_ENTER_GAME:
                return 3;
            case ST_LV:
                return 4;
            case ST_EXIT:
                return 5;
            default:
                return 0;
        }
    };
    const Player player;
    Ask("doCommit", {commitType(), player.money, ToText(player.account.GetCurrRoleCreateTime()), player.roleID,
                     player.roleName, ToText(player.roleLevel), player.serverID, player.serverName});
}

void VRN_QvelSDK::ShowCFPanel() { Ask("showCF", Player().ForCF()); }
void VRN_QvelSDK::ShowCFFloat() { Ask("showCFFloat", Player().ForCF()); }
void VRN_QvelSDK::HideCFFloat() { Ask("hideCFFloat"); }
