// An actor's weapon, wing and clothes.
#include "actor/actor_object.h"
#include "actor/animation_mgr.h"
#include "actor/base_attr.h"
#include "actor/base_tool.h"
#include "actor/player_hp.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "engine/show/clip_player.h"
#include "engine/show/renderer.h"
#include "features/growth/tranform_mgr.h"
#include "script/config/config_data_mgr.h"
#include "view/effects/quality_parts.h"
#include "world/actor_loader.h"

using engine::Node;
using engine::SceneObject;
using engine::Vec3;

namespace {

constexpr float kShadowSize = 4.8f;
constexpr int kDefaultWeapon = 9, kDefaultWing = 10;
constexpr int kTwoHanded = 4;  // the profession with a weapon in each hand

// Creates the model `id`, or the default model when that one is missing. Then `missing` becomes `id`, and `id` the
// default model's id.
SceneObject* LoadModel(int& id, int& missing, int defaultKind, int param, bool simple) {
    ActorLoader& loader = *CoreEntry::gSceneLoader();
    if (SceneObject* model = loader.LoadModelObject(id, false, false, simple)) return model;
    missing = std::exchange(id, CommonTools::GetDefaultModelId(defaultKind, param));
    return loader.LoadModelObject(id, false, false, simple);
}

void Replace(engine::Ref<SceneObject>& part, SceneObject* with) {
    if (part) engine::Destroy(part.Get());
    part = with;
}

void PutInHand(engine::Ref<SceneObject>& weapon, SceneObject* model, Node& hand, float scale) {
    Replace(weapon, model);
    if (!model) return;
    model->SetActive(true);
    engine::Attach(model->node(), &hand);
    model->node()->SetLocalScale(Vec3(scale));
}

SceneObject* ChildObject(SceneObject* parent, const char* name) {
    Node* child = parent->node()->Child(name);
    return child ? child->Owner() : nullptr;
}

void PlayOn(const engine::Ref<SceneObject>& weapon, engine::Ref<engine::ClipPlayer>& player, const LuaTable& row,
            const std::string& clip) {
    if (!weapon) return;
    if (!player) player = weapon->Get<engine::ClipPlayer>();
    if (!player || !FindModelClip(*player, row, clip)) return;
    player->Stop(clip);  // a clip that is already playing would go on
    player->Play(clip);
}

}  // namespace

void CActorObject::ChangeWeapon(int id) {
    missingWeapon = 0;
    if (m_ActorType == AT_PET || id == mCurWeapon) return;
    if (!mRightHand) mRightHand = VRN_BaseTool::FindChildTransform(object(), "DM_R_Hand");
    if (!mRightHand) return LogMgr::LogWarning("找不到节点\"DM_R_Hand\"");

    const int job = m_BaseAttr ? m_BaseAttr->Prof() : 0;
    SceneObject* model = LoadModel(id, missingWeapon, kDefaultWeapon, job, false);
    if (!model) return;
    SetShadow(model, id, kShadowSize);

    const float scale = CoreEntry::gMorphMgr()->GetMorphWeaponScale(serverID);
    mRightWeaponAni = nullptr;
    if (job == kTwoHanded) {
        PutInHand(mRightWeapon, ChildObject(model, "DM_R_wuqi01"), *mRightHand, scale);
        if (!mLeftHand) mLeftHand = VRN_BaseTool::FindChildTransform(object(), "DM_L_Hand");
        if (!mLeftHand) {
            LogMgr::LogWarning("找不到节点\"DM_L_Hand\"");
            return engine::Destroy(model);
        }
        mLeftWeaponAni = nullptr;
        PutInHand(mLeftWeapon, ChildObject(model, "DM_L_wuqi01"), *mLeftHand, scale);
        engine::Destroy(model);
    } else {
        PutInHand(mRightWeapon, model, *mRightHand, scale);
    }
    mCurWeapon = id;
}

void CActorObject::PlayWeaponAction(const std::string& rightClip, const std::string& leftClip) {
    const LuaTable row = ConfigDataMgr::Instance()->Common().GetModelConfig(mCurWeapon);
    PlayOn(mRightWeapon, mRightWeaponAni, row, rightClip);
    PlayOn(mLeftWeapon, mLeftWeaponAni, row, leftClip);
}

void CActorObject::ChangeWing(int id) {
    missingWing = 0;
    if (id == mCurWing || CoreEntry::gMorphMgr()->IsInMorph(serverID)) return;
    if (!mBackHolder) mBackHolder = VRN_BaseTool::FindChildTransform(object(), "E_back");
    if (id) {
        if (!mBackHolder) return LogMgr::LogWarning("找不到节点\"E_back\"");
        SceneObject* wing = LoadModel(id, missingWing, kDefaultWing, 0, InPKShow());
        if (!wing) return;
        Replace(mWing, wing);
        engine::Attach(wing->node(), mBackHolder.Get());
        const LuaTable row = ConfigDataMgr::Instance()->Common().GetModelConfig(id);
        wing->node()->SetLocalScale(
            {row.GetOr<float>("scaleX", 1), row.GetOr<float>("scaleY", 1), row.GetOr<float>("scaleZ", 1)});
        FindModelClips(*wing, row, {StateParameter::ANI_NAME_STAND, StateParameter::ANI_NAME_RUN});
        wing->SetActive(true);
        if (auto* clips = wing->Get<engine::ClipPlayer>(); clips && IsDeath()) clips->StopAll();
        SetShadow(wing, id, kShadowSize);
    } else {
        Replace(mWing, nullptr);
        m_IsInFly = false;
    }
    mCurWing = id;

    if (!IsRiding()) {
        PlayOnFootClip();
        if (mHealth) mHealth->OnNodeChange(object(), "E_top");
    }
    mInWing = true;
    if (mWing) CommonTools::SetActiveEx(mWing.Get(), mShowWing && mVisiable);
}

