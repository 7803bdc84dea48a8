#pragma once
#include <initializer_list>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/objects/each.h"
#include "engine/objects/value.h"
#include "engine/show/curve_value.h"

// A class is described once, for scripts, template files and calls by name:
//
//   void Door::Describe(engine::Class<Door>& c) {
//       c.Name("Door").Base<engine::Component>();
//       MEMBERS(c, Template, width);            // template files may set it, copies take it over
//       MEMBERS(c, Field, isOpen, timesOpened); // for scripts only
//       MEMBERS(c, Method, Open, Close);
//       c.Property("speed", &Door::GetSpeed, &Door::SetSpeed);
//   }
//
// `registry.Add<Door>()` in the folder's bindings.cpp then registers it.
namespace engine {

class Component;
class Routine;
struct ComponentType;
void StartRoutine(Component& on, Routine routine);  // defined in routine.cpp

// Maps the objects of a copied tree to their copies, so that references inside the copy can be changed to them.
// Records with fields that templates may set are copied, too; assets and other records stay shared.
struct Remap {
    std::unordered_map<const Object*, Object*> objects;
    std::unordered_map<const Shared*, std::shared_ptr<Shared>> records;
    std::shared_ptr<Shared> RecordFor(const std::shared_ptr<Shared>& record);
};

struct FieldType {
    std::string (*name)();
    Value (*get)(void* field);
    void (*set)(void* field, const Value& value);
    void (*copy)(void* to, const void* from);
    void (*remap)(void* field, Remap& map);  // null when the type holds no references
};

struct Parameter {
    std::string (*name)();
    Fit (*match)(const Value&);
};
struct Signature {
    int count;
    const Parameter* parameters;
    bool takesRest;  // the last parameter (`Rest`) takes all further arguments
};
using Invoke = Value (*)(void* self, const AnyMethod& method, const Value* args);

enum class RowKind : std::uint8_t { Field, Property, Method };
enum Access : std::uint8_t { kRead = 1, kWrite = 2, kTemplate = 4, kScript = kRead | kWrite, kAll = 7 };

struct ClassData;
struct Row {
    std::string name;
    RowKind kind = RowKind::Field;
    std::uint8_t access = kScript;
    bool isStatic = false;
    const ClassData* owner = nullptr;
    // For fields: the value is `offset` bytes into the object. For static fields `offset` is its address.
    const FieldType* field = nullptr;
    std::ptrdiff_t offset = 0;
    Invoke invoke = nullptr;  // calls the method, or the getter of a property
    AnyMethod method;
    const Signature* signature = nullptr;
    Invoke setInvoke = nullptr;
    AnyMethod setMethod;
    const Signature* setSignature = nullptr;
    std::vector<Value> defaults;  // for the last parameters
};

struct ClassData {
    std::string name;  // nested classes with a dot: "Camera.Clear"
    const std::type_info* type = nullptr;
    std::vector<const std::type_info*> bases;
    std::vector<Row> rows;
    std::vector<std::pair<std::string, Value>> constants;  // values of an enumeration and other fixed values
    void* (*fromObject)(Object*) = nullptr;
    void* (*fromShared)(Shared*) = nullptr;
    const ComponentType* component = nullptr;
    const void* source = nullptr;  // address of the function that described the class
    bool described = false;
    bool forScripts = true;
    bool authored = false;  // has rows that template files may set
    // Called when a script writes `ClassName(...)`. Constructors need no object and return the new one.
    std::vector<Row> constructors;

