/*
 * Checks meshes built from JSON blocks and parts, and the curves of motions. Read turns a text
 * into a mesh, whose lists the tests then walk: `triangles` holds three vertex indices for each
 * triangle, and `normals`, `colors`, `glow` and `partOf` run parallel to `vertices`. Mistakes in
 * the text must end in an exception.
 */
#include "engine/show/mesh.h"

#include <gtest/gtest.h>

#include "engine/services/json.h"
#include "engine/show/motion.h"

using namespace engine;

namespace {

std::shared_ptr<Mesh> Read(const std::string& text) { return ReadMesh(Json::Parse(text), "mesh"); }

TEST(Meshes, ShapesShowTheirOutsides) {
    for (const char* shape : {"box", "ball", "cylinder", "ring"}) {
        const auto mesh = Read(R"({"blocks": [{"at": [1, 2, 3], "size": [2, 1, 4], "shape": ")" +
                               std::string(shape) + R"(", "taper": [0, 1]}]})");
        // Blocks are placed by their centre. The ring is judged from the middle of its lower edge
        // instead, 2 - 1 / 2 = 1.5.
        const Vec3 middle(1, shape == std::string("ring") ? 1.5f : 2, 3);
        ASSERT_GE(mesh->triangles.size(), 36u) << shape;
        for (std::size_t i = 0; i < mesh->triangles.size(); i += 3) {
            const auto corner = [&](std::size_t k) { return mesh->vertices[std::size_t(mesh->triangles[i + k])]; };
            const Vec3 front = Cross(corner(1) - corner(0), corner(2) - corner(0));
            // The order of the corners decides which side is the front, and it must face away from
            // the middle. A triangle that the taper has collapsed has a front of zero and passes.
            EXPECT_GE(Dot(front, (corner(0) + corner(1) + corner(2)) / 3.0f - middle), -1e-5f) << shape << i;
        }
        for (const Vec3& vertex : mesh->vertices) {
            EXPECT_LE(std::abs(vertex.x - 1), 1.0001f) << shape;
            EXPECT_LE(std::abs(vertex.z - 3), 2.0001f) << shape;
        }
    }
}

// Otherwise flat round things get dark edges.
TEST(Meshes, NormalsFollowTheSurface) {
    for (const char* shape : {"box", "cylinder"}) {
        const auto mesh =
            Read(R"({"blocks": [{"size": [4, 0.1, 4], "taper": 0.5, "shape": ")" + std::string(shape) + "\"}]}");
        for (std::size_t i = 0; i < mesh->triangles.size(); i += 3) {
            const auto corner = [&](std::size_t k) { return std::size_t(mesh->triangles[i + k]); };
            const Vec3 a = mesh->vertices[corner(0)], b = mesh->vertices[corner(1)], c = mesh->vertices[corner(2)];
            const Vec3 front = Cross(b - a, c - a);
            // A collapsed triangle has no direction, and normalizing it would divide by zero.
            if (Length(front) < 1e-5f) continue;
            // 0.98 allows about 11 degrees between the normal of a corner and its triangle.
            for (std::size_t k = 0; k < 3; ++k)
                EXPECT_GT(Dot(Normalized(front), mesh->normals[corner(k)]), 0.98f) << shape << i;
        }
    }
}

TEST(Meshes, PartsCarryTheirBlocks) {
    const auto mesh =
        Read(R"({"blocks": [{"color": "#ff0000"}], "parts": [{"name": "Arm", "at": [1, 0, 0], "parts": [
        {"name": "Hand", "at": [0, 2, 0], "holds": ["Grip"], "blocks": [{"at": [0, 0, 3], "color": "#00ff0080", "glow": 1}]}]}]})");
    // The root is part 0 and carries the blocks outside of any part; then come "Arm" and "Hand".
    // Joints add up along the way, so the hand is at (1, 0, 0) + (0, 2, 0).
    ASSERT_EQ(mesh->parts.size(), 3u);
    EXPECT_EQ(mesh->parts[2].above, 1);
    EXPECT_EQ(mesh->parts[2].joint, Vec3(1, 2, 0));
    EXPECT_EQ(mesh->parts[2].holds, std::vector<std::string>{"Grip"});
    EXPECT_EQ(mesh->partOf.front(), 0);
    EXPECT_EQ(mesh->partOf.back(), 2);
    EXPECT_EQ(mesh->glow.back(), 1);
    EXPECT_EQ(mesh->colors.front(), (Color{1, 0, 0, 1}));
    // The alpha 80 is hexadecimal: 128 / 255 is about 0.502.
    EXPECT_NEAR(mesh->colors.back().a, 0.5f, 0.01f);
    // The block's centre is (0, 0, 3) from the hand's joint. A corner of a cube with sides of 1 is
    // the root of 3 * 0.25 away.
    EXPECT_NEAR(Distance(mesh->vertices.back(), {1, 2, 3}), std::sqrt(0.75f), 1e-4f);
}

TEST(Meshes, MistakesAreNamed) {
    for (const char* text : {R"({"blocks": [{"shape": "egg"}]})", R"({"blocks": [{"color": "red"}]})",
                             R"({"blocks": [{"color": ""}]})", R"({"parts": [{"at": [0, 0, 0]}]})"})
        EXPECT_THROW(Read(text), std::runtime_error) << text;
}

TEST(Motions, PassTheirKeysSmoothly) {
    const auto motion =
        Motion::Read(Json::Parse(R"({"length": 1, "turns": {"Leg": [[0, 40], [0.5, -40, 10], [1, 40]]},
        "sizes": {"": [[0, 1], [1, 3]]}, "fade": [[0, 1], [1, 0]]})"),
                     "run");
    const Motion::Track& leg = motion->turns.at(0);
    EXPECT_EQ(leg.At(0), Vec3(40, 0, 0));
    EXPECT_EQ(leg.At(0.5f), Vec3(-40, 10, 0));
    EXPECT_NEAR(leg.At(0.25f).x, 0, 0.01f);
    // A smooth curve could swing beyond 40 near a key, and a leg would bend too far.
    for (float t = 0; t <= 1; t += 0.01f) EXPECT_LE(std::abs(leg.At(t).x), 40.001f);  // never beyond the keys
    // A single number sizes all three axes, whereas in a turn it is x alone.
    EXPECT_EQ(motion->sizes.at(0).At(1), Vec3(3));
    EXPECT_EQ(motion->fade.At(1), 0);
}

}  // namespace
