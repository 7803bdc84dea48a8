#include <algorithm>

#include "assets/resource_loader.h"
#include "core/core_entry.h"
#include "core/game_time_mgr.h"
#include "core/log_mgr.h"
#include "engine/interface/widgets.h"
#include "engine/objects/frame.h"
#include "platform/sdk_mgr.h"
#include "ui/animation/ui_animation.h"
#include "ui/panels/panel_mgr.h"

namespace {
constexpr const char* kRoot = "UI/Templates/root/uUIRoot";
constexpr const char* kRoot3d = "UI/Templates/root/UIRoot3D";
constexpr const char* kMain = "UIMain";
constexpr const char* kTopBar = "CommonTopBar";

void TellMissing(const std::string& name) { engine::LogInfo("has not pannel:" + name); }
// While panels are being hidden, requests of their scripts to open others are ignored.
struct Closing {
    bool& opensNone;
    const bool before = std::exchange(opensNone, true);
    ~Closing() { opensNone = before; }
};
bool Contains(const std::vector<std::string>& names, const std::string& name) {
    return std::ranges::find(names, name) != names.end();
}
}  // namespace

// ---- roots of the interface

void PanelManager::Init() {
    if (!UIRoot3d) UIRoot3d = engine::Find("UIRoot3D");
    if (!UIRoot3d) {
        UIRoot3d = ResLoader::Make(kRoot3d, {.position = engine::Vec3(0, 1000, 0)});
        if (!UIRoot3d) return;
        UIRoot3d->name = "UIRoot3D";
        engine::Persist(UIRoot3d.Get());
    }
    UIRoot3d->GetOrAdd<engine::SmallScene>();
    if (!uUIRootObj) {
        uUIRootObj = ResLoader::Make(kRoot, {.active = true});
        if (!uUIRootObj) return;
        engine::Persist(uUIRootObj.Get());
    }
    FindUiCamera();
}

void PanelManager::FindUiCamera() {
    if (!uiCamera && uUIRootObj) uiCamera = uUIRootObj->GetBelow<engine::Camera>();
}

void PanelManager::SetUIVisible(bool visible) {
    if (uiCamera) uiCamera->SetEnabled(visible);
}

engine::Vec2 PanelManager::GetUIScreenSize(const engine::Canvas& canvas) { return canvas.size(); }

// ---- the table of panels

void PanelManager::RegPanel(const ConfigPtr& config, const std::string& name) {
    mTemplateMap.try_emplace(name, config);
}

PanelManager::ConfigPtr PanelManager::GetPanelConfig(const std::string& name) const {
    const auto found = mTemplateMap.find(name);
    return found == mTemplateMap.end() ? nullptr : found->second;
}

bool PanelManager::IsPreload(const std::string& name) const {
    const ConfigPtr config = GetPanelConfig(name);
    return config && config->preload;
}

// ---- loaded panels

void PanelManager::LoadPanel(const ConfigPtr& config, const std::string& name) {
    if (!config || isLoadedPanel(name)) return;
    const auto source = CoreEntry::gResLoader()->LoadResource(config->templatePath);
    if (!source) return engine::LogError("没有找到 界面路径:" + config->templatePath);
    const auto refuse = [&](const char* why) {
        engine::LogError(engine::Format("The panel {0} can't be loaded: {1}", name, why));
    };
    if (!source->Root()->Get<PanelBase>() || !source->Root()->Get<engine::Canvas>())
        return refuse("the root of its template has no canvas or no panel component");
    if (!uUIRootObj) return refuse("the root of the interface doesn't exist yet");
    if (source->Root()->ActiveSelf()) LogMgr::ErrorLog("保存该UI预设体时，名字左侧不能勾选保存！ name:{0}", name);

    // The copy is created inactive, because it may wake only after its configuration is set.
    engine::SceneObject* object =
        engine::Instantiate(source->Root(), {.parent = uUIRootObj->node(), .active = false});
    object->name = name;
    PanelBase* panel = object->Get<PanelBase>();
    panel->mCfg = config;
    panel->SetPanelName(name);
    panel->SetCanvas(object->Get<engine::Canvas>());
    panel->Canvas()->SetCamera(uiCamera.Get());
    panel->DefaultSortOrder = GetLayerSortOrder(config->enumLayerType);
    panel->SetLayer(config->enumLayerType + 1);
    panel->SetSortOrder(panel->DefaultSortOrder + config->subTypeLayer);
    panel->SetOnScreen(false);
    panelDic.insert_or_assign(name, panel);
}

void PanelManager::preLoad(const std::string& name) { LoadPanel(GetPanelConfig(name), name); }

PanelBase* PanelManager::GetPanel(const std::string& name) {
    if (PanelBase* loaded = GetLoadedPanel(name)) return loaded;
    preLoad(name);
    if (PanelBase* loaded = GetLoadedPanel(name)) loaded->object()->SetActive(true);
    return GetLoadedPanel(name);
}

