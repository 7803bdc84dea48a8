#pragma once
#include "engine/objects/object.h"
#include "engine/show/curve.h"

namespace engine {
class AudioSource;
}

// A platform that carries the player along its curves once he has stood on it for a while.
class VRN_CElevatorObject : public engine::Component {
public:
    // Authored with the scene.
    float m_fTime = 5;
    float m_fRadius = 3;
    float m_fStartDelayTime = 1;
    bool m_bLoop = false;
    float m_fLoopStopTime = 2;
    int m_iUp = 1;                                                       // -1: the next leg goes back
    engine::Curve m_ElevatorXCurve, m_ElevatorYCurve, m_ElevatorZCurve;  // offsets over a leg's time, from 0 to 1
    std::shared_ptr<engine::Template> m_efxTemplate;
    std::string m_SoundPath;

    void OnBegin() override;
    void OnLateTick() override;
    void Open();
    void Close();
    void Open_the_eleavtor_door() { Open(); }

    static void Describe(engine::Class<VRN_CElevatorObject>& c);

private:
    void Move();
    void Arrive();
    void Watch();
    void ShowChild(const char* name, bool shown);
    bool IsPlayerOnFloor() const;

    engine::Ref<engine::Node> m_floor;
    engine::Ref<engine::SceneObject> m_efxObj;
    engine::Ref<engine::AudioSource> m_AudioSource;
    float m_fCurrentTime = 0;       // of the current leg
    float m_fCurrentDelayTime = 0;  // that the player has stood on the floor
    bool m_bReset = true;           // standing on it starts it
    bool m_bActive = false;
    engine::Vec3 m_LastPos{0};
};
