// Converts native objects, records, lists and plain values to userdata and back.
#include "lua/lua_boxes.h"

using engine::ClassData;
using engine::Color;
using engine::Quat;
using engine::Value;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

namespace lua {

Environment::Environment() = default;
Environment::~Environment() = default;

namespace {

// True when both views show the same list of the same owner. The address alone isn't enough, because it may have
// been reused.
bool SameList(const engine::View& a, const engine::View& b) {
    return a.data == b.data && a.list == b.list && a.map == b.map && a.keep == b.keep && a.owner == b.owner;
}

// The class for objects when neither their own class nor a base class is described. Scripts can only store and
// pass on such objects.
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

// Pushes the userdata that already exists for this object, and returns false if there is none. Compares the stored
// reference, because the address may have been reused.
template <class Boxed, class T>
bool PushKnown(lua_State* L, const void* address, Kind kind, const T& value, const ClassData& data) {
    PushSlot(L, Of(L).objects);
    if (lua_rawgetp(L, -1, address) == LUA_TUSERDATA) {
        Box* box = BoxAt(L, -1);
        if (box->kind == kind && static_cast<Boxed*>(box)->value.ref == value.ref) {
            // Scripts got the object as one of its base classes before. Now its more specific class is known.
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
    // The key is the list's address plus 1, because an object and the list in it can have the same address.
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

static Value OwnerAt(lua_State* L, int index) { return BoxAt(L, index) ? FromUserdata(L, index) : Value(); }
int PushOwned(lua_State* L, Value& result) {
    if (result.If<std::shared_ptr<engine::View>>()) KeepOwner(result, OwnerAt(L, 1));
    return PushResults(L, result);
}

void PrepareObjects(lua_State* L) {
    Environment& env = Of(L);
    lua_newtable(L);
    lua_newtable(L);
    lua_pushliteral(L, "v");
    lua_setfield(L, -2, "__mode");
    lua_setmetatable(L, -2);
    env.objects = TakeSlot(L);
    PrepareLists(L);
    PrepareGlobals(L);
}

}  // namespace lua

bool IsNullInScripts(const Value& value) {
    auto* object = value.If<engine::ObjectValue>();
    return value.IsNone() || (object && !object->ref.Alive());
}
