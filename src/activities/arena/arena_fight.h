#pragma once
#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>

struct MsgData_sResArenaMemVo;

// The rules of an arena fight, on what the server told of the two fighters. The server has decided who wins: hits
// are counted so that he does. Before the first fight there are no fighters; nothing happens then.
class ArenaFight {
public:
    using Fighter = std::shared_ptr<MsgData_sResArenaMemVo>;

    std::array<Fighter, 2> fighters;  // in the server's order
    std::array<std::int64_t, 2> hp{};
    int result = 0;      // 0: the local player wins
    int local = 0;       // which of the two he is
    bool isOver = true;  // hits don't count

    void Begin(std::array<Fighter, 2> both, int decided, std::int64_t localID);
    bool HasFighters() const { return fighters[0] && fighters[1]; }
    int IndexOf(std::int64_t id) const;  // anybody but the first is the second
    std::int64_t IdOf(int index) const;  // 0 without fighters
    int Opponent() const { return 1 - local; }
    int Loser() const { return result == 0 ? Opponent() : local; }

    struct Blow {
        double damage = 0;
        bool isCritical = false;
    };
    Blow Strike(int attacker) const;
    // What the fighter loses; none when the hit doesn't count. Nothing takes the winner below 0.
    std::optional<std::int64_t> Take(int index, double damage);

    // Cooldowns of this fight's own, in seconds of game time.
    bool IsInCooldown(std::int64_t caster, int skill, float now) const;
    void SetCastTime(std::int64_t caster, int skill, float time) { castTimes_[caster][skill] = time; }
    int ChooseSkill(std::int64_t fighter, float now);  // the one that matters most and is ready, or -1

private:
    std::map<std::int64_t, std::map<int, float>> castTimes_;
};
