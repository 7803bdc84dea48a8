#pragma once
#include <memory>

#include "core/event_mgr.h"
#include "engine/objects/object.h"
#include "engine/show/curve.h"

// What places the main camera of a map: one mode sits on its object at a time.
class CameraMode : public engine::Component {
public:
    static constexpr int Order = -100;  // before all that is placed on the camera's picture
    void OnWake() override;
    void OnBegin() override;

protected:
    Listeners events_;
    bool m_bActive = false;  // the height adjuster moves the camera instead

private:
    void OnHeightActive() { m_bActive = true; }
    void OnHeightDisable() { m_bActive = false; }
};

// Something that several may want at once, held until the last of them lets go: by overwriting it, or by ending.
using Hold = std::shared_ptr<void>;

// A mode that others may take over for a moment. While anybody holds its shake or zoom it leaves the camera to
// them; late in each frame they ask for the place that it gives the camera, and add their own offset:
//
//     zoom_ = mode->HoldZoom();
//     engine::Node* camera = mode->PlacedNow();
//     camera->SetPosition(camera->position() + push);
class VRN_ICameraBase : public CameraMode {
public:
    Hold HoldShake() const { return shakes_; }
    Hold HoldZoom() const { return zooms_; }
    bool m_cameraShake() const { return shakes_.use_count() > 1; }
    bool m_cameraZoom() const { return zooms_.use_count() > 1; }

    engine::Node* PlacedNow();  // placed once a frame, whoever asks: offsets add up
    virtual engine::Node* UpdateMainCameraTransform() { return node(); }  // places it by the mode's rule
    virtual bool IsDisableCameraShake() const { return false; }           // shakes must not begin

private:
    const Hold shakes_ = std::make_shared<char>(), zooms_ = std::make_shared<char>();
    std::uint64_t placedFrame_ = ~std::uint64_t{0};
};

// Lifts the camera along a curve. It ends with the curve, or when its owner drops it.
class CurveShake {
public:
    // None when the camera's mode refuses, or the curve has no keys. Without a mode the camera moves from where it
    // stands.
    static std::shared_ptr<CurveShake> Begin(engine::Node* camera, const engine::Curve& up, float scale = 1);
    bool Step();  // late in each frame; false: it is over
    bool Over() const;

    float scale = 1;

private:
    engine::Ref<engine::Node> camera_;
    engine::Ref<VRN_ICameraBase> mode_;
    Hold hold_;
    engine::Curve up_;
    double begin_ = 0;
};
