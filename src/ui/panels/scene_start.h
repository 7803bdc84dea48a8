#pragma once
#include "engine/objects/object.h"

// What scenes carry to bring up the interface.

// In the scenes that are all interface, login and role selection: their panels and their music.
class VRN_MainUIScene : public engine::Component {
public:
    void OnBegin() override;

    static void Describe(engine::Class<VRN_MainUIScene>& c);

private:
    void PlayMusic();
};

// In the scene between two maps.
class VRN_UILoading : public engine::Component {
public:
    void OnWake() override;

    static void Describe(engine::Class<VRN_UILoading>& c);
};
