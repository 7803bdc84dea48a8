#include <algorithm>
#include <thread>

#include "engine/objects/class.h"
#include "engine/objects/ordered_map.h"
#include "engine/services/date_time.h"
#include "kit/world.h"
#include "lua/lua_env.h"

using engine::Value;

namespace {

// ---- sample classes, described as the game's classes are

struct Item : engine::Shared {
    int id = 0;
    std::int64_t guid = 0;
    std::string label;
    std::vector<int> numbers;
    std::map<int, std::string> names;
    std::map<std::string, int> prices;
    engine::OrderedMap<int, std::string> arrivals;
    engine::DateTime since = engine::DateTime::FromUnix(0);
};
struct Bag : engine::Component {
    int count = 5;
    std::int64_t big = 0;
    engine::Ref<engine::SceneObject> friendObject;
    std::shared_ptr<Item> item = std::make_shared<Item>();
    std::vector<std::shared_ptr<Item>> items;
    engine::DelegateList<int> changed;
    static inline int total = 1;
    static inline std::vector<int> shared{1, 2};

    int Add(int a, int b) { return a + b; }
    std::string Name(int) { return "int"; }
    std::string Name2(const std::string&) { return "text"; }
    std::string Name3(int, int) { return "two"; }
    std::string Name4(double) { return "number"; }
    std::tuple<bool, std::int64_t> Parse(const std::string& text) { return {text == "x", 1LL << 53 | 1}; }
    void Listen(engine::Delegate<void(int)> d) { changed.AddOnce(d); }
    void Unlisten(engine::Delegate<void(int)> d) { changed.Remove(d); }
    int Throw() { throw std::runtime_error("it broke"); }
    int Sum(const std::vector<int>& list) {
        int sum = 0;
        for (int i : list) sum += i;
        return sum;
    }
    engine::Component* Self() { return this; }
    std::vector<std::shared_ptr<Item>>& Items() { return items; }
    void DestroySelf() { engine::DestroyNow(object()); }
    LuaTable Echo(const LuaTable& table) { return table; }
    engine::Vec3 Twice(engine::Vec3 v) { return v * 2.0f; }
    static int Half(int v) { return v / 2; }
    static bool IsNull(const Value& v) { return IsNullInScripts(v); }
    std::function<int(int)> Adder() {
        return [](int v) { return v + 100; };
    }
};
struct SpecialBag : Bag {
    int extra = 7;
};
enum class Colour { Red = 3, Blue = 9 };

struct LuaEnvTest : World {
    static void SetUpTestSuite() {
        static bool done = false;
        if (std::exchange(done, true)) return;
        engine::Registry& r = engine::Classes();
        r.Begin<Item>("TestItem")
            .Constructor<>()
            .Field("id", &Item::id)
            .Field("guid", &Item::guid)
            .Field("label", &Item::label)
            .Field("numbers", &Item::numbers)
            .Field("names", &Item::names)
            .Field("prices", &Item::prices)
            .Field("arrivals", &Item::arrivals)
            .Field("since", &Item::since);
        r.Begin<Bag>("TestBag")
            .Base<engine::Component>()
            .Field("count", &Bag::count)
            .Field("big", &Bag::big)
            .Field("locked", &Bag::count, engine::kRead)
            .Field("friendObject", &Bag::friendObject)
            .Field("item", &Bag::item)
            .StaticField("total", &Bag::total)
            .StaticField("shared", &Bag::shared)
            .Method("Plus", &Bag::Add)
            .Method("Name", &Bag::Name)
            .Method("Name", &Bag::Name2)
            .Method("Name", &Bag::Name3)
            .Method("Name", &Bag::Name4)
            .Method("Parse", &Bag::Parse)
            .Method("Listen", &Bag::Listen)
            .Method("Unlisten", &Bag::Unlisten)
            .Method("Throw", &Bag::Throw)
            .Method("Sum", &Bag::Sum)
            .Method("Self", &Bag::Self)
            .Method("Items", &Bag::Items)
            .Method("DestroySelf", &Bag::DestroySelf)
            .Method("Echo", &Bag::Echo)
            .Method("Twice", &Bag::Twice)
            .Method("Adder", &Bag::Adder)
            .Static("Half", &Bag::Half)
            .Static("IsNull", &Bag::IsNull)
            .Constant("Limit", 99);
        r.Begin<SpecialBag>("TestSpecialBag").Base<Bag>().Field("extra", &SpecialBag::extra);
        r.Enum<Colour>("TestBag.Colour", {{"Red", Colour::Red}, {"Blue", Colour::Blue}});
    }
    void SetUp() override {
        World::SetUp();
        env = std::make_unique<LuaEnv>();
        bag = engine::NewObject("bag")->Add<Bag>();
        env->Globals().Set("bag", bag.Get());
    }
    void TearDown() override {
        env.reset();
        World::TearDown();
    }
    std::vector<Value> Run(const std::string& text) { return env->Run(text, "=test"); }
    template <class T>
    T Eval(const std::string& expression) {
        return Run("return " + expression).at(0).As<T>();
    }
    std::string ErrorOf(const std::string& text) {
        try {
            Run(text);
        } catch (const ScriptError& error) {
            return error.what();
        }
        return "no error";
    }
    std::unique_ptr<LuaEnv> env;
    engine::Ref<Bag> bag;
};

TEST_F(LuaEnvTest, ScriptsCanUseNativeClasses) {
    const std::pair<const char*, const char*> kCases[] = {
        {"bag:Plus(2, 3)", "5"},
        {"bag.count", "5"},
        {"(function() bag.count = 8; return bag.count end)()", "8"},
        {"bag:Plus(2.9, 3)", "5"},  // rounded toward zero
        {"bag:Name(1)", "int"},
        {"bag:Name(1.5)", "number"},
        {"bag:Name(5000000000)", "number"},  // too large for int
        {"bag:Name('a')", "text"},
        {"bag:Name(1, 2)", "two"},
        {"select(2, bag:Parse('x'))", "9007199254740993"},
        {"(function() bag.big = 9223372036854775807; return bag.big end)()", "9223372036854775807"},
        {"(function() bag.big = math.mininteger; return bag.big end)()", "-9223372036854775808"},
        {"TestBag.Half(10)", "5"},
        {"TestBag.total + 1", "2"},
        {"(function() TestBag.total = 5; local t = TestBag.total; TestBag.total = 1; return t end)()", "5"},
        {"TestBag.Limit", "99"},
        {"TestBag.Colour.Blue", "9"},
        {"#TestBag.shared", "2"},
        {"TestBag.shared", "list of integer (count 2)"},
        {"tostring(TestBag.missing)", "nil"},
        {"tostring(TestBag[bag] or TestBag[true])", "nil"},
        {"tostring(bag.missing)", "nil"},
        {"tostring(NoSuchClass or _G[5])", "nil"},
        {"bag:Self() == bag", "true"},
        {"({[bag] = 'key'})[bag:Self()]", "key"},
        {"bag.item == bag.item", "true"},
        {"({[bag.item.numbers] = 'key'})[bag.item.numbers]", "key"},
        {"bag:Sum({1, 2, 3})", "6"},
        {"bag:Sum(TestBag.shared)", "3"},
        {"bag:Adder()(1)", "101"},
        {"(function() local t = {}; return bag:Echo(t) == t end)()", "true"},
        {"(function() local half = TestBag.Half; TestBag.Half = function(v) return half(v) + 1 end;"
         " local result = TestBag.Half(8); TestBag.Half = half; return result end)()",
         "5"},
        {"bag.object.name", "bag"},
        {"bag.object:Get(TestBag) == bag", "true"},
        {"tostring(bag:Twice(Vector3(1, 2, 3)))", "(2, 4, 6)"},
        {"tostring(Vector3(1, 2, 3) + Vector3.one * 2 - 1 * Vector3.up)", "(3, 3, 5)"},
        {"Vector3(0, 3, 4).magnitude == 5 and Vector3.zero == Vector3()", "true"},
        {"tostring(Ray(Vector3.one, Vector3(0, 0, 9)):At(2))", "(1, 1, 3)"},
        {"(function() local b = Bounds(Vector3.zero, Vector3.one * 2); b:Encapsulate(Vector3(3, 0, 0));"
         " return tostring(b.max) .. tostring(b:Contains(Vector3(2, 1, 1))) .. tostring(b:Contains(Vector3(0, 2, "
         "0))) end)()",
         "(3, 1, 1)truefalse"},
        {"(function() local c = Curve(); c:Add(0, 1); c:Add(2, 3, 4, 5);"
         " local _, value, _, out = c:Key(1); return c.count + value + out end)()",
         "10.0"},
        {"tostring(Quaternion.Euler(0, 90, 0) * Vector3.forward == nil)", "false"},
        {"(function() bag.node.rotation = Quaternion.Euler(0, 90, 0);"
         " return math.floor(bag.node.eulerAngles.y + 0.5) end)()",
         "90"},
        {"tostring(-Vector2(1, 2) / 2)", "(-0.5, -1)"},
        {"tostring(Vector4(1, 2, 3, 4) * 2 - Vector4(0, 0, 0, 1))", "(2, 4, 6, 7)"},
        {"(function() local p, c = Vector3.zero, Color.white; p.x, c.r = 5, 0;"
         " return Vector3.zero.x + Color.white.r end)()",
         "1.0"},
        {"Color(1, 0, 0, 1) == Color(1, 0, 0, 1)", "true"},
        {"Color(1, 0, 0.5, 1)", "(1, 0, 0.5, 1)"},
        {"(function() local image = bag.object:Add(RawImage); image.uvRect = Vector4(0, 0.5, 1, 0.5);"
         " return image.uvRect end)()",
         "(0, 0.5, 1, 0.5)"},
        {"(function() bag.item.label = 5; return bag.item.label end)()", "5"},
        {"(function() bag.object:SetActive(nil); return bag.object.activeSelf end)()", "false"},
    };
    for (auto& [expression, expected] : kCases)
        EXPECT_EQ(Eval<std::string>("tostring(" + std::string(expression) + ")"), expected) << expression;
}

TEST_F(LuaEnvTest, ErrorsDescribeTheirCause) {
    const std::pair<const char*, const char*> kCases[] = {
        {"bag:Plus('a', 1)", "test:1: TestBag.Plus: argument 1: integer expected, got text"},
        {"bag:Plus(1, nil)", "test:1: TestBag.Plus: argument 2: integer expected, got nil"},
        {"bag:Plus(1)", "test:1: TestBag.Plus: 2 arguments expected, got 1"},
        {"bag:Plus(5000000000, 1)", "test:1: TestBag.Plus: argument 1: 5000000000 is out of range"},
        {"bag.count = 1e300", "test:1: TestBag.count: 1e+300 is out of range"},
        {"bag:Name({})", "test:1: TestBag.Name: no overload takes (table)"},
        {"bag.Plus(1, 2)", "test:1: TestBag.Plus: called on number; use ':' to call a method"},
        {"bag.Plus(bag.item, 1, 2)", "test:1: TestBag.Plus: called on userdata; use ':' to call a method"},
        {"bag.count = 'x'", "test:1: TestBag.count: integer expected, got text"},
        {"bag.locked = 1", "test:1: TestBag.locked: can't be written"},
        {"bag.object:Add(TestSpecialBag):Plus(1)", "test:1: TestSpecialBag.Plus: 2 arguments expected, got 1"},
        {"bag.object:Add(TestSpecialBag).count = 'x'", "test:1: TestSpecialBag.count: integer expected, got text"},
        {"bag.nothing = 1", "test:1: TestBag has no field nothing that scripts can write"},
        {"bag:Throw()", "test:1: it broke"},
        {"bag.object:Get(TestBog)", "test:1: Get: the class is nil. Is its name misspelt?"},
        {"bag:Get(TestBog)", "test:1: Get: the class is nil. Is its name misspelt?"},
        {"bag.object:Add(TestBog)", "test:1: Add: the class is nil. Is its name misspelt?"},
        {"bag:Plus(1, coroutine.create(print))", "test:1: a thread can't be passed to native code"},
        {"TestBag()", "test:1: TestBag can't be created"},
        {"local x = bag.item.numbers[0]", "test:1: index 0 is outside the list of integer (count 0)"},
        {"for i, x in ipairs(bag.item.numbers) do end",
         "test:1: index 1 is outside the list of integer (count 0). Native lists begin at 0"},
        {"bag.item.numbers.Add(1)",
         "test:1: called on something other than a list or map; use ':' to call a method"},
        {"bag.item.numbers:Add('x')", "test:1: integer expected, got text"},
        {"bag.item = bag", "test:1: TestBag.item: "},
        {"local x = Vector3.one + 1", "test:1: Vector3 expected, got integer"},
        {"error({})", "test:1: an error that is a table"},
        {"x = = 1", "test:1: unexpected symbol near '='"},
    };
    for (auto& [text, expected] : kCases)
        EXPECT_EQ(ErrorOf(text).substr(0, std::strlen(expected)), expected) << text;
    EXPECT_TRUE(Run("return select(2, pcall(bag.Throw, bag))").at(0).As<std::string>().ends_with("it broke"));
}

TEST_F(LuaEnvTest, ScriptsCantUseFilesOrBytecode) {
    for (const char* name : {"io", "dofile", "loadfile", "os.execute", "os.remove", "os.getenv", "os.exit",
                             "package.loadlib", "package.cpath", "package.searchpath", "debug.getregistry",
                             "debug.getmetatable", "require('debug').sethook", "package.loaded.os.rename"})
        EXPECT_TRUE(Run("return " + std::string(name)).at(0).IsNone()) << name;
    EXPECT_EQ(Eval<int>("#package.searchers"), 2);
    EXPECT_TRUE(Run("return load(string.dump(function() end))").at(0).IsNone());
    EXPECT_TRUE(Run("return load(string.dump(function() end), 'x', 'b')").at(0).IsNone());
    EXPECT_EQ(Eval<int>("load('return x', 'x', 't', {x = 4})()"), 4);
    EXPECT_EQ(Eval<int>("load('return 5')()"), 5);
    std::string bytecode = Eval<std::string>("string.dump(function() end)");
    EXPECT_THROW(env->Run(bytecode, "b"), ScriptError);
    env->AddLoader(
        [&](const std::string& module) { return module == "binary" ? std::optional(bytecode) : std::nullopt; });
    EXPECT_NE(ErrorOf("require 'binary'").find("binary chunk"), std::string::npos);
    EXPECT_NE(ErrorOf("require 'absent'").find("no script 'absent'"), std::string::npos);
    EXPECT_EQ(ErrorOf("getmetatable(bag).__gc(bag)"), "test:1: attempt to index a boolean value");
}

TEST_F(LuaEnvTest, UsingADestroyedObjectIsAnError) {
    Run("held = bag; object = bag.object; item = bag.item; list = bag:Items(); plus = bag.Plus");
    bag->friendObject = engine::NewObject("friend");
    Run("friend = bag.friendObject");
    engine::DestroyNow(bag->friendObject.Get());
    EXPECT_TRUE(Eval<bool>("bag.friendObject == nil and TestBag.IsNull(friend) and not TestBag.IsNull(bag)"));
    engine::DestroyNow(bag->object());
    EXPECT_TRUE(Eval<bool>("TestBag.IsNull(held) and TestBag.IsNull(nil) and not TestBag.IsNull(item)"));
    EXPECT_EQ(Eval<std::string>("tostring(held)"), "TestBag (destroyed)");
    EXPECT_EQ(ErrorOf("return held.count"), "test:1: TestBag: the object is destroyed");
    EXPECT_EQ(ErrorOf("held.count = 1"), "test:1: TestBag: the object is destroyed");
    EXPECT_EQ(ErrorOf("plus(held, 1, 2)"), "test:1: TestBag.Plus: the object is destroyed");
    EXPECT_EQ(ErrorOf("return list[0]"), "test:1: the object of this list is destroyed");
    EXPECT_EQ(ErrorOf("list:Add(item)"), "test:1: the object of this list is destroyed");
    Step();  // the object's memory is freed now
    EXPECT_EQ(ErrorOf("return object.name"), "test:1: SceneObject: the object is destroyed");
    for (int i = 0; i < 20; ++i) env->Globals().Set("bag", engine::NewObject("new")->Add<Bag>());
    EXPECT_TRUE(Eval<bool>("bag ~= held and TestBag.IsNull(held) and bag.count == 5"));
}

TEST_F(LuaEnvTest, AnObjectMayDestroyItselfInItsOwnCall) {
    EXPECT_EQ(ErrorOf("bag:DestroySelf() return bag.count"), "test:1: TestBag: the object is destroyed");
}

TEST_F(LuaEnvTest, RecordsAreSharedAndOutliveTheirOwner) {
    std::weak_ptr<Item> weak = bag->item;
    Run("item = bag.item; item.id = 4; item.numbers:Add(6); numbers = item.numbers; bag:Items():Add(item)");
    EXPECT_EQ(bag->item->id, 4);
    EXPECT_EQ(bag->items.at(0), bag->item);
    engine::DestroyNow(bag->object());
    Step();
    EXPECT_EQ(Eval<int>("item.id + numbers[0]"), 10);
    Run("item, bag = nil, nil; collectgarbage(); collectgarbage()");
    EXPECT_EQ(Eval<int>("numbers[0]"), 6);  // the list keeps its record alive
    Run("numbers = nil; collectgarbage(); collectgarbage()");
    EXPECT_TRUE(weak.expired());
    auto captured = std::make_shared<int>(1);
    env->Globals().Set("callback", std::function<void()>([captured] {}));
    Run("callback(); callback = nil; collectgarbage(); collectgarbage()");
    EXPECT_EQ(captured.use_count(), 1) << "a native callback ends when scripts drop it";
    Run("made = TestItem(); made.label = 'new'");
    EXPECT_EQ(env->Globals().Get<std::shared_ptr<Item>>("made")->label, "new");
}

TEST_F(LuaEnvTest, ListsAndMapsAreLive) {
    Run(R"(
        local n, m = bag.item.numbers, bag.item.names
        n:Add(10) n:Add(30) n:Insert(1, 20) n[0] = 11
        assert(n.Count == 3 and #n == 3 and n[1] == 20 and n:Contains(30) and not n:Contains(7) and n:IndexOf(7) == -1)
        assert(n:Remove(20) and not n:Remove(20))
        local sum = 0
        for i, v in pairs(n) do sum = sum + i * 100 + v end
        assert(sum == 141, sum)
        n:Add(20) n:Add(10)
        n:Sort(function(a, b) return a - b end)
        assert(n[0] == 10 and n[1] == 11 and n[2] == 20 and n[3] == 30)
        n:Sort(function() return -1 end)  -- contradicts itself
        n:Clear() n:Add(11) n:Add(30)
        n:RemoveAt(0)
        m[5] = 'five' m:Add(6, 'six') m[7] = 'x' m[7] = nil
        assert(m.Count == 2 and m[5] == 'five' and m[9] == nil and m:ContainsKey(6) and not m:ContainsKey(9))
        local found, value = m:TryGetValue(6)
        assert(found and value == 'six')
        local keys = ''
        for k, v in pairs(m) do keys = keys .. k .. v; m:Remove(6) end
        assert(keys == '5five', keys)
        assert(n == bag.item.numbers)
        bag.item.prices.sword = 8
        assert(bag.item.prices.sword == 8 and bag.item.prices.bow == nil)
        bag.item.prices:Clear()
        assert(bag.item.prices.Count == 0 and n.Size == nil)
    )");
    EXPECT_EQ(bag->item->numbers, std::vector{30});
    Run(R"(
        local m = bag.item.arrivals
        m[9] = 'nine' m:Add(2, 'two') m[5] = 'five' m[9] = 'NINE' m:Remove(2) m[1] = 'one'
        local all = ''
        for k, v in pairs(m) do all = all .. k .. v end
        assert(all == '9NINE5five1one' and m.Count == 3 and m:ContainsKey(5), all)
    )");
    Run("bag.item.numbers = {4, 5}");
    EXPECT_EQ(bag->item->numbers, (std::vector{4, 5}));
    EXPECT_EQ(ErrorOf("bag.item.numbers:Insert(3, 1)").substr(0, 15), "test:1: index 3");
    EXPECT_EQ(ErrorOf("bag.item.numbers:Sort(function(a, b) return a < b end)"),
              "test:1: the comparison of Sort must return a number");
    EXPECT_NE(ErrorOf("bag.item.names['a'] = 1"), "no error");
}

TEST_F(LuaEnvTest, DatesCanBeReadAndAssigned) {
    bag->item->since = {.year = 2023, .month = 11, .day = 15, .hour = 6, .minute = 13, .second = 20, .weekday = 3};
    Run(R"(
        local t = bag.item.since
        assert(t.year == 2023 and t.month == 11 and t.day == 15 and t.weekday == 3)
        assert(t.hour == 6 and t.minute == 13 and t.second == 20)
        bag.item.since = t
    )");
    EXPECT_EQ(bag->item->since.day, 15);
    EXPECT_NE(ErrorOf("bag.item.since.day = 1"), "no error");
    EXPECT_NE(ErrorOf("bag.item.since = nil"), "no error");
}

TEST_F(LuaEnvTest, AScriptFunctionIsAlwaysTheSameCallback) {
    Run("heard = 0; function f(n) heard = heard + n end; bag:Listen(f) bag:Listen(f)");
    EXPECT_EQ(bag->changed.Count(), 1u);
    bag->changed(5);
    EXPECT_EQ(Eval<int>("heard"), 5);
    Run("bag:Unlisten(function(n) end)");
    EXPECT_EQ(bag->changed.Count(), 1u);
    Run("bag:Unlisten(f)");
    EXPECT_EQ(bag->changed.Count(), 0u);
    // A native callback that scripts return is the same callback.
    EXPECT_TRUE(Eval<bool>("(function() local a = bag:Adder(); store = a; return store == a end)()"));
    auto back = env->Globals().Get<std::function<int(int)>>("store");
    EXPECT_EQ(back(1), 101);
    env->Globals().Set("call", std::function([](std::function<int(int)> f, int n) { return f(n); }));
    EXPECT_EQ(Eval<int>("call(store, 5)"), 105);
    EXPECT_EQ(Eval<int>("call(function(n) return n * 2, 7 end, 5)"), 10);
    env->Globals().Set("run", std::function([](LuaFunction f) { return f.Call<int>(5); }));
    EXPECT_EQ(Eval<int>("run(store)"), 105);
}

TEST_F(LuaEnvTest, TableFieldsAreConvertedToTheRequestedType) {
    Run("t = {i = 7, f = 2.5, s = 'text', b = true, list = {1, 2}, rows = {[3] = {x = 1}}, n = '12', sub = {v = "
        "3}}"
        "setmetatable(t, {__index = {inherited = 9}})");
    LuaTable t = env->Globals().Get<LuaTable>("t");
    EXPECT_EQ(t.Get<int>("i"), 7);
    EXPECT_EQ(t.Get<int>("f"), 2);
    EXPECT_EQ(t.Get<int>("n"), 12);
    EXPECT_EQ(t.Get<int>("inherited"), 9);
    EXPECT_FLOAT_EQ(t.Get<float>("f"), 2.5f);
    EXPECT_EQ(t.Get<std::string>("s"), "text");
    EXPECT_TRUE(t.Get<bool>("b"));
    EXPECT_EQ(t.Get<std::vector<int>>("list"), (std::vector{1, 2}));
    EXPECT_EQ((t.Get<std::map<int, LuaTable>>("rows").at(3).Get<int>("x")), 1);
    EXPECT_EQ(t.GetPath<int>("sub.v"), 3);
    EXPECT_EQ(t.GetPath<int>("sub.missing.v"), 0);
    EXPECT_EQ(t.GetOr<int>("missing", 4), 4);
    EXPECT_EQ(t.Get<std::string>("missing"), "");
    EXPECT_FALSE(t.Get<LuaTable>("missing"));
    EXPECT_THROW(t.Get<int>("missing"), engine::TypeError);
    EXPECT_THROW(t.Get<bool>("missing"), engine::TypeError);
    // A field of another type counts as missing, and is logged once.
    std::vector<std::string> told;
    engine::SetLogSink([&](const engine::LogEntry& entry) { told.push_back(entry.text); });
    const LuaTable row = Run("local row = {look = '2O1', list = 5}"
                             "package.loaded['Lua/Config/t_model'] = {[201] = row} return row")
                             .at(0)
                             .As<LuaTable>();
    const LuaTable unnamed =
        Run("local row = {size = 'big'} package.loaded.odd = {[true] = row} return row").at(0).As<LuaTable>();
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(unnamed.GetOr<int>("size"), 0);
        EXPECT_EQ(row.GetOr<int>("look", 3), 3);
        EXPECT_EQ(row.GetOr<std::int64_t>("look", 4), 4);
        EXPECT_FALSE(row.GetOr<LuaTable>("list"));
        EXPECT_EQ(env->Globals().GetPath<bool>("t.sub"), false);
        EXPECT_EQ(t.GetOr<bool>("s"), false);
        EXPECT_THROW(t.Get<int>("list"), engine::TypeError);
    }
    engine::SetLogSink({});
    EXPECT_EQ(told,
              (std::vector<std::string>{"size: integer expected, got \"big\". It counts as missing",
                                        "t_model[201].look: integer expected, got \"2O1\". It counts as missing",
                                        "t_model[201].list: table expected, got integer. It counts as missing",
                                        "t.sub: bool expected, got table. It counts as missing",
                                        "t.s: bool expected, got \"text\". It counts as missing",
                                        "t.list: integer expected, got a table. It counts as missing"}));
    engine::ResetLogCounts();
    EXPECT_THROW(LuaTable().Get<int>("x"), engine::NullReference);
    EXPECT_EQ(LuaTable().GetOr<int>("x", 3), 3);
    EXPECT_TRUE(t == env->Globals().Get<LuaTable>("t"));
    EXPECT_FALSE(t == env->Globals());
}

TEST_F(LuaEnvTest, ErrorsPassBetweenScriptsAndNativeCode) {
    Run("function inner() error('deep') end; function outer() bag:Listen(inner) end;"
        "function run(f) local ok, text = pcall(f); return text end");
    Run("outer()");
    // Native code calls a failing script function. The error passes through it to the script that called it.
    env->Globals().Set("fire", std::function<void(int)>([this](int n) { bag->changed(n); }));
    EXPECT_EQ(Eval<std::string>("run(function() fire(0) end)"), "test:1: deep");
    try {
        env->Globals().Get<LuaFunction>("inner").Call();
        FAIL();
    } catch (const ScriptError& error) {
        EXPECT_STREQ(error.what(), "test:1: deep");
        EXPECT_NE(error.trace.find("stack traceback"), std::string::npos);
    }
    env->Globals().Set("ask", std::function([](LuaFunction f) { return f.Call<bool>(); }));
    EXPECT_EQ(ErrorOf("ask(function() return 5 end)"), "test:1: result: bool expected, got integer");
    env->Globals().Set("count", std::function([](LuaFunction f) { return f.Call<int>(); }));
    EXPECT_EQ(ErrorOf("count(function() return true end)"), "test:1: result: integer expected, got bool");
    // Endless recursion between scripts and native code ends with an error.
    env->Globals().Set("again", std::function<void()>([this] { env->Globals().Get<LuaFunction>("loop").Call(); }));
    EXPECT_NE(ErrorOf("function loop() again() end loop()"), "no error");
    EXPECT_EQ(Eval<int>("1 + 1"), 2);
}

TEST_F(LuaEnvTest, HandlesDoNothingWithoutTheirEnvironment) {
    Run("function f() return 5 end; t = {x = 1}; bag:Listen(function() end)");
    LuaFunction f = env->Globals().Get<LuaFunction>("f");
    LuaTable t = env->Globals().Get<LuaTable>("t");
    auto callback = env->Globals().Get<engine::Delegate<int()>>("f");
    LuaRoutine routine(f);
    for (int round = 0; round < 2; ++round) {
        env.reset();
        EXPECT_FALSE(f);
        EXPECT_EQ(f.Call<int>(), 0);
        EXPECT_EQ(t.Get<int>("x"), 0);
        EXPECT_EQ(t.GetOr<int>("x", 2), 2);
        EXPECT_EQ(t.Count(), 0u);
        t.Set("x", 5);
        EXPECT_FALSE(callback.Alive());
        EXPECT_EQ(callback(), 0);
        bag->changed(1);
        env = std::make_unique<LuaEnv>();  // the old handles stay invalid in a new environment
        env->Globals().Set("t", t);
        EXPECT_TRUE(Run("return t").at(0).IsNone());
        EXPECT_FALSE(routine.Step());
    }
}

TEST_F(LuaEnvTest, AScriptMayDestroyItsEnvironment) {
    env->Globals().Set("dispose", std::function<void()>([this] { env.reset(); }));
    LuaFunction f =
        Run("return function(n) dispose() local t = {bag} return t[1].count + n end").at(0).As<LuaFunction>();
    EXPECT_EQ(f.Call<int>(1), 6);
    EXPECT_FALSE(f);
    // The same in a finalizer, during garbage collection.
    env = std::make_unique<LuaEnv>();
    env->Globals().Set("dispose", std::function<void()>([this] { env.reset(); }));
    Run("setmetatable({}, {__gc = function() dispose() end})");
    for (int i = 0; i < 100 && env; ++i) env->CollectStep(5120);
    EXPECT_FALSE(env);
}

TEST_F(LuaEnvTest, DestroyedHandlesReleaseTheirValues) {
    Run("weak = setmetatable({}, {__mode = 'v'}); weak.t = {}; weak.f = function() return weak end");
    {
        LuaTable t = env->Globals().GetPath<LuaTable>("weak.t");
        LuaFunction f = env->Globals().GetPath<LuaFunction>("weak.f");
        Run("collectgarbage()");
        EXPECT_TRUE(Eval<bool>("weak.t ~= nil and weak.f ~= nil"));
    }
    env->ReleaseDropped();
    Run("collectgarbage()");
    EXPECT_TRUE(Eval<bool>("weak.t == nil and weak.f == nil"));
}

TEST_F(LuaEnvTest, GlobalsMayHaveAMetatable) {
    Run("local mt = getmetatable(_G) mt.__newindex = function(t, k, v) rawset(t, k, v * 2) end x = 4");
    EXPECT_EQ(Eval<int>("x"), 8);
    Run("setmetatable(_G, {__index = function(_, name) error('no global ' .. name) end})");
    EXPECT_EQ(ErrorOf("return missing"), "test:1: no global missing");
    EXPECT_EQ(Eval<int>("TestSpecialBag.Limit or 0"), 0);  // native classes are found as before
    Run("assert(setmetatable(_G, {__index = {inherited = 5}}) == _G) y = 1");
    EXPECT_EQ(Eval<int>("inherited + y"), 6);
    Run("setmetatable(_G, nil)");
    EXPECT_TRUE(Eval<bool>("inherited == nil"));
}

TEST_F(LuaEnvTest, AComparisonMayChangeTheList) {
    env->Globals().Set("list", std::vector<LuaTable>{LuaTable::New()});
    Run("local mt = {__eq = function() list:Clear() return true end}"
        "setmetatable(list[0], mt) assert(not list:Remove(setmetatable({}, mt)))");
    EXPECT_EQ(Eval<int>("#list"), 0);
}

TEST_F(LuaEnvTest, FinalizersRunOnceTheirTableIsUnused) {
    Run("ended = 0; t = setmetatable({n = 1}, {__gc = function(t) ended = ended + t.n end}) collectgarbage()");
    EXPECT_EQ(Eval<int>("ended"), 0);
    Run("t = nil collectgarbage() collectgarbage()");
    EXPECT_EQ(Eval<int>("ended"), 1);
}

TEST_F(LuaEnvTest, ErrorsInFinalizersAreLogged) {
    ExpectErrors(2);
    Run("setmetatable({}, {__gc = function() error('in a finalizer') end})");
    Run("collectgarbage()");
    // A finalizer may be set after `setmetatable`.
    Run("local mt = {__gc = true}; setmetatable({}, mt); mt.__gc = function(t) error(type(t)) end");
    Run("collectgarbage()");
    Run("late = bag.item; setmetatable({}, {__gc = function() late = late.id; bag:Plus(1, 2) end})");
    env.reset();
}

TEST_F(LuaEnvTest, ScriptRoutinesWaitForTimeAndConditions) {
    Run(R"(
        log = ''
        routine = bag:Run(function()
            log = log .. 'a' coroutine.yield()
            log = log .. 'b' coroutine.yield(0.1)
            log = log .. 'c' coroutine.yield(function() return go end)
            log = log .. 'd'
        end)
    )");
    auto logged = [&] { return Eval<std::string>("log"); };
    EXPECT_EQ(logged(), "a");
    Step();
    EXPECT_EQ(logged(), "ab");
    Step(0.06);
    EXPECT_EQ(logged(), "ab");
    Step(0.1);
    EXPECT_EQ(logged(), "abc");
    Run("go = true");
    Step();
    EXPECT_EQ(logged(), "abcd");
    EXPECT_FALSE(Eval<bool>("routine.running"));
    ExpectErrors(1);
    Run("bag:Run(function() coroutine.yield() error('late') end)");
    Step();
    const auto failed = std::ranges::find(log, engine::LogKind::Exception, &engine::LogEntry::kind);
    ASSERT_NE(failed, log.end());
    EXPECT_EQ(failed->text, "test:1: late");
    EXPECT_NE(failed->trace.find("stack traceback"), std::string::npos);
    Run("stopped = bag:Run(function() coroutine.yield() log = 'no' end) stopped:Stop()");
    Step();
    EXPECT_EQ(logged(), "abcd");
}

// Combines all kinds of values in many operations. Scripts may cause errors, but no crash.
TEST_F(LuaEnvTest, InvalidUseCausesNoCrash) {
    Run(R"(
        local things = {nil, true, 0, -1, 1.5, 0/0, 1/0, math.maxinteger, '', 'text', {}, print, bag, bag.item,
                        bag.item.numbers, bag.item.names, bag:Items(), Vector3.one, Color.white, TestBag, TestItem,
                        bag:Adder(), TestBag.Colour, bag.object, bag.node, coroutine.create(print), n = 26}
        local keys = {'count', 'item', 'Plus', 'Name', 'Sum', 'Echo', 'Add', 'Insert', 'Remove', 'RemoveAt', 'Clear',
                      'IndexOf', 'x', 'position', 'name', 'numbers', 'names', 'friendObject', 'Listen', 'Get', 'SetParent',
                      'Half', 'Run', 'TryGetValue', 'Colour', 'magnitude', 0, 1.5}
        tries = 0
        for a = 1, things.n do
            for _, key in ipairs(keys) do
                local ok, member = pcall(function() return things[a][key] end)
                for b = 1, things.n do
                    pcall(function() things[a][key] = things[b] end)
                    if ok and type(member) == 'function' then
                        pcall(member, things[b], things[a])
                        pcall(member, things[a], things[b])
                        pcall(member, things[a], things[b], things[b])
                    end
                    tries = tries + 1
                end
            end
            for b = 1, things.n do
                pcall(function() return things[a] + things[b] end)
                pcall(function() return things[a] * things[b] end)
                pcall(function() return things[a] == things[b], tostring(things[a]), #things[a] end)
                pcall(function() for _ in pairs(things[a]) do end end)
            end
        end
        collectgarbage()
    )");
    EXPECT_GT(Eval<int>("tries"), 10000);
    // These are logged: unknown class names, and routines that were started with wrong arguments.
    ExpectErrors(engine::LogCount(engine::LogKind::Error) + engine::LogCount(engine::LogKind::Exception));
}

TEST_F(LuaEnvTest, ObjectsHaveTheMembersOfTheirOwnClass) {
    auto* special = engine::NewObject("s")->Add<SpecialBag>();
    env->Globals().Set("special", static_cast<engine::Component*>(special));
    EXPECT_EQ(Eval<int>("special.extra + special:Plus(1, 2) + special.count"), 15);
    // An object of a class that isn't described has none, but scripts can keep it.
    struct Undescribed : engine::Shared {};
    const auto object = std::make_shared<Undescribed>();
    env->Globals().Set("kept", object);
    EXPECT_TRUE(Eval<bool>("kept ~= nil and kept.name == nil"));
    EXPECT_EQ(env->Globals().Get<std::shared_ptr<Undescribed>>("kept"), object);
}

TEST_F(LuaEnvTest, UnknownMembersAreNilAndLoggedOnceIfWanted) {
    const auto warnings = [] { return engine::LogCount(engine::LogKind::Warning); };
    const int before = warnings();
    EXPECT_TRUE(Eval<bool>("bag.Count == nil"));
    EXPECT_EQ(warnings(), before);
    env->TellUnknownMembers();
    EXPECT_TRUE(Eval<bool>("bag.Count == nil and bag.Count == nil"));
    EXPECT_EQ(warnings(), before + 1);
    Step();
    EXPECT_EQ(log.back().text, "test:1: TestBag has no member Count");
}

}  // namespace
