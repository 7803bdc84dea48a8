#pragma once
#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>

struct MsgData_sResArenaMemVo;

// The rules of an arena fight. The server sends the values of both fighters and has already decided who wins: hits
// are counted so that this fighter does. Before the first fight there are no fighters.
class ArenaFight {
public:
    using Fighter = std::shared_ptr<MsgData_sResArenaMemVo>;

    std::array<Fighter, 2> fighters;  // in the server's order
    std::array<std::int64_t, 2> hp{};
    int result = 0;      // 0 when the local player wins
    int local = 0;       // index of the local player
    bool isOver = true;  // true before the start, too; hits count only while it is false

    void Begin(std::array<Fighter, 2> both, int decided, std::int64_t localID);
    bool HasFighters() const { return fighters[0] && fighters[1]; }
    int IndexOf(std::int64_t id) const;  // 0 for the first fighter, 1 for all other ids
    std::int64_t IdOf(int index) const;  // 0 without fighters
    int Opponent() const { return 1 - local; }
    int Loser() const { return result == 0 ? Opponent() : local; }

    struct Blow {
        double damage = 0;
        bool isCritical = false;
    };
    Blow Strike(int attacker) const;
    // Returns the HP that the fighter loses, or nothing when the hit doesn't count. The winner's HP stays
    // above or at 0.
    std::optional<std::int64_t> Take(int index, double damage);

    // The cooldowns are valid for this fight only, in seconds of game time.
    bool IsInCooldown(std::int64_t caster, int skill, float now) const;
    void SetCastTime(std::int64_t caster, int skill, float time) { castTimes_[caster][skill] = time; }
    // Returns the ready skill with the highest priority and starts its cooldown, or returns -1.
    int ChooseSkill(std::int64_t fighter, float now);

private:
    std::map<std::int64_t, std::map<int, float>> castTimes_;
};
