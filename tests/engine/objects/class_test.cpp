// Tests class descriptions, `Value` conversions and callbacks.
#include "engine/objects/class.h"

#include "kit/world.h"

using namespace engine;

namespace {

// Registers descriptions of small record and component types, then reads and writes their fields
// and calls their methods by name through `Value`, and compares the results with the C++ objects
// behind them. SetUp adds the descriptions before a test and leaves a live `Thing` in `value` and
// its description in `data`; tests look members up there and hand them to GetField or SetField.
// The callback tests at the end need no descriptions: they compare delegates by target and method,
// and change delegate lists while these run.
struct Named {
    virtual ~Named() = default;
    std::string title = "named";
};
struct Item : Shared {
    int id = 0;
    std::vector<int> counts;
    static void Describe(Class<Item>& c) {
        c.Name("ClassTestItem").Field("id", &Item::id).Field("counts", &Item::counts).Constructor<>();
    }
};
// `stars` is described here and `id` and `counts` come through Base, so a lookup in this
// description has to reach both classes.
struct RareItem : Item {
    int stars = 5;
    static void Describe(Class<RareItem>& c) {
        c.Name("ClassTestRareItem").Base<Item>().Field("stars", &RareItem::stars);
    }
};
// `Named` is a second base, so its part of a Thing lies at another address than the Thing itself.
// `title` and `shout` work only if the pointer is converted on the way.
struct Thing : Component, Named {
    std::int64_t guid = 0;
    std::vector<int> numbers{1, 2, 3};
    std::map<int, std::string> names{{1, "one"}};
    std::shared_ptr<Item> item = std::make_shared<Item>();
    std::string Pick(int) { return "int"; }
    std::string Pick(const std::string&) { return "text"; }
    std::string Pick(Component*) { return "component"; }
    std::string Pick(int, int) { return "two ints"; }
    float Add(float a, float b) const { return a + b; }
    std::tuple<bool, int> TryFind(int what) { return {what > 0, what * 2}; }
    static int Twice(int v) { return v * 2; }
    static std::string Must(const Item& item) { return std::to_string(item.id); }
    static bool May(const Item* item) { return item != nullptr; }
    static void Describe(Class<Thing>& c) {
        c.Name("ClassTestThing").Base<Component>();
        c.Field("guid", &Thing::guid).Field("numbers", &Thing::numbers).Field("names", &Thing::names);
        c.Field("item", &Thing::item).Field("title", &Thing::title);
        c.Property("shout", [](Named& n) { return n.title + "!"; });
        // `&Thing::Pick` alone names four functions, so each cast selects one. All four are added
        // under the same name and form one overload set.
        c.Method("Pick", static_cast<std::string (Thing::*)(int)>(&Thing::Pick));
        c.Method("Pick", static_cast<std::string (Thing::*)(const std::string&)>(&Thing::Pick));
        c.Method("Pick", static_cast<std::string (Thing::*)(Component*)>(&Thing::Pick));
        c.Method("Pick", static_cast<std::string (Thing::*)(int, int)>(&Thing::Pick));
        // Here the text overload is described before the int one, so a call with a number shows
        // whether the better match wins over the first match.
        c.Method("PickLast", static_cast<std::string (Thing::*)(const std::string&)>(&Thing::Pick));
        c.Method("PickLast", static_cast<std::string (Thing::*)(int)>(&Thing::Pick));
        // The braces hold the default for the last parameter of Add: a call with 1 gives 1 + 10 =
        // 11.
        c.Method("Add", &Thing::Add, {10.0}).Method("TryFind", &Thing::TryFind).Static("Twice", &Thing::Twice);
        MEMBERS(c, Static, Must, May);
    }
};

struct ClassTest : World {
    void SetUp() override {
        World::SetUp();
        // Add returns the registered description itself, which lets a test compare `data` by
        // address with what ClassOf finds.
        data = &Classes().Add<Thing>();
        Classes().Add<Item>();
        Classes().Add<RareItem>();
        thing = NewObject("x")->Add<Thing>();
        value = Value(thing);
    }
    // The field must be described, since the result of Find is dereferenced without a check.
    Value Get(const char* field) { return GetField(value, *data->Find(field)); }
    const ClassData* data = nullptr;
    Thing* thing = nullptr;
    Value value;
};

// Turns an exception into its message, so that errors can be compared as text. If nothing is
// thrown, the result is "no error", which then shows up in the failed comparison. Exceptions not
// derived from std::exception pass through.
template <class F>
std::string ErrorOf(F&& fn) {
    try {
        fn();
    } catch (const std::exception& error) {
        return error.what();
    }
    return "no error";
}

TEST_F(ClassTest, TheBestOverloadIsCalled) {
    auto pick = [&](std::initializer_list<Value> args) {
        return CallMethod(value, "Pick", args).As<std::string>();
    };
    EXPECT_EQ(pick({1}), "int");
    // No overload takes a fraction, yet the call still goes to the int one. Pick ignores its
    // argument, so this checks the choice and not the converted number.
    EXPECT_EQ(pick({1.5}), "int");
    EXPECT_EQ(pick({"1"}), "text");
    EXPECT_EQ(pick({value}), "component");
    EXPECT_EQ(pick({1, 2}), "two ints");
    EXPECT_EQ(pick({1, Value()}), "int");                                    // nil counts as a missing argument
    EXPECT_EQ(CallMethod(value, "PickLast", {1}).As<std::string>(), "int");  // a text may be a number, too
    EXPECT_EQ(CallMethod(value, "Add", {1}).As<float>(), 11);
    EXPECT_EQ(CallMethod(value, "Twice", {4}).As<int>(), 8);
    EXPECT_EQ(Get("shout").As<std::string>(), "named!");
}

TEST_F(ClassTest, ErrorsNameMethodArgumentAndTypes) {
    struct Case {
        std::function<void()> act;
        const char* text;
    };
    // Each message is compared only up to the length of the expected text, so a case may leave out
    // how the message ends. The count in "2 arguments expected" includes the parameter that has a
    // default.
    for (auto& [act, text] : {
             Case{[&] {
                      CallMethod(value, "Add", {1, "2"});
                  },
                  "ClassTestThing.Add: argument 2: number expected, got text"},
             Case{[&] { CallMethod(value, "Add", {}); }, "ClassTestThing.Add: 2 arguments expected, got 0"},
             Case{[&] {
                      CallMethod(value, "Add", {1, 2, 3});
                  },
                  "ClassTestThing.Add: 2 arguments expected, got 3"},
             Case{[&] { CallMethod(value, "Pick", {true}); }, "ClassTestThing.Pick: no overload takes (bool)"},
             Case{[&] { CallMethod(value, "Must", {Value()}); },
                  "ClassTestThing.Must: argument 1: (anonymous namespace)::Item expected, got nil"},
             Case{[&] { CallMethod(value, "Fly"); }, "ClassTestThing has no method Fly"},
             Case{[&] { SetField(value, *data->Find("guid"), "x"); },
                  "ClassTestThing.guid: integer expected, got text"},
             Case{[&] { SetField(value, *data->Find("item"), value); },
                  "ClassTestThing.item: (anonymous namespace)::Item expected"},
             Case{[&] { SetField(value, *data->Find("shout"), 1); }, "ClassTestThing.shout: can't be written"},
         })
        EXPECT_EQ(ErrorOf(act).substr(0, std::strlen(text)), text);
    // This comes after the table because the cases in it need the living object.
    DestroyNow(thing);
    EXPECT_EQ(ErrorOf([&] { Get("guid"); }), "ClassTestThing.guid: the object is destroyed");
}

TEST_F(ClassTest, PointersMayBeNilButReferencesMayNot) {
    thing->item->id = 5;
    EXPECT_EQ(CallMethod(value, "Must", {Value(thing->item)}).As<std::string>(), "5");
    EXPECT_TRUE(CallMethod(value, "May", {Value(thing->item)}).As<bool>());
    // Nil arrives as a null pointer, so May runs and returns false. The same nil passed to Must is
    // an error, because a reference needs an object.
    EXPECT_FALSE(CallMethod(value, "May", {Value()}).As<bool>());
}

TEST_F(ClassTest, ARecordShowsTheFieldsOfItsOwnClass) {
    // The field is declared as a pointer to Item but now holds a RareItem. ClassOf has to go by
    // the object itself, or "stars" would not be found.
    thing->item = std::make_shared<RareItem>();
    const Value item = Get("item");
    EXPECT_EQ(GetField(item, *Classes().ClassOf(item)->Find("stars")).As<int>(), 5);
}

// Has no Describe of its own and isn't added to the registry, so a lookup has to go on to its
// base.
struct Closer : Thing {};

TEST_F(ClassTest, AClassWithoutADescriptionUsesThatOfItsBase) {
    Value closer = NewObject("y")->Add<Closer>();
    EXPECT_EQ(Classes().ClassOf(closer), data);
    EXPECT_EQ(closer.As<Thing*>()->object()->Send("TryFind", {1}), 1);
    EXPECT_EQ(CallMethod(closer, "Add", {1}).As<float>(), 11);
}

TEST_F(ClassTest, ASecondDescriptionIsAnErrorAndChangesNothing) {
    Classes().Add<Thing>();  // adding the same description again is allowed
    // The chain still accepts Method after the name was refused, but "Land" must not end up in the
    // existing description.
    Classes().Begin<Thing>("Other").Method("Land", &Thing::Add);
    ExpectErrors(1);
    EXPECT_FALSE(Classes().Find("Other"));
    EXPECT_FALSE(data->Find("Land"));
    EXPECT_EQ(data->name, "ClassTestThing");
}

TEST_F(ClassTest, BigIntegersStayExact) {
    // This is 2^53 + 1. Passed through a double it would come back as 9007199254740992, so the
    // comparison below would notice.
    constexpr std::int64_t kBig = 9007199254740993;  // not representable as a double
    SetField(value, *data->Find("guid"), kBig);
    EXPECT_EQ(Get("guid").As<std::int64_t>(), kBig);
    // A number outside the range of the requested type throws instead of being cut off.
    EXPECT_THROW(Value(kBig).As<int>(), TypeError);
    EXPECT_THROW(Value(1e300).As<std::int64_t>(), TypeError);
}

TEST_F(ClassTest, ListsAndMapsStayLiveAsLongAsTheirOwnerExists) {
    auto numbers = *Get("numbers").If<std::shared_ptr<View>>();
    // The view changes the vector in the component, not a copy: {1, 2, 3} becomes {1, 2, 3, 4},
    // and without index 0 it is {2, 3, 4}.
    numbers->list->insert(numbers->data, 3, Value(4));
    numbers->list->remove(numbers->data, 0);
    EXPECT_EQ(thing->numbers, (std::vector<int>{2, 3, 4}));
    auto names = *Get("names").If<std::shared_ptr<View>>();
    names->map->set(names->data, Value(2), Value("two"));
    EXPECT_EQ(thing->names.at(2), "two");
    // Writing the whole field replaces the old elements, and 8.0 is accepted as an int because it
    // has no fraction.
    SetField(value, *data->Find("numbers"), Value(std::vector<Value>{7, 8.0}));
    EXPECT_EQ(thing->numbers, (std::vector<int>{7, 8}));

    Value item = Get("item");
    auto counts = *GetField(item, *Classes().ClassOf(item)->Find("counts")).If<std::shared_ptr<View>>();
    // The local value and the component both hold the record. Both are given up here, so that the
    // view in `counts` is its last owner.
    item = Value();
    DestroyNow(thing);
    Step();
    // `numbers` points into the component itself, which is gone, while `counts` points into a
    // shared record.
    EXPECT_FALSE(numbers->Valid());
    ASSERT_TRUE(counts->Valid());  // the list keeps its record alive
    counts->list->insert(counts->data, 0, Value(1));
    EXPECT_EQ(counts->list->count(counts->data), 1u);
}

TEST_F(ClassTest, MethodsMayReturnSeveralResults) {
    Value found = CallMethod(value, "TryFind", {21});
    // The tuple arrives as one Value that holds a list, in the order of the tuple: for 21 that is
    // true and 42.
    auto& items = (*found.If<std::shared_ptr<ManyValues>>())->items;
    EXPECT_TRUE(items.at(0).As<bool>());
    EXPECT_EQ(items.at(1).As<int>(), 42);
}

// ---- callbacks -------------------------------------------------------------------------------------------

struct Listener : Component {
    int heard = 0;
    virtual void Hear(int v) { heard += v; }
    // Has the same signature as Hear, so delegates to the two differ in nothing but the method.
    void Other(int) {}
};
struct SharedListener : Shared {
    int heard = 0;
    void Hear(int v) { heard += v; }
};
int freeHeard = 0;
void FreeHear(int v) { freeHeard += v; }

TEST_F(ClassTest, CallbacksAreComparedByTargetAndMethod) {
    auto* a = NewObject("a")->Add<Listener>();
    auto* b = NewObject("b")->Add<Listener>();
    auto shared = std::make_shared<SharedListener>();
    using D = Delegate<void(int)>;
    D callable = [](int) {};
    const D distinct[] = {D(a, &Listener::Hear),
                          D(a, &Listener::Other),
                          D(b, &Listener::Hear),
                          D(shared, &SharedListener::Hear),
                          D(&FreeHear),
                          callable,
                          D()};
    // Comparing the addresses makes each entry equal to itself and different from the six others,
    // including the empty one.
    for (auto& one : distinct)
        for (auto& other : distinct) EXPECT_EQ(one == other, &one == &other);
    EXPECT_EQ(D(a, &Listener::Hear), distinct[0]);
    EXPECT_EQ(D(shared, &SharedListener::Hear), distinct[3]);
    EXPECT_EQ(D(callable), callable);

    DelegateList<int> list;
    // The empty delegate is left out, so six of the seven are added. AddOnce then finds an equal
    // entry and the count stays 6.
    for (auto& one : distinct)
        if (one) list.Add(one);
    list.AddOnce(distinct[0]);
    EXPECT_EQ(list.Count(), 6u);
    DestroyNow(b);
    shared.reset();
    list.Remove(distinct[4]);
    // The list call returns normally although `b` is gone, while calling the delegate to `b`
    // directly throws, as does calling an empty one.
    list(2);
    EXPECT_EQ(a->heard, 2);
    EXPECT_EQ(freeHeard, 0);
    EXPECT_THROW(distinct[2](1), NullReference);
    EXPECT_THROW(D()(1), NullReference);
}

TEST_F(ClassTest, CallbacksMayChangeTheirListWhileItRuns) {
    DelegateList<> list;
    std::string order;
    Delegate<void()> second = [&] { order += "2"; };
    // Declared before it gets its code, because the lambda refers to the variable in order to
    // remove itself.
    Delegate<void()> first;
    first = [&] {
        order += "1";
        list.Remove(first);
        list.Remove(second);
        list.Add([&] { order += "3"; });
    };
    list.Add(first);
    list.Add(second);
    list();
    EXPECT_EQ(order, "12");  // removed meanwhile, `second` still runs: the call uses a snapshot
    // The first call left only the callback that appends "3", which did not run in the call that
    // added it.
    list();
    EXPECT_EQ(order, "123");
}

}  // namespace
