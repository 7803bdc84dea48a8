/*
 * Connects cast requests and the server's combat messages with the actors that carry them out. A
 * request event starts a cast on its actor, or just plays effects and sounds for skills of the
 * effects-only kind. Server messages look up actors by server id, because an actor may not exist
 * on this client. Hits pass through `OnSkillDamage`, which shows them on the target and may lead
 * the local player to strike back. The rest reads skill rows for other code and looks after the
 * ring under the selected actor.
 */
#include "combat/skill_mgr.h"

#include "activities/arena/arena_mgr.h"
#include "activities/quests/task_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/base_tool.h"
#include "actor/kinds/main_player.h"
#include "actor/kinds/pet_object.h"
#include "actor/numbers.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "actor/states/states_attack.h"
#include "assets/resource_loader.h"
#include "combat/buff_mgr.h"
#include "combat/curve_motion.h"
#include "combat/skill_cell.h"
#include "combat/skill_effect_show.h"
#include "combat/skill_effects.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "core/missing_content.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "messages/skills.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "script/config/config_data_mgr.h"
#include "ui/panels/panel_mgr.h"
#include "world/move_msg_hub.h"

using engine::Vec3;

namespace {
constexpr const char* kFriendRing = "Effect/common/fx_select_lv";
constexpr const char* kEnemyRing = "Effect/common/fx_select";
using enum SkillDataConfig::ShowType;

CActorObject* Actor(std::int64_t serverID) { return CoreEntry::gActorMgr()->GetActorByServerID(serverID); }
LuaTable SkillRow(int id) { return ConfigDataMgr::Instance()->Skill().GetSkillConfig(id); }
int ShowTypeOf(int skillID) { return SkillRow(skillID).GetOr<int>("showtype"); }
CActorObject* ActorOf(EventArg event) {
    // Null when the event names no object or the object is no actor; the handlers test for both at
    // once.
    return event->goParameter ? event->goParameter->Get<CActorObject>() : nullptr;
}
}  // namespace

void VRN_SkillMgr::OnBegin() {
    // The first three events are requests made on this client; the others carry messages from the
    // server.
    events_.On(GE_NOTIFY_CAST_SKILL, this, &VRN_SkillMgr::OnCastAsked);
    events_.On(GE_NOTIFY_SHOW_SKILL_SCOPE, this, &VRN_SkillMgr::OnShowScope);
    events_.On(GE_NOTIFY_HIDE_SKILL_SCOPE, this, &VRN_SkillMgr::OnHideScope);
    events_.On(GE_SC_OTHER_CASTSKILL_BEGIN, this, &VRN_SkillMgr::OnOtherCastBegan);
    events_.On(GE_SC_OTHER_CASTSKILL_END, this, &VRN_SkillMgr::OnOtherCastEnd);
    events_.On(GE_SC_CAST_MOVE_EFFECRT, this, &VRN_SkillMgr::OnMoveEffect);
    events_.On(GE_SC_SKILLEFFECT, this, &VRN_SkillMgr::OnSkillEffect);
    events_.On(GE_SC_KNOCKBACK, this, &VRN_SkillMgr::OnKnockBack);
    events_.On(GE_SC_ADDBUFF, this, &VRN_SkillMgr::OnAddBuff);
    events_.On(GE_SC_UPDATEBUFF, this, &VRN_SkillMgr::OnUpdateBuff);
    events_.On(GE_SC_DELBUFF, this, &VRN_SkillMgr::OnDelBuff);
    events_.On(GE_SC_ADDBUFFList, this, &VRN_SkillMgr::OnBuffList);
}

// ---- requests of the local player

void VRN_SkillMgr::OnCastAsked(EventArg event) {
    CActorObject* caster = ActorOf(event);
    const int skillID = event->intParameter;
    if (!caster || !caster->IsHadLearnSkill(skillID)) return;
    const LuaTable skill = SkillRow(skillID);
    // Such a skill has no cast of its own: it leaves the actor's state alone, and no target is
    // chosen beforehand.
    if (skill.GetOr<int>("showtype") == kEffectsOnly) return CastSpecialSkill(caster, skillID);
    if (auto* player = dynamic_cast<CPlayerObject*>(caster))
        player->ChooseTarget(skill);
    else if (caster->m_ActorType == AT_REMOTE_PLAYER && caster->IsRiding())
        caster->GetDownHorse(true);
    caster->OnRunToAttack(skillID);
}

