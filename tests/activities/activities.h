#pragma once
#include "kit/front_world.h"
#include "kit/rows.h"
#include "platform/event_logger_mgr.h"

// True when the client has tried to open this panel. The tests have no panels, and the log names those that are
// missing.
inline bool TriedToOpen(const std::string& panel, const auto& log) {
    return std::ranges::find(log, "has not pannel:" + panel, &engine::LogEntry::text) != log.end();
}

// A client in the game, connected to a server. The test fills the tables with `Row`.
class Activities : public FrontWorld {
protected:
    void SetUp() override {
        FrontWorld::SetUp();
        LuaMgr::Instance();
        LuaMgr::DoString(kit::kRowScripts);
        LuaMgr::DoString("Common.GetDoc = function(id, param) return id .. ':' .. (param or '') end");
        PlayerData::Instance()->RegisterNetMsg();  // requests the player's quests
        SkipRequests();
        events.clear();
    }
    static void Row(const std::string& getter, int id, const std::string& fields) { kit::Row(getter, id, fields); }
    template <class T>
    static T Eval(const std::string& expression) {
        return LuaMgr::DoString("return " + expression).at(0).As<T>();
    }

    // Returns the object that receives the reports for the analytics.
    struct Reports : IEventLogger {
        std::string lines;
        void Event(const std::string&, const std::string& label) override { lines += label + "\n"; }
        void Level_Begin(const std::string& level) override { lines += "begin " + level + "\n"; }
        void Level_Over(const std::string& level) override { lines += "over " + level + "\n"; }
    };
    static std::shared_ptr<Reports> Listen() {
        auto reports = std::make_shared<Reports>();
        EventLoggerMgr::Instance()->loggerList.push_back(reports);
        return reports;
    }
    // The parameters with which this event was fired, in order.
    std::vector<EventParameter> Told(GameEvent ge) {
        std::vector<EventParameter> told;
        for (const Heard& heard : events)
            if (heard.ge == ge) told.push_back(heard.parameter);
        return told;
    }
};
