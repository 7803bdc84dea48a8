#pragma once
#include <string>

#include "core/event_mgr.h"
#include "engine/objects/object.h"
#include "engine/objects/single.h"

struct MsgData_sCreateRole;
struct MsgData_sLogin;

// The steps of the player's progress that are reported to the channel.
enum class Submit_Type {
    ST_REGISTER = 0,
    ST_LOGIN = 1,
    ST_CREATE = 2,
    ST_ENTER_GAME = 3,
    ST_LV = 4,
    ST_TUTORIAL_FINISH = 5,
    ST_ENTER_SCENE = 6,
    ST_EXIT = 7,
};

// The values that `GetExtName` returns, most of them from the last login through the channel.
enum class ThirdParty_ParamType {
    TP_UID = 0,
    TP_TOKEN = 1,
    TP_PLATFORM = 2,
    TP_CHANNEL = 3,
    TP_EXT = 4,
    TP_TIMPSTAMP = 5,
    TP_SIGN = 6,
    TP_PARAM = 7,
    TP_TIMESTAMP = 8,
    TP_DEVICEID = 9,
    TP_PACKETNAME = 10,
    UUID = 11,
};

// The SDK of a channel: the store through which the application is distributed on a phone, with a login and
// payment of its own. These default functions are used when there is no channel.
struct IThirdPartySDK {
    virtual ~IThirdPartySDK() = default;
    virtual void Init(const std::string& /*goName*/) {}  // goName: the object that gets the SDK's answers
    virtual void Login() {}
    virtual void TokenExpire() {}
    virtual void Logout() {}
    virtual void Pay(int /*configID*/) {}  // configID: a recharge row
    virtual void Exit() {}
    virtual void SetExtData(Submit_Type) {}
    virtual void ReleaseResource() {}
    virtual std::string GetExtName(ThirdParty_ParamType) { return {}; }
    virtual void EnterUserCenter() {}
    virtual bool IsLogin() { return false; }
    virtual bool ShowExit() { return false; }
    virtual bool ShowExitConfirm() { return true; }  // true: the game asks for confirmation; false: the SDK does
    virtual bool IsShowCF() { return false; }
    virtual void ShowCFPanel() {}
    virtual void ShowCFFloat() {}
    virtual void HideCFFloat() {}
};

// Access to the SDK of the phone's channel: login, payment and exit. It also reports the player's progress to the
// channel.
class SDKMgr : public engine::Single<SDKMgr> {
public:
    SDKMgr();
    void Init(engine::SceneObject* obj);  // the host sends its answers to this object
    void InitChannel(engine::SceneObject* obj) { Sdk().Init(obj->name); }
    int SDKType() const { return mSDKType; }  // id of the channel; -1 without a channel

    void Login() { Sdk().Login(); }
    void Logout();
    void SetExtData(Submit_Type type) { Sdk().SetExtData(type); }
    void EnterUserCenter() { Sdk().EnterUserCenter(); }
    void Pay(int configID);  // ignored within a second after the last request
    void Exit();
    std::string GetExtName(ThirdParty_ParamType type) { return Sdk().GetExtName(type); }
    bool IsSDKLogin() { return Sdk().IsLogin(); }
    bool ShowExit() { return Sdk().ShowExit(); }
    bool ShowExitConfirm() { return Sdk().ShowExitConfirm(); }
    bool IsShowCF() { return Sdk().IsShowCF(); }
    void ShowCFPanel() { Sdk().ShowCFPanel(); }
    void ShowCFFloat() { Sdk().ShowCFFloat(); }
    void HideCFFloat() { Sdk().HideCFFloat(); }
    void TrackRechargeSuccessEvent(int /*id*/) {}

    engine::Ref<IThirdPartySDK> thirdPartySDK;
    bool IsSDK = false;         // players log in through the channel
    float clickTime = 0;        // game time of the last request to pay
    bool bFirstEnter = true;    // true until the first scene after a login is loaded
    bool bLoginStatus = false;  // the login panel was shown; only scripts read this

private:
    IThirdPartySDK& Sdk();
    void Submit(Submit_Type type);
    void OnPlayerLevel() { Submit(Submit_Type::ST_LV); }
    void OnLogin(const MsgData_sLogin& login);
    void OnCreateRole(const MsgData_sCreateRole& role);
    void OnPlayerData() { Submit(Submit_Type::ST_ENTER_GAME); }
    void OnSceneLoaded();
    void OnCleanup() { bFirstEnter = true; }

    int mSDKType = -1;
    Listeners events_;
};
