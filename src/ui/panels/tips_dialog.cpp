/*
 * Fills one dialog for both questions and notices. The static calls open it through the panel
 * manager, then DoSet writes the texts, stores the actions and lets ShowButtons choose the
 * buttons. The clicks connected in OnBegin lead to Answer, which runs the action stored last for
 * that button.
 */
#include "ui/panels/tips_dialog.h"

#include "script/localize_document.h"
#include "ui/panels/panel_mgr.h"

namespace {

// The numbers are the keys given to LocalizeDocument::GetDoc, so they must match its entries and
// can't be renumbered freely.
enum Caption { kOk = 2, kCancel = 3 };
std::string TextOf(Caption caption) { return LocalizeDocument::GetDoc(caption); }

VRN_TipsDialog* Open() {
    // The cast gives null when the manager returns no panel or one of another type. The callers
    // then skip DoSet, so neither action will run.
    return dynamic_cast<VRN_TipsDialog*>(MainPanelMgr::Instance()->ShowDialog("VRN_TipsDialog"));
}
void Write(const engine::Ref<engine::Text>& on, const std::string& text) {
    if (on) on->text = text;
}

}  // namespace

void VRN_TipsDialog::SetTipsDialog(const std::string& text, const Action& okAction, const Action& cancelAction) {
    SetTipsDialog(text, TextOf(kOk), TextOf(kCancel), okAction, cancelAction);
}
void VRN_TipsDialog::SetTipsDialog(const std::string& text, const std::string& okText,
                                   const std::string& cancelText, const Action& okAction,
                                   const Action& cancelAction) {
    if (VRN_TipsDialog* dialog = Open()) dialog->DoSet(text, okText, cancelText, okAction, cancelAction);
}
void VRN_TipsDialog::SetSimpleTipsDialog(const std::string& text, const Action& clickAction) {
    SetSimpleTipsDialog(text, TextOf(kOk), clickAction);
}
void VRN_TipsDialog::SetSimpleTipsDialog(const std::string& text, const std::string& buttonText,
                                         const Action& clickAction) {
    if (VRN_TipsDialog* dialog = Open()) dialog->DoSet(text, buttonText, clickAction);
}

void VRN_TipsDialog::DoSet(const std::string& text, const std::string& okText, const std::string& cancelText,
                           const Action& okAction, const Action& cancelAction) {
    Write(mContextText, text);
    Write(mOKText, okText);
    Write(mCancelText, cancelText);
    // Both actions are replaced, even by empty ones, so no button can run the action of an earlier
    // question.
    mOKAction = okAction;
    mCancelAction = cancelAction;
    ShowButtons(true);
}

void VRN_TipsDialog::DoSet(const std::string& text, const std::string& buttonText, const Action& buttonAction) {
    Write(mContextText, text);
    Write(mMidleText, buttonText);
    mButtonAction = buttonAction;
    ShowButtons(false);
}

// Sets all three buttons each time, because the dialog may still have the other layout from its
// last use.
void VRN_TipsDialog::ShowButtons(bool two) {
    for (const auto& button : {mOKButton, mCancelButton})
        if (button) button->object()->SetActive(two);
    if (mMidleButton) mMidleButton->object()->SetActive(!two);
}

void VRN_TipsDialog::OnBegin() {
    // The buttons are tied to methods that read the stored action at the click, so DoSet can
    // change the actions without touching the listeners.
    if (mOKButton) mOKButton->onClick.Add({this, &VRN_TipsDialog::OnClickOK});
    if (mCancelButton) mCancelButton->onClick.Add({this, &VRN_TipsDialog::OnClickCanel});
    if (mMidleButton) mMidleButton->onClick.Add({this, &VRN_TipsDialog::OnClickMidle});
}

// Hides the dialog first and works with a copy of the action, which may open the dialog again with new actions.
void VRN_TipsDialog::Answer(Action action) {
    Hide();
    // Without a live action, the click just closes the dialog.
    if (action.Alive()) action();
}