PanelBase* PanelManager::GetLoadedPanel(const std::string& name) const {
    const auto found = panelDic.find(name);
    return found == panelDic.end() ? nullptr : found->second.Get();
}

bool PanelManager::IsShow(const std::string& name) const {
    const PanelBase* panel = GetLoadedPanel(name);
    return panel && panel->IsShown();
}

std::vector<PanelBase*> PanelManager::Loaded() const {
    std::vector<PanelBase*> loaded;
    for (const auto& [name, panel] : panelDic)
        if (panel) loaded.push_back(panel.Get());
    return loaded;
}

void PanelManager::DestroyPanel(const std::string& name) {
    if (PanelBase* panel = GetLoadedPanel(name)) Discard(*panel);
}

// Hides the panel first: GE_UI_CLOSE must be fired before the next panel opens.
void PanelManager::Discard(PanelBase& panel) {
    panel.Hide();
    std::erase(mShowDlgList, engine::Ref<PanelBase>(&panel));
    for (auto at = panelDic.begin(); at != panelDic.end();) at = at->second == &panel ? panelDic.erase(at) : ++at;
    engine::Destroy(panel.object());
}

void PanelManager::Release() {
    const Closing panels{opensNoPanel_}, dialogs{opensNoDialog_};
    HideLoaded();
    const auto stays = [](const PanelBase& panel) { return panel.mCfg && panel.mCfg->preload; };
    for (const auto& [name, panel] : engine::OrderedMap(panelDic)) {
        if (!panel) continue;
        if (stays(*panel))
            panel->object()->SetActive(false);
        else
            Discard(*panel);
    }
    std::erase_if(m_PanelNameStack, [&](const std::string& name) { return !IsPreload(name); });
    m_showTimesMap.clear();
    mCurPanelName.clear();
}

// ---- full panels

void PanelManager::ShowPanel(const std::string& name, bool, const Finish& finish) {
    if (name == "LoginPanel") SDKMgr::Instance()->bLoginStatus = true;
    if (opensNoPanel_) return;
    FindUiCamera();
    ++m_showTimesMap[name];
    CoreEntry::gTimeMgr()->SetTimeScale(1);
    if (!HasPanel(name)) return TellMissing(name);
    if (name == kMain) ClearPanelNameStack();
    if (name != mCurPanelName && !mCurPanelName.empty()) {
        SwitchTo(name);
    } else {
        SetCurPanelName(name);
        ShowLoaded(name);
    }
    if (finish) finish();
}

void PanelManager::SwitchTo(const std::string& name) {
    LogMgr::DebugLog("------------------" + name + "  start  --------------");
    if (PanelBase* current = GetLoadedPanel(mCurPanelName)) {
        const Closing closing{opensNoPanel_};
        current->Hide();
    }
    SetCurPanelName(name);
    ShowLoaded(name);
    LogMgr::DebugLog("------------------" + name + "  end  --------------");
    // The panel couldn't be loaded: return to the previous one instead of showing an empty screen.
    if (!isLoadedPanel(name) && mCurPanelName == name) ReturnPrePanel();
}

void PanelManager::ShowLoaded(const std::string& name) {
    if (PanelBase* panel = GetPanel(name)) panel->Show();
}

void PanelManager::SetCurPanelName(const std::string& name) {
    if (name == mCurPanelName) return;
    mCurPanelName = name;
    if (name.empty()) return;
    m_PanelNameStack.push_back(name);
    const Closing closing{opensNoPanel_};
    OnChangePanel();
}

void PanelManager::ClearPanelNameStack() {
    const Closing closing{opensNoPanel_};
    mCurPanelName.clear();
    for (const std::string& name : std::exchange(m_PanelNameStack, {}))
        if (PanelBase* panel = GetLoadedPanel(name)) panel->Hide();
}

bool PanelManager::ReturnPrePanel(bool) {
    if (opensNoPanel_) return true;
    const auto pop = [&] {
        if (m_PanelNameStack.empty()) return std::string();
        std::string name = std::move(m_PanelNameStack.back());
        m_PanelNameStack.pop_back();
        return name;
    };
    const auto hideIfShown = [&](const std::string& name) {
        if (IsShow(name)) GetLoadedPanel(name)->Hide();
    };
    const std::string from = pop();
    if (IsShow(from)) mCurPanelName.clear();
    hideIfShown(from);
    if (!mCurPanelName.empty() && mCurPanelName != from) return true;  // its script opened another panel
    if (m_PanelNameStack.empty()) {
        ShowPanel(kMain);
        return true;
    }
    std::string to = pop();
    if (to == "ModelCompound" || to == "NPCCommonTkPanel") {  // useless without the panel that opened it: skip it
        hideIfShown(to);
        to = pop();
    }
    if (to.empty()) {
        LogMgr::ErrorLog("PrePanelName is invalid!");
        ShowPanel(kMain);
        return true;
    }
    mCurPanelName.clear();  // also when it already is `to`: the dialogs must close
    SetCurPanelName(to);
    ShowLoaded(to);
    return true;
}

