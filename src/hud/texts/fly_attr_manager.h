#pragma once
#include <string>
#include <vector>

#include "actor/base_attr.h"
#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "core/module_mgr.h"
#include "engine/interface/text.h"
#include "hud/hud_pool.h"
#include "hud/texts/fly_text_curve.h"
#include "ui/panels/ui_root.h"

class NumberScroll;

// A change of an attribute that hasn't been shown yet.
struct FlyAttrInfo {
    int AttrType;  // BaseAttrType
    std::int64_t OldValue, NewValue;
    bool operator==(const FlyAttrInfo&) const = default;
};
// Adds a change to the queue. Successive changes of one attribute are merged, or removed when they cancel out.
void AddChange(std::deque<FlyAttrInfo>& waiting, const FlyAttrInfo& change);

// Moves a popup along its curves, in game time, and returns it to its pool at the end.
class VRN_FlyAttrCurve : public TipCurve {
public:
    void Init(float x, float y, float delay);
    void OnTick() override;

    // Set by the template.
    engine::Ref<engine::CanvasGroup> AlphaShow;
    engine::Ref<engine::RectNode> SelfRT;

    static void Describe(engine::Class<VRN_FlyAttrCurve>& c);

private:
    void Evaluate(float time);
    engine::Vec2 mStart{0};
    float mDuration = 0, mCount = 0, mDelay = 0;
    bool mEnd = true;
};

// The popup that shows one change of an attribute.
class ItemFlyAttr : public HudElement {
public:
    static inline std::string ZhanliEffectPath = "Effect/ui/uf_zhanli";

    void Init(int type, std::int64_t oldvalue, std::int64_t newvalue, float x, float y, float delay);
    void OnActivate() override;
    void OnDeactivate() override;

    // Set by the template.
    engine::Ref<engine::Text> NameText, ValueText, ChangeText;
    engine::Ref<VRN_FlyAttrCurve> AniCurve;
    engine::Ref<NumberScroll> Scroll;  // counts to the new combat power
    engine::Ref<engine::SceneObject> Effect;

    int ShowType = 0;  // index in `FlyAttrManager::Templates`
    int mType = 0;     // BaseAttrType
    engine::Ref<engine::SceneObject> EffectGo;

    static void Describe(engine::Class<ItemFlyAttr>& c);
};

// Shows changes of the local player's attributes as popups: combat power at once, the others one after the other.
// Changes by 1 aren't shown.
class FlyAttrManager : public VRN_IModuleBase {
public:
    // The attributes whose changes are shown. GE_FLY_ATTR carries their values in this order.
    static inline std::vector<int> ShowAttr = {
        BaseAttrType::Power,         BaseAttrType::Attack, BaseAttrType::Defence, BaseAttrType::MaxHP,
        BaseAttrType::DefenceIgnore, BaseAttrType::Hit,    BaseAttrType::Dodge,   BaseAttrType::Crit,
        BaseAttrType::Toughness,     BaseAttrType::Speed,  BaseAttrType::Impale,  BaseAttrType::ParryProb};
    // Popups for more and for less combat power, then for a rise and a fall of any other attribute.
    static inline std::vector<std::string> Templates = {
        "UI/Templates/FlyAttr/ItemFlyPowerAdd", "UI/Templates/FlyAttr/ItemFlyPowerSub",
        "UI/Templates/FlyAttr/ItemFlyAttrAdd", "UI/Templates/FlyAttr/ItemFlyAttrSub"};
    static inline float ShowAttrGap = 0.3f;  // seconds between two popups
    static std::vector<double> GetShowAttr(const BaseAttr::Values& attrs) {
        std::vector<double> values;
        for (const int type : ShowAttr) values.push_back(type >= 0 && type < int(attrs.size()) ? attrs[type] : 0);
        return values;
    }

    engine::Node* FlyAttrRoot() { return root_.Get(); }

    bool LoadSrv(VRN_ModuleMgr& IModuleSrv) override {
        IModuleSrv.GFlyAttrMgr = this;
        return true;
    }
    void InitializeSrv() override;
    void OnTick() override;

    void ShowAttrChange(int type, std::int64_t oldvalue, std::int64_t newvalue, float delay);
    void ShowTextChange(const std::string& text, std::int64_t oldvalue, std::int64_t newvalue, float delay);
    ItemFlyAttr* GetFlyAttr(int type);
    void RemoveFlyAttr(ItemFlyAttr* item);

    static void Describe(engine::Class<FlyAttrManager>& c);

private:
    void OnGameEventAttrChange(EventArg event);
    void OnSceneBegin() { isSceneLoad = false; }
    void OnSceneFinish() { isSceneLoad = true; }
    void OnCleanUp();
    static bool IsInGame();

    UiRoot root_{"UI/Templates/FlyAttr/FlyAttrRoot"};
    std::map<int, HudPool<ItemFlyAttr>> popups_;  // key: index in `Templates`
    engine::Ref<ItemFlyAttr> CurPowerFlyAttr;
    std::deque<FlyAttrInfo> NeedShow;
    double m_LastShowTime = 0;
    bool isSceneLoad = false;
    Listeners events_;
};
