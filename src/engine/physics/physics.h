#pragma once
#include <cstdint>
#include <glm/mat3x3.hpp>
#include <limits>
#include <vector>

#include "engine/objects/object.h"
#include "engine/physics/convex.h"
#include "engine/physics/triangle_tree.h"
#include "engine/show/mesh.h"

// Colliders, rays and touches. They are computed in double precision, because heights of the ground must be exact.
// Colliders follow their nodes at once. A changed size takes effect in the next frame at the latest, or with
// `Physics::Step`, but at once in the frame that switched the collider on.
namespace engine {

class Collider : public Component {
public:
    using TriangleSink = std::function<void(const Triangle&)>;

    bool isTrigger = false;  // reports touches to `OnTouchEnter`; rays ignore it by default

    ~Collider() override { Leave(); }
    void OnPresence(bool here) override;

    // These functions describe the shape in the collider's own space.
    // `Enter` returns where the ray enters the shape, as t above 0; empty when the ray misses it, starts inside or
    // meets a surface from behind.
    virtual std::optional<double> Enter(const LocalRay& ray) const = 0;
    virtual Extent LocalExtent() const = 0;
    virtual bool Solid() const { return true; }                                   // false: only a surface
    virtual glm::dvec3 Farthest(const glm::dvec3& direction) const;               // for solid shapes only
    virtual void EachTriangle(const Extent& area, const TriangleSink& fn) const;  // at least those in the area

    // These work in world space. `WorldExtent` and the queries of `Physics` first update the collider's place
    // from its node; the others use the place of the last update.
    const Extent& WorldExtent();
    void EachWorldTriangle(const Extent& area, const TriangleSink& fn);
    std::optional<double> EnterFromWorld(const LocalRay& ray) const {
        return Enter({in_ * (ray.origin - at_), in_ * ray.direction});
    }
    // Calls fn with the shortest vector from the collider to the shape: once for a solid collider, otherwise for
    // each triangle that has its front towards the shape.
    void EachGap(const Convex& shape, const Extent& area, const std::function<void(const glm::dvec3&)>& fn);
    glm::dvec3 WorldFarthest(const glm::dvec3& direction) const;

private:
    struct Cells {  // the cells of `ColliderCells` that its box covers
        int x = 0, z = 0, lastX = -1, lastZ = -1;
        bool operator==(const Cells&) const = default;
    };
    friend struct ColliderCells;
    friend struct ColliderIndex;
    friend class Node;
    friend struct World;
    void Leave();
    void Look();  // updates its matrices and extent from the node

    glm::dmat3 out_{1}, in_{1};  // world point = out_ * local point + at_
    glm::dvec3 at_{0};
    Extent local_;
    Collider* nextOnNode_ = nullptr;
    int slot_ = -1;             // index in `ColliderIndex`; -1 while switched off
    Cells cells_;               // where `ColliderCells` lists it
    std::uint64_t looked_ = 0;  // number of the last search that found it
    std::uint64_t serial_ = 0;  // a new number each time it is switched on
    bool changed_ = true;       // moved or resized since the last search for touches
    bool wasTrigger_ = false;
    bool wasHandled_ = false;  // a component on its object handles touches
    bool vanished_ = false;    // scaled to a line or a point, which no ray can hit
};

// Level ground, endless or of the given size around its node.
class GroundCollider : public Collider {
public:
    Vec2 size{0};  // 0: endless
    std::optional<double> Enter(const LocalRay& ray) const override;
    Extent LocalExtent() const override;
    bool Solid() const override { return false; }
    void EachTriangle(const Extent& area, const TriangleSink& fn) const override;
};
// Hills: heights over a grid that begins at the node and extends along x and z. The screen draws them, unless
// there is a `MeshRenderer` on their object with a mesh, or one that is switched off.
class HeightCollider : public Collider {
public:
    int columns = 0;  // number of heights along x
    float cell = 1;
    std::vector<float> heights;  // row by row; each row runs along x
    // For the picture: colours, and for each row of heights a text with the number of the colour at each height,
    // such as "0011100" for a path. Without `paint`, everything has the first colour; without `colors`, the colour
    // of grass.
    std::vector<Color> colors;
    std::vector<std::string> paint;
    std::optional<double> Enter(const LocalRay& ray) const override;
    Extent LocalExtent() const override;
    bool Solid() const override { return false; }
    void EachTriangle(const Extent& area, const TriangleSink& fn) const override;

private:
    int Rows() const { return columns > 0 ? int(heights.size()) / columns : 0; }
    std::optional<double> HeightAt(double x, double z) const;
    void EachOfCell(int x, int z, const TriangleSink& fn) const;
};
class MeshCollider : public Collider {
public:
    std::shared_ptr<Mesh> mesh;
    bool convex = false;  // has no effect
    std::optional<double> Enter(const LocalRay& ray) const override;
    Extent LocalExtent() const override;
    bool Solid() const override { return false; }
    void EachTriangle(const Extent& area, const TriangleSink& fn) const override;
};
class BoxCollider : public Collider {
public:
    Vec3 center{0};
    Vec3 size{1};
    void Enclose(std::shared_ptr<Mesh> mesh);  // makes it as large as the mesh
    std::optional<double> Enter(const LocalRay& ray) const override;
    Extent LocalExtent() const override;
    glm::dvec3 Farthest(const glm::dvec3& direction) const override;
    void EachTriangle(const Extent& area, const TriangleSink& fn) const override;
};
class SphereCollider : public Collider {
public:
    Vec3 center{0};
    float radius = 0.5f;
    std::optional<double> Enter(const LocalRay& ray) const override;
    Extent LocalExtent() const override;
    glm::dvec3 Farthest(const glm::dvec3& direction) const override;
};
class CapsuleShape : public Collider {  // an upright capsule
public:
    Vec3 center{0};
    float radius = 0.5f;
    float height = 2;  // includes the round ends
    std::optional<double> Enter(const LocalRay& ray) const override;
    Extent LocalExtent() const override;
    glm::dvec3 Farthest(const glm::dvec3& direction) const override;
    double HalfAxis() const { return std::max(0.0, double(height) / 2 - double(radius)); }
};
class CapsuleCollider : public CapsuleShape {};

struct RayHit {
    Vec3 point{0};
    double distance = 0;
    Ref<Collider> collider;
    Ref<SceneObject> object;
};

struct Physics {
    static constexpr float kEndless = std::numeric_limits<float>::infinity();
    // Returns the nearest hit on an object in one of the layers.
    static std::optional<RayHit> Raycast(Vec3 origin, Vec3 direction, float length = kEndless,
                                         std::uint32_t layers = ~0u, bool triggers = false);
    static std::vector<RayHit> RaycastAll(Vec3 origin, Vec3 direction, float length = kEndless,
                                          std::uint32_t layers = ~0u, bool triggers = false);  // nearest first
    static bool Overlap(Collider& a, Collider& b);  // true also when they only touch
    // Returns the colliders that `mover` has jumped over in this frame, on its straight way from `from`, nearest
    // first. Touches are found only where a collider is at the end of each frame, so `OnTouchEnter` misses these.
    static std::vector<Ref<Collider>> JumpedOver(Collider& mover, Vec3 from);
    // Returns the colliders whose bounding boxes meet the area.
    static std::vector<Collider*> Near(const Extent& area, std::uint32_t layers = ~0u, bool triggers = false);
    // Returns the colliders that the line between the two points passes at most this far away.
    static std::vector<Collider*> Near(Vec3 from, Vec3 to, float distance, std::uint32_t layers = ~0u);
    static void Step();  // applies changed sizes of colliders
};

}  // namespace engine