void VRN_SkillMgr::OnShowScope(EventArg event) {
    CActorObject* caster = ActorOf(event);
    if (caster && caster->IsHadLearnSkill(event->intParameter)) caster->OnShowSkillScope(event->intParameter);
}
void VRN_SkillMgr::OnHideScope(EventArg event) {
    CActorObject* caster = ActorOf(event);
    if (caster && caster->IsHadLearnSkill(event->intParameter)) caster->OnHideSkillScope(event->intParameter);
}

void VRN_SkillMgr::CastSpecialSkill(CActorObject* actor, int skillID) {
    const LuaTable row = SkillRow(skillID);
    // Checks the kind again, since this can be called without going through `OnCastAsked`.
    if (!actor || row.GetOr<int>("showtype") != kEffectsOnly) return;
    // Stands before the action row is needed, so a skill without one is still heard.
    PlaySkillSounds(*actor, row);
    const LuaTable action = GetSkillActon(skillID);
    if (!action) return;
    float seconds = action.GetOr<float>("skillEfxLength");
    // A missing or zero length would end the effect at once, so it gets one second.
    if (seconds <= 0.001f) seconds = 1;
    CActorObject* target = action.GetOr<int>("skillEfxPos") != 0 ? actor->TargetOf(row) : nullptr;
    // The point matters only for effects that aren't bound. With `skillEfxPos` 1 it is the
    // target's place. With 2 it is the caster's, although a bound effect would hang on the target,
    // because `PlaceActionEffect` tests just for nonzero.
    const Vec3 point = (target && action.GetOr<int>("skillEfxPos") == 1 ? target : actor)->GetPosition();
    // A row can name two effects, each with its own bone field; an empty path skips that one.
    for (auto [effect, bone] : {std::pair("skilleffect", "hangPoint"), std::pair("skilleffect2", "hangPoint2")})
        if (const std::string path = action.GetOr<std::string>(effect); !path.empty())
            PlaceActionEffect(path, *actor, target, action, bone, seconds, point);
}

// Called for each actor that the local player's skills strike.
static void ShowBarOf(CActorObject& target) {
    constexpr float kBarSeconds = 5;
    if (VRN_PlayerHP* health = target.Health()) health->ShowHPBar(kBarSeconds);
}

// ---- messages from the server

void VRN_SkillMgr::OnOtherCastBegan(const MsgData_sCastBegan& cast) {
    CActorObject* caster = Actor(cast.CasterID);
    // The local player's cast is already running here, and starting it again would disturb it.
    if (!caster || caster->IsMainPlayer()) return;
    // A magic key only attaches its effect. The caster's position and state stay as they are, so
    // another cast can go on.
    if (ShowTypeOf(cast.SkillID) == kMagicKey) return VRN_SkillEffectShow::CreateMagicKey(caster, cast.SkillID);
    // Moves the caster to where the server saw it before the cast starts, so that the skill begins
    // from the right place.
    caster->SetServerPosition(float(cast.CasterPosX), float(cast.CasterPosY));
    caster->OnCastSkill(cast.SkillID, cast.CasterID, cast.TargetID, cast.PosX, cast.PosY);
}

void VRN_SkillMgr::OnOtherCastEnd(const MsgData_sCastEnd& cast) {
    CActorObject* caster = Actor(cast.CasterID);
    const bool casts = caster && caster->curActorState() == AS_ATTACK && caster->m_curCastSkillID == cast.SkillID;
    if (!casts) return;  // it would end a run, a stun or a newer cast
    // Done while the attack state still holds the cast; `SkillEnd` comes after it.
    if (const engine::Ref<VRN_SkillBase>& skill = caster->State<AttackState>()->m_curSkillBase)
        skill->ReleaseLastingCells();
    caster->SkillEnd(cast.SkillID);
}

