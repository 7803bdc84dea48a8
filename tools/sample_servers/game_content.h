#pragma once
#include <array>
#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/services/math.h"

namespace sample {

// The part of the content that the game server needs, read once from the client's tables and XML files. Some
// columns are only for the server. A monster without "hp", "attack" or "exp" gets values computed from its level.

using Reward = std::map<int, int>;  // ids of items with their numbers

struct MonsterKind {
    int level = 1;
    double hp = 0;      // column "hp"
    double attack = 0;  // column "attack"
    double exp = 0;     // column "exp"
    int drop = 0;       // column "drop": the item that it drops; 0: nothing
    int rage = 0;       // column "rage": the buff that it gets below half of its health; 0: no buff
    int shows = 0;      // column "shows": the buff that it gets again and again; 0: no buff
    float speed = 4;
    std::vector<int> skills;
};
struct SkillKind {
    int level = 1;              // players get the skill at this level
    int group = 0;              // all levels of the same skill share this number
    std::set<int> professions;  // their players get the skill
    bool monsters = false;      // only monsters and pets use it
    bool shaped = false;        // players can use it only while they are transformed
    bool plain = false;         // a plain attack, which some buffs prevent
    bool helps = false;         // gives its buff to a friend, and hurts nobody
    float reach = 3;
    float radius = 0;  // of the area that it hits
    int mostTargets = 1;
    double power = 100;                        // column "power": percent of the attack
    int cooldown = 0;                          // milliseconds
    int cooldownGroup = 0, groupCooldown = 0;  // columns "group_cd_id" and "group_cd"
    bool magicKey = false;                     // doesn't interrupt what its caster does
    bool unbreakable = false;                  // no walk, stun or other cast ends its preparation
    bool dashes = false;
    double delay = 0;             // seconds from the start of the cast to the hit: its preparation
    bool marks = false;           // during that time, the area is marked on the ground
    int endures = 0;              // damage to the caster during that time that prevents the hit; 0: none
    double lasts = 1.5;           // seconds; column "skill_end", else longer than any clip of a cast
    int buff = 0;                 // column "buff": the buff that its targets get; 0: no buff
    float pulls = 0, throws = 0;  // columns "pulls" and "throws": how it moves its targets
};
// What a buff does to its carrier. Clients show everything else.
struct BuffKind {
    double seconds = 0;
    bool holds = false;     // the carrier can't walk
    bool disarms = false;   // the carrier can't use its plain attack
    bool silences = false;  // the carrier can't use its other skills
    bool hastens = false;   // column "hastens": it attacks twice as often
    bool sleeps = false;    // a hit ends the buff
    bool scares = false;    // the carrier runs away from its attacker
    float flees = 0;        // metres that a scared carrier runs
    double protects = 0;    // seconds from its start in which hits cost no health
    bool revives = false;   // the hit that would kill the carrier heals it, and ends the buff
};
struct PetKind {
    int level = 1;  // players get the pet at this level
    int skill = 0;
    double attack = 0;
};
struct PortalKind {
    int targetMap = 0;
    int level = 0;
};
struct CollectionKind {
    double seconds = 1;
    int shape = 0;  // column "shape": the shape that the player gets; 0: none
    Reward items;   // column "items": what the player finds in it
};
struct NpcKind {
    std::vector<engine::Vec2> route;  // column "route": the places to which it walks in turn
};
struct TrapKind {
    float radius = 1;
    bool isHidden = false;  // column "faction_limit"
    double attack = 0;      // column "attack"
};
struct ItemKind {
    int most = 1;    // most items in one slot of the bag
    int place = -1;  // the equipment slot; -1: can't be worn
    int heals = 0;   // column "use_param_1": the health that it restores
    int buff = 0;    // column "buff": the buff that its user gets; 0: no buff
    int attack = 0;  // column "attack": how much a weapon adds to the player's attack
};

struct QuestKind {
    bool gathers = false;  // true: gather plants; false: kill monsters
    int target = 0;        // id of the plant or monster; of the boss, if the quest has a dungeon
    int count = 1;
    int dungeon = 0;  // the map of the quest's dungeon; 0: it has none
    double exp = 0;
    Reward items;  // column "items"
};

struct Place {
    int kind = 0;  // id in the table of its type
    engine::Vec2 at{};
};
struct GameMap {
    enum Type : int { Ordinary = 1, Arena = 9, Dungeon = 31 };
    int type = Ordinary;
    engine::Vec2 spawn{};
    float spawnDir = 0;  // degrees
    std::vector<Place> monsters, npcs, collections, portals, traps;
    std::vector<std::array<engine::Vec2, 4>> refuges;  // rectangles in which monsters don't attack
    bool IsRefuge(engine::Vec2 at) const;
};

struct GameContent {
    explicit GameContent(const std::filesystem::path& resources);
    int FirstMap(GameMap::Type type) const;  // the map of this type with the lowest number; 0: there is none

    std::map<int, MonsterKind> monsters;
    std::map<int, SkillKind> skills;
    std::map<int, BuffKind> buffs;
    std::map<int, PetKind> pets;
    std::map<int, std::pair<int, int>> firstItems;  // the weapon and the coat of new roles, by their profession
    int fashion = 0;             // what the rivals in the arena and the fairground's visitor wear
    std::map<int, int> lessons;  // passive skills, with the level that players need to learn them
    std::map<int, PortalKind> portals;
    std::map<int, CollectionKind> collections;
    std::map<int, NpcKind> npcs;
    std::map<int, TrapKind> traps;
    std::map<int, ItemKind> items;
    std::map<int, QuestKind> quests, dailies, bounties;
    std::map<int, int> functions;  // the level at which each opens. The others stay closed
    std::map<int, double> levels;  // the experience that a player of each level needs for the next one
    std::map<int, GameMap> maps;
};

}  // namespace sample
