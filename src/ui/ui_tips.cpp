/*
 * Passes a request for a tip dialog on to the script function "Common.ShowTipDlg".
 */
#include "ui/ui_tips.h"

#include "script/script_fn.h"

void UITips::ShowTipsDialog(const std::string& title, const std::string& message, const std::string& okText,
                            Action okAction, const std::string& cancelText, Action cancelAction) {
    static ScriptFn<void(std::string, std::string, Action, Action, std::string, std::string)> show{"Common.ShowTipDlg"};
    // The script expects both actions before both captions, an order that differs from this
    // method's own parameters.
    show.Try(title, message, okAction, cancelAction, okText, cancelText);
}
