/*
 * Checks how motions are fitted to figures whose bones differ in name, length, hierarchy or pose
 * at rest. Person builds a small mesh from a table of bone names, with vertices at the joints, so
 * that a posed vertex tells where its joint went. The tests parse a motion from JSON and hand it
 * to FitMotion, for motions that name limbs, or to FitAnimation, for those made with another
 * figure's bones. They then compare joints at time 0 with expected places. A key holds the time
 * first, then x, y and z; a turn or move takes 0 for what is left out.
 */
#include "engine/show/fitted_motion.h"

#include <gtest/gtest.h>

#include "engine/services/json.h"
#include "engine/show/motion.h"
#include "kit/posed.h"

using namespace engine;

namespace {

// The names of bones, in which "*" stands for the side.
struct Names {
    // The tables fill these by position, and all have the same type, so a changed order would
    // compile and mix up the bones. The last two are the words that replace the "*".
    const char *hips, *spine, *head, *collar, *arm, *forearm, *hand, *leg, *shin, *foot, *left, *right;
};
constexpr Names kPlain{"Hips",   "Spine",      "Head",       "Collar.*", "UpperArm.*", "LowerArm.*",
                       "Fist.*", "UpperLeg.*", "LowerLeg.*", "Foot.*",   "L",          "R"};
constexpr Names kPelvis{"pelvis", "spine",   "head",   "clavicle_*", "upperarm_*", "lowerarm_*",
                        "hand_*", "thigh_*", "calf_*", "foot_*",     "l",          "r"};

// A person who stretches out both arms, and stands with bent knees. The vertex of each part is at its joint.
struct Person : Mesh {
    explicit Person(const Names& names, bool hasFreeFeet = false) {
        Add("", -1, {0, 0, 0});
        // These parts bear the names of a hand and a forearm behind a prefix, and come before the
        // real ones. A search that takes the first name containing "Hand" would choose them.
        for (const char* helped : {names.hand, names.forearm}) {
            Add("IK_" + OnSide(helped, names.left), 0, {-0.7f, 1.4f, 0});  // moves no vertex
            // Add always makes a vertex, so it is taken back here, from both lists to keep them
            // paired. From now on there are two more parts than vertices, and the index of a part
            // isn't that of its vertex.
            vertices.pop_back(), partOf.pop_back();
        }
        const int hips = Add(names.hips, 0, {0, 0.9f, 0}), spine = Add(names.spine, hips, {0, 1, 0});
        Add(names.head, spine, {0, 1.6f, 0});
        // The left side is at negative x. The left limbs are added first, which fixes the part
        // numbers that the first test expects.
        for (const auto& [name, x] : {std::pair(names.left, -1.0f), {names.right, 1.0f}}) {
            const auto add = [&, name = name](const char* part, int above, Vec3 at) {
                return Add(OnSide(part, name), above, at);
            };
            const int collar = add(names.collar, spine, {x * 0.05f, 1.4f, 0});
            const int arm = add(names.arm, collar, {x * 0.2f, 1.4f, 0});
            const int forearm = add(names.forearm, arm, {x * 0.5f, 1.4f, 0});
            add(names.hand, forearm, {x * 0.7f, 1.4f, 0});
            const int leg = add(names.leg, hips, {x * 0.1f, 0.7f, 0});
            const int shin = add(names.shin, leg, {x * 0.1f, 0.4f, 0.4f});
            // A free foot hangs from the root instead of the shin, so it stays where it is when
            // the hips or the leg move.
            add(names.foot, hasFreeFeet ? 0 : shin, {x * 0.1f, 0.1f, 0});
        }
    }
    // Returns the index of the new part, for use as `above` of the parts below it. A part must
    // therefore be added after the one that carries it.
    int Add(const std::string& name, int above, Vec3 joint) {
        parts.push_back({name, above, joint, {}});
        vertices.push_back(joint);
        partOf.push_back(int(parts.size()) - 1);
        return partOf.back();
    }
    // Replaces the first "*" only. A name without one makes `replace` throw std::out_of_range, so
    // names of the trunk mustn't be passed here.
    static std::string OnSide(std::string name, const std::string& side) {
        return name.replace(name.find('*'), 1, side);
    }

