/*
 * Builds a mesh from a JSON tree of parts, each made of simple blocks. `AddPart` walks the tree
 * depth-first, and `AddBlock` puts a block's size, place, turn, taper and color into members that
 * the shape methods use through `Place` and `AddQuad`. Shapes are laid out in a cube of side 1,
 * and `Place` alone moves them into the mesh's space. Vertices are only appended, and the arrays
 * that run parallel to them must have the same length again after each block.
 */
#include <algorithm>
#include <cmath>

#include "engine/services/asset_mistakes.h"
#include "engine/services/color_text.h"
#include "engine/services/json.h"
#include "engine/services/text.h"
#include "engine/show/mesh.h"

namespace engine {
namespace {

// `missing` replaces an absent key only, not single absent elements.
Vec3 ReadVec3(const Json& j, const char* key, Vec3 missing) {
    const Json* value = j.Find(key);
    if (!value) return missing;
    return {value->At(0).As<float>(), value->At(1).As<float>(), value->At(2).As<float>()};
}

class MeshBuilder {
public:
    explicit MeshBuilder(Mesh& mesh) : mesh_(mesh) {}

    // `above` is the index of the enclosing part, or -1 for the root. A part is appended before
    // its inner parts, so its index is lower than theirs.
    void AddPart(const Json& j, std::string name, int above, Vec3 joint) {
        CheckKeys(j, "a part", {"kind", "name", "at", "holds", "blocks", "parts"});
        constexpr std::size_t kMostParts = 64;  // limits the depth, too
        if (mesh_.parts.size() == kMostParts) throw std::runtime_error("a mesh can have at most 64 parts");
        const int part = int(mesh_.parts.size());
        mesh_.parts.push_back({std::move(name), above, joint, j.Get("holds", std::vector<std::string>{})});
        // Blocks are read before inner parts: the error text in `AddBlocks` takes the name from
        // the last part, which is this one only until an inner part is appended.
        if (const Json* blocks = j.Find("blocks")) AddBlocks(blocks->Items(), part, joint);
        // Joints add up on the way down: a part at (0, 1, 0) that holds one at (0, -0.5, 0) gives
        // the inner joint (0, 0.5, 0).
        if (const Json* parts = j.Find("parts"))
            for (const Json& inner : parts->Items())
                AddPart(inner, inner.At("name").As<std::string>(), part, joint + ReadVec3(inner, "at", Vec3(0)));
    }

private:
    void AddBlocks(const Json::Array& blocks, int part, Vec3 joint) {
        int number = 0;
        try {
            for (const Json& block : blocks) ++number, AddBlock(block, part, joint);
        } catch (const std::exception& error) {
            throw std::runtime_error(
                Format("block {0} of \"{1}\": {2}", number, mesh_.parts.back().name, error.what()));
        }
    }

    void AddBlock(const Json& j, int part, Vec3 joint) {
        CheckKeys(j, "a block", {"at", "size", "rot", "shape", "taper", "hole", "color", "glow"});
        // The members from here to `taper_` are all set anew for each block, defaults included, so
        // nothing carries over from the block before.
        size_ = ReadVec3(j, "size", Vec3(1));
        at_ = joint + ReadVec3(j, "at", Vec3(0));
        turn_ = FromEuler(ReadVec3(j, "rot", Vec3(0)));
        color_ = ReadColor(j.Get("color", "#cccccc"));
        taper_ = Vec2(1);
        if (const Json* taper = j.Find("taper"))
            taper_ = taper->If<Json::Array>() ? Vec2(taper->At(0).As<float>(), taper->At(1).As<float>())
                                              : Vec2(taper->As<float>());
        const std::string shape = j.Get("shape", "box");
        if (shape == "box")
            AddBox();
        else if (shape == "ball")
            AddBall();
        else if (shape == "cylinder")
            AddCylinder();
        else if (shape == "ring")
            AddRing(j.Get("hole", 0.8f));
        else
            throw std::runtime_error(Format("a block has no shape \"{0}\"", shape));
        // `resize` fills only the entries for this block's new vertices; those of earlier blocks
        // keep their values.
        mesh_.partOf.resize(mesh_.vertices.size(), part);
        mesh_.glow.resize(mesh_.vertices.size(), j.Get("glow", 0.0f));
    }

