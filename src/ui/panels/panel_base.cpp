#include "ui/panels/panel_base.h"

#include <limits>

#include "core/common_tools.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/panel_widget.h"
#include "engine/interface/rect_node.h"
#include "engine/objects/frame.h"
#include "engine/services/log.h"
#include "ui/animation/ui_animation.h"
#include "ui/panels/guide_element.h"
#include "ui/panels/panel_mgr.h"

static void TellWidgets(const engine::SceneObject& panel) {
    for (const auto& widget : panel.AllBelow<PanelWidget>())
        if (widget) engine::Guard("a widget of " + panel.name, [&] { widget->FollowPanel(); });
}

// ---- the panel's script

void PanelBase::OnWake() {
    LuaBehaviour::OnWake();
    if (std::exchange(scriptRead_, true) || !scriptEnv) return;  // `GetEnvTable` may have called `OnWake` before
    luaOnShow = scriptEnv.Get<LuaFunction>("OnShow");
    luaOnHide = scriptEnv.Get<LuaFunction>("OnHide");
    luaOnLoadLogic = scriptEnv.Get<LuaFunction>("OnLoadLogic");
    AniCallFun = scriptEnv.Get<LuaFunction>("AniCallFun");
    if (mCfg) LoadLogic(mCfg->logicPath);
}

void PanelBase::OnRemove() {
    if (!engine::Quitting()) Hide();  // when the game quits, the event bus may be gone already
    luaOnShow = luaOnHide = luaOnLoadLogic = AniCallFun = {};
    LuaBehaviour::OnRemove();
}

void PanelBase::LoadLogic(const std::string& path) {
    if (luaOnLoadLogic) luaOnLoadLogic.Call(path);
}

void PanelBase::AnimationDialogCallBack() {
    if (isShown && AniCallFun) AniCallFun.Call();  // the dialog may have been closed during its animation
}

void PanelBase::ShowInfo(int id) {
    engine::Guard("ShowInfo of " + mPanelName, [&] {
        if (const auto show = GetEnvTable().GetOr<LuaFunction>("ShowInfo")) show.Call(id);
    });
}

void PanelBase::OnReturnPrePanel(bool) { engine::LogInfo("Error! 没有实现OnReturnPrePanel"); }

// ---- showing and hiding

void PanelBase::Show() {
    const auto config = mCfg;
    if (!config) return;
    // Of panels with the same sorting order, the last child lies on top: the dialog that was opened last.
    if (config->type == UIPanelConfig::kDialog) node()->SetSiblingIndex(std::numeric_limits<int>::max());
    if (isShown) return;
    if (config->AnimationType == UIPanelConfig::kSlideIn) SlideIn();
    m_lastShowTime = engine::Clock::Now();
    isShown = true;
    const int show = ++shows_;
    SetOnScreen(true);
    object()->SetActive(true);
    TellWidgets(*object());
    engine::Guard("OnShow of " + mPanelName, [this] {
        if (luaOnShow) luaOnShow.Call();
    });
    // The script's OnShow may have closed the panel, and even shown it again. In that case the later `Show` has
    // already run the steps below.
    const auto isStillShown = [&] { return isShown && show == shows_; };
    if (isStillShown()) engine::Guard("OnShow of " + mPanelName, [this] { OnShow(); });
    if (isStillShown() && !config->ignoreguide) Fire(GE_UI_OPEN, mPanelName);
}

void PanelBase::Hide() {
    const auto config = mCfg;
    if (!isShown || !config) return;
    m_lastShowTime = engine::Clock::Now();
    isShown = false;
    const int show = shows_;
    const auto guarded = [this](auto&& step) {
        try {
            step();
        } catch (const std::exception& error) {
            engine::LogInfo(engine::Format("OnHide of {0}: {1}", mPanelName, error.what()));
        }
    };
    SetOnScreen(false);
    engine::LetGo(*object());
    TellWidgets(*object());
    for (const auto& view : object()->AllBelow<engine::ScrollView>()) view->StopMovement();
    // The class's own OnHide runs even when the script fails, because it ends what the class has started.
    guarded([this] {
        if (luaOnHide) luaOnHide.Call();
    });
    if (show != shows_) return;  // the script's OnHide has shown the panel again
    guarded([this] { OnHide(); });
    if (!config->ignoreguide) Fire(GE_UI_CLOSE, mPanelName);
}

void PanelBase::SetOnScreen(bool onScreen) {
    const int layer = engine::LayerOf(onScreen ? "UI" : "outui");
    node()->EachBelow([&](engine::Node& node) {
        node.Owner()->layer = layer;
        if (auto* raycaster = node.Get<engine::Raycaster>()) raycaster->SetEnabled(onScreen);
    });
}

void PanelBase::SlideIn() {
    engine::Node* group = node()->DeepFindChild("ToggleGroup");
    engine::RectNode* rect = group ? group->AsRect() : nullptr;
    if (!rect) return;
    if (!GroupPos) GroupPos = rect->anchoredPosition();
    UIAnimationMgr::Instance()->PlayAni(*group->Owner(), {}, UIAnimationMgr::kSlideIn, GroupPos->x, GroupPos->y);
}

void PanelBase::Close() {
    if (mCfg) MainPanelMgr::Instance()->Close(mCfg->panelName);
}

// ---- widgets that follow their panel

void PanelWidget::FollowPanel() { SetShown(ActiveAndEnabled() && IsPanelShown()); }

// A panel without a configuration isn't shown and hidden by the panel manager.
bool PanelWidget::IsPanelShown() const {
    const auto* panel = object()->GetAbove<PanelBase>();
    return !panel || !panel->mCfg || panel->IsShown();
}

void PanelWidget::SetShown(bool shown) {
    if (std::exchange(isShown_, shown) != shown) shown ? OnShown() : OnHidden();
}

// ---- place among the other panels

void PanelBase::SetLayer(int layer) {
    m_Layer = layer;
    if (m_Canvas) m_Canvas->SetPlaneDistance(float(layer) * 200);
}

void PanelBase::SetSortOrder(int order) {
    m_SortOrder = order;
    if (!m_Canvas) return;
    m_Canvas->overrideSorting = true;
    m_Canvas->sortingOrder = order;
}

// ---- parts of the panel

GuideElement* PanelBase::GetGuideWidget(const std::string& name) const {
    for (const auto& element : object()->AllBelow<GuideElement>())
        if (element->Name == name) return element.Get();
    return nullptr;
}

void PanelBase::AddSubObject(const std::string& name) {
    if (engine::Node* child = node()->Child(name)) subObjects.try_emplace(name, child->Owner());
}

engine::SceneObject* PanelBase::SubObject(const std::string& name) const {
    const auto found = subObjects.find(name);
    return found == subObjects.end() ? nullptr : found->second.Get();
}
