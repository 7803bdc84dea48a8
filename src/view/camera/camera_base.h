#pragma once
#include "engine/objects/object.h"

// How the main camera follows: one mode sits on its object at a time.
class VRN_ICameraBase : public engine::Component {
public:
    // While one of these is set, its owner places the camera: the mode's place and something added to it.
    bool m_cameraShake = false;
    bool m_cameraZoom = false;
    virtual bool IsDisableCameraShake() const { return false; }
    virtual engine::Node* UpdateMainCameraTransform() { return node(); }  // places the camera for this frame
};
