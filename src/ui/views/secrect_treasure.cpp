/*
 * Fills the four slots of one view that all panels share, and dresses, moves and animates the
 * model set last. The view, the anchors, the models and their ids are static and belong together:
 * `LoadParent` fills them and `Forget` empties them. `mRoleModel` and `preCreatureDisplayId`
 * belong to one instance, and `SetModel` points them at the chosen slot. `CountShown` keeps the
 * number of shown instances and switches the view to match.
 */
#include "ui/views/secrect_treasure.h"

#include "assets/resource_loader.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "engine/services/text.h"
#include "script/config/config_data_mgr.h"
#include "world/actor_loader.h"

using engine::SceneObject;

namespace {
constexpr float kTurn = 6;  // degrees for each drag event
constexpr int kSlots = 4;
}  // namespace

// ---- the slots

void SecrectTreasure::Forget() {
    // Only drops the references; `OnRemove` destroys the view before it calls this.
    CameraObj = nullptr;
    modelParentList.clear();
    RoleModelList.clear();
    shownIds.clear();
}

void SecrectTreasure::LoadParent(const std::string& modelpath) {
    if (CameraObj) return;
    SceneObject* scene = NewViewScene(modelpath);
    if (!scene) return;
    // The view may have been destroyed elsewhere, which leaves old entries in the lists. Without
    // this, the new anchors would land at 4 to 7, behind the dead ones.
    Forget();
    CameraObj = scene;
    for (int slot = 1; slot <= kSlots; ++slot) {
        // Names count from 1 and slots from 0, so "modelParent3" serves slot 2. A missing anchor
        // still adds a null entry, which keeps the later ones at their index.
        engine::Node* anchor = scene->node()->DeepFindChild("modelParent" + engine::ToText(slot));
        modelParentList.emplace_back(anchor ? anchor->Owner() : nullptr);
    }
    RoleModelList.resize(kSlots);
    shownIds.resize(kSlots);
}

void SecrectTreasure::CountShown(int change) {
    shownInstances += change;
    const bool shown = shownInstances > 0;
    // Returns when the view is already in the right state, so a second panel doesn't restart the
    // clips. With two panels shown, closing one takes the count from 2 to 1 and the view stays.
    if (!CameraObj || CameraObj->ActiveSelf() == shown) return;
    CameraObj->SetActive(shown);
    for (const auto& model : RoleModelList)
        if (shown && model) Stand(*model);  // hiding the models has ended their clips
}

void SecrectTreasure::Stand(SceneObject& model) {
    if (mStandActionName.empty()) mStandActionName = "stand";
    if (auto* clips = model.Get<engine::ClipPlayer>()) clips->Play(mStandActionName);
}

void SecrectTreasure::OnRemove() {
    if (!CameraObj || shownInstances > 0) return;  // another panel shows the treasures
    engine::DestroyNow(CameraObj.Get());
    Forget();
}

void SecrectTreasure::SetModel(int CreatureDisplayId, int index) {
    if (!CameraObj) LoadParent(modelParentPath);
    CountShown(0);  // a closed tab of the panel needs no picture
    // A negative index turns into a huge number, so one check covers both ends. It also catches a
    // view that couldn't be created, since the list is then empty.
    const auto slot = std::size_t(index);
    if (slot >= modelParentList.size()) return;
    modelParent = modelParentList[slot];
    mRoleModel = RoleModelList[slot];
    // Compares with the shared id as well, because another instance may have put a different model
    // into this slot since.
    const bool same = CreatureDisplayId == preCreatureDisplayId && CreatureDisplayId == shownIds[slot];
    if (!modelParent || (same && mRoleModel)) return;

    const LuaTable row = ViewModelRow(CreatureDisplayId);
    if (!row) return LogMgr::ConsoleLog("CreatureDisplayId : " + engine::ToText(CreatureDisplayId));
    const auto path = row.GetOr<std::string>("skl");
    const auto source = CoreEntry::gResLoader()->Load(path);
    if (!source) return LogMgr::ConsoleLog("模型路径错误: " + path);

    // A failed load returns earlier, so the slot keeps its old model and id.
    preCreatureDisplayId = shownIds[slot] = CreatureDisplayId;
    if (mRoleModel) engine::DestroyNow(mRoleModel.Get());
    mRoleModel = RoleModelList[slot] = engine::Instantiate(source->Root());
    engine::Attach(mRoleModel->node(), modelParent->node());
    modelParent->node()->SetLocalScale(engine::Vec3(1));
    Stand(*mRoleModel);
}

void SecrectTreasure::RemoveModel(int index) {
    const auto slot = std::size_t(index);
    if (slot >= RoleModelList.size()) return;
    // The slot's id stays in `shownIds`, but `SetModel` still loads the same id again because the
    // slot is empty.
    if (SceneObject* model = std::exchange(RoleModelList[slot], nullptr).Get()) engine::DestroyNow(model);
    mRoleModel = nullptr;
}

// ---- the model that was set last

void SecrectTreasure::SetMagicKeyModelY(float y) {
    // Sets x and z back to 0 as well.
    if (mRoleModel) mRoleModel->node()->SetLocalPosition({0, y, 0});
}

void SecrectTreasure::ShowSkillActionAnimation(const std::string& animation) {
    auto* clips = mRoleModel ? mRoleModel->Get<engine::ClipPlayer>() : nullptr;
    if (!clips || animation.empty()) return;
    clips->Play(animation);
    clips->PlayNext(mStandActionName);
}

void SecrectTreasure::SetWeapon(int fashionWeapon, int shenbing, int weapon, int job) {
    ShowWeapon(ActorLoader::GetWeaponModelID(fashionWeapon, shenbing, weapon, job), job == kTwoHanded);
}
void SecrectTreasure::ShowWeapon(int id, bool bDoubleWeapon) {
    if (mRoleModel) HangWeapon(*mRoleModel, id, bDoubleWeapon, false);
}
void SecrectTreasure::SetWing(int id) {
    // 0 stands for no wing model, and also covers the case that no model is set.
    const int model = mRoleModel ? ConfigDataMgr::Instance()->BagItem().GetWingModelID(id) : 0;
    if (model) HangWing(*mRoleModel, model, false);
}

void SecrectTreasure::OnDragEvent(SceneObject*, const std::shared_ptr<const engine::PointerEvent>& drag) {
    if (mRoleModel) mRoleModel->node()->Rotate(DragTurn(drag->movement, kTurn));
}
