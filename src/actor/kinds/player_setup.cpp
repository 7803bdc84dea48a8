// The local player's actor: initialisation, steering, and its work in each frame.
#include <set>
#include <utility>

#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/kinds/player_object.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "actor/role_data.h"
#include "actor/states/states_attack.h"
#include "actor/states/states_behit.h"
#include "actor/states/states_control.h"
#include "actor/states/states_death.h"
#include "actor/states/states_short.h"
#include "actor/states/states_story.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "assets/resource_loader.h"
#include "core/common_setting.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/interface/input.h"
#include "engine/objects/frame.h"
#include "engine/objects/single.h"
#include "engine/physics/physics.h"
#include "engine/show/audio.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/agents/player_agent.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/map_types.h"
#include "navigation/movers/main_player_move.h"
#include "navigation/movers/player_auto_move.h"
#include "navigation/paths/path_finder.h"
#include "script/config/config_data_mgr.h"
#include "view/controls/game_pad_mgr.h"
#include "world/look_parts.h"

namespace {

float Distance(const char* constant) {
    return ConfigDataMgr::Instance()->Consts().GetValue<float>(std::string(constant), "val1");
}

// For some seconds after an attack, the player runs in a state of its own.
bool Runs(const CPlayerObject& player) {
    const ACTOR_STATE state = player.curActorState();
    return state == AS_RUN || state == AS_RUN_ATTACK;
}

}  // namespace

void CPlayerObject::Init(int resID, int configID, std::int64_t, const std::string& strEnterAction, bool isNpc,
                         bool isSimple) {
    AddStates<RunState, StandState, DeathState, AttackState, BehitState, DizzyState, LimitState, StoneState,
              ::VRN_EnterState, VRN_StandAttackState, VRN_RunAttackState, VRN_RunToAttackState,
              VRN_RunToCollectState, VRN_AimingState, VRN_FitState, VRN_CollectState, VRN_SheepState,
              StoryStandState, StoryPlayAnimState, StoryPlayAnimLoopState, VRN_SwitchState>();
    InitAutoMove();
    const std::int64_t role = RoleData::Instance()->serverID;
    CActorObject::Init(resID, configID, role, strEnterAction, isNpc, isSimple);
    m_ActorType = AT_LOCAL_PLAYER;
    CommonTools::SetTag(object(), "player");  // in the shape of a monster, too: a tap must not select the player
    m_BaseAttr->InitFromPlayerData();
    CopyLook(*m_BaseAttr, PlayerData::Instance()->BaseAttr);
    m_BaseAttr->ShenBing = PlayerData::Instance()->ShenBingId;  // `BaseAttr` still has the one of the login
    m_curHP = m_BaseAttr->CurHP();
    m_TeamType = 1;
    m_move = VRN_IMoveBase::On<VRN_MainPlayerMove>(*object());
    m_move->pathFinder = std::make_shared<VRN_PlayerPathFinder>();
    m_move->DoInit(this);
    m_BaseAttr->SetSpeed(4);
    SetSpeed(m_BaseAttr->Speed());
    OnPostInit();
    if (isNpc) return;

    ReBindSkill();
    mHealth->OnCreateHPBar(0);
    m_CancelPlayerTargetDis = Distance("playerDistance");
    m_CancelMonsterTargetDis = Distance("monsterDistance");
    m_SkillSelectDis = Distance("attackDistance");
    AUTO_PLAYER_TIME = m_auto_player_time = float(CommonSetting::Instance()->GetIntValue("AUTO_PLAYER_TIME"));
}

void CPlayerObject::OnActivate() {
    lastTime = engine::Clock::Now();
    m_ch = object()->Get<engine::CapsuleShape>();
    events_.On(GE_PLAYER_RECOVER, this, &CPlayerObject::OnRecover);
    events_.On(GE_PLAYER_RESET_HP, this, &CPlayerObject::OnResetHP);
    events_.On(GE_PLAYER_LV, this, &CPlayerObject::OnLevelUp);
    events_.On(GE_FRIST_UI_LOADED, this, &CPlayerObject::OnSceneloaded);
    for (const GameEvent ge : {GE_CC_StoryStart, GE_BEGIN_LOADSCENE, GE_JOYSTICK_DOWN})
        events_.On(ge, this, &CPlayerObject::DropOrder);
    events_.On(GE_AFTER_LOADSCENE, this, &CPlayerObject::OnArrival);
}

