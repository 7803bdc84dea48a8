#pragma once
#include <functional>
#include <string>

// Messages on top of the interface. Script functions show them; when the scripts don't define the function,
// nothing is shown.
struct UITips {
    using Action = std::function<void()>;
    // With an empty `cancelText`, the dialog has no cancel button.
    static void ShowTipsDialog(const std::string& title, const std::string& desc, const std::string& okText,
                               const Action& okFunc, const std::string& cancelText, const Action& cancelFunc);
    // Shows a dialog with one button.
    static void ShowTipSinginDlg(const std::string& title, const std::string& desc, const Action& okFunc);
    static void ShowTips(const std::string& msg);  // a short text that disappears by itself
    static void ShowNotice(const std::string& msg, bool ignore, int id);
    // Shows a progress bar that fills within the given time, then calls `callback`.
    static void ShowSliderProgress(const std::string& title, int milliseconds, const Action& callback);
    static void ShowUnHeroModelShow();
    static void ReconnectSwitchLine();  // calls the scripts, but only on a map (handlers/reconnect.cpp)
};
