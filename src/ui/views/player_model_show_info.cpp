#include "ui/views/player_model_show_info.h"

#include "actor/actor_object.h"
#include "actor/kinds/main_player.h"
#include "actor/player_data.h"
#include "assets/resource_loader.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "engine/show/renderer.h"
#include "features/growth/tranform_mgr.h"
#include "features/items/numbers.h"
#include "messages/scene.h"
#include "script/config/config_data_mgr.h"
#include "ui/views/other_player_model_show.h"
#include "world/actor_loader.h"

using engine::SceneObject;
using engine::Vec3;

namespace {

constexpr float kTurn = 8;  // degrees for each drag event
enum Part { kWeapon = 1, kClothes = 2, kWing = 3 };

const PlayerData& Player() { return *PlayerData::Instance(); }
int Profession() { return Player().BaseAttr.Prof(); }
int OwnModel(int part) {
    return part == kWeapon    ? Player().GetWeaponModelID()
           : part == kClothes ? Player().GetDressModelID()
                              : Player().GetWingModelID();
}

LuaTable Row(const char* table, int id) { return VRN_LuaDataConfig::Instance()->GetRowData(table, id); }

}  // namespace

// ---- showing the figure

void PlayerModelShowInfo::OnWake() {
    TurnedView::OnWake();
    mCarmera = object()->GetBelow<engine::Camera>(SceneObject::Which::All);
}

void PlayerModelShowInfo::ShowPlayerModel() {
    PlayerModelShowInfo* view = SharedView<PlayerModelShowInfo>(false);
    if (!view) return;
    view->Show();
    view->ShowModel();
}

void PlayerModelShowInfo::HideModel() {
    if (CurModeShow) CurModeShow->preview_.End();
    HideView<PlayerModelShowInfo>();
    // A panel below may still show the figure, and needs it without the equipment that was tried on in this one.
    if (auto* view = ShownView<PlayerModelShowInfo>()) view->ShowModel();
}

void PlayerModelShowInfo::ShowModel() {
    if (!mPlayerObject) {
        const int clothes = Player().GetDressModelID();
        mPlayerObject = ActorLoader::LoadModelObject(clothes, false, true, false);
        if (!mPlayerObject) return LogMgr::LogWarning("加载衣服id:{0}失败", clothes);
        mCurClothesID = clothes;
        engine::Attach(mPlayerObject->node(), ModelParent.Get());
    }
    mHideWing = false;
    Dress();
    const auto stand = ViewModelRow(mCurClothesID).GetOr<std::string>("san_idle");
    if (auto* clips = Clips()) clips->Play(stand.empty() ? "stand" : stand);
    if (!CameraT) return;
    CameraT->SetLocalPosition(Vec3(0));
    CameraT->SetLocalRotation({1, 0, 0, 0});
}

void PlayerModelShowInfo::Dress() {
    for (const int part : {kClothes, kWeapon, kWing}) Change(part, own_[part] = OwnModel(part));
}

void PlayerModelShowInfo::Refresh() {
    if (auto* view = ShownView<PlayerModelShowInfo>()) view->Dress();
}

void PlayerModelShowInfo::SetCameraPosition(float x, float y, float z) {
    auto* view = ShownView<PlayerModelShowInfo>();
    if (view && view->CameraT) view->CameraT->SetLocalPosition({x, y, z});
}
void PlayerModelShowInfo::SetCameraRotation(float x, float y, float z) {
    auto* view = ShownView<PlayerModelShowInfo>();
    if (view && view->CameraT) view->CameraT->SetLocalEulerAngles({x, y, z});
}

void PlayerModelShowInfo::PlayAnimation(const std::string& animation) {
    auto* view = ShownView<PlayerModelShowInfo>();
    auto* clips = view ? view->Clips() : nullptr;
    if (!clips) return;
    clips->Play(animation);
    clips->PlayNext("stand");
}

// ---- clothes, weapon and wing. The figure keeps its skeleton; clothes only replace its mesh and materials.

void PlayerModelShowInfo::ChangeClothes(int id) {
    if (id == mCurClothesID || !mPlayerObject) return;
    if (const CPlayerObject* player = MainPlayer(); player && CoreEntry::gMorphMgr()->IsInMorph(player->serverID))
        return;
    SceneObject* clothes = ActorLoader::LoadModelObject(id, true, true, false);
    if (!clothes) return LogMgr::LogWarning("加载衣服id:{0}失败", id);
    auto* body = CActorObject::GetSkinnedMeshRenderer(mPlayerObject->node());
    auto* part = CActorObject::GetSkinnedMeshRenderer(clothes->node());
    if (!body || !part) return;
    const engine::Node* bones = mPlayerObject->node()->Child("DM_mount");
    CActorObject::SetBones(*body->object(), *part->object(), *mPlayerObject, bones ? bones->Owner() : nullptr);
    body->mesh = part->mesh;
    body->materials = part->materials;
    CActorObject::MeterialSet(*mPlayerObject->node(), *clothes->node());
    mCurClothesID = id;
}

void PlayerModelShowInfo::ChangeWeapon(int id) {
    if (id == mCurWeaponID || !mPlayerObject) return;
    SceneObject* weapon = ActorLoader::LoadModelObject(id, false, true, false);
    if (!weapon) return LogMgr::LogWarning("加载武器id:{0}失败", id);
    const bool dual = Profession() == kTwoHanded;
    const Hands hands = HangWeapon(*mPlayerObject, weapon, dual);
    if (!hands) return;
    ReplacePart(mRightWeapon, hands.right);
    if (dual) ReplacePart(mLeftWeapon, hands.left);
    mCurWeaponID = id;
}

