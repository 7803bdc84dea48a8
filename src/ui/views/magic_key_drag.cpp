/*
 * Shows a model in a view scene of its own and dresses it with weapons, wings, footprints and
 * effects. SetModelEx is the centre: it wakes or loads the scene, takes the model from the cache
 * or from a template, replaces the old one, starts its clips and shows the camera's picture. Most
 * other calls work on mRoleModel and do nothing while there is none. mModelCfg is the row that
 * supplies paths, clips and placement, and OnTick brings the model back to its stand clip after
 * other clips.
 */
#include "ui/views/magic_key_drag.h"

#include <map>

#include "actor/animation_mgr.h"
#include "assets/resource_loader.h"
#include "core/common_setting.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/objects/single.h"
#include "engine/services/text.h"
#include "engine/show/curve_animator.h"
#include "script/config/config_data_mgr.h"
#include "world/actor_loader.h"

using engine::Node;
using engine::SceneObject;
using engine::Vec3;

namespace {

constexpr float kTurn = 6;          // degrees for each drag event
constexpr double kIdlePeriod = 10;  // seconds between two idle clips
// Preloaded models that no view has shown yet.
struct ModelCache : engine::Single<ModelCache> {
    std::map<int, engine::Ref<SceneObject>> models;
    // Removes the entry, so the caller becomes responsible for the model and no second view can
    // get it. The result is also null if the entry is there but its object has been destroyed.
    SceneObject* Take(int id) {
        const auto entry = models.extract(id);
        return entry ? entry.mapped().Get() : nullptr;
    }
};

std::shared_ptr<engine::Template> LoadShown(const LuaTable& modelRow) {
    return CoreEntry::gResLoader()->Load(modelRow.GetOr<std::string>("sklui"));
}

VRN_ItemDataConfig& Items() { return ConfigDataMgr::Instance()->BagItem(); }

}  // namespace

void MagicKeyDrag::AddCache(int mid) {
    auto& models = ModelCache::Instance()->models;
    // An entry whose object is gone counts as missing and is loaded again.
    if (const auto known = models.find(mid); known != models.end() && known->second) return;
    const LuaTable row = ViewModelRow(mid);
    if (!row) return LogMgr::LogError("The model config is null. id:{0}", mid);
    const auto source = LoadShown(row);
    if (!source) return LogMgr::LogError("模型路径错误: {0}", row.GetOr<std::string>("sklui"));
    // The model waits inactive and survives scene changes until SetModelEx takes it or RemoveCache
    // destroys it.
    SceneObject* model = engine::Instantiate(source->Root(), {.active = false});
    engine::Persist(model);
    models[mid] = model;
}

void MagicKeyDrag::RemoveCache(int mid) {
    if (SceneObject* model = ModelCache::Instance()->Take(mid)) engine::Destroy(model);
}

// ---- the view

void MagicKeyDrag::LoadParent() {
    SceneObject* scene = NewViewScene(modelParentPath, this);
    if (!scene) return LogMgr::LogError("查找资源失败 {0}", modelParentPath);
    // The new scene already exists at this point, so a failed load leaves the old view as it was.
    // The model goes first, because it hangs in the scene that is about to be destroyed.
    if (CameraObj) {
        DropModel();
        engine::DestroyNow(CameraObj.Get());
    }
    CameraObj = scene;
    mCarmera = scene->GetBelow<engine::Camera>(SceneObject::Which::All);
    modelParent = PlaceForModels(scene->node()->DeepFindChild("modelParent"), modelParentPath);
}

void MagicKeyDrag::ActivateScene() {
    // An active scene is left alone, so that its running clip doesn't start over.
    if (!CameraObj || CameraObj->ActiveSelf()) return;
    CameraObj->SetActive(true);
    PlayAnimation(mStandActionName);  // hiding the model has ended its clip
}
void MagicKeyDrag::OnHidden() {
    if (CameraObj) CameraObj->SetActive(false);
}
void MagicKeyDrag::OnRemove() {
    // The preview has to end while the model and its scene still exist.
    preview_.End();
    if (CameraObj) engine::DestroyNow(CameraObj.Get());
}

void MagicKeyDrag::OnDrag(engine::Vec2 movement) {
    if (mRoleModel) mRoleModel->node()->Rotate(DragTurn(movement, kTurn));
}

// ---- the model

void MagicKeyDrag::SetModel(int CreatureDisplayId, float scale, bool) {
    SetModelEx(CreatureDisplayId, scale, Vec3(0), Vec3(0), false, 0, 0);
}
void MagicKeyDrag::SetModelDefault(int CreatureDisplayId, float scale, bool bDefault, int type, int iParam) {
    SetModelEx(CreatureDisplayId, scale, Vec3(0), Vec3(0), bDefault, type, iParam);
}

