#pragma once
#include "ui/views/model_view.h"

// The view of a mount, which all panels share. It keeps the last one and how the player turned it.
class RideModelShow : public TurnedView {
public:
    static inline std::string TemplatePath = "UI/Templates/Ride/RideModelShow";
    static inline engine::Ref<RideModelShow> CurModeShow;

    static void ShowRideModel(int skin);  // a mount or a skin
    static void HideRideModel() { HideView<RideModelShow>(); }
    static void Rotate(engine::Vec3 r) { TurnView<RideModelShow>(r); }
    static void ShowEnterAnimation();
    static void ShowHorseActionAnimation();

    void ShowModel(int skin);
    void SetCfgPosition();
    engine::SceneObject* GetHorseModel() const { return mRide.Get(); }

    void OnWake() override;
    void OnTick() override { ReturnToStand(bFinishReturn, mRide, mStandActionName); }

    engine::Ref<engine::Camera> mCarmera;

    static void Describe(engine::Class<RideModelShow>& c);

private:
    static engine::ClipPlayer* Clips();  // of the mount, also in a hidden view

    int mCurID = 0;
    int placedBy_ = 0;  // the model whose row has the place: each profession rides on its own
    engine::Ref<engine::SceneObject> mRide;
    bool bFinishReturn = false;  // stands when the clip ends
    std::string mStandActionName = "stand", mIdleActionName = "idle", mEnterActionName = "enter001";
};

// On the image that shows the mount: drags turn it, a click lets it idle.
class RideModelDrag : public ViewImage {
public:
    void OnDrag(engine::Vec2 movement) override;
    void OnDropEvent(engine::SceneObject*) { RideModelShow::ShowHorseActionAnimation(); }
    void DelaySetRaw();
    void OnWake() override;
    // The panel's script makes the view in the same frame.
    void OnActivate() override { Call<&RideModelDrag::DelaySetRaw>(0.001); }
    static void Describe(engine::Class<RideModelDrag>& c);
};
