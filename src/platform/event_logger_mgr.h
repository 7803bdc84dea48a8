#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/event_mgr.h"
#include "engine/objects/frame.h"
#include "engine/objects/single.h"

struct MsgData_sCreateRole;
struct MsgData_sLogin;

// The interface that an analytics service implements.
struct IEventLogger : engine::Shared {
    using Text = const std::string&;
    using Attributes = const std::map<std::string, std::string>&;

    virtual void Init() {}
    virtual void CreateAccount(Text /*accountId*/, Text /*accountType*/, Text /*roleName*/) {}
    virtual void Login(Text /*accountId*/) {}
    virtual void Logout() {}
    virtual void Pay(int /*id*/, int /*money*/) {}
    virtual void Pay(double /*cash*/, int /*source*/, Text /*item*/, int /*amount*/, double /*price*/) {}
    virtual void Buy(Text /*item*/, int /*amount*/, double /*nPrice*/) {}
    virtual void Buy(Text /*item*/, int /*amount*/, Text /*shopId*/, double /*nPrice*/) {}
    virtual void Use(Text /*itemId*/, int /*itemCount*/, Text /*reason*/) {}
    virtual void Use(Text /*item*/, int /*amount*/) {}
    virtual void Bonus(Text /*item*/, int /*amount*/) {}
    virtual void Item_Get(Attributes) {}
    virtual void SetUserLevel(int /*nLevel*/, Text /*accountId*/) {}
    virtual void Event(Text /*eventId*/, Text /*label*/) {}
    virtual void Event(Text /*eventId*/, Attributes) {}
    virtual void Level_Begin(Text /*levelId*/) {}
    virtual void Level_Over(Text /*levelId*/) {}
};

// Reports the player's actions to the analytics services in `loggerList`, which is empty by default. When a
// service fails, the error is logged, and the other services still get the report.
class EventLoggerMgr : public engine::Single<EventLoggerMgr> {
public:
    using Text = const std::string&;

    std::vector<std::shared_ptr<IEventLogger>> loggerList;

    EventLoggerMgr();
    void Init();
    void Logout();
    void LogPaySuccess(int id, int money);
    void OnEvent(Text eventId, Text label);
    void Level_Begin(Text levelId);
    void Level_Complete(Text levelId);
    void Item_Buy(int shopID, int itemCnt, int nItemID, double price);
    void Item_Get(GameEvent, EventArg parameter);
    void Item_Use(GameEvent, EventArg parameter);

    static void Describe(engine::Class<EventLoggerMgr>& c);

private:
    template <class F>
    void Tell(F&& tell) {
        const auto all = loggerList;  // a copy, because a service may add or remove services
        for (const auto& logger : all)
            if (logger) engine::Guard("an analytics service", [&] { tell(*logger); });
    }
    void Ignore(const engine::Rest&) {}  // accepts calls of the scripts that no service supports

    void Login(const MsgData_sLogin& login);
    void CreateRole(const MsgData_sCreateRole& role);
    void Level();
    Listeners events_;
};
