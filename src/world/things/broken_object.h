#pragma once
#include "core/event_mgr.h"
#include "engine/objects/object.h"

namespace engine {
class AudioSource;
class MeshRenderer;
class SkinnedRenderer;
}  // namespace engine

// A prop that skills of the player break: the pieces fly, and after a while it is removed. The next map with the
// same scene begins with a whole one.
class CBrokenObject : public engine::Component {
public:
    // Set in the scene.
    engine::Ref<engine::MeshRenderer> m_staticMesh;
    engine::Ref<engine::SkinnedRenderer> m_skinMesh;
    float m_Mass = 1;
    float m_displayTime = 5;

    void OnBegin() override;
    void DoBroked(engine::SceneObject* caster, int weight);
    void PlaySound(const std::string& clip);
    void StopSound();
    void AutoCancelGravity();
    void AutoDisplay();

    static void Describe(engine::Class<CBrokenObject>& c);

private:
    void LeaveCopy();
    void Appear();

    bool m_isHadBroked = false;
    engine::Ref<engine::AudioSource> m_audioSource;
    Listeners events_;
};
