/*
 * Runs coroutines on components of a small test world and checks when they resume, what ends them
 * and whether their frames are freed. The routines write words to the shared list `said`, and
 * their Holder locals count in `held`, so a test can compare the order of events and the number of
 * living coroutine frames. Run carries a routine to its first wait, and the Step calls after it
 * continue it frame by frame. A test starts with an empty list and one walker from SetUp, and
 * TearDown demands that no holder is left once the world is gone.
 */
#include "engine/objects/routine.h"

#include "engine/objects/class.h"
#include "engine/objects/post.h"
#include "engine/objects/scene.h"
#include "engine/services/web.h"
#include "engine/services/worker.h"
#include "kit/world.h"
#include "sample_servers/http_server.h"

using namespace engine;

namespace {

std::vector<std::string> said;
int held = 0;  // number of Holders that running routines keep alive

// As a local of a coroutine it is destroyed with the coroutine's frame. Don't copy it: a copy
// would count down without having counted up.
struct Holder {
    Holder() { ++held; }
    ~Holder() { --held; }
};

struct Walker : Component {
    // Called by Acts and StopsBeforeInner in the middle of a step, so a test can act while the
    // routine itself is executing. Set it before running either of them, as calling an empty
    // std::function throws.
    std::function<void()> inside;
    void Say(const std::string& what) { said.push_back(what); }

