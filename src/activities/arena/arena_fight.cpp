/*
 * Calculates a fight between two fighters whose result is set from the start. `Begin` stores both
 * fighters, the result and their hit points. `Strike` works out a random blow from the attributes
 * and changes no hit points; `Take` then applies damage and bends it towards the set result.
 * `ChooseSkill` picks what a fighter casts next and records the time, which `IsInCooldown` reads
 * on later choices. Factors come from the configuration, with defaults for most of them.
 */
#include "activities/arena/arena_fight.h"

#include <algorithm>

#include "engine/services/math.h"
#include "engine/services/text.h"
#include "messages/dungeons.h"
#include "script/config/config_data_mgr.h"

namespace {

constexpr int kFactors = 3, kCoefficients = 61;  // ids of constants

std::vector<std::string> Split(int constant, char separator) {
    return engine::Split(ConfigDataMgr::Instance()->Consts().GetValue<std::string>(constant, "param"), separator);
}

// The default values have the precision of floats, but the calculation uses doubles.
struct Coefficients {
    double defenceScale = 0.8f, defenceOffset = 0;
    double criticalScale = 0.6f, criticalBase = 0, resistance = 3;
    double criticalBonus = 0.5, criticalFloor = 0.2f;

    Coefficients() {
        const auto groups = Split(kCoefficients, '#');
        // Takes a group only if it has exactly the expected number of values, and keeps the
        // default of a value that isn't a number. With "0.7,5" as group 1, defenceScale is 0.7 and
        // defenceOffset 5. Group 0 isn't read.
        const auto read = [&](std::size_t group, std::initializer_list<double*> values) {
            if (group >= groups.size()) return;
            const auto pieces = engine::Split(groups[group], ',');
            if (pieces.size() != values.size()) return;
            std::size_t i = 0;
            for (double* value : values) *value = engine::ParseDouble(pieces[i++]).value_or(*value);
        };
        read(1, {&defenceScale, &defenceOffset});
        read(2, {&criticalScale, &criticalBase, &resistance});
        read(3, {&criticalBonus, &criticalFloor});
    }
};

float Chance() {
    const auto bounds = Split(kFactors, ',');
    if (bounds.size() != 2) return engine::Random::Float(0, 0);
    return engine::Random::Float(engine::ParseFloat(bounds[0]).value_or(0),
                                 engine::ParseFloat(bounds[1]).value_or(0));
}

}  // namespace

void ArenaFight::Begin(std::array<Fighter, 2> both, int decided, std::int64_t localID) {
    fighters = std::move(both);
    result = decided;
    for (int i = 0; i < 2; ++i) hp[i] = engine::TruncToInt64(fighters[i]->HP);
    // IndexOf compares with `fighters`, so they must be set before this.
    local = IndexOf(localID);
    castTimes_.clear();
    // `Take` refuses all damage while this is set, so hits count only after it is cleared.
    isOver = true;
}

// Any id other than that of the first fighter gives 1, even an unknown one.
int ArenaFight::IndexOf(std::int64_t id) const { return HasFighters() && id == fighters[0]->RoleID ? 0 : 1; }
std::int64_t ArenaFight::IdOf(int index) const { return HasFighters() ? fighters[index]->RoleID : 0; }

// ---- hits

ArenaFight::Blow ArenaFight::Strike(int attacker) const {
    const MsgData_sResArenaMemVo &a = *fighters[attacker], &d = *fighters[1 - attacker];
    const Coefficients c;
    const double weight =
        ConfigDataMgr::Instance()->Actor().GetLevelUpConfig(d.Level).GetOr<float>("lv_pvesubdamage");
    // At least 1, so the quotient below isn't 0 / 0 when the weight is 0. With defence 200, level
    // 10, weight 80 and the defaults, the reduction is 0.8 * 200 / 1000 = 0.16.
    const double defence = std::max(1.0, d.Def - a.SubDef);
    const double reduction = c.defenceOffset + c.defenceScale * defence / (d.Level * weight + defence);
    const double base = (1 - reduction) * (a.Atk * Chance()) + a.AbsAtk;
    // With the defaults and 100 for both Cri and DefCri this is 0.6 * 100 / 400 = 0.15. If both
    // are 0 it is NaN, and the comparison below then gives no critical hit.
    const double chance = c.criticalBase + c.criticalScale * a.Cri / (a.Cri + d.DefCri * c.resistance);
    const double multiplier = std::max(a.CriValue - d.SubCri + c.criticalBonus, c.criticalFloor);

    Blow blow;
    blow.isCritical = engine::Random::Float(0, 1) < chance;
    blow.damage = std::max(a.Level * 0.5, blow.isCritical ? base * (multiplier + 1) : base);
    constexpr double kPercent = 0.01f;
    blow.damage *= (a.DmgAdd * kPercent + 1) * (1 - d.DmgSub * kPercent);
    if (!(blow.damage > 1)) blow.damage = 100;  // also when it is NaN
    return blow;
}

std::optional<std::int64_t> ArenaFight::Take(int index, double damage) {
    if (isOver) return std::nullopt;
    const bool loses = index == Loser();
    if (loses) damage *= std::max(ConfigDataMgr::Instance()->Consts().GetValue<float>(kFactors, "fval"), 1.0f);
    std::int64_t amount = engine::TruncToInt64(damage);
    // With 30 hit points left and a blow of 50, the loser loses 30, while the other fighter loses
    // nothing and the caller gets no amount.
    if (hp[index] < amount) {
        if (!loses) return std::nullopt;
        amount = hp[index];
    }
    hp[index] -= amount;
    return amount;
}

// ---- skills

bool ArenaFight::IsInCooldown(std::int64_t caster, int skill, float now) const {
    const auto times = castTimes_.find(caster);
    if (times == castTimes_.end()) return false;
    const auto time = times->second.find(skill);
    if (time == times->second.end()) return false;
    const LuaTable row = ConfigDataMgr::Instance()->Skill().GetSkillConfig(skill);
    // Times are in seconds and `cd` is in milliseconds: with cd = 2000, a skill cast at 10 s is
    // blocked up to and including 12 s. A skill without a row is never blocked.
    return row && (now - time->second) * 1000 <= float(row.GetOr<int>("cd"));
}

int ArenaFight::ChooseSkill(std::int64_t fighter, float now) {
    if (!HasFighters()) return -1;
    int best = -1, bestPriority = 0;
    for (const int skill : fighters[IndexOf(fighter)]->SkillIDs) {
        if (skill == 0 || IsInCooldown(fighter, skill, now)) continue;
        const int priority = ConfigDataMgr::Instance()->Skill().GetSkillConfig(skill).GetOr<int>("priority");
        // Skills need a priority above 0 to be chosen, and among equals the first in the list
        // wins.
        if (priority > bestPriority) best = skill, bestPriority = priority;
    }
    // The choice counts as a cast at once, so a caller that asks again gets another skill or -1
    // until the cooldown ends.
    if (best != -1) SetCastTime(fighter, best, now);
    return best;
}