void PanelManager::HidePanel(const std::string& name) {
    if (!HasPanel(name)) return;
    if (PanelBase* panel = GetPanel(name)) panel->Hide();
    CheckMaxCache();
}

void PanelManager::HideAllPanel(bool) {
    const Closing panels{opensNoPanel_}, dialogs{opensNoDialog_};
    m_PanelNameStack.clear();
    mCurPanelName.clear();
    HideLoaded();
    CheckMaxCache();
}

void PanelManager::HideLoaded() {
    for (const auto& [name, panel] : engine::OrderedMap(panelDic))
        if (panel) panel->Hide();
}

// ---- dialogs

PanelBase* PanelManager::ShowDialog(const std::string& name, bool, int) {
    if (opensNoDialog_) return nullptr;
    const ConfigPtr config = GetPanelConfig(name);
    if (!config) {
        TellMissing(name);
        return nullptr;
    }
    ++m_showTimesMap[name];
    PanelBase* dialog = GetPanel(name);
    if (!dialog) return nullptr;
    mShowDlgList.push_back(dialog);
    if (!dialog->IsShown() && config->AnimationType == UIPanelConfig::kPopup) {
        dialog->object()->SetActive(true);  // the animation sets its first pose only on an active object
        engine::Guard("the popup animation of " + name, [&] {
            UIAnimationMgr::Instance()->PlayAnimation(
                *dialog->object(), {dialog, &PanelBase::AnimationDialogCallBack}, UIAnimationMgr::kPopup, 0, 0);
        });
    }
    dialog->Show();
    return dialog;
}

void PanelManager::HideDialog(const std::string& name, bool) {
    PanelBase* dialog = HasPanel(name) ? GetLoadedPanel(name) : nullptr;
    if (!dialog) return TellMissing(name);
    const auto listed = std::ranges::find(mShowDlgList, engine::Ref<PanelBase>(dialog));
    if (listed != mShowDlgList.end()) mShowDlgList.erase(listed);
    dialog->Hide();
    CheckMaxCache();
}

void PanelManager::HideAllDialog() {
    OnChangePanel();
    CheckMaxCache();
}

void PanelManager::DestroyDialog(const std::string& name) {
    HideDialog(name);
    DestroyPanel(name);
}

void PanelManager::OnChangePanel() {
    for (const auto& dialog : std::exchange(mShowDlgList, {}))
        if (dialog) dialog->Hide();
}

bool PanelManager::HasDialog() const {
    return std::ranges::any_of(mShowDlgList, [](const auto& dialog) {
        return dialog && dialog->object()->Active() && dialog->object()->name != kTopBar;
    });
}

bool PanelManager::HasDialogShow(const std::string& exclude) const {
    return std::ranges::any_of(mShowDlgList, [&](const auto& dialog) {
        return dialog && dialog->IsShown() && (exclude.empty() || dialog->object()->name != exclude);
    });
}

PanelBase* PanelManager::GetDialog(const std::string& name) const {
    PanelBase* last = nullptr;
    for (const auto& dialog : mShowDlgList)
        if (dialog && dialog->object()->name == name) last = dialog.Get();
    return last;
}

// ---- unloading panels

void PanelManager::CheckMaxCache() {
    int hidden = 0;
    PanelBase* oldest = nullptr;
    for (PanelBase* panel : Loaded()) {
        if (panel->IsShown() || panel->IsNeeded() || !panel->mCfg || panel->mCfg->cache || panel->mCfg->preload)
            continue;
        ++hidden;
        const double time = panel->LastShowTime();
        if (time > 0 && (!oldest || time < oldest->LastShowTime())) oldest = panel;
    }
    if (hidden > MaxCacheNumber && oldest) Discard(*oldest);
}

void PanelManager::CheckDestroyMemery() {
    constexpr double kSecondsPerShow = 20;
    for (PanelBase* panel : Loaded()) {
        const std::string& name = panel->PanelName();
        if (name == kMain || panel->IsNeeded() || (panel->mCfg && panel->mCfg->preload) ||
            Contains(m_PanelNameStack, name))
            continue;
        const auto shows = m_showTimesMap.find(name);
        const double earned = shows == m_showTimesMap.end() ? 0 : shows->second * kSecondsPerShow;
        const double idle = engine::Clock::Now() - panel->LastShowTime();
        const bool wasShown = panel->LastShowTime() > 0;  // false: just loaded, and about to be shown
        if (wasShown && !panel->IsShown() && idle > earned + panel->InMemoryTime) return Discard(*panel);
    }
}
