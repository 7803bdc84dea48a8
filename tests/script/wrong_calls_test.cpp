/*
 * Sweeps the reflected script interface with unsuitable values and passes as long as the process
 * survives and enough calls complete. The class table supplies the rows; for each one the fixture
 * finds or creates an object to act on, builds arguments that may or may not fit, and swallows
 * standard exceptions. One test goes through the classes in order, one draws calls at random from
 * a seeded generator, and one fires events with mismatched parameters. Calls may destroy shared
 * objects, so the fixture looks up the player and other targets again instead of keeping them.
 */
#include <cmath>

#include "actor/actor_object_mgr.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "engine/objects/class.h"
#include "kit/actors.h"
#include "messages/record.h"

using engine::ClassData;
using engine::Fit;
using engine::RowKind;
using engine::Value;

namespace {

// Calls everything that scripts can reach, with arguments that make no sense.
class WrongCalls : public Actors {
protected:
    void SetUp() override {
        Actors::SetUp();
        player_ = NewMainPlayer();
        // Has to run before any call, because ArgumentsOf() falls back on these objects for
        // parameters that accept none of its fixed values.
        for (const auto& data : engine::Classes().Everything())
            for (const engine::Row& row : data->constructors)
                if (row.signature->count == 0) records_.push_back(engine::Construct(*data, nullptr, 0));
    }
    void TearDown() override {
        ClearLog();  // many calls fail, which is fine as long as the client keeps running
        Actors::TearDown();
    }

    CPlayerObject& Player() {
        if (!player_) {  // some calls destroy the player
            player_ = engine::NewObject("player")->Add<CPlayerObject>();
            player_->Init(1, 1, 7, "idle");
        }
        return *player_;
    }

    // Returns the game's object of this class, or a new one. Returns an empty value if scripts can't create one
    // without arguments.
    static Value ObjectOf(const ClassData& data) {
        if (data.component) {
            // Compares the exact dynamic type, so a component of a derived class is not taken for
            // its base. On a miss, a new scene object named after the class gets the component.
            engine::Component* found =
                engine::FindComponent([&](engine::Component& one) { return typeid(one) == *data.type; });
            return found ? found : engine::NewObject(data.name)->Add(*data.component);
        }
        for (const engine::Row& row : data.rows)
            if (row.isStatic && row.name == "Instance") return engine::GetField(nullptr, row);
        for (const engine::Row& row : data.constructors)
            if (row.signature->count == 0) return engine::Construct(data, nullptr, 0);
        return {};
    }

    // Passes `given` for each parameter that accepts it, and a value of a suitable type for the others.
    std::vector<Value> ArgumentsOf(const engine::Row& method, const Value& given) {
        // Built anew for each call, since Player() may have had to replace a destroyed player.
        // Order matters, as the first fitting entry wins: a parameter that refuses 5 and true but
        // takes strings gets "x".
        const Value things[] = {5,
                                true,
                                "x",
                                engine::Vec2(1),
                                engine::Vec3(1),
                                engine::Vec4(1),
                                engine::Quat(1, 0, 0, 0),
                                engine::Color(),
                                std::function<void()>([] {}),
                                &Player(),
                                Player().object(),
                                Player().node()};
        // Every slot starts as `given`. A parameter that nothing fits keeps it, so the call still
        // goes ahead with a wrong type.
        std::vector<Value> arguments(std::size_t(method.signature->count), given);
        for (std::size_t i = 0; i < arguments.size(); ++i) {
            const auto fits = [&](const Value& one) {
                return method.signature->parameters[i].match(one) != Fit::No;
            };
            if (fits(given)) continue;
            if (const auto* thing = std::ranges::find_if(things, fits); thing != std::end(things))
                arguments[i] = *thing;
            else if (const auto record = std::ranges::find_if(records_, fits); record != records_.end())
                arguments[i] = *record;
        }
        return arguments;
    }

    // Counts a row only if nothing was thrown. A property counts once for its read and write
    // together, and a read that throws skips the write.
    void Use(const Value& self, const engine::Row& row, const Value& argument) {
        try {
            if (row.kind == RowKind::Method) {
                const std::vector<Value> arguments = ArgumentsOf(row, argument);
                engine::CallMethod(self, {&row}, arguments.data(), arguments.size());
            } else {
                engine::GetField(self, row);
                engine::SetField(self, row, argument);
            }
            ++done_;
        } catch (const std::exception&) {
        }
    }

    void UseAll(const ClassData& data, const Value& argument) {
        const auto use = [&](const ClassData& one) {
            for (const engine::Row& row : one.rows) {
                // Looks up the object for each row, because the previous row may have destroyed
                // it. It comes from `data`, not `one`, so inherited rows run on the derived class.
                const Value self = row.isStatic ? Value() : ObjectOf(data);
                if (row.isStatic || !self.IsNone()) Use(self, row, argument);
            }
        };
        use(data);
        data.EachBase(use);
    }