    // `Find` returns the first row of that name, here or in a base class. `All` also returns its overloads.
    const Row* Find(std::string_view member) const;
    std::vector<const Row*> All(std::string_view member) const;
    bool DerivesFrom(const ClassData& base) const;
    void EachBase(const std::function<void(const ClassData&)>& fn) const;
};

template <class T>
class Class;

// All described classes. Each folder's Register function describes its classes at start-up.
class Registry {
public:
    template <class T>
    ClassData& Add() {
        auto* source = reinterpret_cast<const void*>(&T::Describe);
        ClassData& data = Slot(typeid(T));
        if (data.described && data.source == source) return data;
        ClassData& fresh = Open(typeid(T), source);
        Class<T> c(fresh);
        T::Describe(c);
        Finish(fresh);
        return fresh;
    }
    // For classes without a `Describe` function, such as records and most classes of the engine.
    template <class T>
    Class<T> Begin(std::string name) {
        ClassData& data = Open(typeid(T), nullptr);
        data.name = std::move(name);
        Finish(data);
        return Class<T>(data);
    }
    template <class E>
    void Enum(std::string name, std::initializer_list<std::pair<const char*, E>> values) {
        ClassData& data = Open(typeid(E), nullptr);
        data.name = std::move(name);
        for (auto& [key, value] : values)
            data.constants.emplace_back(key, Value(static_cast<std::int64_t>(value)));
        Finish(data);
    }
    const ClassData* Find(std::string_view name) const;
    const ClassData* Find(const std::type_info& type) const;  // the class, or its nearest described base
    // Returns the described class that is closest to the object's own: that class, its nearest base, or the type
    // that the value was declared with when that is more specific.
    const ClassData* ClassOf(const Value& object) const;
    const ClassData* ClassOf(const Object& object) const;
    const std::vector<std::unique_ptr<ClassData>>& Everything() const { return classes_; }
    void Clear();

private:
    ClassData& Slot(const std::type_info& type);
    ClassData& Open(const std::type_info& type, const void* source);
    void Finish(ClassData& data);
    const ClassData* Nearest(const std::type_info& type) const;
    std::vector<std::unique_ptr<ClassData>> classes_;
    std::vector<std::unique_ptr<ClassData>> refused_;  // repeated descriptions of classes; they are ignored
    std::unordered_map<std::type_index, ClassData*> byType_;
    mutable std::unordered_map<const std::type_info*, const ClassData*> cache_;
    std::unordered_map<std::string, ClassData*> byName_;
};
Registry& Classes();

// Returns the address of the object as an instance of the class `data`. Null when the object is destroyed or of
// another class.
void* SelfOf(const Value& object, const ClassData& data);
Value GetField(const Value& object, const Row& row);  // reads fields and properties, also static ones
void SetField(const Value& object, const Row& row, const Value& value);
// The same for callers that have the address from `SelfOf` already. The result may be a live list inside the
// object: pass it to `KeepOwner`, which ties it to the object's life. Errors name the class `of`, or without it
// the one that declares the member.
Value GetField(void* self, const Row& row);
void SetField(void* self, const Row& row, const Value& value, const ClassData* of = nullptr);
void KeepOwner(Value& result, const Value& object);
// Returns the overload that fits the arguments best; throws when none does.
const Row& PickOverload(const std::vector<const Row*>& overloads, const Value* args, std::size_t count,
                        const ClassData* of = nullptr);
// Calls the overload that fits best. When none fits, the error names the method and what is wrong with the
// arguments.
Value CallMethod(const Value& object, const std::vector<const Row*>& overloads, const Value* args,
                 std::size_t count);
Value CallMethod(const Value& object, std::string_view method, std::initializer_list<Value> args = {});
Value CallRow(void* self, const Row& row, const Value* args, std::size_t count);
Value Construct(const ClassData& data, const Value* args, std::size_t count);

// Copies the fields and properties that templates may set, base classes first.
void CopyFields(Object& from, Object& to, Remap& map);

// ---- helpers for class descriptions -----------------------------------------------------------------------

namespace detail {

template <class T>
struct RemapRefs {
    static constexpr bool kAny = false;
};
template <class T>
struct RemapRefs<Ref<T>> {
    static constexpr bool kAny = true;
    static void Do(Ref<T>& ref, Remap& map) {
        if (!ref) return;
        const Object* identity = dynamic_cast<const Object*>(ref.Get());
        if (auto it = map.objects.find(identity); it != map.objects.end())
            ref = Ref<T>(dynamic_cast<T*>(it->second));
    }
};
template <class T>
requires std::is_base_of_v<Shared, T>
struct RemapRefs<std::shared_ptr<T>> {
    static constexpr bool kAny = true;
    static void Do(std::shared_ptr<T>& record, Remap& map) {
        if (!record) return;
        auto shared = std::const_pointer_cast<std::remove_const_t<T>>(record);
        record = std::dynamic_pointer_cast<T>(map.RecordFor(shared));
    }
};
template <class List>
struct RemapList {
    using Item = typename List::value_type;
    static constexpr bool kAny = RemapRefs<Item>::kAny;
    static void Do(List& items, Remap& map) {
        for (Item& item : items) RemapRefs<Item>::Do(item, map);
    }
};
template <class Map>
struct RemapMap {
    using Item = typename Map::mapped_type;
    static constexpr bool kAny = RemapRefs<Item>::kAny;
    static void Do(Map& items, Remap& map) {
        for (auto& [key, item] : items) RemapRefs<Item>::Do(item, map);
    }
};
template <class T>
struct RemapRefs<std::vector<T>> : RemapList<std::vector<T>> {};
template <>
struct RemapRefs<std::vector<bool>> {
    static constexpr bool kAny = false;
};
template <class T, std::size_t N>
struct RemapRefs<std::array<T, N>> : RemapList<std::array<T, N>> {};
template <class K, class T>
struct RemapRefs<std::map<K, T>> : RemapMap<std::map<K, T>> {};
template <class K, class T>
struct RemapRefs<std::unordered_map<K, T>> : RemapMap<std::unordered_map<K, T>> {};

template <class M>
struct FieldAccess {
    static Value Get(void* field) { return ToValueByReference(*static_cast<M*>(field)); }
    static void Set(void* field, const Value& v) {
        *static_cast<M*>(field) = Convert<std::remove_const_t<M>>::From(v);
    }
    static void Copy(void* to, const void* from) { *static_cast<M*>(to) = *static_cast<const M*>(from); }
    static void DoRemap(void* field, Remap& map) { RemapRefs<M>::Do(*static_cast<M*>(field), map); }
};
template <class M>
constexpr FieldType MakeFieldType() {
    FieldType type{&Convert<std::remove_const_t<M>>::Name, &FieldAccess<M>::Get, nullptr, nullptr, nullptr};
    if constexpr (!std::is_const_v<M> && std::is_copy_assignable_v<M>) {
        type.set = &FieldAccess<M>::Set;
        type.copy = &FieldAccess<M>::Copy;
    }
    if constexpr (RemapRefs<M>::kAny) type.remap = &FieldAccess<M>::DoRemap;
    return type;
}
template <class M>
inline constexpr FieldType kField = MakeFieldType<M>();

// Nil is an error for parameters of type `T&` and `const std::shared_ptr<T>&`. Parameters of type `T*` and
// `std::shared_ptr<T>` may be nil.
template <class A>
concept MustBeThere = std::is_lvalue_reference_v<A> &&
    (std::is_base_of_v<Object, std::remove_cvref_t<A>> || std::is_base_of_v<Shared, std::remove_cvref_t<A>>);
template <class A>
struct Wanted : Convert<std::decay_t<A>> {};
template <class A>
requires kNeeded<A>
struct Wanted<A> : Convert<std::decay_t<A>> {
    static Fit Match(const Value& v) {
        return Convert<std::decay_t<A>>::Match(v) == Fit::Exact ? Fit::Exact : Fit::No;
    }
};
template <MustBeThere A>
struct Wanted<A> {
    using Pointer = Convert<std::remove_reference_t<A>*>;
    static Fit Match(const Value& v) { return Pointer::Match(v) == Fit::Exact ? Fit::Exact : Fit::No; }
    static std::string Name() { return Pointer::Name(); }
};

template <class... A>
struct SignatureOf {
    static constexpr Parameter kParameters[sizeof...(A) + 1] = {Parameter{&Wanted<A>::Name, &Wanted<A>::Match}...,
                                                                Parameter{}};
    static constexpr Signature kSignature{sizeof...(A), kParameters,
                                          (std::is_same_v<std::decay_t<A>, Rest> || ...)};
};

// Converts one argument to the parameter's type and holds it during the call.
template <class A>
struct Argument {
    std::decay_t<A> value;
    explicit Argument(const Value& v) : value(Take<A>(v)) {}
    operator A() {
        if constexpr (std::is_lvalue_reference_v<A>)
            return value;
        else
            return std::move(value);
    }
};

template <MustBeThere A>
struct Argument<A> {
    std::remove_reference_t<A>* object;
    explicit Argument(const Value& v) : object(Wanted<A>::Pointer::From(v)) {
        if (!object) ThrowTypeError(Wanted<A>::Name(), v);
    }
    operator A() { return *object; }
};

// Parameters of type `string_view` and `const char*` point into the caller's value, which outlives the call: no
// copy.
template <class A>
concept TextInPlace = std::is_same_v<std::decay_t<A>, std::string_view> || std::is_same_v < std::decay_t<A>,
const char* > ;
template <TextInPlace A>
struct Argument<A> {
    std::decay_t<A> value{};
    std::string written;  // the text of a number that was passed instead
    explicit Argument(const Value& v) {
        const std::string* text = v.If<std::string>();
        if (!text && !v.IsNone()) text = &(written = TextFrom(v));
        if (!text) return;
        if constexpr (std::is_same_v<std::decay_t<A>, const char*>)
            value = text->c_str();
        else
            value = *text;
    }
    operator A() { return value; }
};

template <class R, class Fn>
Value Result(Fn&& call) {
    if constexpr (std::is_void_v<R>) {
        call();
        return {};
    } else if constexpr (std::is_lvalue_reference_v<R>) {
        return ToValueByReference(call());
    } else {
        return Value(call());
    }
}

template <class T, class R, class... A, std::size_t... I>
Value InvokeMember(void* self, const AnyMethod& method, [[maybe_unused]] const Value* args,
                   std::index_sequence<I...>) {
    auto pointer = method.As<R (T::*)(A...)>();
    if constexpr (std::is_same_v<R, Routine>) {
        StartRoutine(*static_cast<T*>(self), (static_cast<T*>(self)->*pointer)(Argument<A>(args[I])...));
        return {};
    } else {
        return Result<R>([&]() -> R { return (static_cast<T*>(self)->*pointer)(Argument<A>(args[I])...); });
    }
}
template <class T, class R, class... A>
Value InvokeMemberAs(void* self, const AnyMethod& method, const Value* args) {
    return InvokeMember<T, R, A...>(self, method, args, std::index_sequence_for<A...>{});
}
// Calls a function that takes the object as its first parameter.
template <class T, class C, class R, class... A>
Value InvokeOnSelfAs(void* self, const AnyMethod& method, const Value* args) {
    return [&]<std::size_t... I>(std::index_sequence<I...>) {
        return Result<R>(
            [&]() -> R { return method.As<R (*)(C&, A...)>()(*static_cast<T*>(self), Argument<A>(args[I])...); });
    }
    (std::index_sequence_for<A...>{});
}
template <class T, class R, class... A>
Value InvokeOnInstanceAs(void*, const AnyMethod& method, const Value* args) {
    return InvokeMemberAs<T, R, A...>(&*T::Instance(), method, args);
}
template <class T, class M>
Value GetOfInstance(void*, const AnyMethod& member, const Value*) {
    return Value((*T::Instance()).*member.As<M T::*>());
}
template <class T, class M>
Value SetOfInstance(void*, const AnyMethod& member, const Value* value) {
    (*T::Instance()).*member.As<M T::*>() = Convert<M>::From(*value);
    return {};
}
template <class R, class... A>
Value InvokeStaticAs(void*, const AnyMethod& method, const Value* args) {
    return [&]<std::size_t... I>([[maybe_unused]] const Value* values, std::index_sequence<I...>) {
        return Result<R>([&]() -> R { return method.As<R (*)(A...)>()(Argument<A>(values[I])...); });
    }
    (args, std::index_sequence_for<A...>{});
}

}  // namespace detail

template <class T>
const ComponentType* ComponentTypeOf();  // defined in object.h

// MEMBERS(c, Method, connect, disconnect) is short for c.Method("connect", &X::connect).Method("disconnect",
// &X::disconnect), where `c` describes the class X. It works for every function of `Class` that takes a name and a
// member: Field, ReadOnly, Template, Method, HostMethod, Property (read only), Static, Helper, StaticField,
// StaticProperty (read only).
// Overloaded methods need the long form with a cast.
#define MEMBERS(c, Kind, ...) EACH(MEMBERS_ROW, (c, Kind), __VA_ARGS__)
#define MEMBERS_ROW(with, name) MEMBERS_ADD(MEMBERS_UNWRAP with, name)
#define MEMBERS_UNWRAP(...) __VA_ARGS__
#define MEMBERS_ADD(...) MEMBERS_ADD_(__VA_ARGS__)
#define MEMBERS_ADD_(c, Kind, name) (c).Kind(#name, &std::remove_reference_t<decltype(c)>::Described::name);
// registry.Enum<Page>("Page", {NAMED(Page, login, actor)}) lists Page::login and Page::actor with their names.
#define NAMED(Scope, ...) EACH(NAMED_ONE, Scope, __VA_ARGS__)
#define NAMED_ONE(Scope, name) {#name, Scope::name},

template <class T>
class Class {
public:
    using Described = T;
    explicit Class(ClassData& data) : data_(data) {
        if constexpr (std::is_base_of_v<Object, T>)
            data.fromObject = [](Object* o) -> void* { return static_cast<T*>(o); };
        else if constexpr (std::is_polymorphic_v<T>)
            data.fromObject = [](Object* o) -> void* { return dynamic_cast<T*>(o); };
        if constexpr (std::is_base_of_v<Shared, T>)
            data.fromShared = [](Shared* s) -> void* { return static_cast<T*>(s); };
        else if constexpr (std::is_polymorphic_v<T>)
            data.fromShared = [](Shared* s) -> void* { return dynamic_cast<T*>(s); };
        if constexpr (std::is_base_of_v<Component, T> && std::is_default_constructible_v<T>)
            data.component = ComponentTypeOf<T>();
    }

