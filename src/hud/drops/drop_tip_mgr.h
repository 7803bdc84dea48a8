#pragma once
#include <string>

#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "core/module_mgr.h"
#include "engine/interface/text.h"
#include "hud/hud_pool.h"
#include "hud/texts/fly_text_curve.h"
#include "ui/panels/ui_root.h"

class UIGradient;

// The name over a drop.
class VRN_DropText : public HudElement {
public:
    static constexpr bool kTemplatesLackIt = true;

    void Init(engine::SceneObject* drop, const std::string& label, int quality, bool isGold);
    void Follow();

    engine::Ref<engine::SceneObject> dropItemObj;
};

// The icon of a picked-up item that flies to the bag. Its x and y curves give the part of the distance that is
// covered.
class VRN_DropItemFly : public HudElement {
public:
    void Init(double startTime, const std::string& icon, engine::Vec3 startPos, engine::Vec3 endPos,
              const std::string& itemName, int quality);
    bool UpdateItem(double now);  // false when the icon has arrived

    // Set by the template.
    float mAniTime = 1;
    engine::Ref<FlyTextCurve> mAniCurve;
    engine::Ref<engine::Image> mItemIcon;

    std::string mItemName;
    int mItemQuality = 0;

    static void Describe(engine::Class<VRN_DropItemFly>& c);

private:
    double mAniStart = 0;
    engine::Vec3 mStartPos{0}, mEndPos{0};
};

// The amount of picked-up gold, which rises from the place of the drop.
class VRN_DropGoldFly : public HudElement {
public:
    void Init(double now, int count, engine::Vec3 pos);
    bool UpdateItem(double now);

    // Set by the template.
    engine::Ref<FlyTextCurve> mAniCurve;
    engine::Ref<engine::Text> mItemText;

    static void Describe(engine::Class<VRN_DropGoldFly>& c);

private:
    double mAniStart = 0;
    engine::Vec3 mItemPos{0};
};

// A line with the name of a picked-up item.
class VRN_DropItemGet : public HudElement {
public:
    void Init(double now, const std::string& name, int quality);
    bool UpdateItem(double now);

    // Set by the template.
    engine::Ref<engine::Text> mItemText;
    engine::Ref<engine::Image> mItemBg;
    engine::Ref<FlyTextCurve> mAniCurve;

    static void Describe(engine::Class<VRN_DropItemGet>& c);

private:
    double mAniStart = 0;
};

// Shows the names over drops, the flight of picked-up items to the bag, and lines with their names.
class VRN_DropTipMgr : public VRN_IModuleBase {
public:
    static constexpr int Order = HudElement::Order;

    bool LoadSrv(VRN_ModuleMgr& IModuleSrv) override {
        IModuleSrv.GDropTextMgr = this;
        return true;
    }
    void InitializeSrv() override;
    void OnLateTick() override;

    void SetHidden(bool hidden);  // lines that aren't shown yet wait meanwhile
    VRN_DropText* Create(engine::SceneObject* dropItemObj, const std::string& text, int quality, bool isGold);
    void ShowDropFlyItem(double startTime, const std::string& icon, engine::Vec3 startPos, engine::Vec3 endPos,
                         const std::string& itemName, int quality);
    void ShowDropGoldFlyItem(int count, engine::Vec3 pos);
    void DoBagTween();

private:
    struct VRN_FlyTipInfo {
        std::string name;
        int quality;
    };
    void OnEvent();
    void OnShowFlyTips(EventArg event) { mProcessFlyTips.Add({event->stringParameter, event->intParameter}); }
    void OnBeginSceneLoad();
    void RemoveTextsOf(const engine::SceneObject* drop);
    void OnArrived(const VRN_DropItemFly& item);
    void ShowDropFlyTipItem(const VRN_FlyTipInfo& tip);

    UiRoot mDropTextRoot{"UI/Templates/Drop/DropUIRoot", 500, "DropTextRoot"};
    UiRoot mDropFlyRoot{"UI/Templates/Drop/DropUIRoot", 700, "DropFlyRoot"};
    HudPool<VRN_DropText> mDropTextList{"UI/Templates/Drop/DropText"};
    HudPool<VRN_DropItemFly> mDropFlyItemList{"UI/Templates/Drop/DropFlyItem"};
    HudPool<VRN_DropGoldFly> mDropGoldFlyItemList{"UI/Templates/Drop/DropGoldFlyItem"};
    HudPool<VRN_DropItemGet> mDropFlyTipItemList{"UI/Templates/Drop/DropFlyTipItem"};
    PacedQueue<VRN_FlyTipInfo> mProcessFlyTips{1.5};
    bool isHidden_ = false;
    Listeners events_;
};
