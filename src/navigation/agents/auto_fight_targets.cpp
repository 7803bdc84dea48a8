#include <algorithm>
#include <deque>
#include <map>
#include <optional>

#include "activities/quests/task_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/kinds/main_player.h"
#include "actor/kinds/monster_object.h"
#include "actor/player_data.h"
#include "core/common_setting.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "engine/show/clip_player.h"
#include "features/growth/tranform_mgr.h"
#include "handlers/net_logic_game.h"
#include "messages/scene.h"
#include "messages/skills.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/agents/auto_fight_nodes.h"
#include "navigation/maps/map_files.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/map_types.h"
#include "navigation/movers/move_base.h"
#include "navigation/paths/path_finder.h"
#include "script/config/config_data_mgr.h"
#include "script/gamedb/game_db_mgr.h"

using engine::Vec3;
using enum BehaviorState;

namespace {

// ---- where to fight

// Finds a place to fight: an enemy in sight, the place of the current quest or, in a dungeon, a spawn point where
// the server reports monsters.
class VRN_FindTargetNode : public VRN_BaseActionNode {
public:
    VRN_FindTargetNode() {
        for (const GameEvent ge : {GE_BEGIN_LOADSCENE, GE_MONSTER_DEATH})
            always_.On(ge, this, &VRN_FindTargetNode::ForgetSpawnPoints);
        always_.On(GE_AUTO_FIGHT, this, &VRN_FindTargetNode::OnSwitch);
    }
    Vec3 GetTargetPosition() const { return m_TargetPosition; }

    void DoStart() override {
        const CommonSetting& settings = *CommonSetting::Instance();
        SCREEN_SEARCH_RADIUS = settings.GetIntValue("SCREEN_SEARCH_RADIUS");
        MAP_SEARCH_RADIUS = settings.GetIntValue("MAP_SEARCH_RADIUS");
        LogMgr::LogAI("AutoAIFindTarget.OnStart");
        events_.On(GE_QueryMonsterByPosition, this, &VRN_FindTargetNode::OnMonsterPosition);
        TryFindTarget();
    }
    void DoStop() override {
        LogMgr::LogAI("AutoAIFindTarget.OnStop");
        events_.Clear();
    }
    void DoReset() override {
        LogMgr::LogAI("AutoAIFindTarget.Reset");
        m_IsRequestPositon = m_IsHaveTarget = false;
        m_FindGapCount = 0;
    }

    BehaviorState DoUpdate() override {
        const auto seconds = float(engine::Clock::Delta());
        if (m_IsRequestPositon) {
            m_QueryWaitCount -= seconds;
            if (m_QueryWaitCount <= 0) {
                m_IsRequestPositon = false;
                LogMgr::LogAI("AutoAIFindTarget.Update. Query wait time out!");
                TryFindTarget();
            }
            return Running;
        }
        if (m_FindGapCount > 0 && (m_FindGapCount -= seconds) <= 0) TryFindTarget();
        return m_IsHaveTarget ? Success : Running;
    }

private:
    static constexpr float FindGap = 1;  // seconds between two searches
    static constexpr float kAnswerTime = 5;
    Listeners events_, always_;

    void TryFindTarget() {
        FindTarget();
        m_FindGapCount = m_IsHaveTarget ? 0 : FindGap;
    }

    void FindTarget() {
        CPlayerObject* player = MainPlayer();
        if (!player) return;
        LogMgr::LogAI("AutoAIFindTarget.FindTarget");
        if (const auto place = LeftQuest(*player)) {
            LogMgr::LogAI("AutoAIFindTarget.FindTarget 离开任务目标位置太远，重新回去");
            m_TargetPosition = *place;
            m_IsHaveTarget = true;
            return;
        }
        if (map_types::FightsInSightOnly(MapMgr::Instance()->CurMapConfigType())) {
            const ACTOR_STATE state = player->curActorState();
            if (state != AS_RUN && state != AS_COLLECT) FindTargetByScreen(*player);
        } else if (CoreEntry::flags.mAutoTarget) {
            FindTargetByScreen(*player);
        } else {
            FindTargetByMap(*player);
        }
    }

