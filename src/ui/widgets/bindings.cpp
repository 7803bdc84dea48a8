/*
 * Publishes the widget classes of this folder to the engine's class registry, so that they can be
 * reached by name. Each Describe fills the Class object it is handed with a name and the members
 * to bind, and RegisterWidgets adds the classes to a registry. Members are grouped by use:
 * settings such as delay or Ratio are bound as Template, running state such as isDown as Field.
 * Names given in quotes don't follow a rename in C++.
 */
#include "engine/objects/class.h"
#include "ui/animation/sprite_animation.h"
#include "ui/panels/guide_element.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/mesh_effects.h"
#include "ui/widgets/number_scroll.h"
#include "ui/widgets/progress.h"
#include "ui/widgets/reuse_table.h"
#include "ui/widgets/rich_label.h"
#include "ui/widgets/stars.h"
#include "ui/widgets/toggle_text.h"
#include "ui/widgets/ui_event_listener.h"

using engine::Class;
using engine::Color;
using engine::Color32;

// ---- buttons and pointer events

void UIEventListener::Describe(Class<UIEventListener>& c) {
    c.Name("UIEventListener").Base<engine::Component>();
    // The cast fixes the signature to the static function that takes a scene object, apart from
    // the Get<T>() lookup that components call on themselves.
    c.Static("Get", static_cast<UIEventListener* (*)(engine::SceneObject&)>(&UIEventListener::Get));
    MEMBERS(c, Field, onDrag, onDrop, onMove, onPointerClick, onPointerClickSelf, onPointerDown, onPointerEnter,
            onPointerExit, onPointerUp, onScroll, onSelect, onSubmit, onUpdateSelected, onDragOut, onDragBegin);
}

void OnButtonPressed::Describe(Class<OnButtonPressed>& c) {
    c.Name("OnButtonPressed").Base<engine::Component>();
    MEMBERS(c, Template, delay, mgw);
    // The set of fingers isn't bound, so a write to isDown doesn't change it: the next Up or Exit
    // that leaves the set empty clears isDown again.
    MEMBERS(c, Field, isDown, lastIsDownTime, action);
}

void ButtonRule::Describe(Class<ButtonRule>& c) {
    c.Name("ButtonRule").Base<engine::Component>();
    // Read at each click, so a change also counts after the handler was added.
    MEMBERS(c, Template, m_RuleId);
}

void VRN_UIClickSound::Describe(Class<VRN_UIClickSound>& c) {
    c.Name("VRN_UIClickSound").Base<engine::Component>();
    MEMBERS(c, Template, soundID);
}

