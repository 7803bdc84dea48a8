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

// Shows and hides the panels that the scripts list. Full panels take each other's place and leave a history that
// leads back; dialogs lie over the current one and go with it. A panel is loaded when it is first needed; hidden
// ones stay loaded until there are too many.
class PanelManager : public engine::Component {
public:
    using Finish = engine::Delegate<void()>;
    using ConfigPtr = std::shared_ptr<UIPanelConfig>;

    virtual void Init();     // makes the roots that are missing
    virtual void Release();  // a scene has come: only the panels that are preloaded stay

    void RegPanel(const ConfigPtr& config, const std::string& name);  // the first one of a name counts
    ConfigPtr GetPanelConfig(const std::string& name) const;
    bool HasPanel(const std::string& name) const { return mTemplateMap.contains(name); }
    bool IsPreload(const std::string& name) const;

    void LoadPanel(const ConfigPtr& config, const std::string& name);
    void preLoad(const std::string& name);
    PanelBase* GetPanel(const std::string& name);  // loaded when needed; null when that fails
    PanelBase* GetLoadedPanel(const std::string& name) const;
    bool isLoadedPanel(const std::string& name) const { return GetLoadedPanel(name) != nullptr; }
    bool IsShow(const std::string& name) const;
    void DestroyPanel(const std::string& name);

    // ---- full panels

    void ShowPanel(const std::string& name, bool hasEffect = false, const Finish& finish = {});
    void HidePanel(const std::string& name);  // loads it, too
    void HideAllPanel(bool disable = false);
    bool ReturnPrePanel(bool hasEffect = false);  // back in the history; always true
    void SetCurPanelName(const std::string& name);
    const std::string& CurPanelName() const { return mCurPanelName; }
    PanelBase* getCurPanelObj() { return GetPanel(mCurPanelName); }
    void ClearPanelNameStack();
    const std::vector<std::string>& PanelNameStack() const { return m_PanelNameStack; }

    // ---- dialogs. One that was shown twice must be hidden twice to leave the list.

    PanelBase* ShowDialog(const std::string& name, bool hasEffect = false, int depth = 0);
    void HideDialog(const std::string& name, bool hasEffect = true);
    void HideAllDialog();
    void DestroyDialog(const std::string& name);
    void OnChangePanel();  // hides them all
    bool HasDialog() const;
    bool HasDialogShow(const std::string& exclude) const;
    PanelBase* GetDialog(const std::string& name) const;

    // ---- memory: each gives up one hidden panel at most

    void CheckMaxCache();
    void CheckDestroyMemery();
    static inline int MaxCacheNumber = 10;

    // ---- what panels are drawn with

    static constexpr int kMaxSortOrder = 1000;
    int MaxSortOrder() const { return kMaxSortOrder; }
    static int GetLayerSortOrder(int layer) { return kMaxSortOrder - layer * 100; }
    static engine::Vec2 GetUIScreenSize(const engine::Canvas& canvas);  // in the canvas's units
    void SetUIVisible(bool visible);

    engine::Ref<engine::Camera> uiCamera;       // whatever lies over the scene is placed on its picture
    engine::Ref<engine::SceneObject> UIRoot3d;  // where panels put the models that they show

    const std::vector<ConfigPtr>& PreloadList() const { return mPreloadList; }

    static void Describe(engine::Class<PanelManager>& c);

protected:
    bool HasPanels() const { return !mTemplateMap.empty(); }
    std::vector<PanelBase*> Loaded() const;  // in the order of loading
    std::vector<ConfigPtr> mPreloadList;     // in the order of the table

private:
    void ShowLoaded(const std::string& name);
    void SwitchTo(const std::string& name);
    void Discard(PanelBase& panel);
    void HideLoaded();
    void CloseOpened();
    void HideHistory();
    void FindUiCamera();

    std::map<std::string, ConfigPtr, std::less<>> mTemplateMap;
    std::map<std::string, int, std::less<>> m_showTimesMap;  // since the last Release
    engine::OrderedMap<std::string, engine::Ref<PanelBase>> panelDic;
    std::vector<engine::Ref<PanelBase>> mShowDlgList;
    std::vector<std::string> m_PanelNameStack;  // full panels, the latest last
    std::string mCurPanelName;
    bool opensNothing_ = false;  // while others close
    engine::Ref<engine::SceneObject> uUIRootObj;
};

// The game's one panel manager, `CoreEntry::gMainPanelMgr()`: reads the scripts' table and opens panels by their
// type.
class MainPanelMgr : public PanelManager {
public:
    using Opened = engine::Delegate<void(PanelBase*)>;

    static MainPanelMgr* Instance();
    static void gotoPanel(const std::string& name) { m_firstPanel = name; }  // what the next scene opens first

    void Init() override;  // a scene's panels, and the first one that it shows
    void InitBase();

    PanelBase* Open(const std::string& name);
    // Behind a waiting dialog; the callback gets null when it can't be loaded, or the player has left the game.
    void OpenAsyn(const std::string& name, const Opened& callback = {});
    void Close(const std::string& name);
    bool IsOpen(const std::string& name) const { return isLoadedPanel(name); }
    PanelBase* GetTopUI(bool topbar) const;
    bool IsHaveFullView() const;
    void SetOtherUIRootState(bool active);  // head bars and floating texts

    // For developers (dev_keys.cpp): the scripts call them in each frame. The single steps want `m_CF`.
    void UpdateCameraControl();
    void UpdateCameraRotate();
    void UpdateCameraFarNear();
    void UpdateCameraFocus();
    void UpdateMainPlayerPos();
    engine::Ref<CameraFollow> m_CF;
    bool m_Rotate = false;
    float m_RotateSpeed = 45;     // degrees a second
    float m_FarNearSpeed = 10;    // units a second
    float m_FocusMoveSpeed = 10;  // units a second
    static inline float RotateSpeedDelta = 360, FarNearSpeedDelta = 1, FocusMoveSpeedDelta = 1;

    LuaTable JumpParam;  // the scripts' own

    void OnWake() override;
    void OnQuit() override;
    void OnRemove() override;

    static void Describe(engine::Class<MainPanelMgr>& c);

private:
    bool ReadTable();
    void Preload();
    void OnArrived(const std::string& name, const Opened& callback);

    static inline engine::Ref<MainPanelMgr> m_instance;
    static inline std::string m_firstPanel;  // empty: "UIMain"
};