    // When the player is too far away from the place of its quest, returns where it can go back to: something may
    // stand on the place itself.
    static std::optional<Vec3> LeftQuest(const CPlayerObject& player) {
        constexpr float kLeft = 5;
        const TaskMgr& task = *TaskMgr::Instance();
        const Vec3 from = player.GetPosition();
        if (task.RunTaskType != 0 && !CPlayerObject::IsInDungeon() && task.GetCurTargetMonsterId() != 0 &&
            task.goMapId == MapMgr::Instance()->EnterMapId &&
            VRN_IMoveBase::XZDistanceSqr(from, task.goPos) >= kLeft * kLeft)
            for (const Vec3& place : {task.goPos, task.GetNearPoint(from, task.goPos, 1)})
                if (HasPath(place)) return place;
        return {};
    }

    void Take(const CActorObject& target) {
        m_TargetPosition = target.GetPosition();
        m_IsHaveTarget = true;
    }

    // The selected enemy comes first, unless no path leads there.
    bool TakeSelected(CPlayerObject& player, int radius) {
        player.UpdateSelectTarget();
        const std::vector<engine::Ref<CActorObject>> selected{player.m_SelectTargetObject.Get()};
        auto limit = float(radius);
        CActorObject* target = player.GetNearestActor(selected, limit, false, 0);
        if (!target || !player.CanReach(*target)) return false;
        Take(*target);
        return true;
    }

    void FindTargetByScreen(CPlayerObject& player) {
        if (TakeSelected(player, SCREEN_SEARCH_RADIUS)) return;
        const MapMgr& map = *MapMgr::Instance();
        const CActorObject* found = player.FindTarget(float(SCREEN_SEARCH_RADIUS), map.EnterMapId);
        if (found && (map.IsPKMode() || dynamic_cast<const CMonsterObject*>(found))) Take(*found);
    }

    void FindTargetByMap(CPlayerObject& player) {
        if (TakeSelected(player, MAP_SEARCH_RADIUS)) return;
        const MapMgr& map = *MapMgr::Instance();
        CActorObject* found = player.FindTarget(float(MAP_SEARCH_RADIUS), map.EnterMapId);
        const bool asks = CPlayerObject::IsInDungeon() && !map.IsCrossMap();
        if (found && (!asks || player.CanReach(*found))) return Take(*found);
        if (found) player.SelectTarget(nullptr);  // or the player would try to get there
        if (asks)
            AskForMonsters(player.GetPosition());
        else if (!map.IsCrossMap())
            LogMgr::LogAI("AutoAIFindTarget.FindTarget Can not find target.");
    }

    // Asks the server about one spawn point at a time, beginning with the nearest. After the last it starts again.
    void AskForMonsters(Vec3 from) {
        if (m_QueryList.empty()) m_QueryList = GetSortedEntList(from);
        if (m_QueryList.empty()) return LogMgr::LogAI("AutoAIFindTarget.FindTarget The QueryList is empty!");
        const Vec3 point = m_TargetPosition = m_QueryList.front();
        m_QueryList.pop_front();
        m_IsRequestPositon = true;
        m_QueryWaitCount = kAnswerTime;
        NetLogicGame::Instance()->SendQueryMonsterByPosition(engine::TruncToInt(point.x * 1000),
                                                             engine::TruncToInt(point.z * 1000));
        LogMgr::LogAI("AutoAIFindTarget.FindTarget RequestPositon:{0}",
                      engine::Format("({0}, {1}, {2})", point.x, point.y, point.z));
    }

