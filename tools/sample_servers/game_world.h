#pragma once
#include <algorithm>
#include <cmath>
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

struct MsgData_sNotice;

namespace sample {

// A buff that an object has.
struct Buff {
    i64 id = 0;
    int row = 0;  // id in t_buff
    const BuffKind* kind = nullptr;
    double begins = 0, ends = 0;  // world time
};

// Anything in a map: an actor, a drop, a portal or a plant. Positions are the client's x and z.
struct GameObject {
    enum Type : u8 { Item = 1, Monster = 2, Npc = 3, Player = 4, Portal = 5, Collection = 6, Trap = 9, Pet = 12 };
    i64 id = 0;
    Type type = Monster;
    int kind = 0;  // id in the table of its type; for a player, the profession
    int map = 0;
    engine::Vec2 at{};
    engine::Vec2 goal{};  // the object walks to this point
    float dir = 0;        // radians
    float speed = 0;
    double hp = 1, maxHp = 1, attack = 0;

    engine::Vec2 home{};
    i64 target = 0;  // the player that a monster hunts, the target of `casts`, or the only player who sees an item
    i64 owner = 0;   // the player to whom a pet belongs
    std::vector<Buff> buffs;
    bool enraged = false;  // a monster has had its `rage`, and gets it again only after it has healed
    double nextCast = 0;   // world time of the next attack of a monster, pet or trap
    int casts = 0;         // a skill that has begun, but hits only at the time `strikes`; 0: no skill
    double strikes = 0;
    double hurt = 0;          // damage since it began its latest cast
    std::set<i64> attackers;  // the players who have hit a monster since it was last unhurt
    int shows = 0;            // the skill whose cast the clients show until the time `shown`; 0: none
    double shown = 0;
    double resumes = 0;  // a hit has stopped the object on the clients; at this time they get its way again
    double leaves = 0;   // when it disappears from the map; 0: it stays
    double returns = 0;  // when it appears again; 0: it is in the map
    bool Dead() const { return hp <= 0; }
    void Face(engine::Vec2 place) { dir = std::atan2(place.x - at.x, place.y - at.y); }
    bool There() const { return returns == 0; }
    bool Is(bool BuffKind::*effect) const {  // `wolf.Is(&BuffKind::holds)`: one of its buffs holds it
        return std::ranges::any_of(buffs, [&](const Buff& buff) { return buff.kind->*effect; });
    }
};

struct GamePlayer {
    i64 id = 0;  // also the id of the player's `GameObject`
    int connection = 0;
    Account account{};
    std::array<u8, 32> name{};
    int job = 1;
    int level = 1;
    double exp = 0;
    int map = 0;  // map and position at the last logout
    engine::Vec2 at{};
    double lost = 0;    // last time when the connection was open
    bool loads = true;  // the client is still loading the map
    std::map<i64, GameObject::Type> sees;
    std::set<int> lessons;               // learnt passive skills
    std::map<int, double> ready;         // when each skill can be cast again
    const QuestKind* dungeon = nullptr;  // the latest accepted quest with a dungeon, which the player may enter
    i64 gathers = 0;
    double gathered = 0;      // world time at which gathering ends
    bool playsAlone = false;  // in an arena fight, which only the client plays: its moves and casts are ignored
    bool IsAway() const { return loads || playsAlone; }  // nobody sees or hunts the player
    // What other players see: ids of the fashion, the weapon, the coat, the mount, the transformation, the wings
    // and the magic key.
    int fashion = 0, weapon = 0, coat = 0, mount = 0, shape = 0, wing = 0, magicKey = 0;
};

class GameWorld;

// Returns a notice (a row of t_notice) whose {1} is the player's name. `more` has the parameters {2}, {3} …, each
// after a "#". (game_chat.cpp)
MsgData_sNotice NoticeAbout(const GamePlayer& player, int row, const std::string& more = "");

// The rules of one topic, such as the bag, quests or letters, in a file of their own. A part may store its own
// data about each player. To add a part "Mail", define `std::unique_ptr<GamePart> MakeMail(GameWorld&)` in its
// file and add PART(Mail) to `GameWorld::AddParts`. The world calls all parts under its lock.
class GamePart {
public:
    explicit GamePart(GameWorld& w) : world(w) {}
    virtual ~GamePart() = default;
    virtual void OnEnter(GamePlayer&) {}   // a role enters the game: send what it owns, before its first map loads
    virtual void OnMap(GamePlayer&) {}     // the client has loaded a map or reconnected: repeat what it has missed
    virtual void OnResume(GamePlayer&) {}  // the client has reconnected; called before `OnMap`
    virtual void OnLevel(GamePlayer&) {}   // the player has gained one or more levels
    virtual void OnSight(GamePlayer&, const GameObject&) {}  // the object comes into the player's view
    // Called only when the target has survived the hit. Also called for skills that help their target.
    virtual void OnHit(const GameObject& /*attacker*/, GameObject& /*target*/, int /*skill*/) {}
    virtual void OnKill(GamePlayer&, const GameObject& /*monster*/) {}
    virtual void OnGather(GamePlayer&, const GameObject& /*plant*/) {}
    // Puts items into the player's bag. Returns false, and adds nothing, when they don't all fit.
    virtual bool Store(GamePlayer&, int /*item*/, int /*count*/) { return false; }
    // A reward doesn't fit into the player's bag.
    virtual void OnNoRoom(GamePlayer&, int /*item*/, int /*count*/) {}
    virtual void OnUse(GamePlayer&, const ItemKind&) {}  // the player uses an item of this kind
    virtual void OnLeave(GamePlayer&) {}  // the role leaves the game: by logout, a new login, or a lost connection
    virtual void Advance(double /*seconds*/) {}

protected:
    GameWorld& world;
};

// A game server with a small world, in which players walk, fight, die, revive, gather plants and change maps. The
// server decides what happens, and clients only send requests. Time passes only in `Advance`.
class GameWorld {
public:
    explicit GameWorld(GameContent content, int port = 0);

