/*
 * Turns game events and script calls into reports for the analytics services. The constructor
 * subscribes to login, role creation and level changes, while the other reports start from direct
 * calls, such as those that Describe opens to scripts. Each handler first filters and converts its
 * data, then hands a small function to Tell, which runs it on the registered services. Values
 * converted before Tell are shared by all services instead of being computed for each.
 */
#include "platform/event_logger_mgr.h"

#include "actor/base_attr.h"
#include "actor/player_data.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "engine/objects/class.h"
#include "messages/account.h"

using engine::ToText;

EventLoggerMgr::EventLoggerMgr() {
    events_.On(GE_LOGIN_MSG, this, &EventLoggerMgr::Login);
    events_.On(GE_SC_CREATE_ROLE, this, &EventLoggerMgr::CreateRole);
    events_.On(GE_PLAYER_LV, this, &EventLoggerMgr::Level);
}

void EventLoggerMgr::Init() {
    Tell([](IEventLogger& l) { l.Init(); });
}
void EventLoggerMgr::Logout() {
    Tell([](IEventLogger& l) { l.Logout(); });
}
void EventLoggerMgr::LogPaySuccess(int id, int money) {
    Tell([&](IEventLogger& l) { l.Pay(id, money); });
}
void EventLoggerMgr::OnEvent(Text eventId, Text label) {
    Tell([&](IEventLogger& l) { l.Event(eventId, label); });
}
void EventLoggerMgr::Level_Begin(Text levelId) {
    Tell([&](IEventLogger& l) { l.Level_Begin(levelId); });
}
void EventLoggerMgr::Level_Complete(Text levelId) {
    Tell([&](IEventLogger& l) { l.Level_Over(levelId); });
}

// ---- items

void EventLoggerMgr::Item_Buy(int shopID, int itemCnt, int nItemID, double price) {
    const std::string item = ToText(nItemID), shop = ToText(shopID);
    Tell([&](IEventLogger& l) {
        // Both overloads are called, with and without the shop, so a service can implement the one
        // it needs. One that implements both gets two calls for one purchase.
        l.Buy(item, itemCnt, shop, price);
        l.Buy(item, itemCnt, price);
    });
}

void EventLoggerMgr::Item_Get(GameEvent, EventArg parameter) {
    const std::string item = parameter->stringParameter;
    const int count = parameter->intParameter2;
    // Only gains are reported: a count of 0 or -2 ends here, while 3 reaches Bonus as a number and
    // Item_Get as the text "3".
    if (count < 1) return;
    Tell([&](IEventLogger& l) {
        l.Bonus(item, count);
        l.Item_Get({{"itemId", item}, {"count", ToText(count)}});
    });
}

void EventLoggerMgr::Item_Use(GameEvent, EventArg parameter) {
    // Here the item's id comes as a number in intParameter1, whereas Item_Get takes it as text
    // from stringParameter.
    const std::string item = ToText(parameter->intParameter1);
    const int count = parameter->intParameter2;
    Tell([&](IEventLogger& l) {
        l.Use(item, count);
        l.Use(item, count, "ItemUse");
    });
}

// ---- the account

void EventLoggerMgr::Login(const MsgData_sLogin& login) {
    constexpr int kOk = 0, kRegistered = -1;
    // Result -1 is reported as a login just like 0. Any other code means that no service hears of
    // the attempt.
    if (login.ResultCode != kOk && login.ResultCode != kRegistered) return;
    const std::string account = CommonTools::BytesToString(login.Account);
    Tell([&](IEventLogger& l) { l.Login(account); });
}

void EventLoggerMgr::CreateRole(const MsgData_sCreateRole& role) {
    if (role.Result != 0) return;
    const std::string name = CommonTools::BytesToString(role.Name);
    // The role's ID takes the place of the account id and its Job that of the account type. Level
    // reports under the role's id too, whereas Login sends the account's text.
    Tell([&](IEventLogger& l) { l.CreateAccount(ToText(role.ID), ToText(role.Job), name); });
}

void EventLoggerMgr::Level() {
    // The event brings no data along, so PlayerData must already hold the new level when
    // GE_PLAYER_LV is fired.
    const PlayerData& player = *PlayerData::Instance();
    Tell([&](IEventLogger& l) { l.SetUserLevel(player.BaseAttr.Level(), ToText(player.RoleID)); });
}

// ---- scripts

void EventLoggerMgr::Describe(engine::Class<EventLoggerMgr>& c) {
    c.Name("EventLoggerMgr");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Field, loggerList);
    MEMBERS(c, Method, Init, Logout, LogPaySuccess, OnEvent, Level_Begin, Level_Complete, Item_Buy, Item_Get,
            Item_Use);
// The macro turns each listed word into a script name bound to Ignore, so a call such as
// Task_Begin is accepted and has no effect.
#define UNHEARD(c, name) c.Method(#name, &EventLoggerMgr::Ignore);
    // LogPaySuccess, OnEvent and Item_Buy are also in the list above, so these names are
    // registered twice: first with their real function, then with Ignore.
    EACH(UNHEARD, c, Register, Exit, Version, PayStart, LogPaySuccess, LogPayFail, LogPayCanel, OnEvent,
         OnEventCount, OnEventDuration, OnEventBegin, OnEventEnd, OnEventBeforeLogin, SetAccountType, SetGender,
         SetAge, SetGameServer, AddTag, RemoveTag, Level_Fail, Task_Begin, Task_Complete, Task_Fail, Item_Buy,
         Item_BuyInLevel, Item_GetInLevel, Item_UseInLevel, Coin_Use, Coin_Get, Coin_SetCoinNum,
         ConfigParams_SetUpdateCallBack, ConfigParams_Update, ConfigParams_GetParameterString,
         ConfigParams_GetParameterInt, ConfigParams_GetParameterLong, ConfigParams_GetParameterBool,
         Agent_OpenAdTracking, Agent_SetUploadInterval, Agent_UploadNow, Agent_GetUID)
#undef UNHEARD
}
