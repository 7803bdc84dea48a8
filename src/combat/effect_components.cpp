/*
 * Attaches effects and their parts to the named points of a model, limits how long effects live,
 * and draws fading after-images. A part either follows its point by itself in late ticks, or it is
 * lent: Lend turns the self-following off, notes where the part came from and hands it to the
 * actor's point. Lent parts then go back to the effect through TakeBack, or are destroyed when
 * their LentParts component is removed. The after-images work separately, as a ring of snapshots
 * that are renewed in turn.
 */
#include "combat/effect_components.h"

#include <array>

#include "actor/actor_object.h"
#include "actor/base_tool.h"
#include "core/common_tools.h"
#include "engine/show/curve_animator.h"

using engine::Node;

// The names stand in the order of the enumerators, so a new one must take the same position in
// both lists. A value outside the list gives an empty string, and so does a negative one, because
// it turns into a huge std::size_t.
const char* NameOf(AttachPoint point) {
    static constexpr std::array kNames{"E_None",       "E_Foot_L",     "E_Foot_R",   "E_Hand_L",
                                       "E_Hand_R",     "E_Hand_R01",   "E_Hand_R02", "E_head",
                                       "E_Shoulder_L", "E_Shoulder_R", "E_back",     "E_Spine",
                                       "E_top",        "E_Hand_L01",   "E_Hand_L02", "E_head01"};
    const auto index = std::size_t(point);
    return index < kNames.size() ? kNames[index] : "";
}

// ---- VRN_EffectPointAttach

void VRN_EffectPointAttach::OnBegin() {
    // The flag is true until Init(false) is called. A part that Lend places must not also follow a
    // point by itself.
    if (!m_isEffectEditor) return;
    // The nearest one: other models below the same root have such a node, too.
    m_aimPoint = nullptr;
    for (const Node* above = node()->Parent(); above && !m_aimPoint; above = above->Parent())
        m_aimPoint = above->FindActiveBelow(NameOf(m_attachPointEnum));
}

void VRN_EffectPointAttach::OnLateTick() {
    if (!m_isEffectEditor || !m_aimPoint) return;
    node()->SetPosition(m_aimPoint->position());
    node()->SetRotation(m_aimPoint->rotation());
}

void PutOn(Node& part, Node& point) {
    part.SetParent(&point, false);
    part.SetLocalPosition(engine::Vec3(0));
    part.SetLocalRotation({1, 0, 0, 0});
    part.SetLocalScale(engine::Vec3(1));
}

void LentParts::Lend(engine::SceneObject& effect, CActorObject& actor, const Place& place) {
    LentParts* lent = nullptr;
    for (auto& attached : effect.AllBelow<VRN_EffectPointAttach>(engine::SceneObject::Which::All)) {
        if (!attached || attached->m_attachPointEnum == AttachPoint::E_None) continue;
        // Comes before the search, so that a part whose point is missing stops following by
        // itself, too.
        attached->Init(false);
        // Also finds the inactive points of a hidden actor, which may be shown again while the effect plays.
        Node* point = VRN_BaseTool::FindChildTransform(actor.object(), NameOf(attached->m_attachPointEnum));
        if (!point) continue;
        Node& part = *attached->node();
        // The effect's own root is placed but not noted, as it has no home inside the effect.
        // Other parts are noted before `place` runs, since that may change their parent and local
        // values.
        if (&part != effect.node()) {
            if (!lent) lent = effect.GetOrAdd<LentParts>();
            attached->lentBy = lent;
            lent->parts_.push_back(
                {&part, part.Parent(), part.localPosition(), part.localScale(), part.localRotation()});
        }
        place(part, *point);
    }
}

void LentParts::TakeBack(engine::SceneObject* effect) {
    if (auto* lent = effect ? effect->Get<LentParts>() : nullptr) lent->TakeBack();
}

// One part found here calls back all lent parts of its effect. For a second part of the same
// effect the list is then already empty, and nothing more happens.
void LentParts::TakeBackFrom(engine::SceneObject& model) {
    for (const auto& part : model.AllBelow<VRN_EffectPointAttach>(engine::SceneObject::Which::All))
        if (part && part->lentBy) part->lentBy->TakeBack();
}

void LentParts::TakeBack() {
    // Emptying the list first makes a second call do nothing and keeps OnRemove from destroying
    // parts that have gone home.
    for (const Part& lent : std::exchange(parts_, {})) {
        if (!lent.part || !lent.home) continue;
        lent.part->SetParent(lent.home.Get(), false);
        lent.part->SetLocalPosition(lent.position);
        lent.part->SetLocalRotation(lent.rotation);
        lent.part->SetLocalScale(lent.scale);
    }
}

// Parts that are still lent hang elsewhere than below the effect, so they must be destroyed one by
// one.
void LentParts::OnRemove() {
    for (const Part& lent : parts_)
        if (lent.part) engine::Destroy(lent.part->Owner());
}

