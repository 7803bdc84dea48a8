#include "engine/interface/widgets.h"
#include "engine/objects/class.h"
#include "navigation/maps/map_tool_markers.h"
#include "navigation/maps/spawn_markers.h"
#include "navigation/paths/jump_mark.h"

using engine::Class;

// Classes that scenes and templates refer to by name.

void RectangleZone::Describe(Class<RectangleZone>& c) {
    c.Name("RectangleZone").Base<engine::Component>();
    MEMBERS(c, Template, minPoint, maxPoint, rectangleColor);
}

void SpawnWave::Describe(Class<SpawnWave>& c) {
    c.Name("SpawnWave").Base<engine::Component>();
    MEMBERS(c, Template, sequence, triggerType, turbulenceTime, loopType, loopMonsterID, loopMonsterIntervalTime,
            loopTimeRange, arg1, arg2, arg3, arg4, arg5, arg6, selectInEditor);
}

void SpawnZone::Describe(Class<SpawnZone>& c) {
    c.Name("SpawnZone").Base<engine::Component>();
    MEMBERS(c, Template, zoneID, doorID, minimumPos, maximumPos, selectInEditor);
}

void VRN_SceneDetailObject::Describe(Class<VRN_SceneDetailObject>& c) {
    c.Name("VRN_SceneDetailObject").Base<engine::Component>();
    MEMBERS(c, Template, cullDistance);
}

void MonsterItem::Describe(Class<MonsterItem>& c) {
    c.Name("MonsterItem").Base<engine::Component>();
    MEMBERS(c, Template, area, parentTranObj, pointObj, pointText, modelTemplate);
}

void MonsterMapArea::Describe(Class<MonsterMapArea>& c) { c.Name("MonsterMapArea").Base<engine::Component>(); }

void VRN_PointMapArea::Describe(Class<VRN_PointMapArea>& c) {
    c.Name("VRN_PointMapArea").Base<engine::Component>();
}

void JumpMark::Describe(Class<JumpMark>& c) {
    c.Name("JumpMark").Base<engine::Component>();
    MEMBERS(c, Template, JumpCurve, Range);
    MEMBERS(c, Method, Stop);
}

void RegisterMarkers(engine::Registry& registry) {
    registry.Add<RectangleZone>();
    registry.Add<SpawnWave>();
    registry.Add<SpawnZone>();
    registry.Add<VRN_SceneDetailObject>();
    registry.Add<MonsterItem>();
    registry.Add<MonsterMapArea>();
    registry.Add<VRN_PointMapArea>();
    registry.Add<JumpMark>();
}
