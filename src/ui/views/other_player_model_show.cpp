#include "ui/views/other_player_model_show.h"

#include "core/log_mgr.h"
#include "handlers/other_player_data.h"
#include "world/actor_loader.h"

using engine::SceneObject;

void OtherPlayerModelShow::ShowOtherPlayerModel() {
    OtherPlayerModelShow* view = SharedView<OtherPlayerModelShow>();
    if (!view) return;
    view->Show();
    view->ShowModel();
}

void OtherPlayerModelShow::ShowModel() {
    ReplacePart(mPlayerObject, nullptr);
    const OtherPlayerData& other = *OtherPlayerData::Instance();
    const int clothes = other.GetDressModelID();
    if (!clothes) return;
    SceneObject* figure = ActorLoader::LoadModelObject(clothes, false, false, false);
    if (!figure) return LogMgr::LogWarning("加载衣服id:{0}失败", clothes);
    mPlayerObject = figure;
    engine::Attach(figure->node(), ModelParent.Get());

    if (const int id = other.GetWeaponModelID()) {
        if (SceneObject* weapon = ActorLoader::LoadModelObject(id, false, false, false))
            HangWeapon(*figure, weapon, other.Prof() == kTwoHanded);
        else
            LogMgr::LogWarning("加载武器id:{0}失败", id);
    }
    if (const int id = other.GetWingModelID(); id && !HangWing(*figure, id, false))
        LogMgr::LogWarning("加载翅膀id:{0}失败", id);
    if (auto* clips = figure->Get<engine::ClipPlayer>()) clips->Play("stand");
}
