#pragma once
#include <vector>

#include "engine/objects/object.h"
#include "engine/show/material.h"
#include "engine/show/renderer.h"

// Markers for waves and zones, which map makers place in a scene. A selected marker shows its zone.

// A flat rectangle between two corners.
class RectangleZone : public engine::Component {
public:
    void OnBegin() override;
    void OnRemove() override;

    void SetZonePoint(engine::Vec3 minP, engine::Vec3 maxP);
    void Show() { SetShowState(true); }
    void Hide() { SetShowState(false); }
    void SetShowState(bool bShow);
    bool IsShown() const { return bShowState; }

    engine::Vec3 minPoint{0};
    engine::Vec3 maxPoint{1};
    engine::Color rectangleColor{0, 1, 0, 1};

    static void Describe(engine::Class<RectangleZone>& c);

private:
    void UpdateMeshData();
    bool bShowState = true;
    std::shared_ptr<engine::Mesh> trigZoneMesh;
};

// Says when and how often a wave of monsters appears.
class SpawnWave : public engine::Component {
public:
    enum WTC_TYPE : int { DEFAULT = 0, LASTWAVEOVER = 1, LASTWAVEBEGAN = 2, ZONE = 3 };
    enum WTL_TYPE : int { NONE = 0, MONSTERUPDATE = 1 };

    void OnBegin() override;
    void OnTick() override;

    int sequence = 0;
    WTC_TYPE triggerType = DEFAULT;
    float turbulenceTime = 0;
    WTL_TYPE loopType = NONE;
    int loopMonsterID = 0;
    float loopMonsterIntervalTime = 0;
    float loopTimeRange = 0;
    float arg1 = 0, arg2 = 0, arg3 = 0;  // the lowest corner of a zone
    float arg4 = 0, arg5 = 0, arg6 = 0;  // the highest corner of the zone
    bool selectInEditor = false;

    static void Describe(engine::Class<SpawnWave>& c);
};

class SpawnZone : public engine::Component {
public:
    void OnBegin() override;
    void OnTick() override;

    int zoneID = 0;
    int doorID = 0;
    engine::Vec3 minimumPos{0};
    engine::Vec3 maximumPos{0};
    bool selectInEditor = false;

    static void Describe(engine::Class<SpawnZone>& c);
};

// Lists a group of small objects in a scene, to be hidden from afar. Nothing hides them yet.
class VRN_SceneDetailObject : public engine::Component {
public:
    void OnWake() override;

    float cullDistance = 40;
    std::vector<engine::Ref<engine::Node>> childrenTransform;
    std::vector<bool> childrenActive;

    static void Describe(engine::Class<VRN_SceneDetailObject>& c);
};
