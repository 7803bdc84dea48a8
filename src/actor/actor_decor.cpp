// Things that accompany an actor: magic key, lord, fate wheel, circle and footprints. Also the marks of its head
// bar.
#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "actor/player_hp.h"
#include "assets/pools/effect_pools.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "engine/objects/frame.h"
#include "script/config/config_data_mgr.h"
#include "world/actor_loader.h"
#include "world/preload_pool.h"

using engine::SceneObject;
using engine::Vec3;

namespace {

LuaTable Row(const char* table, int id) { return VRN_LuaDataConfig::Instance()->GetRowData(table, id); }

VRN_SceneObjectPoolMgr& Effects() { return *CoreEntry::gGameObjPoolMgr(); }

// Takes the member by reference and clears it, because the pool may hand the same object out
// again. An empty reference is fine.
void GiveBack(engine::Ref<SceneObject>& effect) {
    if (effect) Effects().Destroy(effect.Get());
    effect = nullptr;
}

// For parts that don't come from a pool: they are destroyed, not given back.
void Remove(engine::Ref<SceneObject>& part) {
    if (part) engine::Destroy(part.Get());
    part = nullptr;
}

}  // namespace

void CActorObject::GiveBackMagicKey() {
    // The model id tells the pool what it gets back, so the old id must still be in place here.
    // `ChangeFaBao` therefore calls this before it stores the new key and model.
    if (mFaBao && mCurFaBaoModeId)
        CoreEntry::gSceneLoader()->RecycleMagicKey(mCurFaBaoModeId, mFaBao.Get(), false);  // never a simple model
    mFaBao = nullptr;
    mCurFaBaoModeId = 0;
}

void CActorObject::GiveBackFateWheel() {
    if (mMinglun && mCurMinglunModelID)
        CoreEntry::gObjPoolMgr()->VRN_RecycleObject(mCurMinglunModelID, mMinglun.Get(), m_IsSimple);
    mMinglun = nullptr;
    mCurMinglunModelID = 0;
}

void CActorObject::ChangeFaBao(int id) {
    if (id == mCurFaBaoID) return;
    if (id) {
        // Ids of keys and of their skins share one parameter. The skin table is asked only when
        // the first table has no such row.
        LuaTable row = Row("t_spirit", id);
        if (!row) row = Row("t_spiritskin", id);
        const int model = row.GetOr<int>("model");
        // A failure here or in loading keeps the old key and the old `mCurFaBaoID`, so a later
        // call with the same id tries again.
        if (!model) return;
        SceneObject* key = CoreEntry::gSceneLoader()->LoadMagicKey(this, model, GetPosition(),
                                                                   node()->eulerAngles(), {1, 1, 1}, InPKShow());
        if (!key) return;
        GiveBackMagicKey();
        mFaBao = key;
        mCurFaBaoModeId = model;
        // A key that is loaded while the actor or its key is hidden must not appear.
        CommonTools::SetActiveEx(key, mShowMagic && mVisiable);
    } else {
        GiveBackMagicKey();
    }
    mCurFaBaoID = id;
}

void CActorObject::ChangeLord(int lordId) {
    if (lordId == m_LordId) return;
    // Stored before loading, unlike the id of the magic key. If the path is empty or loading
    // fails, the old lord is gone, and a second call with the same id does nothing.
    m_LordId = lordId;
    Remove(m_LordGo);
    if (!lordId) return;
    const auto path = Row("t_equiplord", lordId).GetOr<std::string>("show_asset_path");
    // Made inactive when the actor is hidden, so it doesn't show up alone.
    if (!path.empty()) m_LordGo = ResLoader::Make(path, {.active = mVisiable});
    if (m_LordGo) engine::Attach(m_LordGo->node(), node());
}

void CActorObject::ChangeMinglun(int id) {
    if (m_BaseAttr) m_BaseAttr->MinglunID = id;  // a hidden actor gets its fate wheel when it is shown again
    // `mCurMinglunID` stays unchanged on this return. If id 5 arrives while the actor is hidden,
    // the attributes hold 5 but the current id doesn't, so a later call with 5 isn't taken for a
    // repetition.
    if (!mVisiable || m_IsSimple || id == mCurMinglunID) return;
    if (id) {
        const int model = BaseAttr::GetMinglunModelID(id);
        SceneObject* wheel = CoreEntry::gSceneLoader()->LoadMinglun(this, model, GetPosition(),
                                                                    node()->eulerAngles(), {1, 1, 1}, m_IsSimple);
        // The old wheel is given back only once the new one exists. On failure it stays, and so
        // does its id.
        if (!wheel) return;
        GiveBackFateWheel();
        engine::Attach(wheel->node(), node());
        mMinglun = wheel;
        mCurMinglunModelID = model;
    } else {
        GiveBackFateWheel();
    }
    mCurMinglunID = id;
}

