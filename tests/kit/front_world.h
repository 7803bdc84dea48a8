#pragma once
#include "actor/actor_object_mgr.h"
#include "actor/kinds/player_object.h"
#include "actor/player_data.h"
#include "handlers/net_logic_game.h"
#include "kit/net_world.h"
#include "messages/account.h"

namespace kit {

// Encodes the numbers as the body of a message.
template <class... Numbers>
sample::Bytes Body(Numbers... numbers) {
    NetWriteBuffer out;
    (out.Write(numbers), ...);
    return {out.Body().begin(), out.Body().end()};
}

}  // namespace kit

// A client whose protocol front is connected to a server. `events` records all events.
class FrontWorld : public NetWorld {
protected:
    struct Heard {
        GameEvent ge;
        EventParameter parameter;
    };

    void SetUp() override {
        NetWorld::SetUp();
        const int before = server.Connections();
        front().connectGame("127.0.0.1", server.Port());
        WaitForLink(before);
        for (int ge = 0; ge < NUM_EVENTS; ++ge)
            CoreEntry::gEventMgr()->AddListener(GameEvent(ge), [this](GameEvent heard, EventArg p) {
                events.push_back({heard, p ? *p : EventParameter()});
            });
        PlayerData::Instance();
        SkipRequests();
        events.clear();
        ClearLog();
    }
    CPlayerObject* AddPlayer(engine::Vec3 position) {
        auto* player = engine::NewObject("player")->Add<CPlayerObject>();
        player->node()->SetPosition(position);
        CoreEntry::gActorMgr()->MainPlayer = player;
        return player;
    }
    NetLogicGame& front() { return *NetLogicGame::Instance(); }

    // Passes a message to its handler, as if it had just arrived.
    void Receive(i16 id, const sample::Bytes& body) { Net().Reconnect()->netClientThread->Handle(id, body); }
    template <class Record>
    void Receive(const Record& record) {
        Receive(Record::kId, sample::Pack(record));
    }
    std::vector<GameEvent> TakeEvents() {
        std::vector<GameEvent> names;
        for (const Heard& heard : std::exchange(events, {})) names.push_back(heard.ge);
        return names;
    }
    std::vector<std::string> TakeLines() {  // without the lines of the connection's threads
        std::vector<std::string> lines;
        ClearLog([&](const engine::LogEntry& entry) {
            if (entry.kind != engine::LogKind::Log) return false;
            if (!entry.text.starts_with("NetMgr.")) lines.push_back(entry.text);
            return true;
        });
        return lines;
    }

    // Returns the next request that isn't a heartbeat. When the client sends none within a minute of the test's
    // clock, the test ends: each further request would cost another wait.
    sample::GameRequest Next() {
        constexpr i16 kNone = 1235;  // sent after that minute; it arrives behind all other requests
        sample::GameRequest next;
        int frames = 0;
        const bool arrived = Until([&] {
            if (++frames == 600) Net().send(kNone);
            const auto all = server.Requests();
            while (sent < all.size()) {
                next = all[sent++];
                if (next.cmd != MsgData_cHeartBeat::kId && (next.cmd != kNone || frames >= 600)) return true;
            }
            return false;
        });
        if (!arrived || next.cmd == kNone) throw std::runtime_error("the client sent no request");
        return next;
    }
    void SkipRequests() {  // including requests that are still on their way
        Net().send(1234);
        while (Next().cmd != 1234) {
        }
    }
    bool NothingWasSent() {  // true when a marker that we send now is the next request
        Net().send(1234);
        return Next().cmd == 1234;
    }

    std::vector<Heard> events;

private:
    std::size_t sent = 0;
};
