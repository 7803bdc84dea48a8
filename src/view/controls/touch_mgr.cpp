/*
 * Turns touches of the scene into what the main player does: walk, talk, gather or select a
 * target. Touches found by `OnTick` and taps that arrive through `OnTap` meet in `Click`, which
 * chooses the action by the tag of the object. Walks over ground and gathering are left with the
 * player as orders, which may run later and so look up the player or check the plant again.
 * `cancelAuto` links two taps on the ground: the first warns that an errand would end, the second
 * ends it.
 */
#include "view/controls/touch_mgr.h"

#include <algorithm>

#include "activities/arena/arena_mgr.h"
#include "activities/quests/npc_tools.h"
#include "activities/quests/task_mgr.h"
#include "actor/kinds/main_player.h"
#include "actor/kinds/monster_object.h"
#include "actor/kinds/npc_object.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "core/ui_tips.h"
#include "engine/interface/input.h"
#include "engine/interface/pointer_hits.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/maps/scene_data_mgr.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "script/config/config_data_mgr.h"
#include "script/localize_document.h"
#include "view/camera/camera_mgr.h"
#include "view/camera/obstacle_fader.h"
#include "view/controls/camera_control.h"
#include "view/controls/game_pad_mgr.h"
#include "world/things/collection_object.h"
#include "world/things/status_object.h"

using engine::RayHit;
using engine::SceneObject;
using engine::Vec2;

namespace {

void StopFighting() { CoreEntry::gAutoAIMgr()->SetAutoFight(false); }
void TellOfAction() { Fire(GE_CC_MyTakeAction, EventParameter::Get()); }

// True for actors that can't be selected: pets, summoned allies, dead players and players in stealth.
bool LetsTapsThrough(const SceneObject& object) {
    const auto* monster = object.Get<CMonsterObject>();
    if (object.Get<CPetObject>() || (monster && monster->m_bSummonMonster)) return true;
    const auto* player = object.Get<VRN_COtherPlayer>();
    return player && (player->IsDeath() || player->IsInStealthState(MainPlayer()));
}

// False when the object has left the scene or died since it was touched.
bool IsThere(const SceneObject* object) {
    // A missing or disabled collider counts as gone, and so does a null object.
    const auto* collider = object ? object->Get<engine::Collider>() : nullptr;
    return collider && collider->ActiveAndEnabled() && !LetsTapsThrough(*object);
}

// True when the display limit or the setting "hide players" hides the player.
bool IsHiddenPlayer(const SceneObject& object) {
    const auto* player = object.Get<VRN_COtherPlayer>();
    return player && player->IsHiddenBy(HiddenBy::DisplayLimit);
}

// The arrow and the mount follow only if the walk has begun, so a goal that `MoveToPos` refuses
// leaves no arrow behind.
bool WalkTo(engine::Vec3 goal) {
    CPlayerObject* player = MainPlayer();
    if (!player || !player->MoveToPos(goal, true)) return false;
    player->ShowMoveArrow(goal);
    player->ReqRideHorse();
    return true;
}

}  // namespace

// Hidden players keep their colliders, because projectiles strike them. A tap selects a hidden player only if
// there is nothing but ground or scenery behind. Where scenery has faded because it hides the player, taps also
// pass the walls that it showed: those that touch it.
std::optional<RayHit> VRN_TouchMgr::HitAt(Vec2 screen) {
    const engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera();
    if (!camera) return std::nullopt;
    const engine::Ray ray = camera->ScreenRay(screen);
    const auto hits = engine::Physics::RaycastAll(ray.origin, ray.direction, engine::Physics::kEndless,
                                                  ~engine::LayerMask({"ignore"}));
    const int tree = engine::LayerOf("tree"), wall = engine::LayerOf("wall");
    // A wall is passed only if the same ray also meets a faded object of the tree layer that
    // overlaps it.
    const auto hasFaded = [&](const RayHit& blocked) {
        return std::ranges::any_of(hits, [&](const RayHit& hit) {
            return hit.object->layer == tree && ObstacleFader::IsFaded(*hit.object) &&
                   engine::Physics::Overlap(*hit.collider, *blocked.collider);
        });
    };
    std::optional<RayHit> hidden;
    // The first suitable hit wins, so this relies on hits that run from near to far. A hidden
    // player in front of an npc gives the npc; in front of untagged ground, the hidden player. If
    // the ground comes first, it is taken and the player behind it isn't considered.
    for (const RayHit& hit : hits) {
        if (hit.object->layer == tree || (hit.object->layer == wall && hasFaded(hit))) continue;
        if (LetsTapsThrough(*hit.object)) continue;
        if (!IsHiddenPlayer(*hit.object)) return hidden && hit.object->tag == "Untagged" ? hidden : hit;
        if (!hidden) hidden = hit;
    }
    return hidden;
}

