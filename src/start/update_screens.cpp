#include "start/update_screens.h"

#include "assets/package_cache.h"
#include "assets/update_driver.h"
#include "core/common_setting.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/game_time_mgr.h"
#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/services/device.h"
#include "engine/services/paths.h"
#include "engine/services/string_table.h"
#include "engine/services/text.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scene_mgr.h"
#include "script/gamedb/game_db_mgr.h"
#include "start/client.h"

using engine::InterfaceText;

void VRN_UIUpdateTip::OnBegin() {
    SureBtn->onClick.Add({this, &VRN_UIUpdateTip::OnSureBtnClick});
    CancelBtn->onClick.Add({this, &VRN_UIUpdateTip::OnCancelBtnClick});
    CloselBtn->onClick.Add({this, &VRN_UIUpdateTip::OnCancelBtnClick});
}

void VRN_UIUpdateTip::ShowByText(const std::string& msg, std::function<void()> callBack, bool hideCancel) {
    DesLabel->text = msg;
    SureCallBack = std::move(callBack);
    CancelBtn->object()->SetActive(!hideCancel);
    object()->SetActive(true);
}

void VRN_UIUpdateTip::ShowMsg(std::function<void()> sureCallBack) {
    ShowByText(engine::Format(InterfaceText("24"), VRN_ABSizeCalc::Instance()->AllFileSize()),
               std::move(sureCallBack), true);
}

void VRN_UIUpdateTip::OnSureBtnClick() {
    object()->SetActive(false);
    if (auto callBack = SureCallBack) callBack();  // copied, because the callback may show the dialog again
}

void VRN_UIUpdateTip::OnCancelBtnClick() {
    object()->SetActive(false);
    engine::Quit();
}

void VRN_UIUpdate::OnWake() {
    events_.On(GE_DOWNLOAD_ASSET, this, &VRN_UIUpdate::OnUpdateProgress);
    mAssetUpdateUIMsgTips->object()->SetActive(false);
}

void VRN_UIUpdate::OnBegin() { ABMgr::IsTestMode() ? OnLogin() : ABUpdateMgr::Instance()->BeginUpdate(); }

// The update continues inside this call and reuses the event's parameter, so values that are needed later are
// copied first.
void VRN_UIUpdate::OnUpdateProgress(EventArg event) {
    mUILabel->text = event->stringParameter;
    Progress->SetSize({event->floatParameter * kBarWidth, kBarHeight});

    auto confirm = [] { ABUpdateMgr::Instance()->ConfirmUpdate(); };
    switch (event->intParameter) {
        case UpdateCode::Complete:
            return OnLogin();
        case UpdateCode::Confirm:
            return VRN_ABSizeCalc::Instance()->TotalSize() < 1000 ? confirm()
                                                                  : mAssetUpdateUIMsgTips->ShowMsg(confirm);
        case UpdateCode::VersionFailed:
            return mAssetUpdateUIMsgTips->ShowByText(
                InterfaceText("20"), [] { ABUpdateMgr::Instance()->BeginUpdate(); }, false);
        case UpdateCode::PacketsFailed: {
            std::function<void()> retry;
            if (event->objParameter.If<std::shared_ptr<engine::ScriptFunction>>())
                retry = event->objParameter.As<std::function<void()>>();
            return mAssetUpdateUIMsgTips->ShowByText(InterfaceText("21"), retry, false);
        }
        case UpdateCode::NewApplication:
            return AskForNewApplication(event->objParameter1.As<std::string>());
    }
}

void VRN_UIUpdate::AskForNewApplication(const std::string& address) {
    mAssetUpdateUIMsgTips->TipsLabel->object()->SetActive(false);
    auto open = [this, address] {
        if (address.empty()) return engine::Quit();
        engine::Device().OpenAddress(address);
        AskForNewApplication(address);  // a browser may have refused to open it
    };
    mAssetUpdateUIMsgTips->ShowByText(InterfaceText("22"), open, true);
}

void VRN_UIUpdate::OnLogin() {
    ABMgr::Instance()->UpdateBundleConfigData();
    CommonSetting::Instance()->ReLoadClientSettingData();
    LogMgr::LoginInit();
    engine::Device().icon = ABMgr::Instance()->Load<engine::Sprite>(kGameIcon);
    // The next access creates the game database again, which then reads the new files.
    if (auto* database = CoreEntry::CoreRootObj()->Get<VRN_GameDBMgr>()) engine::DestroyNow(database);
    CoreEntry::gSceneMgr()->SetEnabled(true);
    CoreEntry::gTimeMgr()->SetTimeScale(1);
    MapMgr::Instance()->EnterInitScene();
}

void VRN_UIUpdate::ShowPath() { engine::Device().OpenAddress(engine::Paths().persistentData.string()); }
