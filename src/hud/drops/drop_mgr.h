#pragma once
#include <map>
#include <string>
#include <vector>

#include "assets/pools/template_pool.h"
#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "core/module_mgr.h"
#include "engine/interface/graphic.h"

struct MsgData_sPickUpItem;
struct MsgData_sSceneObjectEnterItem;

// A drop that lies on the ground for the local player; the component of its pooled object. It falls, then rests
// under its name, and can then be picked up.
class VRN_DropItemShow : public engine::Component {
public:
    void Init(bool isGold, const std::string& name, int count, const std::string& icon, int quality);
    void PlayStayEfxObj();
    void SetCanPick() { CanPick = true; }
    engine::Image* Icon() const { return mItemImage.Get(); }  // null: gold

    void OnWake() override;
    void OnActivate() override;
    void OnLateTick() override;  // turns the drop towards the camera

    bool CanPick = false;

    static void Describe(engine::Class<VRN_DropItemShow>& c);

private:
    void Show(bool rests);
    engine::Ref<engine::Node> mFallTran, mStayTran;
    engine::Ref<engine::Image> mItemImage;
    bool isGold_ = false;
    int count_ = 0;
    std::string itemName;
    int quality = -1;
};

// Moves a picked-up object to an element of the interface, in front of the camera, and returns it to its pool
// there.
class VRN_DropPickFly : public engine::Component {
public:
    using Pool = std::shared_ptr<VRN_SceneObjectPool>;
    void Init(engine::Vec3 from, engine::Vec3 to, const Pool& pickPool);
    void OnTick() override;

private:
    Pool mPickObjectPool;
    engine::Vec3 mDirection{0}, mEndPos{0};
    float mDistance = 0;
    float mTimeParam = 0;  // grows, so that the flight gets faster
};

// Manages the local player's drops. Each drop in reach is requested once; the server decides whether the player
// gets it, and may allow another request.
class VRN_DropMgr : public VRN_IModuleBase {
public:
    bool LoadSrv(VRN_ModuleMgr& IModuleSrv) override {
        IModuleSrv.GDropMgr = this;
        return true;
    }
    void InitializeSrv() override;
    void OnTick() override;

    engine::Node* BagNode();  // the bag in the main panel, where picked-up items fly to; null without it
    std::size_t DropCount() const { return m_DropItemList.size(); }

private:
    struct DropItemInfo {
        std::int64_t serverID;
        std::string name, icon;
        int count, quality;
        std::string dropEft;  // path of the effect while it falls; also the key of its pool
        engine::Vec3 dropPosition;
        engine::Ref<VRN_DropItemShow> dropItem;  // null while its pool is full
        engine::Ref<engine::SceneObject> dropQualityEftObj;
        bool asked = false;
    };
    using Drops = std::vector<DropItemInfo>;

    void OnSceneBegin() { isSceneLoaded = false; }
    void OnSceneLoaded();
    void OnItemEnter(EventArg event);
    void OnItemLeave(EventArg event) { Remove(event->longParameter); }
    void OnPickUp(const MsgData_sPickUpItem& answer);
    void OnTeleport(EventArg event);
    void ReleaseAll();

    void InitDropObjPool();
    bool IsGold(const DropItemInfo& drop) const { return !m_itemEftPoolDict.contains(drop.dropEft); }
    VRN_SceneObjectPool* PoolOf(const DropItemInfo& drop) const;
    void Show(DropItemInfo& drop);
    Drops::iterator Find(std::int64_t id);
    void Remove(std::int64_t id);
    void Release(DropItemInfo& drop);
    void PickDropItem(std::int64_t id);

    float pickMaxDistance = 3;
    bool isSceneLoaded = false;
    Drops m_DropItemList;  // in the order in which they appeared
    engine::Ref<engine::SceneObject> poolRoot_;
    VRN_DropPickFly::Pool m_moneyEftObjectPool;
    std::map<std::string, VRN_DropPickFly::Pool> m_itemEftPoolDict;  // key: `DropItemInfo::dropEft`
    engine::Ref<engine::Node> m_BagTransform;
    Listeners events_;
};
