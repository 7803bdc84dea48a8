#pragma once
#include <vector>

#include "engine/objects/object.h"
#include "engine/show/material.h"
#include "engine/show/mesh.h"

// What draws an object. Nothing is drawn: logic sets and reads these.
namespace engine {

class Renderer : public Component {
public:
    bool visible = true;
    int sortingOrder = 0;
    std::shared_ptr<Mesh> mesh;
    std::vector<std::shared_ptr<Material>> materials;  // slots in order, shared with who else has them

    // The slot's own material: the first access copies it. None for an empty or missing slot.
    std::shared_ptr<Material> OwnMaterial(std::size_t slot = 0);
    void SetOwnMaterial(std::shared_ptr<Material> material, std::size_t slot = 0);
    Properties properties;  // values that only this renderer gives its shaders

private:
    std::vector<std::shared_ptr<Material>> own_;
};

class MeshRenderer : public Renderer {};
class SkinnedRenderer : public Renderer {
public:
    std::vector<Ref<Node>> bones;  // with gaps
    Ref<Node> rootBone;
    void TakeSnapshot(Mesh& into) const;  // of the pose as it is now
};
class ParticleRenderer : public Renderer {};
class TrailRenderer : public Renderer {
public:
    float time = 5;
    float startWidth = 1, endWidth = 1;
    void Clear() {}
};
class LineRenderer : public Renderer {
public:
    std::vector<Vec3> positions;
    float startWidth = 1, endWidth = 1;
};

// Its length in time is all that logic needs; no particle exists.
class ParticleSystem : public Component {
public:
    float duration = 5;
    bool looping = true;
    bool playOnWake = true;
    bool emission = true;
    float simulationSpeed = 1;
    float startSize = 1, startSpeed = 5, startLifetime = 5, startRotation = 0;
    float gravity = 0;  // share of the world's
    Color startColor{1, 1, 1, 1};

    void OnPresence(bool here) override {
        if (!here)
            Stop();
        else if (playOnWake)
            Play();
    }
    void Play();
    void Stop() { playing_ = false; }
    bool IsPlaying() const;

private:
    bool playing_ = false;
    double started_ = 0;
};

}  // namespace engine