void PlayerModelShowInfo::ChangeWing(int id) {
    if (id == mCurWing || mHideWing || !mPlayerObject) return;
    SceneObject* wing = id ? HangWing(*mPlayerObject, id, true) : nullptr;
    if (id && !wing) return LogMgr::LogWarning("加载翅膀id:{0}失败", id);
    ReplacePart(mWing, wing);
    mCurWing = id;
}

void PlayerModelShowInfo::SetWingVisible(bool v) {
    auto* view = ShownView<PlayerModelShowInfo>();
    if (!view) return;
    if (v) view->mHideWing = false;
    view->ChangeWing(v ? Player().GetWingModelID() : 0);
    view->mHideWing = !v;
}

void PlayerModelShowInfo::HangZhenFa(int id) {
    if (!CurModeShow || !CurModeShow->mPlayerObject) return;
    PlayerModelShowInfo& view = *CurModeShow;
    ReplacePart(view.zhenFa_, nullptr);
    const LuaTable formation = Row("t_zhenfa", id);
    const LuaTable model = formation ? Row("t_model", formation.GetOr<int>("ui_show_sen")) : LuaTable();
    view.zhenFa_ = model ? ResLoader::Make(model.GetOr<std::string>("sklui"), {.active = true}) : nullptr;
    if (view.zhenFa_) AttachUnscaled(view.zhenFa_->node(), view.mPlayerObject->node());
}

// ---- trying on equipment

void PlayerModelShowInfo::Change(int part, int modelID) {
    if (part == kWeapon) ChangeWeapon(modelID);
    if (part == kClothes) ChangeClothes(modelID);
    if (part == kWing) ChangeWing(modelID);
}

void PlayerModelShowInfo::TryFashion(int id) {
    if (auto* view = ShownView<PlayerModelShowInfo>())
        view->Change(id % 10, ConfigDataMgr::Instance()->BagItem().GetFashionModelID(id, Profession(), 0));
}
void PlayerModelShowInfo::TryGod(int part, int modelID) {
    auto* view = ShownView<PlayerModelShowInfo>();
    if (view && modelID) view->Change(part, modelID);
}
void PlayerModelShowInfo::CancelTryFashion(int part) {
    if (auto* view = ShownView<PlayerModelShowInfo>()) view->Change(part, OwnModel(part));
}

void PlayerModelShowInfo::OnActivate() {
    for (const GameEvent bag : {GE_BAG_INFO, GE_BAG_ITEM_ADD, GE_BAG_ITEM_DEL, GE_BAG_ITEM_UPDATE})
        events_.On(bag, this, &PlayerModelShowInfo::OnBagChange);
    events_.On(GE_SC_PLAYER_SHOW_CHANGED, this, &PlayerModelShowInfo::OnLookChange);
}

void PlayerModelShowInfo::OnBagChange(EventArg event) {
    const int bag = event ? event->intParameter : -1;
    if (bag == BagType::ITEM_BAG_TYPE_EQUIP) {
        ChangeClothes(Player().GetDressModelID());
        ChangeWeapon(Player().GetWeaponModelID());
    } else if (bag == BagType::ITEM_BAG_TYPE_ROLEITEM) {
        ChangeWing(Player().GetWingModelID());
    }
}

// The server reports a new look after the change of the bag. Equipment that the player only tries on stays.
void PlayerModelShowInfo::OnLookChange(const MsgData_sPlayerShowChanged& change) {
    if (change.RoleID != Player().RoleID) return;
    for (const int part : {kClothes, kWeapon, kWing})
        if (const int model = OwnModel(part); std::exchange(own_[part], model) != model) Change(part, model);
}

// ---- skills

void PlayerModelShowInfo::ShowSkillEx(int id, int transferLv) {
    const LuaTable action = ShownView<PlayerModelShowInfo>() ? SkillPreview::ActionOf(id) : LuaTable();
    if (!action) return;
    PlayAnimation(action.GetOr<std::string>("animation"));
    AddSkillEffect(id, action, transferLv);
}

void PlayerModelShowInfo::AddSkillEffect(int skillId, const LuaTable& actioncfg, int transferLv) {
    auto* view = ShownView<PlayerModelShowInfo>();
    if (view && view->mPlayerObject)
        view->preview_.ShowEffect(*view->mPlayerObject, skillId, actioncfg, transferLv);
}

// ---- images of the panels

void PlayerModelDrag::OnDrag(engine::Vec2 movement) {
    const Vec3 turn = DragTurn(movement, kTurn);
    IsOther ? OtherPlayerModelShow::Rotate(turn) : PlayerModelShowInfo::Rotate(turn);
}

void PlayerModelDragInfo::OnDrag(engine::Vec2 movement) { PlayerModelShowInfo::Rotate(DragTurn(movement, kTurn)); }
void PlayerModelDragInfo::DelaySetRaw() {
    const auto& view = PlayerModelShowInfo::CurModeShow;
    if (!view) return RestartCall<&PlayerModelDragInfo::DelaySetRaw>(0.1);
    ShowPicture(*object(), view->mCarmera.Get());
    // Another panel may have hidden the figure while this image was on a closed tab.
    if (!view->object()->Active()) PlayerModelShowInfo::ShowPlayerModel();
}
