#pragma once
#include <array>
#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "engine/services/math.h"

// Finds the limbs of people from artists' tools, whose bones have names such as "mixamorig:LeftForeArm",
// "lowerarm_l" or "L_Elbow".
namespace engine {

struct Mesh;

// "LeftForeArm" and "hand.R" consist of the words "left", "fore" and "arm", or "hand" and "r".
std::vector<std::string> WordsOf(std::string_view name);
constexpr std::array<std::string_view, 4> kHandWords{"hand", "palm", "wrist", "fist"};
// Returns "left", "right" or "". The last word that names a side counts: "PalmR.L" is a left hand.
std::string_view SideOf(const std::vector<std::string>& words);

// The limbs, each after the one that carries it. The motions that people share name them so.
struct Limb {
    // Numbers of limbs. Add `ToRight` for those on the right side.
    static constexpr std::size_t Hips = 0, Chest = 1, Head = 2, Arm = 3, Forearm = 4, Hand = 5, Leg = 6, Shin = 7,
                                 Foot = 8, ToRight = 6;
    const char* name;
    std::size_t above;
};
constexpr std::array<Limb, 15> kLimbs{{{"Hips", Limb::Hips},
                                       {"Chest", Limb::Hips},
                                       {"Head", Limb::Chest},
                                       {"ArmLeft", Limb::Chest},
                                       {"ForearmLeft", Limb::Arm},
                                       {"HandLeft", Limb::Forearm},
                                       {"LegLeft", Limb::Hips},
                                       {"ShinLeft", Limb::Leg},
                                       {"FootLeft", Limb::Shin},
                                       {"ArmRight", Limb::Chest},
                                       {"ForearmRight", Limb::Arm + Limb::ToRight},
                                       {"HandRight", Limb::Forearm + Limb::ToRight},
                                       {"LegRight", Limb::Hips},
                                       {"ShinRight", Limb::Leg + Limb::ToRight},
                                       {"FootRight", Limb::Shin + Limb::ToRight}}};

struct FigureLimbs {
    std::array<std::size_t, kLimbs.size()> parts{};  // the numbers of the mesh's parts; 0 when there is none
    std::array<Vec3, kLimbs.size()> joints{};        // where the limbs begin, with and without a part
};
FigureLimbs FindLimbs(const Mesh& figure);
// Returns the names of the limbs without which a figure can't move like other people.
std::vector<std::string> MissingOf(const FigureLimbs& limbs);

}  // namespace engine
