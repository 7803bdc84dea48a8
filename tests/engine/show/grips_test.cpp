#include "engine/show/grips.h"

#include <gtest/gtest.h>

#include <glm/gtc/matrix_transform.hpp>

using namespace engine;

namespace {

// A figure that stretches its right arm to the side. `names`: of its arm, its forearm and its hand.
Mesh Figure(const std::vector<std::string>& names) {
    Mesh mesh;
    mesh.parts.push_back({"", -1, Vec3(0), {}});
    for (std::size_t i = 0; i < names.size(); ++i) {
        mesh.parts.push_back({names[i], int(i), Vec3(0.25f * float(i + 1), 1, 0), {}});
        for (const float x : {0.0f, 0.2f}) {
            mesh.vertices.emplace_back(0.25f * float(i + 1) + x, 1, 0);
            mesh.partOf.push_back(int(i + 1));
        }
    }
    return mesh;
}
// Its bones point ahead.
Mesh WithGrips(Mesh mesh) {
    std::vector<glm::mat4> rest;
    for (const Mesh::Part& part : mesh.parts)
        rest.push_back(glm::translate(glm::mat4(1), part.joint) * glm::mat4_cast(FromTo(kUp, kForward)));
    AddGrips(mesh, std::vector<glm::mat4>(mesh.parts.size(), glm::mat4(1)), rest);
    return mesh;
}

TEST(Grips, HandsHaveManyNames) {
    struct Case {
        std::vector<std::string> names;
        int part;  // 0: none
    };
    for (const Case& c :
         {Case{{"Arm", "ForeArm", "mixamorig:RightHand"}, 3}, Case{{"hand.R", "handslot.R"}, 2},
          Case{{"Hand.R", "Finger", "Weapon"}, 3}, Case{{"handslot.R"}, 0}, Case{{"Righthand"}, 1},
          Case{{"UpperArm_R", "LowerArm_R", "Palm_R"}, 3}, Case{{"Shoulder_R", "Elbow_R", "Wrist_R"}, 3},
          Case{{"arm-right"}, 1}, Case{{"RUpperArm", "RForeArm"}, 2}, Case{{"FistL.R"}, 1}, Case{{"Handle_R"}, 0},
          Case{{"hand.L"}, 0}, Case{{"Hand"}, 0}}) {
        const Mesh mesh = WithGrips(Figure(c.names));
        for (const char* node : {"DM_R_Hand", "E_Righthand"}) {
            const Mesh::Grip* grip = FindGrip(mesh, node);
            EXPECT_EQ(grip ? grip->part : 0, c.part) << c.names.back();
        }
        EXPECT_EQ(FindGrip(mesh, "DM_L_Hand") != nullptr, c.names.back() == "hand.L");
        EXPECT_FALSE(FindGrip(mesh, "E_top"));
    }
}

TEST(Grips, TheThumbIsInFront) {
    const Mesh::Grip grip = *FindGrip(WithGrips(Figure({"arm.r", "hand.r"})), "DM_R_Hand");
    EXPECT_LT(Distance(grip.at, Vec3(0.6f, 1, 0)), 1e-5f);  // the middle of the hand
    EXPECT_LT(Distance(grip.turn * kUp, kForward), 1e-5f);  // a blade, which points up from a forearm in front
    EXPECT_LT(Distance(grip.turn * kForward, kRight), 1e-5f);
}

// What the bone carries in the file, such as a sword, doesn't change how the hand holds things.
TEST(Grips, BladesPointAlongABoneForWeapons) {
    Mesh mesh = Figure({"arm.r", "hand.r", "handslot.r"});
    mesh.parts[3].joint.y = 0.9f;
    for (Vec3& vertex : mesh.vertices) vertex.y -= 0.1f * vertex.x;  // the arm points down a little
    const Mesh::Grip grip = *FindGrip(WithGrips(mesh), "DM_R_Hand");
    EXPECT_EQ(grip.part, 3);
    EXPECT_LT(Distance(grip.at, mesh.parts[3].joint), 1e-5f);
    EXPECT_LT(Distance(grip.turn * kUp, kForward), 1e-5f);
    EXPECT_GT((grip.turn * kForward).x, 0.9f);  // away from the arm, as without such a bone
}

// Artists may save the figure in any pose, here with the hand turned up.
TEST(Grips, ThePoseOfTheFileDoesntCount) {
    Mesh mesh = Figure({"arm.r", "hand.r"});
    const glm::mat4 joint = glm::translate(glm::mat4(1), mesh.parts[2].joint);
    const glm::mat4 up = joint * glm::mat4_cast(FromTo(kRight, kUp)) * glm::inverse(joint);
    for (std::size_t i : {2u, 3u}) mesh.vertices[i] = Vec3(up * Vec4(mesh.vertices[i], 1));
    AddGrips(mesh, {glm::mat4(1), glm::mat4(1), glm::inverse(up)}, {});
    const Mesh::Grip grip = *FindGrip(mesh, "DM_R_Hand");
    EXPECT_LT(Distance(grip.at, Vec3(0.5f, 1.1f, 0)), 1e-5f);
    EXPECT_LT(Distance(grip.turn * kForward, kUp), 1e-5f);
}

TEST(Grips, WingsStandAtTheBackOfTheChest) {
    Mesh mesh = Figure({"Spine", "Chest", "Head"});
    mesh.vertices[3].z = -0.3f;
    const Mesh::Grip grip = *FindGrip(WithGrips(mesh), "E_back");
    EXPECT_EQ(grip.part, 2);
    EXPECT_LT(Distance(grip.at, Vec3(0.6f, 1, -0.3f)), 1e-5f);
    EXPECT_FALSE(FindGrip(WithGrips(mesh), "Horse_E_back"));  // riders sit there
}

}  // namespace
