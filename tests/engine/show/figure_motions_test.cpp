#include "engine/show/figure_motions.h"

#include <gtest/gtest.h>

#include "engine/services/json.h"
#include "engine/show/mesh.h"
#include "engine/show/model_file.h"
#include "engine/show/motion.h"
#include "kit/model.h"
#include "kit/world.h"

using namespace engine;

namespace {

// A figure with the bones "Head" and "Wing", whose file has the animations "Idle" (2 s), "Flying" and "Rig|Eat" (1
// s).
struct FigureMotionsTest : World {
    FigureMotionsTest() {
        kit::ModelMaker maker;
        // Used twice: as the three corners of the mesh and as the three positions through which
        // each animation moves its bone.
        maker.Add({0, 0, 0, 1, 0, 0, 0, 1, 0}, "VEC3", 3);
        // These times and the next ones set the lengths: an animation whose input is 1 ends at 2
        // seconds, one whose input is 2 ends at 1.
        maker.Add({0, 1, 2}, "SCALAR", 3);
        maker.Add({0, 0.5f, 1}, "SCALAR", 3);
        // Node 1 is "Wing", so each animation moves the wing and nothing else. The tests below
        // rely on that.
        const std::string animation =
            R"({"name": "{0}", "channels": [{"sampler": 0, "target": {"node": 1, "path": "translation"}}],
                "samplers": [{"input": {1}, "output": 0}]})";
        file = ModelFile::Read(
            maker.Make(Format(
                R"("scenes": [{"nodes": [0]}], "nodes": [{"name": "Head", "mesh": 0, "children": [1]},
                {"name": "Wing", "mesh": 0}], "meshes": [{"primitives": [{"attributes": {"POSITION": 0}}]}],
                "skins": [{"joints": [0, 1]}], "animations": [{0}, {1}, {2}])",
                Format(animation, "Idle", 1), Format(animation, "Flying", 2), Format(animation, "Rig|Eat", 2))),
            "bird");
        mesh = file->ReadMesh("bird");
    }
    // Replaces the motions of the mesh; each name pairs a clip with an animation of the file.
    void Use(const FigureMotions::Names& names) {
        mesh->motions = std::make_shared<FigureMotions>(file, *mesh, names);
    }
    static std::shared_ptr<Clip> NewClip(const char* name, const char* motion = nullptr) {
        auto clip = std::make_shared<Clip>();
        clip->name = name;
        // The motion is named "shared", which lets a test see that the clip's own motion was
        // chosen and not one of the file.
        if (motion) clip->motion = Motion::Read(Json::Parse(motion), "shared");
        return clip;
    }

    std::shared_ptr<ModelFile> file;
    std::shared_ptr<Mesh> mesh;
};

TEST_F(FigureMotionsTest, TheFirstThatFitsIsShown) {
    Use({{"stand", "Idle"}, {"run", "Flying"}});
    const auto motionOf = [&](const std::shared_ptr<Clip>& clip) { return mesh->motions->Of(*clip).motion; };
    constexpr const char* kNod = R"({"turns": {"Head": [[0, 0], [1, 30]], "Wing": [[0, 9]]}})";
    constexpr const char* kWalk = R"({"turns": {"Head": [[0, 5]], "LegLeft": [[0, 9]], "LegRight": [[0, 9]]}})";
    // The given names come first: "run" is mapped to "Flying", although the clip has a motion
    // whose bones the figure has.
    EXPECT_EQ(motionOf(NewClip("run", kNod))->name, "Flying");
    const auto work = NewClip("eat");
    // An animation that the clip brings along wins over "Rig|Eat", which would match its name. The
    // next line shows that a shared motion doesn't.
    work->motion = file->ReadMotion("Idle", "of the clip");
    EXPECT_EQ(motionOf(work)->name, "of the clip");
    // The name is found without regard to the prefix "Rig|" and to upper case.
    EXPECT_EQ(motionOf(NewClip("eat", kNod))->name, "Rig|Eat");
    // No animation is called "nod", and the figure has both bones of the motion, so it is used as
    // it is.
    EXPECT_EQ(motionOf(NewClip("nod", kNod))->name, "shared");
    EXPECT_EQ(motionOf(NewClip("walk", kWalk))->name, "Idle");  // only the head would move
    EXPECT_TRUE(mesh->motions->Of(*NewClip("walk", kWalk)).isMissing);
    EXPECT_FALSE(mesh->motions->Of(*NewClip("run")).isMissing);
}

