#pragma once
#include <functional>
#include <string>

// Messages over everything else; the scripts draw them.
struct UITips {
    using Action = std::function<void()>;
    static void ShowTipsDialog(const std::string& title, const std::string& message, const std::string& okText,
                               Action okAction, const std::string& cancelText, Action cancelAction);
    static void ShowTipSinginDlg(const std::string& title, const std::string& message,
                                 Action okAction);                                            // one button
    static void ShowTips(const std::string& text);                                            // floats by
    static void ShowNotice(const std::string& msg, bool ignore, int id);                      // a banner
    static void ShowSliderProgress(const std::string& title, int milliseconds, Action done);  // a bar that fills
    static void ReconnectSwitchLine();  // on a map only (handlers/reconnect.cpp)
};
