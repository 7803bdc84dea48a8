#pragma once
#include <string>
#include <vector>

#include "engine/services/log.h"
#include "engine/show/camera.h"

struct UIPanelConfig : engine::Shared {
    std::string templatePath;
    bool preload = false;  // loaded ahead of use
};

// One panel or dialog.
class PanelBase : public engine::Component {
public:
    bool IsShown() const { return object()->Active(); }
};

// Shows and hides the panels that the scripts list.
class PanelManager : public engine::Component {
public:
    virtual PanelBase* GetDialog(const std::string& /*panelName*/) {  // null when it was never shown
        NOT_BUILT();
        return nullptr;
    }
    virtual PanelBase* GetPanel(const std::string& /*panelName*/) {  // loaded when needed
        NOT_BUILT();
        return nullptr;
    }
    void DestroyPanel(const std::string& /*panelName*/) { NOT_BUILT(); }
    void HideAllDialog() { NOT_BUILT(); }
    void HideAllPanel(bool /*disable*/) { NOT_BUILT(); }
    void HideDialog(const std::string& /*panelName*/, bool /*hasEffect*/ = true) { NOT_BUILT(); }
    void Release() { NOT_BUILT(); }
    using Finish = engine::Delegate<void()>;
    void ShowPanel(const std::string& /*panelName*/, bool /*hasEffect*/ = false, const Finish& /*finish*/ = {}) {
        NOT_BUILT();
    }
    const std::string& CurPanelName() const {
        NOT_BUILT();
        return mCurPanelName;
    }
    void ShowDialog(const std::string& /*panelName*/) { NOT_BUILT(); }
    void Open(const std::string& /*panelName*/) { NOT_BUILT(); }
    const std::vector<std::shared_ptr<UIPanelConfig>>& PreloadList() const { return mPreloadList; }

private:
    std::string mCurPanelName;
    std::vector<std::shared_ptr<UIPanelConfig>> mPreloadList;
};

// The game's one panel manager, `CoreEntry::gMainPanelMgr()`.
class MainPanelMgr : public PanelManager {
public:
    static MainPanelMgr* Instance();
    void Init() { NOT_BUILT(); }  // a scene's panels, and the first one that it shows
    static void gotoPanel(const std::string& name) { m_firstPanel = name; }  // what the next scene opens first
    engine::Ref<engine::Camera> uiCamera;

private:
    static inline std::string m_firstPanel;
};