    Class& Name(std::string name) {
        data_.name = std::move(name);
        return *this;
    }
    // Only template files use the class. Scripts don't get a global of that name, so they may have one of their
    // own.
    Class& TemplatesOnly() {
        data_.forScripts = false;
        return *this;
    }
    ClassData& Data() { return data_; }
    template <class B>
    Class& Base() {
        static_assert(std::is_base_of_v<B, T>);
        data_.bases.push_back(&typeid(B));
        return *this;
    }

    // A field for scripts only: template files can't set it, except in assets, and copies start without it. With
    // kRead, scripts can't write it.
    template <class M, class C>
    Class& Field(std::string name, M C::*member, std::uint8_t access = kScript) {
        M T::*own = member;
        Row& row = NewRow(std::move(name), RowKind::Field, access);
        row.field = &detail::kField<M>;
        row.offset = std::bit_cast<std::ptrdiff_t>(own);
        return *this;
    }
    // Scripts can't assign the field, but they can change the entries of a list or map in it.
    template <class M, class C>
    Class& ReadOnly(std::string name, M C::*member) {
        return Field(std::move(name), member, kRead);
    }
    // A field that template files may set and copies take over.
    template <class M, class C>
    Class& Template(std::string name, M C::*member) {
        return Field(std::move(name), member, kAll);
    }
    // Also takes a non-static member of a class that has a single instance (`T::Instance()`): scripts use the
    // member as if it were static. In the same way, `StaticProperty` and `Static` also take methods of such a
    // class.
    template <class M, class C>
    Class& StaticField(std::string name, M C::*member) {
        M T::*own = member;
        Row& row = NewRow(std::move(name), RowKind::Property, kScript);
        row.isStatic = true;
        Set(row, own, &detail::GetOfInstance<T, M>, &detail::SignatureOf<>::kSignature);
        row.setInvoke = &detail::SetOfInstance<T, M>;
        row.setMethod = row.method;
        row.setSignature = &detail::SignatureOf<M>::kSignature;
        return *this;
    }
    template <class M>
    Class& StaticField(std::string name, M* variable, std::uint8_t access = kScript) {
        Row& row = NewRow(std::move(name), RowKind::Field, access);
        row.isStatic = true;
        row.field = &detail::kField<M>;
        row.offset = reinterpret_cast<std::ptrdiff_t>(variable);
        return *this;
    }

