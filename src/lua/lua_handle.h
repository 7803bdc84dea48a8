#pragma once
#include <concepts>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/objects/value.h"

// Handles with which native code holds tables and functions of the scripts. A handle keeps its table or function
// alive. After the environment is destroyed, reads return nothing and calls do nothing. Main thread only.

// An error of a script, or of native code that the script called.
struct ScriptError : engine::TracedError {
    ScriptError(const std::string& message, std::string trace, bool destroyedObject = false)
        : TracedError(message, std::move(trace)), destroyedObject(destroyedObject) {}
    bool destroyedObject;  // true when the script used a destroyed object
};

// The key of a table: a text or a whole number.
struct LuaKey {
    LuaKey(const char* text) : text(text) {}
    LuaKey(std::string_view text) : text(text) {}
    LuaKey(const std::string& text) : text(text) {}
    template <class T>
    requires(std::is_integral_v<T> || std::is_enum_v<T>) LuaKey(T number)
        : number(static_cast<std::int64_t>(number)), isNumber(true) {}
    std::string_view text;
    std::int64_t number = 0;
    bool isNumber = false;
};

namespace lua {

// A place in Lua's registry, which keeps the values that native code holds.
struct Slot {
    int index = 0;
    std::uint32_t environment = 0;
    bool Alive() const { return environment && environment == living; }
    static std::uint32_t living;  // number of the existing environment, or 0
};

struct TableRef final : engine::ScriptTable {
    explicit TableRef(Slot slot) : slot(slot) {}
    ~TableRef() override;
    bool Alive() const override { return slot.Alive(); }
    engine::Value Get(const engine::Value& key) override;
    void Set(const engine::Value& key, const engine::Value& value) override;
    std::size_t Count() override;
    void Each(const std::function<void(const engine::Value&, const engine::Value&)>& fn) override;
    const Slot slot;
};

// All handles of the same script function share one FunctionRef.
struct FunctionRef final : engine::ScriptFunction {
    FunctionRef(Slot slot, const void* identity) : slot(slot), identity(identity) {}
    ~FunctionRef() override;
    bool Alive() const override { return slot.Alive(); }
    engine::Value Call(const engine::Value* args, std::size_t count) override;
    const Slot slot;
    const void* const identity;
};

// Read a field of a table. They return false when it is nil or has another type. A wrong type is logged once.
bool Fetch(const Slot& table, const LuaKey& key, bool& out);
bool Fetch(const Slot& table, const LuaKey& key, std::int64_t& out);
bool Fetch(const Slot& table, const LuaKey& key, double& out);
bool Fetch(const Slot& table, const LuaKey& key, std::string& out);
bool Fetch(const Slot& table, const LuaKey& key, engine::Value& out);
// Reads a path such as "A.B.c". Returns an empty value when a part is missing.
engine::Value FetchPath(const Slot& table, std::string_view path);
void Store(const Slot& table, const LuaKey& key, const engine::Value& value);
std::shared_ptr<TableRef> NewTable();
void SetMetatable(const Slot& table, const Slot& metatable);
bool Same(const Slot& a, const Slot& b);
// Returns the function as a Lua function. Wraps native ones.
std::shared_ptr<FunctionRef> AsLua(const std::shared_ptr<engine::ScriptFunction>& function);
[[noreturn]] void ThrowMissing(const LuaKey& key);
void TellWrongField(const Slot& table, const LuaKey& key, std::string_view why);

// Calls a script function: first `Push` each argument, then `Run`, then read the `Result`.
class Call {
public:
    explicit Call(const Slot& function);
    ~Call();
    Call(const Call&) = delete;
    Call& operator=(const Call&) = delete;

    template <class T>
    void Push(const T& v) {
        if constexpr (std::is_same_v<T, bool>)
            PushBool(v);
        else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
            PushInteger(static_cast<std::int64_t>(v));
        else if constexpr (std::is_floating_point_v<T>)
            PushNumber(v);
        else if constexpr (std::is_convertible_v<const T&, std::string_view> && !std::is_pointer_v<T>)
            PushText(v);
        else
            PushValue(engine::Value(v));
    }
    void Run(int results);  // throws ScriptError

    template <class R>
    R Result() {
        if constexpr (std::is_same_v<R, bool>)
            return ResultBool();
        else if constexpr (std::is_integral_v<R> || std::is_enum_v<R>)
            return static_cast<R>(ResultInteger());
        else if constexpr (std::is_floating_point_v<R>)
            return static_cast<R>(ResultNumber());
        else {
            engine::Value value = ResultValue();
            return value.IsNone() ? R{} : engine::Convert<R>::From(value);
        }
    }

private:
    void PushBool(bool v);
    void PushInteger(std::int64_t v);
    void PushNumber(double v);
    void PushText(std::string_view v);
    void PushValue(const engine::Value& v);
    bool ResultBool();
    std::int64_t ResultInteger();
    double ResultNumber();
    engine::Value ResultValue();
    void* state_;
    int top_;
    int arguments_ = 0;
};

}  // namespace lua

class LuaFunction {
public:
    LuaFunction() = default;
    LuaFunction(std::shared_ptr<lua::FunctionRef> ref) : ref_(std::move(ref)) {}
    explicit operator bool() const { return ref_ && ref_->Alive(); }
    bool operator==(const LuaFunction&) const = default;

    // Calls the function. A nil result becomes 0, false or an empty value.
    template <class R = void, class... A>
    R Call(const A&... args) const {
        if (!ref_) throw engine::NullReference("the script function is missing");
        if (!ref_->Alive()) return R();
        lua::Call call(ref_->slot);
        (call.Push(args), ...);
        call.Run(std::is_void_v<R> ? 0 : 1);
        if constexpr (!std::is_void_v<R>) return call.template Result<R>();
    }
    const std::shared_ptr<lua::FunctionRef>& Held() const { return ref_; }

private:
    std::shared_ptr<lua::FunctionRef> ref_;
};

