#pragma once
#include <functional>
#include <string>

#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "engine/interface/rect_node.h"
#include "engine/interface/widgets.h"

// The dialog of the update screen. Its buttons for cancelling and closing quit the application.
class VRN_UIUpdateTip : public engine::Component {
public:
    void OnBegin() override;
    void ShowByText(const std::string& msg, std::function<void()> callBack, bool hideCancel);
    void ShowMsg(std::function<void()> sureCallBack);  // asks the player to confirm the download

    void OnSureBtnClick();
    void OnCancelBtnClick();

    engine::Ref<engine::Text> DesLabel;
    engine::Ref<engine::Text> TipsLabel;
    engine::Ref<engine::Button> SureBtn;
    engine::Ref<engine::Button> CancelBtn;
    engine::Ref<engine::Button> CloselBtn;

    static void Describe(engine::Class<VRN_UIUpdateTip>& c);

private:
    std::function<void()> SureCallBack;
};

// Runs the content update and shows its progress. Asks the player where a decision is needed, then starts the
// game.
class VRN_UIUpdate : public engine::Component {
public:
    static constexpr float kBarWidth = 698, kBarHeight = 8;

    void OnWake() override;
    void OnBegin() override;

    void OnUpdateProgress(EventArg event);
    void OnLogin();
    void ShowPath();

    engine::Ref<engine::RectNode> Progress;
    engine::Ref<engine::Text> mUILabel;
    engine::Ref<VRN_UIUpdateTip> mAssetUpdateUIMsgTips;

    static void Describe(engine::Class<VRN_UIUpdate>& c);

private:
    void AskForNewApplication(const std::string& address);
    Listeners events_;
};
