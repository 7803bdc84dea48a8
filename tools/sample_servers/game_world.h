#pragma once
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <random>
#include <set>
#include <vector>

#include "messages/account.h"
#include "messages/items.h"
#include "messages/quests.h"
#include "messages/scene.h"
#include "messages/skills.h"
#include "sample_servers/game_content.h"
#include "sample_servers/game_server.h"

namespace sample {

// Whatever stands in a map. Positions are the client's x and z.
struct GameObject {
    enum Type : u8 { Item = 1, Monster = 2, Npc = 3, Player = 4, Portal = 5, Collection = 6, Pet = 12 };
    i64 id = 0;
    Type type = Monster;
    int kind = 0;  // id in the table of its type; a player's profession
    int map = 0;
    engine::Vec2 at{};
    engine::Vec2 goal{};  // walks there
    float dir = 0;        // radians
    float speed = 0;
    double hp = 1, maxHp = 1, attack = 0;

    engine::Vec2 home{};
    i64 target = 0;                 // whom a monster hunts; who may see an item
    i64 owner = 0;                  // of a pet
    double stunned = 0, hasty = 0;  // until that time
    double nextCast = 0;            // world time
    int casts = 0;                  // a skill that has been announced, and when it strikes
    double strikes = 0;
    double leaves = 0;   // when it goes from the map, 0: it stays
    double returns = 0;  // when it comes again, 0: it is there
    bool Dead() const { return hp <= 0; }
    bool There() const { return returns == 0; }
};

struct GamePlayer {
    i64 id = 0;  // also of the object
    int connection = 0;
    Account account{};
    std::array<u8, 32> name{};
    int job = 1;
    int level = 1;
    double exp = 0;
    int map = 0;  // where the player left the game
    engine::Vec2 at{};
    double lost = 0;    // since when the link is gone
    bool loads = true;  // the client hasn't come to the map yet
    std::map<i64, GameObject::Type> sees;
    std::set<int> lessons;        // passive skills that the player has learnt
    std::map<int, double> ready;  // skills by the time from which they can be cast again
    i64 gathers = 0;
    double gathered = 0;      // when it is done
    bool playsAlone = false;  // a fight that its client plays: what it tells of itself doesn't count
    // How others see it.
    int weapon = 0, mount = 0, shape = 0;
};

class GameWorld;

// Rules that stand in a file of their own: the bag, quests, letters… A part keeps what it knows of each player.
// Its file defines `std::unique_ptr<GamePart> MakeMail(GameWorld&)`, and `GameWorld::AddParts` says PART(Mail).
// All of this runs under the world's lock.
class GamePart {
public:
    explicit GamePart(GameWorld& w) : world(w) {}
    virtual ~GamePart() = default;
    virtual void OnEnter(GamePlayer&) {}   // a role comes into the game: what it owns is told before its first map
    virtual void OnMap(GamePlayer&) {}     // its client shows a map; also after a resumed link
    virtual void OnResume(GamePlayer&) {}  // a new link: before its client goes on
    virtual void OnLevel(GamePlayer&) {}   // one level or more higher
    virtual void OnSight(GamePlayer&, const GameObject&) {}  // comes into view
    virtual void OnHit(const GameObject& /*attacker*/, GameObject& /*target*/, int /*skill*/) {}  // and lives
    virtual void OnKill(GamePlayer&, const GameObject& /*monster*/) {}
    virtual void OnGather(GamePlayer&, const GameObject& /*plant*/) {}
    virtual void OnPickUp(GamePlayer&, const GameObject& /*item*/) {}
    virtual void OnLeave(GamePlayer&) {}  // logs out, or its link is gone for good
    virtual void Advance(double /*seconds*/) {}

protected:
    GameWorld& world;
};

// A game server with a small living world: roles enter it, walk, fight, die, revive, gather and change maps. All
// that happens is decided here. Its time passes in `Advance` only.
class GameWorld {
public:
    explicit GameWorld(GameContent content, int port = 0);

    void Advance(double seconds);

    // Looks at or changes the world between two requests.
    template <class F>
    auto With(F&& look) {
        std::lock_guard guard(mLock);
        return look(*this);
    }
    // For `With`:
    const GameContent content;
    std::map<i64, GameObject> objects;
    std::map<i64, GamePlayer> players;
    double now = 0;
    double refuses = 0;   // until that time all is refused that can be
    int corrections = 0;  // how often a client was somewhere else than it could have walked

