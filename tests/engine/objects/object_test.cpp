// Tests scene objects: waking, ticking, destroying, copying, searching.
#include <chrono>
#include <cmath>
#include <map>

#include "engine/objects/class.h"
#include "engine/objects/post.h"
#include "engine/objects/reuse.h"
#include "engine/objects/scene.h"
#include "engine/physics/physics.h"
#include "engine/show/camera.h"
#include "engine/show/tween.h"
#include "kit/wait.h"
#include "kit/world.h"

using namespace engine;

namespace {

// Records the callbacks of scene objects as text such as "a:wake" and compares the list with the
// expected order while objects are woken, ticked, destroyed, copied and moved between scenes.
// Recorder sends its callbacks to Note, which appends them to `calls` and runs the reaction
// waiting for that text, so a test can change the scene from inside a callback. Taken hands over
// the list and empties it; tests also use it to drop what their preparation caused. Both globals
// are cleared before each test, and the fixtures for delayed calls and scenes build on ObjectTest.
std::vector<std::string> calls;
std::map<std::string, std::function<void()>> reactions;  // "a:wake" → code that runs inside that callback

void Note(const std::string& what) {
    // Noted before the reaction runs, so the entry is there even if the reaction throws, and
    // callbacks caused by the reaction come after it.
    calls.push_back(what);
    if (auto it = reactions.find(what); it != reactions.end()) {
        // The copy keeps the function alive while its entry is erased. Erasing first also lets the
        // reaction register a new one for the same text.
        auto react = it->second;
        reactions.erase(it);  // each reaction runs only once
        react();
    }
}

struct Recorder : Component {
    void Say(const char* what) { Note(object()->name + ":" + what); }
    void OnWake() override { Say("wake"); }
    void OnActivate() override { Say("activate"); }
    void OnDeactivate() override { Say("deactivate"); }
    void OnBegin() override { Say("begin"); }
    void OnTick() override { Say("tick"); }
    void OnRemove() override { Say("remove"); }
    void OnQuit() override { Say("quit"); }
    void OnPause(bool paused) override { Say(paused ? "pause" : "resume"); }
};

using List = std::vector<std::string>;

struct ObjectTest : World {
    void SetUp() override {
        World::SetUp();
        calls.clear();
        reactions.clear();
    }
    void TearDown() override {
        // Reactions refer to locals of the finished test, so none may be left when the world is
        // torn down and objects get their last callbacks.
        reactions.clear();
        World::TearDown();
    }
    // Creates an object by its path: "a/b/c" becomes a child of "a/b", which must exist.
    SceneObject* Make(const std::string& path) {
        auto slash = path.rfind('/');
        Node* parent = nullptr;
        if (slash != path.npos) parent = objects.at(path.substr(0, slash))->node();
        // Without a slash, `slash` is npos and npos + 1 wraps to 0, so the whole path is the name.
        // For "a/b/c" the name is "c". Using a path again replaces the older reference.
        return (objects[path] = NewObject(path.substr(slash + 1), parent)).Get();
    }
    Recorder* Record(const std::string& path) { return Make(path)->Add<Recorder>(); }
    std::map<std::string, Ref<SceneObject>> objects;
    List Taken() { return std::exchange(calls, {}); }
};

// ---- waking ----------------------------------------------------------------------------------------------

TEST_F(ObjectTest, AllComponentsWakeBeforeTheFirstIsActivated) {
    SceneObject* a = Make("a");
    // While the top object is inactive, nothing below it wakes either, so the whole tree can be
    // built in silence.
    a->SetActive(false);
    a->Add<Recorder>();
    Record("a/b");
    Record("a/b/c");
    Record("a/d");
    EXPECT_EQ(Taken(), List{});
    a->SetActive(true);
    EXPECT_EQ(Taken(), (List{"a:wake", "b:wake", "c:wake", "d:wake", "a:activate", "b:activate", "c:activate",
                             "d:activate"}));
    a->SetActive(true);
    EXPECT_EQ(Taken(), List{});
    objects["a/b"]->SetActive(false);
    EXPECT_EQ(Taken(), (List{"b:deactivate", "c:deactivate"}));
    // ActiveSelf is the object's own switch, and Active also depends on those above it. Here only
    // the parent "b" was switched off.
    EXPECT_TRUE(objects["a/b/c"]->ActiveSelf());
    EXPECT_FALSE(objects["a/b/c"]->Active());
    Step();
    EXPECT_EQ(Taken(), (List{"a:begin", "d:begin", "a:tick", "d:tick"}));
    // "b" and "c" were inactive in the first frame, so they begin only now. Ticks still follow the
    // age of the components: "b" comes before "d" although it began later.
    const List whole{"b:activate", "c:activate", "b:begin", "c:begin", "a:tick", "b:tick", "c:tick", "d:tick"};
    objects["a/b"]->SetActive(true);
    Step();
    EXPECT_EQ(Taken(), whole);
}

// As pools do it: an object is stripped when it is returned, and renewed for its next use.
TEST_F(ObjectTest, RenewedObjectsAreLikeNewCopies) {
    Template model("m");
    model.Root()->tag = "model";
    model.Root()->Add<Recorder>();
    NewObject("part", nullptr, model.Root()->node())->Add<Recorder>();
    SceneObject* object = Instantiate(model.Root(), {.active = false});
    // Renewing a copy that is still complete must add nothing, or there would be a second "part".
    Renew(*object, *model.Root());
    EXPECT_EQ(object->node()->ChildCount(), 1) << "it is new already";
    for (int use = 0; use < 3; ++use) {
        object->SetActive(true);
        Step();
        EXPECT_EQ(Taken(), (List{"m(Clone):wake", "part:wake", "m(Clone):activate", "part:activate",
                                 "m(Clone):begin", "part:begin", "m(Clone):tick", "part:tick"}));
        const Ref own = object->Get<Recorder>();
        const Ref node = object->node(), part = node->ChildAt(0);
        object->tag = "used";
        node->SetLocalPosition({1, 2, 3});
        // Lasts longer than this use of the object. If it survived Strip, it would move the
        // renewed object later.
        Tween::On(object->node())->Move({5, 5, 5}, 1);
        part->Owner()->SetActive(false);
        NewObject("added", part.Get())->Add<Recorder>();
        Taken();

        Strip(*object);
        // "part" was switched off above, so it gets no second deactivate. "added" was created
        // below the inactive "part" and never woke, so it leaves without a callback.
        EXPECT_EQ(Taken(), (List{"m(Clone):deactivate", "m(Clone):remove", "part:remove"}));
        EXPECT_FALSE(own || part || node) << "only the object itself stays";
        EXPECT_TRUE(!object->Active() && object->Components().empty() && object->node()->ChildCount() == 0);
        Step();
        Renew(*object, *model.Root());
        EXPECT_EQ(Taken(), List{}) << "it wakes when it is activated";
        EXPECT_EQ(object->tag, "model");
        Step(0.5);
        // Half a second would be enough for a surviving tween to move the node away from the
        // origin.
        EXPECT_EQ(object->node()->position(), Vec3(0)) << "the tween has ended";
    }
}

TEST_F(ObjectTest, EachChangeCausesItsCallbacks) {
    struct Case {
        const char* name;
        std::function<void(Recorder&)> act;
        // `during` holds the callbacks that come while the change is made, `nextFrame` those of
        // the frame after it.
        List during, nextFrame;
    };
    auto object = [](Recorder& r) { return r.object(); };
    const Case cases[] = {
        {"deactivated and activated at once",
         [&](Recorder& r) { object(r)->SetActive(false), object(r)->SetActive(true); },
         {"x:deactivate", "x:activate"},
         {"x:begin", "x:tick"}},
        {"deactivated before the first frame",
         [&](Recorder& r) { object(r)->SetActive(false); },
         {"x:deactivate"},
         {}},
        {"disabled", [](Recorder& r) { r.SetEnabled(false), r.SetEnabled(false); }, {"x:deactivate"}, {}},
        {"disabled on an inactive object",
         [&](Recorder& r) { r.SetEnabled(false), object(r)->SetActive(false), object(r)->SetActive(true); },
         {"x:deactivate"},
         {}},
        {"destroyed at once",
         [&](Recorder& r) {
             SceneObject* x = object(r);
             DestroyNow(x), DestroyNow(x);
         },
         {"x:deactivate", "x:remove"},
         {}},
        {"component destroyed at once",
         [](Recorder& r) { DestroyNow(&r), DestroyNow(&r); },
         {"x:deactivate", "x:remove"},
         {}},
        {"given to Destroy before OnBegin",
         [&](Recorder& r) { Destroy(object(r)); },
         {},
         {"x:deactivate", "x:remove"}},
        {"given to Destroy twice",
         [](Recorder& r) { Destroy(&r), Destroy(&r); },
         {},
         {"x:deactivate", "x:remove"}},
        {"destroyed later", [&](Recorder& r) { Destroy(object(r), 1); }, {}, {"x:begin", "x:tick"}},
    };
    for (const Case& c : cases) {
        Recorder* r = Record("x");
        Taken();
        c.act(*r);
        EXPECT_EQ(Taken(), c.during) << c.name;
        Step();
        EXPECT_EQ(Taken(), c.nextFrame) << c.name;
        // Some cases leave the object alive, such as the one destroyed after a second. It must go
        // before the next case creates its own "x".
        if (objects["x"]) DestroyNow(objects["x"].Get());
        Taken();
    }
}

TEST_F(ObjectTest, AComponentThatNeverWokeIsDestroyedWithoutCallbacks) {
    SceneObject* a = Make("a");
    a->SetActive(false);
    // OnRemove is the counterpart of OnWake, so a component that never had the one doesn't get the
    // other.
    Ref<Recorder> r = a->Add<Recorder>();
    DestroyNow(a);
    EXPECT_EQ(Taken(), List{});
    EXPECT_FALSE(r);
}

TEST_F(ObjectTest, CallbacksMayChangeTheTreeDuringAnActivation) {
    struct Case {
        const char* at;
        std::function<void()> react;
        List expected;
    };
    // Waking and activating are two passes over the tree, and each checks again whether an object
    // still takes part. Switching "b" off in "a:wake" keeps it from waking; doing so in
    // "a:activate" comes after its wake, so only its activation is dropped. A new child "c"
    // appears below a parent that is active already, so it wakes and activates at once, ahead of
    // "a".
    const Case cases[] = {
        {"a:wake", [&] { objects["p/b"]->SetActive(false); }, {"a:wake", "a:activate"}},
        {"a:activate", [&] { objects["p/b"]->SetActive(false); }, {"a:wake", "b:wake", "a:activate"}},
        {"a:wake", [&] { DestroyNow(objects["p/b"].Get()); }, {"a:wake", "a:activate"}},
        {"a:activate",
         [&] { DestroyNow(objects["p"].Get()); },
         {"a:wake", "b:wake", "a:activate", "a:deactivate", "a:remove", "b:remove"}},
        {"a:wake", [&] { objects["p"]->SetActive(false); }, {"a:wake"}},
        {"a:wake", [&] { throw std::runtime_error("no"); }, {"a:wake", "b:wake", "a:activate", "b:activate"}},
        {"b:wake",
         [&] { Record("p/c"); },
         {"a:wake", "b:wake", "c:wake", "c:activate", "a:activate", "b:activate"}},
    };
    for (const Case& c : cases) {
        Make("p")->SetActive(false);
        Record("p/a");
        Record("p/b");
        reactions[c.at] = c.react;
        objects["p"]->SetActive(true);
        EXPECT_EQ(Taken(), c.expected) << c.at;
        if (objects["p"]) DestroyNow(objects["p"].Get());
        Taken();
    }
    // Only the case that throws is logged. Its exception ends neither the waking of "b" nor the
    // activation of "a".
    ExpectErrors(1);
}

// ---- ticking ---------------------------------------------------------------------------------------------

struct Early : Recorder {
    // Lower numbers tick first, so this goes before plain recorders even if it was created after
    // them.
    static constexpr int Order = -100;
};

TEST_F(ObjectTest, TicksRunByOrderThenAgeAndNewComponentsWaitForTheNextFrame) {
    Record("a");
    Record("b");
    Make("c")->Add<Early>();
    // "d" wakes and activates inside the tick of "a", but begins and ticks in the next frame.
    reactions["a:tick"] = [&] { Record("d"); };
    Taken();
    Step();
    // OnBegin follows age alone, so "c" begins last and yet ticks first.
    EXPECT_EQ(Taken(),
              (List{"a:begin", "b:begin", "c:begin", "c:tick", "a:tick", "d:wake", "d:activate", "b:tick"}));
    Step();
    EXPECT_EQ(Taken(), (List{"d:begin", "c:tick", "a:tick", "b:tick", "d:tick"}));
    Make("e")->Add<Early>();
    Taken();
    Step();
    // Within the same order, age decides: "e" ticks after the older "c" but before "a".
    EXPECT_EQ(Taken(), (List{"e:begin", "c:tick", "e:tick", "a:tick", "b:tick", "d:tick"}));
}

TEST_F(ObjectTest, ComponentsCreatedInOnBeginBeginInTheSameFrame) {
    Record("a");
    // Unlike a component created in a tick, "b" comes while the begin phase is still running, so
    // it joins that phase and ticks in this frame.
    reactions["a:begin"] = [&] { Record("b"); };
    Taken();
    Step();
    EXPECT_EQ(Taken(), (List{"a:begin", "b:wake", "b:activate", "b:begin", "a:tick", "b:tick"}));
}

TEST_F(ObjectTest, AnErrorEndsOneCallbackOnly) {
    Record("a");
    Record("b");
    Step();
    Taken();
    reactions["a:tick"] = [] { throw std::runtime_error("broken"); };
    Step();
    // "b" still ticks after the exception in "a". The exception ends up in the log together with a
    // trace that names the callback.
    EXPECT_EQ(Taken(), (List{"a:tick", "b:tick"}));
    ASSERT_FALSE(log.empty());
    EXPECT_EQ(log.back().kind, LogKind::Exception);
    EXPECT_EQ(log.back().text, "broken");
    EXPECT_NE(log.back().trace.find("OnTick"), std::string::npos) << log.back().trace;
    ExpectErrors(1);
}

struct Steps : Component {
    int fixed = 0, ticks = 0, late = 0;
    void OnFixed() override { ++fixed; }
    void OnTick() override { ++ticks; }
    void OnLateTick() override { ++late; }
};

TEST_F(ObjectTest, OnlyGameTimeIsScaled) {
    auto* steps = Make("a")->Add<Steps>();
    Step(1, 0.1);
    EXPECT_EQ(steps->ticks, 10);
    EXPECT_EQ(steps->late, 10);
    // One second gives about 50 fixed steps, so a step is 0.02 seconds. The tolerance of 1 allows
    // for rounding at the ends.
    EXPECT_NEAR(steps->fixed, 50, 1);
    // With a scale of 0, frames go on and ticks are still called, but game time and fixed steps
    // stand still.
    Clock::SetScale(0);
    double now = Clock::Now();
    int fixed = steps->fixed;
    Step(1, 0.1);
    EXPECT_EQ(steps->ticks, 20);
    EXPECT_EQ(steps->fixed, fixed);
    EXPECT_EQ(Clock::Now(), now);
    EXPECT_EQ(Clock::Delta(), 0);
    EXPECT_EQ(Clock::UnscaledDelta(), 0.1);
    EXPECT_NEAR(Clock::RealTime(), 2, 1e-9);
    Clock::SetScale(2);
    // One real second counts as two game seconds, which gives about 100 more fixed steps.
    Step(1, 0.1);
    EXPECT_NEAR(Clock::Now(), now + 2, 1e-6);
    EXPECT_NEAR(steps->fixed, fixed + 100, 1);
    // Negative scales become 0, so game time can't run backwards.
    Clock::SetScale(-1);
    EXPECT_EQ(Clock::Scale(), 0);
}

// ---- destroying ------------------------------------------------------------------------------------------

TEST_F(ObjectTest, DestroyWaitsForTheEndOfTheFrame) {
    Ref<Recorder> r = Record("a");
    Record("a/b");
    Step();
    Taken();
    Destroy(objects["a"].Get());
    EXPECT_TRUE(r);
    EXPECT_TRUE(Find("a"));
    Step();
    // Both objects still tick in the frame they were given to Destroy. The whole tree is
    // deactivated before the first OnRemove.
    EXPECT_EQ(Taken(), (List{"a:tick", "b:tick", "a:deactivate", "b:deactivate", "a:remove", "b:remove"}));
    EXPECT_TRUE(r == nullptr);
    // Equal to null and yet set: this tells a reference to a destroyed object from one that never
    // had a target.
    EXPECT_TRUE(r.IsSet());
    EXPECT_FALSE(Find("a"));
    EXPECT_THROW(r->Say("x"), NullReference);
}

TEST_F(ObjectTest, ComponentsAddedAfterDestroyNeverBegin) {
    SceneObject* ending = NewObject("e");
    Destroy(ending);
    // The object is still active until the frame ends, so the component wakes and activates at
    // once. It is removed before it could begin or tick.
    ending->Add<Recorder>();
    Step();
    EXPECT_EQ(Taken(), (List{"e:wake", "e:activate", "e:deactivate", "e:remove"}));
}

TEST_F(ObjectTest, ObjectsMayDestroyThemselvesInEveryCallback) {
    for (const char* at : {"x:wake", "x:activate", "x:begin", "x:tick", "x:deactivate", "x:remove"}) {
        reactions[at] = [&] { DestroyNow(objects["x"].Get()); };
        Make("x");
        objects["x"]->Add<Recorder>();
        Step(0.06);
        // In the cases "x:deactivate" and "x:remove" the object is still alive here. This call
        // starts the destruction, and the reaction then asks for it again from within.
        if (objects["x"]) DestroyNow(objects["x"].Get());
        EXPECT_FALSE(objects["x"]) << at;
        // However the destruction is nested, OnRemove must come once, not twice and not zero
        // times.
        EXPECT_EQ(std::count(calls.begin(), calls.end(), "x:remove"), 1) << at;
        Taken();
    }
}

TEST_F(ObjectTest, OnRemoveMayCreateObjectsButNotRescueItsOwn) {
    Record("a");
    Record("a/b");
    Step();
    Taken();
    // All this happens while "a" is being removed. A new top-level object may be made, but "a"
    // can't be moved to it, and what is added to "a" doesn't wake. "b" is already deactivated, and
    // switching it off and on brings no further callbacks.
    reactions["a:remove"] = [&] {
        Persist(Record("new")->object());
        objects["a"]->node()->SetParent(objects["new"]->node());
        objects["a"]->Add<Recorder>();
        Record("a/c");
        objects["a/b"]->SetActive(false);
        objects["a/b"]->SetActive(true);
    };
    DestroyNow(objects["a"].Get());
    EXPECT_EQ(Taken(), (List{"a:deactivate", "b:deactivate", "a:remove", "new:wake", "new:activate", "b:remove"}));
    EXPECT_TRUE(Find("new"));
    EXPECT_FALSE(objects["a/b"]);
    EXPECT_FALSE(objects["a/c"]);
    ExpectErrors(1);
}

TEST_F(ObjectTest, ObjectsMovedIntoADyingObjectAreDestroyedWithIt) {
    Record("pool");
    Record("effect");
    Step();
    Taken();
    // "effect" arrives after the deactivation of the pool is over, so it still has to get its own
    // deactivate and remove.
    reactions["pool:remove"] = [&] { objects["effect"]->node()->SetParent(objects["pool"]->node()); };
    DestroyNow(objects["pool"].Get());
    EXPECT_EQ(Taken(), (List{"pool:deactivate", "pool:remove", "effect:deactivate", "effect:remove"}));
    EXPECT_FALSE(objects["effect"]);
}

TEST_F(ObjectTest, ObjectsMovedOutOfADyingObjectLiveOn) {
    // The child leaves either while the tree is being deactivated or while it is being removed. In
    // both cases it must become a normal living object again.
    for (const char* at : {"a:deactivate", "a:remove"}) {
        Record("a");
        Record("a/b");
        Record("a/b/c");
        Node* pool = Make("pool")->node();
        reactions[at] = [&] { objects["a/b"]->node()->SetParent(pool); };
        DestroyNow(objects["a"].Get());
        ASSERT_TRUE(objects["a/b"]) << at;
        Taken();
        Step();
        // No frame had run before the rescue, so "b" and "c" still have their OnBegin ahead of
        // them.
        EXPECT_EQ(Taken(), (List{"b:begin", "c:begin", "b:tick", "c:tick"})) << at;
        DestroyNow(objects["a/b"].Get());
        EXPECT_EQ(Taken(), (List{"b:deactivate", "c:deactivate", "b:remove", "c:remove"})) << at;
    }
    Make("a");
    Record("a/b");
    Destroy(objects["a"].Get());
    // "a" is only waiting for the end of the frame here, so its child can leave and never notices
    // the destruction.
    objects["a/b"]->node()->SetParent(nullptr);
    Taken();
    Step();
    EXPECT_EQ(Taken(), (List{"b:begin", "b:tick"}));
}

TEST_F(ObjectTest, ADestroyedComponentIsNotRescuedWhenItsObjectMovesAway) {
    Record("a");
    Recorder* alone = Record("a/b");
    // Destroying the component of "b" leads to the destruction of its parent, and during that the
    // object "b" moves out. The object survives, but its component was destroyed for its own sake
    // and must not wake again.
    reactions["b:remove"] = [&] { DestroyNow(objects["a"].Get()); };
    reactions["a:remove"] = [&] { objects["a/b"]->node()->SetParent(nullptr); };
    Taken();
    DestroyNow(alone);
    EXPECT_EQ(Taken(), (List{"b:deactivate", "b:remove", "a:deactivate", "a:remove"}));
    EXPECT_TRUE(objects["a/b"]->Components().empty());
}

TEST_F(ObjectTest, AComponentRescuedFromADyingObjectMayBeDestroyedInOnWake) {
    Record("a");
    Ref<Recorder> saved = Record("a/b");
    Record("a/c");
    reactions["c:remove"] = [&] {
        // Set only now, because "b" has already woken once when it was created. It was removed
        // before "c", so after moving out it wakes a second time, and that wake destroys it.
        reactions["b:wake"] = [&] { DestroyNow(saved.Get()); };
        objects["a/b"]->node()->SetParent(nullptr);
    };
    DestroyNow(objects["a"].Get());
    EXPECT_TRUE(objects["a/b"]);
    EXPECT_FALSE(saved);
}

struct Owner : Component {
    Ref<SceneObject> owned;
    // Destroys another object from within a destructor, so one destruction starts a second one at
    // a point where the engine is still busy with the first.
    ~Owner() override { DestroyNow(owned.Get()); }
};

TEST_F(ObjectTest, ObjectsMovedOutOfADyingObjectBeforeOnBeginStillBegin) {
    Record("mover");
    Step();
    Make("a");
    Record("a/b");
    Record("a/c");
    // From here on "b" and "c" belong to a tree that is about to die, so neither begins in the
    // coming frame. "b" is moved out during that frame and must catch up in the next.
    Destroy(objects["a"].Get());
    reactions["mover:tick"] = [&] { objects["a/b"]->node()->SetParent(nullptr); };
    Taken();
    Step();
    EXPECT_EQ(Taken(), (List{"mover:tick", "c:deactivate", "c:remove"}));
    Step();
    EXPECT_EQ(Taken(), (List{"b:begin", "mover:tick", "b:tick"}));
}

TEST_F(ObjectTest, DestructorsMayDestroyTickingObjects) {
    Record("a");
    // "a" ticks and belongs to no one but the list of ticking components and this reference, so
    // its entry there must go when the destructor of `Owner` ends it.
    Make("b")->Add<Owner>()->owned = objects["a"];
    Step();
    DestroyNow(objects["b"].Get());
    Step();
    EXPECT_FALSE(objects["a"]);
    Taken();
    Step();
    EXPECT_EQ(Taken(), List{});
}

TEST_F(ObjectTest, DelayedDestructionFollowsGameTime) {
    Make("a");
    Destroy(objects["a"].Get(), 0.5);
    Clock::SetScale(0);
    // A whole second passes, but no game time, so the delay of 0.5 doesn't get shorter.
    Step(1);
    EXPECT_TRUE(objects["a"]);
    Clock::SetScale(1);
    Step(0.4);
    EXPECT_TRUE(objects["a"]);
    // Together with the 0.4 before, this makes 0.54 seconds of game time.
    Step(0.14);
    EXPECT_FALSE(objects["a"]);
    Make("b");
    Destroy(objects["b"].Get(), std::nan(""));  // a delay of NaN counts as 0
    Step();
    EXPECT_FALSE(objects["b"]);
}

// ---- delayed calls ---------------------------------------------------------------------------------------

struct Caller : Recorder {
    void One() { Say("one"); }
    // Virtual, so that a call scheduled as `&Caller::Two` can be seen to reach the override in
    // LateCaller.
    virtual void Two() { Say("two"); }
    static void Describe(Class<Caller>& c) {
        c.Name("TestCaller").Method("One", &Caller::One).Method("Two", &Caller::Two);
    }
};
struct LateCaller : Caller {
    void Two() override { Say("late two"); }
    static void Describe(Class<LateCaller>& c) { c.Name("TestLateCaller").Base<Caller>(); }
};

struct CallTest : ObjectTest {
    void SetUp() override {
        ObjectTest::SetUp();
        Classes().Add<Caller>();
        Classes().Add<LateCaller>();
        a = Make("a")->Add<LateCaller>();
        b = Make("b")->Add<Caller>();
        a->SetEnabled(false);  // delayed calls run on disabled components, too
        b->object()->SetActive(false);
        // Drops the callbacks from creating, disabling and deactivating the two.
        Taken();
    }
    Caller *a, *b;
};

TEST_F(CallTest, CallsRunInOrderOfTheirTimeAndNeverInTheFrameThatScheduledThem) {
    a->Call<&Caller::One>(0.05);
    b->Call<&Caller::One>(0.01);
    a->Call("Two", 0.01);
    EXPECT_TRUE(a->IsCallPending<&Caller::Two>());
    // A single frame of 0.1 seconds makes all three calls due at once. They run by time, 0.01
    // before 0.05, and the two at 0.01 in the order they were scheduled.
    Step(0.1, 0.1);
    EXPECT_EQ(Taken(), (List{"b:one", "a:late two", "a:one"}));
    EXPECT_FALSE(a->IsCallPending("Two"));
    // A call with no delay that is made from within a delayed call waits for the next frame, so
    // calls that schedule each other can't keep a frame from ending.
    reactions["a:one"] = [&] { b->Call<&Caller::One>(0); };
    a->Call<&Caller::One>(0.000001);
    Step();
    EXPECT_EQ(Taken(), List{"a:one"});
    Step();
    EXPECT_EQ(Taken(), List{"b:one"});
    b->Call<&Caller::One>(std::nan(""));
    Step();
    EXPECT_EQ(Taken(), List{"b:one"});
}

TEST_F(CallTest, CancellingRemovesAllCallsOfTheMethodOnThisComponentOnly) {
    for (int i = 0; i < 2; ++i) a->Call<&Caller::One>(0), a->Call<&Caller::Two>(0), b->Call<&Caller::One>(0);
    a->CancelCalls<&Caller::One>();
    Step();
    // Six calls were scheduled and the two of One on `a` are gone. The others keep their order.
    EXPECT_EQ(Taken(), (List{"a:late two", "b:one", "a:late two", "b:one"}));
    a->Call<&Caller::One>(0);
    a->CallEvery<&Caller::Two>(0, 1);
    a->CancelCalls();
    b->Call<&Caller::One>(1);
    // Replaces the waiting call instead of adding one, so "b:one" appears once in the two seconds
    // below.
    b->RestartCall<&Caller::One>(0);
    DestroyNow(a->object());
    Step(2);
    // `a` was disabled in SetUp, so it has no deactivate left to get.
    EXPECT_EQ(Taken(), (List{"a:remove", "b:one"}));
}

TEST_F(CallTest, RepeatedCallsKeepTheirIntervalAndMayCancelThemselves) {
    b->CallEvery<&Caller::One>(0, 0.25);
    Step(1, 0.125);  // due at 0, 0.25, 0.5, 0.75, 1
    EXPECT_EQ(Taken().size(), 5u);
    // Cancels the repetition from within its own call. It must not be scheduled again afterwards,
    // so only "two" follows.
    reactions["b:one"] = [&] { b->CancelCalls<&Caller::One>(), b->Call<&Caller::Two>(0); };
    Step(1, 0.1);
    EXPECT_EQ(Taken(), (List{"b:one", "b:two"}));
}

TEST_F(CallTest, CallsPauseWithGameTimeAndEndWithTheirObject) {
    a->Call<&Caller::One>(0);
    b->Call<&Caller::One>(0);
    Clock::SetScale(0);
    Step(1);
    EXPECT_EQ(Taken(), List{});
    Clock::SetScale(1);
    // Both calls are due in this frame, but the first destroys the target of the second, which
    // then must not run.
    reactions["a:one"] = [&] { DestroyNow(b->object()); };
    Step();
    EXPECT_EQ(Taken(), (List{"a:one", "b:remove"}));
    a->Call("Three", 0);
    EXPECT_FALSE(a->object()->Add("Nothing"));
    // One error for the unknown method and one for the unknown class.
    ExpectErrors(2);
}

// ---- copies ----------------------------------------------------------------------------------------------

struct Linked : Recorder {
    int number = 0;
    int scratch = 0;
    Ref<SceneObject> inside, outside;
    std::vector<Ref<Linked>> others;
    void OnWake() override { Say(("wake" + std::to_string(number)).c_str()); }
    static void Describe(Class<Linked>& c) {
        c.Name("TestLinked");
        // Members marked Template are carried over to copies, while `scratch`, marked Field,
        // starts with its default in each copy.
        MEMBERS(c, Template, number, inside, outside, others);
        MEMBERS(c, Field, scratch);
    }
};

TEST_F(ObjectTest, CopiesKeepFieldsAndReferToObjectsInsideTheCopy) {
    Classes().Add<Linked>();
    SceneObject* a = Make("a");
    a->tag = "npc";
    a->node()->SetPosition({1, 2, 3});
    a->node()->SetEulerAngles({0, 90, 0});
    a->node()->SetLocalScale({1, 2, 1});
    auto* linked = a->Add<Linked>();
    auto* below = Make("a/b")->Add<Linked>();
    linked->number = 7;
    linked->scratch = 8;
    linked->inside = below->object();
    linked->outside = Make("far");
    linked->others = {linked, below, nullptr};
    // An inactive child keeps this state in the copy, so its component doesn't wake there.
    objects["a/b"]->SetActive(false);
    // Takes its own copy of the tree, so it can outlive `a`. Searches such as FindAny don't see
    // what is inside.
    Template stored(a);
    EXPECT_EQ(FindAny<Linked>(), linked);
    DestroyNow(a);
    EXPECT_FALSE(Find("a"));
    EXPECT_FALSE(FindAny<Linked>());
    stored.Root()->Get<Linked>()->number = 9;  // changes to a template appear in its copies
    Taken();

    SceneObject* copy = Instantiate(stored.Root());
    EXPECT_EQ(Taken(), (List{"a(Clone):wake9", "a(Clone):activate"}));
    EXPECT_EQ(copy->name, "a" + std::string(kCopySuffix));
    EXPECT_EQ(copy->tag, "npc");
    EXPECT_EQ(copy->node()->position(), Vec3(1, 2, 3));
    auto* twin = copy->Get<Linked>();
    EXPECT_EQ(twin->scratch, 0);
    // A reference to something inside the copied tree is turned to its counterpart in the copy.
    // One to an object outside still points to that object.
    EXPECT_EQ(twin->inside.Get(), copy->node()->Child("b")->Owner());
    EXPECT_EQ(twin->outside.Get(), objects["far"].Get());
    ASSERT_EQ(twin->others.size(), 3u);
    EXPECT_EQ(twin->others[0].Get(), twin);
    EXPECT_EQ(twin->others[1].Get(), twin->inside->Get<Linked>());

    Node* parent = Make("parent")->node();
    parent->SetPosition({10, 0, 0});
    Taken();
    SceneObject* asleep = Instantiate(copy, {.parent = parent, .active = false});
    EXPECT_EQ(Taken(), List{});
    // The copy keeps its local position, so it stands at (11, 2, 3). The point (0, 1, 1) is scaled
    // to (0, 2, 1), turned by 90 degrees to (1, 2, 0), and ends at (12, 4, 3).
    EXPECT_LT(Distance(asleep->node()->ToWorld({0, 1, 1}), {12, 4, 3}), 1e-5f);
    // With keepWorld the parent's offset of 10 has no effect, and a position given explicitly
    // counts in the world as well.
    EXPECT_EQ(Instantiate(copy, {.parent = parent, .keepWorld = true})->node()->position(), Vec3(1, 2, 3));
    EXPECT_EQ(Instantiate(copy, {.parent = parent, .position = Vec3(5)})->node()->position(), Vec3(5));
}

struct Entry : Shared {
    int id = 0;
    Ref<Node> place;
    std::shared_ptr<Entry> next;
    static void Describe(Class<Entry>& c) {
        c.Name("ObjectTestEntry").Constructor<>();
        MEMBERS(c, Template, id, place, next);
    }
};
struct Holder : Component {
    std::shared_ptr<Entry> first;
    std::vector<std::shared_ptr<Entry>> entries;
    std::map<int, Ref<Node>> places;
    std::string order;
    int a() const { return 0; }
    void SetA(int) { order += "a"; }
    void SetZ(int) { order += "z"; }
    static void Describe(Class<Holder>& c) {
        c.Name("ObjectTestHolder").Base<Component>();
        MEMBERS(c, Template, first, entries, places);
        // The setters note the order in which they are called. "z" is described first, so a copy
        // has to give "za", which sorting by name would not.
        c.Property("z", &Holder::a, &Holder::SetZ, kAll).Property("a", &Holder::a, &Holder::SetA, kAll);
    }
};
struct Undescribed : Holder {};
struct LastEntry : Entry {
    static void Describe(Class<LastEntry>& c) { c.Name("ObjectTestLastEntry").Base<Entry>().Constructor<>(); }
};

TEST_F(ObjectTest, CopiesGetTheirOwnRecords) {
    Classes().Add<Entry>();
    Classes().Add<LastEntry>();
    Classes().Add<Holder>();
    Holder* holder = Make("a")->Add<Undescribed>();  // without a description of its own: that of `Holder` is used
    Node* below = Make("a/b")->node();
    holder->first = std::make_shared<Entry>();
    holder->first->id = 7;
    holder->first->place = below;
    // A record that refers to itself: copying must notice that it has been here before, or it
    // would never end.
    holder->first->next = holder->first;
    // The list holds a record that `first` shares, a null pointer and an object of a derived
    // class.
    holder->entries = {holder->first, nullptr, std::make_shared<LastEntry>()};
    holder->entries[2]->place = below;
    holder->places[3] = below;

    SceneObject* copy = Instantiate(objects["a"].Get());
    auto* twin = copy->Get<Undescribed>();
    ASSERT_TRUE(twin->first);
    EXPECT_NE(twin->first, holder->first);
    EXPECT_EQ(twin->first->id, 7);
    EXPECT_EQ(twin->first->place.Get(), copy->node()->Child("b"));
    EXPECT_EQ(twin->first->next, twin->first);
    // The shared record must be copied once, so that both places point to the same new one. The
    // last element is compared with itself here and checked by the next line.
    EXPECT_EQ(twin->entries, (std::vector{twin->first, std::shared_ptr<Entry>(), twin->entries[2]}));
    EXPECT_EQ(twin->entries[2]->place.Get(), copy->node()->Child("b"));
    EXPECT_EQ(holder->entries[2]->place.Get(), below);
    EXPECT_EQ(twin->places.at(3).Get(), copy->node()->Child("b"));
    EXPECT_EQ(twin->order, "za");
    // Breaks the circles, since records that own themselves would never be freed.
    for (auto& entry : {holder->first, twin->first}) entry->next = nullptr;
}

TEST_F(ObjectTest, ComponentsInTemplatesNeverGetCallbacks) {
    Template stored("t");
    auto* r = stored.Root()->Add<Recorder>();
    NewObject("below", stored.Root()->node())->Add<Recorder>();
    stored.Root()->SetActive(false);
    stored.Root()->SetActive(true);
    r->SetEnabled(false);
    DestroyNow(r);
    DestroyNow(stored.Root()->node()->Child("below")->Owner());
    // A live object can't be moved into a template. The attempt is logged, and the object stays
    // where it was.
    Make("live")->node()->SetParent(stored.Root()->node());
    EXPECT_FALSE(objects["live"]->InTemplate());
    Step();
    EXPECT_EQ(Taken(), List{});
    ExpectErrors(1);
}

TEST_F(ObjectTest, DestructorsInATemplateMayDestroyOtherPartsOfIt) {
    Template stored("t");
    // There is nothing to compare here. When `stored` goes out of scope, the destructor in "first"
    // destroys "second" while the template itself is being taken apart.
    auto* owner = NewObject("first", stored.Root()->node())->Add<Owner>();
    owner->owned = NewObject("second", stored.Root()->node());
    NewObject("third", stored.Root()->node())->Add<Recorder>();
}

// ---- the tree and its searches ---------------------------------------------------------------------------

TEST_F(ObjectTest, SetParentKeepsTheWorldPositionOrTheLocalOne) {
    Node* a = Make("a")->node();
    Node* b = Make("b")->node();
    a->SetPosition({1, 0, 0});
    a->SetEulerAngles({0, 90, 0});
    a->SetLocalScale({2, 2, 2});
    b->SetPosition({1, 0, 4});
    // The world position stays, so the local one is computed: the offset (0, 0, 4) is turned back
    // by 90 degrees to (-4, 0, 0) and divided by the scale of 2.
    b->SetParent(a);
    EXPECT_LT(Distance(b->position(), {1, 0, 4}), 1e-5f);
    EXPECT_LT(Distance(b->localPosition(), {-2, 0, 0}), 1e-5f);
    EXPECT_LT(Distance(b->lossyScale(), {1, 1, 1}), 1e-5f);
    // With false the local values stay as they are, so the old local position (-2, 0, 0) becomes
    // the world position.
    b->SetParent(nullptr, false);
    EXPECT_LT(Distance(b->position(), {-2, 0, 0}), 1e-5f);
    // Attach puts the node right at its new parent and resets the local scale to 1.
    Attach(b, a);
    EXPECT_EQ(b->position(), Vec3(1, 0, 0));
    EXPECT_EQ(b->localScale(), Vec3(1));
    // `b` is below `a`, so this would close a circle. It is refused with an error.
    a->SetParent(b);
    EXPECT_EQ(a->Parent(), nullptr);
    ExpectErrors(1);
}

TEST_F(ObjectTest, ChildrenCanChangeTheirOrder) {
    const Node* parent = Make("p")->node();
    for (const char* path : {"p/a", "p/b", "p/c"}) Make(path);
    // Each case starts from the order the one before it left. An index beyond the end means the
    // last place, as in "cba" to "bac", and a negative one the first.
    const std::tuple<const char*, int, const char*> cases[] = {
        {"p/c", 0, "cab"}, {"p/c", 1, "acb"}, {"p/a", 2, "cba"}, {"p/c", 99, "bac"}, {"p/a", -1, "abc"}};
    for (const auto& [path, index, expected] : cases) {
        objects[path]->node()->SetSiblingIndex(index);
        std::string order;
        for (const auto& child : parent->Children()) order += child->Name();
        EXPECT_EQ(order, expected);
    }
}

TEST_F(ObjectTest, NodesLookAtPointsAndCircleAroundThem) {
    Node* wagon = Make("wagon")->node();
    wagon->SetPosition({3, 1, -2});
    wagon->SetEulerAngles({20, 130, 0});
    Node* gun = Make("gun")->node();
    gun->SetParent(wagon, false);
    gun->SetLocalPosition({0, 2, 1});
    const Vec3 target(10, 5, 7);
    gun->LookAt(target);
    const Vec3 way = target - gun->position();
    // A point straight ahead of the gun, as far away as the target, has to coincide with the
    // target.
    EXPECT_LT(Distance(gun->ToWorld({0, 0, Length(way)}), target), 1e-4f);
    wagon->RotateAround(target, {0, 1, 0}, 90);  // the gun still points at the target
    // Seen from the target, the wagon is at (-7, -4, -9). A quarter turn about the vertical axis
    // makes that (-9, -4, 7), which is (1, 1, 14) in the world.
    EXPECT_LT(Distance(wagon->position(), {1, 1, 14}), 1e-4f);
    EXPECT_LT(Distance(gun->ToWorld({0, 0, Length(way)}), target), 1e-4f);
}

TEST_F(ObjectTest, NodesTurnAroundTheirOwnAxesOrThoseOfTheScene) {
    for (const auto& [own, ahead] : {std::pair(true, Vec3(0, -1, 0)), {false, Vec3(1, 0, 0)}}) {
        Node* plane = NewObject("plane")->node();
        plane->SetEulerAngles({0, 0, -90});  // its top points to the right
        // The node's own vertical axis points along the world's x axis, so turning about it tips
        // the nose down. About the axis of the scene the same angles turn it to the right.
        plane->Rotate({0, 90, 0}, own);
        EXPECT_LT(Distance(plane->forward(), ahead), 1e-5f) << plane->forward().x << plane->forward().y;
    }
}

TEST_F(ObjectTest, ManyRotationsDoNotChangeDistances) {
    SceneObject* wheel = NewObject("wheel");
    SceneObject* rim = NewObject("rim", wheel->node());
    rim->node()->SetLocalPosition({3, 0, 0});
    wheel->node()->SetLocalRotation(Quat(0, 0, 0, 0));  // isn't a rotation, and has no effect
    // Each rotation adds a little rounding error. If the errors built up in the rotation, they
    // would show as a change in the distance of the child.
    for (int i = 0; i < 300000; ++i) wheel->node()->Rotate({0.3f, 1.7f, 0.9f});
    EXPECT_NEAR(Length(rim->node()->position()), 3, 0.001);
}

TEST_F(ObjectTest, EachSearchFollowsItsOwnRules) {
    for (const char* path : {"off", "off/arm", "r", "r/arm", "r/arm/hand", "r/leg", "r/leg/hand", "r/leg/arm"})
        Make(path);
    objects["off"]->SetActive(false);
    objects["r/arm"]->SetActive(false);
    objects["r/leg"]->tag = "npc";
    Node* root = objects["r"]->node();
    Node* hand = objects["r/leg/hand"]->node();
    // Find and FindTagged return objects, while the others return nodes. This brings them to one
    // type and passes null on.
    auto owner = [](SceneObject* object) { return object ? object->node() : nullptr; };
    struct Case {
        const char* name;
        Node* found;
        const char* expected;
    };
    // The names "arm" and "hand" occur several times, so each case shows which match wins: Find
    // skips whatever is inactive by itself or through a parent, Child goes exactly one step per
    // part of the path, and FindBelow and FindActiveBelow may return the start node itself.
    for (auto [name, found, expected] : {
             Case{"Find", owner(Find("arm")), "r/leg/arm"},
             Case{"Find path", owner(Find("r/leg/hand")), "r/leg/hand"},
             Case{"Find path below a root only", owner(Find("leg/hand")), nullptr},
             Case{"Find inactive path", owner(Find("r/arm/hand")), nullptr},
             Case{"FindTagged", owner(FindTagged("npc")), "r/leg"},
             Case{"Child", root->Child("arm"), "r/arm"},
             Case{"Child path", root->Child("arm/hand"), "r/arm/hand"},
             Case{"Child is direct", root->Child("hand"), nullptr},
             Case{"Child is never itself", root->Child("r"), nullptr},
             Case{"DeepFindChild", root->DeepFindChild("hand"), "r/arm/hand"},
             Case{"DeepFindChild path", root->DeepFindChild("leg/arm"), "r/leg/arm"},
             Case{"DeepFindChild prefers the nearer", objects["r/leg"]->node()->DeepFindChild("arm"), "r/leg/arm"},
             Case{"FindActiveBelow", root->FindActiveBelow("hand"), "r/leg/hand"},
             Case{"FindActiveBelow itself", root->FindActiveBelow("r"), "r"},
             Case{"FindBelow", root->FindBelow("hand"), "r/arm/hand"},
             Case{"FindBelow itself", root->FindBelow("r"), "r"},
             Case{"FindAbove", hand->FindAbove("r"), "r"},
             Case{"FindAbove is never itself", hand->FindAbove("hand"), nullptr},
             Case{"Root", hand->Root(), "r"},
         })
        EXPECT_EQ(found, expected ? objects.at(expected)->node() : nullptr) << name;
    SceneObject* awake = NewObject("arm", root);  // `Find` skips the inactive "arm" before it
    EXPECT_EQ(Find("r/arm"), awake);
}

TEST_F(ObjectTest, CallbacksOfEachComponentMayChangeTheScene) {
    for (const char* name : {"a", "b", "c"}) Record(name);
    List visited;
    EachComponent([&](Component& c) {
        visited.push_back(c.object()->name);
        // Enough new objects to make a growing list move its storage while it is being visited.
        // They aren't visited in this pass, and "b", destroyed before its turn, isn't either.
        for (int i = 0; i < 300; ++i) NewObject("new")->Add<Recorder>();
        DestroyNow(objects["b"].Get());
        return true;
    });
    EXPECT_EQ(visited, (List{"a", "c"}));
}

TEST_F(ObjectTest, PersistingTwiceChangesNothing) {
    SceneObject* first = Make("twin");
    Persist(first);
    Persist(Make("twin"));
    // Persisting again must not move `first` behind its twin, or Find would return the other one.
    Persist(first);
    EXPECT_EQ(Find("twin"), first);
}

struct Speaker {
    virtual ~Speaker() = default;
};
// Speaker is no component, so a search for it has to test the actual object for that base.
struct Talking : Early, Speaker {};

TEST_F(ObjectTest, ComponentsAreFoundByBaseClassAndInterface) {
    SceneObject* a = Make("a");
    auto* early = a->Add<Early>();
    auto* talking = a->Add<Talking>();
    early->SetEnabled(false);
    // Disabled components are found, too, and the one added first wins.
    EXPECT_EQ(a->Get<Recorder>(), early);
    EXPECT_EQ(a->Get<Speaker>(), talking);
    EXPECT_EQ(a->GetOrAdd<Talking>(), talking);
    EXPECT_EQ(a->GetAll<Recorder>().size(), 2u);
    Record("a/b");
    Make("a/b/c");
    objects["a/b"]->SetActive(false);
    // By default inactive objects are skipped, which leaves out the recorder on "b" but not the
    // disabled one on `a`.
    EXPECT_EQ(a->AllBelow<Recorder>().size(), 2u);
    EXPECT_EQ(a->AllBelow<Recorder>(SceneObject::Which::All).size(), 3u);
    EXPECT_EQ(objects["a/b/c"]->GetAbove<Speaker>(), talking);
    // `a` itself carries two recorders, so the null result shows that with true the search starts
    // above it.
    EXPECT_EQ(a->GetAbove<Recorder>(true), nullptr);
    Ref<Speaker> speaker = a->Get<Speaker>();
    DestroyNow(a);
    EXPECT_FALSE(speaker);
}

// ---- scenes, pausing, quitting ---------------------------------------------------------------------------

struct SceneTest : ObjectTest {
    void SetUp() override {
        ObjectTest::SetUp();
        RegisterScene("next", [] { NewObject("new")->Add<Recorder>(); });
        RegisterScene("other", [] { NewObject("other")->Add<Recorder>(); });
        SceneLoaded().Add(loaded);
    }
    void TearDown() override {
        SceneLoaded().Remove(loaded);
        ObjectTest::TearDown();
    }
    // Kept as a member because Remove needs a delegate equal to the one that was added.
    Delegate<void(const std::string&)> loaded = [](const std::string& name) { Note("loaded " + name); };
};

TEST_F(SceneTest, TheNewSceneIsActiveBeforeTheOldOneIsRemoved) {
    SceneObject* old = Record("old")->object();
    old->tag = "MainCamera";
    old->Add<Camera>();
    old->Add<BoxCollider>();
    Persist(Record("kept")->object());
    Step();
    Taken();
    bool hidden = false;
    // Runs between the activation of the new scene and the removal of the old one. The old objects
    // still exist, but neither searches nor the camera nor raycasts may find them.
    reactions["loaded next"] = [&] {
        hidden = !Find("old") && Find("new") && Find("kept") && !Camera::Main() &&
                 !Physics::Raycast({0, 9, 0}, {0, -1, 0});
    };
    LoadScene("next");
    EXPECT_EQ(ActiveScene(), "");
    Step();
    EXPECT_EQ(ActiveScene(), "next");
    EXPECT_TRUE(hidden);
    EXPECT_EQ(Taken(), (List{"old:tick", "kept:tick", "new:wake", "new:activate", "loaded next", "old:deactivate",
                             "old:remove"}));
    // A persistent object belongs to no scene, so its scene name is empty.
    EXPECT_EQ(objects["kept"]->node()->Root()->Owner()->SceneName(), "");
    Step();
    EXPECT_EQ(Taken(), (List{"new:begin", "kept:tick", "new:tick"}));
}

TEST_F(SceneTest, TheLastRequestedSceneIsLoaded) {
    std::shared_ptr<SceneLoad> load;
    Record("a");
    reactions["a:tick"] = [&] { load = LoadSceneAsync("next"); };
    Step();
    EXPECT_EQ(ActiveScene(), "");  // never changes in the frame of the request
    EXPECT_FALSE(load->done);
    // A newer request replaces the waiting one, whose `load` then counts as done and failed. The
    // request after it replaces this one in turn.
    LoadScene("next");
    LoadScene("other");
    EXPECT_TRUE(load->done && load->failed);
    Step();
    EXPECT_EQ(ActiveScene(), "other");
    load = LoadSceneAsync("next");
    Step(0.06);
    EXPECT_TRUE(load->done && !load->failed);
    EXPECT_EQ(load->progress, 1);
    EXPECT_EQ(ActiveScene(), "next");
    LoadScene("nowhere");
    EXPECT_TRUE(LoadSceneAsync("nowhere")->failed);
    Step(0.06);
    EXPECT_EQ(ActiveScene(), "next");
    // Each of the two requests for the unknown scene is logged, and the active scene stays.
    ExpectErrors(2);
}

TEST_F(SceneTest, OnRemoveMayRequestAnotherScene) {
    Record("old");
    // Comes while the change to "next" is still going on. It must neither disturb that change nor
    // get lost, so it takes effect one frame later.
    reactions["old:remove"] = [] { LoadScene("other"); };
    LoadScene("next");
    Step();
    EXPECT_EQ(ActiveScene(), "next");
    Step();
    EXPECT_EQ(ActiveScene(), "other");
}

TEST_F(SceneTest, NothingTicksDuringAPause) {
    Record("a");
    Step();
    Taken();
    SetPaused(true);
    // Repeating the state brings no second OnPause.
    SetPaused(true);
    Step(1);
    Post([] { SetPaused(false); });  // posted actions run during a pause, too
    Step();
    EXPECT_EQ(Taken(), (List{"a:pause", "a:resume", "a:tick"}));
    // Quitting has to work during a pause as well, although nothing ticks.
    SetPaused(true);
    Quit();
    Step();
    EXPECT_TRUE(HasQuit());
}

struct Counter : Component {
    int frames = 0;
    double seconds = 0;
    void OnLateTick() override {
        seconds += Clock::UnscaledDelta();
        if (++frames == 6) Quit();
    }
};

TEST_F(SceneTest, FramesFollowTheRealTimeUntilTheClientQuits) {
    auto* counter = Make("a")->Add<Counter>();
    int frames = 0;
    double seconds = 0;
    // Copies the totals during OnQuit, because the counter is gone by the time RunFrames returns.
    reactions["a:quit"] = [&] { frames = counter->frames, seconds = counter->seconds; };
    counter->object()->Add<Recorder>();
    SetFrameRate(1000);
    const auto start = std::chrono::steady_clock::now();
    RunFrames();
    const std::chrono::duration<double> passed = std::chrono::steady_clock::now() - start;
    SetFrameRate(0);
    EXPECT_EQ(frames, 6);
    EXPECT_GT(seconds, 0);
    // The frame times add up to no more than the time that really passed, so no frame may be
    // counted twice or too long.
    EXPECT_LE(seconds, passed.count());
}

TEST_F(SceneTest, TheRealClocksNeverGoBack) {
    Clock::SetSources({}, {});
    double time = Clock::RealTime();
    const std::int64_t start = Clock::UtcTicks();
    std::int64_t ticks = start;
    EXPECT_TRUE(kit::WaitFor([&] {
        const double nextTime = Clock::RealTime();
        const std::int64_t nextTicks = Clock::UtcTicks();
        // The exchange stores the new reading and returns the one before it, so each round
        // compares two neighbouring readings.
        EXPECT_GE(nextTime, std::exchange(time, nextTime));
        EXPECT_GE(nextTicks, std::exchange(ticks, nextTicks));
        return ticks > start + 10000;  // 1 ms
    }));
}

TEST_F(SceneTest, QuittingCallsOnQuitThenRemovesPersistentObjectsLast) {
    Persist(Record("kept")->object());
    Record("a");
    Step();
    Taken();
    // Creates an object while the scene is being taken apart. It still has to be removed before
    // quitting is complete.
    reactions["a:remove"] = [&] { Record("made late"); };
    Quit();
    EXPECT_TRUE(Quitting());
    // Quit only makes the request, and the next frame carries it out.
    EXPECT_FALSE(HasQuit());
    Step();
    EXPECT_TRUE(HasQuit());
    // All get OnQuit before the first is removed. The objects of the scene go first, then the
    // persistent one, and the late arrival last.
    EXPECT_EQ(Taken(), (List{"kept:tick", "a:tick", "a:quit", "kept:quit", "a:deactivate", "a:remove",
                             "made late:wake", "made late:activate", "kept:deactivate", "kept:remove",
                             "made late:deactivate", "made late:remove"}));
    // After quitting, another step finds nothing left to call.
    Step();
    EXPECT_EQ(Taken(), List{});
}

}  // namespace
