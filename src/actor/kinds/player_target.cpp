// The local player's target, and the skills of the skill buttons.
#include <map>

#include "activities/arena/arena_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/kinds/monster_object.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/player_object.h"
#include "actor/numbers.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "combat/skill_cast_mgr.h"
#include "combat/skill_data.h"
#include "combat/skill_mgr.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/module_mgr.h"
#include "features/social/guild_data.h"
#include "features/social/team_data.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scene_data_mgr.h"
#include "navigation/movers/move_base.h"
#include "navigation/paths/path_finder.h"
#include "navigation/paths/walk_grid.h"
#include "script/config/config_data_mgr.h"

namespace {

constexpr float kFarthest = 100000;

bool IsPlayerLike(const CActorObject& actor) {  // also escort carts and patrols
    return actor.m_ActorType == AT_REMOTE_PLAYER || actor.m_ActorType == AT_MECHANICS;
}

bool IsWallBetween(engine::Vec3 a, engine::Vec3 b) {
    VRN_Grid* grid = VRN_SceneDataMgr::Instance()->SceneGrid();
    return grid && grid->HasBarrier(grid->GetNodeByPosition(a), grid->GetNodeByPosition(b));
}

bool MayAttack(const CActorObject& actor) {
    const auto* player = dynamic_cast<const VRN_COtherPlayer*>(&actor);
    return player && PlayerData::Instance()->IsCanAttack(*player);
}

bool IsForOwnSide(int aim) {
    return aim == SkillFactionType::FACTION_SELF || aim == SkillFactionType::FACTION_FRIEND;
}

}  // namespace

bool CPlayerObject::IsCanAttack(CActorObject* obj) {
    if (!obj) return false;
    if (IsPlayerLike(*obj)) return MayAttack(*obj);
    if (obj->m_ActorType == AT_MONSTER && obj->mBelongType == Belong_Guild && obj->mBelongID)
        return obj->mBelongID != GuildData::Instance()->GuildID();
    return true;
}

bool CPlayerObject::CanFight(CActorObject& actor) {
    return IsCanAttack(&actor) && !MapMgr::Instance()->IsInSafeArea(actor.mFaction, actor.GetPosition());
}

// The PK mode decides which other players are enemies, whatever their camp. Members of the own team get help even
// in modes that allow attacks on them.
bool CPlayerObject::IsSkillFor(int aim, CActorObject* target) {
    if (dynamic_cast<VRN_COtherPlayer*>(target)) {
        const bool isEnemy = IsCanAttack(target);
        if (aim == SkillFactionType::FACTION_ENEMY) return isEnemy;
        if (aim == SkillFactionType::FACTION_FRIEND && isEnemy &&
            !TeamData::Instance()->IsInTeam(target->serverID))
            return false;
    }
    return IsSkillAim(aim, target);
}

CActorObject* CPlayerObject::TargetOf(const LuaTable& skill) {
    const int aim = skill.GetOr<int>("faction_limit");
    CActorObject* target = IsForOwnSide(aim) ? Aim() : GetSelTarget();
    return target && (IsForOwnSide(aim) ? IsSkillFor(aim, target) : IsCanAttack(target)) ? target : nullptr;
}

void CPlayerObject::ChooseTarget(const LuaTable& skill) {
    if (IsForOwnSide(skill.GetOr<int>("faction_limit")) || TargetOf(skill)) return;
    if (CActorObject* enemy = AutoSelTarget(m_SkillSelectDis)) SelectTarget(enemy);
}

// ---- searching for targets

bool CPlayerObject::IsWanted(CActorObject& actor) {
    if (actor.IsInStealthState(this) || actor.IsDeath() || actor.IsMainPlayer() || !CanFight(actor)) return false;
    return !dynamic_cast<CMonsterObject*>(&actor) ||
           (!actor.IsSameCamp() && IsAimActorType(mFaction, actor.mFaction));
}