void VRN_SkillMgr::OnMoveEffect(const MsgData_sCastMoveEffect& move) {
    const CPlayerObject* player = MainPlayer();
    CActorObject* actor = Actor(move.caseterID);
    const LuaTable action = actor ? GetSkillActon(move.skillID) : LuaTable();
    // An unknown actor gives an empty row too, so one test covers both cases. The local player is
    // left out because its own cast moves it.
    if (!action || (player && player->serverID == move.caseterID)) return;
    if (!actor->Get<AnimationCurveData>())
        return LogMgr::LogError("{0} has no VRN_AnimationCurveBase, skill id:{1}", actor->object()->name,
                                move.skillID);
    const engine::Vec2 to{move.posX, move.posY};
    // NaN or infinity from the message would spread into the actor's position, so such a move is
    // dropped.
    if (!std::isfinite(to.x) || !std::isfinite(to.y)) return;
    // The message has just two coordinates, and its second one is z here. The height comes from
    // the ground, or is 0 where there is none.
    const float height = VRN_BaseTool::GroundToWalkOn({to.x, actor->GetPosition().y, to.y}).value_or(0);
    actor->UseCurveData3(action.GetOr<std::string>("animation"), {to.x, height, to.y}, nullptr);
}

void VRN_SkillMgr::OnSkillEffect(const MsgData_sCastEffect& effect) {
    CActorObject* caster = Actor(effect.CasterID);
    CActorObject* target = Actor(effect.TargetID);
    auto damage = std::make_shared<VRN_DamageParam>();
    damage->attackActor = caster;
    damage->behitActor = target;
    damage->skillID = effect.SkillID;
    damage->Flags = effect.Flags;
    damage->DamagaType = effect.DamagaType;
    damage->Damage = engine::TruncToInt(effect.Damage);
    damage->IsClient = false;
    if (!caster) return;
    // For other casters nothing has been shown yet, so the whole hit goes through `OnSkillDamage`,
    // which also deals with a missing target.
    if (!caster->IsMainPlayer()) return OnSkillDamage(damage);
    // The local player's cast has already shown the hit: only the damage is new. But magic keys show no hits, and
    // casts none on players who aren't among their targets.
    if (!target) return;
    auto hit = std::make_shared<VRN_BehitParam>();
    hit->hp = damage->Damage;
    hit->displayType = DamageDisplayType(effect.DamagaType);
    hit->damgageInfo = damage;
    const bool isPlayer = target->m_ActorType == AT_REMOTE_PLAYER || target == caster;
    // For a monster, any skill but a magic key counts as shown. For a player, the target must also
    // be in the list kept for this skill: with targets {12, 15} a hit on 12 is shown already,
    // while one on 20 still needs `StrikeByClient`.
    const bool isShown = ShowTypeOf(effect.SkillID) != kMagicKey &&
                         (!isPlayer || std::ranges::count(ownTargets[effect.SkillID], effect.TargetID) > 0);
    ShowBarOf(*target);
    target->OnDamage(hit->hp, effect.SkillID, true, hit);
    // The actors are read from their references again, because `OnDamage` may have removed one.
    // `StrikeByClient` returns at once on null.
    if (!isShown) StrikeByClient(effect.SkillID, damage->attackActor.Get(), damage->behitActor.Get());
}

void VRN_SkillMgr::OnKnockBack(const MsgData_sKnockBack& push) {
    CActorObject *target = Actor(push.TargetID), *attacker = Actor(push.CasterID);
    const engine::Vec2 to{push.PosX, push.PosY};
    if (target && attacker && std::isfinite(to.x) && std::isfinite(to.y))
        target->OnHitBack(attacker, push.MotionSpeed, to.x, to.y, float(push.MotionTime));
}

void VRN_SkillMgr::OnAddBuff(const MsgData_sAddBuffer& added) {
    auto data = std::make_shared<BuffData>();
    data->BufferInstanceID = added.BufferInstanceID;
    data->buffType = added.BufferTemplateID;
    data->Life = added.Life;
    data->Count = 1;
    data->TargetID = added.TargetID;
    data->Param[0] = added.Param;
    // The actor may be null when it hasn't been created yet. The data carries the target's id, so
    // the buff can still be matched to it later.
    CoreEntry::gBuffMgr()->AddBuff(data, Actor(added.TargetID));
}

void VRN_SkillMgr::OnUpdateBuff(const MsgData_sUpdateBuffer& changed) {
    auto data = std::make_shared<BuffData>();
    data->BufferInstanceID = changed.BufferInstanceID;
    data->Life = changed.Life;
    data->Count = changed.Count;
    // Copies no more than the shorter of the two arrays holds, so neither is overrun.
    std::copy_n(changed.Param.begin(), std::min(changed.Param.size(), data->Param.size()), data->Param.begin());
    // No target is given: the instance id alone says which buff is meant.
    CoreEntry::gBuffMgr()->UpdateBuff(data);
}

