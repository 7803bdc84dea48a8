#include "ui/panels/dev_tools.h"

#include "actor/player_data.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "core/small_components.h"
#include "core/ui_util.h"
#include "engine/objects/frame.h"
#include "engine/services/date_time.h"
#include "features/social/chat_data.h"
#include "lua/script_fn.h"
#include "ui/panels/panel_mgr.h"

// ---- VRN_UIGM

void VRN_UIGM::OnBegin() {
    PanelBase::OnBegin();
    const auto bind = [this](const engine::Ref<engine::Button>& button, void (VRN_UIGM::*click)()) {
        if (button) button->onClick.Add({this, click});
    };
    bind(Btn_ServerOpenTime, &VRN_UIGM::OnClickServerOpenTime);
    bind(Btn_ServerCurrTime, &VRN_UIGM::OnClickServerCurrTime);
    bind(Btn_FPS, &VRN_UIGM::OnClickFPS);
    bind(Btn_Close, &VRN_UIGM::OnClickClose);
    bind(Bnt_Send, &VRN_UIGM::OnClickSend);
}

void VRN_UIGM::OnShow() {
    if (ShowText) ShowText->text.clear();
}

void VRN_UIGM::Add(const std::string& line) {
    if (ShowText) ShowText->text += "\n" + line;
}

void VRN_UIGM::AddTime(const char* label, std::int64_t stamp) {
    Add(engine::Format("{0}{1} 日期：{2}", label, stamp,
                       engine::DateTime::FromUnix(stamp).Text("%Y-%m-%d %H:%M:%S")));
}

void VRN_UIGM::OnClickServerOpenTime() {
    AddTime("服务器开服时间戳:", ScriptGlobals().GetPath<std::int64_t>("ModelManager.AuxModel.iOpenServTime"));
}
void VRN_UIGM::OnClickServerCurrTime() { AddTime("服务器当前时间戳:", UiUtil::GetNowTimeStamp()); }
void VRN_UIGM::OnClickFPS() { CoreEntry::CoreRootObj()->GetOrAdd<FpsCaculate>(); }
void VRN_UIGM::OnClickClose() { MainPanelMgr::Instance()->HideDialog("VRN_UIGM", true); }

void VRN_UIGM::OnClickSend() {
    constexpr int kWhisper = 8;
    if (!inputField) return;
    const std::string text = inputField->text();
    Add(text);
    PlayerData::Instance()->ChatData().SendChatMessageRequest(kWhisper, 0, text);
}

// ---- VRN_UIFPS

void VRN_UIFPS::OnBegin() {
    f_LastInterval = engine::Clock::RealTime();
    i_Frames = 0;
}

void VRN_UIFPS::OnTick() {
    if (!LogMgr::GMSwitch) return;
    ++i_Frames;
    const double now = engine::Clock::RealTime(), passed = now - f_LastInterval;
    if (passed <= UpdateInterval) return;
    const auto tenths = [](float rate) { return engine::TruncToInt(rate * 10); };
    const float rate = float(i_Frames / passed);
    i_Frames = 0;
    f_LastInterval = now;
    if (tenths(std::exchange(f_Fps, rate)) != tenths(rate)) Fire(GE_FPS, rate);
}