TEST_F(FigureMotionsTest, PeopleShareTheMotionsOfOthers) {
    Mesh person;
    // Each number is the index of the parent in this list: "Elbow.L" hangs from 2, which is
    // "Arm.L".
    for (const auto& [name, above] : {std::pair("", -1),
                                      {"Spine", 0},
                                      {"Arm.L", 1},
                                      {"Elbow.L", 2},
                                      {"Arm.R", 1},
                                      {"Elbow.R", 4},
                                      {"Leg.L", 0},
                                      {"Knee.L", 6},
                                      {"Leg.R", 0},
                                      {"Knee.R", 8}})
        person.parts.push_back({name, above, Vec3(0), {}});
    // Lists the turned parts in order, each followed by a space. The root has an empty name and
    // leaves just the space.
    const auto turned = [&](const FigureMotions::Names& names, const std::shared_ptr<Clip>& clip) {
        const auto motion = FigureMotions(file, person, names).Of(*clip).motion;
        std::string parts;
        for (const auto& track : motion->turns) parts += track.part + " ";
        return parts;
    };
    const auto nod = NewClip("nod", R"({"turns": {"Head": [[0, 9]], "Chest": [[0, 9]]}})");
    const auto spin = NewClip("spin", R"({"turns": {"": [[0, 9]]}})");
    // "Chest" is found as "Spine", and "Head" has no counterpart in this figure. The elbows are
    // turned in addition, though the clip doesn't mention them.
    EXPECT_EQ(turned({{"stand", "Idle"}}, nod), "Spine Elbow.L Elbow.R ");
    EXPECT_EQ(turned({{"stand", "Idle"}}, NewClip("wait")), "");  // "Idle" moves a wing
    EXPECT_EQ(turned({{"stand", "Idle"}}, spin), " ");
    const auto bite =
        NewClip("bite", R"({"turns": {"Head": [[0, 9]], "Tail": [[0, 9]], "LegFrontLeft": [[0, 9]]}})");
    // A person has neither a tail nor front legs, so the clip isn't applied in part but turns
    // nothing.
    EXPECT_EQ(turned({{"stand", "Idle"}}, bite), "");
    for (const auto& clip : {NewClip("wait"), spin})  // its arms would stay stretched out
        EXPECT_TRUE(turned({}, clip).starts_with("Elbow.L Elbow.R")) << clip->name;
}

