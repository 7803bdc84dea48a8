#pragma once
#include <functional>
#include <string>

// Messages over everything else. The scripts draw them; one that they don't define isn't shown.
struct UITips {
    using Action = std::function<void()>;
    // Without a text for it there is no button to cancel.
    static void ShowTipsDialog(const std::string& title, const std::string& desc, const std::string& okText,
                               const Action& okFunc, const std::string& cancelText, const Action& cancelFunc);
    static void ShowTipSinginDlg(const std::string& title, const std::string& desc,
                                 const Action& okFunc);  // one button
    static void ShowTips(const std::string& msg);        // floats by
    static void ShowNotice(const std::string& msg, bool ignore, int id);
    static void ShowSliderProgress(const std::string& title, int milliseconds, const Action& callback);  // fills
    static void ShowUnHeroModelShow();
    static void ReconnectSwitchLine();  // on a map only (handlers/reconnect.cpp)
};