// ---- touches of the first finger

void VRN_TouchMgr::OnTick() {
    if (!CoreEntry::gCameraMgr()->MainCamera()) return;
    if (CoreEntry::gJoystickMgr()->IsTouch()) {
        cancelAuto = false;
        return;
    }
    LeaveTalk();
    // `IsNear` sets `dt`. With `dt` at 20, a touch at 20.6 is ignored and one at 21 counts, so the
    // walk or talk that a tap has just begun isn't replaced at once.
    if (engine::Clock::RealTime() - dt < 1) return;
    const auto& touches = engine::Input::Touches();
    const auto touch = std::ranges::find_if(touches, [](const auto& t) { return !IsOver(t.phase); });
    if (touch == touches.end()) return;
    if (const SceneObject* element = engine::TopHitAt(touch->position).object) {
        // `CameraControl` passes taps on to the scene: such a tap may be the second one, which ends the automatic
        // walk. A touch of any other element cancels the warning about it.
        if (!element->Get<CameraControl>()) cancelAuto = false;
    } else if (touch->phase == engine::TouchPhase::Began) {
        CheckClick();
    }
}

// ---- taps

void VRN_TouchMgr::CheckClick() { Click(HitAt(engine::Input::Pointer())); }

void VRN_TouchMgr::OnTap(EventArg event) {
    const engine::Vec3* point = event ? event->objParameter.If<engine::Vec3>() : nullptr;
    if (!point) return CheckClick();
    RayHit hit;
    hit.point = *point;
    // If the object is gone, `hit.object` stays null. `Click` may then still call `reviveFunc`,
    // but does nothing else.
    if (IsThere(event->goParameter.Get())) hit.object = event->goParameter;
    Click(hit);
}

void VRN_TouchMgr::Click(const std::optional<RayHit>& hit) {
    if (looksOn || !CoreEntry::gCameraMgr()->MainCamera()) return;
    // Comes before the check of the hit, so a dead player can also tap where the ray meets
    // nothing.
    if (const CPlayerObject* player = MainPlayer(); player && player->IsDeath()) reviveFunc.Try();
    if (!hit || !hit->object) return;
    SceneObject& object = *hit->object;
    const std::string tag = object.tag;
    // Must come before `cancelAuto` is cleared, because `OnGround` needs its value to recognise
    // the second tap.
    if (tag == "Untagged") return OnGround(*hit);

    cancelAuto = false;
    LogMgr::Log("Click obj:{0} tag:{1}", object.name, tag);
    if (tag == "bonfire") Fire(GE_TOUCH_BONFIRE, EventParameter::Get());
    const bool isFighter = tag == "monster" || tag == "boss";
    if (!isFighter && tag != "npc" && tag != "collect" && tag != "player") return;
    TellOfAction();
    // Listeners of the event just fired may have removed the player or the object, so both are
    // checked again.
    if (!MainPlayer() || !hit->object) return;
    if (tag == "npc") OnNpc(*hit);
    if (tag == "collect") OnPlant(object);
    if (tag == "player") OnPlayer(*hit);
    if (isFighter) OnFighter(object);
}

void VRN_TouchMgr::OnGround(const RayHit& hit) {
    if (hit.object->layer != engine::LayerOf("ground") || !CoreEntry::gJoystickMgr()->IsShow() ||
        ArenaMgr::Instance()->IsArenaFight() || VRN_SceneDataMgr::Instance()->IsBlocked(hit.point))
        return;
    const CPlayerObject* player = MainPlayer();
    if (!player) return;
    const ACTOR_STATE state = player->curActorState();
    // In these states the tap gives no warning, and the next one during an errand warns anew.
    if (state == AS_ENTER || state > AS_RUN_ATTACK) {
        cancelAuto = false;
    } else if (IsOnErrand() && !std::exchange(cancelAuto, true)) {
        constexpr int kTapAgainToStop = 1301;
        return UITips::ShowTips(LocalizeDocument::GetDoc(kTapAgainToStop));
    }
    TellOfAction();
    StopFighting();
    TaskMgr::Instance()->bRunAndTasking = false;
    VRN_CrossScenePathFinder::Instance()->WalkInstead(hit.point);  // or the journey would go on from the next map
    if (CPlayerObject* walker = MainPlayer()) walker->TakeOrder([goal = hit.point] { return WalkTo(goal); });
}

// A journey to the place that `IsNear` stored in `tappedGoal` isn't an errand, so a single tap on
// the ground replaces it.
bool VRN_TouchMgr::IsOnErrand() const {
    const auto& route = *VRN_CrossScenePathFinder::Instance();
    return !route.Goals().empty() && route.TargetPosition() != tappedGoal;
}

// ---- taps on characters