TEST_F(FigureMotionsTest, PeopleBorrowTheAnimationsOfOthers) {
    const auto person = [](const char* hips) {
        Mesh figure;
        figure.parts = {{"", -1, Vec3(0), {}}, {hips, 0, {0, 0.9f, 0}, {}}};
        for (const auto& [side, x] : {std::pair(".L", -0.2f), {".R", 0.2f}})
            for (const auto& [limb, y] : {std::pair("Arm", 1.4f),
                                          {"Elbow", 1.2f},
                                          {"Hand", 1.0f},
                                          {"Leg", 0.9f},
                                          {"Knee", 0.5f},
                                          {"Foot", 0.1f}}) {
                // Arms and legs hang from the hips, part 1; the other limbs hang from the part
                // added just before. "Arm.L" becomes part 2, and "Elbow.L" then gets 3 - 1 = 2 as
                // its parent.
                const bool isUpper = *limb == 'A' || *limb == 'L';
                figure.parts.push_back(
                    {std::string(limb) + side, isUpper ? 1 : int(figure.parts.size()) - 1, {x, y, 0}, {}});
            }
        return figure;
    };
    // Names the first part that is moved; at(0) throws if the motion moves none.
    const auto moved = [](const FigureMotions& motions) {
        return motions.Of(*NewClip("run")).motion->moves.at(0).part;
    };
    // The lender's hips are called "Wing", so the animation moves them. The hero has "Pelvis" in
    // the same place and has to receive that movement under its own name.
    const auto lender =
        std::make_shared<FigureMotions>(file, person("Wing"), FigureMotions::Names{{"run", "Flying"}});
    const auto hero = FigureMotions::Borrow(lender, file, person("Pelvis"));
    EXPECT_EQ(moved(*hero), "Pelvis");
    // Clothes move with whoever wears them, also with other bones.
    Mesh gloves;
    gloves.parts = {{"", -1, Vec3(0), {}}, {"Hand.L", 0, {-0.2f, 1, 0}, {}}, {"Hand.R", 0, {0.2f, 1, 0}, {}}};
    // The hands lie exactly where the hero has them, so the hero's motions are returned themselves
    // and not a copy.
    EXPECT_EQ(FigureMotions::Borrow(hero, file, gloves), hero);
    // Joints that are 5 % off still count as clothes of the hero: each clip gives the same motion
    // object, also one without an animation.
    for (Mesh::Part& part : gloves.parts) part.joint *= 1.05f;
    const auto wave = NewClip("wave", R"({"turns": {"HandLeft": [[0, 9]]}})");  // there is no such animation
    for (const auto& clip : {NewClip("run"), wave})
        EXPECT_EQ(FigureMotions::Borrow(hero, file, gloves)->Of(*clip).motion, hero->Of(*clip).motion);
    // A figure with equal parts shares the object, while one with other hips gets motions
    // translated to its own names.
    EXPECT_EQ(FigureMotions::Borrow(hero, file, person("Pelvis")), hero);
    EXPECT_EQ(moved(*FigureMotions::Borrow(hero, file, person("Wing"))), "Wing");
}

TEST_F(FigureMotionsTest, FiguresMadeForSharedMotionsShowThemUnchanged) {
    Mesh person;
    for (const auto& [name, above] : {std::pair("", -1),
                                      {"Chest", 0},
                                      {"ArmLeft", 1},
                                      {"ForearmLeft", 2},
                                      {"HandLeft", 3},
                                      {"ArmRight", 1},
                                      {"ForearmRight", 5},
                                      {"LegLeft", 0},
                                      {"ShinLeft", 7},
                                      {"LegRight", 0},
                                      {"ShinRight", 9},
                                      {"Jaw", 1},
                                      {"Tail", 0}})
        person.parts.push_back({name, above, Vec3(0), {}});
    const auto wave = NewClip("wave", R"({"turns": {"ArmLeft": [[0, 9]]}})");
    // Part 4 is "HandLeft". Its joint points sideways, as in a figure with stretched arms, so the
    // shared motion has to be adapted and is another object.
    person.parts[4].joint = -kRight;
    EXPECT_NE(FigureMotions(file, person, {}).Of(*wave).motion, wave->motion);  // it stretches out its arms
    const auto bite = NewClip("bite", R"({"turns": {"Chest": [[0, 9]], "Jaw": [[0, 9]], "Tail": [[0, 9]]}})");
    EXPECT_EQ(FigureMotions(file, person, {}).Of(*bite).motion, bite->motion);  // a dinosaur has arms, too
    // The forearm now points forward as shared motions expect, and the clip's motion is returned
    // unchanged.
    person.parts[4].joint = kForward;
    EXPECT_EQ(FigureMotions(file, person, {}).Of(*wave).motion, wave->motion);
    person.parts[4].name = "Mitten";  // the forearm alone shows where it points
    // With the hand renamed, the one vertex that belongs to part 3, the forearm, shows the
    // direction instead.
    person.vertices = {kForward}, person.partOf = {3};
    EXPECT_EQ(FigureMotions(file, person, {}).Of(*wave).motion, wave->motion);
}