    // `point` is inside a cube from -0.5 to 0.5.
    Vec3 Place(Vec3 point) const {
        // The taper grows from none at the bottom to its full value at the top. With size 2 and
        // taper 0.5, the edge at x = 0.5 lies 1 from the middle at the bottom and 0.5 at the top.
        const Vec2 width = glm::mix(Vec2(1), taper_, point.y + 0.5f);
        return at_ + turn_ * (point * size_ * Vec3(width.x, 1, width.y));
    }
    // The corners in the order in which a viewer in front of the surface sees them, turning as the triangles do.
    // Without `normals` the surface is even.
    void AddQuad(const std::array<Vec3, 4>& corners, const std::array<Vec3, 4>* normals = nullptr) {
        std::array<Vec3, 4> placed;
        for (std::size_t i = 0; i < 4; ++i) placed[i] = Place(corners[i]);
        // The diagonals still give a direction when two neighboring corners coincide, as at the
        // tip of a cone. Their cross product is twice the area of a flat quad, so a square of side
        // 0.01 yields just 0.0002; the factor raises that to 2 before the division by the length.
        const Vec3 even = Normalized(Cross(placed[2] - placed[0], placed[3] - placed[1]) * 1e4f);
        const int first = int(mesh_.vertices.size());
        for (std::size_t i = 0; i < 4; ++i) {
            mesh_.vertices.push_back(placed[i]);
            // Normals are divided by the size, not multiplied: a block stretched to twice its
            // width turns (1, 1, 0) into (0.5, 1, 0), as its surface gets flatter. The lower limit
            // prevents a division by zero for a block without thickness.
            mesh_.normals.push_back(normals ? Normalized(turn_ * ((*normals)[i] / glm::max(size_, Vec3(1e-3f))))
                                            : even);
            mesh_.colors.push_back(color_);
        }
        for (int corner : {0, 1, 2, 0, 2, 3}) mesh_.triangles.push_back(first + corner);
    }

    void AddTriangle(const std::array<Vec3, 3>& corners) {
        const Vec3 a = Place(corners[0]), b = Place(corners[1]), c = Place(corners[2]);
        for (const Vec3& corner : {a, b, c}) {
            mesh_.triangles.push_back(int(mesh_.vertices.size()));
            mesh_.vertices.push_back(corner);
            mesh_.normals.push_back(Normalized(Cross(b - a, c - a) * 1e4f));
            mesh_.colors.push_back(color_);
        }
    }

