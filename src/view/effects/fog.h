#pragma once
#include "engine/objects/object.h"

// Parameters of the fog that the shaders draw. One part depends on the height, the other on the distance.
struct FogLook {
    engine::Color heightFogColor{1, 1, 1, 1};
    float top = 10, bottom = 0;
    engine::Color distanceFogColor{1, 1, 1, 1};
    float near = 10, far = 100;
    static FogLook Between(const FogLook& a, const FogLook& b, float t);
};

// The fog of a scene.
class FogManager : public engine::Component, public FogLook {
public:
    void OnWake() override;
    void OnTick() override;
    void OnDeactivate() override;
    void teset();  // gives its object the tag by which fog volumes find it

    bool bFog = true;

    static void Describe(engine::Class<FogManager>& c);
};

// A volume that switches the fog each time the local player passes through it: from the scene's own fog to the
// volume's, and back the next time.
class FogTriggerObject : public engine::Component, public FogLook {
public:
    void OnWake() override;
    void OnBegin() override;
    void OnTick() override;
    void OnTouchEnter(engine::Collider* other) override;
    void StartChange(bool isEnter);

    float m_needTime = 2;  // duration of the change in seconds

    static void Describe(engine::Class<FogTriggerObject>& c);

private:
    void Pass();
    void LookForLeap();

    engine::Ref<FogManager> m_fogManager;
    std::optional<engine::Vec3> last_;  // the player's position in the last frame
    engine::Ref<engine::Collider> toucher_;
    bool touched_ = false;  // the player touched the volume in the last frame
    FogLook old_;           // the scene's own fog, saved when the change to the volume's fog began
    bool old_bFog = true;
    bool m_isEnter = false;      // the player is on the side with the volume's fog
    bool m_startChange = false;  // the fog is changing
    bool m_curEnter = false;     // the current change leads to the volume's fog
    double m_startTime = 0;
};