// The arrow at the destination and the effect of a finished quest aren't attached to the model.
void CPlayerObject::OnRemove() {
    CActorObject::OnRemove();
    if (arrowObj) engine::Destroy(arrowObj.Get());
    if (finishTaskEffectObj) CoreEntry::gGameObjPoolMgr()->Destroy(finishTaskEffectObj.Get());
}

void CPlayerObject::TakeOver(CActorObject& old) {
    auto* player = dynamic_cast<CPlayerObject*>(&old);
    auto order = player ? std::move(player->m_order) : nullptr;
    CActorObject::TakeOver(old);
    if (order) Await(std::move(order));
}

void CPlayerObject::setMainPlayer(bool isMainPlayer) {
    m_bAutoMove = !isMainPlayer;
    if (!IsMainPlayer()) return;
    if (isMainPlayer) {
        CoreEntry::gJoystickMgr()->SetMoveCallbackFunc({this, &CPlayerObject::PlayerMoveToDir});
        CoreEntry::gJoystickMgr()->SetStopCallbackFunc({this, &CPlayerObject::PlayerStopMove});
    }
    InitAutoMove();
    for (engine::AudioSource* source : {m_audioSource.Get(), m_audioSourceBody.Get()})
        if (source) source->volume = isMainPlayer ? 1 : 0.4f;
}

// ---- frame

void CPlayerObject::OnTick() {
    CActorObject::OnTick();
    CarryOutOrder();
    if (m_bNavGate) return;
    const double now = engine::Clock::Now();
    if (m_SelectTargetObject && now - lastTime > 1) {
        UpdateSelectTarget();
        lastTime = now;
    }
    if (!Runs(*this)) HideMoveArrow();
    const engine::Vec3 position = GetPosition(), moved = position - m_LastMovePosition;
    if (std::abs(moved.x) + std::abs(moved.z) > 1) {
        m_LastMovePosition = position;
        Fire(GE_PLAYER_MOVE_POSITION, [&](EventParameter& p) { p.objParameter = engine::Value(position); });
    }
    CheckRunSound();
    CheckMountSound();
    CheckIdleTimer();
}

// Starts auto-fight after `AUTO_PLAYER_TIME` seconds in most dungeons. Only the time in which the player runs
// doesn't count.
void CPlayerObject::CheckIdleTimer() {
    AutoFightAIMgr& fight = *CoreEntry::gAutoAIMgr();
    if (m_auto_player_time <= 0 || fight.AutoFight() || !IsInDungeon()) return;
    if (map_types::LetsPlayersIdle(MapMgr::Instance()->CurMapConfigType())) return;
    if (CoreEntry::gActorMgr()->MainPlayer == engine::Ref(this) && Runs(*this)) return;
    m_auto_player_time -= float(engine::Clock::Delta());
    if (m_auto_player_time > 0) return;
    m_auto_player_time = AUTO_PLAYER_TIME;
    fight.StartByItself();
}

bool CPlayerObject::IsInDungeon() {
    static std::set<int> types;
    static bool read = false;
    if (!read) {
        read = true;
        engine::OnResetSingles([] { types.clear(), read = false; });
        const LuaTable list = ScriptGlobals().GetPath<LuaTable>("ConfigData.MapConfig.DungeonType");
        for (std::size_t i = 1; i <= list.Count(); ++i) types.insert(list.GetOr<int>(i));
    }
    const LuaTable map = ConfigDataMgr::Instance()->Map().GetMapConfig(MapMgr::Instance()->EnterMapId);
    return map && types.contains(map.GetOr<int>("type"));
}

// ---- steering

// The jump into a map would end a walk, and the pose after a change of shape allows none.
bool CPlayerObject::IsAppearing() const { return MapMgr::Instance()->IsSwtichMap || curActorState() == AS_FIT; }

bool CPlayerObject::TakeOrder(std::function<bool()> order) {
    DropOrder();
    const bool appears = IsAppearing();
    if (!appears && order()) return true;  // some skills let their caster walk
    if (!appears && !isRideAni && !IsInEndure()) return false;
    Await(std::move(order));
    return true;
}

void CPlayerObject::Await(std::function<bool()> order) {
    m_order = std::move(order);
    m_AutoPathFind = true;  // without the event: its listeners would take the start of the walk for an end
}

void CPlayerObject::CarryOutOrder() {
    if (!m_order || isRideAni || IsInEndure() || IsAppearing()) return;
    const auto order = m_order;
    DropOrder();
    order();
}

