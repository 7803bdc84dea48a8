#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/objects/ordered_map.h"
#include "engine/show/camera.h"
#include "ui/panels/panel_base.h"

class CameraFollow;

// Shows and hides the panels that the scripts list. A new full panel replaces the shown one, and a history leads
// back to it. Dialogs float over the full panel and close when it changes. A panel is loaded when it is first
// needed; hidden panels stay loaded until there are too many.
class PanelManager : public engine::Component {
public:
    using Finish = engine::Delegate<void()>;
    using ConfigPtr = std::shared_ptr<UIPanelConfig>;

    virtual void Init();     // creates the roots of the interface, if they are missing
    virtual void Release();  // for a new scene: unloads all but the preloaded panels

    void RegPanel(const ConfigPtr& config, const std::string& name);  // ignored for a known name
    ConfigPtr GetPanelConfig(const std::string& name) const;
    bool HasPanel(const std::string& name) const { return mTemplateMap.contains(name); }
    bool IsPreload(const std::string& name) const;

    void LoadPanel(const ConfigPtr& config, const std::string& name);
    void preLoad(const std::string& name);
    PanelBase* GetPanel(const std::string& name);  // loads the panel if necessary; null when that fails
    PanelBase* GetLoadedPanel(const std::string& name) const;
    bool isLoadedPanel(const std::string& name) const { return GetLoadedPanel(name) != nullptr; }
    bool IsShow(const std::string& name) const;
    void DestroyPanel(const std::string& name);

    // ---- full panels

    void ShowPanel(const std::string& name, bool hasEffect = false, const Finish& finish = {});
    void HidePanel(const std::string& name);  // loads the panel if it isn't loaded yet
    void HideAllPanel(bool disable = false);
    bool ReturnPrePanel(bool hasEffect = false);  // shows the previous panel of the history; always returns true
    void SetCurPanelName(const std::string& name);
    const std::string& CurPanelName() const { return mCurPanelName; }
    PanelBase* getCurPanelObj() { return GetPanel(mCurPanelName); }
    void ClearPanelNameStack();
    const std::vector<std::string>& PanelNameStack() const { return m_PanelNameStack; }

    // ---- dialogs. A dialog that was shown twice stays in the list until it is hidden twice.

    PanelBase* ShowDialog(const std::string& name, bool hasEffect = false, int depth = 0);
    void HideDialog(const std::string& name, bool hasEffect = true);
    void HideAllDialog();
    void DestroyDialog(const std::string& name);
    void OnChangePanel();  // hides all dialogs
    bool HasDialog() const;
    bool HasDialogShow(const std::string& exclude) const;
    PanelBase* GetDialog(const std::string& name) const;

    // ---- memory: each call unloads one hidden panel at most

    void CheckMaxCache();
    void CheckDestroyMemery();
    static inline int MaxCacheNumber = 10;

    // ---- drawing order, screen size and camera

    static constexpr int kMaxSortOrder = 1000;
    int MaxSortOrder() const { return kMaxSortOrder; }
    static int GetLayerSortOrder(int layer) { return kMaxSortOrder - layer * 100; }
    static engine::Vec2 GetUIScreenSize(const engine::Canvas& canvas);  // in units of the canvas
    void SetUIVisible(bool visible);

    engine::Ref<engine::Camera> uiCamera;       // draws the interface; also used to place elements over the scene
    engine::Ref<engine::SceneObject> UIRoot3d;  // parent of the models that panels show

    const std::vector<ConfigPtr>& PreloadList() const { return mPreloadList; }

    static void Describe(engine::Class<PanelManager>& c);

protected:
    bool HasPanels() const { return !mTemplateMap.empty(); }
    std::vector<PanelBase*> Loaded() const;  // in the order in which they were loaded
    std::vector<ConfigPtr> mPreloadList;     // in the order of the scripts' table

private:
    void ShowLoaded(const std::string& name);
    void SwitchTo(const std::string& name);
    void Discard(PanelBase& panel);
    void HideLoaded();
    void FindUiCamera();

    std::map<std::string, ConfigPtr, std::less<>> mTemplateMap;
    std::map<std::string, int, std::less<>> m_showTimesMap;  // calls to show a panel since `Release`
    engine::OrderedMap<std::string, engine::Ref<PanelBase>> panelDic;
    std::vector<engine::Ref<PanelBase>> mShowDlgList;
    std::vector<std::string> m_PanelNameStack;  // history of full panels, the latest last
    std::string mCurPanelName;
    // Set while panels are being hidden: requests of their scripts are ignored.
    bool opensNoPanel_ = false;   // no full panel, because another one is about to be shown
    bool opensNoDialog_ = false;  // while all panels are hidden
    engine::Ref<engine::SceneObject> uUIRootObj;
};

// The game's only panel manager, `CoreEntry::gMainPanelMgr()`. Reads the scripts' table of panels and opens each
// panel by its type.
class MainPanelMgr : public PanelManager {
public:
    using Opened = engine::Delegate<void(PanelBase*)>;

    static MainPanelMgr* Instance();
    static void gotoPanel(const std::string& name) { m_firstPanel = name; }  // opened first in the next scene

    void Init() override;  // called when a scene has loaded; shows its first panel
    void InitBase();

    PanelBase* Open(const std::string& name);
    // Shows a waiting dialog until the panel is loaded. The callback gets null when the panel can't be loaded or
    // the player has left the game. It isn't called for an unknown name.
    void OpenAsyn(const std::string& name, const Opened& callback = {});
    void Close(const std::string& name);
    bool IsOpen(const std::string& name) const { return isLoadedPanel(name); }
    PanelBase* GetTopUI(bool topbar) const;
    bool IsHaveFullView() const;
    // Head bars and floating texts. They are seen while the scripts want them and no cutscene hides them.
    void SetOtherUIRootState(bool active);  // for scripts
    void HideOtherUIRoots(bool hidden);     // for cutscenes; also hides the names and flights of drops
    bool ShowsOtherUIRoots() const;         // false also behind the loading screen

    // Keys for developers (dev_keys.cpp). They work while a script calls these functions in each frame.
    // `UpdateCameraControl` sets `m_CF`, which the three functions after it need.
    void UpdateCameraControl();
    void UpdateCameraRotate();
    void UpdateCameraFarNear();
    void UpdateCameraFocus();
    void UpdateMainPlayerPos();
    engine::Ref<CameraFollow> m_CF;
    bool m_Rotate = false;
    float m_RotateSpeed = 45;     // degrees per second
    float m_FarNearSpeed = 10;    // units per second
    float m_FocusMoveSpeed = 10;  // units per second
    static inline float RotateSpeedDelta = 360, FarNearSpeedDelta = 1, FocusMoveSpeedDelta = 1;

    LuaTable JumpParam;  // only used by the scripts

    void OnWake() override;
    void OnQuit() override;
    void OnRemove() override;

    static void Describe(engine::Class<MainPanelMgr>& c);

private:
    bool ReadTable();
    void Preload();
    void OnArrived(const std::string& name, const Opened& callback);
    void ShowOtherUIRoots();

    bool wantsOtherUIRoots_ = true, hidesOtherUIRoots_ = false;

    static inline engine::Ref<MainPanelMgr> m_instance;
    static inline std::string m_firstPanel;  // panel that the next scene opens first; empty: "UIMain"
};
