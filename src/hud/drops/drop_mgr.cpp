/*
 * Follows the local player's drops from the server's enter message until they are picked up, leave
 * or are cleared. `VRN_DropMgr` keeps the list, takes the visible objects from pools and asks the
 * server for drops within reach; a drop goes only when an answer or event says so.
 * `VRN_DropItemShow` runs the change from falling to resting on such an object. `VRN_DropPickFly`
 * moves a pooled object towards a place on the interface and then returns it. Names and flights
 * are requested through interface events, so this code doesn't draw them.
 */
#include "hud/drops/drop_mgr.h"

#include "actor/kinds/main_player.h"
#include "assets/atlas_manager.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/ui_tips.h"
#include "engine/objects/frame.h"
#include "engine/services/log.h"
#include "engine/services/text.h"
#include "engine/show/audio.h"
#include "engine/show/camera.h"
#include "handlers/net_logic_game.h"
#include "hud/hud_pool.h"
#include "messages/items.h"
#include "messages/scene.h"
#include "script/config/config_data_mgr.h"
#include "script/localize_document.h"
#include "sound/sound_mgr.h"
#include "ui/panels/panel_mgr.h"
#include "ui/panels/ui_event_mgr.h"
#include "view/camera/camera_mgr.h"

using engine::Format;
using engine::SceneObject;
using engine::Vec3;

namespace {

constexpr const char* kGoldFalls = "Effect/skill/remain/fx_diaoluo_jinbi";
constexpr const char* kGoldRests = "Effect/common/money_s";
// Each entry gets a pool under its path, so an item's configuration must name exactly this path to
// use it.
constexpr const char* kItemFalls[] = {"Effect/skill/remain/fx_diaoluo_baoxiang"};
constexpr const char* kItemRests = "UI/Templates/Drop/DropItem";
constexpr const char* kRings[] = {  // effects around a drop, by quality
    "Effect/common/fx_baoxiangpinzhi_lv",   "Effect/common/fx_baoxiangpinzhi_lan",
    "Effect/common/fx_baoxiangpinzhi_zi",   "Effect/common/fx_baoxiangpinzhi_cheng",
    "Effect/common/fx_baoxiangpinzhi_fen",  "Effect/common/fx_baoxiangpinzhi_hong",
    "Effect/common/fx_baoxiangpinzhi_caise"};

float Constant(int row) { return ConfigDataMgr::Instance()->Consts().GetValue<float>(row, "fval"); }

// Sends an event of the interface to `VRN_DropTipMgr`, which shows the names and flights of drops.
template <class... A>
void Send(const char* event, const A&... args) {
    // Arguments fill the slots from 0 in the order given. "EU_ADD_DROPITEMTEXT", for example,
    // carries the object in 0, the text in 1, the quality in 2 and the gold flag in 3. All are set
    // before the event is sent.
    int slot = 0;
    (VRN_UIEventMgr::SetArg(UIEventParam(slot++), engine::Value(args)), ...);
    VRN_UIEventMgr::SendEvent(event);
}

// Creates the template for a pool of drops: one child is shown while the drop falls, the other one while it rests.
SceneObject* CreateDropObj(const char* falls, const char* rests, engine::Node* root) {
    SceneObject* drop = engine::NewObject("dropItemObj", root);
    drop->SetActive(false);
    // The resting part is required: without it the half-built template is destroyed. The falling
    // part may be missing.
    SceneObject* resting = ResLoader::Make(rests, {.parent = drop->node(), .active = true});
    if (!resting) {
        engine::Destroy(drop);
        return nullptr;
    }
    resting->name = "dropItem";
    resting->node()->SetLocalPosition({0, 0.3f, 0});
    if (SceneObject* falling = ResLoader::Make(falls, {.parent = drop->node(), .active = false}))
        falling->name = "fallObj";
    // Comes last because `OnWake` looks up the children by the names set above.
    drop->Add<VRN_DropItemShow>();
    return drop;
}

// Returns null when the template can't be built, so callers must check the pool.
VRN_DropPickFly::Pool NewPool(const char* falls, const char* rests, SceneObject* root) {
    constexpr int kFirst = 1, kGrowth = 5, kMostIdle = 20;
    SceneObject* model = CreateDropObj(falls, rests, root->node());
    return model ? std::make_shared<VRN_SceneObjectPool>(model, root, kFirst, kGrowth, kMostIdle) : nullptr;
}

}  // namespace

// ---- VRN_DropItemShow