    void AddBox() {
        constexpr float h = 0.5f;
        // Top and bottom, then the sides towards -z, +z, -x and +x. Faces share no vertices, so
        // each keeps its own even normal and the edges look sharp.
        AddQuad({{{-h, h, -h}, {-h, h, h}, {h, h, h}, {h, h, -h}}});
        AddQuad({{{-h, -h, -h}, {h, -h, -h}, {h, -h, h}, {-h, -h, h}}});
        AddQuad({{{-h, -h, -h}, {-h, h, -h}, {h, h, -h}, {h, -h, -h}}});
        AddQuad({{{h, -h, h}, {h, h, h}, {-h, h, h}, {-h, -h, h}}});
        AddQuad({{{-h, -h, h}, {-h, h, h}, {-h, h, -h}, {-h, -h, -h}}});
        AddQuad({{{h, -h, -h}, {h, h, -h}, {h, h, h}, {h, -h, h}}});
    }
    // The number of corners around the vertical axis. Large shapes need more. Petals and buttons get by with few:
    // a map has thousands.
    int Around() const {
        const float width = std::max(size_.x, size_.z);
        constexpr int kPetal = 6, kFewest = 12, kMarks = 48, kMost = 64;
        // A width of 0.2 gives 8 corners, and 0.1 gives the minimum of 6. This comes before the
        // test for marks, so tiny flat shapes stay cheap as well.
        if (width < 0.3f) return std::clamp(TruncToInt(40 * width), kPetal, kFewest);
        if (IsMark()) return kMarks;
        // The number grows with the root of the width: 12 up to a width of 2.25, 16 at 4, and 64
        // from a width of 64 on.
        return std::clamp(TruncToInt(8 * std::sqrt(double(width))), kFewest, kMost);
    }
    // Flat shapes mark places on the ground, and may be enlarged. They are lit evenly, or they had dark rims.
    bool IsMark() const { return size_.y < std::max(size_.x, size_.z) / 10; }
    // The radius is 1, so a result can serve as a normal; for corners the callers halve it.
    static Vec3 OnCircle(int step, int around) {
        const float angle = 2 * kPi * float(step) / float(around);
        return {std::cos(angle), 0, std::sin(angle)};
    }
    void AddRoundQuad(const std::array<Vec3, 4>& corners, std::array<Vec3, 4> normals) {
        if (IsMark()) normals.fill(kUp);
        AddQuad(corners, &normals);
    }
    void AddCylinder() {
        const Vec3 up(0, 0.5f, 0);
        // The side of a cone looks up a little.
        const auto normal = [&](Vec3 to) {
            // The upward part makes the normal perpendicular to the slope. At taper 0 and `to` =
            // (1, 0, 0) the side runs along (-0.5, 1, 0) and the normal is (1, 0.5, 0). At taper 1
            // it is level.
            return to + up * (1 - taper_.x * to.x * to.x - taper_.y * to.z * to.z);
        };
        for (int i = 0, around = Around(); i < around; ++i) {
            const Vec3 a = OnCircle(i, around), b = OnCircle(i + 1, around), halfA = a / 2.0f, halfB = b / 2.0f;
            AddRoundQuad({halfA - up, halfA + up, halfB + up, halfB - up},
                         {normal(a), normal(a), normal(b), normal(b)});
            // The caps are fans around the axis. The bottom one takes its corners in the opposite
            // order, so that it faces down.
            AddTriangle({up, halfB + up, halfA + up});
            AddTriangle({-up, halfA - up, halfB - up});
        }
    }
    void AddBall() {
        constexpr int kMost = 20, kFlatRings = 4;
        // A ball of width 1 gets 12 corners around and 6 rings; at width 9 the 24 corners are cut
        // to 20, with 10 rings.
        const int around = std::min(Around(), kMost), rings = IsMark() ? kFlatRings : around / 2;
        const auto point = [&](int ring, int step) {
            const float down = kPi * float(ring) / float(rings);
            return OnCircle(step, around) * std::sin(down) + Vec3(0, std::cos(down), 0);
        };
        for (int ring = 0; ring < rings; ++ring)
            for (int i = 0; i < around; ++i) {
                // Points on a ball of radius 1 are their own normals; halved, they are the
                // corners. At the poles two corners meet, which leaves a triangle.
                const std::array<Vec3, 4> round{point(ring + 1, i), point(ring, i), point(ring, i + 1),
                                                point(ring + 1, i + 1)};
                AddRoundQuad({round[0] / 2.0f, round[1] / 2.0f, round[2] / 2.0f, round[3] / 2.0f}, round);
            }
    }
    // A flat band without thickness that faces up. `hole` is the inner radius as a share of the
    // outer one: 0.8 at size 2 leaves the band from 0.8 to 1.
    void AddRing(float hole) {
        for (int i = 0, around = Around(); i < around; ++i) {
            const Vec3 a = OnCircle(i, around) / 2.0f, b = OnCircle(i + 1, around) / 2.0f;
            AddQuad({a * hole, b * hole, b, a});
        }
    }

    Mesh& mesh_;
    Vec3 size_{1}, at_{0};
    Quat turn_{1, 0, 0, 0};
    Vec2 taper_{1};
    Color color_;
};

}  // namespace

std::shared_ptr<Mesh> ReadMesh(const Json& j, std::string_view name) {
    auto mesh = std::make_shared<Mesh>();
    mesh->name = name;
    MeshBuilder(*mesh).AddPart(j, "", -1, Vec3(0));
    return mesh;
}

}  // namespace engine
