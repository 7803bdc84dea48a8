#include "world/things/door_object.h"

#include <algorithm>

#include "actor/actor_object_mgr.h"
#include "actor/kinds/player_object.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scene_data_mgr.h"
#include "navigation/paths/walk_grid.h"
#include "script/config/config_data_mgr.h"
#include "world/preload_pool.h"

namespace {
constexpr float kCheckEvery = 0.3f;

CDoorObject* DoorOf(const engine::Value& value) {
    using Door = engine::Convert<CDoorObject*>;
    return Door::Match(value) == engine::Fit::No ? nullptr : Door::From(value);
}
}  // namespace

// ---- a single door

void CDoorObject::Init(int configID) {
    m_configID = configID;
    m_doorConfg = ConfigDataMgr::Instance()->Map().GetDoorConfig(configID);
    const LuaTable& row = m_doorConfg;
    if (!row) return;
    object()->name = engine::ToText(configID);
    m_state = row.GetOr<int>("init_type") ? DoorState::Open : DoorState::Close;
    m_triggerType = DoorTrigType(row.GetOr<int>("trigger_type"));
    m_doorType = DoorActionType(row.GetOr<int>("action_type"));
    m_Param = row.GetOr<std::string>("trigger_param");
    m_Angle = row.GetOr<float>("angle");
    if (const auto effect = row.GetOr<std::string>("effect"); !effect.empty())
        m_Effect = CoreEntry::gGameObjPoolMgr()->Instantiate(effect);
    if (m_Effect) {
        engine::Attach(m_Effect->node(), node());
        m_Effect->SetActive(m_state == DoorState::Close);
    }
    const engine::Vec2 place{row.GetOr<float>("pos_x"), row.GetOr<float>("pos_y")};
    node()->SetParent(CoreEntry::gObjPoolMgr()->ObjectPoolRoot()->node());
    node()->SetPosition({place.x, CommonTools::GetTerrainHeight(place) + row.GetOr<float>("height"), place.y});
    node()->SetLocalScale({row.GetOr<float>("scale_x"), row.GetOr<float>("scale_y"), row.GetOr<float>("scale_z")});
    node()->SetLocalEulerAngles({0, m_Angle, 0});
    m_size = {row.GetOr<float>("size_x"), 5, row.GetOr<float>("size_y")};
    m_CheckGap = kCheckEvery;
}

bool CDoorObject::isInRange() const {
    const CPlayerObject* player = CoreEntry::gActorMgr()->MainPlayer.Get();
    if (!m_doorConfg || !player) return false;
    const engine::Vec3 away = player->GetPosition() - node()->position();
    return std::abs(away.x) <= m_size.x && std::abs(away.z) <= m_size.z;
}

void CDoorObject::OnTick() {
    m_CheckGap -= float(engine::Clock::Delta());
    if (m_CheckGap > 0) return;
    m_CheckGap = kCheckEvery;
    if (!isInRange())
        m_IsEnter = false;
    else if (!m_IsEnter)
        OnEnter();
}

void CDoorObject::OnEnter() {
    m_IsEnter = true;
    if (m_triggerType == DoorTrigType::Enter || (m_triggerType == DoorTrigType::MIX && m_FillCondition))
        Fire(GE_DOOR_TRIGGER, [&](EventParameter& p) { p.objParameter = engine::Value(this); });
}

void CDoorObject::OnConditon(const std::string& param) {
    if (m_triggerType == DoorTrigType::Enter || param != m_Param || m_FillCondition) return;
    m_FillCondition = true;
    if (m_triggerType == DoorTrigType::Condition)
        Fire(GE_DOOR_TRIGGER, [&](EventParameter& p) { p.objParameter = engine::Value(this); });
}

void CDoorObject::Open() {
    m_state = DoorState::Open;
    if (m_Effect) m_Effect->SetActive(false);
}

void CDoorObject::Close() {
    m_state = DoorState::Close;
    if (m_Effect) m_Effect->SetActive(true);
}

void CDoorObject::OnAction() { m_state == DoorState::Open ? Close() : Open(); }

void CDoorObject::Recycle() {
    if (m_Effect) CoreEntry::gGameObjPoolMgr()->Destroy(m_Effect.Get());
    m_Effect = nullptr;
    engine::Destroy(this);
}

// ---- all doors of the map