void VRN_DropItemShow::OnWake() {
    mFallTran = node()->Child("fallObj");
    mStayTran = node()->Child("dropItem");
    const engine::Node* image = mStayTran ? mStayTran->Child("Image") : nullptr;
    mItemImage = image ? image->Get<engine::Image>() : nullptr;
    object()->Add<engine::AudioSource>()->playOnWake = false;
}

void VRN_DropItemShow::OnActivate() {
    Show(false);
    // The drop starts with its falling part; this delayed call shows the resting part and the
    // name. `Init` must have run by then, because the text is made from its values. Picking up has
    // a delay of its own, from the configuration.
    Call<&VRN_DropItemShow::PlayStayEfxObj>(1);
    Call<&VRN_DropItemShow::SetCanPick>(Constant(427));
}

void VRN_DropItemShow::Show(bool rests) {
    if (mFallTran) mFallTran->Owner()->SetActive(!rests);
    if (mStayTran) mStayTran->Owner()->SetActive(rests);
}

void VRN_DropItemShow::Init(bool isGold, const std::string& name, int count, const std::string& icon,
                            int itemQuality) {
    isGold_ = isGold;
    itemName = name;
    count_ = count;
    quality = itemQuality;
    // Gold keeps the look of its template; only items take an icon from the atlas.
    if (isGold || !mItemImage) return;
    mItemImage->sprite = AtlasManager::Instance()->GetSprite(icon);
    mItemImage->SetNativeSize();
}

void VRN_DropItemShow::PlayStayEfxObj() {
    Show(true);
    // A name "Ore" with a count of 3 is sent as "Orex3".
    Send("EU_ADD_DROPITEMTEXT", object(), Format("{0}x{1}", itemName, count_), quality, isGold_);
}

void VRN_DropItemShow::OnLateTick() {
    // Copies the camera's rotation after the ordinary tick, so the drop keeps facing the view as
    // the camera turns.
    if (const engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera())
        node()->SetRotation(camera->node()->rotation());
}

// ---- VRN_DropPickFly

void VRN_DropPickFly::Init(Vec3 from, Vec3 to, const Pool& pickPool) {
    mPickObjectPool = pickPool;
    // `OnTick` raises this value, so a reused object must start again from 3.
    mTimeParam = 3;
    mEndPos = from;
    node()->SetPosition(from);
    node()->SetLocalScale(Vec3(1));
    node()->SetRotation(engine::Quat(1, 0, 0, 0));
    const engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera();
    const engine::Camera* interface = MainPanelMgr::Instance()->uiCamera.Get();
    if (!camera || !interface) return;
    // The target lies on the interface, not in the world. It is therefore kept as a direction
    // through that point of the screen and a distance from the camera, from which `OnTick`
    // computes the end point anew; the flight thus follows a moving camera.
    mDistance = engine::Distance(from, camera->node()->position());
    mDirection = camera->ScreenRay(engine::Vec2(interface->WorldToScreen(to))).direction;
}

void VRN_DropPickFly::OnTick() {
    if (const engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera())
        mEndPos = camera->node()->position() + mDirection * mDistance;
    if (engine::Distance(node()->position(), mEndPos) > 0.1f) {
        // Covers a share of the remaining way. With a tick of 0.02 seconds the first share is 0.02
        // * 3 = 0.06; after 20 ticks the factor is 4 and the share 0.08, so the object doesn't
        // linger near the end.
        node()->SetPosition(engine::Lerp(node()->position(), mEndPos, float(engine::Clock::Delta()) * mTimeParam));
        mTimeParam += 0.05f;
    } else if (const Pool pool = std::move(mPickObjectPool)) {
        // The move has emptied the member, so a further tick can't return the same object twice.
        pool->RecycleTemplateInstance(object());
    }
}

// ---- VRN_DropMgr

void VRN_DropMgr::InitializeSrv() {
    events_.On(GE_BEGIN_LOADSCENE, this, &VRN_DropMgr::OnSceneBegin);
    events_.On(GE_AFTER_LOADSCENE, this, &VRN_DropMgr::OnSceneLoaded);
    events_.On(GE_OBJ_ITEM_ENTER, this, &VRN_DropMgr::OnItemEnter);
    events_.On(GE_OBJ_ITEM_LEAVE, this, &VRN_DropMgr::OnItemLeave);
    events_.On(GE_ITEM_PICKUP, this, &VRN_DropMgr::OnPickUp);
    events_.On(GE_TELEPORT, this, &VRN_DropMgr::OnTeleport);
    events_.On(GE_OBJ_CLEAR, this, &VRN_DropMgr::ReleaseAll);
    pickMaxDistance = Constant(420);
}