    GameObject& Add(GameObject::Type type, int kind, int map, engine::Vec2 at);
    void Hit(GameObject& attacker, GameObject& target, int skill);
    void Cast(GameObject& caster, int skill, i64 target, engine::Vec2 aim);
    void GoTo(GameObject& walker, engine::Vec2 to);
    void Send(GamePlayer& player, int map, engine::Vec2 at);  // to that map
    GameObject* Find(i64 id);                                 // none while it is away
    void Gain(GamePlayer& player, double exp);
    void Give(GamePlayer& player, int item, int count);  // what didn't lie in a map: parts hear it as picked up
    void TellAttributes(const GamePlayer& player);
    void TellSkills(const GamePlayer& player);
    void SetStrength(GamePlayer& player, GameObject& body);
    template <class Record>
    void Tell(const GamePlayer& player, const Record& record) {
        server.SendTo(player.connection, Record::kId, record);
    }
    template <class Record>
    void TellNear(const GamePlayer& player, const Record& record) {  // who sees it, and itself
        for (const auto& [id, other] : players)
            if (!other.loads && (id == player.id || other.sees.contains(player.id))) Tell(other, record);
    }

    template <class Record>
    void TellAround(const GameObject& object, const Record& record, bool itself = true) {
        for (const auto& [id, player] : players)
            if (!player.loads && (id == object.id ? itself : player.sees.contains(object.id)))
                Tell(player, record);
    }

    // For parts: hears a request of somebody who is in the game, as `void (GamePlayer&, const Record&)`.
    template <class Record, class F>
    void Hear(F handler) {
        server.Handle(Record::kId, [this, handler](const GameRequest& request) {
            const auto record = Unpack<Record>(request.body);
            std::lock_guard guard(mLock);
            if (GamePlayer* player = PlayerOn(request.connection)) handler(*player, record);
        });
    }
    // One without a record, as `void (GamePlayer&)`.
    template <class F>
    void Hear(i16 id, F handler) {
        server.Handle(id, [this, handler](const GameRequest& request) {
            std::lock_guard guard(mLock);
            if (GamePlayer* player = PlayerOn(request.connection)) handler(*player);
        });
    }

private:
    void AddParts();
    template <class F>
    void EachPart(F&& tell) {
        for (auto& part : parts) tell(*part);
    }
    template <class Record>
    void On(void (GameWorld::*handler)(GamePlayer&, const Record&)) {
        Hear<Record>(
            [this, handler](GamePlayer& player, const Record& record) { (this->*handler)(player, record); });
    }
    GamePlayer* PlayerOn(int connection);

    // Requests
    void OnEnterGame(const GameRequest& request);
    void OnReconnect(const GameRequest& request);
    void OnLeaveGame(const GameRequest& request);
    void OnMainPlayerEnterScene(GamePlayer& player, const MsgData_cMainPlayerEnterScene& request);
    void OnMoveTo(GamePlayer& player, const MsgData_cMoveTo& move);
    void OnMoveStop(GamePlayer& player, const MsgData_cMoveStop& stop);
    void OnChangeDir(GamePlayer& player, const MsgData_cChangeDir& turn);
    void OnCast(GamePlayer& player, const MsgData_cCastMagic& cast);
    void OnRevive(GamePlayer& player, const MsgData_cRevive& revive);
    void OnTrigger(GamePlayer& player, const MsgData_cStructDef& trigger);
    void OnTeleport(GamePlayer& player, const MsgData_cTeleport& teleport);
    void OnPickUp(GamePlayer& player, const MsgData_cPickUpItem& pick);

    // A player
    GameObject& Join(GamePlayer& player);
    void Leave(GamePlayer& player);
    void Gather(GamePlayer& player);
    void Believe(GamePlayer& player, GameObject& body, engine::Vec2 at);

    // The world's own life
    void Walk(GameObject& object, double seconds);
    void Hunt(GameObject& monster);
    void Strike(GameObject& caster, int skill, i64 target);
    void Die(GameObject& object, const GameObject& killer, int skill);
    void TellHealth(const GameObject& object);
    void TellDeath(const GamePlayer& player);
    void TellPlace(const GamePlayer& player);
    void LookAround(GamePlayer& player);
    void Show(const GamePlayer& player, const GameObject& object);

    std::mutex mLock;  // guards all but the content and the server
    std::mt19937 mChance{1};
    i64 mNextId = 1000001;
    std::vector<std::unique_ptr<GamePart>> parts;

public:
    GameServer server;  // the last member: its threads use the others
};

}  // namespace sample
