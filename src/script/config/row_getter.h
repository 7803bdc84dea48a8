#pragma once
#include <optional>

#include "lua/script_fn.h"

// A script function that gives a configuration row by its number, as a member of its facade that is called like a
// method. Without the function, and for a number without a
// row, the row is a null handle, whose fields read as 0, false or empty through `GetOr`.
// The function is looked up until the scripts define it:
//   RowGetter GetRideConfig{"ConfigData.HorseConfig.GetHorseCfg"};
class RowGetter : ScriptFn<LuaTable(int)> {
public:
    explicit RowGetter(const char* path, Bind bind = Bind::Lazy) : ScriptFn(path, bind) {}
    LuaTable operator()(int id) { return Or(LuaTable(), id); }
};

// Looked up when its facade is made, and never again.
class EagerRowGetter : public RowGetter {
public:
    explicit EagerRowGetter(const char* path) : RowGetter(path, Bind::AtOnce) {}
};

// A whole value of the scripts, kept once it exists; null before.
template <class T>
const T* KeepOnceDefined(std::optional<T>& kept, const char* path) {
    if (!kept) kept = ScriptGlobals().GetPath<std::optional<T>>(path);
    return kept ? &*kept : nullptr;
}
