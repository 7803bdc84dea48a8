#include "engine/objects/class.h"
#include "ui/animation/sprite_animation.h"
#include "ui/panels/guide_element.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/mesh_effects.h"
#include "ui/widgets/toggle_text.h"
#include "ui/widgets/ui_event_listener.h"

using engine::Class;
using engine::Color;
using engine::Color32;

// ---- what players press

void UIEventListener::Describe(Class<UIEventListener>& c) {
    c.Name("UIEventListener").Base<engine::Component>();
    c.Static("Get", static_cast<UIEventListener* (*)(engine::SceneObject&)>(&UIEventListener::Get));
    MEMBERS(c, Field, onDrag, onDrop, onMove, onPointerClick, onPointerClickSelf, onPointerDown, onPointerEnter,
            onPointerExit, onPointerUp, onScroll, onSelect, onSubmit, onUpdateSelected, onDragOut, onDragBegin);
}

void OnButtonPressed::Describe(Class<OnButtonPressed>& c) {
    c.Name("OnButtonPressed").Base<engine::Component>();
    MEMBERS(c, Template, delay, mgw);
    MEMBERS(c, Field, isDown, lastIsDownTime, action);
}

void ButtonRule::Describe(Class<ButtonRule>& c) {
    c.Name("ButtonRule").Base<engine::Component>();
    MEMBERS(c, Template, m_RuleId);
}

void VRN_UIClickSound::Describe(Class<VRN_UIClickSound>& c) {
    c.Name("VRN_UIClickSound").Base<engine::Component>();
    MEMBERS(c, Template, soundID);
}

void UILocalize::Describe(Class<UILocalize>& c) {
    c.Name("UILocalize").Base<engine::Component>();
    MEMBERS(c, Template, ID);
}

void ToggleText::Describe(Class<ToggleText>& c) {
    c.Name("ToggleText").Base<engine::Component>();
    MEMBERS(c, Template, MarkObj, SelectOutLin, SelectColor, SelectFontSize, SelectTopColor, SelectBottomColor,
            DefaultOutLin, DefaultColor, DefaultFontSize, DefaultTopColor, DefaultBottomColor, Index, mCheckEffect,
            soundID);
    MEMBERS(c, Field, mText, mTextOutLine, mGradient, mToggle, mEffectAni, action, bClickSound);
    MEMBERS(c, Method, SetText, OnToggleClick);
}

// ---- what changes an element's triangles

namespace {
Color Wide(const Color32& c) { return {c.r / 255.0f, c.g / 255.0f, c.b / 255.0f, c.a / 255.0f}; }
}  // namespace

void UIGradient::Describe(Class<UIGradient>& c) {
    c.Name("UIGradient").Base<engine::Component>();
    c.Property(
         "topColor", +[](const UIGradient& self) { return Wide(self.topColor); }, &UIGradient::SetTopColor,
         engine::kAll)
        .Property(
            "bottomColor", +[](const UIGradient& self) { return Wide(self.bottomColor); },
            &UIGradient::SetBottomColor, engine::kAll);
    MEMBERS(c, Method, SetTopColor, SetBottomColor);
}

void VRN_UISlant::Describe(Class<VRN_UISlant>& c) {
    c.Name("VRN_UISlant").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, Ratio);
}

void MapPath::Describe(Class<MapPath>& c) {
    c.Name("MapPath").Base<engine::Component>();
    MEMBERS(c, Template, PointSize, MiddleRatio, MaxGap, PointList);
    MEMBERS(c, Method, ClearPath, SetPath);
    c.Method("SetPathForLua", &MapPath::SetPath);
}

void VRN_UIPolygonElement::Describe(Class<VRN_UIPolygonElement>& c) {
    c.Name("VRN_UIPolygonElement").TemplatesOnly().Base<engine::Image>();
    MEMBERS(c, Template, polygon);
}

void RegisterWidgets(engine::Registry& registry) {
    registry.Add<UIEventListener>();
    registry.Add<OnButtonPressed>();
    registry.Add<ButtonRule>();
    registry.Add<VRN_UIClickSound>();
    registry.Add<UILocalize>();
    registry.Add<ToggleText>();
    registry.Add<UIGradient>();
    registry.Add<VRN_UISlant>();
    registry.Add<MapPath>();
    registry.Add<VRN_UIPolygonElement>();
}
