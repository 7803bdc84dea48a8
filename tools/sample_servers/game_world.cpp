#include "sample_servers/game_world.h"

#include <algorithm>
#include <cmath>
#include <ctime>
#include <tuple>
#include <utility>

#include "engine/services/math.h"
#include "messages/growth.h"

namespace sample {
namespace {

using engine::Vec2;
using Type = GameObject::Type;

constexpr float kView = 30, kOutOfView = 36;  // different, or objects at the border would flicker
constexpr double kLies = 4, kItemLasts = 6;
constexpr double kWaitsForLink = 60;
constexpr float kPlayerSpeed = 5;
constexpr double kFlinches = 0.5;  // seconds after a hit, in which clients show the hit and the reaction to it
enum Camp : u8 { kMonsters = 2, kPlayers = 3 };  // rows of t_camp

// Numbers of the attributes in messages.
enum Stat : i8 {
    Prof = 2,
    Gender = 3,
    Level = 6,
    Exp = 7,
    CurHp = 19,
    MaxHp = 20,
    Attack = 28,
    Speed = 35,
    Power = 46
};

i64 InstanceOf(int map) { return 100000 + map; }
i32 ToServer(float value) { return engine::TruncToInt(value * 1000); }
Vec2 ToClient(i32 x, i32 y) { return Vec2(x, y) / 1000.0f; }

void AddAttribute(MsgData_sRoleAttrInfoNotify& list, i8 type, double value) {
    auto attribute = std::make_shared<MsgData_sClientAttr>();
    attribute->AttrType = type;
    attribute->AttrValue = value;
    list.AttrList.push_back(std::move(attribute));
    ++list.AttrCount;
}

// Calls send(record) with the message that the object walks to its goal.
template <class F>
void TellWay(const GameObject& object, F&& send) {
    if (object.type == Type::Player) {
        MsgData_sOtherMoveTo move;
        move.RoleID = object.id;
        move.ObjType = object.type;
        move.SrcX = ToServer(object.at.x);
        move.SrcY = ToServer(object.at.y);
        move.DestX = ToServer(object.goal.x);
        move.DestY = ToServer(object.goal.y);
        send(move);
    } else {
        MsgData_sMonsterMoveTo move;
        move.RoleID = object.id;
        move.DestX = ToServer(object.goal.x);
        move.DestY = ToServer(object.goal.y);
        send(move);
    }
}

// Returns where a dash ends. Clients ask for a point in whole metres, but show their own player's dash end in
// front of the target. A target far from that point isn't the one that the player runs to.
Vec2 DashEnd(const GameObject& caster, const GameObject* target, Vec2 asked) {
    constexpr float kNear = 2;
    const float length = glm::distance(caster.at, asked);
    if (!target || length == 0 || glm::distance(target->at, asked) > kNear) return asked;
    const float room = 0.9f * glm::distance(caster.at, target->at) - 1;
    return caster.at + (asked - caster.at) * std::clamp(room / length, 0.0f, 1.0f);
}

MsgData_sChangePos PlaceOf(const GameObject& object) {
    MsgData_sChangePos place;
    place.RoleID = object.id;
    place.PosX = object.at.x;
    place.PosY = object.at.y;
    return place;
}

template <class Record>
Record EnterRecord(const GameObject& object) {
    Record record;
    record.Guid = object.id;
    record.Mapid = InstanceOf(object.map);
    record.ObjType = object.type;
    record.PosX = ToServer(object.at.x);
    record.PosY = ToServer(object.at.y);
    record.Dir = ToServer(object.dir);
    return record;
}

}  // namespace

GameWorld::GameWorld(GameContent known, int port) : content(std::move(known)), server(port) {
    for (const auto& [id, map] : content.maps) {
        for (const Place& place : map.monsters) Add(Type::Monster, place.kind, id, place.at);
        // Characters look towards players who arrive.
        for (const Place& place : map.npcs) Add(Type::Npc, place.kind, id, place.at).Face(map.spawn);
        for (const Place& place : map.collections) Add(Type::Collection, place.kind, id, place.at);
        for (const Place& place : map.portals) Add(Type::Portal, place.kind, id, place.at);
        for (const Place& place : map.traps) Add(Type::Trap, place.kind, id, place.at);
    }
    server.Handle(MsgData_cEnterGame::kId, [this](const GameRequest& request) { OnEnterGame(request); });
    server.Handle(MsgData_cReconnect::kId, [this](const GameRequest& request) { OnReconnect(request); });
    server.Handle(MsgData_cLeaveGame::kId, [this](const GameRequest& request) { OnLeaveGame(request); });
    // Every client asks for its role's realms. The sample has none, and clients don't wait for the answer.
    server.Handle(MsgData_cDianfengInfo::kId, [](const GameRequest&) {});
    On(&GameWorld::OnMainPlayerEnterScene);
    On(&GameWorld::OnMoveTo);
    On(&GameWorld::OnMoveStop);
    On(&GameWorld::OnChangeDir);
    On(&GameWorld::OnCast);
    On(&GameWorld::OnRevive);
    On(&GameWorld::OnTeleport);
    AddParts();
}

void GameWorld::AddParts() {
#define PART(Name)                                    \
    std::unique_ptr<GamePart> Make##Name(GameWorld&); \
    parts.push_back(Make##Name(*this));
    PART(Monsters)
    PART(Things)
    PART(Bag)
    PART(Shapes)
    PART(Mail)
    PART(Chat)
    PART(Team)
    PART(Quests)
    PART(Bounties)
    PART(Arena)  // before Dungeon: leaving the arena may put the player back into a dungeon
    PART(Dungeon)
    PART(Recharge)
    PART(Buffs)
    PART(Pets)
    PART(Lessons)
    PART(Traps)
    PART(Walkers)
    PART(Master)
    PART(Profiles)
#undef PART
}

GamePlayer* GameWorld::PlayerOn(int connection) {
    for (auto& [id, player] : players)
        if (player.connection == connection) return &player;
    return nullptr;
}

GameObject* GameWorld::Find(i64 id) {
    const auto found = objects.find(id);
    return found != objects.end() && found->second.There() ? &found->second : nullptr;
}

GameObject& GameWorld::Add(Type type, int kind, int map, Vec2 at) {
    GameObject object;
    object.id = mNextId++;
    object.type = type;
    object.kind = kind;
    object.map = map;
    object.at = object.goal = object.home = at;
    if (const auto monster = content.monsters.find(kind);
        type == Type::Monster && monster != content.monsters.end()) {
        object.hp = object.maxHp = monster->second.hp;
        object.attack = monster->second.attack;
        object.speed = monster->second.speed;
    }
    return objects[object.id] = object;
}

GamePlayer& GameWorld::AddPlayer(std::string_view name, int map, Vec2 at) {
    GameObject& body = Add(Type::Player, 1, map, at);
    GamePlayer& player = players[body.id];
    player.id = body.id;
    std::ranges::copy(name.substr(0, player.name.size() - 1), player.name.begin());
    player.loads = false;
    SetStrength(player, body);
    return player;
}

// ---- entering and leaving the game

void GameWorld::OnEnterGame(const GameRequest& request) {
    const auto enter = Unpack<MsgData_cEnterGame>(request.body);
    MsgData_sLoginRole role;
    const bool known = server.UpdateRole(enter.SelectedRole, [&](const MsgData_sLoginRole& r) { role = r; });
    MsgData_sEnterGame answer;
    answer.ResultCode = known ? 0 : -1;
    server.SendTo(request.connection, answer.kId, answer);
    if (!known) return;

    std::lock_guard guard(mLock);
    if (GamePlayer* other = PlayerOn(request.connection); other && other->id != role.ID) Leave(*other);
    if (objects.contains(role.ID)) Leave(players.at(role.ID));  // the role had not left the game yet
    GamePlayer& player = players[role.ID];
    if (!player.id) {
        player.id = role.ID;
        player.level = role.Level;
        const auto first = content.firstItems.find(role.Job);
        if (first != content.firstItems.end()) std::tie(player.weapon, player.coat) = first->second;
    }
    player.connection = request.connection;
    player.lost = now;
    player.account = enter.Account;
    player.name = role.Name;
    player.job = role.Job;
    const GameObject& body = Join(player);

    MsgData_sMeInfo me;
    me.RoleID = role.ID;
    me.RoleName = role.Name;
    me.Job = role.Job;
    me.Weapon = player.weapon;
    me.Dress = player.coat;
    me.ZhenYing = kPlayers;
    Tell(player, me);
    TellAbilities(player);
    EachPart([&](GamePart& part) { part.OnEnter(player); });
    Tell(player, MsgData_sHunmanDataLoaded());
    Send(player, body.map, body.at);
}

// Returns the player's object, which stays in the map for a minute after a lost connection. If it is gone, adds a
// new one.
GameObject& GameWorld::Join(GamePlayer& player) {
    const bool isThere = objects.contains(player.id);
    GameObject& body = objects[player.id];
    if (isThere) return body;
    body.id = player.id;
    body.type = Type::Player;
    body.kind = player.job;
    body.speed = kPlayerSpeed;
    SetStrength(player, body);
    const bool isNew = !content.maps.contains(player.map);
    body.map = isNew ? content.FirstMap(GameMap::Ordinary) : player.map;
    body.at = isNew ? Entrance(body.map) : player.at;
    body.goal = body.at;
    return body;
}

// Returns where the next player arrives on the map. Players at the same place would hide each other.
Vec2 GameWorld::Entrance(int map) const {
    Vec2 at = content.maps.at(map).spawn;
    const auto isHere = [&](const auto& entry) {
        const GameObject& other = entry.second;
        return other.type == Type::Player && other.map == map && glm::distance(other.at, at) < 1;
    };
    for (int i = 0; i < 4 && std::ranges::any_of(objects, isHere); ++i) at.x += 1.5f;
    return at;
}

void GameWorld::OnReconnect(const GameRequest& request) {
    if (!server.AnswerReconnect(request)) return;
    const auto resumed = Unpack<MsgData_cReconnect>(request.body);
    if (resumed.Status <= 0) return;  // the player is at the role selection and must not be sent to a map
    const Account account = resumed.Account;
    std::lock_guard guard(mLock);
    GamePlayer* newest = nullptr;
    for (auto& [id, player] : players)
        if (player.account == account && (!newest || player.lost > newest->lost)) newest = &player;
    // When the server has hung, it finds the requests of several connections, and may read an older one's last.
    if (!newest || request.connection < newest->connection) return;
    // After a reconnect the client has only its own player left: send it the other objects again.
    newest->connection = request.connection;
    newest->lost = now;
    newest->sees.clear();
    GameObject& body = Join(*newest);
    // Repeat messages that may have been lost with the old connection.
    TellAbilities(*newest);
    EachPart([&](GamePart& part) { part.OnResume(*newest); });
    if (newest->loads) return Send(*newest, body.map, body.at);
    PutAt(body, body.at);  // also ends a walk: the client may have stopped without a connection
    TellMissed(*newest);
}

// Repeats what a client misses while it loads a map or has no connection.
void GameWorld::TellMissed(GamePlayer& player) {
    const GameObject& body = objects.at(player.id);
    if (body.Dead()) {
        MsgData_sObjDeadInfo death;
        death.ID = body.id;
        death.ObjectType = body.type;
        Tell(player, death);
    }
    EachPart([&](GamePart& part) { part.OnMap(player); });
}

void GameWorld::OnLeaveGame(const GameRequest& request) {
    {
        std::lock_guard guard(mLock);
        if (GamePlayer* player = PlayerOn(request.connection)) Leave(*player);
    }
    server.SendTo(request.connection, MsgData_sLeaveGame::kId, MsgData_sLeaveGame());
}

// Removes the player's object from the map. `players` keeps the role's level, experience and position.
void GameWorld::Leave(GamePlayer& player) {
    EachPart([&](GamePart& part) { part.OnLeave(player); });
    const GameObject& body = objects.at(player.id);
    player.map = body.map;
    player.at = body.at;
    player.connection = 0;
    player.loads = true;
    player.sees.clear();
    player.gathers = 0;
    objects.erase(player.id);
}

void GameWorld::Send(GamePlayer& player, int map, Vec2 at) {
    GameObject& body = objects.at(player.id);
    // Players who see this one wouldn't notice an arrival on the same map, if its client loads the map quickly.
    const bool stays = body.map == map;
    body.map = map;
    body.at = body.goal = at;
    if (stays) TellAround(body, PlaceOf(body), false);
    body.dir = glm::radians(content.maps.at(map).spawnDir);
    player.loads = true;
    player.sees.clear();
    player.gathers = body.casts = 0;
    server.UpdateRole(player.id, [&](MsgData_sLoginRole& role) { role.MapID = map; });
    MsgData_sEnterScene enter;
    enter.LineID = 1;
    enter.PosX = at.x;
    enter.PosY = at.y;
    enter.Dir = content.maps.at(map).spawnDir;
    enter.MapID = map;
    enter.MapUID = InstanceOf(map);
    enter.ServerTime = enter.MegerServerTime = std::time(nullptr);
    Tell(player, enter);
}

void GameWorld::OnMainPlayerEnterScene(GamePlayer& player, const MsgData_cMainPlayerEnterScene&) {
    player.loads = false;
    player.sees.clear();  // the client has deleted all objects that it had before
    Tell(player, MsgData_sMainPlayerEnterScene());
    TellAttributes(player);
    LookAround(player);
    TellMissed(player);
}

// ---- movement of players

// Accepts the position that the client reports. If the player can't have walked there, sends the client back and
// returns false.
bool GameWorld::Believe(GameObject& body, Vec2 at) {
    constexpr float kCatchesUp = 5;  // if the player is further on, other clients would take seconds to follow
    const float way = glm::distance(at, body.at);
    if (way > kTrusted) {
        ++corrections;
        PutAt(body, body.at);
        return false;
    }
    body.at = at;
    if (way > kCatchesUp) TellAround(body, PlaceOf(body), false);
    return true;
}

void GameWorld::PutAt(GameObject& object, Vec2 at) {
    object.at = object.goal = at;
    TellAround(object, PlaceOf(object));
}

void GameWorld::OnMoveTo(GamePlayer& player, const MsgData_cMoveTo& move) {
    GameObject& body = objects.at(player.id);
    if (player.IsAway() || body.Dead()) return;
    player.gathers = 0;
    BreakCast(body);
    const Vec2 from = ToClient(move.SrcX, move.SrcY), to = ToClient(move.DestX, move.DestY);
    // Clients report the place where a cutscene has put the player as a move by 1 metre in x and z. A real server
    // would also check that the cutscene exists.
    constexpr float kRounding = 0.01f;
    if (glm::distance(to - from, Vec2(1)) < kRounding) {
        body.at = body.goal = to;
        TellAround(body, PlaceOf(body), false);
    } else if (Believe(body, from)) {
        GoTo(body, to);
    }
}

void GameWorld::OnMoveStop(GamePlayer& player, const MsgData_cMoveStop& stop) {
    GameObject& body = objects.at(player.id);
    if (player.IsAway() || body.Dead()) return;
    Believe(body, ToClient(stop.StopX, stop.StopY));
    body.goal = body.at;
    body.dir = float(stop.Dir) / 1000;
    MsgData_sOtherMoveStop other;
    other.RoleID = player.id;
    other.ObjType = body.type;
    other.StopX = ToServer(body.at.x);
    other.StopY = ToServer(body.at.y);
    other.Dir = stop.Dir;
    TellAround(body, other, false);
}

void GameWorld::OnChangeDir(GamePlayer& player, const MsgData_cChangeDir& turn) {
    if (player.playsAlone) return;
    GameObject& body = objects.at(player.id);
    body.dir = float(turn.Dir);
    MsgData_sOtherChangeDir other;
    other.GUID = player.id;
    other.ObjType = body.type;
    other.Dir = turn.Dir;
    TellAround(body, other, false);
}

void GameWorld::OnTeleport(GamePlayer& player, const MsgData_cTeleport& teleport) {
    MsgData_sTeleportResult answer;
    answer.Type = i8(teleport.Type);
    const bool possible =
        now >= refuses && !player.loads && !objects.at(player.id).Dead() && content.maps.contains(teleport.MapID);
    answer.Result = possible ? 0 : -1;
    const Vec2 to(teleport.X, teleport.Y);
    GameObject& body = objects.at(player.id);
    if (possible && body.map == teleport.MapID) {
        PutAt(body, to);
        // The client deletes all drops at a teleport: send them again.
        std::erase_if(player.sees, [](const auto& seen) { return seen.second == Type::Item; });
    }
    Tell(player, answer);
    if (possible && body.map != teleport.MapID) Send(player, teleport.MapID, to);
}

// ---- fights

void GameWorld::OnCast(GamePlayer& player, const MsgData_cCastMagic& cast) {
    constexpr double kSlack = 0.2;  // seconds that a cast may come too early, because network delays vary
    if (player.playsAlone) return;
    GameObject& body = objects.at(player.id);
    const auto skill = content.skills.find(cast.SkillID);
    double& ready = player.ready[cast.SkillID];
    if (now < refuses || player.loads || body.Dead() || skill == content.skills.end() || skill->second.monsters ||
        ready > now + kSlack) {
        MsgData_sCastMagic refused;
        refused.SkillID = cast.SkillID;
        refused.ResultCode = -1;
        return Tell(player, refused);
    }
    ready = now + skill->second.cooldown / 1000.0;
    const int group = skill->second.cooldownGroup;
    for (const auto& [id, other] : content.skills)
        if (group && other.cooldownGroup == group)
            player.ready[id] = std::max(player.ready[id], now + skill->second.groupCooldown / 1000.0);
    if (!skill->second.magicKey) player.gathers = 0;
    Believe(body, {cast.SelfPosX, cast.SelfPosY});
    body.dir = cast.Dir;
    MsgData_sCooldown cooldown;
    cooldown.CasterID = player.id;
    cooldown.SkillID = cast.SkillID;
    cooldown.CD = skill->second.cooldown;
    cooldown.GroupID = group;
    cooldown.GroupCD = skill->second.groupCooldown;
    Tell(player, cooldown);
    i64 target = cast.TargetID;
    if (!target && !skill->second.helps && !cast.TargetList.empty()) target = cast.TargetList.front();
    Cast(body, cast.SkillID, target, Vec2(cast.PosX, cast.PosY));
}

const SkillKind& GameWorld::SkillOf(int id) const {
    static const SkillKind unknown;
    const auto skill = content.skills.find(id);
    return skill != content.skills.end() ? skill->second : unknown;
}

void GameWorld::Cast(GameObject& caster, int skillID, i64 targetID, Vec2 aim) {
    const SkillKind& skill = SkillOf(skillID);
    if (skill.dashes) aim = DashEnd(caster, Find(targetID), aim);
    if (!skill.magicKey) {
        caster.goal = caster.at;  // the cast ends its walk
        caster.shows = 0;
        BreakCast(caster);
        caster.resumes = 0;  // the cast also tells where it stands
        caster.hurt = 0;
    }
    MsgData_sCastBegan began;
    began.CasterID = caster.id;
    began.SkillID = skillID;
    began.TargetID = targetID;
    began.PosX = ToServer(aim.x);
    began.PosY = ToServer(aim.y);
    began.CasterPosX = ToServer(caster.at.x);
    began.CasterPosY = ToServer(caster.at.y);
    TellAround(caster, began);
    if (skill.dashes) {
        caster.at = caster.goal = aim;
        MsgData_sCastMoveEffect dash;
        dash.caseterID = caster.id;
        dash.skillID = skillID;
        dash.posX = aim.x;
        dash.posY = aim.y;
        TellAround(caster, dash, false);
    }

    if (skill.delay > 0) {
        caster.casts = skillID;
        caster.target = targetID;
        caster.strikes = now + skill.delay;
    } else {
        Strike(caster, skillID, targetID);
    }
}

void GameWorld::BreakCast(GameObject& caster) {
    if (!SkillOf(caster.casts).unbreakable) caster.casts = 0;
}

void GameWorld::Strike(GameObject& caster, int skillID, i64 targetID) {
    const SkillKind& skill = SkillOf(skillID);
    const Type enemies = caster.type == Type::Monster ? Type::Player : Type::Monster;
    const Type prey = skill.helps ? caster.type : enemies;
    // Actors have a size, and move during the cast. But nobody expects a hit outside of a mark on the ground.
    const float reach = std::max(skill.reach, skill.radius) + (skill.marks ? 0 : 2);
    std::vector<std::pair<float, i64>> near;
    for (const auto& [id, object] : objects)
        if (object.type == prey && object.map == caster.map && object.There() && !object.Dead())
            if (const float distance = glm::distance(object.at, caster.at); distance <= reach)
                near.emplace_back(id == targetID ? -1 : distance, id);
    std::ranges::sort(near);  // the chosen target first, then the nearest, which may be the caster itself
    const bool isBroken = skill.endures > 0 && caster.hurt >= skill.endures;  // clients show this by themselves
    const std::size_t most = isBroken ? 0 : skill.helps ? 1 : skill.mostTargets;
    if (near.size() > most) near.resize(most);
    for (const auto& [distance, id] : near) Hit(caster, objects.at(id), skillID);
    if (skill.magicKey) return;
    caster.shows = skillID;
    caster.shown = now + skill.lasts;
}

void GameWorld::Hit(GameObject& attacker, GameObject& target, int skillID) {
    if (target.Dead() || !target.There()) return;
    constexpr i32 kImmune = 16;  // the client shows "Immune"
    const SkillKind& skill = SkillOf(skillID);
    const bool isImmune = !skill.helps && std::ranges::any_of(target.buffs, [&](const Buff& buff) {
        return now < buff.begins + buff.kind->protects;
    });
    const double chance = std::uniform_real_distribution(0.9, 1.1)(mChance);
    MsgData_sCastEffect effect;
    effect.CasterID = attacker.id;
    effect.SkillID = skillID;
    effect.TargetID = target.id;
    effect.DamagaType = 1;
    effect.Flags = isImmune ? kImmune : 0;
    if (!skill.helps && !isImmune)
        effect.Damage = std::max(1.0, std::floor(attacker.attack * skill.power / 100 * chance));
    TellAround(target, effect);
    const i64 attackerID = attacker.owner ? attacker.owner : attacker.id;
    if (target.hp == target.maxHp) target.attackers.clear();
    if (!skill.helps) target.attackers.insert(attackerID);
    target.hp = std::max(0.0, target.hp - effect.Damage);
    target.hurt += effect.Damage;
    for (Buff& buff : target.buffs)
        if (target.Dead() && buff.kind->revives) {
            target.hp = target.maxHp;
            buff.ends = now;
        }
    if (target.goal != target.at || target.resumes) target.resumes = now + kFlinches;
    TellHealth(target);
    if (target.type == Type::Monster && !target.target && !skill.helps) target.target = attackerID;
    if (target.Dead())
        Die(target, attacker, skillID);
    else if (!isImmune)
        EachPart([&](GamePart& part) { part.OnHit(attacker, target, skillID); });
}

void GameWorld::Die(GameObject& object, const GameObject& killer, int skill) {
    object.goal = object.at;
    object.target = object.casts = 0;
    if (const auto player = players.find(object.id); player != players.end()) player->second.gathers = 0;
    MsgData_sObjDeadInfo death;
    death.ID = object.id;
    death.ObjectType = object.type;
    death.KillerID = killer.id;
    death.KillerType = killer.type;
    death.KillerSkillID = skill;
    const i64 winnerID = killer.owner ? killer.owner : killer.id;
    if (const auto winner = players.find(winnerID); winner != players.end()) {
        death.KillerName = winner->second.name;
        death.KillerLevel = winner->second.level;
    }
    TellAround(object, death);
    // Until this news, each client has let the player run on, to different places.
    if (object.type != Type::Monster) return PutAt(object, object.at);
    object.leaves = now + kLies;
    const auto kind = content.monsters.find(object.kind);
    if (kind == content.monsters.end()) return;
    const bool isShared = content.maps.at(object.map).type == GameMap::Dungeon;
    for (auto& [id, player] : players) {
        const bool isThere = objects.contains(id) && objects.at(id).map == object.map;
        if (!isThere || !(isShared || object.attackers.contains(id))) continue;
        if (kind->second.drop) {
            GameObject& item = Add(Type::Item, kind->second.drop, object.map, object.at);
            item.target = id;
            item.leaves = now + kItemLasts;
        }
        Gain(player, kind->second.exp);
        // Clang 14 captures `player` only by name.
        EachPart([&, &player = player](GamePart& part) { part.OnKill(player, object); });
    }
}

void GameWorld::TellHealth(const GameObject& object) {
    MsgData_sRoleAttrInfoNotify health;
    health.RoleID = object.id;
    health.ObjectType = object.type;
    AddAttribute(health, Stat::CurHp, object.hp);
    TellAround(object, health);
}

void GameWorld::OnRevive(GamePlayer& player, const MsgData_cRevive& request) {
    GameObject& body = objects.at(player.id);
    if (body.Dead()) {  // otherwise the client missed the answer: repeat it
        body.hp = body.maxHp;
        body.at = body.goal = Entrance(body.map);
    }
    MsgData_sRevive revive;
    revive.RoleID = player.id;
    revive.ReviveType = request.ReviveType;
    revive.PosX = body.at.x;
    revive.PosY = body.at.y;
    TellAround(body, revive);
    TellHealth(body);
}

// ---- levels, attributes and skills

void GameWorld::SetStrength(GamePlayer& player, GameObject& body) {
    const double health = 180 + 40 * player.level;
    if (body.maxHp != health) body.hp = body.maxHp = health;  // a new level heals
    body.attack = 12 + 4 * player.level + 4 * double(player.lessons.size());
    if (const auto weapon = content.items.find(player.weapon); weapon != content.items.end())
        body.attack += weapon->second.attack;
}

void GameWorld::Gain(GamePlayer& player, double exp) {
    player.exp += exp;
    const int before = player.level;
    for (auto next = content.levels.find(player.level);
         next != content.levels.end() && next->second > 0 && player.exp >= next->second;
         next = content.levels.find(player.level)) {
        player.exp -= next->second;
        ++player.level;
    }
    if (player.level != before) {
        GameObject& body = objects.at(player.id);
        const bool isDead = body.Dead();
        SetStrength(player, body);
        if (isDead) body.hp = 0;  // on the client the player stays dead, too
        server.UpdateRole(player.id, [&](MsgData_sLoginRole& role) { role.Level = player.level; });
        TellSkills(player);
    }
    TellAttributes(player);
    if (player.level != before) EachPart([&](GamePart& part) { part.OnLevel(player); });
}

bool GameWorld::Give(GamePlayer& player, int item, int count) {
    return std::ranges::any_of(parts, [&](const auto& part) { return part->Store(player, item, count); });
}

void GameWorld::Give(GamePlayer& player, const Reward& reward) {
    for (const auto& [item, count] : reward)
        if (!Give(player, item, count))
            // Clang 14 captures `item` and `count` only by name.
            EachPart([&, item = item, count = count](GamePart& part) { part.OnNoRoom(player, item, count); });
}

void GameWorld::TellAttributes(const GamePlayer& player) {
    const GameObject& body = objects.at(player.id);
    MsgData_sRoleAttrInfoNotify all;
    all.RoleID = player.id;
    all.ObjectType = Type::Player;
    AddAttribute(all, Stat::Prof, body.kind);
    AddAttribute(all, Stat::Level, player.level);
    AddAttribute(all, Stat::Exp, player.exp);
    AddAttribute(all, Stat::MaxHp, body.maxHp);
    AddAttribute(all, Stat::CurHp, body.hp);
    AddAttribute(all, Stat::Attack, body.attack);
    AddAttribute(all, Stat::Speed, body.speed);
    AddAttribute(all, Stat::Power, body.maxHp + body.attack * 10);
    Tell(player, all);

    MsgData_sRoleAttrInfoNotify seen;  // what other players see of this one
    seen.RoleID = player.id;
    seen.ObjectType = Type::Player;
    AddAttribute(seen, Stat::Level, player.level);
    AddAttribute(seen, Stat::MaxHp, body.maxHp);
    AddAttribute(seen, Stat::CurHp, body.hp);
    TellAround(body, seen, false);
}

// Sends the player's skills, their running cooldowns, and the attributes.
void GameWorld::TellAbilities(const GamePlayer& player) {
    TellSkills(player);
    MsgData_sSkillCDList cooldowns;
    for (const auto& [skill, ready] : player.ready) {
        if (ready <= now) continue;
        auto& cooldown = *cooldowns.items.emplace_back(std::make_shared<MsgData_sSkillCDListVO>());
        cooldown.skillID = skill;
        cooldown.cdTime = i32((ready - now) * 1000);
        ++cooldowns.count;
    }
    Tell(player, cooldowns);
    TellAttributes(player);
}

void GameWorld::TellSkills(const GamePlayer& player) {
    std::map<int, int> best;  // the highest level of each skill that the player can have, by its group
    for (const auto& [id, skill] : content.skills) {
        if (skill.level > player.level || (!skill.shaped && !skill.professions.contains(player.job))) continue;
        int& known = best.try_emplace(skill.group, id).first->second;
        if (skill.level > SkillOf(known).level) known = id;
    }
    MsgData_sSkillListResult list;
    const auto add = [&list](int id) {
        auto known = std::make_shared<MsgData_sSkillInfo>();
        known->ID = id;
        known->Level = 1;
        list.Skills.push_back(std::move(known));
        ++list.Count;
    };
    for (const auto& [group, id] : best) add(id);
    for (const int id : player.lessons) add(id);
    Tell(player, list);
}

void GameWorld::TellLook(const GamePlayer& player, int type, int value) {
    MsgData_sPlayerShowChanged look;
    look.RoleID = player.id;
    look.Type = type;
    look.Value = value;
    TellNear(player, look);
}

// ---- what happens as time passes

void GameWorld::Advance(double seconds) {
    std::lock_guard guard(mLock);
    now += seconds;
    std::vector<i64> gone;
    for (auto& [id, object] : objects) {
        if (object.returns && now >= object.returns) {
            object.returns = 0;
            object.at = object.goal = object.home;
            object.hp = object.maxHp;
        }
        if (object.leaves && now >= object.leaves) {
            object.leaves = 0;
            if (object.type == Type::Item) {
                Give(players.at(object.target), object.kind, 1);  // the player may have had no time to pick it up
                gone.push_back(id);
            } else {
                object.returns = now + kReturns;
            }
        }
        if (!object.There() || object.Dead()) continue;
        TellLate(object);
        if (object.casts && now >= object.strikes) Strike(object, std::exchange(object.casts, 0), object.target);
        if ((!object.casts || SkillOf(object.casts).unbreakable) && !object.Is(&BuffKind::holds))
            Walk(object, seconds);
    }
    for (const i64 id : gone) objects.erase(id);
    for (auto& [id, player] : players) {
        if (!player.connection) continue;
        if (server.IsOpen(player.connection)) {
            player.lost = now;
        } else if (now > player.lost + kWaitsForLink) {
            Leave(player);
            continue;
        }
        if (player.loads) continue;
        LookAround(player);
    }
    EachPart([&](GamePart& part) { part.Advance(seconds); });
}

void GameWorld::Walk(GameObject& object, double seconds) {
    const Vec2 way = object.goal - object.at;
    const float left = glm::length(way), step = object.speed * float(seconds);
    object.at = left <= step ? object.goal : object.at + way * (step / left);
}

// Sends the messages that must come some time after a cast or a hit.
void GameWorld::TellLate(GameObject& object) {
    if (object.shows && now >= object.shown) {
        MsgData_sCastEnd end;
        end.CasterID = object.id;
        end.SkillID = std::exchange(object.shows, 0);
        TellAround(object, end);
    }
    if (object.resumes && now >= object.resumes && !object.Is(&BuffKind::holds)) {
        object.resumes = 0;
        GoTo(object, object.goal);  // even if it has arrived meanwhile
    }
}

void GameWorld::GoTo(GameObject& walker, Vec2 to) {
    walker.goal = to;
    if (to != walker.at) walker.Face(to);
    TellWay(walker, [&](const auto& move) { TellAround(walker, move, false); });
}

// ---- what players see

void GameWorld::LookAround(GamePlayer& player) {
    const GameObject& body = objects.at(player.id);
    const auto isSeen = [&](const GameObject& object, float distance) {
        const auto other = players.find(object.id);
        return object.id != player.id && object.There() && object.map == body.map &&
               (other == players.end() || !other->second.IsAway()) &&
               (object.type != Type::Item || object.target == player.id) &&
               glm::distance(object.at, body.at) <= distance;
    };
    std::erase_if(player.sees, [&](const auto& seen) {
        const GameObject* object = Find(seen.first);
        if (object && isSeen(*object, kOutOfView)) return false;
        MsgData_sSceneObjectLeaveNotify leave;
        leave.ObjectID = u64(seen.first);
        leave.ObjectType = seen.second;
        Tell(player, leave);
        return true;
    });
    // Clients warn of a hidden trap for two seconds and then show it, so it comes into view just before the player
    // can step on it.
    const auto viewOf = [&](const GameObject& object) {
        const auto trap = object.type == Type::Trap ? content.traps.find(object.kind) : content.traps.end();
        return trap != content.traps.end() && trap->second.isHidden ? trap->second.radius + 5 : kView;
    };
    for (const auto& [id, object] : objects)
        if (!player.sees.contains(id) && isSeen(object, viewOf(object))) {
            player.sees[id] = object.type;
            Show(player, object);
            EachPart([&, &object = object](GamePart& part) { part.OnSight(player, object); });
        }
}

void GameWorld::Show(const GamePlayer& player, const GameObject& object) {
    const auto send = [&](auto record) {
        Bytes body = Pack(record);
        const u32 rest = u32(body.size() - sizeof(u32));
        std::memcpy(body.data(), &rest, sizeof rest);
        server.SendTo(player.connection,
                      GameServer::Packet(MsgData_sSceneObjectEnterNotify::kRawId, std::move(body)));
    };
    switch (object.type) {
        case Type::Monster: {
            auto monster = EnterRecord<MsgData_sSceneObjectEnterMonster>(object);
            monster.ConfigID = object.kind;
            monster.Speed = ToServer(object.speed);
            monster.CurHp = object.hp;
            monster.MaxHp = object.maxHp;
            monster.Faction = kMonsters;
            send(monster);
            break;
        }
        case Type::Player: {
            const GamePlayer& other = players.at(object.id);
            auto human = EnterRecord<MsgData_sSceneObjectEnterHuman>(object);
            human.RoleName = other.name;
            human.Prof = object.kind;
            human.FashionDress = other.fashion;
            human.Weapon = other.weapon;
            human.Dress = other.coat;
            human.Ride = other.mount;
            human.ChangeID = other.shape;
            human.Wing = other.wing;
            human.MagicKey = other.magicKey;
            human.Faction = kPlayers;
            human.Level = other.level;
            human.Speed = ToServer(object.speed);
            human.CurHp = i32(object.hp);
            human.MaxHp = i32(object.maxHp);
            send(human);
            break;
        }
        case Type::Pet: {
            auto pet = EnterRecord<MsgData_sSceneObjectEnterPet>(object);
            pet.ConfigID = object.kind;
            pet.Owner = object.owner;
            pet.Speed = ToServer(object.speed);
            pet.Level = 1;
            const auto owner = players.find(object.owner);
            if (owner != players.end()) pet.Job = u8(owner->second.job);
            send(pet);
            break;
        }
        case Type::Npc: {
            auto npc = EnterRecord<MsgData_sSceneObjectEnterNPC>(object);
            npc.ConfigID = object.kind;
            send(npc);
            break;
        }
        case Type::Portal: {
            auto portal = EnterRecord<MsgData_sSceneObjectEnterStaticObj>(object);
            portal.ConfigID = object.kind;
            send(portal);
            break;
        }
        case Type::Collection: {
            auto collection = EnterRecord<MsgData_sSceneObjectEnterCollection>(object);
            collection.ConfigID = object.kind;
            send(collection);
            break;
        }
        case Type::Trap: {
            auto trap = EnterRecord<MsgData_sSceneObjectEnterTrap>(object);
            trap.ConfigID = object.kind;
            send(trap);
            break;
        }
        case Type::Item: {
            auto item = EnterRecord<MsgData_sSceneObjectEnterItem>(object);
            item.ConfigID = object.kind;
            item.Owner = object.target;
            item.Count = 1;
            send(item);
            break;
        }
    }
    if (object.goal != object.at) TellWay(object, [&](const auto& move) { Tell(player, move); });
}

}  // namespace sample