void MagicKeyDrag::SetModelEx(int CreatureDisplayId, float scale, Vec3 offset, Vec3 dir, bool bDefault, int type,
                              int iParam) {
    // Puts the next idle clip a full period away from this request.
    mLastIdleTime = engine::Clock::Now();
    ActivateScene();
    if (!modelParent) LoadParent();
    if (!modelParent) return;
    if (CreatureDisplayId == preCreatureDisplayId && mRoleModel)
        if (!standsIn_ || !LoadShown(ViewModelRow(CreatureDisplayId))) return;

    const LuaTable row = mModelCfg = ViewModelRow(CreatureDisplayId);
    if (!row) {
        DropModel();
        return LogMgr::ConsoleLog("CreatureDisplayId : " + engine::ToText(CreatureDisplayId));
    }
    // A preloaded model needs no template, so FindModel, which may switch mModelCfg to the default
    // row, is skipped.
    SceneObject* model = ModelCache::Instance()->Take(CreatureDisplayId);
    const auto source = model ? nullptr : FindModel(bDefault, type, iParam);
    // FindModel has already removed the old model in this case.
    if (!model && !source) return;
    // The old model stays until its replacement is certain. DropModel also sets
    // preCreatureDisplayId to 0, so the new id must be stored after it.
    DropModel();
    mRoleModel = model ? model : engine::Instantiate(source->Root());
    preCreatureDisplayId = CreatureDisplayId;
    standsIn_ = !(mModelCfg == row);

    Node& place = *mRoleModel->node();
    engine::Attach(&place, modelParent->node());
    place.SetLocalPosition(offset);
    place.SetLocalEulerAngles(dir);
    mRoleModel->SetActive(true);
    // The scale goes on the parent, not on the model, so a later SetFixedCfgPosition sets it back
    // to 1.
    modelParent->node()->SetLocalScale(Vec3(scale));

    if (const auto effect = mModelCfg.GetOr<std::string>("ui_role_effect"); !effect.empty())
        if (SceneObject* made = ResLoader::Make(effect, {.parent = &place, .active = true})) {
            made->node()->SetLocalPosition(Vec3(0));
            made->node()->SetLocalScale(Vec3(1));
        }
    StartClips();
    ShowPicture(*object(), mCarmera.Get());
}

// Returns the template of `mModelCfg`. When it can't be loaded and `bDefault` is set, `mModelCfg` becomes the row
// of the default model. Removes the shown model when neither can be loaded.
std::shared_ptr<engine::Template> MagicKeyDrag::FindModel(bool bDefault, int type, int iParam) {
    if (auto own = LoadShown(mModelCfg)) return own;
    // Requests the missing bundles but doesn't wait for them: this call goes on to the default
    // model or fails, and a later SetModelEx can pick up the real one.
    if (CommonSetting::Instance()->GetBoolValue("IS_SMALL")) {
        const auto missing = CommonTools::GetTemplateUnfinishAssetBundles(mModelCfg.GetOr<std::string>("sklui"));
        if (!missing.empty()) CommonTools::TopDownloadAsset(missing);
    }
    if (bDefault) {
        mModelCfg = ViewModelRow(CommonTools::GetDefaultModelId(type, iParam));
        if (!mModelCfg) {
            DropModel();
            return nullptr;
        }
        if (auto other = LoadShown(mModelCfg)) return other;
    }
    DropModel();
    // If the default model was tried, mModelCfg is its row by now, so the logged path is that of
    // the default.
    LogMgr::ConsoleLog("模型路径错误: " + mModelCfg.GetOr<std::string>("sklui"));
    Fire(GE_DOWNLOADING_TIPS, EventParameter::Get());
    return nullptr;
}

void MagicKeyDrag::RemoveModel() {
    DropModel();
    // Unlike DropModel, this also switches the scene off; ActivateScene turns it on again at the
    // next SetModelEx.
    if (CameraObj) CameraObj->SetActive(false);
}

void MagicKeyDrag::DropModel() {
    // Ends the preview first, since it plays on the model that is destroyed below.
    preview_.End();
    preCreatureDisplayId = 0;
    // The member is emptied before the model is destroyed, so nothing that runs during the
    // destruction can reach it through mRoleModel.
    if (SceneObject* model = std::exchange(mRoleModel, nullptr).Get()) engine::DestroyNow(model);
}

