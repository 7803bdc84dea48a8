#pragma once
#include "engine/objects/object.h"

// The fog that shaders draw: by the height, and by the distance.
struct FogLook {
    engine::Color heightFogColor{1, 1, 1, 1};
    float top = 10, bottom = 0;
    engine::Color distanceFogColor{1, 1, 1, 1};
    float near = 10, far = 100;
    static FogLook Between(const FogLook& a, const FogLook& b, float t);
};

// A scene's fog.
class FogManager : public engine::Component, public FogLook {
public:
    void OnWake() override;
    void OnTick() override;
    void OnDeactivate() override;
    void teset();  // gives its object the tag by which fog volumes find it

    bool bFog = true;

    static void Describe(engine::Class<FogManager>& c);
};

// A volume that the main player passes: on one side the scene has its own fog, on the other that of the volume.
class FogTriggerObject : public engine::Component, public FogLook {
public:
    void OnWake() override;
    void OnBegin() override;
    void OnTick() override;
    void OnTouchEnter(engine::Collider* other) override;
    void StartChange(bool isEnter);

    float m_needTime = 2;  // seconds of the change

    static void Describe(engine::Class<FogTriggerObject>& c);

private:
    void Pass();
    void LookForLeap();

    engine::Ref<FogManager> m_fogManager;
    std::optional<engine::Vec3> last_;  // where the player was in the last frame
    engine::Ref<engine::Collider> toucher_;
    bool touched_ = false;  // he stood in the volume then
    FogLook old_;           // the scene's, when he came in
    bool old_bFog = true;
    bool m_isEnter = false;      // he is inside
    bool m_startChange = false;  // a change is under way
    bool m_curEnter = false;     // to the volume's fog
    double m_startTime = 0;
};
