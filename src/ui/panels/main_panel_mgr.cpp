#include "actor/player_data.h"
#include "assets/package_cache.h"
#include "assets/resource_loader.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "core/module_mgr.h"
#include "core/ui_util.h"
#include "engine/interface/widgets.h"
#include "engine/objects/class.h"
#include "engine/objects/frame.h"
#include "hud/drops/drop_tip_mgr.h"
#include "hud/texts/fly_attr_manager.h"
#include "lua/script_fn.h"
#include "navigation/maps/map_mgr.h"
#include "script/lua_mgr.h"
#include "ui/panels/panel_mgr.h"

namespace {
constexpr const char* kWaitDialog = "UIWaitDialog";

std::shared_ptr<UIPanelConfig> ReadRow(const LuaTable& row) {
    auto config = std::make_shared<UIPanelConfig>();
    for (const engine::Row& field : engine::Classes().Find(typeid(UIPanelConfig))->rows)
        if (const auto value = row.GetOr<engine::Value>(field.name); !value.IsNone())
            engine::SetField(config.get(), field, value);
    return config;
}
}  // namespace

MainPanelMgr* MainPanelMgr::Instance() { return CoreEntry::gMainPanelMgr().Get(); }

void MainPanelMgr::OnWake() {
    if (m_instance && m_instance != this) return engine::Destroy(object());
    m_instance = this;
}

void MainPanelMgr::OnQuit() { m_instance = nullptr; }

void MainPanelMgr::OnRemove() {
    if (m_instance != this) return;
    LogMgr::Log("[VRN_SingletonComponent] destory singleton. type={0}", "MainPanelMgr");
    m_instance = nullptr;
}

// ---- the panels of a scene

void MainPanelMgr::Init() {
    InitBase();
    // Cleared before the panel is shown, because its script may already name the panel of the next scene.
    const std::string first = std::exchange(m_firstPanel, {});
    if (first.empty()) return ShowPanel("UIMain", true);
    if (PanelBase* panel = GetLoadedPanel(first)) panel->Hide();  // so that it is shown afresh in the new scene
    if (MapMgr::Instance()->CurMapType() == MapMgr::Map_SelectRole) ShowDialog(kWaitDialog);
    ShowPanel(first, true);
}

void MainPanelMgr::InitBase() {
    PanelManager::Init();
    if (!ReadTable()) return;
    if (LuaMgr::IsLuaInit() && PlayerData::Instance()->RoleID != 0) Preload();
}

// Reads the scripts' table once per run; rows that are added later are ignored.
bool MainPanelMgr::ReadTable() {
    if (HasPanels()) return true;
    const auto table = ScriptGlobals().GetOr<LuaTable>("t_MainPanelUI");
    if (!table) {
        LogMgr::ErrorLog("请检查 MainPanelUIConfig ");
        return false;
    }
    std::map<std::int64_t, LuaTable> rows;
    table.Each([&](const engine::Value& key, const engine::Value& row) {
        engine::Guard("t_MainPanelUI", [&] { rows[key.As<std::int64_t>()] = row.As<LuaTable>(); });
    });
    for (const auto& [key, row] : rows)
        engine::Guard(engine::Format("t_MainPanelUI, row {0}", key), [&, &row = row] {
            const ConfigPtr config = ReadRow(row);
            if (UiUtil::GetStringLength(config->panelName) > 2) RegPanel(config, config->panelName);
            if (config->preload) mPreloadList.push_back(config);
        });
    return true;
}

// Loads the panels and activates each for a moment: its script starts, but nothing is shown.
void MainPanelMgr::Preload() {
    for (const ConfigPtr& config : mPreloadList) {
        if (isLoadedPanel(config->panelName)) continue;
        LoadPanel(config, config->panelName);
        if (PanelBase* panel = GetLoadedPanel(config->panelName)) {
            panel->object()->SetActive(true);
            panel->object()->SetActive(false);
        }
    }
}

std::vector<std::string> PanelsToPreload() {
    std::vector<std::string> templates;
    for (const auto& panel : MainPanelMgr::Instance()->PreloadList()) templates.push_back(panel->templatePath);
    return templates;
}

// ---- opening and closing by type

