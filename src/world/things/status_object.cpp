#include "world/things/status_object.h"

#include <set>

#include "actor/animation_mgr.h"
#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "engine/services/log.h"
#include "engine/services/text.h"
#include "engine/show/clip_player.h"
#include "script/config/config_data_mgr.h"

namespace {

constexpr float kTenth = 0.1f;  // the rows store tenths

}  // namespace

void StatusObject::Init(int configId) {
    m_ConfigID = configId;
    const LuaTable row = ConfigDataMgr::Instance()->Actor().GetStatusConfig(configId);
    if (engine::SceneObject* seat = ResLoader::Make(row.GetOr<std::string>("nSeatId"))) {
        engine::Attach(seat->node(), node());
        CommonTools::SetLayer(seat, engine::LayerOf("player"));
    }
    const auto tenths = [&](const char* key) { return row.GetOr<int>(key) * kTenth; };
    node()->SetLocalPosition({tenths("posX"), tenths("posY"), tenths("posZ")});
    node()->SetLocalEulerAngles({0, tenths("nAngle"), 0});
    if (row) node()->SetLocalScale(engine::Vec3{1} * tenths("nHint"));
}

void StatusObject::ShowModel(int modelId, int fashionWeapon, int shenbing, int weapon, int wing, int job) {
    m_ModelGo = nullptr;
    const LuaTable model = modelId ? ConfigDataMgr::Instance()->Common().GetModelConfig(modelId) : LuaTable();
    if (!model) return;
    m_ModelGo = ResLoader::Make(CommonTools::AddPvpPostfix(model.GetOr<std::string>("skl")));
    if (!m_ModelGo) return;
    if (figure_) engine::Destroy(figure_.Get());
    figure_ = m_ModelGo;
    const auto names = engine::Split(model.GetOr<std::string>("castShadow"), '#');
    CommonTools::SetLayer(m_ModelGo.Get(), engine::LayerOf("player"),
                          std::set<std::string>(names.begin(), names.end()));
    const LuaTable row = ConfigDataMgr::Instance()->Actor().GetStatusConfig(m_ConfigID);
    engine::Attach(m_ModelGo->node(), node());
    m_ModelGo->node()->SetLocalPosition({0, row.GetOr<int>("nHeight") * kTenth, 0});
    CommonTools::LoadWeapon_PVP(m_ModelGo.Get(), fashionWeapon, shenbing, weapon, job);
    CommonTools::LoadWing_PVP(m_ModelGo.Get(), wing, 1);
    auto* clips = m_ModelGo->Get<engine::ClipPlayer>();
    if (!clips) return;
    const std::string action = row.GetOr<std::string>("nActionId");
    if (FindModelClip(*clips, model, action))
        clips->Play(action);
    else
        engine::LogError("不找到动画配置 modelId:" + engine::ToText(modelId));
}