void VRN_SkillMgr::OnDelBuff(const MsgData_sDelBuffer& removed) {
    // Happens before the event, so listeners find the buff already gone. The event is fired for
    // the local player's buffs only.
    CoreEntry::gBuffMgr()->RemoveBuff(removed.BufferInstanceID, Actor(removed.TargetID));
    const CPlayerObject* player = MainPlayer();
    if (player && player->serverID == removed.TargetID)
        Fire(GE_CC_DELEBUFF, [&](EventParameter& p) { p.longParameter = removed.BufferTemplateID; });
}

void VRN_SkillMgr::OnBuffList(const MsgData_sAddBufferList& all) {
    // An actor that comes into view is created a little later: its buffs wait until then.
    CoreEntry::gBuffMgr()->ForgetWaiting(all.TargetID);
    // The message holds the full list, so old buffs are cleared first; otherwise those that have
    // ended would remain.
    if (CActorObject* target = Actor(all.TargetID)) target->ClearBuff();
    for (const auto& item : all.BufferList) {
        auto data = std::make_shared<BuffData>();
        data->BufferInstanceID = item->BufferInstanceID;
        data->buffType = item->BufferTemplateID;
        data->Life = item->Life;
        data->Count = 1;
        data->TargetID = all.TargetID;
        CoreEntry::gBuffMgr()->AddBuff(data, Actor(all.TargetID));  // found again: a buff may remove the actor
    }
}

// ---- hits

void VRN_SkillMgr::OnSkillDamage(const std::shared_ptr<VRN_DamageParam>& damage) {
    if (!damage) return;
    // In the arena `ArenaMgr` takes over the hit completely. Nothing below runs there, neither the
    // health bar nor striking back.
    if (ArenaMgr::Instance()->IsArenaFight()) return ArenaMgr::Instance()->OnSkillDamage(damage);
    CActorObject *attacker = damage->attackActor.Get(), *target = damage->behitActor.Get();
    // A target that is already dead takes no further hits.
    if (!attacker || !target || target->IsDeath()) return;
    auto hit = std::make_shared<VRN_BehitParam>();
    hit->hp = damage->Damage;
    hit->damgageInfo = damage;
    target->OnSkillBeHit(hit);
    if (attacker->IsMainPlayer()) ShowBarOf(*target);
    // Reads `hit->hp` after the target has handled the hit. A hit without damage, or on somebody
    // else, provokes no reaction from the local player.
    if (hit->hp <= 0 || !target->IsMainPlayer()) return;
    if (attacker->m_ActorType == AT_REMOTE_PLAYER) OnHurtByPlayer(*attacker);
    if (damage->attackActor) StrikeBack(*attacker);  // scripts may have removed it meanwhile
}

void VRN_SkillMgr::OnBuffDamage(const std::shared_ptr<VRN_DamageParam>& damage, const engine::Rest&) {
    CActorObject* target = damage ? damage->behitActor.Get() : nullptr;
    if (!target || target->IsDeath()) return;
    auto hit = std::make_shared<VRN_BehitParam>();
    // Marks the number as buff damage. Unlike `OnSkillDamage`, this path asks neither the arena
    // nor `StrikeBack`, so a buff alone never starts a fight.
    hit->displayType = DDT_BUFF;
    hit->damgageInfo = damage;
    target->OnSkillBeHit(hit);
}

void VRN_SkillMgr::OnHurtByPlayer(CActorObject& attacker) {
    RemindOfPKMode();
    // Selects the attacker only when nothing is selected, so that a hit from the side doesn't take
    // away the player's chosen target.
    if (CPlayerObject* player = MainPlayer(); player && !player->m_SelectTargetObject)
        player->SelectTarget(&attacker);
    Fire(GE_PLAYER_PK_HURT, [&](EventParameter& p) { p.objParameter = engine::Value(&attacker); });
}

