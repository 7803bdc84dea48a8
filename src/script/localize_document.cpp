#include "script/localize_document.h"

#include "engine/interface/widgets.h"
#include "engine/services/text.h"
#include "lua/script_fn.h"

std::string LocalizeDocument::GetDoc(int id, const std::string& param) {
    if (!mGetDocCall) mGetDocCall = ScriptGlobals().GetPath<LuaFunction>("Common.GetDoc");
    if (mGetDocCall) return mGetDocCall.Call<std::string>(id, param);
    return engine::Format("doc_{0}_{1}", id, param);
}

void LocalizeDocument::OnWake() {
    auto* text = Get<engine::Text>();
    if (text && ID != 0) text->text = GetDoc(ID, Param);
}
