#include <thread>

#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/class.h"
#include "kit/client.h"
#include "lua/script_fn.h"
#include "messages/account.h"
#include "script/lua_mgr.h"

namespace {

class Events : public Client {
protected:
    EventMgr& bus() { return *CoreEntry::gEventMgr(); }
};

struct Listener : engine::Component {
    std::vector<int> heard;
    std::function<void()> onHear;
    void Hear(GameEvent ge, EventArg p) {
        heard.push_back(p ? p->intParameter : -int(ge));
        if (onHear) onHear();
    }
};

Listener* NewListener() { return engine::NewObject("listener")->Add<Listener>(); }
EventMgr::EventFunction HearOf(Listener* l) { return {l, &Listener::Hear}; }

struct Forms : engine::Component {
    std::string heard;
    std::shared_ptr<MsgData_sEnterGame> kept;
    void Plain() { heard += "plain "; }
    void Arg(EventArg event) { heard += event->stringParameter + " "; }
    void Full(GameEvent ge, EventArg event) { heard += ge == GE_FPS && event ? "full " : "? "; }
    void Record(const MsgData_sEnterGame& msg) { heard += std::to_string(msg.ResultCode) + " "; }
    void Keep(const std::shared_ptr<MsgData_sEnterGame>& msg) { kept = msg; }
};

TEST(GameEventIds, MatchTheNumbersOfTheScripts) {
    EXPECT_EQ(GE_BEFORE_LOADSCENE, 2);
    EXPECT_EQ(GE_THIRDPARTY_INIT, 281);
    EXPECT_EQ(GE_GAME_PAUSE, 293);
    EXPECT_EQ(GE_SETTING_ACTORDISPLAYNUM, 610);
    EXPECT_EQ(CSLUA_SHARE_EVENT_BEGIN, 622);
    EXPECT_EQ(GE_DOWNLOADING_TIPS, 639);
    EXPECT_EQ(engine::Classes().Find("GameEvent")->constants.size(), std::size_t(NUM_EVENTS) + 1);
}

TEST_F(Events, AListenerIsAddedOnceForEachObject) {
    Listener *a = NewListener(), *b = NewListener();
    bus().AddListener(GE_FPS, HearOf(a));
    bus().AddListener(GE_FPS, HearOf(a));
    bus().AddListener(GE_FPS, HearOf(b));
    bus().TriggerEvent(GE_FPS, EventParameter::Get(5));
    bus().TriggerEvent(GE_FPS);
    EXPECT_EQ(a->heard, (std::vector{5, -int(GE_FPS)}));
    EXPECT_EQ(b->heard, a->heard);
}

TEST_F(Events, ListenersGetTheParametersThatTheyDeclare) {
    auto* forms = engine::NewObject("forms")->Add<Forms>();
    for (int i = 0; i < 2; ++i) {  // the second round must not add them again
        bus().AddListener(GE_FPS, EventMgr::Of(forms, &Forms::Plain));
        bus().AddListener(GE_FPS, EventMgr::Of(forms, &Forms::Arg));
        bus().AddListener(GE_FPS, EventMgr::Of(forms, &Forms::Full));
        bus().AddListener(GE_FPS, EventMgr::Of(forms, &Forms::Record));
        bus().AddListener(GE_FPS, EventMgr::Of(forms, &Forms::Keep));
    }
    auto record = std::make_shared<MsgData_sEnterGame>();
    record->ResultCode = 7;
    Fire(GE_FPS, [&](EventParameter& p) { p.stringParameter = "text", p.msgParameter = record; });
    EXPECT_EQ(forms->heard, "plain text full 7 ");
    EXPECT_EQ(forms->kept, record);

    bus().RemoveListener(GE_FPS, EventMgr::Of(forms, &Forms::Arg));
    // The event carries no record, or one of another type.
    EXPECT_THROW(bus().TriggerEvent(GE_FPS, EventParameter::Get("text")), std::invalid_argument);
    EXPECT_THROW(bus().TriggerEvent(GE_FPS, EventParameter::Get(std::make_shared<MsgData_sCloseLink>())),
                 std::invalid_argument);
    forms->heard.clear();
    Fire(GE_FPS, record);
    EXPECT_EQ(forms->heard, "plain full 7 ");

    bus().AddListener(GE_UI_OPEN, EventMgr::Of(forms, &Forms::Arg));
    EXPECT_THROW(bus().TriggerEvent(GE_UI_OPEN), std::invalid_argument);  // the event carries no parameter
}

TEST_F(Events, OnlyListenersRegisteredBeforeTheEventAreCalled) {
    Listener *first = NewListener(), *last = NewListener(), *added = NewListener();
    first->onHear = [&] {
        bus().RemoveListener(GE_FPS, HearOf(first));
        bus().RemoveListener(GE_FPS, HearOf(last));
        bus().AddListener(GE_FPS, HearOf(added));
    };
    bus().AddListener(GE_FPS, HearOf(first));
    bus().AddListener(GE_FPS, HearOf(last));
    bus().TriggerEvent(GE_FPS);
    EXPECT_EQ(first->heard.size(), 1u);
    EXPECT_EQ(last->heard.size(), 1u);
    EXPECT_EQ(added->heard.size(), 0u);
    bus().TriggerEvent(GE_FPS);
    EXPECT_EQ(first->heard.size(), 1u);
    EXPECT_EQ(last->heard.size(), 1u);
    EXPECT_EQ(added->heard.size(), 1u);
}

// An object that a callback owns. It is destroyed together with the listener, and then removes another listener.
struct EndsAnother {
    EndsAnother(EventMgr& bus, EventMgr::EventFunction other) : bus(bus), other(std::move(other)) {}
    ~EndsAnother() { bus.RemoveListener(GE_FPS, other); }
    EventMgr& bus;
    EventMgr::EventFunction other;
};

TEST_F(Events, RemovingAListenerMayRemoveAnother) {
    std::vector<Listener*> others;
    std::vector<EventMgr::EventFunction> holders;
    for (int i = 0; i < 9; ++i) {
        others.push_back(NewListener());
        bus().AddListener(GE_FPS, HearOf(others.back()));
        auto held = std::make_shared<EndsAnother>(bus(), HearOf(others.back()));
        holders.emplace_back([held = std::move(held)](GameEvent, EventArg) {});
        bus().AddListener(GE_FPS, holders.back());
    }
    while (!holders.empty()) {
        bus().RemoveListener(GE_FPS, std::exchange(holders.back(), nullptr));
        holders.pop_back();
        Fire(GE_FPS, 1);
    }
    std::vector<std::size_t> heard;
    for (const Listener* other : others) heard.push_back(other->heard.size());
    EXPECT_EQ(heard, (std::vector<std::size_t>{8, 7, 6, 5, 4, 3, 2, 1, 0}));
}

// Objects in a pool hear nothing, and hear each event once in their next use.
TEST_F(Events, ListenersCanPause) {
    Listener* pooled = NewListener();
    Listeners events;
    for (int use = 1; use <= 3; ++use) {
        events.On(GE_FPS, pooled, &Listener::Hear);
        events.On(GE_FPS, pooled, &Listener::Hear);
        Fire(GE_FPS, use);
        events.Clear();
        Fire(GE_FPS, 9);
        EXPECT_EQ(pooled->heard.size(), std::size_t(use));
    }
}

TEST_F(Events, ARemovedListenerHearsOnlyTheCurrentEventAndIsFreed) {
    Listener *first = NewListener(), *removed = NewListener();
    auto captured = std::make_shared<int>();
    const std::weak_ptr<int> memory = captured;
    std::optional<EventMgr::EventFunction> hear = [removed, captured = std::move(captured)](GameEvent,
                                                                                            EventArg p) {
        removed->heard.push_back(p->intParameter + *captured);
    };
    bus().AddListener(GE_FPS, HearOf(first));
    bus().AddListener(GE_FPS, *hear);
    first->onHear = [&] {
        if (first->heard.size() > 1) return;
        bus().RemoveListener(GE_FPS, *hear);
        hear.reset();
        Fire(GE_FPS, 2);
    };
    Fire(GE_FPS, 1);
    EXPECT_EQ(first->heard, (std::vector{1, 2}));
    EXPECT_EQ(removed->heard, std::vector{1});
    EXPECT_TRUE(memory.expired());
}

TEST_F(Events, ListenersOfDestroyedObjectsAreRemoved) {
    Listener *gone = NewListener(), *next = NewListener();
    bus().AddListener(GE_FPS, HearOf(gone));
    bus().AddListener(GE_FPS, HearOf(next));
    engine::DestroyNow(gone->object());
    bus().TriggerEvent(GE_FPS);
    EXPECT_EQ(next->heard.size(), 1u);
}

TEST_F(Events, TriggerEventThrowsErrorsAndRecyclesTheParameter) {
    Listener *fails = NewListener(), *next = NewListener();
    fails->onHear = [] { throw std::runtime_error("broken"); };
    bus().AddListener(GE_FPS, HearOf(fails));
    bus().AddListener(GE_FPS, HearOf(next));
    EventParameter::Pool().Clear();
    EXPECT_THROW(bus().TriggerEvent(GE_FPS, EventParameter::Get(1)), std::runtime_error);
    EXPECT_TRUE(next->heard.empty());
    EXPECT_EQ(EventParameter::Pool().Count(), 1);
}

// The listeners are script functions, because Lua's stack is smaller.
TEST_F(Events, EndlessChainsAreStopped) {
    ShipScript(R"(
        count = 0
        for _, pair in ipairs {{GameEvent.GE_UI_OPEN, GameEvent.GE_UI_CLOSE}, {GameEvent.GE_UI_CLOSE, GameEvent.GE_UI_OPEN}} do
            for _ = 1, 3 do
                local one = 1  -- without a variable of its own, Lua would create one function for all three
                CoreEntry.gEventMgr:AddListener(pair[1], function()
                    count = count + one
                    CoreEntry.gEventMgr:TriggerEvent(pair[2], nil)
                end, false)
            end
        end)");
    CoreEntry::gLuaMgr();
    for (const int count : {90, 180}) {  // three listeners on each of 30 levels
        Fire(GE_UI_OPEN, "Bag");
        EXPECT_EQ(ScriptGlobals().Get<int>("count"), count);
    }
    ExpectErrors(2 * 3);
}

TEST_F(Events, LeavingASceneRemovesSceneBoundListeners) {
    Listener *bound = NewListener(), *stays = NewListener();
    bus().AddListener(GE_FPS, HearOf(bound), true);
    // Changes nothing: the listener is already registered as scene-bound.
    bus().AddListener(GE_FPS, HearOf(bound), false);
    bus().AddListener(GE_FPS, HearOf(stays), false);
    bus().TriggerEvent(GE_BEFORE_LOADSCENE);  // without a listener this event removes nothing
    bus().TriggerEvent(GE_FPS);
    EXPECT_EQ(bound->heard.size(), 1u);

    bus().AddListener(GE_BEFORE_LOADSCENE, HearOf(bound), true);
    bus().TriggerEvent(GE_BEFORE_LOADSCENE);
    bus().TriggerEvent(GE_BEFORE_LOADSCENE);
    bus().TriggerEvent(GE_FPS);
    EXPECT_EQ(bound->heard.size(), 2u);
    EXPECT_EQ(stays->heard.size(), 2u);
}

TEST_F(Events, FromOtherThreadsArriveInTheNextFrame) {
    Listener* listener = NewListener();
    bus().AddListener(GE_FPS, HearOf(listener));
    std::thread([] {
        for (int i : {1, 2, 3}) EventMgr::TriggerEventThread(GE_FPS, EventParameter::Get(i));
    }).join();
    EXPECT_TRUE(listener->heard.empty());
    listener->onHear = [&] {
        if (listener->heard.size() > 3) return;
        EventMgr::TriggerEventThread(GE_FPS, EventParameter::Get(9));
        if (listener->heard.size() == 2) throw std::runtime_error("the others come all the same");
    };
    ExpectErrors(1);
    Step();
    EXPECT_EQ(listener->heard, (std::vector{1, 2, 3}));
    Step();
    EXPECT_EQ(listener->heard, (std::vector{1, 2, 3, 9, 9, 9}));
}

TEST_F(Events, ADisabledBusKeepsQueuedEvents) {
    Listener* listener = NewListener();
    bus().AddListener(GE_FPS, HearOf(listener));
    bus().SetEnabled(false);
    EventMgr::TriggerEventThread(GE_FPS, EventParameter::Get(1));
    EventMgr::TriggerEventThread(GE_FPS, EventParameter::Get(2));
    Step(0.1);
    EXPECT_TRUE(listener->heard.empty());
    bus().SetEnabled(true);
    EventMgr::TriggerEventThread(GE_FPS, EventParameter::Get(3));
    Step();
    EXPECT_EQ(listener->heard, (std::vector{1, 2, 3}));
}

TEST_F(Events, AParameterThatAListenerPassesOnStaysWholeForTheNextListener) {
    ShipScript(R"(
        local bus = CoreEntry.gEventMgr
        bus:AddListener(GameEvent.GE_FPS, function(_, event) bus:TriggerEvent(GameEvent.GE_UI_OPEN, event) end)
    )");
    CoreEntry::gLuaMgr();
    Listener *last = NewListener(), *other = NewListener();
    bus().AddListener(GE_FPS, HearOf(last));
    bus().AddListener(GE_UI_OPEN, HearOf(other));
    EventParameter::Pool().Clear();
    Fire(GE_FPS, 5);
    EXPECT_EQ(other->heard, (std::vector{5}));
    EXPECT_EQ(last->heard, (std::vector{5}));
    EXPECT_EQ(EventParameter::Pool().Count(), 1);
}

TEST_F(Events, AScriptListenerThatUsesADestroyedObjectIsRemoved) {
    ShipScript(R"(
        heard, panel = 0, SceneObject('panel')
        local bus = CoreEntry.gEventMgr
        bus:AddListener(GameEvent.GE_FPS, function() heard = heard + 1; panel.name = 'shown' end)
        bus:AddListener(GameEvent.GE_FPS, EventMgr.EventNode(function() heard = heard + 100 end, false))
        bus:AddListener(GameEvent.GE_FPS, function()
            heard = heard + 10000
            coroutine.wrap(function() panel.name = 'shown' end)()
        end)
    )");
    CoreEntry::gLuaMgr();
    Listener* last = NewListener();
    bus().AddListener(GE_FPS, HearOf(last));
    LuaMgr::DoString("SceneObject.Destroy(panel)");
    Step();
    ClearLog();
    for (int i = 0; i < 2; ++i) bus().TriggerEvent(GE_FPS);
    EXPECT_EQ(ScriptGlobals().Get<int>("heard"), 10201);
    EXPECT_EQ(last->heard.size(), 2u);
    ASSERT_EQ(log.size(), 2u);
    EXPECT_NE(log[0].text.find("GE_FPS"), std::string::npos) << log[0].text;
    EXPECT_NE(log[0].text.find("Lua/main:4:"), std::string::npos) << log[0].text;  // the listener's line
    // A listener that catches this error and then fails for another reason isn't removed, and its error reaches
    // the caller.
    LuaMgr::DoString(R"(
        local function touch() panel.name = 'shown' end
        local bus = CoreEntry.gEventMgr
        bus:AddListener(GameEvent.GE_UI_CLOSE, function() SceneObject.Destroy('a text') end)
        bus:AddListener(GameEvent.GE_UI_OPEN, function()
            pcall(touch) xpcall(touch, print) coroutine.resume(coroutine.create(touch))
            bus:TriggerEvent(GameEvent.GE_UI_CLOSE)
        end)
    )");
    for (int i = 0; i < 2; ++i) EXPECT_THROW(bus().TriggerEvent(GE_UI_OPEN), ScriptError);
}

TEST_F(Events, ScriptsCanAddAndRemoveListeners) {
    ShipScript("function hear(ge, p) sum = (sum or 0) + p.intParameter + ge end");
    const std::string bus = "CoreEntry.gEventMgr:";
    CoreEntry::gLuaMgr();
    LuaMgr::DoString(bus + "AddListener(GameEvent.GE_FPS, hear, false)");
    LuaMgr::DoString(bus + "AddListener(GameEvent.GE_FPS, hear, false)");
    CoreEntry::gEventMgr()->TriggerEvent(GE_FPS, EventParameter::Get(1));
    LuaMgr::DoString(bus + "TriggerEvent(GameEvent.GE_FPS, EventParameter.Get(2))");
    LuaMgr::DoString(bus + "RemoveListener(GameEvent.GE_FPS, hear)");
    CoreEntry::gEventMgr()->TriggerEvent(GE_FPS, EventParameter::Get(1));
    EXPECT_EQ(LuaMgr::DoString("return sum").at(0).As<int>(), 3 + 2 * GE_FPS);
}

TEST_F(Events, RecycledParametersAreReset) {
    EventParameter::Pool().Clear();
    engine::SceneObject* object = engine::NewObject("hero");
    auto p = EventParameter::Get("text");
    p->intParameter = p->intParameter1 = p->intParameter2 = 7;
    p->longParameter = p->longParameter1 = p->longParameter2 = 7;
    p->floatParameter = 7;
    p->goParameter = p->goParameter1 = object;
    p->objParameter = p->objParameter1 = p->objParameter2 = 3;
    p->autoRecycle = false;
    EventParameter* address = p.get();
    bus().TriggerEvent(GE_FPS, p);
    EXPECT_EQ(EventParameter::Pool().Count(), 0);
    EventParameter::Cache(p);
    EventParameter::Cache(p);
    EXPECT_EQ(EventParameter::Pool().Count(), 1);
    auto again = EventParameter::Get();
    EXPECT_EQ(again.get(), address);
    EXPECT_EQ(again->stringParameter, "");
    EXPECT_EQ(again->intParameter + again->intParameter1 + again->intParameter2, 0);
    EXPECT_EQ(again->longParameter + again->longParameter1 + again->longParameter2, 0);
    EXPECT_EQ(again->floatParameter, 0);
    EXPECT_FALSE(again->goParameter || again->goParameter1);
    for (const auto& value : {again->objParameter, again->objParameter1, again->objParameter2})
        EXPECT_TRUE(value.IsNone());
    EXPECT_TRUE(again->autoRecycle);
    bus().TriggerEvent(GE_TOUCH_BONFIRE, again);  // returns to the pool also without a listener
    EXPECT_EQ(EventParameter::Pool().Count(), 1);
}

struct Item : VRN_RecycleObject {
    std::string hooks;
    void OnCreate() override { hooks += 'c'; }
    void OnUse(const engine::Value&) override { hooks += 'u'; }
    void OnRecycle() override { hooks += 'b'; }
    void OnRelease() override { hooks += 'r'; }
};

TEST(RecyclePool, KeepsNoMoreObjectsThanItsSize) {
    VRN_RecyclePool<Item> pool(2);
    auto a = pool.Get(), b = pool.Get(), c = pool.Get();
    for (auto& item : {a, b, c}) pool.Cache(item);
    EXPECT_EQ(a->hooks, "cub");
    EXPECT_EQ(c->hooks, "cubr");
    EXPECT_EQ(pool.Get(), b);
    EXPECT_EQ(b->hooks, "cubu");
    pool.SetSize(-3);
    EXPECT_EQ(pool.Size(), 0);
    EXPECT_EQ(a->hooks, "cubr");

    VRN_RecyclePool<Item> barren(2, [] { return nullptr; });
    EXPECT_EQ(barren.Get(), nullptr);
}

}  // namespace
