#pragma once
#include "engine/objects/object.h"

// Components that start the interface of a scene.

// In the scenes of login and role selection: opens their panels and plays their music.
class VRN_MainUIScene : public engine::Component {
public:
    void OnBegin() override;

    static void Describe(engine::Class<VRN_MainUIScene>& c);

private:
    void PlayMusic();
};

// In the loading scene between two maps: shows the loading panel.
class VRN_UILoading : public engine::Component {
public:
    void OnWake() override;

    static void Describe(engine::Class<VRN_UILoading>& c);
};
