#include "world/things/elevator.h"

#include <algorithm>

#include "actor/base_tool.h"
#include "actor/kinds/main_player.h"
#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/physics/physics.h"
#include "engine/show/audio.h"
#include "engine/show/clip_player.h"

namespace {

std::optional<engine::RayHit> GroundBelow(engine::Vec3 point, float length) {
    return engine::Physics::Raycast(point, -engine::kUp, length, engine::LayerMask({"ground"}));
}
// Returns the ground on which the actor stands.
std::optional<engine::RayHit> GroundBelow(const CActorObject& actor) {
    // Begins just above the feet: the raised floor may be over somebody's head.
    return GroundBelow(actor.GetPosition() + engine::kUp, 11);
}

}  // namespace

std::optional<float> VRN_BaseTool::GroundToWalkOn(Vec3 position, float from) {
    constexpr float kHead = 2, kBelow = 0.01f;
    const auto highest = GroundBelow({position.x, from, position.z}, engine::Physics::kEndless);
    if (!highest) return std::nullopt;
    const engine::Node* parent = highest->object->node()->Parent();
    if (!parent || !parent->Owner()->Get<VRN_CElevatorObject>()) return highest->point.y;
    const auto lower = GroundBelow(highest->point - engine::kUp * kBelow, engine::Physics::kEndless);
    const bool isOverHead = lower && highest->point.y - std::max(position.y, lower->point.y) > kHead;
    return (isOverHead ? lower : highest)->point.y;
}

void VRN_CElevatorObject::OnBegin() {
    m_floor = node()->Child("floor");
    firstUp_ = m_iUp;
    for (const auto& child : node()->Children())
        parts_.push_back({child, child->localPosition(), child->Owner()->ActiveSelf()});
    events_.On(GE_BEGIN_LOADSCENE, this, &VRN_CElevatorObject::ReturnToStart);
    if (m_efxTemplate) m_efxObj = engine::Instantiate(m_efxTemplate->Root());
    if (m_efxObj && m_floor) {
        m_efxObj->node()->SetPosition(m_floor->position());
        m_efxObj->SetActive(false);
    }
    if (m_SoundPath.empty()) return;
    m_AudioSource = object()->GetOrAdd<engine::AudioSource>();
    m_AudioSource->playOnWake = false;
    if (auto clip = CoreEntry::gResLoader()->Load<engine::AudioClip>(m_SoundPath))
        m_AudioSource->clip = clip;
    else
        LogMgr::Log("load clip error! clip=" + m_SoundPath);
}

// The next map may use the same scene, which isn't loaded again then, and the player arrives at the start. An
// elevator that runs back and forth comes there by itself. It goes on, because after a lost connection the same
// map is entered again, and the player may be at the other end.
void VRN_CElevatorObject::ReturnToStart() {
    if (m_bActive && m_bLoop) return;
    if (m_efxObj) m_efxObj->SetActive(false);
    if (m_AudioSource) m_AudioSource->Stop();
    object()->SetActive(true);
    for (const Part& part : parts_) {
        if (!part.node) continue;
        part.node->SetLocalPosition(part.place);
        part.node->Owner()->SetActive(part.isShown);
    }
    m_iUp = firstUp_;
    static_cast<ElevatorRide&>(*this) = {};
}

void VRN_CElevatorObject::ShowChild(const char* name, bool shown) {
    if (engine::Node* child = node()->Child(name)) CommonTools::SetActiveEx(child->Owner(), shown);
}

void VRN_CElevatorObject::Open() {
    m_bActive = true;
    for (const char* part : {"wall", "edoor1", "edoor2", "edoor3"}) ShowChild(part, true);
    if (m_efxObj) m_efxObj->SetActive(true);
    if (m_AudioSource) m_AudioSource->Play();
    m_fCurrentTime = 0;
    if (!m_floor) return;
    for (const auto& child : m_floor->Children())
        if (auto* clips = child->Get<engine::ClipPlayer>()) clips->Play();

    CPlayerObject* player = MainPlayer();
    if (!player || !IsOnFloor(*player)) return;
    const engine::Vec3 position = player->GetPosition();
    engine::Vec3 center = m_floor->position();
    center.y = position.y;
    const float outside = glm::distance(position, center) - m_fRadius;
    if (outside > 0) player->SetPosition(position + engine::Normalized(center - position) * (outside + 0.2f));
}

void VRN_CElevatorObject::Close() {
    if (m_efxObj) m_efxObj->SetActive(false);
    m_bActive = false;
    if (m_AudioSource) m_AudioSource->Stop();
    object()->SetActive(false);
}

void VRN_CElevatorObject::OnLateTick() {
    if (!m_bActive) return Watch();
    const bool isMoving = m_fCurrentTime < m_fTime;
    m_fCurrentTime += float(engine::Clock::Delta());
    if (isMoving) Move();
    if (m_fCurrentTime >= m_fTime) Arrive();
}

void VRN_CElevatorObject::Move() {
    const float t = std::min(m_fCurrentTime / m_fTime, 1.0f);  // a long frame may pass the end of the curves
    const engine::Vec3 offset{m_ElevatorXCurve.At(t), m_ElevatorYCurve.At(t), m_ElevatorZCurve.At(t)};
    const engine::Vec3 step = (offset - m_LastPos) * float(m_iUp);
    m_LastPos = offset;
    // Move the actors first: `IsOnFloor` casts a ray down, which must still hit the floor.
    for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors()) {
        if (!actor || !IsOnFloor(*actor)) continue;
        engine::Vec3 position = actor->GetPosition();
        position.y = std::max(position.y, GroundBelow(*actor)->point.y);  // it may come down on somebody below it
        actor->SetPosition(position + step);
    }
    if (m_floor) m_floor->SetPosition(m_floor->position() + step);
    if (engine::Node* wall = node()->Child("wall")) wall->SetPosition(wall->position() + step);
}

void VRN_CElevatorObject::Arrive() {
    ShowChild("wall", false);
    if (m_AudioSource && m_AudioSource->loop) m_AudioSource->Stop();
    if (!m_bLoop) return;
    ShowChild(m_iUp == 1 ? "edoor2" : "edoor1", false);
    ShowChild("edoor3", false);
    if (m_fCurrentTime <= m_fTime + m_fLoopStopTime) return;
    m_iUp = -m_iUp;
    if (m_fLoopStopTime > 0)
        Open();
    else
        m_bActive = m_bReset = false;
    m_LastPos = {0, 0, 0};
    m_fCurrentTime = 0;
}

bool VRN_CElevatorObject::IsOnFloor(const CActorObject& actor) const {
    const auto ground = GroundBelow(actor);
    return m_floor && ground && ground->object == m_floor->Owner();
}

void VRN_CElevatorObject::Watch() {
    const CPlayerObject* player = MainPlayer();
    if (!player || !m_floor) return;
    if (!GroundBelow(*player)) return;
    if (!IsOnFloor(*player)) {
        m_bReset = true;
        m_fCurrentDelayTime = 0;
        return;
    }
    m_fCurrentDelayTime += float(engine::Clock::Delta());
    if (m_bReset && m_fCurrentDelayTime > m_fStartDelayTime) Open();
}
