#include "actor/animation_mgr.h"
#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "engine/services/text.h"
#include "engine/show/clip_player.h"
#include "engine/show/renderer.h"
#include "script/config/config_data_mgr.h"
#include "ui/views/model_view.h"
#include "view/effects/quality_parts.h"
#include "world/actor_loader.h"

using engine::Node;
using engine::SceneObject;
using engine::Vec3;

namespace {

void PlaceBelow(Node* child, Node* parent, float scale = 1) {
    engine::Attach(child, parent);
    child->SetLocalScale(Vec3(scale));
}

// Sets the layer of the nodes that cast shadows. The row's "castShadow" names them, separated by "#".
void SetShadowLayer(SceneObject* object, const LuaTable& modelRow, const char* layer) {
    if (!modelRow) return;
    const auto names = engine::Split(modelRow.GetOr<std::string>("castShadow"), '#');
    CommonTools::SetLayer(object, engine::LayerOf(layer), {names.begin(), names.end()});
}

LuaTable ModelRow(int id) { return ConfigDataMgr::Instance()->Common().GetModelConfig(id); }

void LoadWeaponModel(SceneObject* go, int fashionWeapon, int shenbing, int weapon, int job, bool isUI) {
    if (!go) return;
    ActorLoader& loader = *CoreEntry::gSceneLoader();
    const int id = loader.GetWeaponModelID(fashionWeapon, shenbing, weapon, job);
    if (!go->node()->DeepFindChild("DM_R_Hand")) return;
    SceneObject* model = loader.LoadModelObject(id, false, isUI, !isUI);
    if (!model) return;
    SetShadowLayer(model, ModelRow(id), "player");
    HangWeapon(*go, model, job == kTwoHanded);
}

SceneObject* LoadWingModel(SceneObject* go, int wing) {
    const int id = go ? ConfigDataMgr::Instance()->BagItem().GetWingModelID(wing) : 0;
    SceneObject* model = id ? HangWing(*go, id, false) : nullptr;
    if (model) SetShadowLayer(model, ModelRow(id), "player");
    return model;
}

}  // namespace

SceneObject* CommonTools::LoadModel(int id, Node* parent, float scale, int fashionWeapon, int shenbing, int weapon,
                                    int job, int wing, int) {
    const LuaTable row = ModelRow(id);
    if (!row) return nullptr;
    const std::string path = AddPvpPostfix(row.GetOr<std::string>("skl"));
    SceneObject* model = path.empty() ? nullptr : ResLoader::Make(path);
    if (!model) return nullptr;
    SetShadowLayer(model, row, "player");
    PlaceBelow(model->node(), parent, scale);
    LoadWeapon_PVP(model, fashionWeapon, shenbing, weapon, job);
    LoadWing_PVP(model, wing, 1);
    auto* clips = model->Get<engine::ClipPlayer>();
    if (clips && FindModelClip(*clips, row, "stand")) clips->Play("stand");
    return model;
}

void CommonTools::LoadWeapon_PVP(SceneObject* go, int fashionWeapon, int shenbing, int weapon, int job) {
    LoadWeaponModel(go, fashionWeapon, shenbing, weapon, job, false);
}
void CommonTools::LoadWeapon(SceneObject* go, int fashionWeapon, int shenbing, int weapon, int job) {
    LoadWeaponModel(go, fashionWeapon, shenbing, weapon, job, true);
}
void CommonTools::LoadWing_PVP(SceneObject* go, int wing, float nScale) {
    if (SceneObject* model = LoadWingModel(go, wing)) model->node()->SetLocalScale(Vec3(nScale));
}
void CommonTools::LoadWing(SceneObject* go, int wing) { LoadWingModel(go, wing); }

void CommonTools::SetMainLayer(SceneObject* go, int modelID) {
    SetShadowLayer(go, ConfigDataMgr::Instance()->Role().GetModelConfig(modelID), "mainplayer");
}

void CommonTools::SetStatuMaterial(SceneObject* go, int) {
    auto found = CoreEntry::gResLoader()->Load<engine::Material>("Material/cs_diaoxa_yin");
    if (!go || !found) return;
    const auto stone = found->Copy();
    auto paint = [&](const auto& renderers) {
        for (const auto& renderer : renderers) {
            if (renderer->materials.empty()) renderer->materials.emplace_back();
            renderer->materials.front() = stone;
            // Otherwise the next change of the graphics quality would replace the stone.
            if (auto* quality = renderer->template Get<VRN_MaterialQuality>()) quality->mats.clear();
        }
    };
    paint(go->AllBelow<engine::SkinnedRenderer>());
    paint(go->AllBelow<engine::MeshRenderer>());
}
