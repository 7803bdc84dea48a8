#pragma once
#include <memory>

#include "engine/objects/object.h"
#include "engine/show/curve.h"

// Places the main camera of a map. The camera's object has one such mode at a time.
class CameraMode : public engine::Component {
public:
    static constexpr int Order = -100;  // ticks before components that need the camera's final place
    void OnWake() override;
    void OnBegin() override;
};

// A claim that several owners share. It ends when the last owner resets or destroys its copy.
using Hold = std::shared_ptr<void>;

// A mode that lets other code shake or zoom the camera. While anybody holds its shake or zoom, `CameraFollow`
// doesn't place the camera by itself. Instead, the holders call `PlacedNow` late in each frame and add their own
// offset:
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

    engine::Node* PlacedNow();  // places the camera only once a frame, so that the offsets of all callers add up
    virtual engine::Node* UpdateMainCameraTransform() { return node(); }  // places the camera by this mode's rule
    virtual bool IsDisableCameraShake() const { return false; }           // true when the mode allows no shakes

private:
    const Hold shakes_ = std::make_shared<char>(), zooms_ = std::make_shared<char>();
    std::uint64_t placedFrame_ = ~std::uint64_t{0};
};

// Moves the camera up and down along a curve. The shake ends with the curve or with the camera's mode, or when its
// owner destroys it.
class CurveShake {
public:
    // Returns null without a camera, when the camera's mode allows no shakes, or when the curve has no keys.
    // Without a mode, each step moves the camera from its current position.
    static std::shared_ptr<CurveShake> Begin(engine::Node* camera, const engine::Curve& up, float scale = 1);
    bool Step();  // call it late in each frame; returns false when the shake is over
    bool Over() const;

    float scale = 1;

private:
    engine::Ref<engine::Node> camera_;
    engine::Ref<VRN_ICameraBase> mode_;
    Hold hold_;
    engine::Curve up_;
    double begin_ = 0;
};
