#pragma once
#include <functional>
#include <vector>

#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "engine/objects/object.h"
#include "engine/objects/single.h"
#include "lua/lua_handle.h"

enum class DoorState : int { Close = 0, Open = 1 };
// How a door is triggered: when the player enters, when a condition is met, or (`MIX`) when the player enters
// after the condition was met.
enum class DoorTrigType : int { Enter = 1, Condition = 2, MIX = 3 };
enum class DoorActionType : int { Destroy = 0, Repeate = 1 };

// A door: opens or closes a part of the map for walking.
class CDoorObject : public engine::Component {
public:
    void Init(int configID);
    void OnTick() override;
    bool isInRange() const;
    // True when the player can open it by walking against it.
    bool OpensOnEntry() const { return m_state == DoorState::Close && ReactsToEntry(); }
    // Called while the player walks. A door that has closed beside the player opens again when the player walks
    // against it, without having left its area.
    void Expect(engine::Vec3 from, engine::Vec3 heading);
    void OnEnter();
    void OnConditon(const std::string& param);
    void Open();
    void Close();
    void OnAction();  // opens a closed door, closes an open one
    void Recycle();

    int ConfigID() const { return m_configID; }
    DoorState State() const { return m_state; }
    DoorActionType DoorType() const { return m_doorType; }
    float Anlge() const { return m_Angle; }
    engine::Vec3 Size() const { return m_size; }

    static void Describe(engine::Class<CDoorObject>& c);

private:
    bool ReactsToEntry() const;
    engine::Vec3 Turned(engine::Vec3 way) const { return engine::FromEuler({0, -m_Angle, 0}) * way; }

    LuaTable m_doorConfg;
    int m_configID = 0;
    DoorState m_state = DoorState::Close;
    DoorTrigType m_triggerType{};
    DoorActionType m_doorType{};
    float m_Angle = 0;
    engine::Vec3 m_size{0};  // half the size of its box
    engine::Ref<engine::SceneObject> m_Effect;
    std::string m_Param;
    bool m_FillCondition = false;
    bool m_IsEnter = false;  // the player is inside
    float m_CheckGap = 0;
};

// The doors of the current map.
class DoorObjectMgr : public engine::Single<DoorObjectMgr> {
public:
    void Init();
    void LoadDoors();  // called when the map's walk grid is loaded
    CDoorObject* GetDoor(int configID) const;
    void RefreshSceneGrid(const CDoorObject& door);
    void OnPlayerWalks(engine::Vec3 from, engine::Vec3 heading);  // called in each frame of a walk
    // Frees the cells of closed doors that the player can open by walking against them, while `find` runs.
    void LetPlayerThrough(const std::function<void()>& find);
    static engine::Vec3 RotateAround(engine::Vec3 point, engine::Vec3 center, float angle);

    static void Describe(engine::Class<DoorObjectMgr>& c);

private:
    void Switch(CDoorObject* door);  // opens or closes it; null is allowed
    void OnDoorTrigger(EventArg event);
    void OnDoorTriggerChange(EventArg event);
    void OnDoorTriggerState(EventArg event);
    void OnDoorCondition(EventArg event);
    void OnDoorDestroy(EventArg event);
    static void MarkCells(const CDoorObject& door, bool canWalk);
    // Blocks the cells of closed doors, also those that they share with open ones. Without `all`, it leaves out
    // doors that the player can open.
    void BlockClosed(bool all);
    static void FindWayAround();  // the player's path may lead through a door that has closed

    std::vector<engine::Ref<CDoorObject>> m_Doors;
    Listeners events_;
};
