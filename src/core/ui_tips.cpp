#include "core/ui_tips.h"

#include <optional>

#include "engine/objects/frame.h"
#include "lua/script_fn.h"

namespace {
// Calls a script function. Looks it up each time, because the scripts may replace it at any time.
template <class... A>
void Call(const char* path, const A&... args) {
    engine::Guard(path, [&] {
        if (const auto function = ScriptGlobals().GetPath<LuaFunction>(path)) function.Call(args...);
    });
}
}  // namespace

void UITips::ShowTipsDialog(const std::string& title, const std::string& desc, const std::string& okText,
                            const Action& okFunc, const std::string& cancelText, const Action& cancelFunc) {
    const auto cancel = cancelText.empty() ? std::optional<std::string>() : cancelText;
    Call("Common.ShowTipDlg", title, desc, okFunc, cancelFunc, okText, cancel);
}

void UITips::ShowTipSinginDlg(const std::string& title, const std::string& desc, const Action& okFunc) {
    Call("Common.ShowTipSinginDlg", title, desc, okFunc);
}

void UITips::ShowTips(const std::string& msg) { Call("Common.ShowTips", msg, false, 0); }

void UITips::ShowNotice(const std::string& msg, bool, int id) { Call("Common.ShowNotice", msg, false, id); }

void UITips::ShowSliderProgress(const std::string& title, int milliseconds, const Action& callback) {
    Call("Common.ShowSliderProgress", title, milliseconds, callback);
}

void UITips::ShowUnHeroModelShow() { Call("Common.TipHeroModelShow"); }
