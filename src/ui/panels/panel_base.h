#pragma once
#include <map>
#include <string>

#include "engine/interface/widgets.h"
#include "script/lua_behaviour.h"

class GuideElement;

// A panel's row in the scripts' table "t_MainPanelUI".
struct UIPanelConfig : engine::Shared {
    enum Type { kFull = 1, kDialog = 2 };         // others are neither
    enum Animation { kPopup = 1, kSlideIn = 2 };  // of a dialog as a whole, of the child "ToggleGroup"

    int id = 0;
    std::string panelName;
    int type = 0;
    bool fullview = false;     // hides the scene
    bool ignoreguide = false;  // guides don't hear of it
    bool cache = false;        // never given up for others
    bool preload = false;      // loaded after the login, and kept
    std::string templatePath;
    std::string logicPath;  // what its script takes its logic from
    int subTypeLayer = 0;   // raises it within its layer
    int enumLayerType = 0;  // a higher one lies further back
    int AnimationType = 0;

    static void Describe(engine::Class<UIPanelConfig>& c);
};

// One panel or dialog: the component on its template's root, beside the canvas. What it does is its script's; the
// script may define OnLoadLogic(path), OnShow(), OnHide() and AniCallFun(). Hidden panels stay loaded and active
// on a layer that nobody draws.
class PanelBase : public LuaBehaviour {
public:
    // What the script does wrong is told by the log: the panel is shown or hidden all the same.
    void Show();
    void Hide();
    void Close();
    bool IsShown() const { return isShown; }

    // For classes that derive: the end of showing and hiding.
    virtual void OnShow() {}
    virtual void OnHide() {}
    virtual void OnReturnPrePanel(bool hasEffect);
    virtual void OnMsg(const engine::Rest&) {}
    virtual bool IsNeeded() const { return false; }  // also while it is hidden: it stays in memory

    const std::string& PanelName() const { return mPanelName; }
    void SetPanelName(const std::string& name) { mPanelName = name; }
    engine::Canvas* Canvas() const { return m_Canvas.Get(); }
    void SetCanvas(engine::Canvas* canvas) { m_Canvas = canvas; }
    int Layer() const { return m_Layer; }
    void SetLayer(int layer);  // a higher one stands further from the camera
    int SortOrder() const { return m_SortOrder; }
    void SetSortOrder(int order);
    double LastShowTime() const { return m_lastShowTime; }  // of the latest show or hide, 0 before the first
    void SetLastShowTime(double time) { m_lastShowTime = time; }

    void LoadLogic(const std::string& path);
    void ShowInfo(int id);  // tells the script what to show, when it wants to know
    void AnimationDialogCallBack();

    // For scripts that wait for an answer.
    void ConnectStart() { Call<&PanelBase::ConnectTimeOut>(10); }
    void ConnectTimeOut() {}
    void ConnectSuccess() { CancelCalls<&PanelBase::ConnectTimeOut>(); }

    GuideElement* GetGuideWidget(const std::string& name) const;  // on active objects only

    // Finds parts by name once and remembers them.
    void AddSubObject(const std::string& name);
    engine::SceneObject* SubObject(const std::string& name) const;
    template <class T>
    T* FindSubObject(const std::string& name) const {
        engine::SceneObject* found = SubObject(name);
        return found ? found->Get<T>() : nullptr;
    }

    std::shared_ptr<UIPanelConfig> mCfg;
    int DefaultSortOrder = 0;
    float InMemoryTime = 0;  // seconds that it may stay in memory beyond what its use earns

    void OnWake() override;
    void OnRemove() override;

    static void Describe(engine::Class<PanelBase>& c);

private:
    friend class PanelManager;
    void SetOnScreen(bool onScreen);
    void SlideIn();

    std::string mPanelName;
    engine::Ref<engine::Canvas> m_Canvas;
    int m_Layer = 0;
    int m_SortOrder = 0;
    std::map<std::string, engine::Ref<engine::SceneObject>> subObjects;
    double m_lastShowTime = 0;
    bool isShown = false;
    int shows_ = 0;
    bool scriptRead_ = false;
    LuaFunction luaOnShow, luaOnHide, luaOnLoadLogic, AniCallFun;
    std::optional<engine::Vec2> GroupPos;  // where "ToggleGroup" rests
};
