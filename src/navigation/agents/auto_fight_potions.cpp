#include "actor/player_data.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "features/items/shop_data.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/agents/auto_fight_nodes.h"
#include "script/bag_data_lua.h"
#include "script/config/config_data_mgr.h"

using enum BehaviorState;

namespace {

constexpr float kAnswerTime = 5;  // seconds to wait for the server to deliver or use a potion

BagDataLua& Bag() { return PlayerData::Instance()->BagDataLua(); }

bool CountDown(float& seconds) {  // true when the time is over
    seconds -= float(engine::Clock::Delta());
    if (seconds > 0) return false;
    seconds = 0;
    return true;
}

// A node without children that listens to one event while it runs.
template <class Leaf>
class ListeningNode : public VRN_BaseActionNode {
public:
    void DoStart() override {
        events_.On(Leaf::Event, static_cast<Leaf*>(this), &Leaf::OnEvent);
        static_cast<Leaf*>(this)->Begin();
    }
    void DoStop() override { events_.Clear(); }

private:
    Listeners events_;
};

// True when a potion helps: not when the player is dead. Asked again before each potion, because a revival or
// another cure may come while the player waits for it.
bool IsHealthLow() {
    const BaseAttr& attr = PlayerData::Instance()->BaseAttr;
    const auto hp = double(attr.CurHP()), most = double(attr.MaxHP());
    return hp > 0 && most > 0 && float(hp / most) < CoreEntry::gAutoAIMgr()->Config()->KeepLifePercent();
}

// Keeps the branch waiting until the player's health is low.
class VRN_HPCheckNode : public ListeningNode<VRN_HPCheckNode> {
public:
    static constexpr GameEvent Event = GE_PLAYER_HP;
    void OnEvent() { Begin(); }
    void Begin() { m_HPSwitch = IsHealthLow(); }
    void DoReset() override { m_HPSwitch = false; }
    BehaviorState DoUpdate() override { return m_HPSwitch ? Success : Running; }

private:
    bool m_HPSwitch = false;
};

// Succeeds when the player has a potion. Otherwise it buys some first, if the settings allow that.
class VRN_PotionCheckNode : public ListeningNode<VRN_PotionCheckNode> {
public:
    static constexpr GameEvent Event = GE_BAG_ITEM_ADD;
    void OnEvent() {
        m_IsAvailable = bool(Bag().GetPotion());
        if (m_IsAvailable) m_BuyWaitCount = 0;
    }
    void Begin() {
        m_IsAvailable = bool(Bag().GetPotion());
        if (m_IsAvailable || !CoreEntry::gAutoAIMgr()->Config()->BuyPotion()) return;
        constexpr int kBought = 99;
        if (const int item = Bag().GetBuyPotionID(); item > 0)
            ShopData::SendShoppingRequest(ConfigDataMgr::Instance()->Shop().GetShopIDFromItem(item), kBought);
        m_BuyWaitCount = kAnswerTime;
    }
    void DoReset() override {
        m_IsAvailable = false;
        m_BuyWaitCount = 0;
    }
    BehaviorState DoUpdate() override {
        if (m_BuyWaitCount > 0) {
            CountDown(m_BuyWaitCount);
            return Running;
        }
        return m_IsAvailable ? Success : Failure;
    }

private:
    bool m_IsAvailable = false;
    float m_BuyWaitCount = 0;  // above 0: seconds left to wait for a purchase
};

class VRN_UsePotionNode : public ListeningNode<VRN_UsePotionNode> {
public:
    static constexpr GameEvent Event = GE_BAG_USE_ITEM;
    void OnEvent(EventArg event) {
        if (!m_UseID || event->intParameter1 != m_UseID) return;
        m_UseID = 0;
        m_UseSuccee = event->intParameter == 0;
    }
    void Begin() {
        const LuaTable potion = IsHealthLow() ? Bag().GetPropPotion() : LuaTable();
        if (!potion) return;
        m_CD = Bag().GetItemInfoCD(potion.GetOr<std::int64_t>("UID"));
        if (m_CD > 0) return;
        m_UseWaitCount = kAnswerTime;
        m_UseID = potion.GetOr<int>("ID");
        Bag().SendUseItemRequest(potion.GetOr<int>("Bag"), potion.GetOr<int>("Pos"), 1, 0);
    }
    void DoReset() override {
        m_CD = 0;
        m_UseID = 0;
        m_UseSuccee = false;
    }
    BehaviorState DoUpdate() override {
        if (m_CD > 0) {
            if (CountDown(m_CD)) Begin();
            return Running;
        }
        if (!m_UseID) return m_UseSuccee ? Success : Failure;
        if (CountDown(m_UseWaitCount)) m_UseID = 0;
        return Running;
    }

private:
    float m_CD = 0;  // seconds until a potion may be drunk
    float m_UseWaitCount = 0;
    int m_UseID = 0;  // the item whose use is awaited
    bool m_UseSuccee = false;
};

}  // namespace

BehaviorNode NewPotionBranch() {
    auto branch = std::make_unique<VRN_SequenceNode>();
    branch->AddAction(std::make_unique<VRN_HPCheckNode>());
    branch->AddAction(std::make_unique<VRN_PotionCheckNode>());
    branch->AddAction(std::make_unique<VRN_UsePotionNode>());
    return branch;
}