void MagicKeyDrag::SetCfgPosition(bool isUI) {
    if (mModelCfg && modelParent) PlaceByRow(*modelParent->node(), mModelCfg, isUI);
}

void MagicKeyDrag::SetFixedCfgPosition(float x, float y, float z, float rotateX, float rotateY, float rotateZ) {
    if (!mModelCfg || !modelParent) return;
    Node& place = *modelParent->node();
    place.SetLocalPosition({x, y, z});
    place.SetLocalEulerAngles({rotateX, rotateY, rotateZ});
    place.SetLocalScale(Vec3(1));
}

void MagicKeyDrag::SetMagicKeyModelY(float y) {
    // Sets the whole local position, so an x or z offset given to SetModelEx is lost.
    if (mRoleModel) mRoleModel->node()->SetLocalPosition({0, y, 0});
}

void MagicKeyDrag::HideModelTran(const std::string& path) {
    Node* part = mRoleModel && !path.empty() ? mRoleModel->node()->Child(path) : nullptr;
    if (part) part->Owner()->SetActive(false);
}

void MagicKeyDrag::SetNCAni(bool enable) {
    auto* curves = modelParent ? modelParent->Get<engine::CurveAnimator>() : nullptr;
    if (curves) curves->SetEnabled(enable);
}

// ---- clips

void MagicKeyDrag::StartClips() {
    // The entrance clip also serves as the idle clip. With an empty "san_idle" and "san_born" set
    // to "show", the model enters with "show", stands with "stand" and repeats "show" when idle.
    // With both empty, it starts in "stand" and its idle clip is "idle".
    const auto stand = mModelCfg.GetOr<std::string>("san_idle"), born = mModelCfg.GetOr<std::string>("san_born");
    mStandActionName = stand.empty() ? "stand" : stand;
    mIdleActionName = born.empty() ? "idle" : born;
    mAnimator = mRoleModel->Get<engine::ClipPlayer>();
    const bool enters = !born.empty() && born != mStandActionName;
    // True only if the entrance clip really started; OnTick then follows it with the stand clip.
    // Otherwise the stand clip starts right away.
    bFinishReturn = enters && PlayAnimation(born);
    if (bFinishReturn)
        HasClip(mStandActionName);  // loads the clip now, for the end of the entrance clip
    else
        PlayAnimation(mStandActionName);
}

// More than a test: the search can load the clip into the player, which is why PlayAnimation calls
// it before Play.
bool MagicKeyDrag::HasClip(const std::string& name) {
    return mAnimator && FindModelClip(*mAnimator, mModelCfg, name);
}

bool MagicKeyDrag::PlayAnimation(const std::string& animation) {
    if (!HasClip(animation) || !mAnimator->Play(animation)) return false;
    mLastIdleTime = engine::Clock::Now();  // the idle clip must not cut this one off
    return true;
}

void MagicKeyDrag::OnTick() {
    if (!mAnimator || (bFinishReturn && mStandActionName.empty())) return;
    const double now = engine::Clock::Now();
    // The period counts from the last clip that PlayAnimation started. After a clip at second 100,
    // the idle clip comes just after 110, and the flag set here brings back the stand clip when it
    // ends.
    if (now - mLastIdleTime > kIdlePeriod && mAnimator->Has(mIdleActionName)) {
        mAnimator->Play(mIdleActionName);
        mLastIdleTime = now;
        bFinishReturn = true;
    } else if (bFinishReturn && !mAnimator->IsPlaying() && mAnimator->Play(mStandActionName)) {
        // The flag is cleared only when the stand clip really starts, so a failed attempt is
        // repeated at the next tick.
        bFinishReturn = false;
    }
}

void MagicKeyDrag::PlayAni(const std::string& animation) {
    PlayAnimation(animation);
    // The player itself queues the stand clip here, whereas ShowSkillActionAnimation leaves the
    // return to OnTick through bFinishReturn.
    if (mAnimator) mAnimator->PlayNext(mStandActionName);
}

void MagicKeyDrag::ShowSkillActionAnimation(const std::string& animation) {
    if (!mAnimator || animation.empty()) return;
    PlayAnimation(animation);
    // No return is needed when the stand clip itself was requested.
    if (!mStandActionName.empty() && mStandActionName != animation) bFinishReturn = true;
}

void MagicKeyDrag::ShowActionAnimation(const std::string& animation) {
    if (!mRoleModel || !mAnimator) return;
    // An empty name means going back to the stand clip, so whatever is playing is stopped first.
    if (animation.empty()) mAnimator->StopAll();
    PlayAnimation(animation.empty() ? mStandActionName : animation);
}

