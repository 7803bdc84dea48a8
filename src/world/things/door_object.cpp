/*
 * Opens and closes the doors of a map and keeps the walk grid in step with them. A door checks on
 * a timer whether the player is near, or is told that a condition is met, and fires
 * GE_DOOR_TRIGGER with itself as the argument. The manager hears this, switches the door and
 * refreshes the grid; other events switch or remove a door by its configuration id.
 * DoorObjectMgr::Init has to run first, or these events find no listener. Path searches can pass
 * doors that open on entry through LetPlayerThrough, which changes the grid for the length of one
 * search.
 */
#include "world/things/door_object.h"

#include <algorithm>

#include "actor/actor_object_mgr.h"
#include "actor/kinds/main_player.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scene_data_mgr.h"
#include "navigation/movers/move_base.h"
#include "navigation/paths/walk_grid.h"
#include "script/config/config_data_mgr.h"
#include "world/preload_pool.h"

namespace {
constexpr float kCheckEvery = 0.3f;
constexpr float kCellsAround = 2;  // how far a closed door reacts to players

// Returns null when the value holds no door; Switch and OnDoorTrigger both accept that.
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
    // A door without a row keeps an empty m_doorConfg, so isInRange is false for it and it doesn't
    // react to players.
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
        // The effect stands for the barrier: it shows while the door is closed.
        m_Effect->SetActive(m_state == DoorState::Close);
    }
    const engine::Vec2 place{row.GetOr<float>("pos_x"), row.GetOr<float>("pos_y")};
    // The parent comes first, because the scale and angles set below are relative to it.
    node()->SetParent(CoreEntry::gObjPoolMgr()->ObjectPoolRoot()->node());
    node()->SetPosition({place.x, CommonTools::GetTerrainHeight(place) + row.GetOr<float>("height"), place.y});
    node()->SetLocalScale({row.GetOr<float>("scale_x"), row.GetOr<float>("scale_y"), row.GetOr<float>("scale_z")});
    node()->SetLocalEulerAngles({0, m_Angle, 0});
    // These are half sizes, measured from the centre: a size_x of 3 makes a door 6 wide. The
    // height of 5 plays no part in isInRange or in the grid, only in Expect.
    m_size = {row.GetOr<float>("size_x"), 5, row.GetOr<float>("size_y")};
    m_CheckGap = kCheckEvery;
}

bool CDoorObject::isInRange() const {
    const CPlayerObject* player = MainPlayer();
    if (!m_doorConfg || !player) return false;
    const engine::Vec3 away = Turned(player->GetPosition() - node()->position());
    // Nobody can enter a closed door, so it reacts to players who walk against it. They count as inside until they
    // have left this larger area: otherwise the door would close on them.
    const bool isLarger = m_state == DoorState::Close || m_IsEnter;
    // With a node size of 0.5 and a half width of 3, a closed door reacts up to 3 + 2 * 0.5 = 4
    // from its centre, and an open one that nobody has entered up to 3.
    const float around = isLarger ? kCellsAround * VRN_SceneDataMgr::Instance()->NodeSize() : 0;
    return std::abs(away.x) <= m_size.x + around && std::abs(away.z) <= m_size.z + around;
}

void CDoorObject::OnTick() {
    m_CheckGap -= float(engine::Clock::Delta());
    if (m_CheckGap > 0) return;
    m_CheckGap = kCheckEvery;
    // m_IsEnter makes OnEnter run once per visit; leaving the area arms the door again.
    if (!isInRange())
        m_IsEnter = false;
    else if (!m_IsEnter)
        OnEnter();
}

void CDoorObject::Expect(engine::Vec3 from, engine::Vec3 heading) {
    if (m_state == DoorState::Open) return;
    const engine::Vec3 away = Turned(from - node()->position());
    // From the nearest point of the box to the player. Zero when the door has closed on the player, who walks out.
    const engine::Vec3 outside = away - glm::clamp(away, -m_size, m_size);
    // A negative product means that the player walks towards the door. From 5 with a half width of
    // 3, outside is 2: heading -1 gives -2 and arms the door for a check on its next tick, heading
    // 1 gives 2 and changes nothing.
    if (glm::dot(outside, Turned(heading)) < 0) m_IsEnter = false, m_CheckGap = 0;
}

bool CDoorObject::ReactsToEntry() const {
    return m_triggerType == DoorTrigType::Enter || (m_triggerType == DoorTrigType::MIX && m_FillCondition);
}

void CDoorObject::OnEnter() {
    // Set even if the door doesn't react, so a visit counts as used up.
    m_IsEnter = true;
    if (ReactsToEntry()) Fire(GE_DOOR_TRIGGER, [&](EventParameter& p) { p.objParameter = engine::Value(this); });
}

void CDoorObject::OnConditon(const std::string& param) {
    // The condition works once: after m_FillCondition is set, repeats are ignored.
    if (m_triggerType == DoorTrigType::Enter || param != m_Param || m_FillCondition) return;
    m_FillCondition = true;
    // A MIX door just remembers the condition here and fires when the player next enters.
    if (m_triggerType == DoorTrigType::Condition)
        Fire(GE_DOOR_TRIGGER, [&](EventParameter& p) { p.objParameter = engine::Value(this); });
}

// Like Close, this changes the state and the effect but not the grid. The caller has to follow it
// with RefreshSceneGrid, as Switch does.
void CDoorObject::Open() {
    m_state = DoorState::Open;
    if (m_Effect) m_Effect->SetActive(false);
}

void CDoorObject::Close() {
    m_state = DoorState::Close;
    if (m_Effect) m_Effect->SetActive(true);
    if (isInRange()) m_IsEnter = true;  // a player beside the door must not open it again at once
}