namespace {

// Returns the nearest monster that the player can reach, one in sight if possible. If there is none, the nearest.
CActorObject* FindMonster(CPlayerObject& player, float limit) {
    std::multimap<std::pair<bool, float>, CActorObject*> monsters;  // those behind walls last, then by distance
    const auto& all = CoreEntry::gActorMgr()->GetAllMonsterActors();
    for (auto it = all.rbegin(); it != all.rend(); ++it) {
        const auto& monster = *it;
        if (!monster) continue;
        const engine::Vec3 from = player.GetPosition(), to = monster->GetPosition();
        const float distance = glm::distance(from, to);
        if (distance <= limit && player.IsWanted(*monster))
            monsters.emplace(std::pair(IsWallBetween(from, to), distance), monster.Get());
    }
    for (const auto& [place, monster] : monsters)
        if (player.CanReach(*monster)) return monster;
    return monsters.empty() ? nullptr : monsters.begin()->second;
}

}  // namespace

bool CPlayerObject::CanReach(const CActorObject& actor) const {
    constexpr float kBeside = 3;  // auto-fight goes no nearer
    const engine::Vec3 from = GetPosition(), to = actor.GetPosition();
    if (VRN_IMoveBase::XZDistance(from, to) <= kBeside && !IsWallBetween(from, to)) return true;
    IPathFinder* paths = m_move ? m_move->pathFinder.get() : nullptr;
    return paths && !paths->FindPath(from, to).empty();
}

CActorObject* CPlayerObject::GetNearestActor(const std::vector<engine::Ref<CActorObject>>& objList, float& dis,
                                             bool direct, int mid) {
    CActorObject* best = nullptr;
    for (const auto& ref : objList) {
        CActorObject* actor = ref.Get();
        if (!actor) continue;
        const float distance = glm::distance(GetPosition(), actor->GetPosition());
        if (distance > dis || !IsWanted(*actor)) continue;
        if (direct && IsWallBetween(GetPosition(), actor->GetPosition())) continue;
        const bool isKindWanted =
            (actor->m_ActorType == AT_MONSTER || actor->m_ActorType == AT_BOSS) && actor->m_ConfigID == mid;
        if (mid && !isKindWanted) continue;
        best = actor;
        dis = distance;
    }
    return best;
}

CActorObject* CPlayerObject::FindTarget(float dis, int mid) {
    UpdateSelectTarget();
    CActorObject* selected = m_SelectTargetObject.Get();
    if (mid && selected && (selected->m_ActorType == AT_MONSTER || selected->m_ActorType == AT_BOSS) &&
        selected->m_ConfigID == mid)
        return selected;
    CActorObject* found = AutoSelTarget(dis);
    if (!found || !CanReach(*found))
        if (CActorObject* monster = FindMonster(*this, std::min(dis, kFarthest))) found = monster;
    SelectTarget(found);
    return found;
}

CActorObject* CPlayerObject::AutoSelTarget(float fSelectDist) {
    ActorObjectMgr& actors = *CoreEntry::gActorMgr();
    float limit = std::min(fSelectDist, kFarthest);
    CActorObject* found = nullptr;
    if (PlayerData::Instance()->CurPKMode != PKModeType::PK_MODE_PEACE) {
        auto players = actors.GetAllPlayerActors();
        std::erase_if(players, [](const auto& player) {
            return player && CoreEntry::gAutoAIMgr()->Spares(player->serverID);
        });
        found = GetNearestActor(players, limit, true, 0);
    }
    return found ? found : GetNearestActor(actors.GetAllMonsterActors(), limit, true, 0);
}

CActorObject* CPlayerObject::CheckSkillTarget() {
    if (!m_SelectTargetObject)
        if (CActorObject* found = AutoSelTarget(m_SkillSelectDis)) SelectTarget(found);
    return m_SelectTargetObject.Get();
}

CActorObject* CPlayerObject::GetSelTarget() {
    if (ArenaMgr::Instance()->IsArenaFight()) return CActorObject::GetSelTarget();
    UpdateSelectTarget();
    return CheckSkillTarget();
}

// ---- the selected target

