/*
 * Defines a variant that can hold nil, numbers, text, vectors, objects, views and functions, and a
 * `Convert` specialization for each family of native types that goes in or out of it. `To` fills a
 * value that starts as nil, `From` reads one or throws `TypeError`, and `Match` rates a value
 * beforehand without converting it. `Value`'s constructor, `As` and `Need` only forward to these,
 * so supporting a new type means adding a specialization. Lists and maps travel as a `View`, a
 * pointer plus a table of functions, while callbacks are wrapped in either direction.
 */
#pragma once
#include <array>
#include <cstdint>
#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <typeinfo>
#include <variant>
#include <vector>

#include "engine/objects/delegate.h"
#include "engine/objects/ref.h"
#include "engine/objects/shared.h"
#include "engine/services/math.h"

// `Value` carries any value between scripts, templates, calls by name and native code. `Convert` holds the
// conversions.
namespace engine {

struct TypeError : std::runtime_error {
    using std::runtime_error::runtime_error;
};
// An error with a call stack, which the log shows after the place.
struct TracedError : std::runtime_error {
    TracedError(const std::string& message, std::string trace)
        : std::runtime_error(message), trace(std::move(trace)) {}
    std::string trace;
};

// A table of a script; `lua/` implements it.
class ScriptTable : public Shared {
public:
    virtual bool Alive() const = 0;
    virtual Value Get(const Value& key) = 0;
    virtual void Set(const Value& key, const Value& value) = 0;
    virtual std::size_t Count() = 0;  // length of the sequence that starts at index 1
    virtual void Each(const std::function<void(const Value& key, const Value& value)>& fn) = 0;
};

// How scripts read and change a native list or map in place.
struct ListOps {
    // All functions take the list as `void*`, so one struct serves every element type.
    // `ListAccess` fills one table per list type, and the address of that table also tells which
    // type `list` points to.
    const char* (*name)();
    std::size_t (*count)(void* list);
    Value (*get)(void* list, std::size_t index);  // index from 0, checked by the caller
    void (*set)(void* list, std::size_t index, const Value& value);
    // These three are null for lists of a fixed size.
    void (*insert)(void* list, std::size_t index, const Value& value);
    void (*remove)(void* list, std::size_t index);
    void (*clear)(void* list);
};
struct MapOps {
    const char* (*name)();
    std::size_t (*count)(void* map);
    // Returns false for an unknown key; `MapAccess` then leaves `out` as it was.
    bool (*get)(void* map, const Value& key, Value& out);
    void (*set)(void* map, const Value& key, const Value& value);
    bool (*remove)(void* map, const Value& key);
    void (*clear)(void* map);
    // Returns copies of the keys, so the map may be changed while the result is walked.
    std::vector<Value> (*keys)(void* map);
};
struct View {
    void* data = nullptr;
    // The views built in this file set exactly one of `list` and `map`. Readers test which one is
    // non-null to learn what `data` points to.
    const ListOps* list = nullptr;
    const MapOps* map = nullptr;
    // `keep` owns the memory behind `data`: the list itself, or the record that contains it. When a scene object
    // contains the list, `owner` is set instead, because the object may be destroyed.
    std::shared_ptr<const void> keep;
    Ref<Object> owner;
    // Without an owner, a non-null `data` is enough. With one, the view ends together with the
    // object, although `data` itself still holds the old address.
    bool Valid() const { return data && (!owner.IsSet() || owner.Alive()); }
};

// `type` is the type that the native code declared. It is used when the object's own class isn't described, or the
// object is destroyed.
struct ObjectValue {
    Ref<Object> ref;
    // A plain pointer is enough, because `type_info` objects live until the program ends.
    const std::type_info* type = nullptr;
};
struct SharedValue {
    std::shared_ptr<Shared> ref;
    const std::type_info* type = nullptr;
};
struct ManyValues {  // several results of one call, or the arguments for a `Rest`
    std::vector<Value> items;
};

// The order of the alternatives in `Data` matters: `IsNone` relies on nil being first, and
// `TypeName` uses the index to look up its name.
class Value {
public:
    using Data = std::variant<std::monostate, bool, std::int64_t, double, std::string, Vec2, Vec3, Vec4, Quat,
                              Color, ObjectValue, SharedValue, std::shared_ptr<View>, std::shared_ptr<ScriptTable>,
                              std::shared_ptr<ScriptFunction>, std::shared_ptr<ManyValues>>;
    // The members that create or change the variant are defined in value.cpp. Nearly every file uses Value, so
    // compiling this code only once saves build time.
    Value();
    Value(const Value&);
    Value(Value&&) noexcept;
    Value& operator=(const Value&);
    Value& operator=(Value&&) noexcept;
    ~Value();
    template <class T>
    requires(!std::is_same_v<std::remove_cvref_t<T>, Value>) Value(T&& v);  // any type that has a `Convert`