    // Returns the joint of a limb at the start of the motion.
    Vec3 Shown(const char* motion, std::size_t limb) const {
        return JointIn(*FitMotion(*Motion::Read(Json::Parse(motion), ""), FigureBones(*this)), limb);
    }
    Vec3 JointIn(const Motion& fitted, std::size_t limb) const {
        // Takes the first vertex of the limb's part, which is the one at its joint; vertices that
        // a test appends later don't matter. The limb must have been found and must own a vertex,
        // or the index would lie past the end.
        const auto vertex = std::ranges::find(partOf, int(FindLimbs(*this).parts[limb])) - partOf.begin();
        return kit::Posed(*this, fitted, 0, std::size_t(vertex));
    }
};

TEST(FittedMotions, LimbsAreFoundByTheirNames) {
    for (const Names& names :
         {kPlain,
          Names{"mixamorig:Hips", "mixamorig:Spine", "mixamorig:Head", "mixamorig:*Shoulder", "mixamorig:*Arm",
                "mixamorig:*ForeArm", "mixamorig:*Hand", "mixamorig:*UpLeg", "mixamorig:*Leg", "mixamorig:*Foot",
                "Left", "Right"},
          Names{"pelvis", "spine_01", "head", "clavicle_*", "upperarm_*", "lowerarm_*", "hand_*", "thigh_*",
                "calf_*", "foot_*", "l", "r"},
          Names{"Bip01 Pelvis", "Bip01 Spine", "Bip01 Head", "Bip01 * Clavicle", "Bip01 * UpperArm",
                "Bip01 * Forearm", "Bip01 * Hand", "Bip01 * Thigh", "Bip01 * Calf", "Bip01 * Foot", "L", "R"},
          Names{"DEF-spine", "DEF-spine.001", "DEF-head", "DEF-shoulder.*", "DEF-upper_arm.*", "DEF-forearm.*",
                "DEF-hand.*", "DEF-thigh.*", "DEF-shin.*", "DEF-foot.*", "L", "R"},
          Names{"Pelvis", "Spine1", "Head", "*_Collar", "*_Shoulder", "*_Elbow", "*_Wrist", "*_Hip", "*_Knee",
                "*_Ankle", "L", "R"},
          Names{"hip", "abdomen", "head", "*Collar", "*ShldrBend", "*ForearmBend", "*Hand", "*ThighBend", "*Shin",
                "*Foot", "l", "r"},
          Names{"Root", "Torso", "Head", "Clavicle_*", "Arm_Upper_*", "Arm_Lower_*", "Hand_*", "Leg_Upper_*",
                "Leg_Lower_*", "Foot_*", "Left", "Right"},
          Names{"Hips", "Chest", "Head", "Collar*", "Arm*", "Forearm*", "Hand*", "Leg*", "Shin*", "Foot*", "Left",
                "Right"}}) {
        Person person(names);
        const FigureLimbs limbs = FindLimbs(person);
        // Part 0 is the root, and 1 and 2 are the helpers with "IK_". The collars, 6 and 13, are
        // no limbs, so the row jumps from 5 to 7 and from 12 to 14.
        EXPECT_EQ(limbs.parts, (decltype(limbs.parts){3, 4, 5, 7, 8, 9, 10, 11, 12, 14, 15, 16, 17, 18, 19}))
            << names.arm;
        EXPECT_TRUE(MissingOf(limbs).empty());
        person.vertices.clear(), person.partOf.clear();  // some files have only bones and animations
        EXPECT_EQ(FindLimbs(person).parts, limbs.parts) << names.arm;
    }
    Names unknown = kPlain;
    // Both names give no hint of a limb, but only the forearms are expected to be reported, not
    // the hands.
    unknown.forearm = "Bone*", unknown.hand = "Claw*";
    EXPECT_EQ(MissingOf(FindLimbs(Person(unknown))), (std::vector<std::string>{"ForearmLeft", "ForearmRight"}));
}

TEST(FittedMotions, LimbsPointAsInTheSharedMotion) {
    struct Case {
        const char* motion;
        std::size_t limb;
        Vec3 joint;
    };
    // Both kinds of feet must give the same pose, although a free foot doesn't follow the turns of
    // its leg by itself.
    for (const bool hasFreeFeet : {false, true})
        for (const Case& c : {
                 // Thigh and shin are 0.5 long each, from (0.3, 0.4). Stretched, they put the
                 // leg's joint at 0.1 + 1 = 1.1 instead of 0.7, which also lifts the arms from 1.4
                 // to 1.8. A leg turned by -90 then ends 1 ahead at that height. An arm hangs
                 // slightly outwards with the forearm bent ahead: turning the forearm by 90
                 // stretches it, so the hand is 0.3 + 0.2 from the arm's joint, while turning the
                 // arm by -90 makes the forearm point up.
                 Case{
                     "{}", Limb::Foot, {-0.1f, 0.1f, 0}},  // straight legs are longer, but still end on the ground
                 Case{R"({"turns": {"LegLeft": [[0, -90]]}})", Limb::Foot, {-0.1f, 1.1f, 1}},
                 Case{R"({"turns": {"LegLeft": [[0, -90]], "ShinLeft": [[0, 90]]}})",
                      Limb::Foot,
                      {-0.1f, 0.6f, 0.5f}},
                 Case{R"({"turns": {"Hips": [[0, 0, 90]]}})", Limb::Leg, {0, 1.1f, 0.1f}},
                 Case{R"({"moves": {"Hips": [[0, 0, -0.43]]}})",
                      Limb::Leg,
                      {-0.1f, 0.55f, 0}},  // half of the height
                 Case{R"({"turns": {"ForearmLeft": [[0, 90]]}})", Limb::Hand, {-0.321f, 1.315f, 0}},
                 Case{R"({"turns": {"ArmRight": [[0, -90]]}})",
                      Limb::Hand + Limb::ToRight,
                      {0.321f, 1.994f, 0.291f}},
                 Case{R"({"turns": {"Chest": [[0, 0, 180]]}})", Limb::Arm, {0.2f, 1.8f, 0}},
             })
            EXPECT_LT(Distance(Person(kPlain, hasFreeFeet).Shown(c.motion, c.limb), c.joint), 2e-3f) << c.motion;
}

TEST(FittedMotions, AnimationsSuitPeopleWithOtherProportions) {
    Person dwarf(kPelvis);
    const auto shrink = [](Vec3& at) {  // legs half as long
        // Both branches give 0.35 at a height of 0.7, so the trunk sinks by what the legs lose and
        // keeps its own size. The foot comes to 0.05, the knee to 0.2 and the head to 1.25.
        at = {at.x, at.y < 0.7f ? at.y / 2 : at.y - 0.35f, at.z / 2};
    };
    // Vertices and joints must shrink alike, or the vertices would no longer show where the joints
    // are.
    for (Vec3& vertex : dwarf.vertices) shrink(vertex);
    for (Mesh::Part& part : dwarf.parts) shrink(part.joint);
    const int head = int(FindLimbs(dwarf).parts[Limb::Head]);
    // Gives the head a front and a back, 0.3 from its joint. When the dwarf lies on the back, the
    // joint is expected at 0.4, so that the hind vertex is at 0.1. The actor's head lies there
    // too, at the height of the hips: 0.9 - 0.8.
    for (const float z : {-0.3f, 0.3f}) {
        dwarf.vertices.push_back({0, 1.25f, z});
        dwarf.partOf.push_back(head);
    }
    // The actor's feet are free, so they stay behind when the hips sink, and need keys of their
    // own for a jump. The dwarf's feet hang from the shins, so the legs have to bend to give the
    // same picture.
    const Person actor(kPlain, true);
    struct Case {
        // Written for the bones of the actor, whose names the dwarf doesn't have. With legs half
        // as long, hips that sink by 0.2 lower the dwarf's leg joint by 0.1, from 0.35 to 0.25.
        const char* animation;
        std::size_t limb;
        Vec3 joint;
    };
    for (const Case& c : {
             Case{"{}", Limb::Shin, {-0.1f, 0.2f, 0.2f}},
             Case{R"({"turns": {"UpperArm.L": [[0, 0, 0, 90]]}})", Limb::Hand, {-0.2f, 0.55f, 0}},
             // crouches: the feet stay on the ground
             Case{R"({"moves": {"Hips": [[0, 0, -0.2]]}})", Limb::Leg, {-0.1f, 0.25f, 0}},
             Case{R"({"moves": {"Hips": [[0, 0, -0.2]]}})", Limb::Foot, {-0.1f, 0.05f, 0}},
             // jumps
             Case{R"({"moves": {"Hips": [[0, 0, 0.5]], "Foot.L": [[0, 0, 0.5]], "Foot.R": [[0, 0, 0.5]]}})",
                  Limb::Foot,
                  {-0.1f, 0.45f, 0}},
             // lies on the back, and the head on the ground
             Case{R"({"turns": {"Hips": [[0, -90]]}, "moves": {"Hips": [[0, 0, -0.8]]}})",
                  Limb::Head,
                  {0, 0.4f, -0.74f}},
         }) {
        const auto fitted =
            FitAnimation(Motion::Read(Json::Parse(c.animation), ""), FigureBones(actor), FigureBones(dwarf));
        EXPECT_LT(Distance(dwarf.JointIn(*fitted, c.limb), c.joint), 2e-3f) << c.animation;
    }
    // A dwarf who stands on his head has his hips high above his short legs.
    const auto headstand =
        Motion::Read(Json::Parse(R"({"turns": {"pelvis": [[0, 180]]}, "moves": {"pelvis": [[0, 0, 0.55]]}})"), "");
    // Here the dwarf is the source and the actor the target. A move scaled by the legs alone, 2 *
    // 0.55, would leave the head in the air at 0.9 + 1.1 - 0.7 = 1.3.
    const auto fitted = FitAnimation(headstand, FigureBones(dwarf), FigureBones(actor));
    EXPECT_LT(Distance(actor.JointIn(*fitted, Limb::Head), Vec3(0)), 2e-3f);
}

TEST(FittedMotions, FingersBendWhateverThePoseAtRest) {
    Person actor(kPlain);
    actor.Add("Index.L", int(FindLimbs(actor).parts[Limb::Hand]), {-0.8f, 1.4f, 0});
    // A turn leaves the joint of its own part in place, so a second vertex is needed to show that
    // the finger bends.
    actor.vertices.push_back({-0.9f, 1.4f, 0});  // its tip
    actor.partOf.push_back(actor.partOf.back());
    Person other = actor;  // whose left arm hangs
    const auto hang = [](Vec3& at) {
        // Turns the stretched arm down around its joint at x = -0.2, which stays: the hand at x =
        // -0.7 comes to a height of 1.6 - 0.7 = 0.9. The heights are compared exactly, which works
        // as they come from the same literal.
        if (at.x < -0.2f && at.y == 1.4f) at = {-0.2f, 1.6f + at.x, 0};
    };
    for (Vec3& vertex : other.vertices) hang(vertex);
    for (Mesh::Part& part : other.parts) hang(part.joint);
    const auto fitted = FitAnimation(Motion::Read(Json::Parse(R"({"turns": {"Index.L": [[0, 0, 0, 90]]}})"), ""),
                                     FigureBones(actor), FigureBones(other));
    // The last vertex is the tip. It is expected where the actor has it, 0.1 below the finger's
    // joint at (-0.8, 1.4), so the hanging arm has to be stretched out as well.
    EXPECT_LT(Distance(kit::Posed(other, *fitted, 0, other.vertices.size() - 1), Vec3(-0.8f, 1.3f, 0)), 2e-3f);
}

// Some kits have heads as models of their own.
TEST(FittedMotions, FiguresWithoutAHeadCrouch) {
    const Person actor(kPlain);
    Person body(kPelvis);
    const auto head = std::ranges::find(body.partOf, int(FindLimbs(body).parts[Limb::Head])) - body.partOf.begin();
    // Gives the vertex of the head to the root. The head's bone remains, but has no vertices from
    // which its extent could be measured.
    body.partOf[std::size_t(head)] = 0;
    const auto fitted = FitAnimation(Motion::Read(Json::Parse(R"({"moves": {"Hips": [[0, 0, -0.2]]}})"), ""),
                                     FigureBones(actor), FigureBones(body));
    // Both have the same proportions, so the move applies unscaled: 0.7 - 0.2.
    EXPECT_LT(Distance(body.JointIn(*fitted, Limb::Leg), Vec3(-0.1f, 0.5f, 0)), 2e-3f);
}

// Fingers and tails, which aren't limbs, move as well.
TEST(FittedMotions, PeopleWithTheSameBonesMoveAllOfThem) {
    const Person actor(kPlain);
    Person giant = actor;
    for (Vec3& vertex : giant.vertices) vertex *= 2;
    for (Mesh::Part& part : giant.parts) part.joint *= 2;
    const auto fitted = FitAnimation(
        Motion::Read(Json::Parse(R"({"turns": {"Collar.L": [[0, 9]]}, "moves": {"Hips": [[0, 1]]}})"), ""),
        FigureBones(actor), FigureBones(giant));
    // The collar isn't among the limbs, yet its turn is kept under its own name, and no turns are
    // added for other bones.
    ASSERT_EQ(fitted->turns.size(), 1u);
    EXPECT_EQ(fitted->turns[0].part, "Collar.L");
    // The move grows with the figure, from 1 to 2.
    EXPECT_EQ(fitted->moves.at(0).At(0), Vec3(2, 0, 0));
}

}  // namespace