    engine::Ref<CPlayerObject> player_;
    std::vector<Value> records_;  // a new object of each class that scripts can create without arguments
    int done_ = 0;
};

TEST_F(WrongCalls, DontCrashTheClientWithAnyArgument) {
    const Value destroyed = engine::NewObject("gone");
    engine::DestroyNow(destroyed.As<engine::SceneObject*>());
    for (const Value& argument : {Value(), Value(5), destroyed})
        for (const auto& data : engine::Classes().Everything()) {
            UseAll(*data, argument);
            Step();
        }
    // Use() hides exceptions, so without this minimum a run in which every call threw would still
    // pass.
    EXPECT_GT(done_, 10000) << "most calls should succeed";
}

// Calls random functions with random arguments, also on actors that are back in their pools. To repeat or vary a
// run, use --gtest_random_seed=N.
TEST_F(WrongCalls, DontCrashTheClientInAnyOrder) {
    constexpr int kCalls = 30000, kCallsInAFrame = 20;
    // Must precede the first draw, or the same seed would not give the same sequence of calls.
    engine::Random::Lock(std::uint32_t(testing::UnitTest::GetInstance()->random_seed()));
    const auto any = [](const auto& list) -> const auto& {
        return list[std::size_t(engine::Random::Int(0, int(std::size(list))))];
    };
    const Value destroyed = engine::NewObject("gone");
    engine::DestroyNow(destroyed.As<engine::SceneObject*>());
    const double infinite = std::numeric_limits<double>::infinity();
    // Includes the lowest 32-bit and 64-bit integers, and 1e300, which is finite as a double but
    // beyond the range of a float.
    const Value numbers[] = {
        0,   1,     -1,       7,           3000, -2147483648LL, std::numeric_limits<std::int64_t>::min(),
        0.5, 1e300, infinite, std::nan("")};
    std::vector<const ClassData*> classes;
    // any() needs a non-empty list, so classes without rows are left out.
    for (const auto& data : engine::Classes().Everything())
        if (!data->rows.empty()) classes.push_back(data.get());
    // Adds an actor while fewer than three exist, otherwise picks one of the manager's. Callers
    // must expect null.
    const auto someActor = [&]() -> CActorObject* {
        try {
            const auto actors = CoreEntry::gActorMgr()->GetAllActors();
            return actors.size() < 3 ? NewActor() : any(actors).Get();
        } catch (const std::exception&) {  // an earlier call has destroyed a manager
            return nullptr;
        }
    };
    for (int call = 0; call < kCalls; ++call) {
        const ClassData& data = *any(classes);
        const engine::Row& row = any(data.rows);
        const Value self = row.isStatic ? Value() : ObjectOf(data);
        if (!row.isStatic && self.IsNone()) continue;
        // Two of the seven entries are numbers, so a number is chosen about 2 times in 7.
        // someActor() runs for every call, even if its entry isn't picked.
        const Value arguments[] = {any(numbers), any(numbers), Value(), destroyed, "", "x", someActor()};
        Use(self, row, any(arguments));
        // Steps on calls 0, 20, 40 and so on, at most 1500 times, as a call skipped above doesn't
        // get here.
        if (call % kCallsInAFrame == 0) Step();
        if (CActorObject* actor = engine::Random::Int(0, 100) == 0 ? someActor() : nullptr)
            engine::Guard("recycling", [&] { actor->RecycleObj(); });
    }
    // Requires more than 7500 completed calls; skipped and throwing ones don't count.
    EXPECT_GT(done_, kCalls / 4);
}

TEST_F(WrongCalls, EventsWithWrongParametersDontCrashTheClient) {
    for (const engine::Row& row : engine::Classes().Find("CoreEntry")->rows)
        if (row.kind == RowKind::Property)
            engine::GetField(nullptr, row);  // creates the managers, which then listen to events
    Step();
    // The third form asks for the player when the event fires, not here, so it still works after
    // an earlier event destroyed the player.
    const std::function<void(EventParameter&)> forms[] = {
        [](EventParameter&) {},
        [](EventParameter& p) { p.intParameter = 5, p.longParameter = 5, p.objParameter = 5; },
        [&](EventParameter& p) { p.goParameter = Player().object(), p.objParameter = &Player(); },
        [](EventParameter& p) { p.msgParameter = std::make_shared<MsgData>(); },
    };
    for (const auto& form : forms)
        for (const auto& [name, id] : engine::Classes().Find("GameEvent")->constants) {
            if (name == "GE_THIRDPARTY_EXIT") continue;  // ends the client
            try {
                Fire(GameEvent(id.As<int>()), form);
            } catch (const std::exception&) {
            }
            Step();
            // Stops at the first event that leaves no event manager and names it, since the
            // remaining events would have nothing to go through.
            ASSERT_TRUE(CoreEntry::gEventMgr()) << name;
        }
}

}  // namespace
