#pragma once
#include <map>
#include <string>

#include "engine/interface/widgets.h"
#include "script/lua_behaviour.h"

class GuideElement;

// The row of a panel in the scripts' table "t_MainPanelUI".
struct UIPanelConfig : engine::Shared {
    enum Type { kFull = 1, kDialog = 2 };         // with any other value, `Open` and `Close` do nothing
    enum Animation { kPopup = 1, kSlideIn = 2 };  // of a dialog; of the panel's child "ToggleGroup"

    int id = 0;
    std::string panelName;
    int type = 0;
    bool fullview = false;     // fills the screen: the scene behind it isn't drawn
    bool ignoreguide = false;  // fires no GE_UI_OPEN and GE_UI_CLOSE, which guides use
    bool cache = false;        // `CheckMaxCache` never unloads it
    bool preload = false;      // loaded after the login; only `DestroyPanel` unloads it
    std::string templatePath;
    std::string logicPath;  // path of the script's logic, passed to OnLoadLogic
    int subTypeLayer = 0;   // added to the sorting order of its layer
    int enumLayerType = 0;  // a higher layer is drawn further back
    int AnimationType = 0;

    static void Describe(engine::Class<UIPanelConfig>& c);
};

// One panel or dialog: the component on the root of its template, beside the canvas. Its behaviour is in its
// script, which may define OnLoadLogic(path), OnShow(), OnHide(), ShowInfo(id) and AniCallFun(). A hidden panel
// stays loaded and active, on a layer that no camera draws.
class PanelBase : public LuaBehaviour {
public:
    // Errors in the panel's script are logged; the panel is shown or hidden all the same.
    void Show();
    void Hide();
    void Close();
    bool IsShown() const { return isShown; }

    // For derived classes. OnShow and OnHide run after the script's functions of these names.
    virtual void OnShow() {}
    virtual void OnHide() {}
    virtual void OnReturnPrePanel(bool hasEffect);
    virtual void OnMsg(const engine::Rest&) {}
    virtual bool IsNeeded() const { return false; }  // true: the panel stays in memory even while it is hidden

    const std::string& PanelName() const { return mPanelName; }
    void SetPanelName(const std::string& name) { mPanelName = name; }
    engine::Canvas* Canvas() const { return m_Canvas.Get(); }
    void SetCanvas(engine::Canvas* canvas) { m_Canvas = canvas; }
    int Layer() const { return m_Layer; }
    void SetLayer(int layer);  // a higher layer is drawn further from the camera
    int SortOrder() const { return m_SortOrder; }
    void SetSortOrder(int order);
    double LastShowTime() const { return m_lastShowTime; }  // time of the latest show or hide; 0 before the first
    void SetLastShowTime(double time) { m_lastShowTime = time; }

    void LoadLogic(const std::string& path);
    void ShowInfo(int id);  // calls the script's ShowInfo(id), if there is one
    void AnimationDialogCallBack();

    // Scripts call these around a request to the server. The timeout, after 10 seconds, does nothing.
    void ConnectStart() { Call<&PanelBase::ConnectTimeOut>(10); }
    void ConnectTimeOut() {}
    void ConnectSuccess() { CancelCalls<&PanelBase::ConnectTimeOut>(); }

    GuideElement* GetGuideWidget(const std::string& name) const;  // searches active objects only

    // `AddSubObject` looks up a child by name; the other two return it from then on.
    void AddSubObject(const std::string& name);
    engine::SceneObject* SubObject(const std::string& name) const;
    template <class T>
    T* FindSubObject(const std::string& name) const {
        engine::SceneObject* found = SubObject(name);
        return found ? found->Get<T>() : nullptr;
    }

    std::shared_ptr<UIPanelConfig> mCfg;
    int DefaultSortOrder = 0;
    // `CheckDestroyMemery` unloads the panel this many seconds after hiding, plus 20 for each time it was shown.
    float InMemoryTime = 0;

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
    std::optional<engine::Vec2> GroupPos;  // position of the child "ToggleGroup" after it has slid in
};