// The curves run side by side, so the longest counts, not the sum. A delay of 0.5 and a duration
// of 1.5 at speed 2 take (0.5 + 1.5) / 2 = 1 second. A speed of 0 or less becomes 1, which also
// avoids a division by zero.
float CurveLength(engine::SceneObject& effect, float speed) {
    float length = 0;
    for (const auto& curve : effect.AllBelow<engine::CurveAnimator>(engine::SceneObject::Which::All)) {
        curve->speed = speed > 0 ? speed : 1;
        length = std::max(length, (curve->delay + curve->duration) / curve->speed);
    }
    return length;
}

// ---- VRN_EffectAttach

void VRN_EffectAttach::Init(Node* attachObj, float destoryTime, bool isSyncTransform) {
    m_attachObject = attachObj;
    m_isSyncTransform = isSyncTransform;
    node()->SetLocalPosition(engine::Vec3(0));
    node()->SetLocalRotation({1, 0, 0, 0});
    if (attachObj) {
        node()->SetPosition(attachObj->position());
        node()->SetRotation(isSyncTransform ? attachObj->rotation() : engine::Quat(1, 0, 0, 0));
    }
    // A repeated Init replaces the pending end instead of adding a second one.
    RestartCall<&VRN_EffectAttach::AutoDestoryObject>(destoryTime);
}

void VRN_EffectAttach::AutoDestoryObject() {
    CancelCalls<&VRN_EffectAttach::AutoDestoryObject>();
    DestoryObject();
}

// Once detached, the effect stays at its last place until its time is up.
void VRN_EffectAttach::OnLateTick() {
    if (!m_attachObject || !m_isSyncTransform) return;
    node()->SetPosition(m_attachObject->position());
    node()->SetRotation(m_attachObject->rotation());
}

// ---- EffectDestroy

void EffectDestroy::Init(engine::Vec3 position, float destoryTime) {
    node()->SetPosition(position);
    Call<&EffectDestroy::AutoDestory>(destoryTime);
}

void EffectDestroy::AutoDestory() {
    CancelCalls<&EffectDestroy::AutoDestory>();
    engine::Destroy(object());
}

// ---- VRN_EffectRemains

void VRN_EffectRemains::OnBegin() { skinnedMeshRenderer = object()->GetBelow<engine::SkinnedRenderer>(); }

void VRN_EffectRemains::OnTick() {
    if (!skinnedMeshRenderer) return;
    if (!skinnedMeshRenderer->enabled()) return HideImages();  // they would show where the hidden model is
    // A negative frameCount counts as 0, which matches an empty list and so doesn't cause a
    // rebuild in every tick.
    if (std::max(frameCount, 0) != int(imageNodes.size())) ReCreateImageNodes();
    for (VRN_ImageNode& image : imageNodes)
        if (image.go) Advance(image);
}

// Also lets each image wait for its turn again, so that the next trail doesn't begin with the poses of this one.
void VRN_EffectRemains::HideImages() {
    int turn = 0;
    for (VRN_ImageNode& image : imageNodes) {
        if (image.go) image.go->SetActive(false);
        image.tick = --turn;
    }
}

// Each image waits for its turn, takes a snapshot and fades until its turn comes again.
void VRN_EffectRemains::Advance(VRN_ImageNode& image) {
    const int count = int(imageNodes.size());
    // With three images the ticks start at -1, -2 and -3, so the images take their first snapshots
    // in frames 1, 2 and 3. In frame 4 the first one reaches 3, wraps to 0 and takes a new one.
    if (++image.tick < 0) return;
    image.tick %= count;
    auto& materials = image.meshRenderer->materials;
    if (image.tick == 0) {
        skinnedMeshRenderer->TakeSnapshot(*image.meshRenderer->mesh);
        materials = skinnedMeshRenderer->materials;  // of the present clothes
        // The materials are copied because the shader and the alpha set below would otherwise
        // change the model itself.
        for (auto& material : materials) {
            material = material ? material->Copy() : std::make_shared<engine::Material>();
            material->shader = engine::Shader::Find("Transparent/Diffuse");
        }
        image.go->SetActive(true);
    }
    for (auto& material : materials) {
        engine::Color color = material->color();
        // With three images the alpha goes 0.75, 0.5, 0.25 and never reaches 0 or 1.
        color.a = float(count - image.tick) / float(count + 1);
        material->SetColor(color);
    }
}

void VRN_EffectRemains::ReCreateImageNodes() {
    constexpr int kMostImages = 256;
    imageNodes.clear();
    if (Node* old = node()->Child("__imagenodes")) engine::Destroy(old->Owner());
    // The limit is written back, so that OnTick finds the same count as in the list. Otherwise 300
    // would never match 256, and the images would be rebuilt in every tick.
    frameCount = std::min(frameCount, kMostImages);
    if (frameCount < 1 || !skinnedMeshRenderer) return;
    engine::SceneObject* holder = engine::NewObject("__imagenodes", node());
    holder->node()->SetLocalPosition(skinnedMeshRenderer->node()->localPosition());
    holder->node()->SetLocalRotation(skinnedMeshRenderer->node()->localRotation());
    for (int i = 0; i < frameCount; ++i) {
        engine::SceneObject* go = engine::NewObject(std::to_string(i), holder->node());
        auto* renderer = go->Add<engine::MeshRenderer>();
        renderer->mesh = std::make_shared<engine::Mesh>();
        go->SetActive(false);
        imageNodes.push_back({go, renderer, -(i + 1)});
    }
}
