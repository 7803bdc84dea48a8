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

// One change that waits to be shown.
struct FlyAttrInfo {
    int AttrType;  // BaseAttrType
    std::int64_t OldValue, NewValue;
    bool operator==(const FlyAttrInfo&) const = default;
};
// Changes that follow each other become one, or none when they cancel out.
void AddChange(std::deque<FlyAttrInfo>& waiting, const FlyAttrInfo& change);

// Moves a popup along its curves in game time, and gives it back at their end.
class VRN_FlyAttrCurve : public TipCurve {
public:
    void Init(float x, float y, float delay);
    void OnTick() override;

    // Of the template.
    engine::Ref<engine::CanvasGroup> AlphaShow;
    engine::Ref<engine::RectNode> SelfRT;

    static void Describe(engine::Class<VRN_FlyAttrCurve>& c);

private:
    void Evaluate(float time);
    engine::Vec2 mStart{0};
    float mDuration = 0, mCount = 0, mDelay = 0;
    bool mEnd = true;
};

// The popup of one change.
class ItemFlyAttr : public HudElement {
public:
    static inline std::string ZhanliEffectPath = "Effect/ui/uf_zhanli";

    void Init(int type, std::int64_t oldvalue, std::int64_t newvalue, float x, float y, float delay);
    void OnActivate() override;
    void OnDeactivate() override;

    // Of the template.
    engine::Ref<engine::Text> NameText, ValueText, ChangeText;
    engine::Ref<VRN_FlyAttrCurve> AniCurve;
    engine::Ref<NumberScroll> Scroll;  // the power
    engine::Ref<engine::SceneObject> Effect;

    int ShowType = 0;  // the popup's template
    int mType = 0;     // BaseAttrType
    engine::Ref<engine::SceneObject> EffectGo;

    static void Describe(engine::Class<ItemFlyAttr>& c);
};

// Shows how the player's attributes change: the power at once, the others one after the other.
class FlyAttrManager : public VRN_IModuleBase {
public:
    // The attributes that have popups, in this order.
    static inline std::vector<int> ShowAttr = {
        BaseAttrType::Power,         BaseAttrType::Attack, BaseAttrType::Defence, BaseAttrType::MaxHP,
        BaseAttrType::DefenceIgnore, BaseAttrType::Hit,    BaseAttrType::Dodge,   BaseAttrType::Crit,
        BaseAttrType::Toughness,     BaseAttrType::Speed,  BaseAttrType::Impale,  BaseAttrType::ParryProb};
    // Power up and down, another attribute up and down.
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
    void OnCleanUp() { NeedShow.clear(); }
    static bool IsInGame();

    UiRoot root_{"UI/Templates/FlyAttr/FlyAttrRoot"};
    std::map<int, HudPool<ItemFlyAttr>> popups_;  // by template
    engine::Ref<ItemFlyAttr> CurPowerFlyAttr;
    std::deque<FlyAttrInfo> NeedShow;
    double m_LastShowTime = 0;
    bool isSceneLoad = false;
    Listeners events_;
};
