/*
 * Checks when components hear about waking, activation, frames and removal, and in which order.
 * `Recorder` appends "name:event" to the shared list `calls`, and `Taken` returns that list and
 * empties it, so an expectation covers just what happened since the previous `Taken`. `Step` moves
 * the world on, while `SetActive` acts at once. `SetUp` clears the list because it is a global
 * that outlives a single test.
 */
#include "engine/class.h"
#include "engine/routine.h"
#include "engine/scene.h"
#include "kit/world.h"

using namespace engine;

namespace {

std::vector<std::string> calls;

struct Recorder : Component {
    std::string label = "r";
    void Note(const char* what) { calls.push_back(label + ":" + what); }
    // The comma operator sets the label before `Note` reads it, so even the wake entry carries the
    // object's name.
    void OnWake() override { label = object()->name, Note("wake"); }
    void OnActivate() override { Note("activate"); }
    void OnDeactivate() override { Note("deactivate"); }
    void OnBegin() override { Note("begin"); }
    void OnTick() override { Note("tick"); }
    void OnRemove() override { Note("remove"); }
    void Later() { Note("later"); }
    Routine Walk() {
        Note("one");
        co_await NextFrame();
        Note("two");
        co_await Seconds(0.1);
        Note("three");
    }
};

struct ObjectTest : World {
    void SetUp() override {
        World::SetUp();
        calls.clear();
    }
    std::vector<std::string> Taken() { return std::exchange(calls, {}); }
};
using List = std::vector<std::string>;

TEST_F(ObjectTest, ActivationIsSynchronousInTwoPasses) {
    SceneObject* a = NewObject("a");
    a->SetActive(false);
    a->Add<Recorder>();
    SceneObject* b = NewObject("b", a->node());
    b->Add<Recorder>();
    EXPECT_EQ(Taken(), List{});
    a->SetActive(true);
    EXPECT_EQ(Taken(), (List{"a:wake", "b:wake", "a:activate", "b:activate"}));
    a->SetActive(false);
    EXPECT_EQ(Taken(), (List{"a:deactivate", "b:deactivate"}));
    Step();
    EXPECT_EQ(Taken(), List{});
    a->SetActive(true);
    Step();
    // The first activation ended before a `Step`, so begin is still due here, while wake isn't
    // repeated.
    EXPECT_EQ(Taken(), (List{"a:activate", "b:activate", "a:begin", "b:begin", "a:tick", "b:tick"}));
}

TEST_F(ObjectTest, DelayedCallsNeverRunInTheFrameThatScheduledThem) {
    auto* r = NewObject("a")->Add<Recorder>();
    r->Call<&Recorder::Later>(0);
    EXPECT_TRUE(r->IsCallPending<&Recorder::Later>());
    r->object()->SetActive(false);
    Taken();
    Step();
    // The object was put to sleep before the frame, and the delayed call still runs.
    EXPECT_EQ(Taken(), List{"a:later"});
    EXPECT_FALSE(r->IsCallPending("Later"));
}

TEST_F(ObjectTest, RoutinesEndWhenTheirObjectSleeps) {
    auto* r = NewObject("a")->Add<Recorder>();
    Taken();
    RoutineHandle walk = r->Run(r->Walk());
    EXPECT_EQ(Taken(), List{"a:one"});
    r->SetEnabled(false);
    Taken();
    Step();
    // Disabling the component stops its ticks but not its routine; putting the object to sleep
    // ends it.
    EXPECT_EQ(Taken(), List{"a:two"});
    r->object()->SetActive(false);
    EXPECT_FALSE(walk.Running());
    r->object()->SetActive(true);
    Step(1);
    EXPECT_EQ(Taken(), List{});
}

TEST_F(ObjectTest, DestroyWaitsForTheEndOfTheFrame) {
    auto* r = NewObject("a")->Add<Recorder>();
    Ref<Recorder> ref = r;
    Step();
    Taken();
    Destroy(r->object());
    EXPECT_TRUE(ref);
    EXPECT_TRUE(Find("a"));
    Step();
    EXPECT_EQ(Taken(), (List{"a:tick", "a:deactivate", "a:remove"}));
    EXPECT_TRUE(ref == nullptr);
    // A reference to a destroyed object equals null but still counts as set, which tells it from
    // one that was never assigned.
    EXPECT_TRUE(ref.IsSet());
    EXPECT_FALSE(Find("a"));
    EXPECT_THROW(ref->Later(), NullReference);
}

TEST_F(ObjectTest, TheNewSceneListensBeforeTheOldOneLeaves) {
    RegisterScene("next", [] { NewObject("new")->Add<Recorder>(); });
    NewObject("old")->Add<Recorder>();
    Taken();
    LoadScene("next");
    EXPECT_EQ(ActiveScene(), "");
    Step();
    EXPECT_EQ(ActiveScene(), "next");
    // The old scene still gets its full frame before the switch.
    EXPECT_EQ(Taken(), (List{"old:begin", "old:tick", "new:wake", "new:activate", "old:deactivate", "old:remove"}));
    Step();
    EXPECT_EQ(Taken(), (List{"new:begin", "new:tick"}));
}

}  // namespace
