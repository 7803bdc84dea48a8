#pragma once
#include "core/event_mgr.h"
#include "engine/objects/object.h"
#include "engine/objects/single.h"

// Limits how the player may turn and zoom the follow camera. Each map allows or forbids it; the settings define
// the range.
class FreeCameraMgr : public engine::Single<FreeCameraMgr> {
public:
    void Init();         // only the first call has an effect
    void ResetCamera();  // restores the height, distance and angle from the start of the map
    void SetCameraControl(bool bHor, bool bVert, bool bScale);
    void RestCameraControl();  // allows turning and zooming if the map's row does

    bool IsHorizontalOn() const { return allowed_.turn; }
    bool IsVerticalOn() const { return allowed_.tilt; }
    bool IsScaleOn() const { return allowed_.zoom; }
    float InitHeigh() const { return mHeight; }
    float InitDistance() const { return mDistance; }
    float InitAngle() const { return mAngle; }
    float MinDistance() const { return mMinDistance; }
    float MaxDistance() const { return mMaxDistance; }
    float MinHeight() const { return mMinHeight; }
    float MaxHeight() const { return mMaxHeight; }

    static void Describe(engine::Class<FreeCameraMgr>& c);

private:
    void OnSceneLoaded();

    struct {
        bool turn = false, tilt = false, zoom = false;
    } allowed_;
    bool mIsInit = false;
    int map_ = 0;                                  // the last map that was loaded
    engine::Ref<engine::SceneObject> camera_;      // null: the map didn't begin with a follow camera
    float mHeight = 0, mDistance = 0, mAngle = 0;  // the follow camera's values at the start of the map
    float mMinDistance = 0, mMaxDistance = 0, mMinHeight = 0, mMaxHeight = 0;
    Listeners events_;
};