    template <class T>
    T As() const;  // throws TypeError when the value doesn't fit
    template <class T>
    T Need() const;  // like `As`, but a missing object or record throws, too

    bool IsNone() const { return data.index() == 0; }
    template <class T>
    const T* If() const {
        return std::get_if<T>(&data);
    }
    const char* TypeName() const;  // for messages; template files also choose conversions by these names

    template <class T>
    void Hold(T v);  // T is one of the types in `Data`

    Data data;
};

// How well a value fits a parameter: an exact match beats a conversion. A loose match changes the value (a
// fraction is cut, a number becomes text, nil becomes false). It counts only when no overload fits without one.
enum class Fit { No = 0, Loose, Converts, Exact };

// Only declared, so using a type without a specialization fails at compile time. The second
// parameter gives the specializations below a place for their `enable_if` conditions.
template <class T, class = void>
struct Convert;

[[noreturn]] void ThrowTypeError(std::string_view wanted, const Value& given);
std::string ShortTypeName(const std::type_info& type);  // readable class name, without "engine::"

template <>
struct Convert<Value> {
    static void To(Value& out, const Value& v) { out = v; }
    static Value From(const Value& v) { return v; }
    // Fits anything, but never as `Exact`, so an overload that names the value's real type wins
    // over one that takes a `Value`.
    static Fit Match(const Value&) { return Fit::Converts; }
    static std::string Name() { return "any"; }
};

template <>
struct Convert<bool> {
    static void To(Value& out, bool v) { out.Hold(v); }
    // Only nil stands in for false. Numbers and texts throw, so 0 is not taken as false.
    static bool From(const Value& v) {
        if (auto* b = v.If<bool>()) return *b;
        if (v.IsNone()) return false;
        ThrowTypeError("bool", v);
    }
    static Fit Match(const Value& v) { return v.If<bool>() ? Fit::Exact : v.IsNone() ? Fit::Loose : Fit::No; }
    static std::string Name() { return "bool"; }
};

// The range of an integer type. Unsigned types also accept the negative numbers of their width, because scripts
// write "none" as -1.
struct IntegerRange {
    // `low` is the minimum of the signed type of the same width, for unsigned types too: a
    // `uint8_t` has -128 to 255.
    std::int64_t low, high;
    // Also true for unsigned 64-bit types, whose upper half can only be written as negative
    // numbers.
    bool isSigned;
    std::int64_t From(const Value& v) const {
        // The common case stays inline; fractions and errors go to `Cut`. For a `uint8_t`, -1
        // passes here, and the cast in `Convert` turns it into 255.
        if (auto* i = v.If<std::int64_t>(); i && *i >= low && *i <= high) return *i;
        return Cut(v);
    }
    Fit Match(const Value& v) const {
        // For narrower unsigned types a negative number isn't exact. With a `uint8_t`, 200 gives
        // `Exact`, while -1 goes on to `MatchLoosely` and gives `Loose`.
        if (auto* i = v.If<std::int64_t>(); i && *i >= (isSigned ? low : 0) && *i <= high) return Fit::Exact;
        return MatchLoosely(v);
    }

private:
    std::int64_t Cut(const Value& v) const;
    Fit MatchLoosely(const Value& v) const;
};
template <class T>
constexpr IntegerRange kRangeOf = [] {
    using Signed = std::make_signed_t<T>;
    // The maximum of `uint64_t` doesn't fit into `high`, so 8-byte types use the maximum of
    // `int64_t` instead. Larger numbers still survive a round trip: 2^64 - 1 is stored as -1 and
    // cast back to 2^64 - 1.
    constexpr auto kHigh = std::numeric_limits<T>::max();
    return IntegerRange{std::numeric_limits<Signed>::min(),
                        sizeof(T) == 8 ? std::numeric_limits<std::int64_t>::max() : std::int64_t(kHigh),
                        std::is_signed_v<T> || sizeof(T) == 8};
}();

template <class T>
struct Convert<T, std::enable_if_t<std::is_integral_v<T> || std::is_enum_v<T>>> {
    // An enum gets the range of its underlying type. A number without an enumerator passes as
    // well, so code that receives the enum can't rely on a named value.
    static constexpr const IntegerRange& Range() {
        if constexpr (std::is_enum_v<T>)
            return kRangeOf<std::underlying_type_t<T>>;
        else
            return kRangeOf<T>;
    }
    static void To(Value& out, T v) { out.Hold(static_cast<std::int64_t>(v)); }
    static T From(const Value& v) { return static_cast<T>(Range().From(v)); }
    static Fit Match(const Value& v) { return Range().Match(v); }
    static std::string Name() { return "integer"; }
};

template <class T>
struct Convert<T, std::enable_if_t<std::is_floating_point_v<T>>> {
    static void To(Value& out, T v) { out.Hold(static_cast<double>(v)); }
    static T From(const Value& v) {
        if (auto* d = v.If<double>()) return static_cast<T>(*d);
        // Integers beyond 2^53 may be rounded here, since a double has no more digits than that.
        if (auto* i = v.If<std::int64_t>()) return static_cast<T>(*i);
        ThrowTypeError("number", v);
    }
    static Fit Match(const Value& v) {
        // `Exact` holds for float too, although `From` narrows the double. An integer only
        // `Converts`, so an integer overload is preferred for it.
        if (v.If<double>()) return Fit::Exact;
        return v.If<std::int64_t>() ? Fit::Converts : Fit::No;
    }
    static std::string Name() { return "number"; }
};

std::string TextFrom(const Value& v);  // numbers become decimal text, nil becomes an empty text
template <class T>
struct ConvertText {
    static void To(Value& out, const T& v) { out.Hold(std::string(v)); }
    static std::string From(const Value& v) {
        if (auto* s = v.If<std::string>()) return *s;
        return TextFrom(v);
    }
    static Fit Match(const Value& v) {
        if (v.If<std::string>()) return Fit::Exact;
        // Numbers are accepted but rated lowest, so an overload that takes a number wins over one
        // that takes text.
        if (v.If<std::int64_t>() || v.If<double>()) return Fit::Loose;
        return v.IsNone() ? Fit::Converts : Fit::No;
    }
    static std::string Name() { return "text"; }
};
template <>
struct Convert<std::string> : ConvertText<std::string> {};
template <>
struct Convert<std::string_view> : ConvertText<std::string_view> {};
template <>
struct Convert<const char*> : ConvertText<const char*> {
    static void To(Value& out, const char* v) {
        // A null pointer leaves `out` as nil, because building a `std::string` from null is
        // undefined.
        if (v) out.Hold(std::string(v));
    }
};

// For types that are themselves alternatives of `Data`: the value is copied in and out, and
// neither nil nor any other type is accepted.
template <class T>
struct ConvertPlain {
    static void To(Value& out, const T& v) { out.Hold(v); }
    static T From(const Value& v) {
        if (auto* p = v.If<T>()) return *p;
        ThrowTypeError(Name(), v);
    }
    static Fit Match(const Value& v) { return v.If<T>() ? Fit::Exact : Fit::No; }
    // Wraps a default `T` and asks for its name, so messages use the same word as `TypeName`, such
    // as "Vector3" for `Vec3`.
    static std::string Name() { return Value(T{}).TypeName(); }
};
template <>
struct Convert<Vec2> : ConvertPlain<Vec2> {};
template <>
struct Convert<Vec3> : ConvertPlain<Vec3> {};
template <>
struct Convert<Vec4> : ConvertPlain<Vec4> {};
template <>
struct Convert<Quat> : ConvertPlain<Quat> {};
template <>
struct Convert<Color> : ConvertPlain<Color> {};

// Converts pointers and Refs to scene objects, components, and interfaces that these implement. Parameters may
// also be pointers to records.
template <class T>
struct Convert<T*, std::enable_if_t<std::is_class_v<T>>> {
    using Plain = std::remove_const_t<T>;
    static void To(Value& out, T* v) {
        // A `Value` holds scene objects by `Ref` and doesn't own them. A raw pointer to a shared
        // record would leave nobody keeping the record alive, so such types are refused at compile
        // time.
        static_assert(std::is_base_of_v<Object, T> || !std::is_base_of_v<Shared, T>,
                      "hand it out as a shared_ptr");
        // `T` may be an interface that doesn't derive from `Object`; the `dynamic_cast` finds the
        // object that implements it. A null pointer leaves `out` as nil.
        if (v) out.Hold(ObjectValue{Ref<Object>(dynamic_cast<Object*>(const_cast<Plain*>(v))), &typeid(T)});
    }
    static T* From(const Value& v) {
        if (v.IsNone()) return nullptr;
        if (auto* o = v.If<ObjectValue>()) {
            Object* object = o->ref.Get();
            // A destroyed object reads as null, as nil does, and doesn't throw. Only a living
            // object of an unrelated class reaches the error below.
            if (!object) return nullptr;
            if (auto* t = dynamic_cast<T*>(object)) return t;
        } else if (auto* s = v.If<SharedValue>()) {  // valid as long as the caller's value
            if (auto* t = dynamic_cast<T*>(s->ref.get())) return t;
        }
        ThrowTypeError(Name(), v);
    }
    // Mirrors `From`: whatever becomes null there only `Converts`, so a real object of the right
    // class ranks higher.
    static Fit Match(const Value& v) {
        if (v.IsNone()) return Fit::Converts;
        if (auto* o = v.If<ObjectValue>())
            return !o->ref.Alive() ? Fit::Converts : dynamic_cast<T*>(o->ref.Get()) ? Fit::Exact : Fit::No;
        if (auto* s = v.If<SharedValue>()) return dynamic_cast<T*>(s->ref.get()) ? Fit::Exact : Fit::No;
        return Fit::No;
    }
    static std::string Name() { return ShortTypeName(typeid(T)); }
};
template <class T>
struct Convert<Ref<T>> {
    static void To(Value& out, const Ref<T>& v) { Convert<T*>::To(out, v.Get()); }
    static Ref<T> From(const Value& v) { return Ref<T>(Convert<T*>::From(v)); }
    static Fit Match(const Value& v) { return Convert<T*>::Match(v); }
    static std::string Name() { return Convert<T*>::Name(); }
};

// `View` is left out because a `shared_ptr<View>` is an alternative of `Data` and goes in through
// `Hold`, not wrapped in a `SharedValue`.
template <class T>
struct Convert<std::shared_ptr<T>, std::enable_if_t<!std::is_same_v<T, View>>> {
    static void To(Value& out, const std::shared_ptr<T>& v) {
        // A null pointer stays nil, so a `SharedValue` made here always has a record behind it.
        // `ThrowTypeError` dereferences it without a test.
        if (!v) return;
        if constexpr (std::is_same_v<std::remove_const_t<T>, ScriptTable>)
            out.Hold(std::const_pointer_cast<ScriptTable>(v));
        else if constexpr (std::is_same_v<std::remove_const_t<T>, ScriptFunction>)
            out.Hold(std::const_pointer_cast<ScriptFunction>(v));
        else
            out.Hold(SharedValue{std::const_pointer_cast<std::remove_const_t<T>>(v), &typeid(T)});
    }
    static std::shared_ptr<T> From(const Value& v) {
        if (v.IsNone()) return nullptr;
        if constexpr (std::is_same_v<T, ScriptTable> || std::is_same_v<T, ScriptFunction>) {
            if (auto* p = v.If<std::shared_ptr<T>>()) return *p;
        } else if (auto* s = v.If<SharedValue>()) {
            // The result shares ownership with the value, so it stays valid after the value is
            // gone, unlike the raw pointer from `Convert<T*>`.
            if (auto t = std::dynamic_pointer_cast<T>(s->ref)) return t;
        }
        ThrowTypeError(Name(), v);
    }
    static Fit Match(const Value& v) {
        if (v.IsNone()) return Fit::Converts;
        if constexpr (std::is_same_v<T, ScriptTable> || std::is_same_v<T, ScriptFunction>)
            return v.If<std::shared_ptr<T>>() ? Fit::Exact : Fit::No;
        else if (auto* s = v.If<SharedValue>())
            return dynamic_cast<T*>(s->ref.get()) ? Fit::Exact : Fit::No;
        return Fit::No;
    }
    static std::string Name() { return ShortTypeName(typeid(T)); }
};

// Parameters of type `const std::shared_ptr<T>&` must not be nil; those of type `std::shared_ptr<T>` may be.
// Records in lists and maps must not be nil, either.
template <class A>
constexpr bool kNeeded = false;
// Matches the exact form `const std::shared_ptr<T>&` only, so `A` must be passed to `Take` as it
// was declared, with its const and reference.
template <class T>
constexpr bool kNeeded<const std::shared_ptr<T>&> = true;
// Returns a converted copy, never a reference into `v`. The list and map functions call it with
// `const Item&`, so nil is refused for a list of `shared_ptr` records, but becomes a null entry in
// a list of raw pointers.
template <class A>
std::remove_cvref_t<A> Take(const Value& v) {
    using Plain = std::remove_cvref_t<A>;
    if constexpr (kNeeded<A>)
        return v.Need<Plain>();
    else
        return Convert<Plain>::From(v);
}

template <class T>
struct Convert<std::optional<T>> {
    static void To(Value& out, const std::optional<T>& v) {
        if (v) out = Value(*v);
    }
    static std::optional<T> From(const Value& v) {
        // Nil is tested before `T` gets to see it. Otherwise an optional bool would read nil as
        // false and an optional text as an empty text, instead of as absent.
        if (v.IsNone()) return std::nullopt;
        return Convert<T>::From(v);
    }
    static Fit Match(const Value& v) { return v.IsNone() ? Fit::Converts : Convert<T>::Match(v); }
    static std::string Name() { return Convert<T>::Name(); }
};

// As the last parameter of a method, takes any number of further arguments.
struct Rest {
    std::vector<Value> values;
};
template <>
struct Convert<Rest> {
    static Rest From(const Value& v) {
        auto* many = v.If<std::shared_ptr<ManyValues>>();
        // Only a `ManyValues` is unpacked. Any other value, even a single plain one, gives an
        // empty `Rest`, so the caller has to pack the arguments first.
        return many ? Rest{(*many)->items} : Rest{};
    }
    static Fit Match(const Value&) { return Fit::Converts; }
    static std::string Name() { return "any"; }
};

template <class... T>
struct Convert<std::tuple<T...>> {  // for results only: a function returns several results as a tuple
    static void To(Value& out, const std::tuple<T...>& v) {
        auto many = std::make_shared<ManyValues>();
        // The fold over the comma operator runs from left to right, so the results keep their
        // order in the tuple.
        std::apply([&](const T&... item) { (many->items.push_back(Value(item)), ...); }, v);
        out.Hold(std::move(many));
    }
};

// ---- lists and maps: live views -------------------------------------------------------------------------

template <class List>
struct ListAccess {
    using Item = typename List::value_type;
    // Tells resizable lists from fixed ones by whether `clear()` exists: true for `std::vector`,
    // false for `std::array`.
    static constexpr bool kGrows = requires(List & l) { l.clear(); };
    static List& Of(void* list) { return *static_cast<List*>(list); }
    static const char* Name() {
        // The string is static so that the returned pointer stays valid; it is built on the first
        // call.
        static const std::string name = "list of " + Convert<Item>::Name();
        return name.c_str();
    }
    static std::size_t Count(void* list) { return Of(list).size(); }
    // The cast matters for `std::vector<bool>`, whose `[]` returns a proxy object and not a bool.
    // Plain items such as a `Vec3` are copied, so changing one takes effect only after a `Set`.
    static Value Get(void* list, std::size_t i) { return Value(static_cast<Item>(Of(list)[i])); }
    // Converts the value before it uses the list: converting a script's table may run script code that changes
    // this list.
    static void Set(void* list, std::size_t i, const Value& v) {
        Item item = Take<const Item&>(v);
        // The index is tested again because the conversion above may have shortened the list. In
        // that case the new value is dropped silently.
        if (i < Of(list).size()) Of(list)[i] = std::move(item);
    }
    static void Insert(void* list, std::size_t i, const Value& v) {
        if constexpr (kGrows) {
            Item item = Take<const Item&>(v);
            // An index past the end appends: 10 in a list of 3 items becomes 3. The size is read
            // after the conversion, so it is the current one.
            Of(list).insert(Of(list).begin() + std::ptrdiff_t(std::min(i, Of(list).size())), std::move(item));
        }
    }
    static void Remove(void* list, std::size_t i) {
        // `erase` needs an index of an existing item, and nothing here checks it.
        if constexpr (kGrows) Of(list).erase(Of(list).begin() + std::ptrdiff_t(i));
    }
    static void Clear(void* list) {
        if constexpr (kGrows) Of(list).clear();
    }
    // The `if constexpr` inside `Insert`, `Remove` and `Clear` is needed as well as the nulls
    // here, because this line names the functions for arrays too and their bodies must compile.
    static constexpr ListOps kOps{
        Name, Count, Get, Set, kGrows ? Insert : nullptr, kGrows ? Remove : nullptr, kGrows ? Clear : nullptr};
};

template <class List>
struct ConvertList {
    using Item = typename List::value_type;
    // The view points straight at `list`, so changes made through it reach the native data. The
    // list object must stay at its address while the view is in use.
    static Value ViewOf(List& list) {  // the caller sets what keeps the list alive (`View::keep` or `owner`)
        Value out;
        out.Hold(std::make_shared<View>(View{&list, &ListAccess<List>::kOps, nullptr, nullptr, nullptr}));
        return out;
    }
    static void To(Value& out, List v) {
        // The new list is owned by `keep`. Copies of the resulting `Value` share one `View`, so a
        // change through one copy shows in all of them, but not in the list that was passed in.
        auto held = std::make_shared<List>(std::move(v));
        out.Hold(std::make_shared<View>(View{held.get(), &ListAccess<List>::kOps, nullptr, held, nullptr}));
    }
    static List From(const Value& v) {
        // The braces set the items of an array to their defaults: a table with 2 numbers read into
        // an array of 3 floats leaves the third at 0.
        List list{};
        if (v.IsNone()) return list;
        if (auto* view = v.If<std::shared_ptr<View>>(); view && (*view)->Valid() && (*view)->list) {
            const View& from = **view;
            // The same table means the same list type, which makes the cast valid, and the list is
            // copied whole. Other list types, say integers read as floats, are converted item by
            // item below.
            if (from.list == &ListAccess<List>::kOps) return *static_cast<List*>(from.data);
            for (std::size_t i = 0, n = from.list->count(from.data); i < n; ++i)
                Put(list, i, from.list->get(from.data, i));
            return list;
        }
        if (auto* table = v.If<std::shared_ptr<ScriptTable>>()) {
            // Script sequences start at 1 and native lists at 0, hence the `i + 1`.
            for (std::size_t i = 0, n = (*table)->Count(); i < n; ++i)
                Put(list, i, (*table)->Get(Value(std::int64_t(i + 1))));
            return list;
        }
        ThrowTypeError(Name(), v);
    }
    static Fit Match(const Value& v) {
        if (auto* view = v.If<std::shared_ptr<View>>()) {
            if (!(*view)->list) return Fit::No;
            return (*view)->list == &ListAccess<List>::kOps ? Fit::Exact : Fit::Converts;
        }
        return v.IsNone() || v.If<std::shared_ptr<ScriptTable>>() ? Fit::Converts : Fit::No;
    }
    static std::string Name() { return ListAccess<List>::Name(); }

private:
    // Appends to a resizable list, so calls must come in index order. In an array, it writes in
    // place and ignores items beyond the end: of 5 entries for an array of 3, the last two are
    // dropped.
    static void Put(List& list, std::size_t i, const Value& v) {
        if constexpr (ListAccess<List>::kGrows)
            list.push_back(Take<const Item&>(v));
        else if (i < list.size())
            list[i] = Take<const Item&>(v);
    }
};
template <class T>
struct Convert<std::vector<T>> : ConvertList<std::vector<T>> {};
template <class T, std::size_t N>
struct Convert<std::array<T, N>> : ConvertList<std::array<T, N>> {};

template <class Map>
struct MapAccess {
    using Key = typename Map::key_type;
    using Item = typename Map::mapped_type;
    static Map& Of(void* map) { return *static_cast<Map*>(map); }
    static const char* Name() {
        static const std::string name = "map from " + Convert<Key>::Name() + " to " + Convert<Item>::Name();
        return name.c_str();
    }
    static std::size_t Count(void* map) { return Of(map).size(); }
    static bool Get(void* map, const Value& key, Value& out) {
        // The key must convert to the map's key type; one that can't throws and isn't reported as
        // missing.
        auto it = Of(map).find(Convert<Key>::From(key));
        if (it == Of(map).end()) return false;
        out = Value(it->second);
        return true;
    }
    static void Set(void* map, const Value& key, const Value& v) {
        // Key and item are both converted before the map is touched, so a failed conversion leaves
        // it unchanged. An existing key gets the new item.
        Of(map).insert_or_assign(Convert<Key>::From(key), Take<const Item&>(v));
    }
    static bool Remove(void* map, const Value& key) { return Of(map).erase(Convert<Key>::From(key)) > 0; }
    static void Clear(void* map) { Of(map).clear(); }
    static std::vector<Value> Keys(void* map) {
        std::vector<Value> keys;
        for (auto& [key, item] : Of(map)) keys.emplace_back(key);
        return keys;
    }
    static constexpr MapOps kOps{Name, Count, Get, Set, Remove, Clear, Keys};
};

template <class Map>
struct ConvertMap {
    static Value ViewOf(Map& map) {
        Value out;
        out.Hold(std::make_shared<View>(View{&map, nullptr, &MapAccess<Map>::kOps, nullptr, nullptr}));
        return out;
    }
    static void To(Value& out, Map v) {
        // As with lists, the map moves into shared memory that `keep` owns, and copies of the
        // value work on that one map.
        auto held = std::make_shared<Map>(std::move(v));
        out.Hold(std::make_shared<View>(View{held.get(), nullptr, &MapAccess<Map>::kOps, held, nullptr}));
    }
    static Map From(const Value& v) {
        Map map;
        if (v.IsNone()) return map;
        if (auto* view = v.If<std::shared_ptr<View>>(); view && (*view)->Valid() && (*view)->map) {
            if ((*view)->map == &MapAccess<Map>::kOps) return *static_cast<Map*>((*view)->data);
            // Another map type is copied entry by entry through `Value`. Keys may collide on the
            // way: 1.2 and 1.7 both become 1 in a map with integer keys, and the entry that comes
            // later wins.
            for (const Value& key : (*view)->map->keys((*view)->data)) {
                Value item;
                (*view)->map->get((*view)->data, key, item);
                MapAccess<Map>::Set(&map, key, item);
            }
            return map;
        }
        if (auto* table = v.If<std::shared_ptr<ScriptTable>>()) {
            (*table)->Each([&](const Value& key, const Value& item) { MapAccess<Map>::Set(&map, key, item); });
            return map;
        }
        ThrowTypeError(Name(), v);
    }
    static Fit Match(const Value& v) {
        if (auto* view = v.If<std::shared_ptr<View>>()) {
            if (!(*view)->map) return Fit::No;
            return (*view)->map == &MapAccess<Map>::kOps ? Fit::Exact : Fit::Converts;
        }
        return v.IsNone() || v.If<std::shared_ptr<ScriptTable>>() ? Fit::Converts : Fit::No;
    }
    static std::string Name() { return MapAccess<Map>::Name(); }
};
template <class K, class V>
struct Convert<std::map<K, V>> : ConvertMap<std::map<K, V>> {};
template <class K, class V>
struct Convert<std::unordered_map<K, V>> : ConvertMap<std::unordered_map<K, V>> {};

// ---- callbacks ------------------------------------------------------------------------------------------

template <class R, class... A>
R CallScript(ScriptFunction& function, A... args) {
    // The extra element avoids an array of length 0 when there are no arguments. It isn't included
    // in the count that is passed on.
    const Value values[sizeof...(A) + 1] = {Value(args)...};
    Value result = function.Call(values, sizeof...(A));
    if constexpr (!std::is_void_v<R>) {
        using Result = std::remove_cvref_t<R>;
        // Lets a script function end without returning anything. Types that refuse nil get their
        // default, so a callback that returns a number gives 0; types that accept nil convert it
        // themselves.
        if (result.IsNone() && Convert<Result>::Match(result) == Fit::No) return Result{};
        return Convert<Result>::From(result);
    }
}

// Wraps a native callback so that scripts can call it.
template <class R, class... A>
class NativeFunction final : public ScriptFunction {
public:
    explicit NativeFunction(Delegate<R(A...)> delegate) : delegate_(std::move(delegate)) {}
    bool Alive() const override { return delegate_.Alive(); }
    // The number of arguments needn't match the signature. Missing ones are passed as nil and
    // extra ones are ignored.
    Value Call(const Value* args, std::size_t count) override {
        return Do(args, count, std::index_sequence_for<A...>{});
    }
    const Delegate<R(A...)>& Get() const { return delegate_; }

private:
    template <std::size_t... I>
    Value Do([[maybe_unused]] const Value* args, [[maybe_unused]] std::size_t count, std::index_sequence<I...>) {
        if constexpr (std::is_void_v<R>) {
            // A missing argument becomes null for a pointer but throws for a number, since `Take`
            // applies the usual rules. C++ doesn't fix the order in which the arguments are
            // converted.
            delegate_(Take<A>(I < count ? args[I] : Value())...);
            return {};
        } else {
            // The result goes through the constructor of `Value`, so a list is handed out as a new
            // list of its own, even when the callback returns a reference.
            return Value(delegate_(Take<A>(I < count ? args[I] : Value())...));
        }
    }
    Delegate<R(A...)> delegate_;
};

template <class R, class... A>
struct Convert<Delegate<R(A...)>> {
    using Native = NativeFunction<R, A...>;
    static void To(Value& out, const Delegate<R(A...)>& v) {
        if (!v) return;
        // A delegate made from a script function gives that same function back, without another
        // wrapper around it. The cast from `void` checks nothing, so it depends on `Script()`
        // being true only when a `ScriptFunction` is held.
        if (v.Script())
            out.Hold(std::static_pointer_cast<ScriptFunction>(std::const_pointer_cast<void>(v.Held())));
        else
            out.Hold(std::shared_ptr<ScriptFunction>(std::make_shared<Native>(v)));
    }
    static Delegate<R(A...)> From(const Value& v) {
        if (v.IsNone()) return {};
        if (auto* function = v.If<std::shared_ptr<ScriptFunction>>()) {
            // Unwraps a native callback with the same signature, so later calls skip the
            // conversion through `Value`. With a different signature the cast fails, and the
            // function is called like a script's, with each argument converted.
            if (auto native = std::dynamic_pointer_cast<Native>(*function)) return native->Get();
            return Delegate<R(A...)>::FromScript(*function, &CallScript<R, A...>);
        }
        ThrowTypeError("function", v);
    }
    static Fit Match(const Value& v) {
        return v.If<std::shared_ptr<ScriptFunction>>() ? Fit::Exact : v.IsNone() ? Fit::Converts : Fit::No;
    }
    static std::string Name() { return "function"; }
};
template <class R, class... A>
struct Convert<std::function<R(A...)>> {
    using D = Delegate<R(A...)>;
    static void To(Value& out, const std::function<R(A...)>& v) {
        if (v) Convert<D>::To(out, D(v));
    }
    static std::function<R(A...)> From(const Value& v) {
        D delegate = Convert<D>::From(v);
        // A `std::function` made from an empty delegate object would itself count as set, so the
        // empty case is returned separately.
        if (!delegate) return {};
        return delegate;
    }
    static Fit Match(const Value& v) { return Convert<D>::Match(v); }
    static std::string Name() { return "function"; }
};

// ---- Value ----------------------------------------------------------------------------------------------

template <class T>
requires(!std::is_same_v<std::remove_cvref_t<T>, Value>) Value::Value(T&& v) : Value() {
    // `decay_t` lets a string literal find the conversion for `const char*`. The value is already
    // nil at this point, which is why a `To` may return without writing anything for null.
    Convert<std::decay_t<T>>::To(*this, std::forward<T>(v));
}

template <class T>
T Value::As() const {
    return Convert<T>::From(*this);
}
template <class T>
T Value::Need() const {
    T there = Convert<T>::From(*this);
    // The test is a plain `!there`, which suits pointers and Refs; a 0 or false would count as
    // missing, too. For a destroyed object the message says so, because the original value is
    // passed on.
    if (!there) ThrowTypeError(Convert<T>::Name(), *this);
    return there;
}

// Converts a result or field that is returned by reference. Lists and maps become live views, scene objects and
// components references; everything else is copied.
template <class T>
Value ToValueByReference(T& v) {
    using Plain = std::remove_const_t<T>;
    // Picks lists and maps by the presence of `ViewOf`. The view comes back with neither `keep`
    // nor `owner` set, so the caller has to add one before the value outlives `v`. Const is cast
    // away, so a view of a const list can change it.
    if constexpr (requires { Convert<Plain>::ViewOf(const_cast<Plain&>(v)); })
        return Convert<Plain>::ViewOf(const_cast<Plain&>(v));
    else if constexpr (std::is_base_of_v<Object, Plain>)
        return Value(const_cast<Plain*>(&v));
    else
        return Value(v);
}

}  // namespace engine
