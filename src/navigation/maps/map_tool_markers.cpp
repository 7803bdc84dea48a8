/*
 * Sets up the markers of the map tool from the records behind them. RefreshData takes a record,
 * moves the marker to its place and then either shows a way point's number or builds the model.
 * For a group, EnemyLoad brings the copies to the wanted number and SetEnemyPos spreads them out,
 * so EnemyLoad has to run first. MonsterMapArea only stores points for its areas.
 */
#include "navigation/maps/map_tool_markers.h"

#include <algorithm>

#include "core/common_tools.h"
#include "core/log_mgr.h"
#include "engine/interface/widgets.h"
#include "engine/services/assets.h"
#include "script/config/config_data_mgr.h"

using engine::Vec3;

void MonsterItem::RefreshData(const std::shared_ptr<MonsterInfo>& newInfo, const MonsterExcelList& data) {
    cfgData = data;
    // Comes before the rest because the lines below read `info`, which is set here.
    SetV(newInfo);
    node()->SetPosition(info->ve3);
    node()->SetEulerAngles({0, info->eulerAnglesY, 0});
    const bool isPoint = info->enumType == MonsterType::point;
    if (pointObj) pointObj->SetActive(isPoint);
    if (!isPoint) return CreatModel();
    if (pointText) pointText->text = engine::ToText(info->index);
}

// Links both ways: the marker keeps the record, and the record's `itemObj` points back to the
// marker. `newInfo` must not be null. The area is scaled to the diameter, so a radius of 3 gives
// 6.
void MonsterItem::SetV(const std::shared_ptr<MonsterInfo>& newInfo) {
    info = newInfo;
    info->itemObj = object();
    if (!area) return;
    area->node()->SetLocalScale({2 * info->r, 0, 2 * info->r});
    area->SetActive(info->bShowArea);
}

void MonsterItem::CreatModel() {
    if (!modelTemplate) return;
    // Removes the model of an earlier call, so that a new one replaces it. If a later step fails,
    // the marker stays without a model.
    for (const auto& child : modelTemplate->node()->Children()) engine::DestroyNow(child->Owner());
    std::string path = "Effect/scence/cs_zc_02/cs_zc_03chuansongmen";
    // A birth marker keeps the fixed effect above. The other kinds take their path from the model
    // table.
    if (info->enumType != MonsterType::birth) {
        const LuaTable model = ConfigDataMgr::Instance()->Common().GetModelConfig(info->modelId);
        if (!model)
            return LogMgr::LogError("MonsterItem.CreatModel model config id:{0} can't find", info->modelId);
        path = model.GetOr<std::string>("skl");
    }
    if (path.empty()) return;
    const auto source = engine::Assets::Builtin<engine::Template>(path);
    if (!source) return LogMgr::LogError("MonsterItem.CreatModel modelSkl:{0} can't load", path);
    engine::Node* model = engine::Instantiate(source->Root(), {.parent = modelTemplate->node()})->node();
    model->SetLocalPosition(Vec3(0));
    model->SetLocalRotation(engine::Quat(1, 0, 0, 0));
}

// Grows or shrinks the list to `count`; a negative count is treated as 0. With five copies and a
// count of 3, the children 3 and 4 are hidden and leave the list.
void MonsterItem::EnemyLoad() {
    if (!modelTemplate || !parentTranObj) return;
    const auto wanted = std::size_t(std::max(info->count, 0));
    while (childModels.size() < wanted) {
        engine::SceneObject* copy = engine::Instantiate(modelTemplate.Get(), {.parent = parentTranObj->node()});
        copy->node()->SetLocalPosition(Vec3(0));
        copy->name = engine::ToText(childModels.size());
        childModels.push_back(copy);
    }
    for (std::size_t i = wanted; i < childModels.size(); ++i)
        if (engine::Node* child = parentTranObj->node()->ChildAt(i)) child->Owner()->SetActive(false);
    childModels.resize(wanted);
}

void MonsterItem::SetEnemyPos() {
    // Draws a whole number around `middle`: for 10.4 and a radius of 2, the limits 8.4 and 12.4
    // become 8 and 12.
    const auto draw = [&](float middle) {
        const int low = engine::RoundHalfEven(middle - info->r), high = engine::RoundHalfEven(middle + info->r);
        return float(engine::Random::Int(low, high));
    };
    // Spots from an earlier call are kept and only the missing ones are drawn. The limit of 100
    // tries ends the loop when a small radius has fewer different spots than there are copies; the
    // copies left over aren't moved.
    for (int tries = 0; tries < 100 && allPos.size() < childModels.size(); ++tries) {
        const Vec3 spot(draw(info->ve3.x), info->ve3.y, draw(info->ve3.z));
        if (std::find(allPos.begin(), allPos.end(), spot) == allPos.end()) allPos.push_back(spot);
    }
    for (std::size_t i = 0; i < std::min(childModels.size(), allPos.size()); ++i)
        if (childModels[i]) childModels[i]->node()->SetPosition(allPos[i]);
}

void MonsterMapArea::SetArea(int index, Vec3 pointOne, Vec3 pointTwo) {
    points[index] = (pointOne + pointTwo) * 0.5f + Vec3(0, 1, 0);
}

// A corner that is already stored is ignored, so repeating the first one doesn't close the
// outline.
void MonsterMapArea::SetArea(int index, Vec3 pot) {
    std::vector<Vec3>& corners = points2[index];
    if (std::find(corners.begin(), corners.end(), pot) == corners.end()) corners.push_back(pot);
}

void MonsterMapArea::CleadLastPoint(int index) {
    if (std::vector<Vec3>& corners = points2[index]; !corners.empty()) corners.pop_back();
}
