/*
 * Describes the classes of the flying texts to the engine: which members a template fills in, and
 * which fields, properties and methods are offered by name. `RegisterHudTexts` adds the classes to
 * a registry. The `MEMBERS` lists use the C++ names, so renaming a listed member also changes the
 * name it is known by.
 */
#include "engine/interface/canvas_group.h"
#include "engine/objects/class.h"
#include "hud/texts/fixed_fly_manager.h"
#include "hud/texts/fly_attr_manager.h"
#include "hud/texts/fly_text_manager.h"
#include "ui/widgets/number_scroll.h"

using engine::Class;

namespace {
// Shared by the two curve classes. `T` needs the members `x`, `y`, `scale` and `alpha`; templates
// know them by the names given here, which must match the stored data.
template <class T>
void DescribeCurves(Class<T>& c) {
    c.Template("PosXCurve", &T::x)
        .Template("PosYCurve", &T::y)
        .Template("ScaleCurve", &T::scale)
        .Template("AlphaCurve", &T::alpha);
    MEMBERS(c, Method, GetAnimationTime);
}
}  // namespace

void FlyTextCurve::Describe(Class<FlyTextCurve>& c) {
    c.Name("FlyTextCurve").Base<engine::Component>();
    DescribeCurves(c);
    MEMBERS(c, Method, GetAnimationPosX, GetAnimationPosY, GetAnimationScale, GetAnimationAlpha);
}

// Has the same four curves as `FlyTextCurve`, but offers only `GetAnimationTime` as a method.
void TipCurve::Describe(Class<TipCurve>& c) {
    c.Name("TipCurve").Base<engine::Component>();
    DescribeCurves(c);
    MEMBERS(c, Template, PosUnit);
}

void VRN_FlyText::Describe(Class<VRN_FlyText>& c) {
    c.Name("VRN_FlyText").Base<engine::Component>().TemplatesOnly();
    MEMBERS(c, Template, AniCurve, ShowText, ShowImage, IsReduceRandom);
}

void VRN_FixedFlyItem::Describe(Class<VRN_FixedFlyItem>& c) {
    c.Name("VRN_FixedFlyItem").Base<engine::Component>().TemplatesOnly();
    MEMBERS(c, Template, ShowText, AniCurve, EffectGo);
}

// The curves and `PosUnit` come from the base `TipCurve`, so only the additions are listed.
void VRN_FlyAttrCurve::Describe(Class<VRN_FlyAttrCurve>& c) {
    c.Name("VRN_FlyAttrCurve").Base<TipCurve>();
    MEMBERS(c, Template, AlphaShow, SelfRT);
}

void ItemFlyAttr::Describe(Class<ItemFlyAttr>& c) {
    c.Name("ItemFlyAttr").Base<engine::Component>();
    MEMBERS(c, Template, NameText, ValueText, AniCurve, Scroll, ChangeText, Effect);
    MEMBERS(c, Field, ShowType, mType, EffectGo);
    MEMBERS(c, StaticField, ZhanliEffectPath);
    MEMBERS(c, Method, Init);
}

void FlyAttrManager::Describe(Class<FlyAttrManager>& c) {
    c.Name("FlyAttrManager").Base<engine::Component>();
    MEMBERS(c, StaticField, ShowAttr, Templates, ShowAttrGap);
    c.Static("GetShowAttr", [](const std::vector<double>& attrs) {
        BaseAttr::Values values{};
        // The list may have any length: missing values stay 0, and those beyond the size of
        // `Values` are ignored.
        std::copy_n(attrs.begin(), std::min(attrs.size(), values.size()), values.begin());
        return GetShowAttr(values);
    });
    MEMBERS(c, Property, FlyAttrRoot);
    MEMBERS(c, Method, ShowAttrChange, ShowTextChange, GetFlyAttr, RemoveFlyAttr);
}

void RegisterHudTexts(engine::Registry& registry) {
    registry.Add<FlyTextCurve>();
    registry.Add<TipCurve>();
    registry.Add<VRN_FlyText>();
    registry.Add<VRN_FixedFlyItem>();
    registry.Add<VRN_FlyAttrCurve>();
    registry.Add<ItemFlyAttr>();
    registry.Add<FlyAttrManager>();
}