void DoorObjectMgr::Init() {
    events_.On(GE_DOOR_TRIGGER, this, &DoorObjectMgr::OnDoorTrigger);
    events_.On(GE_DOOR_TRIGGER_CHANGE, this, &DoorObjectMgr::OnDoorTriggerChange);
    events_.On(GE_DOOR_TRIGGER_STATE, this, &DoorObjectMgr::OnDoorTriggerState);
    events_.On(GE_DOOR_CONDITION, this, &DoorObjectMgr::OnDoorCondition);
    events_.On(GE_DOOR_DESTROY, this, &DoorObjectMgr::OnDoorDestroy);
}

void DoorObjectMgr::LoadDoors() {
    // A map may be loaded again within the same scene. Its old doors would then change the grid, too.
    for (const auto& door : std::exchange(m_Doors, {})) {
        if (!door) continue;
        engine::SceneObject* place = door->object();
        door->Recycle();
        engine::Destroy(place);
    }
    const LuaTable map = ConfigDataMgr::Instance()->Map().GetMapConfig(MapMgr::Instance()->EnterMapId);
    const std::string doors = map.GetOr<std::string>("doors");
    if (doors.empty()) return;
    for (const std::string& id : engine::Split(doors, '#')) {
        auto* door = engine::NewObject("door")->Add<CDoorObject>();
        door->Init(engine::ParseInt(id).value_or(0));
        RefreshSceneGrid(*door);
        m_Doors.push_back(door);
    }
}

CDoorObject* DoorObjectMgr::GetDoor(int configID) const {
    for (const auto& door : m_Doors)
        if (door && door->ConfigID() == configID) return door.Get();
    return nullptr;
}

engine::Vec3 DoorObjectMgr::RotateAround(engine::Vec3 point, engine::Vec3 center, float angle) {
    return center + engine::FromEuler({0, angle, 0}) * (point - center);
}

void DoorObjectMgr::RefreshSceneGrid(const CDoorObject& door) {
    VRN_SceneDataMgr& scene = *VRN_SceneDataMgr::Instance();
    VRN_Grid* grid = scene.SceneGrid();
    if (!grid) return;
    const float cells = scene.ReciproCalSize();
    const engine::Vec3 center = door.node()->position(), size = door.Size();
    const auto cell = [&](float at, int count) {
        return std::clamp(engine::TruncToInt(cells * at), 0, count - 1);
    };
    const engine::Vec3 pivot{center.x, 0, center.z};
    const bool isOpen = door.State() == DoorState::Open;
    for (int x = cell(center.x - size.x, grid->width()); x <= cell(center.x + size.x, grid->width()); ++x)
        for (int z = cell(center.z - size.z, grid->height()); z <= cell(center.z + size.z, grid->height()); ++z) {
            const engine::Vec2 at = grid->At(x, z).position;
            const engine::Vec3 turned = RotateAround({at.x, 0, at.y}, pivot, door.Anlge());
            grid->GetNodeByPosition(turned).canWalk = isOpen;
        }
}

// ---- events

void DoorObjectMgr::OnDoorTrigger(EventArg event) {
    auto* door = DoorOf(event->objParameter);
    if (!door) return;
    door->OnAction();
    RefreshSceneGrid(*door);
    if (door->DoorType() == DoorActionType::Destroy) Fire(GE_DOOR_DESTROY, door->ConfigID());
}

void DoorObjectMgr::OnDoorTriggerChange(EventArg event) {
    CDoorObject* door = GetDoor(event->intParameter);
    if (!door) return;
    door->OnAction();
    RefreshSceneGrid(*door);
}

void DoorObjectMgr::OnDoorTriggerState(EventArg event) {
    CDoorObject* door = GetDoor(event->intParameter);
    const int wanted = event->intParameter1;
    if (!door || (wanted != 0 && wanted != 1) || door->State() == DoorState(wanted)) return;
    door->OnAction();
    RefreshSceneGrid(*door);
}

void DoorObjectMgr::OnDoorCondition(EventArg event) {
    const std::string name = event->stringParameter;
    const auto doors = m_Doors;  // copy: a door may be removed while it reacts
    for (const auto& door : doors)
        if (door) door->OnConditon(name);
}

void DoorObjectMgr::OnDoorDestroy(EventArg event) {
    CDoorObject* door = GetDoor(event->intParameter);
    if (!door) return;
    std::erase(m_Doors, engine::Ref(door));
    door->Recycle();
}