class LuaTable {
public:
    LuaTable() = default;
    LuaTable(std::shared_ptr<lua::TableRef> ref) : ref_(std::move(ref)) {}
    static LuaTable New() { return lua::NewTable(); }  // a null handle when there is no environment
    explicit operator bool() const { return ref_ && ref_->Alive(); }
    bool operator==(const LuaTable& other) const {  // true when both handles hold the same table
        return ref_ == other.ref_ || (*this && other && lua::Same(ref_->slot, other.ref_->slot));
    }

    // Returns a field. Throws when a number or bool is missing, while missing texts, tables, lists and functions
    // are returned empty. A field of another type counts as missing, which is logged, except for functions.
    template <class T>
    T Get(const LuaKey& key) const {
        if (!ref_) throw engine::NullReference("the script table is missing");
        T out{};
        if (ref_->Alive() && !Read(key, out) && (std::is_arithmetic_v<T> || std::is_enum_v<T>))
            lua::ThrowMissing(key);
        return out;
    }
    // Returns a field, or `fallback` when the field or the whole table is missing.
    template <class T>
    T GetOr(const LuaKey& key, T fallback = T{}) const {
        if (ref_ && ref_->Alive()) Read(key, fallback);
        return fallback;
    }
    // Reads a path such as "A.B.c". The result is empty when a part is missing.
    template <class T>
    T GetPath(std::string_view path) const {
        if (!*this) return T{};
        engine::Value value = lua::FetchPath(ref_->slot, path);
        T out{};
        if (!IsMissing<T>(value)) Take(LuaKey(path), value, out);
        return out;
    }
    template <class T>
    void Set(const LuaKey& key, const T& value) const {
        if (!ref_) throw engine::NullReference("the script table is missing");
        if (ref_->Alive()) lua::Store(ref_->slot, key, engine::Value(value));
    }

    // `table:name(args...)`; does nothing when the table has no such function.
    template <class R = void, class... A>
    R CallMember(const LuaKey& name, const A&... args) const {
        LuaFunction function = GetOr<LuaFunction>(name);
        return function ? function.Call<R>(*this, args...) : R();
    }
    // The number of items in the sequence that starts at index 1.
    std::size_t Count() const { return *this ? ref_->Count() : 0; }
    void Each(const std::function<void(const engine::Value& key, const engine::Value& value)>& fn) const {
        if (*this) ref_->Each(fn);
    }
    void SetMetatable(const LuaTable& metatable) const {
        if (*this && metatable) lua::SetMetatable(ref_->slot, metatable.ref_->slot);
    }
    const std::shared_ptr<lua::TableRef>& Held() const { return ref_; }

private:
    template <class T>
    static bool IsMissing(const engine::Value& value) {  // for functions, any other value counts as missing, too
        if constexpr (std::is_same_v<T, LuaFunction>)
            return engine::Convert<T>::Match(value) != engine::Fit::Exact;
        else
            return value.IsNone();
    }
    // Returns false, and leaves `out` unchanged, when the field is missing.
    template <class T>
    bool Read(const LuaKey& key, T& out) const {
        const lua::Slot& table = ref_->slot;
        if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, double> || std::is_same_v<T, std::int64_t> ||
                      std::is_same_v<T, std::string> || std::is_same_v<T, engine::Value>) {
            return lua::Fetch(table, key, out);
        } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
            std::int64_t number;
            if (!lua::Fetch(table, key, number)) return false;
            out = static_cast<T>(number);
            return true;
        } else if constexpr (std::is_floating_point_v<T>) {
            double number;
            if (!lua::Fetch(table, key, number)) return false;
            out = static_cast<T>(number);
            return true;
        } else {
            engine::Value value;
            return lua::Fetch(table, key, value) && !IsMissing<T>(value) && Take(key, value, out);
        }
    }
    template <class T>
    bool Take(const LuaKey& key, const engine::Value& value, T& out) const {
        try {
            out = engine::Convert<T>::From(value);
            return true;
        } catch (const engine::TypeError& error) {
            lua::TellWrongField(ref_->slot, key, error.what());
            return false;
        }
    }
    std::shared_ptr<lua::TableRef> ref_;
};

// Lets native methods for scripts take and return these handles.
namespace engine {

template <class Handle, class Ref, class Interface>
struct ConvertLuaHandle {
    static void To(Value& out, const Handle& v) {
        if (v) out.Hold(std::shared_ptr<Interface>(v.Held()));
    }
    static Handle From(const Value& v) {
        if (v.IsNone()) return {};
        if (auto* held = v.If<std::shared_ptr<Interface>>()) {
            if constexpr (std::is_same_v<Ref, lua::FunctionRef>)
                return Handle(lua::AsLua(*held));
            else if (auto ref = std::dynamic_pointer_cast<Ref>(*held))
                return Handle(std::move(ref));
        }
        ThrowTypeError(Convert<Handle>::Name(), v);
    }
    static Fit Match(const Value& v) {
        return v.If<std::shared_ptr<Interface>>() ? Fit::Exact : v.IsNone() ? Fit::Converts : Fit::No;
    }
};
template <>
struct Convert<LuaTable> : ConvertLuaHandle<LuaTable, lua::TableRef, ScriptTable> {
    static std::string Name() { return "table"; }
};
template <>
struct Convert<LuaFunction> : ConvertLuaHandle<LuaFunction, lua::FunctionRef, ScriptFunction> {
    static std::string Name() { return "function"; }
};

}  // namespace engine

// True for nil and for a native object that is destroyed while a script still holds it.
bool IsNullInScripts(const engine::Value& value);
