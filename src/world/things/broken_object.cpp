/*
 * Breaks a prop once: its pieces are held still from the start, then released and thrown when
 * DoBroked is called, and later the whole object is destroyed. Before anything is changed, an
 * inactive copy is left behind for the next map. The scene manager knows the prop from OnBegin
 * until AutoDisplay, which runs from a timer or when a scene begins to load. CancelCalls and the
 * m_isHadBroked flag keep the two ends of this path from running twice.
 */
#include "world/things/broken_object.h"

#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "engine/show/audio.h"
#include "engine/show/renderer.h"
#include "navigation/maps/scene_mgr.h"
#include "sound/sound_clip_mgr.h"

namespace {

constexpr const char* kBursts[] = {"Effect/scence/sf_buff_baoji", "Effect/scence/sf_buff_fafang",
                                   "Effect/scence/sf_buff_shanbi"};

void Rest(engine::RigidBody& body) {
    body.isKinematic = true;
    body.useGravity = false;
    body.Sleep();
}

}  // namespace

void CBrokenObject::OnBegin() {
    m_audioSource = object()->GetOrAdd<engine::AudioSource>();
    node()->EachBelow([](engine::Node& part) {
        if (part.Owner()->Active()) part.Owner()->layer = engine::LayerOf("broked");
    });
    // Physics engines commonly accept only convex meshes on bodies that move freely, as these do
    // once DoBroked releases them.
    for (const auto& mesh : object()->AllBelow<engine::MeshCollider>()) mesh->convex = true;
    for (const auto& body : object()->AllBelow<engine::RigidBody>()) Rest(*body);
    CoreEntry::gSceneMgr()->AddBroked(object());
}

void CBrokenObject::DoBroked(engine::SceneObject* caster, int weight) {
    // The flag is set by the first call, whatever comes of it, so later hits return here at once.
    if (std::exchange(m_isHadBroked, true)) return;
    const auto bodies = object()->AllBelow<engine::RigidBody>();
    if (bodies.empty() || !caster) return;
    // Must come before the bodies are released and the meshes are switched, or the copy would
    // start out broken.
    LeaveCopy();

    const engine::Vec3 away = node()->position() - caster->node()->position(), facing = caster->node()->forward();
    // Pieces fly where the caster faces, unless the prop lies more than 60 degrees off that
    // direction; then they fly straight away from the caster.
    const engine::Vec3 push = engine::Normalized(engine::Angle(facing, away) > 60 ? away : facing);
    // A mass of zero or less counts as 1, which avoids a division by zero. With weight 10 and mass
    // 2, lift is 10 * 20 / 2 + 80 = 180, and the push below is 10 * 10 / 2 + 120 = 170.
    const float mass = m_Mass > 0 ? m_Mass : 1, lift = weight * 20 / mass + 80;
    for (const auto& body : bodies) {
        body->isKinematic = false;
        body->useGravity = true;
        body->WakeUp();
        const auto some = [] { return engine::Random::Float(0.5f, 1); };
        const float x = some(), y = some(), z = some();
        body->AddForce(engine::Normalized({x, y, z}) * lift);
        body->AddForce(push * (weight * 10 / mass + 120));
        body->AddForce({0, lift, 0});
    }
    if (m_staticMesh) m_staticMesh->SetEnabled(false);
    if (m_skinMesh) m_skinMesh->SetEnabled(true);
    // The upper bound of Int has to be exclusive, since kBursts has three entries. So about half
    // of the breaks show a burst.
    if (engine::Random::Int(0, 2) == 1)
        ResLoader::Make(kBursts[engine::Random::Int(0, 3)], {.position = node()->position()});
    StopSound();
    PlaySound("Sound/common/broked/xiangzi01");
    // With the default m_displayTime of 5 the prop is gone before this call is due. Putting the
    // pieces to rest matters for props that stay longer than 10.
    Call<&CBrokenObject::AutoCancelGravity>(10);
    Call<&CBrokenObject::AutoDisplay>(m_displayTime);
}

// Leaves an inactive copy, which takes the place of this prop on the next map.
void CBrokenObject::LeaveCopy() {
    auto* copy = engine::Instantiate(object(), {.parent = node()->Parent(), .keepWorld = true, .active = false})
                     ->Get<CBrokenObject>();
    copy->events_.On(GE_BEGIN_LOADSCENE, copy, &CBrokenObject::Appear);
    events_.On(GE_BEGIN_LOADSCENE, this, &CBrokenObject::AutoDisplay);
}

void CBrokenObject::Appear() { object()->SetActive(true); }

void CBrokenObject::PlaySound(const std::string& clip) {
    if (CoreEntry::flags.cfg_bEaxToggle) CoreEntry::SoundEffectMgr()->PlaySoundEffect(m_audioSource.Get(), clip);
}
void CBrokenObject::StopSound() {
    if (m_audioSource) m_audioSource->Stop();
}

void CBrokenObject::AutoCancelGravity() {
    CancelCalls<&CBrokenObject::AutoCancelGravity>();
    for (const auto& body : object()->AllBelow<engine::RigidBody>()) Rest(*body);
}

void CBrokenObject::AutoDisplay() {
    // When a scene load calls this first, the pending timer is dropped.
    CancelCalls<&CBrokenObject::AutoDisplay>();
    CoreEntry::gSceneMgr()->RemoveBroked(object());
    engine::Destroy(object());
}
