#include "ui/widgets/toggle_text.h"

#include "sound/sound_mgr.h"
#include "ui/animation/sprite_animation.h"
#include "ui/widgets/mesh_effects.h"

void ToggleText::OnWake() {
    GetText();
    mToggle = Get<engine::Toggle>();
    if (!mToggle) return;
    mToggle->onValueChanged.Add({this, &ToggleText::OnToggleClick});
    OnToggleClick(mToggle->isOn());
}

void ToggleText::MuteForNow() {
    bClickSound = false;
    RestartCall<&ToggleText::DelayClickSound>(0.01);
}

void ToggleText::GetText() {
    if (mText) return;
    const engine::Node* label = node()->Child("Label");
    if (!label) return;
    mText = label->Get<engine::Text>();
    mTextOutLine = label->Get<engine::Outline>();
    mGradient = label->Get<UIGradient>();
}

void ToggleText::SetText(const std::string& txt) {
    GetText();
    if (mText) mText->text = txt;
}

void ToggleText::OnToggleClick(bool b) {
    GetText();
    const engine::Node* background = node()->Child("Background");
    if (auto* image = background ? background->Get<engine::Image>() : nullptr) image->SetEnabled(!b);
    if (mCheckEffect) ShowEffect(b);
    if (b && bClickSound) SoundMgr::PlayOneShot(soundID);
    StyleLabel(b);
    if (MarkObj) MarkObj->SetActive(b);
    if (action.Alive()) action(Index, b);
}

void ToggleText::ShowEffect(bool on) {
    mCheckEffect->object()->SetActive(on);
    if (mEffectAni) return;
    mEffectAni = mCheckEffect->Get<SpriteAnimation>();
    if (mEffectAni) mEffectAni->ReLoad("EffectAnniu:anniufx2_");
}

void ToggleText::StyleLabel(bool on) {
    if (mText) {
        mText->color = on ? SelectColor : DefaultColor;
        mText->fontSize = on ? SelectFontSize : DefaultFontSize;
    }
    if (mTextOutLine) mTextOutLine->color = on ? SelectOutLin : DefaultOutLin;
    if (mGradient) {
        mGradient->SetTopColor(on ? SelectTopColor : DefaultTopColor);
        mGradient->SetBottomColor(on ? SelectBottomColor : DefaultBottomColor);
    }
}