PanelBase* MainPanelMgr::Open(const std::string& name) {
    const ConfigPtr config = GetPanelConfig(name);
    if (!config || config->type == UIPanelConfig::kDialog) return ShowDialog(name, true);  // logs unknown names
    if (config->type != UIPanelConfig::kFull) return nullptr;
    ShowPanel(name, true);
    return GetPanel(name);
}

void MainPanelMgr::Close(const std::string& name) {
    const ConfigPtr config = GetPanelConfig(name);
    if (!config) return;
    if (config->type == UIPanelConfig::kFull) HidePanel(name);
    if (config->type == UIPanelConfig::kDialog) HideDialog(name, true);
}

void MainPanelMgr::OpenAsyn(const std::string& name, const Opened& callback) {
    const ConfigPtr config = GetPanelConfig(name);
    if (!config) return void(ShowDialog(name, true));  // logs it
    Open(kWaitDialog);
    // This only loads the template into the cache; opening the panel takes it from there. A download may take so
    // long that the player is back at the login screen, where a panel of the game mustn't open.
    const bool inGame = MapMgr::Instance()->IsInMap();
    CoreEntry::gResLoader()->LoadSceneObjectAsync(
        config->templatePath, [self = engine::Ref<MainPanelMgr>(this), name, callback, inGame](bool, auto) {
            if (!self) return;
            if (!inGame || MapMgr::Instance()->IsInMap())
                self->OnArrived(name, callback);
            else if (callback.Alive())
                callback(nullptr);
        });
}

void MainPanelMgr::OnArrived(const std::string& name, const Opened& callback) {
    const auto tell = [&callback](PanelBase* panel) {
        if (callback.Alive()) callback(panel);
    };
    const int type = GetPanelConfig(name)->type;
    // Guarded, so that the waiting dialog closes even when opening the panel fails.
    engine::Guard("opening " + name, [&] {
        if (type == UIPanelConfig::kFull) ShowPanel(name, false, [&] { tell(GetLoadedPanel(name)); });
        if (type == UIPanelConfig::kDialog) tell(ShowDialog(name, true));
    });
    Close(kWaitDialog);
    if (type != UIPanelConfig::kFull && type != UIPanelConfig::kDialog) tell(nullptr);
}

// ---- queries about shown panels

namespace {
// Of panels with the same sorting order, the dialog that was shown last lies on top: see `PanelBase::Show`.
bool LiesOver(const PanelBase& a, const PanelBase& b) {
    if (const int by = a.Canvas()->sortingOrder - b.Canvas()->sortingOrder; by != 0) return by > 0;
    return a.mCfg->type == UIPanelConfig::kDialog && a.node()->SiblingIndex() > b.node()->SiblingIndex();
}
}  // namespace

PanelBase* MainPanelMgr::GetTopUI(bool topbar) const {
    PanelBase* top = nullptr;
    for (PanelBase* panel : Loaded()) {
        if (!panel->IsShown() || !panel->Canvas() || !panel->mCfg) continue;
        const bool counts = !panel->mCfg->ignoreguide || (topbar && panel->PanelName() == "CommonTopBar");
        if (counts && (!top || LiesOver(*panel, *top))) top = panel;
    }
    return top;
}

bool MainPanelMgr::IsHaveFullView() const {
    for (const PanelBase* panel : Loaded())
        if (panel->IsShown() && panel->mCfg && panel->mCfg->fullview) return true;
    return false;
}

void MainPanelMgr::SetOtherUIRootState(bool active) {
    wantsOtherUIRoots_ = active;
    ShowOtherUIRoots();
}

void MainPanelMgr::HideOtherUIRoots(bool hidden) {
    hidesOtherUIRoots_ = hidden;
    ShowOtherUIRoots();
    if (const auto& drops = VRN_ModuleMgr::MM()->GDropTextMgr) drops->SetHidden(hidden);
}

bool MainPanelMgr::ShowsOtherUIRoots() const {
    return wantsOtherUIRoots_ && !hidesOtherUIRoots_ && !IsShow("PanelLoadingWindow");
}

void MainPanelMgr::ShowOtherUIRoots() {
    const auto& attributes = VRN_ModuleMgr::MM()->GFlyAttrMgr;
    for (engine::Node* root :
         {UiUtil::GetHPBarRoot(), UiUtil::GetFlyRoot(), attributes ? attributes->FlyAttrRoot() : nullptr})
        if (root) root->Owner()->SetActive(wantsOtherUIRoots_ && !hidesOtherUIRoots_);
}
