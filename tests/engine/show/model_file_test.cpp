/*
 * Checks how glTF files become meshes and motions. ModelMaker packs lists of numbers, to which the
 * JSON tables refer by the order in which they were added, and returns the bytes of a file.
 * ModelFile::Read parses these, and ReadMesh and ReadMotion then give a mesh and a motion that fit
 * each other, which Posed combines to show where a vertex goes. Since x changes its sign on the
 * way into the game, many expected places are mirrored. The last tests demand exceptions for
 * broken or excessive files.
 */
#include "engine/show/model_file.h"

#include <gtest/gtest.h>

#include <cstring>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/show/mesh.h"
#include "engine/show/motion.h"
#include "kit/model.h"
#include "kit/posed.h"

using namespace engine;
using kit::Posed;

namespace {

using Mat4 = glm::mat4;

std::shared_ptr<Mesh> MeshOf(const Bytes& file) { return ModelFile::Read(file, "hero")->ReadMesh("body"); }

// The game's x axis points the other way, and so do those of objects that artists mirror. Triangles must still
// show the same side.
TEST(ModelFiles, TrianglesShowTheirFront) {
    kit::ModelMaker maker;
    maker.Add({0, 0, 0, 1, 0, 0, 0, 1, 0}, "VEC3", 3);
    maker.Add({0, 0, 1, 0, 0, 1, 0, 0, 1}, "VEC3", 3);
    // Together with the game's own mirroring, the first scale mirrors the triangle once and the
    // second twice, so the order of the corners has to be reversed in just one of the cases.
    for (const char* scale : {"[2, 1, 1]", "[-2, 1, 1]"})
        for (const char* normals : {R"(, "NORMAL": 1)", ""}) {
            const auto mesh = MeshOf(maker.Make(Format(
                R"("scenes": [{"nodes": [0]}], "nodes": [{"mesh": 0, "scale": {0}}],
                   "meshes": [{"primitives": [{"attributes": {"POSITION": 0{1}}}]}])",
                scale, normals)));
            ASSERT_EQ(mesh->triangles.size(), 3u);
            const auto corner = [&](std::size_t i) { return mesh->vertices[std::size_t(mesh->triangles[i])]; };
            EXPECT_GT(Cross(corner(1) - corner(0), corner(2) - corner(0)).z, 0) << scale << normals;
            // The corners have x = 0, 1 and 0, so their sum is 2 or -2 once scaled, depending on
            // the mirroring.
            EXPECT_EQ(std::abs(mesh->vertices[0].x + mesh->vertices[1].x + mesh->vertices[2].x), 2);
            // Without normals in the file, they must be derived from the triangle, and come out
            // the same.
            EXPECT_EQ(mesh->normals[0], kForward) << scale << normals;
        }
}

// A hero with two bones: "Arm" at a height of 1, and "Hand" above it at 2. The bones look backwards, as those of
// many tools are turned in some way. "Wave" turns the arm forwards, and back.
struct Hero {
    kit::ModelMaker maker;
    std::string tables;

