#include "start/game_init_entry.h"

#include "actor/player_data.h"
#include "assets/package_cache.h"
#include "assets/resource_loader.h"
#include "assets/update_settings.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/services/device.h"
#include "engine/services/log.h"
#include "engine/services/prefs.h"
#include "handlers/role_mgr.h"
#include "navigation/maps/map_mgr.h"
#include "net/packet.h"
#include "platform/bugly_mgr.h"
#include "platform/gallery_mgr.h"
#include "platform/push.h"
#include "platform/sdk_mgr.h"
#include "start/code_module.h"
#include "ui/panels/ui_adapter_info.h"
#include "ui/panels/ui_font_rebuild.h"

void VRN_GameInitEntry::OnWake() {
    InitSys();
    InitMgr();
    events_.On(GE_THIRDPARTY_INIT, this, &VRN_GameInitEntry::OnThirdPartyInit);
}

void VRN_GameInitEntry::InitSys() {
    CommonTools::ReadKeys();
    VRN_PacketUtil::ReadKey();
    engine::Prefs::SetText("Language", "Chinese");
    ThirdPartyObj = engine::NewObject("ThirdPartyObj");
    ThirdPartyObj->Add<GalleryMgr>();
    engine::Persist(ThirdPartyObj.Get());
}

void VRN_GameInitEntry::InitMgr() {
    if (CommonSetting::Instance()->GetBoolValue("IS_BUGLY")) ThirdPartyObj->Add<VRN_BuglyMgr>();
    CoreEntry::Instance();
    RoleMgr::Instance()->Init();
    MapMgr::Instance()->Init();
    // Created before the scripts are loaded, so that its models get each message first: the scripts' listeners
    // read the new values from them.
    PlayerData::Instance();
    LogMgr::LoginInit();
    VRN_UIFontRebuild::Init();
    CoreEntry::gUIAdapterInfo()->InitInfo();
    VRN_XGPush::Instacen()->Init();
    VRN_XGPush::Instacen()->Register();
}

void VRN_GameInitEntry::OnBegin() {
    engine::Device().neverSleeps = true;
    if (int rate = CommonSetting::Instance()->GetIntValue("TargetFrame"); rate > 0) engine::SetFrameRate(rate);
    InitSDK();
}

void VRN_GameInitEntry::InitSDK() {
    SDKMgr::Instance()->bLoginStatus = false;
    const bool needLoginFromThirdParty = UpSetting::Instance()->GetBoolValue("useThirdPartyLogin");
    LogMgr::Log("VRN_GameInitEntry start : needLoginFromThirdParty {0}", needLoginFromThirdParty);
    SDKMgr::Instance()->Init(ThirdPartyObj.Get());
    needLoginFromThirdParty ? void(Run(AwaitChannel())) : EnterDownload();
}

// Starts the phone's channel again and again until it answers: the game needs it.
engine::Routine VRN_GameInitEntry::AwaitChannel() {
    constexpr double kPatience = 10;  // seconds
    for (;;) {
        co_await engine::Seconds(kPatience);
        if (hasChannel_) co_return;
        engine::LogError("The phone's channel has not started. Trying again");
        SDKMgr::Instance()->InitChannel(ThirdPartyObj.Get());
    }
}

void VRN_GameInitEntry::OnThirdPartyInit(EventArg event) {
    const bool succeeded = !event || event->intParameter != 0;
    if (succeeded && !std::exchange(hasChannel_, true)) EnterDownload();
}

void VRN_GameInitEntry::OnInitCallback(bool sucess, const std::string& content) {
    if (!sucess || content == "1")
        MapMgr::Instance()->EnterInitScene();
    else
        EnterDownload();
}

void VRN_GameInitEntry::SimulatedEvent() { Fire(GE_THIRDPARTY_INIT); }

// A code module is replaced first: its screen then opens the update scene itself.
void VRN_GameInitEntry::EnterDownload() {
    if (ABMgr::IsTestMode())
        MapMgr::Instance()->EnterInitScene();
    else if (auto* codeModule = engine::FindAny<VRN_UIDllUpdate>())
        codeModule->SetEnabled(true);
    else
        CoreEntry::gResLoader()->LoadLevel("VRN_SceneAssets", 8);
}
