#pragma once
#include <optional>

#include "lua/script_fn.h"

// Returns rows of a configuration table by number, through a function of the scripts. It is used as a member that
// is called like a method:
//   RowGetter GetRideConfig{"ConfigData.HorseConfig.GetHorseCfg"};
// When the row or the script function is missing, it returns a null handle, whose fields read as 0, false or empty
// through `GetOr`. It looks for the function in each call until the scripts define it.
class RowGetter : ScriptFn<LuaTable(int)> {
public:
    explicit RowGetter(const char* path, Bind bind = Bind::Lazy) : ScriptFn(path, bind) {}
    LuaTable operator()(int id) { return Or(LuaTable(), id); }
};

// A `RowGetter` that looks for its script function only once, when it is created.
class EagerRowGetter : public RowGetter {
public:
    explicit EagerRowGetter(const char* path) : RowGetter(path, Bind::AtOnce) {}
};

// Reads a global value of the scripts and keeps it in `kept`. Returns null until the scripts define it.
template <class T>
const T* KeepOnceDefined(std::optional<T>& kept, const char* path) {
    if (!kept) kept = ScriptGlobals().GetPath<std::optional<T>>(path);
    return kept ? &*kept : nullptr;
}