    void Advance(double seconds);

    // Calls look(world) under the world's lock, so that other threads can read or change the world.
    template <class F>
    auto With(F&& look) {
        std::lock_guard guard(mLock);
        return look(*this);
    }
    // A player's positions on client and server may differ by this, because the network may stall during a run.
    static constexpr float kTrusted = 25;
    static constexpr double kReturns = 12;  // seconds until a dead monster or a gathered plant appears again

    // For use in `With` and in parts, which hold the lock:
    const GameContent content;
    std::map<i64, GameObject> objects;
    std::map<i64, GamePlayer> players;
    double now = 0;
    double refuses = 0;   // until this time, the server refuses casts, teleports and other requests
    int corrections = 0;  // how often a client reported a position that the player can't have reached

    GameObject& Add(GameObject::Type type, int kind, int map, engine::Vec2 at);
    GamePlayer& AddPlayer(std::string_view name, int map, engine::Vec2 at);  // played by the server, not a client
    void Hit(GameObject& attacker, GameObject& target, int skill);
    void Cast(GameObject& caster, int skill, i64 target, engine::Vec2 aim);
    void BreakCast(GameObject& caster);  // for a walk, a stun or another cast, unless the skill is unbreakable
    void GoTo(GameObject& walker, engine::Vec2 to);
    void PutAt(GameObject& object, engine::Vec2 at);          // on the same map, without walking
    void Send(GamePlayer& player, int map, engine::Vec2 at);  // sends the player to a map
    engine::Vec2 Entrance(int map) const;
    GameObject* Find(i64 id);  // null when no such object is in a map now
    void Gain(GamePlayer& player, double exp);
    bool Give(GamePlayer& player, int item, int count);   // false: the bag has no room for all, so it gets none
    void Give(GamePlayer& player, const Reward& reward);  // what the bag has no room for comes by letter
    const SkillKind& SkillOf(int id) const;
    void TellAttributes(const GamePlayer& player);
    void TellHealth(const GameObject& object);
    void TellSkills(const GamePlayer& player);
    void TellLook(const GamePlayer& player, int type, int value);  // a `MsgData_sPlayerShowChanged`
    void SetStrength(GamePlayer& player, GameObject& body);
    template <class Record>
    void Tell(const GamePlayer& player, const Record& record) {
        server.SendTo(player.connection, Record::kId, record);
    }
    // Sends to the player and all who see them, except to clients that are loading a map.
    template <class Record>
    void TellNear(const GamePlayer& player, const Record& record) {
        for (const auto& [id, other] : players)
            if (!other.loads && (id == player.id || other.sees.contains(player.id))) Tell(other, record);
    }

    template <class Record>
    void TellAround(const GameObject& object, const Record& record, bool itself = true) {
        for (const auto& [id, player] : players)
            if (!player.loads && (id == object.id ? itself : player.sees.contains(object.id)))
                Tell(player, record);
    }

    template <class F>
    void EachPart(F&& tell) {
        for (auto& part : parts) tell(*part);
    }
    // For parts: calls handler(GamePlayer&, const Record&) for each such request of a player who is in the game.
    template <class Record, class F>
    void Hear(F handler) {
        server.Handle(Record::kId, [this, handler](const GameRequest& request) {
            const auto record = Unpack<Record>(request.body);
            std::lock_guard guard(mLock);
            if (GamePlayer* player = PlayerOn(request.connection)) handler(*player, record);
        });
    }
    // For requests without a record: calls handler(GamePlayer&).
    template <class F>
    void Hear(i16 id, F handler) {
        server.Handle(id, [this, handler](const GameRequest& request) {
            std::lock_guard guard(mLock);
            if (GamePlayer* player = PlayerOn(request.connection)) handler(*player);
        });
    }

private:
    void AddParts();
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
    void OnTeleport(GamePlayer& player, const MsgData_cTeleport& teleport);

    // Players
    GameObject& Join(GamePlayer& player);
    void Leave(GamePlayer& player);
    bool Believe(GameObject& body, engine::Vec2 at);
    void TellAbilities(const GamePlayer& player);

    // Monsters, fights and what players see
    void Walk(GameObject& object, double seconds);
    void TellLate(GameObject& object);
    void Strike(GameObject& caster, int skill, i64 target);
    void Die(GameObject& object, const GameObject& killer, int skill);
    void TellMissed(GamePlayer& player);
    void LookAround(GamePlayer& player);
    void Show(const GamePlayer& player, const GameObject& object);

    std::mutex mLock;  // guards all members except `content` and `server`
    std::mt19937 mChance{1};
    i64 mNextId = 1000001;
    std::vector<std::unique_ptr<GamePart>> parts;

public:
    GameServer server;  // last, so that it is destroyed first: its threads use the other members
};

}  // namespace sample
