#include "core/ui_tips.h"

#include "lua/script_fn.h"

void UITips::ShowTipsDialog(const std::string& title, const std::string& message, const std::string& okText,
                            Action okAction, const std::string& cancelText, Action cancelAction) {
    static ScriptFn<void(std::string, std::string, Action, Action, std::string, std::string)> show{
        "Common.ShowTipDlg"};
    show.Try(title, message, okAction, cancelAction, okText, cancelText);
}

void UITips::ShowTipSinginDlg(const std::string& title, const std::string& message, Action okAction) {
    static ScriptFn<void(std::string, std::string, Action)> show{"Common.ShowTipSinginDlg"};
    show.Try(title, message, okAction);
}

void UITips::ShowTips(const std::string& text) {
    static ScriptFn<void(std::string)> show{"Common.ShowTips"};
    show.Try(text);
}

void UITips::ShowNotice(const std::string& msg, bool, int id) {
    static ScriptFn<void(std::string, bool, int)> show{"Common.ShowNotice"};
    show.Try(msg, false, id);
}

void UITips::ShowSliderProgress(const std::string& title, int milliseconds, Action done) {
    static ScriptFn<void(std::string, int, Action)> show{"Common.ShowSliderProgress"};
    show.Try(title, milliseconds, done);
}