void MagicKeyDrag::PlayWeaponAnimation(const std::string& animation) {
    if (animation.empty()) return;
    for (const auto& weapon : {mRightWeapon, mLeftWeapon})
        if (auto* player = weapon ? weapon->Get<engine::ClipPlayer>() : nullptr) player->Play(animation);
}

// ---- what the model wears

void MagicKeyDrag::SetWeapon(int fashionWeapon, int shenbing, int weapon, int job) {
    ShowWeapon(ActorLoader::GetWeaponModelID(fashionWeapon, shenbing, weapon, job), job == kTwoHanded);
}

void MagicKeyDrag::ShowWeapon(int id, bool bDoubleWeapon) {
    const Hands hands = mRoleModel ? HangWeapon(*mRoleModel, id, bDoubleWeapon, true) : Hands();
    // If nothing could be hung, the weapons shown so far stay.
    if (!hands) return;
    ReplacePart(mRightWeapon, hands.right);
    if (bDoubleWeapon) ReplacePart(mLeftWeapon, hands.left);
}

void MagicKeyDrag::SetWing(int id) {
    // Translates an item's id into a model's id; 0 means there is no wing model, and the present
    // wing stays.
    if (const int model = Items().GetWingModelID(id)) SetWingModel(model);
}
void MagicKeyDrag::SetWingModel(int id) {
    SceneObject* wing = mRoleModel && id ? HangWing(*mRoleModel, id, true) : nullptr;
    if (wing) ReplacePart(mWing, wing);
}

// Takes the id of an item, while SetOutFootPrint and SetFootPrintModel take that of a model.
void MagicKeyDrag::SetFootPrint(int id) { SetOutFootPrint(Items().GetFootPrintModelID(id)); }
void MagicKeyDrag::SetOutFootPrint(int id) {
    if (id) SetFootPrintModel(id);
}
void MagicKeyDrag::SetFootPrintModel(int id) {
    // The node is looked up before loading, so no footprint object is made for a model that has no
    // place for it.
    Node* root = mRoleModel && id ? mRoleModel->node()->DeepFindChild("E_Root") : nullptr;
    SceneObject* print = root ? ActorLoader::LoadModelObject(id, false, true, false) : nullptr;
    if (!print) return;
    ReplacePart(mFootPrint, print);
    engine::Attach(print->node(), root);
    print->node()->SetLocalEulerAngles({90, 180, 0});
    print->node()->SetLocalScale(Vec3(0.7f));
    print->SetActive(true);
}

// Names the effect after its path, so that a second request for the same effect is recognised.
SceneObject* MagicKeyDrag::NewEffect(const std::string& path) {
    SceneObject* effect = ResLoader::Make(path);
    if (!effect) return nullptr;
    effect->name = path;
    engine::Attach(effect->node(), mRoleModel->node());
    return effect;
}

void MagicKeyDrag::ShowTrail(engine::Ref<SceneObject>& slot, const std::string& path) {
    const bool wanted = mRoleModel && !path.empty();
    // Asking again for the trail already shown keeps it, so its effect doesn't restart.
    if (wanted && slot && slot->name == path) return;
    // An empty path, a missing model or an effect that can't be made passes null, which empties
    // the slot.
    ReplacePart(slot, wanted ? NewEffect(path) : nullptr);
    if (!slot) return;
    slot->node()->SetLocalPosition({0, 0.8f, -0.9f});
    slot->node()->SetLocalEulerAngles({70, 135, 90});
}

SceneObject* MagicKeyDrag::AddPfx(const std::string& strPfxName) {
    // Null is also the answer when this effect is already held, so it doesn't always mean failure.
    // If a new effect can't be made, the one held before is returned.
    if (!mRoleModel || strPfxName.empty() || (mObjPfx && mObjPfx->name == strPfxName)) return nullptr;
    if (SceneObject* effect = NewEffect(strPfxName)) mObjPfx = effect;
    return mObjPfx.Get();
}

// ---- skills

void MagicKeyDrag::ShowSkillEx(int id, int transferLv) {
    // Without a model, or without an action for the skill, neither the clip nor the effect starts.
    const LuaTable action = mRoleModel ? SkillPreview::ActionOf(id) : LuaTable();
    if (!action) return;
    PlayAni(action.GetOr<std::string>("animation"));
    AddSkillEffect(id, action, transferLv);
}

void MagicKeyDrag::AddSkillEffect(int skillId, const LuaTable& actioncfg, int transferLv) {
    // The preview works on the current model, which is why DropModel has to end it before that
    // model goes.
    if (mRoleModel) preview_.ShowEffect(*mRoleModel, skillId, actioncfg, transferLv);
}
