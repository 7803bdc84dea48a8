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

// What lies on the ground for the player, on its pooled object: it falls, rests under its name, and may then be
// picked up.
class VRN_DropItemShow : public engine::Component {
public:
    void Init(bool isGold, const std::string& name, int count, const std::string& icon, int quality);
    void PlayStayEfxObj();
    void SetCanPick() { CanPick = true; }

    void OnWake() override;
    void OnActivate() override;
    void OnDeactivate() override;
    void OnLateTick() override;  // it faces the viewer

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

// Flies a picked object before the camera to an element of the interface, and gives it back there.
class VRN_DropPickFly : public engine::Component {
public:
    using Pool = std::shared_ptr<VRN_SceneObjectPool>;
    void Init(engine::Vec3 from, engine::Vec3 to, const Pool& pickPool);
    void OnTick() override;

private:
    Pool mPickObjectPool;
    engine::Vec3 mDirection{0}, mEndPos{0};
    float mDistance = 0;
    float mTimeParam = 0;  // it gets faster
};

// The player's own drops. Those in reach are asked for once; the server answers whether they are his.
class VRN_DropMgr : public VRN_IModuleBase {
public:
    bool LoadSrv(VRN_ModuleMgr& IModuleSrv) override {
        IModuleSrv.GDropMgr = this;
        return true;
    }
    void InitializeSrv() override;
    void OnTick() override;

    engine::Node* BagNode();  // of the main panel, where picked items fly to; null without it
    std::size_t DropCount() const { return m_DropItemList.size(); }

private:
    struct DropItemInfo {
        std::int64_t serverID;
        std::string name, icon;
        int count, quality;
        std::string dropEft;  // how it falls, and the key of its pool
        engine::Vec3 dropPosition;
        engine::Ref<VRN_DropItemShow> dropItem;  // none while its pool has no place left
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
    Drops m_DropItemList;  // in the order of arrival
    engine::Ref<engine::SceneObject> poolRoot_;
    VRN_DropPickFly::Pool m_moneyEftObjectPool;
    std::map<std::string, VRN_DropPickFly::Pool> m_itemEftPoolDict;  // by the effect of the fall
    engine::Ref<engine::Node> m_BagTransform;
    Listeners events_;
};
