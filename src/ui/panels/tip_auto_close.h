#pragma once
#include <functional>
#include <string>

#include "core/event_mgr.h"
#include "ui/panels/panel_base.h"

struct MsgData_sRevive;

// A dialog that counts down and then closes by itself, or when the player has been revived.
class TipAutoClose : public PanelBase {
public:
    using GetTimerNoteDelegate = std::function<std::string(int left)>;  // returns the text for `left` seconds

    static void Show(int sec, const std::string& title, GetTimerNoteDelegate notecall);
    using PanelBase::Show;
    void Init(int sec, const std::string& title, GetTimerNoteDelegate notecall);  // the title isn't shown

    engine::Ref<engine::Text> Note;
    float m_Duration = 0;
    float m_Count = 0;  // seconds left
    int m_LastSecond = 0;

    void OnShow() override;
    void OnHide() override;
    void OnTick() override;
    void OnDeactivate() override;
    bool IsNeeded() const override { return m_Count > 0; }

    static void Describe(engine::Class<TipAutoClose>& c);

private:
    void OnRevive(const MsgData_sRevive& revive);
    void Finish();
    void WriteNote();
    GetTimerNoteDelegate m_NoteCall;
    Listeners events_;
};
