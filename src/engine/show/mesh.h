#pragma once
#include <memory>
#include <vector>

#include "engine/services/assets.h"
#include "engine/services/math.h"

namespace engine {

class FigureMotions;
class Json;
struct Motion;
class TriangleTree;

// The front of a triangle (a, b, c) is the side that (b - a) × (c - a) points to.
struct Mesh : Asset {
    std::vector<Vec3> vertices;
    std::vector<Vec3> normals;
    std::vector<Vec2> uv;
    std::vector<Color> colors;
    std::vector<int> triangles;  // three indices of vertices for each triangle

    // The triangles of one material of an artist's file, to which a material of the renderer belongs. The surfaces
    // follow each other in `triangles`. Meshes of blocks have none: they are a single surface with colours.
    enum class Opacity { Solid, Holes, Clear };  // how the picture's transparency counts; holes have sharp edges
    struct Surface {
        std::shared_ptr<const Texture> picture;
        Opacity opacity = Opacity::Solid;
        bool isTwoSided = false;  // also seen from behind
        std::size_t corners = 0;  // its share of `triangles`
    };
    std::vector<Surface> surfaces;

    // A part that motions turn around its joint (motion.h). All vertices are stored in the pose without a motion.
    struct Part {
        std::string name;
        int above = -1;  // the part that carries this one
        Vec3 joint{0};
        // Names of the model's nodes. In the picture, the objects below them follow the part.
        std::vector<std::string> holds;
    };
    std::vector<Part> parts;  // the first one is the whole mesh; empty: nothing moves by itself
    std::vector<int> partOf;  // for each vertex; may be empty
    std::vector<float> glow;  // 0 to 1 for each vertex: the share of its colour that needs no light; may be empty
    std::shared_ptr<const FigureMotions> motions;  // of a model from an artist's tool; else clips name the motions

    // A place on a part for things such as a sword, which replaces the place of a node in the template (grips.h).
    struct Grip {
        std::string node;
        int part = 0;
        Vec3 at{0};
        Quat turn{1, 0, 0, 0};
    };
    std::vector<Grip> grips;

    // The pose of a skinned model at one moment: its numbers of vertices and triangles, and the positions of its
    // bones. The posed vertices aren't computed: the screen draws `mesh` in the moment `time` of `motion` instead.
    struct Snapshot {
        std::size_t vertices = 0, triangles = 0;
        std::vector<Vec3> bones;
        std::shared_ptr<const Mesh> mesh;
        std::shared_ptr<const Motion> motion;
        float time = 0;  // 0 to 1
    };
    Snapshot snapshot;

    // Returns the triangles in a tree for fast ray tests. The first call builds it, so later changes of the mesh
    // have no effect.
    const TriangleTree& Tree() const;

private:
    mutable std::shared_ptr<const TriangleTree> tree_;
};

// Makes a mesh from the coloured blocks of an asset file:
//
//     {"kind": "mesh", "blocks": [{"at": [0, 0.6, 0], "size": [0.4, 0.4, 1], "color": "#7c828a"}],
//      "parts": [{"name": "Head", "at": [0, 0.8, 0.5], "holds": ["E_top"], "blocks": […], "parts": […]}]}
//
// `at` is the centre of a block or the joint of a part, in the space of the part around it. A block may also have
//   rot     Euler degrees
//   shape   "box", "ball", "cylinder" (upright) or "ring" (flat; its `hole` is 0.8 of its width, or as given)
//   taper   the width of the upper end, as a factor or as [x, z]: 0 makes a cone or a pyramid, [0, 1] a roof
//   color   "#rrggbb" or "#rrggbbaa"
//   glow    0 to 1: shines without light
std::shared_ptr<Mesh> ReadMesh(const Json& j, std::string_view name);

}  // namespace engine