void VRN_DropMgr::OnSceneLoaded() {
    isSceneLoaded = true;
    // Drops of the previous scene go back to their pools first. The pools themselves are built
    // once, after the first load, and their root persists across scenes.
    ReleaseAll();
    if (!poolRoot_) InitDropObjPool();
}

void VRN_DropMgr::InitDropObjPool() {
    poolRoot_ = engine::NewObject("DropPoolRoot");
    engine::Persist(poolRoot_.Get());
    for (const char* falls : kItemFalls)
        if (auto pool = NewPool(falls, kItemRests, poolRoot_.Get())) m_itemEftPoolDict[falls] = std::move(pool);
    m_moneyEftObjectPool = NewPool(kGoldFalls, kGoldRests, poolRoot_.Get());
}

// An effect without a pool of its own falls back to the money pool. The result is null if that one
// couldn't be built either.
VRN_SceneObjectPool* VRN_DropMgr::PoolOf(const DropItemInfo& drop) const {
    const auto pool = m_itemEftPoolDict.find(drop.dropEft);
    return pool != m_itemEftPoolDict.end() ? pool->second.get() : m_moneyEftObjectPool.get();
}

void VRN_DropMgr::OnItemEnter(EventArg event) {
    const auto item = Carried<MsgData_sSceneObjectEnterItem>(event);
    const CPlayerObject* player = MainPlayer();
    // Drops of other players are ignored, as are those that arrive before the scene is ready.
    if (!isSceneLoaded || !item || !player || item->Owner != player->serverID) return;

    const LuaTable row = ConfigDataMgr::Instance()->BagItem().GetItemConfig(item->ConfigID);
    if (!row) return engine::LogError(Format("config error:id {0} no config data", item->ConfigID));
    const auto looks = row.GetOr<std::string>("dmeshid");
    // The field holds the icon and the falling effect: "a#b" gives the icon "a" and the effect
    // "b". Any other number of parts is an error.
    const std::vector<std::string> parts = engine::Split(looks, '#');
    if (parts.size() != 2) return engine::LogError(Format("item config error:{0};{1}", item->ConfigID, looks));

    Vec3 place = CommonTools::ServerPosToClient(item->PosX, item->PosY);
    // The message gives only two coordinates, so the height comes from the terrain.
    place.y = CommonTools::GetTerrainHeight(place);
    DropItemInfo drop{.serverID = item->Guid,
                      .name = row.GetOr<std::string>("name"),
                      .icon = parts[0],
                      .count = item->Count,
                      .quality = row.GetOr<int>("quality"),
                      .dropEft = parts[1],
                      .dropPosition = place,
                      .dropItem = {},
                      .dropQualityEftObj = {}};
    // `Show` and `Release` use the pool without a check, so a drop without one must not enter the
    // list.
    if (!PoolOf(drop)) return;
    Remove(drop.serverID);  // after a lost connection is resumed, the server sends existing drops again
    Show(drop);
    m_DropItemList.push_back(std::move(drop));
}

// When its pool is full, the drop stays invisible, but the player can pick it up; `OnTick` tries again.
void VRN_DropMgr::Show(DropItemInfo& drop) {
    VRN_SceneObjectPool& pool = *PoolOf(drop);
    // With a maximum of 20 and no idle object, a pool of 20 may still hand one out, but a pool of
    // 21 may not.
    if (pool.AvailableTemplateCount() == 0 && pool.GetPoolCount() > pool.AvailableTemplateCountMaximum()) return;
    SceneObject* object = pool.ObtainTemplateInstance();
    if (!object) return;
    object->node()->SetPosition(drop.dropPosition);
    drop.dropItem = object->Get<VRN_DropItemShow>();
    // Qualities 0 to 6 choose a ring by index; gold and any other quality get none.
    const bool hasRing = !IsGold(drop) && drop.quality >= 0 && drop.quality < int(std::size(kRings));
    if (SceneObject* ring = hasRing ? CoreEntry::gGameObjPoolMgr()->Instantiate(kRings[drop.quality]) : nullptr) {
        engine::Attach(ring->node(), object->node());
        // Remembered separately because the ring comes from another pool than the drop and must go
        // back there.
        drop.dropQualityEftObj = ring;
    }
    drop.dropItem->Init(IsGold(drop), drop.name, drop.count, drop.icon, drop.quality);
}