    // Getter and setter are methods, or functions that take the object as their first parameter. Without a setter
    // the property is read only. With kAll, template files may set it, and copies take over its value.
    template <class G, class S = std::nullptr_t>
    Class& Property(std::string name, G getter, S setter = nullptr, std::uint8_t access = kScript) {
        Row& row = NewRow(std::move(name), RowKind::Property, access);
        Fill(row, getter);
        if constexpr (!std::is_same_v<S, std::nullptr_t>) {
            Row set;
            Fill(set, setter);
            TakeSetter(row, set);
        }
        return *this;
    }
    template <class G, class S = std::nullptr_t>
    Class& StaticProperty(std::string name, G getter, S setter = nullptr) {
        Row& row = NewRow(std::move(name), RowKind::Property, kScript);
        row.isStatic = true;
        FillStatic(row, getter);
        if constexpr (!std::is_same_v<S, std::nullptr_t>) {
            Row set;
            FillStatic(set, setter);
            TakeSetter(row, set);
        }
        return *this;
    }

    // `method` is a method, or a function that takes the object as its first parameter (also a lambda without
    // captures). Methods with the same name are overloads.
    template <class F>
    Class& Method(std::string name, F method, std::initializer_list<Value> defaults = {}) {
        Row& row = NewRow(std::move(name), RowKind::Method, kScript);
        Fill(row, method);
        row.defaults = defaults;
        return *this;
    }
    // A method that only the host application may call, by name. Scripts can't, so they can't fake its answers.
    template <class F>
    Class& HostMethod(std::string name, F method) {
        Row& row = NewRow(std::move(name), RowKind::Method, 0);
        Fill(row, method);
        return *this;
    }
    template <class F>
    Class& Static(std::string name, F function, std::initializer_list<Value> defaults = {}) {
        Row& row = NewRow(std::move(name), RowKind::Method, kScript);
        row.isStatic = true;
        FillStatic(row, function);
        row.defaults = defaults;
        return *this;
    }
    // A function that doesn't use the object, though scripts call it like a method.
    template <class F>
    Class& Helper(std::string name, F function) {
        FillStatic(NewRow(std::move(name), RowKind::Method, kScript), function);
        return *this;
    }
    Class& Constant(std::string name, Value value) {
        data_.constants.emplace_back(std::move(name), std::move(value));
        return *this;
    }
    // Called when a script writes `ClassName(...)`.
    template <class... A>
    Class& Constructor() {
        Row& row = data_.constructors.emplace_back();
        row.name = "new";
        row.isStatic = true;
        row.kind = RowKind::Method;
        FillStatic(row, [](A... args) { return std::make_shared<T>(std::forward<A>(args)...); });
        return *this;
    }
    template <class F>
    Class& Constructor(F function) {
        Row& row = data_.constructors.emplace_back();
        row.name = "new";
        row.isStatic = true;
        row.kind = RowKind::Method;
        FillStatic(row, function);
        return *this;
    }
    // Describes a record by its `fields` function, which also defines how it is packed and unpacked.
    Class& Record() {
        T sample;
        T::fields(sample, [&](const char* name, auto& member) {
            Row& row = NewRow(name, RowKind::Field, kScript);
            row.field = &detail::kField<std::remove_reference_t<decltype(member)>>;
            row.offset = reinterpret_cast<const char*>(&member) - reinterpret_cast<const char*>(&sample);
        });
        Constructor<>();
        return *this;
    }

private:
    Row& NewRow(std::string name, RowKind kind, std::uint8_t access) {
        Row& row = data_.rows.emplace_back();
        row.name = std::move(name);
        row.kind = kind;
        row.access = access;
        row.owner = &data_;
        if (access & kTemplate) data_.authored = true;
        return row;
    }
    static void TakeSetter(Row& row, const Row& set) {
        row.setInvoke = set.invoke;
        row.setMethod = set.method;
        row.setSignature = set.signature;
    }
    template <class C, class R, class... A>
    void Fill(Row& row, R (C::*method)(A...)) {
        R (T::*own)(A...) = method;
        Set(row, own, &detail::InvokeMemberAs<T, R, A...>, &detail::SignatureOf<A...>::kSignature);
    }
    template <class C, class R, class... A>
    void Fill(Row& row, R (C::*method)(A...) const) {
        R (T::*own)(A...) const = method;
        Set(row, own, &detail::InvokeMemberAs<T, R, A...>, &detail::SignatureOf<A...>::kSignature);
    }
    template <class C, class R, class... A>
    void Fill(Row& row, R (*function)(C&, A...)) {
        static_assert(std::is_base_of_v<std::remove_const_t<C>, T>);
        Set(row, function, &detail::InvokeOnSelfAs<T, C, R, A...>, &detail::SignatureOf<A...>::kSignature);
    }
    template <class F>
    requires requires(F f) { +f; } &&(!std::is_pointer_v<F>)void Fill(Row& row, F lambda) {
        Fill(row, +lambda);
    }
    template <class C, class R, class... A>
    void FillStatic(Row& row, R (C::*method)(A...)) {
        R (T::*own)(A...) = method;
        Set(row, own, &detail::InvokeOnInstanceAs<T, R, A...>, &detail::SignatureOf<A...>::kSignature);
    }
    template <class C, class R, class... A>
    void FillStatic(Row& row, R (C::*method)(A...) const) {
        R (T::*own)(A...) const = method;
        Set(row, own, &detail::InvokeOnInstanceAs<T, R, A...>, &detail::SignatureOf<A...>::kSignature);
    }
    template <class R, class... A>
    void FillStatic(Row& row, R (*function)(A...)) {
        Set(row, function, &detail::InvokeStaticAs<R, A...>, &detail::SignatureOf<A...>::kSignature);
    }
    template <class F>
    requires requires(F f) { +f; } &&(!std::is_pointer_v<F>)void FillStatic(Row& row, F lambda) {
        FillStatic(row, +lambda);
    }
    template <class M>
    static void Set(Row& row, M method, Invoke invoke, const Signature* signature) {
        row.method = AnyMethod(method);
        row.invoke = invoke;
        row.signature = signature;
    }
    ClassData& data_;
};

}  // namespace engine