    Hero() {
        // Undoes the arm's place at rest, column by column: a half turn around y, and a move by -1
        // because the arm is at a height of 1.
        const std::vector<float> arm{-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, -1, 0, 0, -1, 0, 1};
        std::vector<float> bindings = arm;
        bindings.insert(bindings.end(), arm.begin(), arm.end());
        // Element 29 is 16 + 13, the height in the second matrix. The hand has the same direction
        // as the arm but is at 2.
        bindings[29] = -2;
        const float r = std::sqrt(0.5f);
        // The order of these calls gives the numbers used in the tables: 0 positions, 1 joints, 2
        // weights, 3 bindings, 4 times, 5 rotations.
        maker.Add({0, 0.5f, 0, 0, 1.5f, 0, 1, 2.5f, 0}, "VEC3", 3);
        maker.Add({0, 0, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0}, "VEC4", 3);
        // The second vertex belongs to the arm by 0.6, the third to the hand by 0.6. Neither
        // belongs to one bone alone, so the reader has to choose.
        maker.Add({1, 0, 0, 0, 0.6f, 0.4f, 0, 0, 0.4f, 0.6f, 0, 0}, "VEC4", 3);
        maker.Add(bindings, "MAT4", 2);
        // The animation starts at 1 rather than 0, so the reader has to shift its keys: it lasts
        // 1, and the middle key is at 0.5.
        maker.Add({1, 1.5f, 2}, "SCALAR", 3);
        // The first and last rotations are the arm's own at rest. The middle one is a quarter turn
        // around x away from it, which brings what points up to the front.
        maker.Add({0, 1, 0, 0, 0, r, r, 0, 0, 1, 0, 0}, "VEC4", 3);
        tables = R"("scenes": [{"nodes": [0]}], "nodes": [{"name": "Armature", "children": [1, 3]},
            {"name": "Arm", "translation": [0, 1, 0], "rotation": [0, 1, 0, 0], "children": [2]},
            {"name": "Hand", "translation": [0, 1, 0], "children": [4]},
            {"name": "Body", "mesh": 0, "skin": 0}, {"name": "Grip"}],
           "skins": [{"joints": [1, 2], "inverseBindMatrices": 3}],
           "meshes": [{"primitives": [{"attributes": {"POSITION": 0, "JOINTS_0": 1, "WEIGHTS_0": 2}}]}],
           "animations": [{"name": "Wave", "channels": [{"sampler": 0, "target": {"node": 1, "path": "rotation"}}],
            "samplers": [{"input": 4, "output": 5}]}])";
    }
};

TEST(ModelFiles, BonesBecomeParts) {
    const Hero hero;
    const auto mesh = MeshOf(hero.maker.Make(hero.tables));
    ASSERT_EQ(mesh->parts.size(), 3u);
    EXPECT_EQ(mesh->parts[1].name, "Arm");
    EXPECT_EQ(mesh->parts[2].above, 1);
    EXPECT_EQ(mesh->parts[2].joint, Vec3(0, 2, 0));
    EXPECT_EQ(mesh->parts[2].holds, std::vector<std::string>{"Hand"});
    // Each vertex follows a single part. Part 0 is the root, so the arm is 1 and the hand is 2.
    EXPECT_EQ(mesh->partOf, (std::vector<int>{1, 1, 2}));  // the strongest bone counts
    EXPECT_EQ(mesh->vertices[2], Vec3(-1, 2.5f, 0));
}

// Artists set the place and the direction of a sword with an empty object.
TEST(ModelFiles, EmptyObjectsHoldThings) {
    Hero hero;
    // 16 is the length of the replaced text. The position is given along the axes of the hand,
    // which looks backwards.
    hero.tables.replace(hero.tables.find(R"({"name": "Grip"})"), 16,
                        R"({"name": "Grip", "translation": [0.25, 0, -1]})");
    const auto mesh = MeshOf(hero.maker.Make(hero.tables));
    ASSERT_EQ(mesh->grips.size(), 1u);
    EXPECT_EQ(mesh->grips[0].part, 2);
    // The hand's half turn makes (-0.25, 0, 1) of the object's place, the game's mirroring turns
    // the x back to 0.25, and the hand's height adds 2.
    EXPECT_LT(Distance(mesh->grips[0].at, Vec3(0.25f, 2, 1)), 1e-5f);
    EXPECT_LT(Distance(mesh->grips[0].turn * kForward, -kForward), 1e-5f);  // as the bones of this hero
}

