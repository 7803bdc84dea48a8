#pragma once
#include "engine/objects/frame.h"
#include "lua/lua_handle.h"

// Script functions that native code calls by name. The name is a path from the global table, such as
// "Common.GetDoc". Use `Try` when no result is needed: it logs errors of the script, and the caller continues.
// With the other calls, an error reaches the caller.

// The scripts' global table. The first call creates the environment and runs the entry script. The handle may be
// null while the client shuts down.
LuaTable ScriptGlobals();

enum class Bind {
    EachCall,  // looked up at each call, so that a later definition is used
    Lazy,      // looked up at each call until it is found, then kept
    AtOnce,    // looked up only when the ScriptFn is constructed
};

//   ScriptFn<int(int actorType, int param)> getModel{"Common.GetDefaultModelId"};
//   int id = getModel.Or(0, type, param);
template <class Signature>
class ScriptFn;
template <class R, class... A>
class ScriptFn<R(A...)> {
public:
    explicit ScriptFn(const char* path, Bind bind = Bind::Lazy) : path_(path), bind_(bind) {
        if (bind == Bind::AtOnce) Find();
    }
    explicit operator bool() { return bool(Function()); }  // true when the scripts define the function

    // Calls the function. Throws when the scripts don't define it.
    R operator()(const std::type_identity_t<A>&... args) {
        const LuaFunction& function = Function();
        if (!function) throw engine::NullReference("the scripts define no " + std::string(path_));
        return function.template Call<R>(args...);
    }
    // Calls the function, or returns `fallback` when the scripts don't define it.
    template <class F = R>
    R Or(F&& fallback, const std::type_identity_t<A>&... args) {
        const LuaFunction& function = Function();
        return function ? function.template Call<R>(args...) : R(std::forward<F>(fallback));
    }
    // Calls the function if the scripts define it. Logs its errors instead of throwing them.
    void Try(const std::type_identity_t<A>&... args) {
        engine::Guard(path_, [&] {
            if (const LuaFunction& function = Function()) function.template Call<void>(args...);
        });
    }
    void Forget() { function_ = {}; }  // the next call looks it up again, but not with `Bind::AtOnce`

private:
    void Find() { function_ = ScriptGlobals().template GetPath<LuaFunction>(path_); }
    const LuaFunction& Function() {
        if (bind_ == Bind::EachCall || (bind_ == Bind::Lazy && !function_)) Find();
        return function_;
    }
    const char* path_;
    Bind bind_;
    LuaFunction function_;
};

// A function in a table, called with this table as its first argument:
//   ScriptMethod<void()> update{"ModelManager", "DoUpdate"};
template <class Signature>
class ScriptMethod;
template <class R, class... A>
class ScriptMethod<R(A...)> {
public:
    ScriptMethod(const char* table, const char* name, Bind bind = Bind::Lazy)
        : path_(table), name_(name), bind_(bind) {
        if (bind == Bind::AtOnce) Find();
    }
    explicit operator bool() { return bool(Function()); }
    template <class F = R>
    R Or(F&& fallback, const std::type_identity_t<A>&... args) {
        const LuaFunction& function = Function();
        return function ? function.template Call<R>(table_, args...) : R(std::forward<F>(fallback));
    }
    void Try(const std::type_identity_t<A>&... args) {
        engine::Guard(name_, [&] { Call(args...); });
    }
    // Like `Try`, but throws the errors of the script.
    void Call(const std::type_identity_t<A>&... args) {
        if (const LuaFunction& function = Function()) function.template Call<void>(table_, args...);
    }
    void Forget() { table_ = {}, function_ = {}; }

private:
    void Find() {
        table_ = ScriptGlobals().template GetPath<LuaTable>(path_);
        function_ = table_.template GetOr<LuaFunction>(name_);
    }
    const LuaFunction& Function() {
        if (bind_ == Bind::EachCall || (bind_ == Bind::Lazy && !function_)) Find();
        return function_;
    }
    const char* path_;
    const char* name_;
    Bind bind_;
    LuaTable table_;
    LuaFunction function_;
};