TEST_F(FigureMotionsTest, WithoutAnAnimationItFallsLikeOthers) {
    Use({{"stand", "Idle"}});
    // The figure has no legs, so just the turn of the whole body, which has an empty part name, is
    // kept.
    const auto fall = NewClip("die", R"({"turns": {"": [[0, 0], [1, -90]], "LegLeft": [[0, 9]]}})");
    const auto motion = mesh->motions->Of(*fall).motion;
    ASSERT_EQ(motion->turns.size(), 1u);
    EXPECT_EQ(motion->turns[0].part, "");
    EXPECT_EQ(motion->turns[0].At(1).x, -90);
    ASSERT_EQ(motion->moves.size(), 1u);  // the wing, as in the first moment of "Idle"
    // The same position at 0 and 1 means that the wing is held still while the figure falls.
    EXPECT_EQ(motion->moves[0].At(0), motion->moves[0].At(1));
    // Fading needs no bone, so it is kept even though the leg is missing.
    const auto vanish = NewClip("vanish", R"({"turns": {"LegLeft": [[0, 9]]}, "fade": [[0, 1], [1, 0]]})");
    EXPECT_EQ(mesh->motions->Of(*vanish).motion->fade.At(1), 0);
    Use({});  // a hat without animations follows the head of whoever wears it
    EXPECT_EQ(mesh->motions->Of(*fall).motion, fall->motion);
}

TEST_F(FigureMotionsTest, RidersDontStandOnTheSaddle) {
    Use({{"stand", "Idle"}});
    // The hips are lowered by 0.7, but the figure has no such bone. The movement goes to the root
    // instead, so that the whole figure sits lower.
    const auto ride = NewClip("ride", R"({"turns": {"LegLeft": [[0, 9]]}, "moves": {"Hips": [[0, 0, -0.7]]}})");
    const auto motion = mesh->motions->Of(*ride).motion;
    ASSERT_EQ(motion->moves.size(), 2u);  // the wing goes on
    EXPECT_EQ(motion->moves[1].part, "");
    // A single key holds its value, so the offset is the same at each time.
    EXPECT_EQ(motion->moves[1].At(1), Vec3(0, -0.7f, 0));
}

// A short attack must not make the figure breathe faster, nor begin a new breath.
TEST_F(FigureMotionsTest, LoopsKeepTheirPace) {
    // "attack" has no animation and falls back to the loop "Idle", while "bow" is mapped to one of
    // its own.
    Use({{"stand", "Idle"}, {"bow", "Flying"}});
    auto* player = NewObject("bird")->Add<ClipPlayer>();
    for (const char* name : {"attack", "bow"}) {
        const auto clip = NewClip(name);
        // Much shorter than "Idle" with its 2 seconds, so the results show whose length sets the
        // pace.
        clip->length = 0.4f;
        player->Add(clip, name);
    }
    const auto time = [&] { return MomentOf(mesh.get(), player).time; };
    player->Play("attack");
    Step(0.3);
    // The time is a share of the length: 0.3 of 2 seconds is 0.15. Fitted to the clip it would be
    // 0.3 / 0.4 = 0.75.
    EXPECT_NEAR(time(), 0.15f, 1e-3f);
    player->Stop("attack");
    player->Play("attack");
    Step(0.3);
    // Playing the clip again goes on from where the loop was: 0.6 of 2 seconds.
    EXPECT_NEAR(time(), 0.3f, 1e-3f);
    player->Play("bow");
    Step(0.3);
    // A mapped animation starts with its clip and is fitted to its length, so 0.3 of 0.4 seconds
    // gives 0.75.
    EXPECT_NEAR(time(), 0.75f, 1e-3f);  // its hit has to come at the right time
}

}  // namespace
