/*
 * Describes the classes of panels, dialogs and their parts to the engine's registry, partly for
 * use by scripts. Each `Describe` states a class's name, its base if it has one, and the members
 * to expose. `RegisterPanels` at the end adds every class described here.
 */
#include "core/ui_sorting_order.h"
#include "core/ui_util.h"
#include "engine/interface/widgets.h"
#include "engine/objects/class.h"
#include "ui/panels/dev_tools.h"
#include "ui/panels/event_element.h"
#include "ui/panels/guide_element.h"
#include "ui/panels/panel_mgr.h"
#include "ui/panels/scene_start.h"
#include "ui/panels/screen_adapters.h"
#include "ui/panels/template_parts.h"
#include "ui/panels/tip_auto_close.h"
#include "ui/panels/tips_dialog.h"
#include "ui/panels/ui_adapter_info.h"
#include "view/camera/camera_follow.h"

using engine::Class;

// ---- panels and their manager

void UIPanelConfig::Describe(Class<UIPanelConfig>& c) {
    // The only class here that registers a constructor.
    c.Name("UIPanelConfig").Constructor<>();
    // The fields are named like the columns of the scripts' table.
    MEMBERS(c, Field, id, panelName, type, fullview, ignoreguide, cache, preload, templatePath, logicPath,
            subTypeLayer, enumLayerType, AnimationType);
}

void PanelBase::Describe(Class<PanelBase>& c) {
    c.Name("PanelBase").Base<LuaBehaviour>();
    MEMBERS(c, Field, mCfg, DefaultSortOrder, InMemoryTime);
    // Written out because each property pairs a getter with a setter of another name, while
    // `MEMBERS` takes a single name for each member.
    c.Property("PanelName", &PanelBase::PanelName, &PanelBase::SetPanelName)
        .Property("Canvas", &PanelBase::Canvas, &PanelBase::SetCanvas)
        .Property("Layer", &PanelBase::Layer, &PanelBase::SetLayer)
        .Property("SortOrder", &PanelBase::SortOrder, &PanelBase::SetSortOrder)
        .Property("LastShowTime", &PanelBase::LastShowTime, &PanelBase::SetLastShowTime);
    MEMBERS(c, Property, IsShown);
    MEMBERS(c, Method, Show, Hide, Close, OnShow, OnHide, OnReturnPrePanel, OnMsg, LoadLogic,
            AnimationDialogCallBack, ConnectStart, ConnectTimeOut, ConnectSuccess, GetGuideWidget, AddSubObject);
    // The registered name differs from that of the C++ method, so `MEMBERS` can't be used. Scripts
    // know only the name in quotes.
    c.Method("FindSubObject", &PanelBase::SubObject);
}

void PanelManager::Describe(Class<PanelManager>& c) {
    c.Name("PanelManager").Base<engine::Component>();
    MEMBERS(c, StaticField, MaxCacheNumber);
    MEMBERS(c, Static, GetLayerSortOrder, GetUIScreenSize);
    MEMBERS(c, Field, uiCamera, UIRoot3d);
    MEMBERS(c, Property, MaxSortOrder, PreloadList, CurPanelName);
    // `MEMBERS` uses the C++ names as they are, so renaming a method here also changes the name
    // that scripts must call.
    MEMBERS(c, Method, Init, Release, RegPanel, GetPanelConfig, HasPanel, IsPreload, LoadPanel, preLoad, GetPanel,
            GetLoadedPanel, isLoadedPanel, IsShow, DestroyPanel, HidePanel, SetCurPanelName, getCurPanelObj,
            ClearPanelNameStack, OnChangePanel, HideAllDialog, DestroyDialog, HasDialog, HasDialogShow, GetDialog,
            CheckMaxCache, CheckDestroyMemery, SetUIVisible);
    // The braces hold the defaults of the last parameters. A pointer to a method doesn't carry the
    // defaults of its declaration, so they have to be given here, and a change in the header
    // doesn't reach scripts by itself. `HideDialog` without its last argument, for example, passes
    // true.
    c.Method("ShowPanel", &PanelManager::ShowPanel, {false, engine::Value()})
        .Method("HideAllPanel", &PanelManager::HideAllPanel, {false})
        .Method("ReturnPrePanel", &PanelManager::ReturnPrePanel, {false})
        .Method("ShowDialog", &PanelManager::ShowDialog, {false, 0})
        .Method("HideDialog", &PanelManager::HideDialog, {true});
}