void UILocalize::Describe(Class<UILocalize>& c) {
    c.Name("UILocalize").Base<engine::Component>();
    // Read once, in OnWake: a later change leaves the label's text as it is.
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

// ---- numbers, stars and bars

void NumberScroll::Describe(Class<NumberScroll>& c) {
    c.Name("NumberScroll").Base<engine::Component>();
    MEMBERS(c, Template, TextShow, ScrollTime, Type);
    // An overloaded name has no single address, so the casts choose. The property takes the setter
    // that counts, and the method takes the one with a flag: from 100, setting Value to 200 counts
    // up, while SetValue(200, false) shows 200 at once.
    c.Property("Value", &NumberScroll::Value,
               static_cast<void (NumberScroll::*)(std::int64_t)>(&NumberScroll::SetValue))
        .Method("SetValue", static_cast<void (NumberScroll::*)(std::int64_t, bool)>(&NumberScroll::SetValue));
}

void NumberScrollPower::Describe(Class<NumberScrollPower>& c) {
    // Value and SetValue are described with the base class and aren't repeated here.
    c.Name("NumberScrollPower").Base<NumberScroll>();
    MEMBERS(c, Static, GetPowerText);
}

void UIStar::Describe(Class<UIStar>& c) {
    c.Name("UIStar").Base<engine::Component>();
    MEMBERS(c, Template, strStarEffect, strDefaultImg, strStarImg, mStartArr, starEffect);
    // The property and the method SetCurValue share one setter, so both ways do the same work.
    c.Property("CurValue", &UIStar::CurValue, &UIStar::SetCurValue);
    MEMBERS(c, Method, SetCurValue, SetEffectCurValue);
}

void UIEquipStar::Describe(Class<UIEquipStar>& c) {
    c.Name("UIEquipStar").Base<engine::Component>();
    MEMBERS(c, Template, IconList, mStartArr);
    c.Property("CurValue", &UIEquipStar::CurValue, &UIEquipStar::SetCurValue);
    MEMBERS(c, Method, SetCurValue);
}

void CommonProgress::Describe(Class<CommonProgress>& c) {
    c.Name("CommonProgress").Base<engine::Component>();
    MEMBERS(c, Template, sliderImage);
    // The end of the run has no member here. A caller learns of it from the event
    // GE_CC_SliderTimeOver.
    MEMBERS(c, Method, SetInfo);
}

void VRN_CommonProgressSlider::Describe(Class<VRN_CommonProgressSlider>& c) {
    c.Name("VRN_CommonProgressSlider").Base<engine::Component>();
    // The speed is worked out from interal in SetValue, so a change during a move counts only from
    // the next SetValue.
    MEMBERS(c, Template, Image, interal);
    MEMBERS(c, Method, SetValue);
}

// ---- rich text

void VRN_HrefClickEvent::Describe(Class<VRN_HrefClickEvent>& c) {
    // A plain object and not a component: it has no Base, and gets an empty constructor instead.
    c.Name("VRN_HrefClickEvent").Constructor<>();
    MEMBERS(c, Method, AddListener, RemoveListener, RemoveAllListeners, Invoke);
}

void RichLable::Describe(Class<RichLable>& c) {
    c.Name("RichLable").Base<engine::Component>();
    MEMBERS(c, Template, m_UnderLineHeight, m_IgnoreImageScale);
    c.Property("text", &RichLable::text, &RichLable::SetText, engine::kAll);
    MEMBERS(c, Field, OnHrefClick);
    MEMBERS(c, Property, TextWidth, TextHeight, ImageHolder);
    MEMBERS(c, Method, Rebuild, RefreshImage);
}

// ---- lists

void ReuseTable::Describe(Class<ReuseTable>& c) {
    c.Name("ReuseTable").Base<engine::Component>();
    MEMBERS(c, Template, m_ItemTemplate, m_ScrollView, m_Direction, m_Space, m_BasicNumber, m_CellSize);
    // Setting Count is more than a store: it scrolls back to the first entry and, once the cells
    // exist, fills them again, even if the number is the same. RefreshAllItem fills the cells
    // without moving the list.
    c.Property("Count", &ReuseTable::Count, &ReuseTable::SetCount);
    MEMBERS(c, Method, AddItemUpdateListener, RemoveItemUpdateListener, RefreshAllItem, GetItem, SetNormalized);
    // With an index alone, the cell is looked up and nothing happens if the entry has none: when 8
    // cells start at entry 10, UpdateItem(20) does nothing. The second form fills the cell that it
    // is given.
    c.Method("UpdateItem", static_cast<void (ReuseTable::*)(int)>(&ReuseTable::UpdateItem))
        .Method("UpdateItem", static_cast<void (ReuseTable::*)(int, engine::RectNode*)>(&ReuseTable::UpdateItem));
}

void ScrollUtil::Describe(Class<ScrollUtil>& c) {
    c.Name("ScrollUtil").Base<engine::Component>();
    // Callers use these functions and needn't add the component. It is put on the scroll view's
    // object on demand, applies the position at once and on two ticks, and then destroys itself.
    MEMBERS(c, Static, SetNormalized, SetHorizontalNormalized, SetVerticalNormalized);
}

void VRN_EffectScrollRect::Describe(Class<VRN_EffectScrollRect>& c) {
    c.Name("VRN_EffectScrollRect").TemplatesOnly().Base<engine::Component>();
}

void TaskCheckScrollBar::Describe(Class<TaskCheckScrollBar>& c) {
    c.Name("TaskCheckScrollBar").Base<engine::Component>();
    // Only logs a warning; its argument is ignored.
    MEMBERS(c, Method, SetLightState);
}

// ---- mesh effects

namespace {
// Maps 0 to 255 onto 0 to 1, so 51 becomes 0.2. The divisor must be a float, as an integer
// division would turn each channel below 255 into 0.
Color Wide(const Color32& c) { return {c.r / 255.0f, c.g / 255.0f, c.b / 255.0f, c.a / 255.0f}; }
}  // namespace

void UIGradient::Describe(Class<UIGradient>& c) {
    c.Name("UIGradient").Base<engine::Component>();
    // The fields hold Color32 but the setters take Color, so the getters widen the value to give
    // the property one type both ways. A colour read back may differ slightly from the one
    // written, because a stored channel has only 256 steps.
    c.Property(
         "topColor", [](const UIGradient& self) { return Wide(self.topColor); }, &UIGradient::SetTopColor,
         engine::kAll)
        .Property(
            "bottomColor", [](const UIGradient& self) { return Wide(self.bottomColor); },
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
    // Both methods rebuild the element, which a bare write to PointList doesn't do.
    MEMBERS(c, Method, ClearPath, SetPath);
    // A second name for the same function; a change to SetPath reaches the callers of both.
    c.Method("SetPathForLua", &MapPath::SetPath);
}

void VRN_UIPolygonElement::Describe(Class<VRN_UIPolygonElement>& c) {
    // The base is Image, as in C++, although this class makes no triangles and only answers hit
    // tests.
    c.Name("VRN_UIPolygonElement").TemplatesOnly().Base<engine::Image>();
    MEMBERS(c, Template, polygon);
}

// Adds the classes in the order of their descriptions above, with NumberScroll ahead of
// NumberScrollPower, which is based on it.
void RegisterWidgets(engine::Registry& registry) {
    registry.Add<UIEventListener>();
    registry.Add<OnButtonPressed>();
    registry.Add<ButtonRule>();
    registry.Add<VRN_UIClickSound>();
    registry.Add<UILocalize>();
    registry.Add<ToggleText>();
    registry.Add<NumberScroll>();
    registry.Add<NumberScrollPower>();
    registry.Add<UIStar>();
    registry.Add<UIEquipStar>();
    registry.Add<CommonProgress>();
    registry.Add<VRN_CommonProgressSlider>();
    registry.Add<VRN_HrefClickEvent>();
    registry.Add<RichLable>();
    registry.Add<ReuseTable>();
    registry.Add<ScrollUtil>();
    registry.Add<VRN_EffectScrollRect>();
    registry.Add<TaskCheckScrollBar>();
    registry.Add<UIGradient>();
    registry.Add<VRN_UISlant>();
    registry.Add<MapPath>();
    registry.Add<VRN_UIPolygonElement>();
}