    Routine Waits(Wait wait) {
        Holder holder;
        Say("start");
        co_await wait;
        Say("end");
    }
    Routine Inner() {
        Holder holder;
        co_await NextFrame();
        Say("inner");
    }
    Routine Outer() {
        Holder holder;
        co_await Inner();
        Say("outer");
    }
    Routine Throws() {
        Holder holder;
        co_await NextFrame();
        throw std::runtime_error("inside");
    }
    Routine Catches() {
        try {
            co_await Throws();
        } catch (const std::runtime_error& error) {
            Say(error.what());
        }
        // This second throw is outside the try block, so it ends the routine and is the one error
        // that gets logged.
        co_await Throws();
        Say("never");
    }
    Routine Acts() {
        Holder holder;
        co_await NextFrame();
        inside();
        Say("acted");
        co_await NextFrame();
        Say("never");
    }
    Routine StopsBeforeInner() {
        Holder holder;
        co_await NextFrame();
        inside();
        co_await Inner();
    }
    // The unnamed argument lives in the coroutine frame, so it is released when the frame is
    // freed. The long wait makes sure that something else ends the routine.
    Routine Holds(std::shared_ptr<void>) { co_await Seconds(9); }
    Routine ByName() {
        Say("by name");
        co_await NextFrame();
        Say("later");
    }
    void OnTick() override { Say("tick"); }
    void OnLateTick() override { Say("late"); }
    static void Describe(Class<Walker>& c) { c.Name("TestWalker").Method("ByName", &Walker::ByName); }
};

// The arguments are taken by value because the frame must own them across the wait; the walker may
// be gone afterwards, hence the check.
Routine Free(Ref<Walker> walker, std::string text) {
    co_await NextFrame();
    if (walker) walker->Say(text);
}

using List = std::vector<std::string>;

struct RoutineTest : World {
    void SetUp() override {
        World::SetUp();
        Classes().Add<Walker>();
        walker = NewObject("w")->Add<Walker>();
        // Lets the new component pass its first frame, whose words are then thrown away.
        Step();
        said.clear();
    }
    void TearDown() override {
        World::TearDown();
        EXPECT_EQ(held, 0);
    }
    // Returns the words of the routines without those of the component's own ticks, and leaves the
    // list empty for the next check.
    List Taken() {
        std::erase(said, "tick");
        std::erase(said, "late");
        return std::exchange(said, {});
    }
    Ref<Walker> walker;
};

// Compares the raw list, ticks included, because the place of "end" between "tick" and "late"
// shows the phase in which the wait ended. Seconds(0.03) outlasts one step but not two, and with a
// time scale of 0 even Seconds(0) doesn't end.
TEST_F(RoutineTest, EachWaitEndsInItsPhase) {
    struct Case {
        const char* name;
        Wait wait;
        double scale;
        List first, second;
    };
    for (auto& [name, wait, scale, first, second] : {
             Case{"a frame", NextFrame(), 1, {"tick", "end", "late"}, {"tick", "late"}},
             Case{"a frame without game time", NextFrame(), 0, {"tick", "end", "late"}, {"tick", "late"}},
             Case{"no seconds", Seconds(0), 1, {"tick", "end", "late"}, {"tick", "late"}},
             Case{"seconds", Seconds(0.03), 1, {"tick", "late"}, {"tick", "end", "late"}},
             Case{"seconds without game time", Seconds(0), 0, {"tick", "late"}, {"tick", "late"}},
             Case{"the end of the frame", EndOfFrame(), 0, {"tick", "late", "end"}, {"tick", "late"}},
         }) {
        Clock::SetScale(float(scale));
        RoutineHandle handle = walker->Run(walker->Waits(wait));
        EXPECT_EQ(std::exchange(said, {}), List{"start"}) << name;
        EXPECT_TRUE(handle.Running());
        Step();
        EXPECT_EQ(std::exchange(said, {}), first) << name;
        Step();
        EXPECT_EQ(std::exchange(said, {}), second) << name;
        // The wait for seconds without game time is still pending here, so only Stop frees its
        // frame. The other routines have already ended, and stopping them again must do no harm.
        handle.Stop();
        EXPECT_EQ(held, 0);
        Clock::SetScale(1);
    }
}

TEST_F(RoutineTest, AnOuterRoutineContinuesWhenTheInnerOneEnds) {
    walker->Run(walker->Outer());
    // Run went through Outer into Inner up to its first wait, so both frames are alive. One step
    // then finishes both: the outer routine needs no frame of its own to continue.
    EXPECT_EQ(held, 2);
    Step();
    EXPECT_EQ(Taken(), (List{"inner", "outer"}));
}

TEST_F(RoutineTest, ErrorsReachTheAwaitingRoutine) {
    RoutineHandle handle = walker->Run(walker->Catches());
    Step(0.1);
    EXPECT_EQ(Taken(), List{"inside"});
    EXPECT_FALSE(handle.Running());
    ExpectErrors(1);
}

// Tries each act twice: between two frames, and from within the running routine Acts. The other
// routine just waits, so if one is left it is that one, and `handle` still runs only if both are
// left.
TEST_F(RoutineTest, RoutinesEndWhenStoppedDeactivatedOrDestroyed) {
    struct Case {
        const char* name;
        std::function<void(RoutineHandle&)> act;
        int left;  // how many of the two routines go on
    };
    const Case cases[] = {
        {"stopping the routine", [](RoutineHandle& h) { h.Stop(), h.Stop(); }, 1},
        {"stopping all routines", [&](RoutineHandle&) { walker->StopRoutines(); }, 0},
        {"deactivating the object", [&](RoutineHandle&) { walker->object()->SetActive(false); }, 0},
        {"deactivating the object for a moment",
         [&](RoutineHandle&) { walker->object()->SetActive(false), walker->object()->SetActive(true); }, 0},
        {"disabling the component", [&](RoutineHandle&) { walker->SetEnabled(false); }, 2},
        {"destroying the component", [&](RoutineHandle&) { DestroyNow(walker.Get()); }, 0},
        {"destroying the object", [&](RoutineHandle&) { DestroyNow(walker->object()); }, 0},
    };
    for (const Case& c : cases) {
        for (bool inside : {false, true}) {
            walker = NewObject("w")->Add<Walker>();
            Step();
            RoutineHandle handle;
            // Captures `handle` by reference because it is assigned after Run returns. Acts waits
            // a frame before it calls this, so the handle is set by then.
            walker->inside = [&] {
                if (inside) c.act(handle);
            };
            Ref<Walker> ref = walker;
            walker->Run(walker->Waits(Seconds(9)));
            handle = walker->Run(walker->Acts());
            if (inside) Step();
            if (!inside) c.act(handle);
            EXPECT_EQ(handle.Running(), c.left == 2) << c.name << inside;
            EXPECT_EQ(held, c.left) << c.name << inside;
            // Where the component survived the act, its object goes now, so that `held` is back at
            // 0 for the next pass.
            if (ref) DestroyNow(ref->object());
            Taken();
        }
    }
}

TEST_F(RoutineTest, ARoutineStoppedBeforeItAwaitsAnotherFreesBoth) {
    RoutineHandle handle;
    // The stop comes while the routine is executing, so it still goes on to create Inner's frame.
    // Neither frame may leak, and Inner must not speak.
    walker->inside = [&] { handle.Stop(); };
    handle = walker->Run(walker->StopsBeforeInner());
    Step(0.1);
    EXPECT_EQ(Taken(), List{});
}

TEST_F(RoutineTest, RoutinesMayRunOnAnotherComponentAndEndWithEitherOfTheTwo) {
    for (bool destroyOwner : {false, true}) {
        auto* other = NewObject("other")->Add<Walker>();
        walker = NewObject("w")->Add<Walker>();
        // Calling the method only creates the frame; the body doesn't start before Run. This
        // routine uses `walker` as its `this` but runs on `other`, so the loss of either must end
        // it.
        Routine unstarted = walker->Waits(NextFrame());
        EXPECT_EQ(Taken(), List{});
        RoutineHandle handle = other->Run(std::move(unstarted));
        DestroyNow((destroyOwner ? walker.Get() : other)->object());
        Step();
        EXPECT_EQ(Taken(), List{"start"});
        EXPECT_FALSE(handle.Running());
    }
    walker = NewObject("w")->Add<Walker>();
    Routine dropped = walker->Waits(NextFrame());
    (void)dropped;
}

// When a routine ends, the destructors of its arguments may destroy its component, or move objects away from it.
TEST_F(RoutineTest, DestructorsOfItsArgumentsMayDestroyOrMoveObjects) {
    // A shared_ptr calls its deleter even for a null pointer, so `act` runs when the last copy is
    // released.
    auto whenReleased = [](std::function<void()> act) {
        return std::shared_ptr<void>(nullptr, [act = std::move(act)](void*) { act(); });
    };
    using Destroyer = std::function<void(Walker*)>;
    // The walker may already be gone when this is called from a destructor, so it checks before
    // asking for the object.
    const Destroyer object = [](Walker* w) { DestroyNow(w ? w->object() : nullptr); };
    const Destroyer component = [](Walker* w) { DestroyNow(w); };
    for (const Destroyer& outside : {object, component})
        for (const Destroyer& inside : {object, component}) {
            walker = NewObject("w")->Add<Walker>();
            walker->Run(walker->Holds(whenReleased([&] { inside(walker.Get()); })));
            outside(walker.Get());
            EXPECT_FALSE(walker);
            Step();
        }
    walker = NewObject("w")->Add<Walker>();
    Ref<SceneObject> borrowed = NewObject("effect", walker->node());
    Node* pool = NewObject("pool")->node();
    // `borrowed` is a child of the object being destroyed. Its move to the pool happens while the
    // routine is being ended, and must come early enough to save it.
    walker->Run(walker->Holds(whenReleased([&] { borrowed->node()->SetParent(pool); })));
    DestroyNow(walker->object());
    Step();
    EXPECT_TRUE(borrowed && borrowed->Active());

    walker = NewObject("w")->Add<Walker>();
    walker->Run(walker->Holds(whenReleased([&] { walker->Run(walker->Outer()); })));
    DestroyNow(walker.Get());  // the new routine ends with the world at the latest
}

// `host->inside` destroys the component of `later`, which must not run then.
Routine EndsBefore(Ref<Walker> host, Routine later) {
    co_await NextFrame();
    host->inside();
    co_await std::move(later);
}

TEST_F(RoutineTest, NoStepRunsOnADestroyedComponent) {
    auto* other = NewObject("other")->Add<Walker>();
    Routine unstarted = walker->Waits(NextFrame());
    Routine nested = walker->Waits(NextFrame());
    other->inside = [&] { DestroyNow(walker.Get()); };
    // `nested` belongs to the walker but is awaited by a routine on `other`. The walker dies just
    // before the await, so neither "start" nor "end" may be said.
    RoutineHandle handle = other->Run(EndsBefore(other, std::move(nested)));
    Step();
    EXPECT_FALSE(handle.Running());
    EXPECT_FALSE(other->Run(std::move(unstarted)).Running());
    EXPECT_EQ(Taken(), List{});
    ExpectErrors(1);
}

TEST_F(RoutineTest, AnErrorIsLoggedEvenIfTheRoutineWasStopped) {
    // Deactivating the object stops the routine while it executes, and the exception leaves it
    // only afterwards.
    walker->inside = [&] {
        walker->object()->SetActive(false);
        throw std::runtime_error("late");
    };
    walker->Run(walker->Acts());
    Step();
    EXPECT_EQ(Taken(), List{});
    ExpectErrors(1);
}

TEST_F(RoutineTest, RoutinesMayBeNamedMethodsFreeFunctionsOrSteps) {
    EXPECT_TRUE(walker->Run("ByName").Running());
    walker->Run(Free(walker, "free"));
    // Run calls the function at once, which makes this 2; the next two frames make it 1 and then
    // 0, where nullopt ends the routine. One call too many would show as -1.
    int left = 3;
    walker->Run([&]() -> std::optional<Wait> {
        if (--left == 0) return std::nullopt;
        return NextFrame();
    });
    EXPECT_EQ(left, 2);
    Step(0.2);
    EXPECT_EQ(Taken(), (List{"by name", "later", "free"}));
    EXPECT_EQ(left, 0);
    const auto kept = std::make_shared<int>();
    RoutineHandle endless = walker->Run([kept]() -> std::optional<Wait> { return NextFrame(); });
    endless.Stop();
    // Stopping must free the stored function together with its captured copy, which leaves only
    // `kept` itself.
    EXPECT_EQ(kept.use_count(), 1);
}

TEST_F(RoutineTest, InactiveObjectsDoNotStartRoutines) {
    walker->object()->SetActive(false);
    EXPECT_FALSE(walker->Run(walker->Waits(NextFrame())).Running());
    EXPECT_EQ(Taken(), List{});
    ExpectErrors(1);
}

TEST_F(RoutineTest, AnErrorInItsConditionEndsARoutine) {
    // The steps below cover several frames, yet one error is expected: a condition that has thrown
    // isn't asked again.
    Wait wait{Wait::Kind::Until, 0, []() -> bool { throw std::runtime_error("broken"); }};
    RoutineHandle handle = walker->Run(walker->Waits(wait));
    Step(0.1);
    EXPECT_FALSE(handle.Running());
    ExpectErrors(1);
}

Routine WaitForAnswer(Ref<Walker> walker, std::string url) {
    Holder holder;
    co_await WebRequest::Get(url);
    walker->Say("never");
}

TEST_F(RoutineTest, QuittingEndsRequestsAndWorkers) {
    sample::HttpServer server;
    // The reply stalls partway, so the request is still open when the program quits.
    server.Handle("/", sample::HttpReply{.body = "never all of it", .stallAfter = 3});
    walker->Run(WaitForAnswer(walker, server.Url()));
    while (server.Count("/") == 0) std::this_thread::yield();
    Worker worker("busy", [](Worker& self) {
        while (self.Wait(0.001)) Post([] { said.push_back("posted"); });
    });
    Quit();
    Step();
    EXPECT_TRUE(HasQuit());
    EXPECT_TRUE(worker.Ended());
    EXPECT_EQ(held, 0);
    // How many posts got through depends on timing, so they don't count.
    std::erase(said, "posted");
    EXPECT_EQ(Taken(), List{});
}

Routine WaitForScene(Ref<Walker> walker) {
    auto load = LoadSceneAsync("routine scene");
    co_await load;
    walker->Say(ActiveScene());
}

TEST_F(RoutineTest, RoutinesCanWaitForAScene) {
    RegisterScene("routine scene", [] {});
    // The walker has to outlive the change of scene, or its routine would end before it could name
    // the new one.
    Persist(walker->object());
    walker->Run(WaitForScene(walker));
    Step(0.1);
    EXPECT_EQ(Taken(), List{"routine scene"});
}

}  // namespace