void MainPanelMgr::Describe(Class<MainPanelMgr>& c) {
    // With `PanelManager` as the base, only the additional members are listed.
    c.Name("MainPanelMgr").Base<PanelManager>();
    // A static function in C++, but registered as a property.
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Static, gotoPanel);
    MEMBERS(c, Field, JumpParam, m_CF, m_Rotate, m_RotateSpeed, m_FarNearSpeed, m_FocusMoveSpeed);
    MEMBERS(c, StaticField, RotateSpeedDelta, FarNearSpeedDelta, FocusMoveSpeedDelta);
    MEMBERS(c, Method, InitBase, Open, Close, IsOpen, GetTopUI, IsHaveFullView, SetOtherUIRootState,
            UpdateCameraControl, UpdateCameraRotate, UpdateCameraFarNear, UpdateCameraFocus, UpdateMainPlayerPos);
    // Listed apart from the other methods because its last parameter has a default, an empty
    // `engine::Value`.
    c.Method("OpenAsyn", &MainPanelMgr::OpenAsyn, {engine::Value()});
}

// ---- dialogs and tools with native logic

void TipAutoClose::Describe(Class<TipAutoClose>& c) {
    c.Name("TipAutoClose").Base<PanelBase>();
    MEMBERS(c, Template, Note);
    MEMBERS(c, Field, m_Duration, m_Count, m_LastSecond);
    // The cast selects the static function with exactly these three parameters. `PanelBase`
    // registers a method that is also called "Show", so the name means something else for this
    // class than for other panels.
    c.Static("Show", static_cast<void (*)(int, const std::string&, GetTimerNoteDelegate)>(&TipAutoClose::Show));
    MEMBERS(c, Method, Init);
}

void VRN_TipsDialog::Describe(Class<VRN_TipsDialog>& c) {
    c.Name("VRN_TipsDialog").TemplatesOnly().Base<PanelBase>();
    // The odd spellings, such as `mMidleText`, are part of the registered names and have to stay
    // the same as the fields.
    MEMBERS(c, Template, mContextText, mOKText, mOKButton, mCancelText, mCancelButton, mMidleText, mMidleButton);
}

void VRN_UIGM::Describe(Class<VRN_UIGM>& c) {
    c.Name("VRN_UIGM").TemplatesOnly().Base<PanelBase>();
    MEMBERS(c, Template, Btn_ServerOpenTime, Btn_ServerCurrTime, Btn_FPS, Btn_Close, ShowText, inputField,
            Bnt_Send);
}

// Has no members to describe; the name and the base are enough to register the component.
void VRN_UIFPS::Describe(Class<VRN_UIFPS>& c) { c.Name("VRN_UIFPS").TemplatesOnly().Base<engine::Component>(); }

// ---- parts of panels and scenes

void GuideElement::Describe(Class<GuideElement>& c) {
    c.Name("GuideElement").Base<engine::Component>();
    MEMBERS(c, Template, Name);
    // `Panel` is a property, while `Name` is a field that templates hold.
    MEMBERS(c, Property, Panel);
    MEMBERS(c, Method, OnButtonClick, GetPosition);
}

void VRN_UIEventElement::Describe(Class<VRN_UIEventElement>& c) {
    // Derives from `Graphic`, unlike the other parts in this section, which are plain components.
    c.Name("VRN_UIEventElement").TemplatesOnly().Base<engine::Graphic>();
}

void UIAdapterInfo::Describe(Class<UIAdapterInfo>& c) {
    // Plain data without a base: it isn't a component and can't be put on an object.
    c.Name("UIAdapterInfo");
    MEMBERS(c, Field, IsHasNotch, Left, Top, Right, Bottom);
}

void RectTransformAdapter::Describe(Class<RectTransformAdapter>& c) {
    c.Name("RectTransformAdapter").TemplatesOnly().Base<engine::Component>();
    // Given by hand, because the registered name lacks the underscore of the field.
    c.Template("inset", &RectTransformAdapter::inset_);  // a copy of an adapted element has its place
}

void VRN_ScreenMatchSize::Describe(Class<VRN_ScreenMatchSize>& c) {
    c.Name("VRN_ScreenMatchSize").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, mCans, mTargetObj);
}

void VRN_MainUIScene::Describe(Class<VRN_MainUIScene>& c) {
    c.Name("VRN_MainUIScene").TemplatesOnly().Base<engine::Component>();
}

