#include "combat/combat_records.h"

#include "script/config/config_data_mgr.h"

namespace {
bool IsRun(ACTOR_STATE state) {  // players in combat, or on the way to a target, have run states of their own
    return state == AS_RUN || state == AS_RUN_ATTACK || state == AS_RUN_TO_ATTACK || state == AS_RUN_TO_COLLECT;
}
}  // namespace

bool VRN_LimitParam::HoldsActor() const {
    const limitType kind{iState};
    return bStopActor || kind == limitType::Dizzy || kind == limitType::Sleep || kind == limitType::Floating ||
           kind == limitType::Hitdown;
}

bool VRN_LimitParam::TestCanDo(const StateParameter& request) const {
    const limitType kind{iState};
    if (request.state != AS_ATTACK) return !IsRun(request.state) || kind != limitType::Move;
    const LuaTable skill =
        request.skillID > 0 ? ConfigDataMgr::Instance()->Skill().GetSkillConfig(request.skillID) : LuaTable();
    if (!skill) return true;
    const bool isNormal = skill.GetOr<int>("showtype") == SkillDataConfig::kNormalAttack;
    return kind != limitType::Sheep && kind != (isNormal ? limitType::Attack : limitType::Skill);
}