// Shows a hint, at most once a minute, when the player is in peace mode on a map that allows fighting back.
void VRN_SkillMgr::RemindOfPKMode() {
    constexpr float kPause = 60;
    const auto now = float(engine::Clock::RealTime());
    float& last = PlayerData::LastNoteSwitchPKTime;
    // Zero means that no time has been noted yet. After a note at 100 seconds, a hit at 130
    // returns here and one at 160 goes on.
    if (PlayerData::Instance()->CurPKMode != PKModeType::PK_MODE_PEACE || (last > 0 && now - last < kPause))
        return;
    // Noted before the map is looked at, so on a map without the hint the row is also read at most
    // once a minute.
    last = now;
    const LuaTable map = ConfigDataMgr::Instance()->Map().GetMapConfig(MapMgr::Instance()->EnterMapId);
    if (!map || map.GetOr<int>("changePK") != 0) return;
    // The field is a list of mode numbers separated by commas. An entry that is no number matches
    // nothing.
    for (const std::string& mode : engine::Split(map.GetOr<std::string>("can_changePK"), ','))
        if (engine::ParseInt(mode) == int(PKModeType::PK_MODE_EVIL))
            MainPanelMgr::Instance()->ShowDialog("TipSwitchPKNote");
}

namespace {

// Also true while a traveller stands: until the server answers the request for a portal or a teleport, and after
// each load until the player walks on.
bool IsOnTheWay(const CPlayerObject& player) {
    return player.AutoPathFind() || PlayerData::Instance()->IsInPortal() || VRN_MoveMsgHub::bFly ||
           VRN_CrossScenePathFinder::Instance()->IsArriving();
}

}  // namespace

// Starts auto-fight against the attacker, or against an attacking pet's master, if the player has been idle.
void VRN_SkillMgr::StrikeBack(CActorObject& attacker) {
    CPlayerObject* player = MainPlayer();
    AutoFightAIMgr& fight = *CoreEntry::gAutoAIMgr();
    const auto* pet = dynamic_cast<const CPetObject*>(&attacker);
    CActorObject* enemy = pet ? pet->Master() : &attacker;
    // A pet whose master isn't there leaves no enemy to fight.
    if (!player || !enemy) return;
    // Reported before the tests below, so auto-fight learns of the attacker even when it doesn't
    // start now.
    fight.OnStruck(enemy->serverID);
    if (IsOnTheWay(*player) || fight.AutoFight() || TaskMgr::Instance()->RunTaskType != 0 ||
        !fight.Config()->AutoStrikeBack())
        return;
    // The player must have been idle for longer than the configured gap. With a gap of 5 and the
    // last action at 100, a hit at 105 is ignored and one at 106 goes on.
    if (float(engine::Clock::RealTime()) - fight.LastOPTime() <= float(fight.Config()->StrikeBackGapWithIdle()))
        return;
    if (!player->IsWanted(*enemy)) return;
    // The enemy is selected before auto-fight starts, so that the fight begins with it as the
    // current target.
    player->SelectTarget(enemy);
    fight.StrikeBack(enemy->serverID);
}

bool VRN_SkillMgr::IsSkillDamageRange(int effectID, engine::Node* from, engine::Node* to, float dstRadius) {
    const LuaTable row = ConfigDataMgr::Instance()->Skill().GetEffectConfig(effectID);
    // The missing row is reported even when a node is null too; either way nothing is hit.
    if (!row) TellMissingRow("t_skilleffect", effectID);
    if (!row || !from || !to) return false;
    const Vec3 src = from->position(), dst = to->position();
    const auto distance = row.GetOr<float>("distance"), angle = row.GetOr<float>("angle");
    // The row's `range` picks the shape: a circle, a sector or a rectangle, the last two turned
    // with `from`. A value without a case hits nothing.
    switch (row.GetOr<int>("range")) {
        case 1:
        case 2:
        case 5:
            return VRN_BaseTool::IsPointInCircleXZ(src, dst, distance, dstRadius);
        case 3:
            return VRN_BaseTool::PointInFunXZ(src, from->eulerAngles(), angle, distance, dst, dstRadius);
        case 4:
            // The target's radius isn't used for the rectangle: its position alone decides.
            return VRN_BaseTool::IsPointInRectangleXZ(src, from->eulerAngles(), angle, distance, dst);
        default:
            return false;
    }
}

// ---- configuration rows of skills

