/*
 * Describes the classes of the screen and touch controls to the engine's registry, with their
 * names, bases and members. `RegisterControls` is the entry point: it describes `ScreenInstance`
 * through a function of its own and adds the other classes by type. Class names are given as
 * strings, so they don't follow when a C++ class is renamed.
 */
#include "engine/objects/class.h"
#include "ui/panels/guide_element.h"
#include "view/controls/camera_control.h"
#include "view/controls/game_pad_mgr.h"
#include "view/controls/game_pad_panel.h"
#include "view/controls/skill_bar.h"
#include "view/controls/touch_mgr.h"

using engine::Class;

void CameraControl::Describe(Class<CameraControl>& c) {
    c.Name("CameraControl").Base<engine::Component>();
    MEMBERS(c, StaticField, RotateRatio, HeightRatio, ScaleRatio, CancelClickDistance);
}

static void DescribeScreen(engine::Registry& registry) {
    auto c = registry.Begin<ScreenInstance>("ScreenInstance");
    MEMBERS(c, StaticProperty, Instance);
    // The members are named by their C++ identifiers, so the unusual spellings must match the
    // class exactly.
    MEMBERS(c, Property, ScreenRate, DefaultRate, DefaultWidth, DefaultHeight, RealWidth, RealHeight, ScreenWidth,
            ScreenHeight, RealDivSreenWidth, SreenDivRealWidth, RealDivSreenHeight, ScreenDivRealHeight);
}

void VRN_GamePadMgr::Describe(Class<VRN_GamePadMgr>& c) {
    c.Name("VRN_GamePadMgr").Base<engine::Component>();
    // Written out instead of listed with `MEMBERS`, because the property pairs a getter with a
    // setter of another name.
    c.Property("IsShow", &VRN_GamePadMgr::IsShow, &VRN_GamePadMgr::SetIsShow);
    MEMBERS(c, Method, IsTouch, IsPositinInTouchArea, RestJoystick);
    // Kept apart from the line above, since static functions are called without an object.
    MEMBERS(c, Static, IsPositionOverUI, IsMoveOverUI);
}

void VRN_UIGamePad::Describe(Class<VRN_UIGamePad>& c) {
    c.Name("VRN_UIGamePad").TemplatesOnly().Base<PanelBase>();
}

void VRN_LevelUpGuildTouch::Describe(Class<VRN_LevelUpGuildTouch>& c) {
    c.Name("VRN_LevelUpGuildTouch").TemplatesOnly().Base<engine::Component>();
}

void VRN_TouchMove::Describe(Class<VRN_TouchMove>& c) {
    c.Name("VRN_TouchMove").TemplatesOnly().Base<engine::Component>();
}

void VRN_SkillButtonImpl::Describe(Class<VRN_SkillButtonImpl>& c) {
    c.Name("VRN_SkillButtonImpl").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, buttonindex, EnergyBall, guidewidget);
}

void VRN_SkillUIParentImpl::Describe(Class<VRN_SkillUIParentImpl>& c) {
    c.Name("VRN_SkillUIParentImpl").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, SillUIHiti, SillUI, SkillButton, SkillHetiButton, SkillCell_Morph, delayTime);
}

// A new control class needs a line here as well as its `Describe` function.
void RegisterControls(engine::Registry& registry) {
    DescribeScreen(registry);
    registry.Add<CameraControl>();
    registry.Add<VRN_GamePadMgr>();
    registry.Add<VRN_UIGamePad>();
    registry.Add<VRN_LevelUpGuildTouch>();
    registry.Add<VRN_TouchMove>();
    registry.Add<VRN_SkillButtonImpl>();
    registry.Add<VRN_SkillUIParentImpl>();
}
