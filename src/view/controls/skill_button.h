#pragma once
#include <string>

#include "core/event_mgr.h"
#include "engine/interface/graphic.h"
#include "engine/interface/pointer_events.h"
#include "engine/interface/text.h"
#include "lua/lua_handle.h"

class CPlayerObject;
class GuideElement;
class VRN_SkillCastMgr;

// A button that casts the skill of its slot, and repeats the cast while it is held. GE_EU_ONSETSKILLID assigns the
// skill; `VRN_SkillCastMgr` provides its cooldown.
class VRN_SkillButtonImpl : public engine::Component, public engine::PointerTarget {
public:
    static constexpr int kMorph = 6;  // the slot of the button that morphs the player (morph_button.cpp)
    int buttonindex = 0;

    void OnPress(bool isPressed);
    void OnClick();
    void Empty();                 // removes the skill from the button
    void ResetInfo();             // if active: empties and locks it, and reads whether the map allows morphing
    void OpenAtLevel(int level);  // locks it until the player has this level

    void OnWake() override;
    void OnBegin() override;
    void OnActivate() override { m_isPressed = bCDCool = false; }
    void OnLateTick() override;
    bool Takes(engine::PointerPhase phase) const override;
    void OnPointer(engine::PointerPhase phase, const engine::PointerEvent& event) override;
    void HideCoolEffect() { Show(CooolEffect, false); }

    static void Describe(engine::Class<VRN_SkillButtonImpl>& c);

private:
    using Part = engine::Ref<engine::SceneObject>;
    static void Show(const Part& part, bool shown) {
        if (part) part->SetActive(shown);
    }
    template <class T>
    static void Enable(const engine::Ref<T>& graphic, bool on) {
        if (graphic) graphic->SetEnabled(on);
    }

    void OnSetSkill(EventArg event);
    void OnCooldown(EventArg event);
    void OnCancelCooldown(EventArg event);
    void OnPressedElsewhere(EventArg event);
    void OnHeldElsewhere(EventArg event);

    bool IsMorph() const { return buttonindex == kMorph; }
    bool IsNormalAttack() const { return buttonindex == 1 || buttonindex == 1001; }
    bool IsSkillSlot() const { return buttonindex >= 2 && buttonindex <= 5; }
    bool IsLocked() const { return m_ImageDisable && m_ImageDisable->ActiveSelf(); }
    bool IsOwn(EventArg event) const;  // true when the event is about this button's skill and player
    void CancelPress();
    void SuspendSteering();
    void Cast();

    void SetLocked(bool lock);
    void ShowIcon(bool shown);
    std::string GetSkillIcon() const;
    void UpdateIcon();
    void UpdateSkillIcon();
    void ShowOpenLevel(int level);
    void UpdateCD(float passed, float total);  // in seconds
    void ShowRunning(float passed, float total);
    void ShowReady();
    void StartCountdown(int milliseconds);
    void WriteCountdown(int seconds);
    void ShowCountdown(bool shown);
    bool ShowsCountdown() const;

    // ---- only for the morph button
    bool MayMorph();
    void ShowMorphRunning(float passed, float total);
    void ShowMorphReady();
    void FillEnergy(float share);

    engine::Ref<engine::Text> m_TextCDCountDown, m_OpenLevel;
    engine::Ref<engine::Image> m_ImageCD, m_ImageSkillIcon;
    Part m_ImageDisable, m_ImageBeautyLock, BeautyEffect, CooolEffect, EnergyBall;
    engine::Ref<GuideElement> guidewidget;

    int skillID = 0;  // 0 when the slot is empty
    int m_nPlayerID = -1;
    int m_LastShowCD = -1;
    bool bCDCool = false;  // the skill was cooling down in the last frame
    bool m_isPressed = false;
    bool m_hasCast = false;    // the current press has cast the skill, because it lasts long enough
    float m_sendRatio = 0.1f;  // seconds until a held button casts again
    bool bBeautyLock = false;  // the map doesn't allow morphing
    std::string strMapName;
    Listeners events_;
};
