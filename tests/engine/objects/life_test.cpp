// Random changes to objects, also from within their callbacks: every component must still get its callbacks in the
// right order.
#include <random>

#include "engine/objects/routine.h"
#include "engine/objects/scene.h"
#include "kit/world.h"

using namespace engine;

namespace {

// Makes seeded random changes to a scene and checks that each `Life` gets its callbacks in a valid
// order. The flags in Life record which callbacks have come so far, and each callback compares
// them before it calls Act. Act may make a further random change through the global `lives`, so
// changes nest inside callbacks, up to the budget in `left`. After each round, ExpectOrder
// compares the flags with the state the engine reports.
struct Lives;
Lives* lives = nullptr;
void Act();

struct Life : Component {
    // Counts living instances, so that TearDown can tell whether the world has destroyed them all.
    static inline int count = 0;
    bool woken = false, active = false, begun = false;

    Life() { ++count; }
    // A component that woke must have had OnRemove by now, and an active one OnDeactivate. One
    // that never woke passes with both flags false.
    ~Life() override {
        --count;
        EXPECT_FALSE(woken) << "destroyed without OnRemove";
        EXPECT_FALSE(active) << "destroyed without OnDeactivate";
        Act();
    }
    void OnWake() override {
        // The exchange sets the flag and returns its old value, so a second OnWake without
        // OnRemove in between fails.
        EXPECT_FALSE(std::exchange(woken, true));
        Act();
    }
    void OnActivate() override {
        EXPECT_TRUE(woken && enabled() && object()->Active());
        EXPECT_FALSE(std::exchange(active, true));
        Act();
    }
    void OnDeactivate() override {
        EXPECT_TRUE(std::exchange(active, false));
        Act();
    }
    void OnBegin() override {
        EXPECT_TRUE(active);
        EXPECT_FALSE(std::exchange(begun, true));
        Act();
    }
    void OnTick() override {
        EXPECT_TRUE(active && begun);
        Act();
    }
    void OnRemove() override {
        EXPECT_FALSE(active);
        EXPECT_TRUE(std::exchange(woken, false));
        begun = false;  // a component that is moved out of a dying object begins again
        Act();
    }
    void Later() {
        EXPECT_TRUE(Ref<Life>(this));
        Act();
    }
    // The routine keeps its argument until it ends or is destroyed. Its caller passes a pointer
    // whose deleter calls Act, so even the cleanup of a routine can change the scene.
    Routine Holds(std::shared_ptr<void>) {
        co_await NextFrame();
        Act();
        co_await Seconds(0.05);
    }
};

struct Lives : World {
    std::mt19937 dice;
    std::vector<Ref<SceneObject>> objects;
    int left = 0;  // changes that callbacks may still make in this step

    void SetUp() override {
        World::SetUp();
        lives = this;
        for (const char* name : {"life one", "life other"})
            RegisterScene(name, [this] {
                for (int i = 0; i < 3; ++i) Make(nullptr)->Add<Life>();
            });
    }
    void TearDown() override {
        lives = nullptr;  // no more changes from callbacks
        // Random changes may ask for things the engine refuses, such as moving an object below
        // itself. Those messages are expected here and would otherwise count as errors.
        ClearLog([](const LogEntry& entry) {
            return entry.text.find("can't be ") != entry.text.npos ||
                   entry.text.find("can't start") != entry.text.npos;
        });
        World::TearDown();
        EXPECT_EQ(Life::count, 0);
    }

    std::size_t Roll(std::size_t sides) { return dice() % sides; }
    SceneObject* Any() {
        // Drops references to destroyed objects first. The check for an empty list must precede
        // Roll, which would divide by zero.
        std::erase_if(objects, [](auto& object) { return !object; });
        return objects.empty() ? nullptr : objects[Roll(objects.size())].Get();
    }
    Node* AnyPlace() {
        // One roll in three gives no place, which means the top level.
        SceneObject* object = Roll(3) ? Any() : nullptr;
        return object ? object->node() : nullptr;
    }
    SceneObject* Make(Node* parent) { return objects.emplace_back(NewObject("x", parent)).Get(); }

    void ActOnce() {
        SceneObject* object = Any();
        // Keeps at least a few objects around, as the changes below need something to work on.
        if (!object || objects.size() < 8) {
            Make(AnyPlace())->Add<Life>();
            return;
        }
        Life* life = object->Get<Life>();
        switch (Roll(16)) {
            case 0:
                return void(object->Add<Life>());
            case 1:
            case 2:
            case 3:
                return object->SetActive(!object->ActiveSelf());
            case 4:
                return life ? life->SetEnabled(!life->enabled()) : void();
            case 5:
            case 6:
                return object->node()->SetParent(AnyPlace(), Roll(2));
            case 7:
                return DestroyNow(object);
            case 8:
                return Destroy(object, double(Roll(3)) * 0.03);
            case 9:
                return DestroyNow(life);
            case 10:
                return Destroy(life);
            case 11: {
                int size = 0;
                object->node()->EachBelow([&](Node&) { ++size; });
                // Copies of copies would grow without limit, so a big tree or a long list leads to
                // destruction instead.
                if (size > 4 || objects.size() > 40) return DestroyNow(object);
                SceneObject* copy = Instantiate(object, {.parent = AnyPlace()});
                // The copied objects are added to the list, so that later rolls can choose them as
                // well.
                return copy->node()->EachBelow([&](Node& n) { objects.emplace_back(n.Owner()); });
            }
            case 12:
                return Persist(object);
            case 13:
                return life ? life->Call<&Life::Later>(double(Roll(3)) * 0.03) : void();
            case 14:
                if (life) life->Run(life->Holds(std::shared_ptr<void>(nullptr, [](void*) { Act(); })));
                return;
            case 15:
                return Roll(8) ? void() : LoadScene(Roll(2) ? "life one" : "life other");
        }
    }
    void ExpectOrder() {
        EachComponent([](Component& c) {
            auto* life = dynamic_cast<Life*>(&c);
            EXPECT_TRUE(!life || life->active == life->ActiveAndEnabled());
            return true;
        });
        for (auto& object : objects) {
            if (!object) continue;
            for (auto& life : object->GetAll<Life>()) EXPECT_EQ(life->active, life->ActiveAndEnabled());
        }
    }
};

void Act() {
    // Two of three calls do nothing. `left` is lowered before ActOnce, because that may run
    // callbacks which come back here.
    if (!lives || lives->left <= 0 || lives->Roll(3)) return;
    --lives->left;
    lives->ActOnce();
}

TEST_F(Lives, GetTheirCallbacksInOrderDuringRandomChanges) {
    for (unsigned seed = 0; seed < 300 && !HasFailure(); ++seed) {
        // The seed alone decides the sequence, so the number in the trace is enough to repeat a
        // failure.
        dice.seed(seed);
        SCOPED_TRACE(seed);
        for (int i = 0; i < 40 && !HasFailure(); ++i) {
            left = 12;
            // About four rounds in five change something directly, and the others run a frame.
            // Callbacks in either may spend the budget of 12.
            if (Roll(5))
                ActOnce();
            else
                Step();
            ExpectOrder();
        }
    }
}

}  // namespace
