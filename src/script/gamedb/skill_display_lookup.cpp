/*
 * Answers questions about the loaded skill records: how a skill is displayed, which skill replaces
 * another, and how a body reacts to a hit. Plain lookups return pointers into the manager's own
 * containers, or null. The choice among compose rules also depends on `order`, which
 * `SetComposeSkillOrder` rotates and `ResetComposeSkillOrder` restores.
 */
#include <algorithm>
#include <random>

#include "engine/services/math.h"
#include "script/gamedb/game_db_mgr.h"

namespace {

template <class Map>
auto FindRecord(const Map& map, int key) -> const typename Map::mapped_type* {
    auto it = map.find(key);
    return it == map.end() ? nullptr : &it->second;
}

}  // namespace

const VRN_SkillClassDisplayDesc* VRN_GameDBMgr::GetSkillClassDisplayDesc(int skillID) const {
    return FindRecord(m_SkillClassDisplayDescMap, skillID);
}

// Collects the rules of the pair in a member list, which the next call overwrites. A single rule
// is returned whatever its ratio or order.
const VRN_ComposeSkillDesc* VRN_GameDBMgr::GetComposeSkillDesc(int srcSkillID, int dstSkillID) {
    composeSkillList.clear();
    for (const VRN_ComposeSkillDesc& rule : m_composeSkillDescList)
        if (rule.srcSkillID == srcSkillID && rule.dstSkillID == dstSkillID) composeSkillList.push_back(&rule);
    if (composeSkillList.empty()) return nullptr;
    if (composeSkillList.size() == 1) return composeSkillList.front();

    // The first rule decides the mode for the whole pair. The highest order above 0 wins, the
    // earlier rule on a tie; if no order is above 0, the result is null.
    if (composeSkillList.front()->isOrder) {
        const VRN_ComposeSkillDesc* best = nullptr;
        for (const VRN_ComposeSkillDesc* rule : composeSkillList)
            if (rule->order > (best ? best->order : 0)) best = rule;
        return best;
    }

    composeSkillListSort.clear();
    int sum = 0;
    for (const VRN_ComposeSkillDesc* rule : composeSkillList) {
        if (rule->ratio >= 100) return rule;
        if (rule->ratio <= 0) continue;
        composeSkillListSort.push_back(rule);
        sum += rule->ratio;
    }
    if (composeSkillListSort.empty()) return nullptr;
    engine::Random::Seed(std::random_device{}());
    int draw = engine::Random::Int(0, sum);
    // Walks the weights until the draw is used up. With ratios 30 and 50, a draw of 29 picks the
    // first rule and 30 the second.
    for (const VRN_ComposeSkillDesc* rule : composeSkillListSort)
        if ((draw -= rule->ratio) < 0) return rule;
    return nullptr;
}

void VRN_GameDBMgr::SetComposeSkillOrder(int srcSkillID, int dstSkillID, int composeSkillID) {
    const auto ofPair = [&](const VRN_ComposeSkillDesc& rule) {
        return rule.srcSkillID == srcSkillID && rule.dstSkillID == dstSkillID;
    };
    const int count = int(std::count_if(m_composeSkillDescList.begin(), m_composeSkillDescList.end(), ofPair));
    // Moves the chosen rule behind the others: orders 3, 2, 1 with the first rule chosen become 1,
    // 3, 2.
    for (VRN_ComposeSkillDesc& rule : m_composeSkillDescList)
        if (ofPair(rule)) rule.order += rule.composeSkillID == composeSkillID ? 1 - count : 1;
}

void VRN_GameDBMgr::ResetComposeSkillOrder(int dstSkillID) {
    // A default order of 0 means none was given, and such a rule keeps its current order.
    for (VRN_ComposeSkillDesc& rule : m_composeSkillDescList)
        if (rule.dstSkillID == dstSkillID && rule.defaultorder != 0) rule.order = rule.defaultorder;
}

int VRN_GameDBMgr::GetChangeSkillID(int srcSkillID, int type) const {
    for (const VRN_ChangeSkillDesc& rule : m_changeSkillDescList)
        if (rule.srcSkillID == srcSkillID && rule.changeType == type) return rule.dstSkillID;
    return -1;
}

const VRN_SkillBehitDisplayDesc* VRN_GameDBMgr::GetSkillBehitDisplayDesc(int weight, int body) const {
    // The key must be built exactly as in `ReadSkillBehits`, including the 100.
    return FindRecord(m_skillBehitDisplayMap, HashCodeForShort2(short(weight), short(body), 100));
}

std::vector<int> VRN_GameDBMgr::GetDefaultLearnSkill(int) const { return {}; }
