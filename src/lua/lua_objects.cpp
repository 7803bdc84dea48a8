// Native objects, records, lists, maps and plain values in the scripts' hands, and the classes they belong to.
#include "engine/services/text.h"
#include "lua/lua_env_state.h"

using engine::ClassData;
using engine::Color;
using engine::Quat;
using engine::Row;
using engine::Value;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

namespace lua {

// All rows of one name.
struct Member {
    const ClassData* owner;  // the class whose objects have it
    std::vector<const Row*> rows;
};

Environment::Environment() = default;
Environment::~Environment() = default;

namespace {

// Every userdata of ours starts like this; scripts can make none themselves. `None` after its finalizer ran:
// a script's own finalizer may still get hold of it.
enum class Kind : std::uint8_t { None, Object, Shared, View, Vec2, Vec3, Vec4, Quat, Color };
struct Box {
    Kind kind;
    const ClassData* type = nullptr;  // not of views
};
struct ObjectBox : Box {
    engine::ObjectValue value;
};
struct SharedBox : Box {
    engine::SharedValue value;
};
struct ViewBox : Box {
    std::shared_ptr<engine::View> view;
};
template <class T>
struct PlainBox : Box {
    T value;
};

template <class T>
constexpr Kind kKindOf = Kind::None;
template <>
constexpr Kind kKindOf<Vec2> = Kind::Vec2;
template <>
constexpr Kind kKindOf<Vec3> = Kind::Vec3;
template <>
constexpr Kind kKindOf<Vec4> = Kind::Vec4;
template <>
constexpr Kind kKindOf<Quat> = Kind::Quat;
template <>
constexpr Kind kKindOf<Color> = Kind::Color;

Box* BoxAt(lua_State* L, int index) {
    return lua_type(L, index) == LUA_TUSERDATA ? static_cast<Box*>(lua_touserdata(L, index)) : nullptr;
}
template <class T>
T* PlainAt(lua_State* L, int index) {
    Box* box = BoxAt(L, index);
    return box && box->kind == kKindOf<T> ? &static_cast<PlainBox<T>*>(box)->value : nullptr;
}

std::string NameOfMember(const Member& member) {
    return engine::Format("{0}.{1}", member.owner->name, member.rows.front()->name);
}

int DropBox(lua_State* L) {
    Box* box = BoxAt(L, 1);
    switch (std::exchange(box->kind, Kind::None)) {
        case Kind::Shared:
            std::exchange(static_cast<SharedBox*>(box)->value.ref, nullptr).reset();
            break;
        case Kind::View:
            std::exchange(static_cast<ViewBox*>(box)->view, nullptr).reset();
            break;
        default:
            break;
    }
    return 0;
}

// The address that the rows of `owner` work on.
void* SelfAt(lua_State* L, const Member& member, const Row& row) {
    Box* box = BoxAt(L, 1);
    if (!box || !box->type || (box->type != member.owner && !box->type->DerivesFrom(*member.owner)))
        throw engine::TypeError(engine::Format("{0}: called on {1}; use ':' to call a method",
                                               NameOfMember(member), luaL_typename(L, 1)));
    void* self = nullptr;
    switch (box->kind) {
        case Kind::Object: {
            engine::Object* object = static_cast<ObjectBox*>(box)->value.ref.Get();
            if (!object)
                throw engine::DestroyedObject(
                    engine::Format("{0}: the object is destroyed", NameOfMember(member)));
            if (row.owner->fromObject) self = row.owner->fromObject(object);
            break;
        }
        case Kind::Shared:
            if (row.owner->fromShared) self = row.owner->fromShared(static_cast<SharedBox*>(box)->value.ref.get());
            break;
        case Kind::Vec2:
            self = &static_cast<PlainBox<Vec2>*>(box)->value;
            break;
        case Kind::Vec3:
            self = &static_cast<PlainBox<Vec3>*>(box)->value;
            break;
        case Kind::Vec4:
            self = &static_cast<PlainBox<Vec4>*>(box)->value;
            break;
        case Kind::Quat:
            self = &static_cast<PlainBox<Quat>*>(box)->value;
            break;
        case Kind::Color:
            self = &static_cast<PlainBox<Color>*>(box)->value;
            break;
        default:
            break;
    }
    if (!self)
        throw engine::TypeError(engine::Format("{0}: the object can't be used any more", NameOfMember(member)));
    return self;
}

// The arguments of one call, converted; few of them need no memory of their own.
class Arguments {
public:
    Arguments(lua_State* L, int first) {
        int wanted = lua_gettop(L) - first + 1;
        if (wanted > kInline) {
            many_.reserve(std::size_t(wanted));
            for (int i = 0; i < wanted; ++i) many_.push_back(ToValue(L, first + i));
            return;
        }
        try {
            for (; count_ < wanted; ++count_) new (&few_[count_]) Value(ToValue(L, first + count_));
        } catch (...) {
            Clear();
            throw;
        }
    }
    ~Arguments() { Clear(); }
    Arguments(const Arguments&) = delete;
    Arguments& operator=(const Arguments&) = delete;
    const Value* data() const { return many_.empty() ? few_ : many_.data(); }
    std::size_t size() const { return many_.empty() ? std::size_t(count_) : many_.size(); }

private:
    void Clear() {
        while (count_ > 0) few_[--count_].~Value();
    }
    static constexpr int kInline = 8;
    int count_ = 0;
    union {
        Value few_[kInline];
    };
    std::vector<Value> many_;
};

Value OwnerAt(lua_State* L, int index) { return BoxAt(L, index) ? FromUserdata(L, index) : Value(); }
int PushOwned(lua_State* L, Value& result) {
    if (result.If<std::shared_ptr<engine::View>>()) KeepOwner(result, OwnerAt(L, 1));
    return PushResults(L, result);
}

// ---- members of objects -----------------------------------------------------------------------------------

int CallMember(lua_State* L) {
    const Member& member = *static_cast<const Member*>(lua_touserdata(L, lua_upvalueindex(1)));
    void* self = SelfAt(L, member, *member.rows.front());
    Arguments args(L, 2);
    const Row& row = engine::PickOverload(member.rows, args.data(), args.size());
    if (row.owner != member.rows.front()->owner) self = SelfAt(L, member, row);
    Value result = engine::CallRow(self, row, args.data(), args.size());
    return PushOwned(L, result);
}

int CallStaticMember(lua_State* L) {
    const Member& member = *static_cast<const Member*>(lua_touserdata(L, lua_upvalueindex(1)));
    Arguments args(L, 1);
    const Row& row = engine::PickOverload(member.rows, args.data(), args.size());
    return PushResults(L, engine::CallRow(nullptr, row, args.data(), args.size()));
}

[[noreturn]] void ThrowNoMember(const Box& box, lua_State* L, int key) {
    throw engine::TypeError(engine::Format("{0} has no field {1} that scripts can write",
                                           box.type ? box.type->name : "the object",
                                           luaL_tolstring(L, key, nullptr)));
}

void CheckAlive(const Box& box) {
    if (box.kind == Kind::Object && !static_cast<const ObjectBox&>(box).value.ref.Alive())
        throw engine::DestroyedObject(engine::Format("{0}: the object is destroyed", box.type->name));
}

// The table of members holds methods as functions, fields and properties as light userdata. Unknown names are
// nil: scripts ask for what a class may lack.
int ReadMember(lua_State* L) {
    if (Box* box = BoxAt(L, 1)) CheckAlive(*box);
    lua_pushvalue(L, 2);
    if (lua_rawget(L, lua_upvalueindex(1)) != LUA_TLIGHTUSERDATA) return 1;
    const Member& member = *static_cast<const Member*>(lua_touserdata(L, -1));
    const Row& row = *member.rows.front();
    Value result = engine::GetField(SelfAt(L, member, row), row);
    return PushOwned(L, result);
}

void Write(void* self, const Row& row, const Value& value) {
    if (row.kind == engine::RowKind::Field && !(row.access & engine::kWrite))
        throw engine::TypeError(engine::Format("{0}.{1}: can't be written", row.owner->name, row.name));
    engine::SetField(self, row, value);
}

int WriteMember(lua_State* L) {
    Box* box = BoxAt(L, 1);
    if (!box) throw engine::TypeError("a native object is wanted");
    CheckAlive(*box);
    lua_pushvalue(L, 2);
    if (lua_rawget(L, lua_upvalueindex(1)) != LUA_TLIGHTUSERDATA) ThrowNoMember(*box, L, 2);
    const Member& member = *static_cast<const Member*>(lua_touserdata(L, -1));
    const Row& row = *member.rows.front();
    Write(SelfAt(L, member, row), row, ToValue(L, 3));
    return 0;
}

int DescribeObject(lua_State* L) {
    const Box& box = *BoxAt(L, 1);
    const char* name = box.type ? box.type->name.c_str() : "object";
    if (box.kind == Kind::Object && !static_cast<const ObjectBox&>(box).value.ref.Alive())
        lua_pushfstring(L, "%s (destroyed)", name);
    else
        lua_pushfstring(L, "%s: %p", name, static_cast<const void*>(&box));
    return 1;
}

// ---- classes as globals -----------------------------------------------------------------------------------

const char kClassMark = 0;  // its address is the key under which a class's table keeps its description

int ReadStatic(lua_State* L) {
    lua_pushvalue(L, 2);
    int type = lua_rawget(L, lua_upvalueindex(1));
    if (type == LUA_TLIGHTUSERDATA) {
        const Member& member = *static_cast<const Member*>(lua_touserdata(L, -1));
        return PushResults(L, engine::GetField(nullptr, *member.rows.front()));
    }
    if (type == LUA_TUSERDATA) return PushResults(L, FromUserdata(L, -1));
    // A nested class, made when first used like the outer ones.
    const ClassData* outer = ClassOfTable(L, 1);
    if (!outer || lua_type(L, 2) != LUA_TSTRING) return 1;
    const ClassData* nested = engine::Classes().Find(outer->name + "." + lua_tostring(L, 2));
    if (!nested) return 1;
    PushSlot(L, PublicTableOf(L, *nested));
    lua_pushvalue(L, 2);
    lua_pushvalue(L, -2);
    lua_rawset(L, 1);
    return 1;
}

int WriteStatic(lua_State* L) {
    lua_pushvalue(L, 2);
    if (lua_rawget(L, lua_upvalueindex(1)) != LUA_TLIGHTUSERDATA) {
        const ClassData* data = ClassOfTable(L, 1);
        throw engine::TypeError(engine::Format("{0} has no static field {1} that scripts can write",
                                               data ? data->name : "the class", luaL_tolstring(L, 2, nullptr)));
    }
    const Member& member = *static_cast<const Member*>(lua_touserdata(L, -1));
    Write(nullptr, *member.rows.front(), ToValue(L, 3));
    return 0;
}

int MakeObject(lua_State* L) {
    const ClassData* data = ClassOfTable(L, 1);
    if (!data) throw engine::TypeError("a class is wanted");
    Arguments args(L, 2);
    return PushResults(L, engine::Construct(*data, args.data(), args.size()));
}

// The metatable of `_G` finds native classes. Behind it works the one of the scripts, which is what they get from
// `getmetatable(_G)`: pushes a field of it.
int MetafieldOfGlobals(lua_State* L, const char* name) {
    lua_getmetatable(L, 1);
    lua_getfield(L, -1, "__metatable");
    lua_pushstring(L, name);
    return lua_rawget(L, -2);
}

bool PushGlobalClass(lua_State* L) {
    if (lua_type(L, 2) != LUA_TSTRING) return false;
    std::string_view name = lua_tostring(L, 2);
    const ClassData* data = name.find('.') == name.npos ? engine::Classes().Find(name) : nullptr;
    if (!data || !data->forScripts) return false;
    PushSlot(L, PublicTableOf(L, *data));
    lua_pushvalue(L, 2);
    lua_pushvalue(L, -2);
    lua_rawset(L, 1);
    return true;
}

int FindGlobal(lua_State* L) {
    if (PushGlobalClass(L)) return 1;
    int type = MetafieldOfGlobals(L, "__index");
    if (type == LUA_TNIL) return 1;
    if (type == LUA_TFUNCTION) lua_pushvalue(L, 1);
    lua_pushvalue(L, 2);
    type == LUA_TFUNCTION ? lua_call(L, 2, 1) : void(lua_gettable(L, -2));
    return 1;
}

int AddGlobal(lua_State* L) {
    int type = MetafieldOfGlobals(L, "__newindex");
    if (type == LUA_TFUNCTION || type == LUA_TNIL) lua_pushvalue(L, 1);
    lua_pushvalue(L, 2);
    lua_pushvalue(L, 3);
    if (type == LUA_TNIL)
        lua_rawset(L, -3);
    else
        type == LUA_TFUNCTION ? lua_call(L, 3, 0) : lua_settable(L, -3);
    return 0;
}

bool Readable(const Row& row) { return row.access & engine::kScript; }

// Adds the members of one name below the key to the table on top, unless the name is taken.
void AddMember(lua_State* L, const ClassData& data, const std::string& name, bool isStatic) {
    lua_pushlstring(L, name.data(), name.size());
    lua_pushvalue(L, -1);
    if (lua_rawget(L, -3) != LUA_TNIL) return lua_pop(L, 2);
    lua_pop(L, 1);
    auto member = std::make_unique<Member>(Member{&data, {}});
    for (const Row* row : data.All(name))
        if (row->isStatic == isStatic && Readable(*row) &&
            (member->rows.empty() || member->rows.front()->kind == row->kind))
            member->rows.push_back(row);
    if (member->rows.empty()) return lua_pop(L, 1);
    lua_pushlightuserdata(L, member.get());
    if (member->rows.front()->kind == engine::RowKind::Method)
        lua_pushcclosure(L, isStatic ? &Native<CallStaticMember> : &Native<CallMember>, 1);
    Of(L).members.push_back(std::move(member));
    lua_rawset(L, -3);
}

void AddMembers(lua_State* L, const ClassData& data, bool isStatic) {
    auto add = [&](const ClassData& from) {
        for (const Row& row : from.rows)
            if (row.isStatic == isStatic) AddMember(L, data, row.name, isStatic);
    };
    add(data);
    data.EachBase(add);
}

// Sets a field of the table on top to a closure over the table at `upvalue`.
void SetClosure(lua_State* L, const char* name, lua_CFunction function, int upvalue) {
    lua_pushvalue(L, upvalue);
    lua_pushcclosure(L, function, 1);
    lua_setfield(L, -2, name);
}
void SetFunction(lua_State* L, const char* name, lua_CFunction function) {
    lua_pushcfunction(L, function);
    lua_setfield(L, -2, name);
}
void Seal(lua_State* L) {
    lua_pushboolean(L, false);
    lua_setfield(L, -2, "__metatable");
}

void AddOperators(lua_State* L, const ClassData& data);

int MakeMetatable(lua_State* L, const ClassData& data) {
    lua_newtable(L);
    AddMembers(L, data, false);
    int members = lua_gettop(L);
    lua_newtable(L);
    SetClosure(L, "__index", &Native<ReadMember>, members);
    SetClosure(L, "__newindex", &Native<WriteMember>, members);
    SetFunction(L, "__gc", &Native<DropBox>);
    SetFunction(L, "__tostring", &Native<DescribeObject>);
    lua_pushstring(L, data.name.c_str());
    lua_setfield(L, -2, "__name");
    AddOperators(L, data);
    Seal(L);
    int slot = TakeSlot(L);
    lua_pop(L, 1);
    return slot;
}

// Numbers and static methods lie in the table itself; static fields and nested classes come through its metatable,
// and so do vectors and the like: each reader gets one of its own.
int MakePublicTable(lua_State* L, const ClassData& data) {
    lua_newtable(L);
    int table = lua_gettop(L);
    lua_newtable(L);
    AddMembers(L, data, true);
    int statics = lua_gettop(L);
    for (auto& [name, value] : data.constants) {
        PushValue(L, value);
        lua_setfield(L, lua_isuserdata(L, -1) ? statics : table, name.c_str());
    }
    for (lua_pushnil(L); lua_next(L, statics); lua_pop(L, 1)) {
        if (!lua_isfunction(L, -1)) continue;
        lua_pushvalue(L, -2);
        lua_pushvalue(L, -2);
        lua_rawset(L, table);
    }
    lua_newtable(L);
    lua_pushlightuserdata(L, const_cast<ClassData*>(&data));
    lua_rawsetp(L, -2, &kClassMark);
    SetClosure(L, "__index", &Native<ReadStatic>, statics);
    SetClosure(L, "__newindex", &Native<WriteStatic>, statics);
    SetFunction(L, "__call", &Native<MakeObject>);
    lua_pushstring(L, data.name.c_str());
    lua_setfield(L, -2, "__name");
    Seal(L);
    lua_setmetatable(L, table);
    lua_pop(L, 1);
    return TakeSlot(L);
}

// ---- lists and maps ---------------------------------------------------------------------------------------

engine::View& ViewAt(lua_State* L) {
    Box* box = BoxAt(L, 1);
    if (!box || box->kind != Kind::View)
        throw engine::TypeError("a list or map is wanted; use ':' to call its methods");
    engine::View& view = *static_cast<ViewBox*>(box)->view;
    if (!view.Valid()) throw engine::DestroyedObject("the object of this list is destroyed");
    return view;
}
engine::View& ListAt(lua_State* L) {
    engine::View& view = ViewAt(L);
    if (!view.list) throw engine::TypeError("a list is wanted");
    return view;
}
engine::View& MapAt(lua_State* L) {
    engine::View& view = ViewAt(L);
    if (!view.map) throw engine::TypeError("a map is wanted");
    return view;
}
engine::View& GrowingListAt(lua_State* L) {
    engine::View& view = ListAt(L);
    if (!view.list->insert) throw engine::TypeError(engine::Format("{0} has a fixed size", view.list->name()));
    return view;
}

std::size_t CheckIndex(const engine::View& list, const Value& index, std::size_t limit) {
    auto number = index.As<std::int64_t>();
    if (number < 0 || std::size_t(number) >= limit)
        throw std::out_of_range(engine::Format("index {0} is outside the {1} (count {2})", number,
                                               list.list->name(), list.list->count(list.data)));
    return std::size_t(number);
}

// The same list of the same owner: an address may have been used again.
bool SameList(const engine::View& a, const engine::View& b) {
    return a.data == b.data && a.list == b.list && a.map == b.map && a.keep == b.keep && a.owner == b.owner;
}

std::size_t CountOf(const engine::View& view) {
    return view.list ? view.list->count(view.data) : view.map->count(view.data);
}

// Position of the value at `index` of the stack, compared as scripts compare.
std::optional<std::size_t> Position(lua_State* L, const engine::View& view, int index) {
    for (std::size_t i = 0; i < view.list->count(view.data); ++i) {
        PushValue(L, view.list->get(view.data, i));
        bool same = lua_compare(L, -1, index, LUA_OPEQ);
        lua_pop(L, 1);
        if (same) return i;
    }
    return std::nullopt;
}

int ListAdd(lua_State* L) {
    engine::View& view = GrowingListAt(L);
    view.list->insert(view.data, CountOf(view), ToValue(L, 2));
    return 0;
}
int ListInsert(lua_State* L) {
    engine::View& view = GrowingListAt(L);
    view.list->insert(view.data, CheckIndex(view, ToValue(L, 2), CountOf(view) + 1), ToValue(L, 3));
    return 0;
}
int ListRemove(lua_State* L) {
    engine::View& view = GrowingListAt(L);
    auto position = Position(L, view, 2);
    bool found = position && *position < CountOf(ViewAt(L));  // a script's `__eq` may have changed the list
    if (found) view.list->remove(view.data, *position);
    lua_pushboolean(L, found);
    return 1;
}
int ListRemoveAt(lua_State* L) {
    engine::View& view = GrowingListAt(L);
    view.list->remove(view.data, CheckIndex(view, ToValue(L, 2), CountOf(view)));
    return 0;
}
int ListClear(lua_State* L) {
    engine::View& view = GrowingListAt(L);
    view.list->clear(view.data);
    return 0;
}
int ListContains(lua_State* L) {
    lua_pushboolean(L, Position(L, ListAt(L), 2).has_value());
    return 1;
}
int ListIndexOf(lua_State* L) {
    auto position = Position(L, ListAt(L), 2);
    lua_pushinteger(L, position ? lua_Integer(*position) : -1);
    return 1;
}

bool Lookup(const engine::View& view, const Value& key, Value& out) { return view.map->get(view.data, key, out); }
int MapAdd(lua_State* L) {
    engine::View& view = MapAt(L);
    view.map->set(view.data, ToValue(L, 2), ToValue(L, 3));
    return 0;
}
int MapRemove(lua_State* L) {
    engine::View& view = MapAt(L);
    lua_pushboolean(L, view.map->remove(view.data, ToValue(L, 2)));
    return 1;
}
int MapClear(lua_State* L) {
    engine::View& view = MapAt(L);
    view.map->clear(view.data);
    return 0;
}
int MapContainsKey(lua_State* L) {
    Value found;
    lua_pushboolean(L, Lookup(MapAt(L), ToValue(L, 2), found));
    return 1;
}
int MapGet(lua_State* L) {
    Value found;
    Lookup(MapAt(L), ToValue(L, 2), found);
    PushValue(L, found);
    return 1;
}
int MapTryGetValue(lua_State* L) {
    Value found;
    lua_pushboolean(L, Lookup(MapAt(L), ToValue(L, 2), found));
    PushValue(L, found);
    return 2;
}

int ReadView(lua_State* L) {
    engine::View& view = ViewAt(L);
    if (lua_type(L, 2) == LUA_TSTRING) {
        lua_pushvalue(L, 2);
        if (lua_rawget(L, lua_upvalueindex(1)) == LUA_TFUNCTION) return 1;
        std::string_view name = lua_tostring(L, 2);
        if (name == "Count" || name == "Length") {
            lua_pushinteger(L, lua_Integer(CountOf(view)));
            return 1;
        }
        if (view.list) return 1;
    }
    if (view.map) return MapGet(L);
    PushValue(L, view.list->get(view.data, CheckIndex(view, ToValue(L, 2), CountOf(view))));
    return 1;
}
int WriteView(lua_State* L) {
    engine::View& view = ViewAt(L);
    if (view.map) {
        if (lua_isnil(L, 3))
            view.map->remove(view.data, ToValue(L, 2));
        else
            view.map->set(view.data, ToValue(L, 2), ToValue(L, 3));
    } else {
        view.list->set(view.data, CheckIndex(view, ToValue(L, 2), CountOf(view)), ToValue(L, 3));
    }
    return 0;
}
int ViewLength(lua_State* L) {
    lua_pushinteger(L, lua_Integer(CountOf(ViewAt(L))));
    return 1;
}
int DescribeView(lua_State* L) {
    engine::View& view = ViewAt(L);
    lua_pushfstring(L, "%s (count %d)", view.list ? view.list->name() : view.map->name(), int(CountOf(view)));
    return 1;
}

// `for index, item in pairs(list)`, from 0; a list may shrink meanwhile.
int NextOfList(lua_State* L) {
    engine::View& view = ListAt(L);
    lua_Integer next = lua_isnil(L, 2) ? 0 : lua_tointeger(L, 2) + 1;
    if (next < 0 || std::size_t(next) >= CountOf(view)) return 0;
    lua_pushinteger(L, next);
    PushValue(L, view.list->get(view.data, std::size_t(next)));
    return 2;
}
// Over the keys as they were at the start, in a table at the first upvalue; the second one counts.
int NextOfMap(lua_State* L) {
    engine::View& view = MapAt(L);
    for (;;) {
        lua_Integer next = lua_tointeger(L, lua_upvalueindex(2)) + 1;
        lua_pushinteger(L, next);
        lua_replace(L, lua_upvalueindex(2));
        if (lua_rawgeti(L, lua_upvalueindex(1), next) == LUA_TNIL) return 0;
        Value item;
        if (Lookup(view, ToValue(L, -1), item)) {
            PushValue(L, item);
            return 2;
        }
        lua_pop(L, 1);
    }
}
int Pairs(lua_State* L) {
    engine::View& view = ViewAt(L);
    if (view.list) {
        lua_pushcfunction(L, &Native<NextOfList>);
    } else {
        lua_newtable(L);
        lua_Integer n = 0;
        for (const Value& key : view.map->keys(view.data)) {
            PushValue(L, key);
            lua_rawseti(L, -2, ++n);
        }
        lua_pushinteger(L, 0);
        lua_pushcclosure(L, &Native<NextOfMap>, 2);
    }
    lua_pushvalue(L, 1);
    lua_pushnil(L);
    return 3;
}

int MakeViewMetatable(lua_State* L, std::initializer_list<luaL_Reg> methods) {
    lua_newtable(L);
    for (const luaL_Reg& method : methods) SetFunction(L, method.name, method.func);
    int members = lua_gettop(L);
    lua_newtable(L);
    SetClosure(L, "__index", &Native<ReadView>, members);
    SetFunction(L, "__newindex", &Native<WriteView>);
    SetFunction(L, "__len", &Native<ViewLength>);
    SetFunction(L, "__pairs", &Native<Pairs>);
    SetFunction(L, "__tostring", &Native<DescribeView>);
    SetFunction(L, "__gc", &Native<DropBox>);
    Seal(L);
    int slot = TakeSlot(L);
    lua_pop(L, 1);
    return slot;
}

// ---- operators of the plain values ------------------------------------------------------------------------

template <class T>
T Need(lua_State* L, int index) {
    if (T* value = PlainAt<T>(L, index)) return *value;
    return ToValue(L, index).As<T>();  // throws what was wanted
}
float NeedNumber(lua_State* L, int index) { return ToValue(L, index).As<float>(); }

template <class T>
int Push(lua_State* L, const T& value) {
    PushPlain(L, value);
    return 1;
}
template <class T>
int Add(lua_State* L) {
    return Push<T>(L, Need<T>(L, 1) + Need<T>(L, 2));
}
template <class T>
int Subtract(lua_State* L) {
    return Push<T>(L, Need<T>(L, 1) - Need<T>(L, 2));
}
template <class T>
int Multiply(lua_State* L) {
    if (lua_type(L, 1) == LUA_TNUMBER) return Push<T>(L, Need<T>(L, 2) * NeedNumber(L, 1));
    return Push<T>(L, Need<T>(L, 1) * NeedNumber(L, 2));
}
template <class T>
int Divide(lua_State* L) {
    return Push<T>(L, Need<T>(L, 1) / NeedNumber(L, 2));
}
template <class T>
int Negate(lua_State* L) {
    return Push<T>(L, -Need<T>(L, 1));
}
int Turn(lua_State* L) {  // a quaternion turns a vector or follows another turn
    Quat turn = Need<Quat>(L, 1);
    if (Vec3* v = PlainAt<Vec3>(L, 2)) return Push<Vec3>(L, turn * *v);
    return Push<Quat>(L, turn * Need<Quat>(L, 2));
}
template <class T>
int Equal(lua_State* L) {
    T *a = PlainAt<T>(L, 1), *b = PlainAt<T>(L, 2);
    lua_pushboolean(L, a && b && *a == *b);
    return 1;
}
template <class T>
int Describe(lua_State* L) {
    T value = Need<T>(L, 1);
    constexpr std::size_t kCount = sizeof(T) / sizeof(float);
    float numbers[kCount];
    if constexpr (std::is_same_v<T, Quat>)
        numbers[0] = value.x, numbers[1] = value.y, numbers[2] = value.z, numbers[3] = value.w;
    else
        std::memcpy(numbers, &value, sizeof value);
    std::string text = "(";
    for (std::size_t i = 0; i < kCount; ++i) text += (i ? ", " : "") + engine::ToText(numbers[i]);
    text += ")";
    lua_pushlstring(L, text.data(), text.size());
    return 1;
}

template <class T>
void AddPlainOperators(lua_State* L) {
    SetFunction(L, "__eq", &Native<Equal<T>>);
    SetFunction(L, "__tostring", &Native<Describe<T>>);
    lua_pushnil(L);
    lua_setfield(L, -2, "__gc");
    if constexpr (std::is_same_v<T, Quat>) {
        SetFunction(L, "__mul", &Native<Turn>);
    } else if constexpr (!std::is_same_v<T, Color>) {
        SetFunction(L, "__add", &Native<Add<T>>);
        SetFunction(L, "__sub", &Native<Subtract<T>>);
        SetFunction(L, "__mul", &Native<Multiply<T>>);
        SetFunction(L, "__div", &Native<Divide<T>>);
        SetFunction(L, "__unm", &Native<Negate<T>>);
    }
}

void AddOperators(lua_State* L, const ClassData& data) {
    if (*data.type == typeid(Vec2)) AddPlainOperators<Vec2>(L);
    if (*data.type == typeid(Vec3)) AddPlainOperators<Vec3>(L);
    if (*data.type == typeid(Vec4)) AddPlainOperators<Vec4>(L);
    if (*data.type == typeid(Quat)) AddPlainOperators<Quat>(L);
    if (*data.type == typeid(Color)) AddPlainOperators<Color>(L);
}

// ---- handing out ------------------------------------------------------------------------------------------

// Objects of classes that nobody described: scripts can hold and hand them on.
const ClassData& Unknown() {
    static const ClassData data = [] {
        ClassData unknown;
        unknown.name = "object";
        unknown.type = &typeid(void);
        return unknown;
    }();
    return data;
}

const ClassData& ClassFor(const std::type_info& own, const std::type_info* declared) {
    const engine::Registry& registry = engine::Classes();
    const ClassData* data = registry.Find(own);
    if (!data && declared) data = registry.Find(*declared);
    return data ? *data : Unknown();
}

void SetClass(lua_State* L, Box& box, const ClassData& data) {
    box.type = &data;
    PushSlot(L, MetatableOf(L, data));
    lua_setmetatable(L, -2);
}

// The userdata that scripts hold already for this address. `Boxed` compares what it stands for: an address may
// have been used again.
template <class Boxed, class T>
bool PushKnown(lua_State* L, const void* address, Kind kind, const T& value, const ClassData& data) {
    PushSlot(L, Of(L).objects);
    if (lua_rawgetp(L, -1, address) == LUA_TUSERDATA) {
        Box* box = BoxAt(L, -1);
        if (box->kind == kind && static_cast<Boxed*>(box)->value.ref == value.ref) {
            // Known by a base class first, because its own one isn't described.
            if (box->type != &data && data.DerivesFrom(*box->type)) SetClass(L, *box, data);
            lua_remove(L, -2);
            return true;
        }
    }
    lua_pop(L, 1);
    return false;
}

template <class Boxed, class T>
void PushNew(lua_State* L, const void* address, Kind kind, const T& value, const ClassData& data) {
    auto* box = new (lua_newuserdata(L, sizeof(Boxed))) Boxed{{kind, nullptr}, value};
    SetClass(L, *box, data);
    lua_pushvalue(L, -1);
    lua_rawsetp(L, -3, address);
    lua_remove(L, -2);
}

}  // namespace

int MetatableOf(lua_State* L, const ClassData& data) {
    int& slot = Of(L).classes[&data].metatable;
    if (!slot) {
        luaL_checkstack(L, 24, nullptr);
        slot = MakeMetatable(L, data);
    }
    return slot;
}

int PublicTableOf(lua_State* L, const ClassData& data) {
    int& slot = Of(L).classes[&data].publicTable;
    if (!slot) {
        luaL_checkstack(L, 24, nullptr);
        slot = MakePublicTable(L, data);
    }
    return slot;
}

const ClassData* ClassOfTable(lua_State* L, int index) {
    if (!lua_getmetatable(L, index)) return nullptr;
    lua_rawgetp(L, -1, &kClassMark);
    auto* data = static_cast<const ClassData*>(lua_touserdata(L, -1));
    lua_pop(L, 2);
    return data;
}

void PushObject(lua_State* L, const engine::ObjectValue& value) {
    engine::Object* object = value.ref.Get();
    if (!object) return lua_pushnil(L);
    const ClassData& data = ClassFor(typeid(*object), value.type);
    if (!PushKnown<ObjectBox>(L, object, Kind::Object, value, data))
        PushNew<ObjectBox>(L, object, Kind::Object, value, data);
}

void PushShared(lua_State* L, const engine::SharedValue& value) {
    engine::Shared* shared = value.ref.get();
    if (!shared) return lua_pushnil(L);
    const ClassData& data = ClassFor(typeid(*shared), value.type);
    if (!PushKnown<SharedBox>(L, shared, Kind::Shared, value, data))
        PushNew<SharedBox>(L, shared, Kind::Shared, value, data);
}

void PushView(lua_State* L, const std::shared_ptr<engine::View>& view) {
    // A record may itself be the list, and then both have one address.
    const void* key = static_cast<const char*>(view->data) + 1;
    PushSlot(L, Of(L).objects);
    if (lua_rawgetp(L, -1, key) == LUA_TUSERDATA) {
        Box* box = BoxAt(L, -1);
        if (box->kind == Kind::View && SameList(*static_cast<ViewBox*>(box)->view, *view))
            return lua_remove(L, -2);
    }
    lua_pop(L, 1);
    new (lua_newuserdata(L, sizeof(ViewBox))) ViewBox{{Kind::View, nullptr}, view};
    PushSlot(L, view->list ? Of(L).listMetatable : Of(L).mapMetatable);
    lua_setmetatable(L, -2);
    lua_pushvalue(L, -1);
    lua_rawsetp(L, -3, key);
    lua_remove(L, -2);
}

template <class T>
void PushPlain(lua_State* L, const T& value) {
    const ClassData* data = engine::Classes().Find(typeid(T));
    auto* box = new (lua_newuserdata(L, sizeof(PlainBox<T>))) PlainBox<T>{{kKindOf<T>, nullptr}, value};
    SetClass(L, *box, data ? *data : Unknown());
}
template void PushPlain(lua_State*, const Vec2&);
template void PushPlain(lua_State*, const Vec3&);
template void PushPlain(lua_State*, const Vec4&);
template void PushPlain(lua_State*, const Quat&);
template void PushPlain(lua_State*, const Color&);

Value FromUserdata(lua_State* L, int index) {
    Value value;
    Box* box = BoxAt(L, index);
    switch (box->kind) {
        case Kind::None:
            break;
        case Kind::Object:
            value.data = static_cast<ObjectBox*>(box)->value;
            break;
        case Kind::Shared:
            value.data = static_cast<SharedBox*>(box)->value;
            break;
        case Kind::View:
            value.data = static_cast<ViewBox*>(box)->view;
            break;
        case Kind::Vec2:
            value.data = *PlainAt<Vec2>(L, index);
            break;
        case Kind::Vec3:
            value.data = *PlainAt<Vec3>(L, index);
            break;
        case Kind::Vec4:
            value.data = *PlainAt<Vec4>(L, index);
            break;
        case Kind::Quat:
            value.data = *PlainAt<Quat>(L, index);
            break;
        case Kind::Color:
            value.data = *PlainAt<Color>(L, index);
            break;
    }
    return value;
}

void PrepareObjects(lua_State* L) {
    Environment& env = Of(L);
    lua_newtable(L);
    lua_newtable(L);
    lua_pushliteral(L, "v");
    lua_setfield(L, -2, "__mode");
    lua_setmetatable(L, -2);
    env.objects = TakeSlot(L);
    env.listMetatable = MakeViewMetatable(L, {{"Add", &Native<ListAdd>},
                                              {"Insert", &Native<ListInsert>},
                                              {"Remove", &Native<ListRemove>},
                                              {"RemoveAt", &Native<ListRemoveAt>},
                                              {"Clear", &Native<ListClear>},
                                              {"Contains", &Native<ListContains>},
                                              {"IndexOf", &Native<ListIndexOf>}});
    env.mapMetatable = MakeViewMetatable(L, {{"Add", &Native<MapAdd>},
                                             {"Remove", &Native<MapRemove>},
                                             {"Clear", &Native<MapClear>},
                                             {"ContainsKey", &Native<MapContainsKey>},
                                             {"TryGetValue", &Native<MapTryGetValue>},
                                             {"Get", &Native<MapGet>}});
    lua_pushglobaltable(L);
    lua_newtable(L);
    SetFunction(L, "__index", &Native<FindGlobal>);
    SetFunction(L, "__newindex", &Native<AddGlobal>);
    lua_newtable(L);
    lua_setfield(L, -2, "__metatable");
    lua_setmetatable(L, -2);
    lua_pop(L, 1);
}

int SetMetatableOfGlobals(lua_State* L) {
    lua_settop(L, 2);
    lua_getmetatable(L, 1);
    if (lua_isnil(L, 2))
        lua_newtable(L);
    else
        lua_pushvalue(L, 2);
    lua_setfield(L, -2, "__metatable");
    lua_settop(L, 1);
    return 1;
}

}  // namespace lua

bool IsNullInScripts(const Value& value) {
    auto* object = value.If<engine::ObjectValue>();
    return value.IsNone() || (object && !object->ref.Alive());
}