    static std::deque<Vec3> GetSortedEntList(Vec3 from) {
        constexpr std::size_t kMost = 50;
        std::deque<Vec3> points;
        if (const auto* sets = MapEntities(MapMgr::Instance()->EnterMapId))
            for (const auto& set : *sets)
                if (set->type == ECT_MONSTER)
                    for (const auto& entry : set->entityList)
                        if (points.size() < kMost) points.push_back(entry->position);
        const auto distance = [&](Vec3 p) { return glm::dot(p - from, p - from); };
        std::ranges::sort(points, {}, distance);
        return points;
    }

    void OnMonsterPosition(EventArg event) {
        m_IsRequestPositon = false;
        const auto* answer =
            event ? dynamic_cast<const MsgData_sQueryMonsterByPosition*>(event->msgParameter.get()) : nullptr;
        if (!answer || !MainPlayer()) return;
        LogMgr::LogAI("AutoAIFindTarget.Update. Query monster number:{0}", int(answer->num));
        // In whole metres, the place may lie in a wall. Then the player goes to the spawn point.
        const Vec3 place(float(answer->x / 1000), m_TargetPosition.y, float(answer->y / 1000));
        if (HasPath(place)) m_TargetPosition = place;
        m_IsHaveTarget = answer->num > 0 && HasPath(m_TargetPosition);
        // After the last spawn point there is a pause, or an empty dungeon would flood the server with questions.
        if (!m_IsHaveTarget && !m_QueryList.empty()) TryFindTarget();
    }
    static bool HasPath(Vec3 place) {
        return !VRN_PlayerPathFinder().FindPath(MainPlayer()->GetPosition(), place).empty();
    }

    // After a fight, on a new map and when auto-fight is switched on again, the search begins with the nearest.
    void ForgetSpawnPoints() { m_QueryList.clear(); }
    void OnSwitch(EventArg event) {
        if (!event->intParameter) ForgetSpawnPoints();
    }

    int SCREEN_SEARCH_RADIUS = 15, MAP_SEARCH_RADIUS = 100;
    Vec3 m_TargetPosition{0};
    bool m_IsHaveTarget = false;
    float m_FindGapCount = 0;
    bool m_IsRequestPositon = false;  // the server's answer is awaited
    float m_QueryWaitCount = 0;
    std::deque<Vec3> m_QueryList;  // spawn points that the server hasn't been asked about yet
};

// Players can't attack from within a safe area: they have to leave it first.
bool IsSafeFrom(const CPlayerObject& player, const CActorObject& enemy) {
    return MapMgr::Instance()->IsInSafeArea(enemy.mFaction, player.GetPosition());
}

// ---- walking there

class VRN_MoveNode : public VRN_BaseActionNode {
public:
    explicit VRN_MoveNode(const VRN_FindTargetNode& search) : search_(search) {}

    void DoStart() override {
        pause_ = 0;
        m_Target = search_.GetTargetPosition();
        CPlayerObject* player = MainPlayer();
        if (!player) return;
        const bool arrived = IsMoveToEnd(*player);
        goal_ = m_Target;
        if (!arrived && player->MoveToPos(m_Target, true)) return;
        player->StopMove(false);
        if (!arrived) pause_ = kPause;
        refusedIn_ = player->curActorState();
    }
    void DoStop() override {
        if (CPlayerObject* player = MainPlayer()) player->StopMove(false);
    }
    BehaviorState DoUpdate() override {
        CPlayerObject* player = MainPlayer();
        if (!player) return Stop;
        // No path leads there at present. Without a pause the next search would choose the same goal again at
        // once. If it was a cast or a stun that refused the walk, the player goes as soon as that is over.
        if (pause_ > 0) {
            pause_ -= float(engine::Clock::Delta());
            return pause_ > 0 && player->curActorState() == refusedIn_ ? Running : Failure;
        }
        if (!player->m_SelectTargetObject)
            if (CActorObject* enemy = player->AutoSelTarget(10); enemy && player->CanReach(*enemy))
                player->SelectTarget(enemy);
        if (IsMoveToEnd(*player)) return Success;
        if (!player->AutoPathFind()) return Failure;  // something has ended the move on the way
        // Each new path is a message to the server. Beside a corner it may also lead back to the last way point,
        // so the player keeps the path until the target has moved.
        if (engine::Clock::Now() >= nextPath_ && VRN_IMoveBase::XZDistance(goal_, m_Target) > 1) {
            nextPath_ = engine::Clock::Now() + VRN_IMoveBase::SyncPeriod;
            goal_ = m_Target;
            player->MoveToPos(m_Target, true);
        }
        return Running;
    }

private:
    bool IsMoveToEnd(CPlayerObject& player) {
        CActorObject* enemy = player.m_SelectTargetObject.Get();
        if (enemy && !player.CanFight(*enemy)) enemy = nullptr;
        if (enemy) m_Target = enemy->GetPosition();
        constexpr float m_ErrorRange = 3;
        return VRN_IMoveBase::XZDistance(player.GetPosition(), m_Target) <= m_ErrorRange &&
               !(enemy && IsSafeFrom(player, *enemy));
    }

