#pragma once
#include <array>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "engine/services/math.h"

namespace sample {

// What the game server knows of the content: the same tables and map files as the client's, read once. Columns
// that only the server needs may be missing; then the level tells.

struct MonsterKind {
    int level = 1;
    double hp = 0;      // column "hp"
    double attack = 0;  // "attack"
    double exp = 0;     // "exp"
    int drop = 0;       // "drop": the item that it leaves; 0 for none
    int rage = 0;       // "rage": the buff that it gets with half of its health; 0 for none
    float speed = 4;
    std::vector<int> skills;
};
struct SkillKind {
    int level = 1;          // from which a player has it
    bool monsters = false;  // only monsters and pets have it
    bool shaped = false;    // only in another shape
    float reach = 3;
    float radius = 0;  // around the caster, or around the aimed point for one that has a target
    int mostTargets = 1;
    double power = 100;  // column "power": percent of the attack
    int cooldown = 0;    // milliseconds
    bool dashes = false;
    double warning = 0;  // seconds in which the target is marked, before it strikes
    int buff = 0;        // column "buff": what those that are hit get; 0 for none
};
struct BuffKind {
    double seconds = 0;
    bool stuns = false, hastens = false;
};
struct PetKind {
    int level = 1;  // from which each player has one
    int skill = 0;
    double attack = 0;
};
struct PortalKind {
    int targetMap = 0;
    int level = 0;
    float reach = 2;
};
struct CollectionKind {
    float reach = 2;
    double seconds = 1;
};
struct ItemKind {
    int most = 1;    // of one slot
    int place = -1;  // where it is worn, -1: nowhere
    int heals = 0;
};

struct QuestKind {
    bool gathers = false;  // else it slays
    int target = 0;        // id of the plant or the monster
    int count = 1;
    double exp = 0;
};

struct Place {
    int kind = 0;  // id in its table
    engine::Vec2 at{};
};
struct GameMap {
    engine::Vec2 spawn{};
    float spawnDir = 0;  // degrees
    std::vector<Place> monsters, npcs, collections, portals;
    std::vector<std::array<engine::Vec2, 4>> refuges;  // rectangles where nobody is attacked
    bool IsRefuge(engine::Vec2 at) const;
};

struct GameContent {
    explicit GameContent(const std::filesystem::path& resources);

    std::map<int, MonsterKind> monsters;
    std::map<int, SkillKind> skills;
    std::map<int, BuffKind> buffs;
    std::map<int, PetKind> pets;
    std::map<int, int> lessons;  // passive skills, by the level from which players can learn them
    std::map<int, PortalKind> portals;
    std::map<int, CollectionKind> collections;
    std::map<int, ItemKind> items;
    std::map<int, QuestKind> quests, dailies, bounties;
    std::map<int, int> functions;  // that open later, by the level at which they do
    std::map<int, double> levels;  // the experience that leads out of each
    std::map<int, GameMap> maps;   // a new role starts in the first
};

}  // namespace sample
