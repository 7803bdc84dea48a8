#pragma once
#include "engine/objects/frame.h"
#include "lua/lua_handle.h"

// Script functions that native code calls by their dotted path from the global table. A call that wants no answer
// is made with `Try`: what the script does wrong is told by the log, and the caller goes on. An answer that was
// asked for and can't be had is an error for the caller.

// The scripts' global table. The first use creates the environment and runs the entry script; while the client
// shuts down there may be none, and the handle is null.
LuaTable ScriptGlobals();

enum class Bind {
    EachCall,  // looked up on every call: sees what the scripts define later
    Lazy,      // looked up until found, then kept
    AtOnce,    // looked up when the object is made and never again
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
    explicit operator bool() { return bool(Function()); }  // do the scripts define it?

    // A missing function is an error.
    R operator()(const std::type_identity_t<A>&... args) {
        const LuaFunction& function = Function();
        if (!function) throw engine::NullReference("the scripts define no " + std::string(path_));
        return function.template Call<R>(args...);
    }
    // A missing function gives `fallback`.
    template <class F = R>
    R Or(F&& fallback, const std::type_identity_t<A>&... args) {
        const LuaFunction& function = Function();
        return function ? function.template Call<R>(args...) : R(std::forward<F>(fallback));
    }
    // Calls it if the scripts define it.
    void Try(const std::type_identity_t<A>&... args) {
        engine::Guard(path_, [&] {
            if (const LuaFunction& function = Function()) function.template Call<void>(args...);
        });
    }
    void Forget() { function_ = {}; }  // the next use looks it up again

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

// A member function, called with its table as the first argument:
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
    // The same for who wants to hear of errors.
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
