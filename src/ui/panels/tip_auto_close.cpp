/*
 * Runs a countdown in a dialog. Show opens it and hands the seconds and the text callback to Init,
 * OnTick takes off each frame's time, and Finish hides it at zero or when the player's own revival
 * arrives. Each change of the whole seconds is also written to PlayerData's ReviceHideLessTime,
 * which goes back to 0 when the countdown ends.
 */
#include "ui/panels/tip_auto_close.h"

#include "actor/player_data.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "messages/scene.h"
#include "ui/panels/panel_mgr.h"

namespace {
constexpr const char* kName = "TipAutoClose";
}

void TipAutoClose::Show(int sec, const std::string& title, GetTimerNoteDelegate notecall) {
    if (auto* dialog = dynamic_cast<TipAutoClose*>(MainPanelMgr::Instance()->ShowDialog(kName)))
        dialog->Init(sec, title, std::move(notecall));
}

void TipAutoClose::Init(int sec, const std::string&, GetTimerNoteDelegate notecall) {
    m_Duration = m_Count = float(sec);
    m_LastSecond = sec;
    m_NoteCall = std::move(notecall);
    WriteNote();
}

void TipAutoClose::WriteNote() {
    if (!Note) return;
    // Cleared before the callback is asked, so without a callback no old text stays on screen.
    Note->text.clear();
    engine::Guard("the text of a countdown", [this] {
        if (m_NoteCall) Note->text = m_NoteCall(m_LastSecond);
    });
}

void TipAutoClose::OnTick() {
    PanelBase::OnTick();
    if (m_Count <= 0) return;
    m_Count -= float(engine::Clock::Delta());
    // Truncation makes the text change at once: 5 seconds less a first step of 0.02 is 4.98, so
    // left is 4. After a long frame m_Count can be far below zero, and the max keeps left at 0.
    const int left = std::max(0, engine::TruncToInt(m_Count));
    if (left != m_LastSecond) {
        m_LastSecond = left;
        PlayerData::Instance()->ReviceHideLessTime = left;
        WriteNote();
    }
    if (m_Count <= 0) Finish();
}

void TipAutoClose::OnShow() {
    // OnHide keeps the listener during a countdown, so showing the dialog again would otherwise
    // register OnRevive twice.
    events_.Clear();
    events_.On(GE_SC_REVIVE, this, &TipAutoClose::OnRevive);
}

// The countdown continues while the dialog is hidden, so it must still listen for the revival.
void TipAutoClose::OnHide() {
    if (m_Count <= 0) events_.Clear();
}

// Ends the countdown: loading a new map deactivates the dialog.
void TipAutoClose::OnDeactivate() {
    // A countdown cut short would otherwise leave its last seconds in PlayerData.
    if (m_Count > 0 && !engine::Quitting()) PlayerData::Instance()->ReviceHideLessTime = 0;
    m_Count = 0;
    events_.Clear();
    PanelBase::OnDeactivate();
}

void TipAutoClose::OnRevive(const MsgData_sRevive& revive) {
    // Revivals of other roles, and results other than 0, leave the countdown running.
    if (revive.Result == 0 && revive.RoleID == PlayerData::Instance()->RoleID) Finish();
}

void TipAutoClose::Finish() {
    // Zero must come before hiding: OnHide drops the listener only when m_Count is used up, and
    // IsNeeded turns false with it.
    m_Count = 0;
    PlayerData::Instance()->ReviceHideLessTime = 0;
    MainPanelMgr::Instance()->HideDialog(kName, true);
}
