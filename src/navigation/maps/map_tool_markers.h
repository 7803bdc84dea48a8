#pragma once
#include <map>
#include <memory>
#include <vector>

#include "engine/objects/object.h"
#include "script/gamedb/scene_entities.h"

namespace engine {
class Text;
}

// The markers that the map-making tool puts into a scene. The game itself uses none of them.

struct MonsterInfo : engine::Shared {
    MonsterInfo() = default;
    MonsterInfo(int id, std::string name, int modelId = 0) : id(id), modelId(modelId), name(std::move(name)) {}

    int mapId = 0;
    int id = 0;
    int modelId = 0;
    int editorType = 0;
    MonsterType enumType = MonsterType::none;
    std::string name;
    int count = 0;  // number of monsters in the group
    int wave_index = 0;
    int index = 0;
    std::vector<int> pointRalations;
    int pointLastAddIndex = 0;
    int pointLastRemoveIndex = 0;
    engine::Vec3 ve3{0};  // position
    float eulerAnglesY = 0;
    float r = 0;  // the monsters are placed within this radius
    int interval_time = 0;
    int refresh_index = 0;
    bool bShowArea = false;
    engine::Ref<engine::SceneObject> itemObj;
};

// A marker for one placed object with its model, or for a group of monsters.
class MonsterItem : public engine::Component {
public:
    using MonsterExcelList = std::vector<std::shared_ptr<MonsterExcelData>>;

    void RefreshData(const std::shared_ptr<MonsterInfo>& newInfo, const MonsterExcelList& data);
    void SetV(const std::shared_ptr<MonsterInfo>& newInfo);
    void CreatModel();
    void ChangeModelShow() { CreatModel(); }
    void EnemyLoad();    // makes a copy of the model for each monster of the group
    void SetEnemyPos();  // puts the copies on random spots, no two on the same

    std::shared_ptr<MonsterInfo> info;
    engine::Ref<engine::SceneObject> area;           // shows the radius
    engine::Ref<engine::SceneObject> parentTranObj;  // holds the copies
    engine::Ref<engine::SceneObject> pointObj;       // the sign of a way point
    engine::Ref<engine::Text> pointText;
    engine::Ref<engine::SceneObject> modelTemplate;  // holds the model
    std::vector<engine::Ref<engine::SceneObject>> childModels;
    MonsterExcelList cfgData;
    std::vector<engine::Vec3> allPos;

    static void Describe(engine::Class<MonsterItem>& c);
};

// Outlines of areas, by number.
class MonsterMapArea : public engine::Component {
public:
    // Stores the point midway between the two, one unit higher.
    void SetArea(int index, engine::Vec3 pointOne, engine::Vec3 pointTwo);
    void SetArea(int index, engine::Vec3 pot);  // adds a corner
    void CleadLastPoint(int index);
    void ClearList(int index) { points2[index].clear(); }

    std::map<int, engine::Vec3> points;
    std::map<int, std::vector<engine::Vec3>> points2;

    static void Describe(engine::Class<MonsterMapArea>& c);
};

// The links of a way point.
class VRN_PointMapArea : public engine::Component {
public:
    void SetArea(int index, engine::Vec3 pot) { points[index] = pot; }
    void ClearAll() { points.clear(); }

    std::map<int, engine::Vec3> points;

    static void Describe(engine::Class<VRN_PointMapArea>& c);
};