void CPlayerObject::DropOrder() {
    if (std::exchange(m_order, nullptr)) m_AutoPathFind = false;
}

void CPlayerObject::StopMove(bool isSendEvent) {
    DropOrder();
    CActorObject::StopMove(isSendEvent);
}

bool CPlayerObject::MoveToPos(engine::Vec3 pos, bool bChangeState) {
    DropOrder();
    if (mDestPos != engine::Vec3{0} && !engine::SameVector(mDestPos, pos)) {
        HideMoveArrow();
        mDestPos = {0, 0, 0};
    }
    return CActorObject::MoveToPos(pos, bChangeState);
}

bool CPlayerObject::PlayerMoveToDir(engine::Vec3 dir) {
    if (m_RunEndure || isRideAni) return false;
    HideMoveArrow();
    m_bRunToAttack = m_bRunToCollect = false;
    m_isJoystickMove = true;
    MoveToDir(dir);
    return true;
}

void CPlayerObject::PlayerStopMove() {
    if (m_RunEndure || isRideAni) return;
    m_isJoystickMove = false;
    CActorObject::StopMove(true);  // keeps the order that waits
}

void CPlayerObject::ShowMoveArrow(engine::Vec3 pos) {
    mDestPos = pos;
    if (!arrowObj) arrowObj = ResLoader::Make("Effect/scence/uf_zhilingjiantou");
    if (!arrowObj) return;
    arrowObj->node()->SetPosition(pos);
    CommonTools::SetActiveEx(arrowObj.Get(), true);
}

void CPlayerObject::HideMoveArrow() { CommonTools::SetActiveEx(arrowObj.Get(), false); }

float CPlayerObject::GetColliderRadius() { return m_ch ? m_ch->radius * node()->localScale().x : 0.5f; }

// Steers the player with the keys of a desktop computer. Returns true when the player turned, or Z was released.
bool CPlayerObject::OnAccelerator() {
    using engine::Key;
    const float dt = float(engine::Clock::Delta());
    if (m_EditTest) {
        constexpr std::pair<Key, engine::Vec3> kSteps[] = {
            {Key::W, {1, 0, 0}}, {Key::S, {-1, 0, 0}}, {Key::A, {0, 0, 1}}, {Key::D, {0, 0, -1}}};
        for (const auto& [key, direction] : kSteps) {
            if (!engine::Input::Held(key)) continue;
            node()->Translate(direction * dt * 10.0f);
            engine::Vec3 position = GetPosition();
            const auto ground = engine::Physics::Raycast(position + engine::Vec3{0, 5, 0}, {0, -1, 0}, 20,
                                                         engine::LayerMask({"ground"}));
            if (!ground) break;
            position.y = ground->object->node()->position().y;
            node()->SetPosition(position);
            break;
        }
        return false;
    }
    if (!IsMainPlayer() || IsDeath()) return false;
    if (engine::Input::Held(Key::W)) MoveToDir(engine::Normalized(node()->forward()));
    const bool left = engine::Input::Held(Key::S) || engine::Input::Held(Key::A);
    if (left || engine::Input::Held(Key::D)) {
        node()->Rotate({0, (left ? -100 : 100) * dt, 0});
        return true;
    }
    return engine::Input::WentUp(Key::Z);
}

// ---- automatic walking

void CPlayerObject::InitAutoMove() {
    if (m_bAutoMove) {
        m_AutoMove = PlayerAutoMove::Of(*object());
        m_AutoMove->SetAgentEnable(true);
    } else if (m_AutoMove) {
        m_AutoMove->SetAgentEnable(false);
    }
}

void CPlayerObject::setAutoMove() {
    VRN_IMoveBase::EndWalk(*object());  // or two movers would move the model
    m_bAutoMove = true;
    InitAutoMove();
    m_AutoMove->SetMoveSpeed(6);
}

void CPlayerObject::NavigateTo(engine::Vec3 pos) {
    setAutoMove();
    FaceTo(pos);  // its agent turns it only slowly
    SetNavGate(true);
    m_AutoMove->MovePos(pos);
}

engine::Component* CPlayerObject::PlayerAgent() {
    if (!m_actorAI) m_actorAI = object()->Get<::PlayerAgent>();
    return m_actorAI.Get();
}

void CPlayerObject::InitPlayerPVPAgent() {
    m_actorAI = object()->Get<::PlayerAgent>();
    if (m_actorAI) m_actorAI->SetEnabled(false);
}
