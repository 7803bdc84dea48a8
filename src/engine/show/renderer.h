#pragma once
#include <vector>

#include "engine/objects/object.h"
#include "engine/show/material.h"
#include "engine/show/mesh.h"
#include "engine/show/visible.h"

// Components that show an object. The screen reads their fields.
namespace engine {

class Renderer : public Component {
public:
    bool visible = true;
    bool castsShadow = true;
    int sortingOrder = 0;
    std::shared_ptr<Mesh> mesh;
    std::vector<std::shared_ptr<Material>> materials;  // one for each slot; other renderers may share them

    // Returns the slot's material as a copy that only this renderer uses; the first call makes the copy. Null for
    // an empty or missing slot.
    std::shared_ptr<Material> OwnMaterial(std::size_t slot = 0);
    void SetOwnMaterial(std::shared_ptr<Material> material, std::size_t slot = 0);
    Properties properties;  // values that only this renderer gives its shaders

    void OnPresence(bool here) override { Visible::Set(*this, here); }

private:
    std::vector<std::shared_ptr<Material>> own_;
};

class MeshRenderer : public Renderer {};
class SkinnedRenderer : public Renderer {
public:
    std::vector<Ref<Node>> bones;  // may contain null
    Ref<Node> rootBone;
    void TakeSnapshot(Mesh& into) const;  // records the present pose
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

// The screen makes the particles. This component keeps track of how long the effect plays.
class ParticleSystem : public Component {
public:
    float duration = 5;
    bool looping = true;
    bool playOnWake = true;
    bool emission = true;
    float simulationSpeed = 1;
    float startSize = 1, startSpeed = 5, startLifetime = 5, startRotation = 0;
    float gravity = 0;  // factor of the world's gravity
    Color startColor{1, 1, 1, 1};
    float rate = 10;    // particles per second
    float burst = 0;    // particles at the start
    float spread = 25;  // degrees around the forward axis, along which they fly
    float radius = 0;   // of the area where they start
    float endSize = 1;  // factor of `startSize`
    Color endColor{1, 1, 1, 0};
    bool glow = false;     // adds its light to the picture
    int sortingOrder = 0;  // that of a `ParticleRenderer` on the same object comes first

    void OnPresence(bool here) override {
        Visible::Set(*this, here);
        if (!here)
            Stop();
        else if (playOnWake)
            Play();
    }
    void Play();
    void Stop() { playing_ = false; }
    bool IsPlaying() const;
    double started() const { return started_; }  // game time of the last `Play`

private:
    bool playing_ = false;
    double started_ = 0;
};

}  // namespace engine