void CDoorObject::OnAction() { m_state == DoorState::Open ? Close() : Open(); }

void CDoorObject::Recycle() {
    if (m_Effect) CoreEntry::gGameObjPoolMgr()->Destroy(m_Effect.Get());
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
        // Taken before Recycle, which destroys the component but not the object that carries it.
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

// Gives the first match if ids repeat, and null for an unknown id.
CDoorObject* DoorObjectMgr::GetDoor(int configID) const {
    for (const auto& door : m_Doors)
        if (door && door->ConfigID() == configID) return door.Get();
    return nullptr;
}

engine::Vec3 DoorObjectMgr::RotateAround(engine::Vec3 point, engine::Vec3 center, float angle) {
    // Turns about the vertical axis, so the point keeps its height.
    return center + engine::FromEuler({0, angle, 0}) * (point - center);
}

void DoorObjectMgr::RefreshSceneGrid(const CDoorObject& door) {
    // The order matters where doors share cells. Opening one frees the shared cells, and
    // BlockClosed then blocks them again for a neighbour that is still closed. Closing one can
    // only take cells away, so there the player's current path is what needs a new look.
    MarkCells(door, door.State() == DoorState::Open);
    door.State() == DoorState::Open ? BlockClosed(true) : FindWayAround();
}

void DoorObjectMgr::OnPlayerWalks(engine::Vec3 from, engine::Vec3 heading) {
    for (const auto& door : m_Doors)
        if (door) door->Expect(from, heading);
}

void DoorObjectMgr::LetPlayerThrough(const std::function<void()>& find) {
    // Cells are freed first, and those shared with closed doors that don't open on entry are then
    // blocked again. The search must be finished when find returns, because the last step blocks
    // all closed doors once more.
    for (const auto& door : m_Doors)
        if (door && door->OpensOnEntry()) MarkCells(*door, true);
    BlockClosed(false);
    find();
    BlockClosed(true);
}

void DoorObjectMgr::BlockClosed(bool all) {
    for (const auto& door : m_Doors)
        if (door && door->State() == DoorState::Close && (all || !door->OpensOnEntry())) MarkCells(*door, false);
}

void DoorObjectMgr::FindWayAround() {
    // Concerns only a player who follows an automatic path. If WalkOn returns false, the player is
    // stopped instead of walking on into the closed door.
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (player && player->AutoPathFind() && !player->m_move->WalkOn(player->GetPosition(), PlaceChange::Other))
        player->StopMove(true);
}

// Blocks or frees each cell that the door touches.
void DoorObjectMgr::MarkCells(const CDoorObject& door, bool canWalk) {
    VRN_Grid* grid = VRN_SceneDataMgr::Instance()->SceneGrid();
    if (!grid) return;
    const engine::Vec3 position = door.node()->position(), size = door.Size();
    const engine::Vec3 turned = engine::FromEuler({0, door.Anlge(), 0}) * engine::kRight;
    const engine::Vec2 center(position.x, position.z), right(turned.x, turned.z), ahead(-turned.z, turned.x);
    // Half the size of the upright box around the turned door. Half sizes of 3 by 1 turned by 90
    // degrees give a reach of 1 by 3. It limits the loop to cells that could touch.
    const engine::Vec2 reach = glm::abs(right) * size.x + glm::abs(ahead) * size.z;
    const VRN_Node& first = grid->GetNodeByPosition(center - reach);
    const VRN_Node& last = grid->GetNodeByPosition(center + reach);
    // A square cell reaches equally far along both door axes, so one value serves both tests. With
    // a node size of 1 it is 0.5 for an unturned door and about 0.71 at 45 degrees.
    const float cell =
        grid->nodeSize() * 0.5f * (std::abs(right.x) + std::abs(right.y));  // half its width, turned
    for (int x = first.x; x <= last.x; ++x)
        for (int z = first.y; z <= last.y; ++z) {
            VRN_Node& node = grid->At(x, z);
            const engine::Vec2 away = grid->Center(node) - center;
            // Both tests must pass: the cell has to overlap the door along its width and along its
            // depth. Touching edges count as overlap.
            if (std::abs(glm::dot(away, right)) <= size.x + cell &&
                std::abs(glm::dot(away, ahead)) <= size.z + cell)
                node.canWalk = canWalk;
        }
}

// ---- events

void DoorObjectMgr::Switch(CDoorObject* door) {
    if (!door) return;
    door->OnAction();
    RefreshSceneGrid(*door);
}

void DoorObjectMgr::OnDoorTrigger(EventArg event) {
    auto* door = DoorOf(event->objParameter);
    // Switching comes before the removal: OnDoorDestroy doesn't touch the grid, so the cells of a
    // closed door have to be freed here.
    Switch(door);
    if (door && door->DoorType() == DoorActionType::Destroy) Fire(GE_DOOR_DESTROY, door->ConfigID());
}

void DoorObjectMgr::OnDoorTriggerChange(EventArg event) { Switch(GetDoor(event->intParameter)); }

void DoorObjectMgr::OnDoorTriggerState(EventArg event) {
    CDoorObject* door = GetDoor(event->intParameter);
    const int wanted = event->intParameter1;
    // Unlike OnDoorTriggerChange, which toggles, this asks for a given state. Other numbers are
    // ignored, and so is a door already in that state.
    if (door && (wanted == 0 || wanted == 1) && door->State() != DoorState(wanted)) Switch(door);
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
    // Leaves the list before it is recycled, so that later passes over m_Doors don't meet it.
    std::erase(m_Doors, engine::Ref(door));
    door->Recycle();
}