void VRN_UILoading::Describe(Class<VRN_UILoading>& c) {
    c.Name("VRN_UILoading").TemplatesOnly().Base<engine::Component>();
}

void VRN_UISortingOrder::Describe(Class<VRN_UISortingOrder>& c) {
    c.Name("VRN_UISortingOrder").Base<engine::Component>();
    MEMBERS(c, Template, m_Order, m_IsUI);
    // Both overloads share one registered name and differ in their parameters. The casts are
    // needed because `&VRN_UISortingOrder::SetOrder` alone doesn't tell which one is meant.
    c.Method("SetOrder", static_cast<void (VRN_UISortingOrder::*)(int, bool)>(&VRN_UISortingOrder::SetOrder))
        .Method("SetOrder", static_cast<void (VRN_UISortingOrder::*)()>(&VRN_UISortingOrder::SetOrder));
}

// This is the component, not the function `CommonTools::TemplateLoader`, although both have a
// path, an order and `orderSame`.
void TemplateLoader::Describe(Class<TemplateLoader>& c) {
    c.Name("TemplateLoader").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, m_Path, order, orderSame, LoadedObject);
}

void ObjectInstance::Describe(Class<ObjectInstance>& c) {
    c.Name("ObjectInstance").Base<engine::Component>();
    MEMBERS(c, Template, m_Path, m_Object, m_Position, m_Scale, m_ClearChild, m_Instance);
    // `Instance` is registered as a property in addition to the field `m_Instance`, so the two
    // names must not be confused.
    MEMBERS(c, Property, Instance);
}

// ---- UiUtil

void UiUtil::Describe(Class<UiUtil>& c) {
    // Has neither a base nor a constructor, since everything listed here is static.
    c.Name("UiUtil");
    MEMBERS(c, StaticField, CSTimeOffset);
    MEMBERS(c, StaticProperty, startTime);
    MEMBERS(c, Static, GetNowTimeStamp, ConvertDateTimeToUnix, ConvertTimeToTimeStamp, ConvertSecondToDateTime,
            GetZeroDotTimeStamp, GetNowZeroDotTimeStamp, ConvertTimeToDayIdx, GetSeverWeek, GetTimeString,
            GetCurTimeString, GetDateTimeString, GetDateTimeStrigYMD, GetDateTimeStringSimple);
    // Scripts may pass signed or unsigned bytes.
    c.Static("GetNetString", [](const std::vector<int>& bytes) {
        return GetNetString(engine::Bytes(bytes.begin(), bytes.end()));
    });
    MEMBERS(c, Static, GetStringLength, GetCharLength, GetStringWidth, SplitNumber, NumberToString, AlignNumber,
            NoBreakingSpace, GetQualitycolor, ToColor, ToHexString, IntToColor);
    MEMBERS(c, Static, SetTextColor, SetImageColor, SetImageGrey, SetRawImageGrey, SetParentGrey,
            GetTextCurPrefWidht, GetTextCurPrefHeight, GetTextHeight, ClearAllChild, ClearAllChildImmediate,
            SetAnchoredPosition, SetLocalscale, SetRotate, GetHeight, GetHPBarRoot, GetFlyRoot, GetCameraRotate);
    // The last parameter may be omitted and is then an empty `engine::Value`.
    c.Static("CreatItem", &CreatItem, {engine::Value()});
}

// A new class needs its `Describe` and a line here. Base classes from this list stand before the
// classes that derive from them: `PanelBase` before the dialogs, and `PanelManager` before
// `MainPanelMgr`.
void RegisterPanels(engine::Registry& registry) {
    registry.Add<UIPanelConfig>();
    registry.Add<PanelBase>();
    registry.Add<PanelManager>();
    registry.Add<MainPanelMgr>();
    registry.Add<TipAutoClose>();
    registry.Add<VRN_TipsDialog>();
    registry.Add<VRN_UIGM>();
    registry.Add<VRN_UIFPS>();
    registry.Add<GuideElement>();
    registry.Add<VRN_UIEventElement>();
    registry.Add<UIAdapterInfo>();
    registry.Add<RectTransformAdapter>();
    registry.Add<VRN_ScreenMatchSize>();
    registry.Add<VRN_MainUIScene>();
    registry.Add<VRN_UILoading>();
    registry.Add<VRN_UISortingOrder>();
    registry.Add<TemplateLoader>();
    registry.Add<ObjectInstance>();
    registry.Add<UiUtil>();
}
