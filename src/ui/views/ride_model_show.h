#pragma once
#include "ui/views/model_view.h"

// The view of a mount, which all panels share. It keeps the last mount, and the rotation that the player gave it.
class RideModelShow : public TurnedView {
public:
    static inline std::string TemplatePath = "UI/Templates/Ride/RideModelShow";
    static inline engine::Ref<RideModelShow> CurModeShow;

    static void ShowRideModel(int skin);  // id of a mount or of a skin
    static void HideRideModel() { HideView<RideModelShow>(); }
    static void Rotate(engine::Vec3 r) { TurnView<RideModelShow>(r); }
    static void ShowEnterAnimation();
    static void ShowHorseActionAnimation();

    void ShowModel(int skin);
    void SetCfgPosition();
    engine::SceneObject* GetHorseModel() const { return mRide.Get(); }

    void OnWake() override;
    void OnActivate() override { bFinishReturn = true; }  // hiding the mount has ended its clip
    void OnTick() override {
        TurnedView::OnTick();
        ReturnToStand(bFinishReturn, mRide, mStandActionName);
    }

    engine::Ref<engine::Camera> mCarmera;

    static void Describe(engine::Class<RideModelShow>& c);

private:
    static engine::ClipPlayer* Clips();  // of the mount, even when the view is hidden

    int mCurID = 0;
    int placedBy_ = 0;  // model whose row gave the position; it depends on the player's profession
    engine::Ref<engine::SceneObject> mRide;
    bool bFinishReturn = false;  // return to the standing clip when the current clip ends
    std::string mStandActionName = "stand", mIdleActionName = "idle", mEnterActionName = "enter001";
};

// On the image that shows the mount: drags turn the mount, a click plays its idle clip.
class RideModelDrag : public ViewImage {
public:
    void OnDrag(engine::Vec2 movement) override;
    void OnDropEvent(engine::SceneObject*) { RideModelShow::ShowHorseActionAnimation(); }
    void DelaySetRaw();
    void OnWake() override;
    // The panel's script creates the view later in this frame, or when the server has answered it.
    void OnShown() override { Call<&RideModelDrag::DelaySetRaw>(0.001); }
    void OnHidden() override { CancelCalls<&RideModelDrag::DelaySetRaw>(); }
    static void Describe(engine::Class<RideModelDrag>& c);
};
