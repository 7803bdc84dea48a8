/*
 * Loads a mount into the shared view, places it by its config row and plays its clips. A request
 * for the mount already loaded only places it again if its model id has changed. Starting a clip
 * here also sets `bFinishReturn`, by which the view's tick brings the mount back to its standing
 * clip. The panel's image waits for the view, takes its camera's picture and passes drags and
 * clicks on.
 */
#include "ui/views/ride_model_show.h"

#include "assets/resource_loader.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "script/config/config_data_mgr.h"
#include "ui/widgets/ui_event_listener.h"

namespace {
constexpr float kTurn = 4;  // degrees for each drag event
VRN_RideDataConfig& Rides() { return ConfigDataMgr::Instance()->Ride(); }
}  // namespace

void RideModelShow::OnWake() {
    node()->SetForward(engine::kForward);
    mCarmera = object()->GetBelow<engine::Camera>(engine::SceneObject::Which::All);
}

void RideModelShow::ShowRideModel(int skin) {
    RideModelShow* view = SharedView<RideModelShow>();
    if (!view) return;
    view->Appear();
    view->ShowModel(skin);
}

void RideModelShow::ShowModel(int skin) {
    if (skin != mCurID) {
        const std::string path = Rides().GetRideSkin(skin, true);
        const auto source = CoreEntry::gResLoader()->Load(path);
        if (!source) return LogMgr::LogError("加载坐骑失败 skin:{0} path:{1}", skin, path);
        // Set only after the load has worked, so a failed load keeps the former mount and the next
        // request for this id tries again.
        mCurID = skin;
        ReplacePart(mRide, engine::Instantiate(source->Root()));
        engine::Attach(mRide->node(), ModelParent.Get());
        SetCfgPosition();
    } else if (placedBy_ != Rides().GetModelID(skin)) {
        SetCfgPosition();  // the profession has changed
    }
    bFinishReturn = true;
}

void RideModelShow::SetCfgPosition() {
    // Set even when the model has no row, so `ShowModel` doesn't look for the row again for the
    // same mount. The parent then keeps its former placement.
    placedBy_ = Rides().GetModelID(mCurID);
    const LuaTable row = ViewModelRow(placedBy_);
    if (row && ModelParent) PlaceByRow(*ModelParent, row, true);
}

engine::ClipPlayer* RideModelShow::Clips() {
    return CurModeShow && CurModeShow->mRide ? CurModeShow->mRide->Get<engine::ClipPlayer>() : nullptr;
}

void RideModelShow::ShowEnterAnimation() {
    engine::ClipPlayer* clips = Clips();
    // A non-null result proves that `CurModeShow` exists, so the lines below use it unchecked.
    if (!clips) return;
    clips->Play(CurModeShow->mEnterActionName);
    CurModeShow->bFinishReturn = true;
}

void RideModelShow::ShowHorseActionAnimation() {
    engine::ClipPlayer* clips = Clips();
    // A click must not cut the entrance clip short.
    if (!clips || clips->IsPlaying(CurModeShow->mEnterActionName)) return;
    clips->Play(CurModeShow->mIdleActionName);
    CurModeShow->bFinishReturn = true;
}

// ---- the panel's image

void RideModelDrag::OnWake() {
    ViewImage::OnWake();
    UIEventListener::Get(*object())->onPointerClick = {this, &RideModelDrag::OnDropEvent};
}
void RideModelDrag::OnDrag(engine::Vec2 movement) { RideModelShow::Rotate(DragTurn(movement, kTurn)); }
void RideModelDrag::DelaySetRaw() {
    const auto& view = RideModelShow::CurModeShow;
    // Tries again after 0.1 until the view exists; `OnHidden` cancels a waiting call.
    if (!view) return RestartCall<&RideModelDrag::DelaySetRaw>(0.1);
    ShowPicture(*object(), view->mCarmera.Get());
    // Another panel may have hidden the mount while this image was on a closed tab.
    view->object()->SetActive(true);
}