void CActorObject::ChangeZhenFa(int id) {
    if (!mVisiable) return;
    // Comes before the lookup, so an id without a row simply removes the circle. There is no
    // comparison with the current id: the same id loads the circle anew.
    GiveBack(mZhenFa);
    const LuaTable row = Row("t_zhenfa", id);
    if (!row) return;
    // Two steps: the circle's row names a row of `t_model`, and that one holds the path.
    std::string path = Row("t_model", row.GetOr<int>("ui_show_sen")).GetOr<std::string>("skl");
    if (path.empty()) return;
    if (InPKShow()) path = CommonTools::AddPvpPostfix(path);
    mZhenFa = Effects().Instantiate(path);
    if (!mZhenFa) return;
    // Read before attaching and set again afterwards, so that the circle keeps the size it was
    // made with.
    const Vec3 scale = mZhenFa->node()->localScale();
    engine::Attach(mZhenFa->node(), node());
    mZhenFa->node()->SetLocalScale(scale);
}

// ---- footprints

void CActorObject::FootPrintStye(int id) {
    if (!mVisiable) return;
    // With all paths empty, `LoadFootPrint` returns at once and `LoadFootPrintEffect` only gives
    // back the lasting effect. An id without a row keeps the earlier paths, and both calls go on
    // with those.
    if (id == 0) {
        _FootPint = _strPfxNamePath = _strPfxNamePath_new = "";
    } else if (const LuaTable row = Row("t_footprint", id)) {
        _FootPint = row.GetOr<std::string>("effect");
        _strPfxNamePath = row.GetOr<std::string>("trail_Effect");
        _strPfxNamePath_new = row.GetOr<std::string>("trail_Effect_new");
    }
    LoadFootPrint();
    LoadFootPrintEffect(_strPfxNamePath_new);
}

void CActorObject::LoadFootPrint() {
    constexpr float kGap = 0.3f;
    if (_FootPint.empty() || (m_ActorType != AT_LOCAL_PLAYER && m_ActorType != AT_REMOTE_PLAYER)) return;
    const float now = float(engine::Clock::Now());
    // Limits how often prints appear. After a print at 10.0 seconds, a call at 10.2 is ignored and
    // one at 10.4 makes the next.
    if (now - m_LastFootTime < kGap) return;
    // Set before loading, so a failed load also waits for the gap instead of being tried again at
    // once.
    m_LastFootTime = now;

    SceneObject* print = Effects().Instantiate(_FootPint);
    if (!print) return;
    const engine::Node* foot = CommonTools::DeepFindChild(node(), "E_Root");
    // The print isn't attached to the actor: it stays where it was made, slightly above the foot
    // node, while the actor moves on.
    print->node()->SetPosition((foot ? foot->position() : GetPosition()) + Vec3(0, 0.1f, 0));
    print->node()->SetLocalScale({1, 1, 1});
    print->node()->SetForward(node()->forward());
    print->GetOrAdd<VRN_EffectAttachPool>()->Init(nullptr, 2, false);

    SceneObject* trail = _strPfxNamePath.empty() ? nullptr : Effects().Instantiate(_strPfxNamePath);
    if (!trail) return;
    mHolder = GetCenterSocket();
    // The trail, in contrast, follows the actor, at its centre node or, if there is none, at its
    // root.
    engine::Attach(trail->node(), mHolder ? mHolder.Get() : node());
    trail->GetOrAdd<VRN_EffectAttachPool>()->Init(nullptr, 0.5f, false);
}

void CActorObject::LoadFootPrintEffect(const std::string& PfxNamePath) {
    // The old effect goes first, so an empty path serves to remove it.
    GiveBack(footEffect);
    if (PfxNamePath.empty()) return;
    footEffect = Effects().Instantiate(PfxNamePath);
    if (!footEffect) return;
    mHolder = node();
    engine::Attach(footEffect->node(), node());
}

// ---- marks of the head bar

void CActorObject::ChangeHeroTitle(int id) {
    // A change that arrives while the actor is hidden is not stored here.
    if (mVisiable && mHealth) mHealth->OnHeroTitleChange(id);
}

void CActorObject::ChangeFaction(int iCamp) {
    // Kept even without a head bar, because `TakeOver` hands it on to the next body.
    mFaction = iCamp;
    if (mHealth) mHealth->OnChangeFaction(iCamp);
}

void CActorObject::ChangeMonsterBelong(int nBelongType, std::int64_t nBelongID) {
    if (mHealth) mHealth->OnChangeBelong(nBelongType, nBelongID);
}
