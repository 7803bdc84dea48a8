#pragma once
#include "handlers/player_data.h"
#include "kit/front_world.h"
#include "kit/rows.h"

// A client in the game, whose tables the test fills, and the server it asks.
class Activities : public FrontWorld {
protected:
    void SetUp() override {
        FrontWorld::SetUp();
        LuaMgr::Instance();
        LuaMgr::DoString(kit::kRowScripts);
        PlayerData::Instance();
        LuaMgr::DoString("Common.GetDoc = function(id, param) return id .. ':' .. (param or '') end");
        SkipRequests();
        events.clear();
    }
    static void Row(const std::string& getter, int id, const std::string& fields) { kit::Row(getter, id, fields); }
    template <class T>
    static T Eval(const std::string& expression) {
        return LuaMgr::DoString("return " + expression).at(0).As<T>();
    }

    // The next request that isn't a heartbeat.
    kit::GameRequest Next() {
        kit::GameRequest next;
        EXPECT_TRUE(Until([&] {
            const auto all = server.Requests();
            while (sent_ < all.size())
                if (next = all[sent_++]; next.cmd != Id::C_HEART_BEAT) return true;
            return false;
        }));
        return next;
    }
    void SkipRequests() {  // those that are on their way, too
        Net().send(1234);
        while (Next().cmd != 1234) {
        }
    }
    bool NothingWasSent() {
        Net().send(1234);
        return Next().cmd == 1234;
    }
    template <class... Numbers>
    static kit::Bytes Body(Numbers... numbers) {
        NetWriteBuffer out;
        (out.Write(numbers), ...);
        return {out.Body().begin(), out.Body().end()};
    }

    // What listeners of that event were told, in order.
    std::vector<EventParameter> Told(GameEvent ge) {
        std::vector<EventParameter> told;
        for (const Heard& heard : events)
            if (heard.ge == ge) told.push_back(heard.parameter);
        return told;
    }

private:
    std::size_t sent_ = 0;
};
