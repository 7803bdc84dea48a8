#include "engine/objects/class.h"

#include <cxxabi.h>

#include <algorithm>

#include "engine/services/log.h"

namespace engine {

Registry& Classes() {
    static Registry& registry = *new Registry;
    return registry;
}

ClassData& Registry::Slot(const std::type_info& type) {
    if (auto it = byType_.find(type); it != byType_.end()) return *it->second;
    ClassData& data = *classes_.emplace_back(std::make_unique<ClassData>());
    data.type = &type;
    byType_[type] = &data;
    cache_.clear();
    return data;
}

ClassData& Registry::Open(const std::type_info& type, const void* source) {
    ClassData* data = &Slot(type);
    if (data->described) {
        LogError(Format("{0} is described twice", data->name));
        data = refused_.emplace_back(std::make_unique<ClassData>()).get();
        data->type = &type;
    }
    data->described = true;
    data->source = source;
    return *data;
}

void Registry::Finish(ClassData& data) {
    if (data.name.empty()) data.name = ShortTypeName(*data.type);
    if (!refused_.empty() && refused_.back().get() == &data) return;
    auto [it, isNew] = byName_.emplace(data.name, &data);
    if (!isNew && it->second != &data) LogError(Format("two classes are named {0}", data.name));
}

const ClassData* Registry::Find(std::string_view name) const {
    auto it = byName_.find(std::string(name));
    return it == byName_.end() ? nullptr : it->second;
}

const ClassData* Registry::Find(const std::type_info& type) const {
    // Looks up the type by its address first: that is nearly always unique, and hashes much faster than the name.
    if (auto it = cache_.find(&type); it != cache_.end()) return it->second;
    return cache_[&type] = Nearest(type);
}

const ClassData* Registry::Nearest(const std::type_info& type) const {
    if (auto it = byType_.find(type); it != byType_.end()) return it->second;
    // The type data that the compiler stores for `dynamic_cast` lists the base classes.
    if (auto* derived = dynamic_cast<const abi::__si_class_type_info*>(&type))
        return Nearest(*derived->__base_type);
    if (auto* derived = dynamic_cast<const abi::__vmi_class_type_info*>(&type))
        for (unsigned i = 0; i < derived->__base_count; ++i)
            if (auto* data = Nearest(*derived->__base_info[i].__base_type)) return data;
    return nullptr;
}

const ClassData* Registry::ClassOf(const Object& object) const { return Find(typeid(object)); }

const ClassData* Registry::ClassOf(const Value& value) const {
    const std::type_info* actual = nullptr;
    const std::type_info* declared = nullptr;
    if (auto* o = value.If<ObjectValue>()) {
        declared = o->type;
        if (Object* object = o->ref.Get()) actual = &typeid(*object);
    } else if (auto* s = value.If<SharedValue>()) {
        declared = s->type;
        if (Shared* shared = s->ref.get()) actual = &typeid(*shared);
    }
    const ClassData* own = actual ? Find(*actual) : nullptr;
    if (!declared || (own && *own->type == *actual)) return own;
    const ClassData* seen = Find(*declared);
    return own && (!seen || own->DerivesFrom(*seen)) ? own : seen;
}

void Registry::Clear() {
    classes_.clear();
    refused_.clear();
    byType_.clear();
    byName_.clear();
    cache_.clear();
}

const Row* ClassData::Find(std::string_view member) const {
    for (const Row& row : rows)
        if (row.name == member) return &row;
    for (const std::type_info* base : bases)
        if (const ClassData* data = Classes().Find(*base))
            if (const Row* row = data->Find(member)) return row;
    return nullptr;
}

std::vector<const Row*> ClassData::All(std::string_view member) const {
    std::vector<const Row*> found;
    for (const Row& row : rows)
        if (row.name == member) found.push_back(&row);
    for (const std::type_info* base : bases)
        if (const ClassData* data = Classes().Find(*base))
            for (const Row* row : data->All(member)) found.push_back(row);
    return found;
}

bool ClassData::DerivesFrom(const ClassData& other) const {
    if (this == &other) return true;
    for (const std::type_info* base : bases)
        if (const ClassData* data = Classes().Find(*base))
            if (data->DerivesFrom(other)) return true;
    return false;
}

void ClassData::EachBase(const std::function<void(const ClassData&)>& fn) const {
    for (const std::type_info* base : bases)
        if (const ClassData* data = Classes().Find(*base)) {
            fn(*data);
            data->EachBase(fn);
        }
}

// ---- copies -----------------------------------------------------------------------------------------------

namespace {

template <class Thing>
void CopyRows(const ClassData& data, void* (*ClassData::*self)(Thing*), Thing& from, Thing& to, Remap& map) {
    for (const std::type_info* base : data.bases)
        if (const ClassData* above = Classes().Find(*base)) CopyRows(*above, self, from, to, map);
    if (!data.authored || !(data.*self)) return;
    char* source = static_cast<char*>((data.*self)(&from));
    char* target = static_cast<char*>((data.*self)(&to));
    for (const Row& row : data.rows) {
        if (row.isStatic || !(row.access & kTemplate)) continue;
        if (row.kind == RowKind::Property && row.setInvoke) {
            Value value = row.invoke(source, row.method, nullptr);
            if (auto* object = std::get_if<ObjectValue>(&value.data))
                if (auto it = map.objects.find(object->ref.Get()); it != map.objects.end())
                    object->ref = it->second;
            row.setInvoke(target, row.setMethod, &value);
        }
        if (row.kind != RowKind::Field || !row.field->copy) continue;
        row.field->copy(target + row.offset, source + row.offset);
        if (row.field->remap) row.field->remap(target + row.offset, map);
    }
}

bool IsAuthored(const ClassData& data) {
    if (data.authored) return true;
    for (const std::type_info* base : data.bases)
        if (const ClassData* above = Classes().Find(*base); above && IsAuthored(*above)) return true;
    return false;
}

}  // namespace

void CopyFields(Object& from, Object& to, Remap& map) {
    if (const ClassData* data = Classes().ClassOf(from)) CopyRows(*data, &ClassData::fromObject, from, to, map);
}

std::shared_ptr<Shared> Remap::RecordFor(const std::shared_ptr<Shared>& record) {
    if (auto it = records.find(record.get()); it != records.end()) return it->second;
    const Shared& original = *record;
    const ClassData* data = Classes().Find(typeid(original));
    if (!data || *data->type != typeid(original) || !IsAuthored(*data)) return record;
    auto makesEmpty = [](const Row& row) { return row.signature->count == 0; };
    if (std::none_of(data->constructors.begin(), data->constructors.end(), makesEmpty)) return record;
    auto copy = Construct(*data, nullptr, 0).As<std::shared_ptr<Shared>>();
    records[record.get()] = copy;  // before its fields are copied: records may refer to each other
    CopyRows(*data, &ClassData::fromShared, *record, *copy, *this);
    return copy;
}

void* SelfOf(const Value& object, const ClassData& data) {
    const ClassData* own = Classes().ClassOf(object);
    if (!own || !own->DerivesFrom(data)) return nullptr;
    if (auto* o = object.If<ObjectValue>())
        return o->ref && data.fromObject ? data.fromObject(o->ref.Get()) : nullptr;
    if (auto* s = object.If<SharedValue>()) return data.fromShared ? data.fromShared(s->ref.get()) : nullptr;
    return nullptr;
}

// When `result` is a live list or map inside `object`, stores the object with it, because the list is valid only
// as long as the object.
void KeepOwner(Value& result, const Value& object) {
    auto* view = result.If<std::shared_ptr<View>>();
    if (!view || (*view)->keep || (*view)->owner.IsSet()) return;
    if (auto* s = object.If<SharedValue>()) (*view)->keep = s->ref;
    if (auto* o = object.If<ObjectValue>()) (*view)->owner = o->ref;
}

namespace {

void* NeedSelf(const Value& object, const Row& row) {
    if (row.isStatic) return nullptr;
    if (void* self = SelfOf(object, *row.owner)) return self;
    if (auto* o = object.If<ObjectValue>(); o && o->ref.IsSet() && !o->ref)
        throw DestroyedObject(Format("{0}.{1}: the object is destroyed", row.owner->name, row.name));
    throw TypeError(Format("{0}.{1}: called on {2}", row.owner->name, row.name, object.TypeName()));
}

// Returns 0 when the arguments don't fit the row, else a score: higher is better. One loose match costs more than
// all exact matches together gain. An overload that takes anything counts only when no other one fits.
int FitOf(const Row& row, const Value* args, std::size_t count, std::size_t* wrong = nullptr) {
    constexpr int kLoose = 1 << 10, kBest = kLoose << 10;
    const Signature& signature = *row.signature;
    std::size_t wanted = std::size_t(signature.count - signature.takesRest);
    if (count > wanted) {
        // Scripts may pass nil for optional arguments that this overload lacks: ignore them.
        if (!signature.takesRest && std::any_of(args + wanted, args + count, [](auto& v) { return !v.IsNone(); }))
            return 0;
        count = wanted;
    }
    if (count + row.defaults.size() < wanted) return 0;
    int fit = kBest + (count == wanted ? 1 : 0);
    for (std::size_t i = 0; i < count; ++i) {
        Fit one = signature.parameters[i].match(args[i]);
        if (one == Fit::No) {
            if (wrong) *wrong = i + 1;
            return 0;
        }
        fit += one == Fit::Exact ? 4 : one == Fit::Loose ? -kLoose : 0;
    }
    return signature.takesRest ? 1 : std::max(fit, 2);
}

// `of`: the class of the object, which may have inherited the member. Null: the class that declares it.
std::string NameIn(const ClassData* of, const Row& row) {
    if (!of) of = row.owner;
    return (of ? of->name + "." : std::string()) + row.name;
}

[[noreturn]] void ThrowNoOverload(const std::vector<const Row*>& overloads, const Value* args, std::size_t count,
                                  const ClassData* of) {
    const Row& row = *overloads.front();
    const std::string name = NameIn(of, row);
    std::size_t wrong = 0;
    if (overloads.size() == 1 && FitOf(row, args, count, &wrong) == 0 && wrong) {
        try {
            ThrowTypeError(row.signature->parameters[wrong - 1].name(), args[wrong - 1]);
        } catch (const TypeError& error) {
            throw TypeError(Format("{0}: argument {1}: {2}", name, wrong, error.what()));
        }
    }
    if (overloads.size() == 1)
        throw TypeError(Format("{0}: {1} arguments expected, got {2}", name, row.signature->count, count));
    std::string given;
    for (std::size_t i = 0; i < count; ++i) given += (i ? ", " : "") + std::string(args[i].TypeName());
    throw TypeError(Format("{0}: no overload takes ({1})", name, given));
}

}  // namespace

Value GetField(void* self, const Row& row) {
    if (row.kind == RowKind::Property) return row.invoke(self, row.method, nullptr);
    return row.field->get(row.isStatic ? reinterpret_cast<void*>(row.offset)
                                       : static_cast<char*>(self) + row.offset);
}

Value GetField(const Value& object, const Row& row) {
    Value result = GetField(NeedSelf(object, row), row);
    KeepOwner(result, object);
    return result;
}

void SetField(void* self, const Row& row, const Value& value, const ClassData* of) {
    try {
        if (row.kind == RowKind::Field && row.field->set && (row.access & (kWrite | kTemplate)))
            row.field->set(
                row.isStatic ? reinterpret_cast<void*>(row.offset) : static_cast<char*>(self) + row.offset, value);
        else if (row.kind == RowKind::Property && row.setInvoke)
            row.setInvoke(self, row.setMethod, &value);
        else
            throw TypeError("can't be written");
    } catch (const TypeError& error) {
        throw TypeError(Format("{0}: {1}", NameIn(of, row), error.what()));
    }
}

void SetField(const Value& object, const Row& row, const Value& value) {
    SetField(NeedSelf(object, row), row, value);
}

Value CallRow(void* self, const Row& row, const Value* args, std::size_t count) {
    std::size_t wanted = std::size_t(row.signature->count);
    if (row.signature->takesRest) {
        const Value* rest = args + std::min(count, wanted - 1);
        std::vector<Value> all(args, rest);
        all.emplace_back().data = std::make_shared<ManyValues>(ManyValues{std::vector<Value>(rest, args + count)});
        return row.invoke(self, row.method, all.data());
    }
    if (count >= wanted) return row.invoke(self, row.method, args);
    std::vector<Value> all(args, args + count);
    std::size_t missing = wanted - count;
    if (missing > row.defaults.size()) throw TypeError(Format("{0}: too few arguments", row.name));
    all.insert(all.end(), row.defaults.end() - std::ptrdiff_t(missing), row.defaults.end());
    return row.invoke(self, row.method, all.data());
}

const Row& PickOverload(const std::vector<const Row*>& overloads, const Value* args, std::size_t count,
                        const ClassData* of) {
    const Row* best = nullptr;
    int bestFit = 0;
    for (const Row* row : overloads)
        if (int fit = FitOf(*row, args, count); fit > bestFit) best = row, bestFit = fit;
    if (!best) ThrowNoOverload(overloads, args, count, of);
    return *best;
}

Value CallMethod(const Value& object, const std::vector<const Row*>& overloads, const Value* args,
                 std::size_t count) {
    const Row& best = PickOverload(overloads, args, count);
    Value result = CallRow(best.owner ? NeedSelf(object, best) : nullptr, best, args, count);
    KeepOwner(result, object);
    return result;
}

Value CallMethod(const Value& object, std::string_view method, std::initializer_list<Value> args) {
    const ClassData* data = Classes().ClassOf(object);
    auto overloads = data ? data->All(method) : std::vector<const Row*>{};
    if (overloads.empty())
        throw TypeError(Format("{0} has no method {1}", data ? data->name : object.TypeName(), method));
    return CallMethod(object, overloads, args.begin(), args.size());
}

Value Construct(const ClassData& data, const Value* args, std::size_t count) {
    std::vector<const Row*> forms;
    for (const Row& row : data.constructors) forms.push_back(&row);
    if (forms.empty()) throw TypeError(Format("{0} can't be created", data.name));
    return CallMethod({}, forms, args, count);
}

}  // namespace engine
