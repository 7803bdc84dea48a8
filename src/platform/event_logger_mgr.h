#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/single.h"

// An analytics service plugs in here.
struct IEventLogger {
    virtual ~IEventLogger() = default;
    virtual void Event(const std::string& /*eventId*/, const std::string& /*label*/) {}
    virtual void Level_Begin(const std::string& /*levelId*/) {}
    virtual void Level_Over(const std::string& /*levelId*/) {}
};

// Tells every analytics service what the player does. The client itself brings none.
class EventLoggerMgr : public engine::Single<EventLoggerMgr> {
public:
    std::vector<std::shared_ptr<IEventLogger>> loggerList;

    void OnEvent(const std::string& eventId, const std::string& label) {
        for (const auto& logger : loggerList) logger->Event(eventId, label);
    }
    void Level_Begin(const std::string& levelId) {
        for (const auto& logger : loggerList) logger->Level_Begin(levelId);
    }
    void Level_Complete(const std::string& levelId) {
        for (const auto& logger : loggerList) logger->Level_Over(levelId);
    }
};
