// Lets scripts call the methods of native objects, and read and write their fields and properties.
#include "engine/services/log.h"
#include "engine/services/text.h"
#include "lua/lua_boxes.h"

using engine::ClassData;
using engine::Color;
using engine::Quat;
using engine::Row;
using engine::Value;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

namespace lua {
namespace {

std::string NameOfMember(const Member& member) {
    return engine::Format("{0}.{1}", member.owner->name, member.rows.front()->name);
}

// Returns the address of the object on which the script called the member, cast to the class that declares `row`.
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

int CallMember(lua_State* L) {
    const Member& member = *static_cast<const Member*>(lua_touserdata(L, lua_upvalueindex(1)));
    void* self = SelfAt(L, member, *member.rows.front());
    Arguments args(L, 2);
    const Row& row = engine::PickOverload(member.rows, args.data(), args.size(), member.owner);
    if (row.owner != member.rows.front()->owner) self = SelfAt(L, member, row);
    Value result = engine::CallRow(self, row, args.data(), args.size());
    return PushOwned(L, result);
}

int CallStaticMember(lua_State* L) {
    const Member& member = *static_cast<const Member*>(lua_touserdata(L, lua_upvalueindex(1)));
    Arguments args(L, 1);
    const Row& row = engine::PickOverload(member.rows, args.data(), args.size(), member.owner);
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

void TellUnknownMember(lua_State* L) {
    const Box* box = BoxAt(L, 1);
    if (!Of(L).tellsUnknownMembers || !box || !box->type || lua_type(L, 2) != LUA_TSTRING) return;
    const std::string fault = engine::Format("{0} has no member {1}", box->type->name, lua_tostring(L, 2));
    if (Of(L).faults.insert(fault).second) engine::LogWarning(PlaceInScript(L) + fault);
}

// Reads a member. The table at the first upvalue holds methods as functions, and fields and properties as light
// userdata. Unknown names give nil, because scripts test whether a class has a member.
int ReadMember(lua_State* L) {
    if (Box* box = BoxAt(L, 1)) CheckAlive(*box);
    lua_pushvalue(L, 2);
    const int kind = lua_rawget(L, lua_upvalueindex(1));
    if (kind == LUA_TNIL) TellUnknownMember(L);
    if (kind != LUA_TLIGHTUSERDATA) return 1;
    const Member& member = *static_cast<const Member*>(lua_touserdata(L, -1));
    const Row& row = *member.rows.front();
    Value result = engine::GetField(SelfAt(L, member, row), row);
    return PushOwned(L, result);
}

int WriteMember(lua_State* L) {
    Box* box = BoxAt(L, 1);
    if (!box) throw engine::TypeError("the value isn't a native object");
    CheckAlive(*box);
    lua_pushvalue(L, 2);
    if (lua_rawget(L, lua_upvalueindex(1)) != LUA_TLIGHTUSERDATA) ThrowNoMember(*box, L, 2);
    const Member& member = *static_cast<const Member*>(lua_touserdata(L, -1));
    Write(SelfAt(L, member, *member.rows.front()), member, ToValue(L, 3));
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

}  // namespace

void Write(void* self, const Member& member, const Value& value) {
    const Row& row = *member.rows.front();
    if (row.kind == engine::RowKind::Field && !(row.access & engine::kWrite))
        throw engine::TypeError(NameOfMember(member) + ": can't be written");
    engine::SetField(self, row, value, member.owner);
}

static bool Readable(const Row& row) { return row.access & engine::kScript; }

// Adds all members called `name` to the table on top of the stack, unless it has that name already.
static void AddMember(lua_State* L, const ClassData& data, const std::string& name, bool isStatic) {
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

static int MakeMetatable(lua_State* L, const ClassData& data) {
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

int MetatableOf(lua_State* L, const ClassData& data) {
    int& slot = Of(L).classes[&data].metatable;
    if (!slot) {
        luaL_checkstack(L, 24, nullptr);
        slot = MakeMetatable(L, data);
    }
    return slot;
}

}  // namespace lua
