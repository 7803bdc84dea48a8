#include "script/localize_document.h"

#include "engine/interface/widgets.h"
#include "engine/services/text.h"
#include "lua/script_fn.h"

std::string LocalizeDocument::GetDoc(int id, const std::string& param) {
    if (!mGetDocCall) mGetDocCall = ScriptGlobals().GetPath<LuaFunction>("Common.GetDoc");
    if (mGetDocCall) return mGetDocCall.Call<std::string>(id, param);
    return engine::Format("doc_{0}_{1}", id, param);
}

std::string LocalizeDocument::GetDocOf(int id, const std::string& name, const std::string& other) {
    const std::string text = GetDoc(id);
    if (text.find("{0}") != text.npos) return engine::Format(text, name, other);
    // The text has no "{0}", so the scripts have to insert the names.
    return GetDoc(id, other.empty() ? name : name + PARAM_SP_CHAR + other);
}

void LocalizeDocument::OnWake() {
    auto* text = Get<engine::Text>();
    if (text && ID != 0) text->text = GetDoc(ID, Param);
}
