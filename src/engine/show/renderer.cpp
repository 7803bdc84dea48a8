#include "engine/show/renderer.h"

#include "engine/objects/frame.h"
#include "engine/show/figure_motions.h"

namespace engine {

std::shared_ptr<Material> Renderer::OwnMaterial(std::size_t slot) {
    if (slot >= materials.size() || !materials[slot]) return nullptr;
    own_.resize(materials.size());
    if (own_[slot] != materials[slot]) own_[slot] = materials[slot] = materials[slot]->Copy();
    return own_[slot];
}

void Renderer::SetOwnMaterial(std::shared_ptr<Material> material, std::size_t slot) {
    constexpr std::size_t kMostSlots = 256;
    if (slot >= kMostSlots) throw std::out_of_range("the renderer's material slot is out of range");
    if (slot >= materials.size()) materials.resize(slot + 1);
    own_.resize(materials.size());
    own_[slot] = materials[slot] = std::move(material);
}

void SkinnedRenderer::TakeSnapshot(Mesh& into) const {
    into.snapshot = {};
    if (mesh) into.snapshot = {mesh->vertices.size(), mesh->triangles.size() / 3, {}, mesh, nullptr, 0};
    const Moment moment = MomentOf(mesh.get(), object()->GetAbove<ClipPlayer>());
    into.snapshot.motion = moment.motion;
    into.snapshot.time = moment.time;
    for (auto& bone : bones)
        if (bone) into.snapshot.bones.push_back(bone->position());
}

void ParticleSystem::Play() {
    playing_ = true;
    started_ = Clock::Now();
}
bool ParticleSystem::IsPlaying() const {
    return playing_ &&
           (looping || (Clock::Now() - started_) * double(simulationSpeed) < double(duration + startLifetime));
}

}  // namespace engine