LuaTable VRN_SkillMgr::GetSkillActon(int nSkillID) {
    const LuaTable row = SkillRow(nSkillID);
    if (!row) return {};
    // The field is text. When it holds no number, row 0 is looked up.
    const int action = engine::ParseInt(row.GetOr<std::string>("skill_action")).value_or(0);
    return ConfigDataMgr::Instance()->Skill().GetSkillActionConfig(action);
}

LuaTable VRN_SkillMgr::GetSkillEffect(int nSkillID, int nIndex) {
    const LuaTable row = SkillRow(nSkillID);
    const int kind = row.GetOr<int>("e_type_1");
    // Only kinds 1 and 3 have effect rows here. The index counts from 1, so 2 reads `effect_2`;
    // anything outside 1 to 3 gives an empty row before the array is touched.
    if ((kind != 1 && kind != 3) || nIndex < 1 || nIndex > 3) return {};
    constexpr const char* kFields[] = {"effect_1", "effect_2", "effect_3"};
    return ConfigDataMgr::Instance()->Skill().GetEffectConfig(row.GetOr<int>(kFields[nIndex - 1]));
}

// A player whose class or skill has advanced shows another effect.
std::string VRN_SkillMgr::GetEffectPath(CActorObject* actor, int skillId, const LuaTable& action, int lv) {
    // An empty action row leaves `skill` empty as well, so the test below covers both.
    const LuaTable skill = action ? SkillRow(skillId) : LuaTable();
    if (!skill) return {};
    const std::string path = action.GetOr<std::string>("skilleffect");
    const bool byClass = skill.GetOr<int>("subtype") == 2;
    if (actor) {
        // Monsters, pets and other actors that aren't players don't advance, so they keep the
        // plain effect.
        if (actor->m_ActorType != AT_LOCAL_PLAYER && actor->m_ActorType != AT_REMOTE_PLAYER) return path;
        // With an actor, the `lv` passed in is replaced by the actor's own. The caller's value
        // counts only without an actor and for skills that go by class.
        lv = !byClass             ? BaseAttr::GetTransferSkillLv(actor->serverID, skillId)
             : actor->mBaseAttr() ? actor->mBaseAttr()->TransferLevel
                                  : 0;
    } else if (!byClass) {
        lv = BaseAttr::GetTransferSkillLv(PlayerData::Instance()->RoleID, skillId);
    }
    const std::string later = action.GetOr<std::string>("transfer_skilleffect");
    if (lv <= 0 || later.empty()) return path;
    const auto paths = engine::Split(later, '#');
    // Level 1 takes the first path. With "a#b", level 2 gives b, while level 3 has no entry and
    // falls back to the plain effect.
    return std::size_t(lv) <= paths.size() ? std::string(paths[std::size_t(lv) - 1]) : path;
}

// ---- the ring under the selected actor

engine::SceneObject* VRN_SkillMgr::GetSelectTag(bool att) {
    // The same ring is handed out again while its kind fits. It may be switched off since
    // `TakeOff`, and this doesn't switch it on.
    if (m_beSelectTagObj && m_ringAttacks == att) return m_beSelectTagObj.Get();
    if (m_beSelectTagObj) engine::Destroy(m_beSelectTagObj.Get());
    // When the template can't be made the reference is null, so the next call tries again.
    m_beSelectTagObj = ResLoader::Make(att ? kEnemyRing : kFriendRing);
    m_ringAttacks = att;
    return m_beSelectTagObj.Get();
}

static void TakeOff(engine::SceneObject& ring) {
    // Detached from the model, so that the ring isn't destroyed along with it and can be used for
    // the next selection.
    ring.node()->SetParent(nullptr);
    ring.SetActive(false);
}
void VRN_SkillMgr::HideSelectTag() {
    if (m_beSelectTagObj) TakeOff(*m_beSelectTagObj);
}
bool VRN_SkillMgr::IsRingWrong(const engine::Node& model, bool att) const {
    // True only when the ring hangs under this very model and is of the other kind; a ring
    // elsewhere is no concern of this actor.
    return m_ringAttacks != att && m_beSelectTagObj && m_beSelectTagObj->node()->IsBelow(&model);
}
void VRN_SkillMgr::TakeOffRings(const engine::Node& model) {
    for (const auto& ring : {m_beSelectTagObj, m_beSelectTagFriend})
        if (ring && ring->node()->IsBelow(&model)) TakeOff(*ring);
}
