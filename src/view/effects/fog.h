#pragma once
#include "engine/objects/object.h"

// Parameters of the fog that the shaders draw. One part depends on the height, the other on the distance.
struct FogLook {
    engine::Color heightFogColor{1, 1, 1, 1};
    float top = 10, bottom = 0;
    engine::Color distanceFogColor{1, 1, 1, 1};
    float near = 10, far = 100;
    bool bFog = true;
    static FogLook Between(const FogLook& a, const FogLook& b, float t);
};

class FogTriggerObject;

// The fog of a scene: its own one, or that of the last volume in `entered`. A change waits for the end of the one
// before it.
class FogManager : public engine::Component, public FogLook {
public:
    void OnWake() override;
    void OnTick() override;
    void OnDeactivate() override;
    void teset();  // gives its object the tag by which fog volumes find it

    std::vector<engine::Ref<FogTriggerObject>> entered;  // the volumes whose fog the player should see

    static void Describe(engine::Class<FogManager>& c);

private:
    void BeginChange(FogTriggerObject* to);

    engine::Ref<FogTriggerObject> shown_;  // null: the scene's own fog
    FogLook own_, before_;                 // the scene's own fog; the fog at the start of the current change
    bool isChanging_ = false;
    double start_ = 0;
    float seconds_ = 0;
};

// A volume that switches the fog each time the local player passes through it: from the scene's own fog to the
// volume's, and back the next time.
class FogTriggerObject : public engine::Component, public FogLook {
public:
    void OnWake() override;
    void OnBegin() override;
    void OnTick() override;
    void StartChange(bool isEnter);  // to the volume's fog, or back

    float m_needTime = 2;  // duration of the change in seconds

    static void Describe(engine::Class<FogTriggerObject>& c);

private:
    void Pass();

    engine::Ref<FogManager> m_fogManager;
    std::optional<engine::Vec3> last_;  // the player's position in the last frame
    bool isInside_ = false;             // the player touches the volume
    bool m_isEnter = false;             // the player is on the side with the volume's fog
};