void CActorObject::PlayOnFootClip() {
    if (IsDeath()) return;  // a dead actor keeps its death clip
    using Clips = StateParameter;
    const ACTOR_STATE state = curActorState();
    if (IsWing() && m_IsInFly) {
        const bool runs = state == AS_RUN || state == AS_RUN_ATTACK;
        PlayAction(runs ? Clips::ANI_NAME_FLY_RUN : Clips::ANI_NAME_FLY_STAND);
        if (auto* wing = mWing->Get<engine::ClipPlayer>())
            wing->Play(runs ? Clips::ANI_NAME_RUN : Clips::ANI_NAME_STAND);
        return;
    }
    PlayAction(state == AS_RUN            ? Clips::ANI_NAME_RUN
               : state == AS_RUN_ATTACK   ? Clips::ANI_NAME_RUN_ATTACK
               : state == AS_STAND_ATTACK ? Clips::ANI_NAME_STAND_ATTACK
                                          : Clips::ANI_NAME_STAND);
}

// ---- clothes: the body takes over their mesh and materials

void CActorObject::ChangeClothes(int id) {
    missingClothes = 0;
    if (id == mClothes || CoreEntry::gMorphMgr()->IsInMorph(serverID)) return;
    SceneObject* clothes = CoreEntry::gSceneLoader()->LoadModelObject(id, true, false, false);
    if (!clothes) {
        missingClothes = id;
        return LogMgr::LogWarning("加载衣服id:{0}失败", id);
    }

    auto* body = GetSkinnedMeshRenderer(node());
    auto* part = GetSkinnedMeshRenderer(clothes->node());
    if (body && part) {
        if (!mSelfBone) mSelfBone = RecursiveFindChild(node(), "DM_mount");
        SetBones(*body->object(), *part->object(), *object(), mSelfBone ? mSelfBone->Owner() : nullptr);
        body->mesh = part->mesh;
        body->materials = part->materials;
    }
    MeterialSet(*node(), *clothes->node());
    if (m_bStealthState && !IsHiddenBy(HiddenBy::Stealth)) StealthSelf(true);  // the new materials are opaque
    mClothes = id;
}

void CActorObject::WearDownloaded() {
    const auto isReady = [](int model) {
        const LuaTable row = ConfigDataMgr::Instance()->Common().GetModelConfig(model);
        return row && CommonTools::TemplateIsReady(row.GetOr<std::string>("skl"));
    };
    if (missingWeapon && isReady(missingWeapon)) ChangeWeapon(missingWeapon);
    if (missingWing && isReady(missingWing)) ChangeWing(missingWing);
    if (missingClothes && isReady(missingClothes)) ChangeClothes(missingClothes);
}

void CActorObject::WearSameAs(const CActorObject& other) {
    if (other.mClothes) ChangeClothes(other.mClothes);
    if (other.mRightWeapon) ChangeWeapon(other.mCurWeapon);
    ChangeWing(other.mCurWing);
}

engine::SkinnedRenderer* CActorObject::GetSkinnedMeshRenderer(Node* transform) {
    if (transform)
        for (const auto& child : transform->Children())
            if (auto* renderer = child->Get<engine::SkinnedRenderer>()) return renderer;
    return nullptr;
}

VRN_MaterialQuality* CActorObject::GetMateialSetting(Node* transform) {
    auto* renderer = GetSkinnedMeshRenderer(transform);
    return renderer ? renderer->Get<VRN_MaterialQuality>() : nullptr;
}

void CActorObject::SetBones(SceneObject& goBodyPart, SceneObject& goAvatarPart, SceneObject& root,
                            SceneObject* boneRoot) {
    using Which = SceneObject::Which;
    auto* body = goBodyPart.GetBelow<engine::SkinnedRenderer>(Which::All);
    auto* avatar = goAvatarPart.GetBelow<engine::SkinnedRenderer>(Which::All);
    if (!body || !avatar) return;
    const Node* skeleton = (boneRoot ? *boneRoot : root).node();
    std::vector<engine::Ref<Node>> bones;
    for (const auto& bone : avatar->bones)
        bones.push_back(bone ? RecursiveFindChild(skeleton, bone->Name()) : nullptr);
    body->bones = std::move(bones);
}

void CActorObject::MeterialSet(Node& self, Node& to) {
    Node* body = self.Child("body");
    Node* source = to.Child("body");
    if (!body || !source) return;
    auto* own = body->Owner()->GetOrAdd<VRN_MaterialQuality>();
    auto* quality = source->Get<VRN_MaterialQuality>();
    own->mats.clear();
    if (!quality) return;
    own->ReadOriginals();
    own->mats = quality->mats;
    own->Set();
}

Node* CActorObject::RecursiveFindChild(const Node* t, std::string_view name) {
    return CommonTools::DeepFindChild(t, name);
}
