// Implements native lists and maps for the scripts.
#include <list>

#include "engine/services/text.h"
#include "lua/lua_boxes.h"

using engine::Value;

namespace lua {
namespace {

// Each method passes its `self` argument, at stack index 1, through this check. The returned
// reference points into the box, so that userdata must stay on the stack while the reference is in
// use. The validity test covers only this moment: after code that can run a script, call it again.
engine::View& ViewAt(lua_State* L) {
    Box* box = BoxAt(L, 1);
    if (!box || box->kind != Kind::View)
        throw engine::TypeError("called on something other than a list or map; use ':' to call a method");
    engine::View& view = *static_cast<ViewBox*>(box)->view;
    if (!view.Valid()) throw engine::DestroyedObject("the object of this list is destroyed");
    return view;
}
// Needed although lists and maps have separate method tables: a script can write `list.Add(map,
// 1)`, which passes `ViewAt` because a map is a view, too.
engine::View& ListAt(lua_State* L) {
    engine::View& view = ViewAt(L);
    if (!view.list) throw engine::TypeError("this method needs a list");
    return view;
}
engine::View& MapAt(lua_State* L) {
    engine::View& view = ViewAt(L);
    if (!view.map) throw engine::TypeError("this method needs a map");
    return view;
}
// A null `insert` marks a list of fixed size. Removing and clearing ask for the same right as
// inserting, while `Sort` and assignment only replace items and so do without it.
engine::View& GrowingListAt(lua_State* L) {
    engine::View& view = ListAt(L);
    if (!view.list->insert) throw engine::TypeError(engine::Format("{0} has a fixed size", view.list->name()));
    return view;
}

// `limit` is the first index that is refused. The negative case is tested before the cast, which
// would turn -1 into a huge unsigned number. `Native` turns the exception into a Lua error.
std::size_t CheckIndex(const engine::View& list, const Value& index, std::size_t limit) {
    auto number = index.As<std::int64_t>();
    if (number < 0 || std::size_t(number) >= limit)
        throw std::out_of_range(engine::Format(
            "index {0} is outside the {1} (count {2}). Native lists begin at 0, and pairs works with them", number,
            list.list->name(), list.list->count(list.data)));
    return std::size_t(number);
}

// Relies on a view having either `list` or `map` set: when `list` is null, `map` is used without a
// test.
std::size_t CountOf(const engine::View& view) {
    return view.list ? view.list->count(view.data) : view.map->count(view.data);
}

// Finds the value at the stack index `index` in a list. Compares like `==` in a script.
std::optional<std::size_t> Position(lua_State* L, const engine::View& view, int index) {
    // The count is read again on each pass because the comparison can run a script's `__eq`, which
    // may shorten the list. `index` must be an absolute stack index, since the pushed item moves
    // the top.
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
    // The limit is one higher than for reading: with 3 items, indices 0 to 3 are accepted, and 3
    // appends.
    view.list->insert(view.data, CheckIndex(view, ToValue(L, 2), CountOf(view) + 1), ToValue(L, 3));
    return 0;
}
int ListRemove(lua_State* L) {
    engine::View& view = GrowingListAt(L);
    auto position = Position(L, view, 2);
    // Calling `ViewAt` again also throws when `__eq` has destroyed the list's owner, before its
    // data is touched.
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
    // -1 stands for "not found", because 0 is the index of the first item.
    lua_pushinteger(L, position ? lua_Integer(*position) : -1);
    return 1;
}
// `list:Sort(compare)`: a negative number from `compare(a, b)` puts `a` first. Equal items keep their order.
int ListSort(lua_State* L) {
    const engine::View& view = ListAt(L);
    if (!lua_isfunction(L, 2)) throw engine::TypeError("Sort needs a function that compares two items");
    std::list<Value> items;  // a linked list can be sorted safely even if the comparison contradicts itself
    // Sorting works on copies, and nothing is written back until it has finished. When the
    // comparison raises an error, the list therefore keeps its order, and the exception frees the
    // copies on its way out.
    for (std::size_t i = 0; i < CountOf(view); ++i) items.push_back(view.list->get(view.data, i));
    items.sort([L](const Value& a, const Value& b) {
        lua_pushvalue(L, 2);
        PushValue(L, a);
        PushValue(L, b);
        lua_call(L, 2, 1);
        // A comparison such as `a < b` returns a boolean and is refused here. With `a - b`, the
        // items 1 and 3 give -2, so 1 comes first; 0 puts neither first.
        if (lua_type(L, -1) != LUA_TNUMBER) throw engine::TypeError("the comparison of Sort must return a number");
        const bool isFirst = lua_tonumber(L, -1) < 0;
        // Without this pop, the stack would grow by one value with each comparison.
        lua_pop(L, 1);
        return isFirst;
    });
    const engine::View& sorted = ListAt(L);  // the comparison may have destroyed the owner
    std::size_t place = 0;
    for (const Value& item : items) sorted.list->set(sorted.data, place++, item);
    return 0;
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
// Also the way to read a key that has the name of a method or is "Count" or "Length", because
// `map[key]` finds those names first.
int MapGet(lua_State* L) {
    Value found;
    Lookup(MapAt(L), ToValue(L, 2), found);
    PushValue(L, found);
    return 1;
}
// Returns two values, whether the key exists and then its value, so a script can tell a missing
// key from an empty value.
int MapTryGetValue(lua_State* L) {
    Value found;
    lua_pushboolean(L, Lookup(MapAt(L), ToValue(L, 2), found));
    PushValue(L, found);
    return 2;
}

// Handles `view[key]`. The first upvalue holds the methods, which take precedence, followed by the
// two count names. Any other key is looked up in the map or used as a list index.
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
        // The failed lookup has left nil on the stack, which becomes the result. So an unknown
        // name on a list reads as nil instead of failing as a bad index.
        if (view.list) return 1;
    }
    if (view.map) return MapGet(L);
    PushValue(L, view.list->get(view.data, CheckIndex(view, ToValue(L, 2), CountOf(view))));
    return 1;
}
int WriteView(lua_State* L) {
    engine::View& view = ViewAt(L);
    if (view.map) {
        // Assigning nil removes the key, as in a Lua table.
        if (lua_isnil(L, 3))
            view.map->remove(view.data, ToValue(L, 2));
        else
            view.map->set(view.data, ToValue(L, 2), ToValue(L, 3));
    } else {
        // Assignment can't extend a list: with 3 items, index 3 is refused, and `Add` is needed.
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

// One step of `for index, item in pairs(list)`. Indices start at 0, and the list may shrink during the loop.
int NextOfList(lua_State* L) {
    engine::View& view = ListAt(L);
    // Lua passes nil at first and then the previous index. With 2 items the steps give 0 and 1;
    // then 2 reaches the count, and returning no values ends the loop.
    lua_Integer next = lua_isnil(L, 2) ? 0 : lua_tointeger(L, 2) + 1;
    if (next < 0 || std::size_t(next) >= CountOf(view)) return 0;
    lua_pushinteger(L, next);
    PushValue(L, view.list->get(view.data, std::size_t(next)));
    return 2;
}
// One step of `pairs(map)`. The first upvalue is a table with the keys at the start of the loop, the second one
// the position in it. Keys that were removed meanwhile are skipped.
int NextOfMap(lua_State* L) {
    engine::View& view = MapAt(L);
    for (;;) {
        // The position advances before the lookup, so a removed key isn't tried again. Lua's
        // control variable at index 2 isn't used.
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
// Returns the three values that a generic `for` expects: the step function, the view and the
// initial nil. Map keys are copied first, so keys added during the loop aren't visited.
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
        // The keys are stored from 1 on, and `NextOfMap` adds 1 before it reads, so the position
        // starts at 0.
        lua_pushinteger(L, 0);
        lua_pushcclosure(L, &Native<NextOfMap>, 2);
    }
    lua_pushvalue(L, 1);
    lua_pushnil(L);
    return 3;
}

// Lists and maps share these metamethods, which look at the view to tell them apart. Only the
// methods table differs, and it reaches `ReadView` as an upvalue.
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
    // Removes the methods table, which lives on as the upvalue of `__index`. The stack is then as
    // it was before the call.
    lua_pop(L, 1);
    return slot;
}

}  // namespace

void PrepareLists(lua_State* L) {
    Environment& env = Of(L);
    env.listMetatable = MakeViewMetatable(L, {{"Add", &Native<ListAdd>},
                                              {"Insert", &Native<ListInsert>},
                                              {"Remove", &Native<ListRemove>},
                                              {"RemoveAt", &Native<ListRemoveAt>},
                                              {"Clear", &Native<ListClear>},
                                              {"Contains", &Native<ListContains>},
                                              {"IndexOf", &Native<ListIndexOf>},
                                              {"Sort", &Native<ListSort>}});
    env.mapMetatable = MakeViewMetatable(L, {{"Add", &Native<MapAdd>},
                                             {"Remove", &Native<MapRemove>},
                                             {"Clear", &Native<MapClear>},
                                             {"ContainsKey", &Native<MapContainsKey>},
                                             {"TryGetValue", &Native<MapTryGetValue>},
                                             {"Get", &Native<MapGet>}});
}

}  // namespace lua