TEST(ModelFiles, AnimationsMoveTheParts) {
    const Hero hero;
    const auto file = ModelFile::Read(hero.maker.Make(hero.tables), "hero");
    const auto mesh = file->ReadMesh("body");
    const auto wave = file->ReadMotion("Wave", "wave");
    EXPECT_EQ(wave->length, 1);
    ASSERT_EQ(wave->turns.size(), 1u);  // nothing else moves
    EXPECT_TRUE(wave->moves.empty() && wave->sizes.empty());
    EXPECT_LT(Distance(Posed(*mesh, *wave, 0, 2), Vec3(-1, 2.5f, 0)), 1e-4f);
    // The vertex is at (-1, 1.5, 0) from the arm's joint. After the quarter turn its height has
    // become depth, so only the joint's own height of 1 is left.
    EXPECT_LT(Distance(Posed(*mesh, *wave, 0.5f, 2), Vec3(-1, 1, 1.5f)), 1e-4f);
    // Halfway to the middle key the arm has turned by 45 degrees, and the vertex is 0.5 from the
    // joint. The tolerance is wider because this lies between two keys.
    EXPECT_LT(Distance(Posed(*mesh, *wave, 0.25f, 1), Vec3(0, 1 + 0.5f * std::sqrt(0.5f), 0.5f * std::sqrt(0.5f))),
              0.01f);
    // An animation that the file doesn't have is an error, not an empty motion.
    EXPECT_THROW(file->ReadMotion("Wafe", "wave"), std::runtime_error);
}

// The head is an object on the bone "Head", and has its name. An animation of its face must not move it, and one
// of the bone must not turn it twice.
TEST(ModelFiles, AHeadTurnsOnceWithItsBone) {
    kit::ModelMaker maker;
    maker.Add({0, 1, 0, 1, 1, 0, 0, 2, 0}, "VEC3", 3);
    maker.Add({0, 1}, "SCALAR", 2);
    // From no turn to a half turn around y. If both nodes named "Head" took it, the two half turns
    // would cancel out.
    maker.Add({0, 0, 0, 1, 0, 1, 0, 0}, "VEC4", 2);
    maker.Add({0, 0, 0, 0, 0, 0}, "VEC3", 2);
    const auto file = ModelFile::Read(maker.Make(R"("scenes": [{"nodes": [0]}],
            "nodes": [{"name": "Head", "children": [1]}, {"name": "Head", "mesh": 0}],
            "meshes": [{"primitives": [{"attributes": {"POSITION": 0}}]}],
            "animations": [{"name": "Dance", "samplers": [{"input": 1, "output": 2}, {"input": 1, "output": 3}],
             "channels": [{"sampler": 0, "target": {"node": 0, "path": "rotation"}},
              {"sampler": 1, "target": {"node": 1, "path": "weights"}}]},
             {"name": "Nod", "samplers": [{"input": 1, "output": 3}],
              "channels": [{"sampler": 0, "target": {"node": 1, "path": "translation"}}]}])"),
                                      "robot");
    const auto mesh = file->ReadMesh("body");
    const auto dance = file->ReadMotion("Dance", "dance");
    // The vertex is at x = -1 in the game, and a single half turn brings it to 1. Turned twice, it
    // would be back at -1.
    EXPECT_LT(Distance(Posed(*mesh, *dance, 1, 1), Vec3(1, 1, 0)), 1e-4f);
}

