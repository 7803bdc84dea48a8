#pragma once
#include <string>

#include "ui/panels/panel_base.h"

// Asks a question with two buttons, or shows a notice with one button in the middle. A click hides the dialog
// before the button's action runs. The default captions are "OK" and "Cancel" in the player's language.
class VRN_TipsDialog : public PanelBase {
public:
    using Action = engine::Delegate<void()>;

    static void SetTipsDialog(const std::string& text, const Action& okAction, const Action& cancelAction);
    static void SetTipsDialog(const std::string& text, const std::string& okText, const std::string& cancelText,
                              const Action& okAction, const Action& cancelAction);
    static void SetSimpleTipsDialog(const std::string& text, const Action& clickAction);
    static void SetSimpleTipsDialog(const std::string& text, const std::string& buttonText,
                                    const Action& clickAction);

    void DoSet(const std::string& text, const std::string& okText, const std::string& cancelText,
               const Action& okAction, const Action& cancelAction);
    void DoSet(const std::string& text, const std::string& buttonText, const Action& buttonAction);

    void OnBegin() override;
    void OnClickOK() { Answer(mOKAction); }
    void OnClickCanel() { Answer(mCancelAction); }
    void OnClickMidle() { Answer(mButtonAction); }

    engine::Ref<engine::Text> mContextText, mOKText, mCancelText, mMidleText;
    engine::Ref<engine::Button> mOKButton, mCancelButton, mMidleButton;
    Action mOKAction, mCancelAction, mButtonAction;

    static void Describe(engine::Class<VRN_TipsDialog>& c);

private:
    void Answer(Action action);
    void ShowButtons(bool two);
};
