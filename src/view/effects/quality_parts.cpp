#include "view/effects/quality_parts.h"

#include "core/common_tools.h"
#include "engine/show/renderer.h"
#include "view/effects/quality_setting.h"
#include "view/effects/setting_mgr.h"

namespace {

// Calls `Set` on all active components of the class. Inactive ones call it when they are activated.
template <class T>
void SetAll() {
    engine::EachComponent([](engine::Component& c) {
        if (auto* part = dynamic_cast<T*>(&c)) part->Set();
    });
}

void Show(const std::vector<engine::Ref<engine::SceneObject>>& objects, bool shown) {
    for (const auto& object : objects) {
        if (!object) continue;
        CommonTools::SetActiveEx(object.Get(), shown);
        if (auto* trail = object->Get<engine::TrailRenderer>()) trail->SetEnabled(shown);
    }
}

}  // namespace

void VRN_EffectQuality::OnChange() { SetAll<VRN_EffectQuality>(); }

void VRN_EffectQuality::Set() {
    const int quality = SettingMgr::Instance()->PicSetting();
    Show(LowObjs, quality > 1);
    Show(MidObjs, quality > 2);
}

void VRN_MaterialQuality::OnChange() { SetAll<VRN_MaterialQuality>(); }

// Not before the other components have woken: those that animate a material give the renderer a copy of it.
void VRN_MaterialQuality::OnActivate() {
    if (!theRnd) ReadOriginals();
    Set();
}

void VRN_MaterialQuality::ReadOriginals() {
    theRnd = Get<engine::Renderer>();
    if (theRnd) originList = theRnd->materials;
}

void VRN_MaterialQuality::Set() {
    if (theRnd && !mats.empty()) theRnd->materials = VRN_QualitySetting::IsLowQuality() ? mats : originList;
}