TEST(ModelFiles, MaterialsGiveColourAndPicture) {
    kit::ModelMaker maker;
    maker.Add({0, 0, 0, 1, 0, 0, 0, 1, 0}, "VEC3", 3);
    maker.Add({0, 0, 0.25f, 0, 0, 1}, "VEC2", 3);
    float picture[6];  // the first bytes of one with 640 x 480 pixels
    // The maker takes floats, so the 24 bytes are copied into six of them unchanged.
    std::memcpy(picture, "\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\x02\x80\0\0\x01\xe0", sizeof picture);
    maker.Add({picture, picture + 6}, "SCALAR", 6);
    const std::string piece = R"({"attributes": {"POSITION": 0, "TEXCOORD_0": 1}, "material": {0}})";
    const auto mesh = MeshOf(maker.Make(Format(
        R"("scenes": [{"nodes": [0]}], "nodes": [{"mesh": 0}], "meshes": [{"primitives": [{0}, {1}, {2}, {0}]}],
           "images": [{"bufferView": 2}], "textures": [{"source": 0}],
           "materials": [{"pbrMetallicRoughness": {"baseColorFactor": [0.2158605, 0, 1, 0.5]}},
            {"alphaMode": "BLEND", "pbrMetallicRoughness": {"baseColorFactor": [1, 1, 1, 0.5]}},
            {"alphaMode": "MASK", "doubleSided": true, "pbrMetallicRoughness": {"baseColorTexture": {"index": 0,
              "extensions": {"KHR_texture_transform": {"scale": [2, 4]}}}}}])",
        Format(piece, 0), Format(piece, 1), Format(piece, 2))));
    // There are four pieces but three materials. The first and the last piece share one, so
    // surface 0 has 2 * 3 corners.
    ASSERT_EQ(mesh->surfaces.size(), 3u);  // the renderer may have a material for each of them
    EXPECT_EQ(mesh->surfaces[0].corners, 6u);
    EXPECT_FALSE(mesh->surfaces[0].picture);
    EXPECT_FALSE(mesh->surfaces[0].isTwoSided);
    EXPECT_TRUE(mesh->surfaces[2].isTwoSided);
    // Files store linear colours, the mesh those of the screen: 0.2158605 becomes about 0.502.
    EXPECT_NEAR(mesh->colors[0].r, 0.5f, 0.005f);
    // Material 0 sets no alpha mode, which means opaque in glTF, so its alpha of 0.5 is ignored.
    // Material 1 asks for blending and keeps it.
    EXPECT_EQ(mesh->colors[0].a, 1);  // only some materials are translucent
    EXPECT_EQ(mesh->colors[3].a, 0.5f);
    EXPECT_EQ(mesh->surfaces[2].opacity, Mesh::Opacity::Holes);
    EXPECT_EQ(mesh->surfaces[2].picture->width, 640);
    // Vertices 6 to 8 belong to the textured piece. The scale makes (0.5, 0) of (0.25, 0), and 1 -
    // 0 turns it over; for the next vertex it is 1 - 4 = -3.
    EXPECT_EQ(mesh->uv[7], Vec2(0.5f, 1));  // files count from the upper edge
    EXPECT_EQ(mesh->uv[8], Vec2(0, -3));
}

// A kit's figure may hold several swords at once. Lamps shine as in the artist's tool, or because the game says
// so.
TEST(ModelFiles, ObjectsMayBeLeftOutAndShine) {
    kit::ModelMaker maker;
    maker.Add({0, 0, 0, 1, 0, 0, 0, 1, 0}, "VEC3", 3);
    // A copy, because the test changes `without` and `glow` between the readings.
    ModelFile file = *ModelFile::Read(maker.Make(R"("scenes": [{"nodes": [0]}],
            "nodes": [{"name": "House", "mesh": 0, "children": [1, 2]}, {"name": "Door", "mesh": 1}, {"name": "Lamp", "mesh": 2}],
            "meshes": [{"primitives": [{"attributes": {"POSITION": 0}, "material": 0}]},
             {"primitives": [{"attributes": {"POSITION": 0}, "material": 1}]},
             {"primitives": [{"attributes": {"POSITION": 0}, "material": 2}]}],
            "materials": [{"name": "Stone"}, {"name": "Wood", "emissiveFactor": [0, 0, 0]},
             {"name": "Fire", "pbrMetallicRoughness": {"baseColorFactor": [0, 0, 0, 1]}, "emissiveFactor": [1, 0, 0]}])"),
                                      "house");
    // Returns how much the first vertex of each object shines.
    const auto glow = [&](std::vector<std::string> without, std::map<std::string, Color> shining) {
        // Both settings remain in `file` after the call. The checks of colours below read the mesh
        // again and rely on the settings of the call just before them.
        file.without = std::move(without), file.glow = std::move(shining);
        const auto mesh = file.ReadMesh("house");
        std::vector<float> shares;
        // Each object has three vertices, so every third one begins another.
        for (std::size_t i = 0; i < mesh->vertices.size(); i += 3) shares.push_back(mesh->glow.at(i));
        return shares;
    };
    using Shares = std::vector<float>;
    EXPECT_EQ(glow({}, {}), (Shares{0, 0, 1}));
    // The lamp's own colour is black, so the red comes from what it emits.
    EXPECT_NEAR(file.ReadMesh("house")->colors[6].r, 1, 1e-3f);
    // Leaving out the house doesn't leave out its children: the door is still there.
    EXPECT_EQ(glow({"House", "Lamp"}, {}), Shares{0});
    // "Door" is the name of an object, while "Stone" below is that of a material; both can be made
    // to shine.
    EXPECT_EQ(glow({"Lamp"}, {{"Door", {1, 0.5f, 0, 1}}}), (Shares{0, 1}));
    EXPECT_NEAR(file.ReadMesh("house")->colors[3].g, 0.5f, 1e-3f);
    EXPECT_EQ(glow({"Lamp"}, {{"Stone", {1, 1, 1, 1}}}), (Shares{1, 0}));
}