    static constexpr float kPause = 1;

    const VRN_FindTargetNode& search_;
    Vec3 m_Target{0};
    float pause_ = 0;  // seconds left to wait after the walk was refused
    ACTOR_STATE refusedIn_ = AS_NONE;
    Vec3 goal_{0};         // where the present path leads
    double nextPath_ = 0;  // before this time the path isn't renewed
};

// ---- the fight

class VRN_AttackTargetNode : public VRN_BaseActionNode {
public:
    VRN_AttackTargetNode() { events_.On(GE_SC_CASTSKILL, this, &VRN_AttackTargetNode::OnRefusal); }
    void DoReset() override {
        LogMgr::LogAI("AutoAIAttackTarget.Reset");
        m_Target = nullptr;
        m_HadTarget = false;
        m_CurSkillID = 0;
        m_StiffCount = 0;
    }
    void DoStart() override {
        LogMgr::LogAI("AutoAIAttackTarget.OnStart");
        CPlayerObject* player = MainPlayer();
        CActorObject* target = player ? player->CheckSkillTarget() : nullptr;
        m_HadTarget = target && player->CanFight(*target);
        m_Target = target;
    }
    void DoStop() override { LogMgr::LogAI("AutoAIAttackTarget.OnStop"); }

    BehaviorState DoUpdate() override {
        CPlayerObject* player = MainPlayer();
        // No path leads to the target any more, so the run to it hasn't begun: search again. This comes before the
        // wait, because the run state ends sooner.
        if (player && player->curActorState() == AS_RUN_TO_ATTACK && !player->AutoPathFind()) return Success;
        if (m_StiffCount > 0) {
            m_StiffCount = std::max(0.0f, m_StiffCount - float(engine::Clock::Delta()));
            return Running;
        }
        if (!player || player->IsDeath() || !m_HadTarget) return Stop;
        if (!m_Target || m_Target->IsDeath() || !CoreEntry::gActorMgr()->GetActorByServerID(m_Target->serverID))
            return Success;
        if (!CanAttack(*player)) return Running;
        // Search again when the player was revived elsewhere, and the old target is out of reach, when somebody
        // was selected whom the player may not attack, or when the server has put the player into a safe area.
        CActorObject* selected = player->GetSelTarget();
        if (!selected || !player->CanFight(*selected) || IsSafeFrom(*player, *selected)) return Success;
        Attack(*player);
        return Running;
    }

private:
    void Attack(CPlayerObject& player) {
        if (m_CurSkillID != 0) {
            if (IsCastSkillOver(player)) m_CurSkillID = 0;
            return;
        }
        m_CurSkillID = ChooseSkill(player);
        if (m_CurSkillID == 0) return;
        player.StopMove(true);
        Fire(GE_NOTIFY_CAST_SKILL, [&](EventParameter& p) {
            p.goParameter = player.object();
            p.intParameter = m_CurSkillID;
        });
        m_StiffCount =
            ConfigDataMgr::Instance()->Skill().GetSkillConfig(m_CurSkillID).GetOr<float>("stiff_time") / 1000;
    }