VRN_DropMgr::Drops::iterator VRN_DropMgr::Find(std::int64_t id) {
    return std::ranges::find(m_DropItemList, id, &DropItemInfo::serverID);
}

void VRN_DropMgr::Remove(std::int64_t id) {
    const auto drop = Find(id);
    if (drop == m_DropItemList.end()) return;
    // Must precede the erase, since the entry holds the only references used to return the
    // objects.
    Release(*drop);
    m_DropItemList.erase(drop);
}

void VRN_DropMgr::Release(DropItemInfo& drop) {
    SceneObject* object = drop.dropItem ? drop.dropItem->object() : nullptr;
    if (object) Send("EU_REMOVE_DROPITEMTEXT", object);
    // The ring leaves before the drop is recycled; otherwise it would stay attached to an object
    // that another drop may reuse. A drop that was never shown has neither and passes through
    // untouched.
    if (drop.dropQualityEftObj) CoreEntry::gGameObjPoolMgr()->Destroy(drop.dropQualityEftObj.Get());
    if (object) PoolOf(drop)->RecycleTemplateInstance(object);
}

void VRN_DropMgr::ReleaseAll() {
    for (DropItemInfo& drop : m_DropItemList) Release(drop);
    m_DropItemList.clear();
}

void VRN_DropMgr::OnTeleport(EventArg event) {
    if (event->intParameter1 == 0) ReleaseAll();
}

// ---- picking up

void VRN_DropMgr::OnTick() {
    if (m_DropItemList.empty()) return;
    const CPlayerObject* player = MainPlayer();
    const Vec3 at = player ? player->GetPosition() : Vec3(0);
    std::vector<std::int64_t> ids;
    for (DropItemInfo& drop : m_DropItemList) {
        if (!drop.dropItem) Show(drop);
        // A drop with no object skips the `CanPick` test, so it can be requested while invisible.
        // `asked` keeps the same request from being sent on every tick.
        if (drop.asked || !player || (drop.dropItem && !drop.dropItem->CanPick)) continue;
        // Height doesn't count: a drop 3 away in x, 4 in z and 10 higher is at distance 5. It is
        // in reach only if the limit is greater than 5.
        const Vec3 way{at.x - drop.dropPosition.x, 0, at.z - drop.dropPosition.z};
        if (engine::Length(way) >= pickMaxDistance) continue;
        drop.asked = true;
        ids.push_back(drop.serverID);
    }
    // One request carries all drops that came within reach in this tick.
    if (!ids.empty()) NetLogicGame::Instance()->SendReqPickUpItem(ids);
}

void VRN_DropMgr::OnPickUp(const MsgData_sPickUpItem& answer) {
    enum { kPicked = 0, kAgain = -1, kNoRoom = -3 };
    for (const auto& item : answer.Data) {
        if (item->Result == kNoRoom) UITips::ShowTips(LocalizeDocument::GetDoc(1602));
        if (item->Result == kPicked) PickDropItem(item->ID);
        // Looked up only after `PickDropItem`, which erases its entry. Clearing `asked` lets
        // `OnTick` request the drop again; after `kNoRoom` it stays set.
        if (const auto drop = Find(item->ID); drop != m_DropItemList.end() && item->Result == kAgain)
            drop->asked = false;
    }
}

void VRN_DropMgr::PickDropItem(std::int64_t id) {
    const auto drop = Find(id);
    if (drop == m_DropItemList.end()) return;
    if (IsGold(*drop)) {
        constexpr int kGoldSound = 900014;
        Send("EU_SHOW_DROPGOLDGFLY", drop->count, drop->dropPosition);
        SoundMgr::PlayUISound(kGoldSound);
    } else {
        const engine::Node* bag = BagNode();
        Send("EU_SHOW_DROPFLY", drop->icon, drop->dropPosition, bag ? bag->position() : Vec3(0),
             Format("{0} x{1}", drop->name, drop->count), drop->quality);
    }
    // Comes last: it erases the entry whose icon, name and position the events above still read.
    Remove(id);
}

engine::Node* VRN_DropMgr::BagNode() {
    // The search through the panel runs only until the node is found. While the panel isn't loaded
    // the result is null, and the next call searches again.
    if (m_BagTransform) return m_BagTransform.Get();
    const PanelBase* panel = MainPanelMgr::Instance()->GetLoadedPanel("UIMain");
    const engine::Node* holder = panel ? panel->node()->DeepFindChild("ChatInfoHolder") : nullptr;
    m_BagTransform = holder ? holder->DeepFindChild("Bag") : nullptr;
    return m_BagTransform.Get();
}
