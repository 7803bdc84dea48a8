#pragma once
#include "core/event_mgr.h"
#include "engine/objects/object.h"
#include "engine/show/curve.h"

namespace engine {
class AudioSource;
}
class CActorObject;

struct ElevatorRide {
    float m_fCurrentTime = 0;       // seconds since the current leg began
    float m_fCurrentDelayTime = 0;  // seconds that the player has stood on the floor
    bool m_bReset = true;           // whether standing on the floor may start it
    bool m_bActive = false;
    engine::Vec3 m_LastPos{0};
};

// A lift: once the player has stood on it for a while, it carries everybody on it along its curves.
class VRN_CElevatorObject : public engine::Component, ElevatorRide {
public:
    // Set in the scene.
    float m_fTime = 5;
    float m_fRadius = 3;
    float m_fStartDelayTime = 1;
    bool m_bLoop = false;
    float m_fLoopStopTime = 2;
    int m_iUp = 1;                                                       // 1: forwards along the curves, -1: back
    engine::Curve m_ElevatorXCurve, m_ElevatorYCurve, m_ElevatorZCurve;  // offsets for the time from 0 to 1
    std::shared_ptr<engine::Template> m_efxTemplate;
    std::string m_SoundPath;

    void OnBegin() override;
    void OnLateTick() override;
    void Open();
    void Close();
    void Open_the_eleavtor_door() { Open(); }

    static void Describe(engine::Class<VRN_CElevatorObject>& c);

private:
    void ReturnToStart();
    void Move();
    void Arrive();
    void Watch();
    void ShowChild(const char* name, bool shown);
    bool IsOnFloor(const CActorObject& actor) const;

    struct Part {
        engine::Ref<engine::Node> node;
        engine::Vec3 place;
        bool isShown;
    };
    std::vector<Part> parts_;  // as the scene has them
    int firstUp_ = 1;          // `m_iUp` of the first leg
    Listeners events_;
    engine::Ref<engine::Node> m_floor;
    engine::Ref<engine::SceneObject> m_efxObj;
    engine::Ref<engine::AudioSource> m_AudioSource;
};
