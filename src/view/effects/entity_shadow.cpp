#include "view/effects/entity_shadow.h"

#include "actor/kinds/player_object.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "engine/show/camera.h"
#include "engine/show/renderer.h"
#include "view/camera/camera_follow.h"
#include "view/effects/setting_mgr.h"

namespace {

engine::SceneObject* Borrow(const char* path) {
    engine::SceneObject* shadow = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    if (!shadow) LogMgr::LogError("找不到 template: {0}", path);
    return shadow;
}

}  // namespace

int EntityShadow::KindNow() { return std::max(SettingMgr::Instance()->PicSetting(), 1) - 1; }

void EntityShadow::Init(CEntity* entity, int) {
    m_entity = entity;
    shadowType = KindNow();
}

void EntityShadow::LetCast(bool casts) {
    for (const auto& renderer : object()->AllBelow<engine::Renderer>(engine::SceneObject::Which::All))
        renderer->castsShadow = casts;
}

void EntityShadow::ShowShadow() {
    LetCast(isShown_ = true);
    if (shadowType == Projected && dynamic_cast<CPlayerObject*>(m_entity.Get()))
        ShowProShadow();
    else if (shadowType == Blob || shadowType == Projected)
        ShowNorShadow();
}

void EntityShadow::HideShadow() {
    LetCast(isShown_ = false);
    HideNorShadow();
    HideProShadow();
}

void EntityShadow::ShowNorShadow() {
    if (blob) return;
    blob = Borrow("Effect/common/fx_shadow");
    if (!blob) return;
    engine::Attach(blob->node(), node());
    blob->node()->SetLocalScale({3, 3, 3});
    blob->node()->SetLocalEulerAngles({90, 0, 0});
}

void EntityShadow::ShowProShadow() {
    if (shadowPro) return;
    shadowPro = Borrow("Effect/common/fx_shadow_pro");
    if (!shadowPro) return;
    shadowPro->node()->SetLocalPosition({0, 0, 0});
    shadowPro->node()->SetLocalRotation({1, 0, 0, 0});
    shadowPro->node()->SetLocalScale({1, 1, 1});
    if (auto* lock = shadowPro->Get<CameraLock>()) lock->m_TargetObj = m_entity->object();
    SetSize(size_);
}

void EntityShadow::SetSize(float size) {
    size_ = size;
    if (auto* camera = shadowPro ? shadowPro->GetBelow<engine::Camera>() : nullptr)
        camera->orthographicSize = size;
}

void EntityShadow::GiveBack(engine::Ref<engine::SceneObject>& shadow) {
    if (shadow) CoreEntry::gGameObjPoolMgr()->Destroy(shadow.Get());
    shadow = nullptr;
}

void EntityShadow::ChangeShow(int) {
    const int old = std::exchange(shadowType, KindNow());
    if (shadowType != old) HideShadow();
    ShowShadow();
}

void EntityShadow::SetActive(bool isActive) {
    LetCast(isActive && isShown_);  // the end of a cutscene must not give corpses a shadow
    if (engine::SceneObject* shadow = blob ? blob.Get() : shadowPro.Get())
        CommonTools::SetActiveEx(shadow, isActive);
}