void VRN_TouchMgr::OnNpc(const RayHit& hit) {
    auto* npc = hit.object->Get<CNpcObject>();
    if (!npc) return;
    const LuaTable row = ConfigDataMgr::Instance()->Actor().GetNPCConfig(npc->m_ConfigID);
    if (!row) return LogMgr::LogError("NPC配置表中不存在 resid:  {0}", npc->m_ConfigID);
    // An npc without a dialog is left before the fight is stopped, so tapping it doesn't end
    // automatic fighting.
    if (row.GetOr<int>("open_dialog") < 1) return;
    StopFighting();
    if (IsNear(hit.point)) TalkTo(*npc);
}

// More than a test: it restarts the pause that `OnTick` keeps, and beyond 3 units it sends the
// player to the point.
bool VRN_TouchMgr::IsNear(engine::Vec3 point) {
    dt = engine::Clock::RealTime();
    if (NPCTools::Instance()->bInArea(point, 3)) return true;
    LogMgr::Log("距离不够，点击移动");
    TaskMgr::Instance()->MoveToPos(point, 0);
    // Read after `MoveToPos`, so that it holds the target of the new journey and not of the former
    // one.
    tappedGoal = VRN_CrossScenePathFinder::Instance()->TargetPosition();
    return false;
}

void VRN_TouchMgr::TalkTo(CActorObject& npc) {
    targetObj = &npc;
    NPCTools::Instance()->OpenNpcTk(npc.m_ConfigID, 0);
    const auto* talker = dynamic_cast<CNpcObject*>(targetObj.Get());
    if (!talker || talker->NPCType() == NT_ACTIVITY) return;
    npc.SetTarget(&npc);  // `SelectNpc` shows the ring only if the actor has a target
    npc.SelectNpc(&npc, true);
}

void VRN_TouchMgr::LeaveTalk() {
    // Talks open within 3 units but end only beyond 10, so a player who steps back to 5 keeps the
    // npc selected.
    if (!targetObj || NPCTools::Instance()->bInArea(targetObj->GetPosition(), 10)) return;
    targetObj->SelectNpc(targetObj.Get(), false);
    targetObj = nullptr;
}

void VRN_TouchMgr::OnFighter(SceneObject& object) {
    auto* actor = object.Get<CActorObject>();
    CPlayerObject* player = MainPlayer();
    if (!actor) return;
    // A second tap on the selected target keeps the selection and just stops automatic fighting.
    if (player->m_SelectTargetObject.Get() == actor) {
        LogMgr::LogError("点击选中同一个目标");
        return StopFighting();
    }
    // Only monsters are checked for their camp; other actors with a fighter's tag can be selected
    // regardless.
    if (dynamic_cast<CMonsterObject*>(actor) && actor->IsSameCamp()) return;
    player->SelectTarget(actor);
}

void VRN_TouchMgr::OnPlayer(const RayHit& hit) {
    if (auto* player = hit.object->Get<VRN_COtherPlayer>()) return MainPlayer()->SelectTarget(player);
    auto* statue = hit.object->Get<StatusObject>();
    // The tapped collider may belong to a child of the statue, so the parent is tried when the
    // object itself has no `StatusObject`.
    if (const engine::Node* parent = hit.object->node()->Parent(); !statue && parent)
        statue = parent->Get<StatusObject>();
    if (statue)
        Fire(GE_CLICK_STATUS, statue->m_ConfigID);
    else
        IsNear(hit.point);
}

// ---- taps on plants

void VRN_TouchMgr::OnPlant(SceneObject& object) {
    auto* plant = object.Get<VRN_CCollectionObject>();
    if (!plant) return;
    const int id = plant->m_ConfigID;
    const LuaTable row = ConfigDataMgr::Instance()->Map().GetCollectionConfig(id);
    if (!row) return LogMgr::LogError("采集配置表中不存在 resid:  {0}", id);
    constexpr int kOwnGuilds = 21119;
    // This refusal is shown to the player, while those below are only logged.
    if (!plant->CheckBelong()) return UITips::ShowTips(LocalizeDocument::GetDoc(kOwnGuilds));
    if (row.GetOr<int>("click") != 1) return LogMgr::LogError("click ！= 1 resid:  {0}", id);
    if (!plant->CanCollect()) return LogMgr::LogError("CanCollect error resid:  {0}", id);

    // Comes after all the checks, so a refused tap doesn't interrupt the fight.
    StopFighting();
    // The order holds a reference that turns null when the plant is gone, and a copy of the
    // distance. Whether to gather or to approach is decided when it runs, from where the player
    // stands then.
    MainPlayer()->TakeOrder([plant = engine::Ref(plant), distance = row.GetOr<float>("distance")] {
        if (!plant) return false;
        const bool isNear = NPCTools::Instance()->bInAreaEx(plant->GetPosition(), distance);
        return isNear ? plant->Gather() : plant->Approach();
    });
}