    static bool CanAttack(CPlayerObject& player) {
        const ACTOR_STATE state = player.curActorState();
        return player.CanChangeAttack() && state != AS_RUN && state != AS_RUN_ATTACK && !player.IsNonControl();
    }

    // The server knows rules that the client doesn't, and may refuse the same skill again and again.
    void OnRefusal(const MsgData_sCastMagic& failed) { m_Refused[failed.SkillID] = engine::Clock::Now(); }
    bool IsRefused(int skill) const {
        constexpr double kSeconds = 10;
        const auto refused = m_Refused.find(skill);
        return refused != m_Refused.end() && engine::Clock::Now() < refused->second + kSeconds;
    }

    // Chooses the ready skill with the highest priority. Among equal skills the first wins, but among those with
    // priority 0 the last. Skills that the server has just refused come after all others.
    int ChooseSkill(CPlayerObject& player) const {
        int best = 0, bestPriority = 0;
        for (const auto& [slot, skill] : player.m_skillBindsDict) {
            if (player.IsInCoolDownTime(skill) || player.IsInClientCoolDownTime(skill) || !IsOpen(slot)) continue;
            const LuaTable row = ConfigDataMgr::Instance()->Skill().GetSkillConfig(skill);
            if (!row || !MayUse(row) || !player.CanCastSkill(skill) || !player.TestCanDo(skill)) continue;
            const int priority = IsRefused(skill) ? -1 : row.GetOr<int>("priority");
            if (best != 0 && (priority < bestPriority || (priority == bestPriority && priority != 0))) continue;
            best = skill;
            bestPriority = priority;
        }
        return best;
    }

    static bool IsOpen(int slot) {
        const BaseAttr& attr = PlayerData::Instance()->BaseAttr;
        const std::vector<int>& levels = ConfigDataMgr::Instance()->Skill().GetSkillLockLevel(attr.Prof());
        const int index = slot - 2;
        return index < 0 || index >= int(levels.size()) || attr.Level() >= levels[std::size_t(index)];
    }

    static bool MayUse(const LuaTable& row) {
        const int showType = row.GetOr<int>("showtype");
        return PlayerData::Instance()->BaseAttr.Level() >= row.GetOr<int>("needLvl") &&
               (showType == SkillDataConfig::kMorph) == CoreEntry::gMorphMgr()->IsMorphing() &&
               (showType != SkillDataConfig::kBreaksOwnSkill ||
                (CoreEntry::gAutoAIMgr()->Config()->UseSpecialSkill() && !MapMgr::Instance()->BeautyLock));
    }

    bool IsCastSkillOver(CPlayerObject& player) const {
        const auto* clips = player.object()->GetBelow<engine::ClipPlayer>();
        if (player.curActorState() != AS_ATTACK || !clips || !clips->IsPlaying()) return true;
        const auto* combo = CoreEntry::gGameDBMgr()->GetComposeSkillDesc(player.m_curCastSkillID, m_CurSkillID);
        return combo && player.ComposeSkillCanCastSkill(combo->changeTime);
    }

    ActorRef m_Target;
    bool m_HadTarget = false;         // there was a target at the start; it may be gone
    int m_CurSkillID = 0;             // the skill that is being cast; 0: none
    float m_StiffCount = 0;           // seconds until the player may act again
    std::map<int, double> m_Refused;  // by skill: when the server refused it last, in game time
    Listeners events_;
};

}  // namespace

BehaviorNode NewFightBranch() {
    auto branch = std::make_unique<VRN_SequenceNode>();
    auto search = std::make_unique<VRN_FindTargetNode>();
    auto move = std::make_unique<VRN_MoveNode>(*search);
    branch->AddAction(std::move(search));
    branch->AddAction(std::move(move));
    branch->AddAction(std::make_unique<VRN_AttackTargetNode>());
    return branch;
}