TEST(ModelFiles, DamagedOnesAreRefused) {
    const Hero hero;
    EXPECT_THROW(ModelFile::Read({}, ""), std::runtime_error);
    Bytes cut = hero.maker.Make(hero.tables);
    cut.resize(cut.size() - 20);
    // A cut file may fail in several places, so the type of the exception is left open, as it is
    // for the broken tables below.
    EXPECT_ANY_THROW(ModelFile::Read(cut, ""));
    for (const auto& [right, wrong] : std::initializer_list<std::pair<std::string, std::string>>{
             {R"("children": [4])", R"("children": [1])"},  // a circle
             {R"("children": [4])", R"("children": [3])"},  // two parents
             {R"("children": [4])", R"("children": [9])"},
             {R"("children": [4])", R"("children": [-1])"},
             {R"("joints": [1, 2])", R"("joints": [1])"},
             {R"("POSITION": 0)", R"("POSITION": 9)"},
             {R"("primitives": [{)", R"("primitives": [{"indices": 3, )"},
             {R"("scenes")", R"("extensionsRequired": ["KHR_draco_mesh_compression"], "scenes")"}}) {
        std::string tables = hero.tables;
        const auto at = tables.find(right);
        // Without this check, a text that isn't found would make `replace` throw, and the case
        // would pass without testing the reader.
        ASSERT_NE(at, tables.npos) << right;
        EXPECT_ANY_THROW(MeshOf(hero.maker.Make(tables.replace(at, right.size(), wrong)))) << wrong;
    }
}

// A file of a few megabytes must not fill the memory.
TEST(ModelFiles, CantShowTheSameDataWithoutEnd) {
    // The numbers take 4 * 2^18 bytes, 1 MiB, in the file. Referred to by 300 textures, they would
    // fill 300 MiB if each got its own copy.
    constexpr int kSize = 1 << 18, kTimes = 300;
    kit::ModelMaker maker;
    maker.Add({0, 0, 0}, "VEC3", 1);
    maker.Add(std::vector<float>(kSize), "SCALAR", kSize);
    std::string pieces, materials, textures;
    // Each piece has a material of its own and each material a texture of its own, so that none
    // can be merged, but all textures share one image.
    for (int i = 0; i < kTimes; ++i) {
        const char* comma = i ? ", " : "";
        pieces += Format(R"({0}{"attributes": {"POSITION": 0}, "material": {1}})", comma, i);
        materials += Format(R"({0}{"pbrMetallicRoughness": {"baseColorTexture": {"index": {1}}}})", comma, i);
        textures += Format(R"({0}{"source": 0})", comma);
    }
    const Bytes file = maker.Make(Format(R"("scenes": [{"nodes": [0]}], "nodes": [{"mesh": 0}],
        "meshes": [{"primitives": [{0}]}], "materials": [{1}], "textures": [{2}], "images": [{"bufferView": 1}])",
                                         pieces, materials, textures));
    EXPECT_THROW(MeshOf(file), std::runtime_error);
}

}  // namespace