void CPlayerObject::SelectTarget(CActorObject* selObject) {
    CActorObject* old = m_SelectTargetObject.Get();
    m_SelectTargetObject = selObject;
    OnSelectTarget(old, selObject);
}

void CPlayerObject::AutoCancelTarget() {
    CancelCalls<&CPlayerObject::AutoCancelTarget>();
    SelectTarget(nullptr);
}

void CPlayerObject::UpdateSelectTarget() {
    CActorObject* target = m_SelectTargetObject.Get();
    if (!target) return;
    float limit = target->m_ActorType == AT_REMOTE_PLAYER ? m_CancelPlayerTargetDis : m_CancelMonsterTargetDis;
    if (IsInDungeon()) limit *= 2;
    const bool isTooFar = glm::distance(GetPosition(), target->GetPosition()) >= limit;
    if (target->IsDeath() || target->IsInStealthState(this) ||
        !CoreEntry::gActorMgr()->GetActorByServerID(target->serverID) ||
        (isTooFar && !m_bRunToAttack))  // the way to it may lead around a long wall
        return SelectTarget(nullptr);
    // A change of the PK mode, for example, makes the selected player an enemy, who gets another ring.
    if (target->m_ActorType == AT_REMOTE_PLAYER &&
        CoreEntry::gSkillMgr()->IsRingWrong(*target->node(), MayAttack(*target)))
        SelectTarget(target);
}

namespace {

bool HasRing(const CActorObject& target) { return target.m_ActorType != AT_MECHANICS; }

void PutRing(CPlayerObject& player, CActorObject& target) {
    if (!HasRing(target)) return;
    const bool isHostile = dynamic_cast<CMonsterObject*>(&target)
                               ? player.IsAimActorType(player.mFaction, target.mFaction)
                               : target.m_ActorType == AT_REMOTE_PLAYER && MayAttack(target);
    engine::SceneObject* ring = CoreEntry::gSkillMgr()->GetSelectTag(isHostile);
    if (!ring) return;
    const float scale = target.ModelConfig() ? target.ModelConfig().GetOr<float>("scaleSelect") : 1;
    CommonTools::SetActiveEx(ring, true);
    engine::Attach(ring->node(), target.node());
    ring->node()->SetLocalPosition({0, 0.1f, 0});
    ring->node()->SetLocalScale({scale, scale, scale});
}

}  // namespace

void CPlayerObject::OnSelectTarget(CActorObject* oldobj, CActorObject* newobj) {
    if (oldobj) {
        if (dynamic_cast<CMonsterObject*>(oldobj) && oldobj->mHealth) oldobj->mHealth->OnRemoveHPBar(false);
        CoreEntry::gSkillMgr()->HideSelectTag();
    }
    if (newobj) {
        if (dynamic_cast<CMonsterObject*>(newobj) && newobj->mHealth) newobj->mHealth->OnCreateHPBar(0);
        PutRing(*this, *newobj);
    }
    if (!newobj || HasRing(*newobj))
        Fire(GE_SELECT_TARGET, [&](EventParameter& p) { p.objParameter = engine::Value(newobj); });
}

void CPlayerObject::MarkTarget() {
    CoreEntry::gSkillMgr()->HideSelectTag();
    if (CActorObject* target = m_SelectTargetObject.Get()) PutRing(*this, *target);
}

// ---- skill buttons

void CPlayerObject::ReBindSkill() {
    m_skillBindsDict.clear();
    for (const auto& [group, skill] : PlayerData::Instance()->SkillData().Skills) {
        const LuaTable row = ConfigDataMgr::Instance()->Skill().GetSkillGroupIndexConfig(group);
        if (const int button = row.GetOr<int>("bindSkillButtonID"); button > 0) m_skillBindsDict[button] = skill;
    }
}

void CPlayerObject::RebindSkillButton() {
    VRN_SkillCastMgr* casts = VRN_ModuleMgr::MM()->GSkillCastMgr.Get();
    if (!casts) return;
    const auto bindings = m_skillBindsDict;
    for (const auto& [button, skill] : bindings) casts->SetBtnSkillID(m_nEntity, button, skill);
}
