/*
 * Checks how the things of a scene become pieces of a frame: which are shown, where they are, what
 * they look like and what carries them. A piece has an id, a list of numbers for its place and a
 * JSON look, which is meant to stay the same while the thing only moves. Meshes and pictures are
 * named in the look and their contents are found through ShownFiles, whereas motions travel in the
 * frame itself. The tests set up objects, call Frame() for each state they want to see, and change
 * one thing in between.
 */
#include <cstring>
#include <map>
#include <set>

#include "engine/physics/physics.h"
#include "engine/screen/shown.h"
#include "engine/screen/shown_files.h"
#include "engine/show/camera.h"
#include "engine/show/clip_player.h"
#include "engine/show/motion.h"
#include "engine/show/picture.h"
#include "engine/show/renderer.h"

using namespace engine;

namespace {

// Figure() builds a body whose part "Hand" holds whatever hangs below the node "Grip", and Thing()
// makes something to hold or to show alone. Their meshes are bare, as most tests look at places
// and descriptions.
struct ShownSceneTest : Shown {
    // A figure that holds things at its node "Grip", and plays a clip.
    SceneObject* Figure() {
        SceneObject* figure = NewObject("wolf");
        auto* player = figure->Add<ClipPlayer>();
        auto clip = std::make_shared<Clip>();
        clip->length = 2;
        clip->motion = std::make_shared<Motion>();
        player->Add(clip, "run");
        player->Play("run");
        grip = NewObject("Grip", figure->node());
        body = NewObject("Body", figure->node())->Add<SkinnedRenderer>();
        body->mesh =
            ReadMesh(Json::Parse(R"({"parts": [{"name": "Hand", "holds": ["Grip"], "blocks": [{}]}]})"), "");
        return figure;
    }
    // Without a parent, the thing stands at the top of the scene.
    static MeshRenderer* Thing(const char* name, SceneObject* parent = nullptr) {
        auto* renderer = NewObject(name, parent ? parent->node() : nullptr)->Add<MeshRenderer>();
        renderer->mesh = std::make_shared<Mesh>();
        return renderer;
    }
    // Figure() sets both anew with each call, so after a second figure they belong to that one.
    SceneObject* grip = nullptr;
    SkinnedRenderer* body = nullptr;
};

TEST_F(ShownSceneTest, ShowsWhatCamerasSee) {
    struct Case {
        const char* name;
        void (*hide)(MeshRenderer&);
    };
    // The camera sees every layer but 5, which one of the cases uses.
    camera->cullingMask = ~(1u << 5);
    // The hidden things of earlier cases stay in the scene, so each case compares with this number
    // and also proves that they remain hidden.
    const std::size_t before = Frame().pieces.size();
    for (const Case& c : {Case{"invisible", [](MeshRenderer& r) { r.visible = false; }},
                          Case{"disabled", [](MeshRenderer& r) { r.SetEnabled(false); }},
                          Case{"inactive", [](MeshRenderer& r) { r.object()->SetActive(false); }},
                          Case{"on a layer without a camera", [](MeshRenderer& r) { r.object()->layer = 5; }},
                          Case{"scaled to nothing", [](MeshRenderer& r) { r.node()->SetLocalScale(Vec3(0)); }},
                          Case{"scaled by 0 / 0", [](MeshRenderer& r) { r.node()->SetLocalScale(Vec3(NAN)); }},
                          Case{"destroyed", [](MeshRenderer& r) { Destroy(r.object()); }}}) {
        MeshRenderer* thing = Thing(c.name);
        EXPECT_EQ(Frame().pieces.size(), before + 1) << c.name;
        c.hide(*thing);
        EXPECT_EQ(Frame().pieces.size(), before) << c.name;
    }
}

TEST_F(ShownSceneTest, PlacesAreRightHanded) {
    MeshRenderer* thing = Thing("arrow");
    thing->node()->SetPosition({1, 2, 3});
    thing->node()->SetLocalEulerAngles({0, 90, 0});
    const auto place = Frame().pieces.at(0).place;
    // The engine's z points forwards. The screen's z points backwards, so 3 becomes -3.
    EXPECT_EQ((Vec3{place[0], place[1], place[2]}), Vec3(1, 2, -3));
    // The place holds the position in 0 to 2 and the rotation as x, y, z, w in 3 to 6, while Quat
    // takes w first. Forwards is -z here, and a quarter turn to the right must lead it to +x.
    const Vec3 forward = Quat(place[6], place[3], place[4], place[5]) * Vec3(0, 0, -1);
    EXPECT_NEAR(forward.x, 1, 1e-5f);
}

// Reads the parts of a mesh file, one after the other.
struct MeshFile {
    std::string bytes;
    // The position behind the last value read. The parts have no marks between them, so they must
    // be read in the order in which the file has them.
    std::size_t at = 0;
    template <class T>
    std::vector<T> Read(std::size_t count) {
        std::vector<T> values(count);
        // Copying the bytes works wherever the part begins, also where a T wouldn't be aligned.
        // The caller must not ask for more than the file still has.
        std::memcpy(values.data(), bytes.data() + at, count * sizeof(T));
        at += count * sizeof(T);
        return values;
    }
};

TEST_F(ShownSceneTest, MeshesTurnTheirFrontsOutwards) {
    Thing("statue")->mesh = ReadMesh(Json::Parse(R"({"blocks": [{"color": "#ff000080"}], "parts": [
        {"name": "Head", "at": [0, 5, 2], "blocks": [{"shape": "ball"}]}]})"),
                                     "");
    MeshFile file{ShownFiles::Find(Look(Frame().pieces.at(0)).At("mesh").As<std::string>())->content};
    // The file begins with the length of a JSON text, followed by that text. Its numbers of
    // vertices and corners are needed to find the end of each part behind it.
    const std::size_t length = file.Read<std::uint32_t>(1)[0];
    const auto text = file.Read<char>(length);
    const Json mesh = Json::Parse({text.data(), length});
    const auto count = std::size_t(mesh.At("vertices").As<int>());
    const auto corners = file.Read<std::array<float, 3>>(count);
    const auto triangles = file.Read<int>(std::size_t(mesh.At("corners").As<int>()));
    const auto colors = file.Read<std::uint32_t>(count);
    const auto normals = file.Read<std::array<std::int8_t, 3>>(count);
    // A box of six faces with two triangles each has 36 corners, so a higher number means that the
    // ball is in the file too.
    ASSERT_GT(triangles.size(), 36u);
    for (std::size_t i = 0; i < triangles.size(); i += 3) {
        const auto corner = [&](std::size_t k) {
            const auto& [x, y, z] = corners[std::size_t(triangles[i + k])];
            return Vec3(x, y, z);
        };
        const auto& [x, y, z] = normals[std::size_t(triangles[i])];
        // The cross product of two edges points to the side from which the corners run
        // counterclockwise, and must agree with the normal. Turning z around without changing the
        // order of the corners would reverse it. The tolerance admits triangles without an area.
        EXPECT_GE(glm::dot(Cross(corner(1) - corner(0), corner(2) - corner(0)), Vec3(x, y, z)), -1e-4f) << i;
        // The head is more than 5 units away from the origin, so its corners would fail here if
        // its place were added to them. A corner of a cube of size 1 is about 0.87 from the
        // middle.
        EXPECT_LT(Length(corner(0)), 0.9f);  // as seen from the joint of its part
    }
    // Red comes first in memory, so read as a little-endian number it is the lowest byte, and the
    // alpha of 80 the highest.
    EXPECT_EQ(colors.at(0), 0x800000ffu);
    EXPECT_EQ(file.bytes.back(), 1);  // the part of the last vertex
    // After the normals there are two more bytes for each vertex, and nothing else.
    EXPECT_EQ(file.at + 2 * count, file.bytes.size());
    // Part 0 has the blocks outside of any named part, and the head is part 1. Its z is turned
    // around like that of any place.
    EXPECT_EQ(mesh.At("parts").At(1).At("at").As<std::vector<int>>(), (std::vector{0, 5, -2}));
}

// The hand of a foreign figure isn't where the template has its node.
TEST_F(ShownSceneTest, GripsReplaceThePlacesOfNodes) {
    Figure()->node()->SetPosition({7, 0, 0});
    grip->node()->SetLocalPosition({0, 1, 5});
    // The grip turns the sword's offset (0, 0, 0.5) to (0.5, 0, 0) and adds (0, 2, 0). Neither the
    // node's own (0, 1, 5) nor the figure's 7 may appear in the result, as a held thing is placed
    // relative to its figure.
    body->mesh->grips = {{"Grip", 1, {0, 2, 0}, AngleAxis(90, kUp)}};
    Thing("sword", grip)->node()->SetLocalPosition({0, 0, 0.5f});
    const auto pieces = Frame().pieces;
    const auto sword = std::ranges::find_if(pieces, [](auto& piece) { return Look(piece).Find("on"); });
    ASSERT_NE(sword, pieces.end());
    EXPECT_NEAR(sword->place[0], 0.5f, 1e-5f);
    EXPECT_NEAR(sword->place[1], 2, 1e-5f);
    EXPECT_NEAR(sword->place[2], 0, 1e-5f);
}

TEST_F(ShownSceneTest, TextsChangeOnlyWithTheLook) {
    MeshRenderer* thing = Thing("lamp");
    thing->materials = {std::make_shared<Material>()};
    const LookText first = Frame().pieces.at(0).look;
    thing->node()->SetPosition({5, 0, 0});
    // Moving the thing changes its place alone, and its look stays the same text.
    EXPECT_EQ(Frame().pieces.at(0).look, first);
    thing->materials[0]->SetColor({1, 0, 0, 0.5f});
    const auto piece = Frame().pieces.at(0);
    EXPECT_NE(piece.look, first);
    EXPECT_EQ(Look(piece).At("color").As<std::vector<double>>(), (std::vector<double>{1, 0, 0, 0.5}));
}

TEST_F(ShownSceneTest, ANewAssetNeverGetsTheLookOfAnOldOneAtItsAddress) {
    MeshRenderer* thing = Thing("hat");
    for (int i = 0; i < 5; ++i) {
        const LookText before = Frame().pieces.at(0).look;
        // Letting go of the old mesh first gives the new one a chance to get the same address.
        // With a direct assignment both would exist for a moment, and the case could not occur.
        thing->mesh = nullptr;
        thing->mesh = std::make_shared<Mesh>();
        // Each mesh has another number of vertices, so a description that is equal must have been
        // kept from the old mesh.
        thing->mesh->vertices.resize(std::size_t(i + 1));
        EXPECT_NE(*Frame().pieces.at(0).look, *before);
    }
}

TEST_F(ShownSceneTest, FilesExistAsLongAsTheirAssets) {
    std::array meshes{std::make_shared<Mesh>(), std::make_shared<Mesh>()};  // they look the same
    // The name follows from the content, so equal meshes share one file, which must outlive
    // whichever of them goes first. The second round starts with two new empty meshes and lets go
    // of the other one first.
    for (const std::size_t first : {0, 1}) {
        const std::string name = ShownFiles::NameOf(meshes[0]);
        EXPECT_EQ(ShownFiles::NameOf(meshes[1]), name);
        meshes[first] = std::make_shared<Mesh>();
        EXPECT_TRUE(ShownFiles::Find(name));
        meshes[1 - first] = std::make_shared<Mesh>();
        // Old files are not removed when their asset goes, but when a new asset asks for a name.
        // Without this line the file could still be found.
        ShownFiles::NameOf(std::make_shared<Motion>());  // the next new asset removes old files
        EXPECT_FALSE(ShownFiles::Find(name));
    }
}

TEST_F(ShownSceneTest, MaterialsLayPicturesOverMeshes) {
    MeshRenderer* thing = Thing("ribbon");
    thing->materials = {std::make_shared<Material>()};
    Material& material = *thing->materials[0];
    const auto picture = std::make_shared<Texture>();
    material.Set("_MainTex", picture);
    EXPECT_FALSE(Look(Frame().pieces.at(0)).Find("picture"));  // only its size is known
    picture->bytes = {1, 2, 3};
    const auto look = [&] { return Look(Frame().pieces.at(0)); };
    EXPECT_EQ(ShownFiles::Find(look().At("picture").As<std::string>())->content, "\1\2\3");

    material.Set("_Rotate", 90.0f);
    material.Set("_UVParam", Vec4(0.25f, 0, 2, 1));
    thing->properties.Set("_MainTex_ST", Vec4(1, 1, 0, 0.5f));
    material.Set("_UVTile", Vec4(0.5f, 0, 0.5f, 1));
    const auto place = look().At("picturePlace").As<std::vector<float>>();
    ASSERT_EQ(place.size(), 10u);
    // The first six numbers are the two rows of a matrix that leads from the mesh's coordinates to
    // those in the picture.
    const auto at = [&](float u, float v) {
        return Vec2(place[0] * u + place[1] * v + place[2], place[3] * u + place[4] * v + place[5]);
    };
    EXPECT_LT(glm::distance(at(0, 0), Vec2(1.25f, 0.5f)), 1e-5f);
    // The point (1, 0) is stretched to (2, 0), turned about (0.5, 0.5) to (1, 2), and moved by
    // 0.25 and 0.5 to (1.25, 2.5). Moving before turning would give another place.
    EXPECT_LT(glm::distance(at(1, 0), Vec2(1.25f, 2.5f)), 1e-5f);
    EXPECT_EQ(place[6], 0.5f);

    material.Set("_MainTex_ST", Vec4(1, 1, 0.5f, 0));  // the renderer's own value wins
    EXPECT_EQ(look().At("picturePlace").As<std::vector<float>>(), place);
    thing->properties.Remove("_MainTex_ST");
    // With the renderer's value gone, the material's offset counts: 1 from the turn, 0.25 and 0.5
    // make 1.75.
    EXPECT_NEAR(look().At("picturePlace").At(2).As<float>(), 1.75f, 1e-5f);
}

TEST_F(ShownSceneTest, EachSurfaceHasItsPaint) {
    MeshRenderer* thing = Thing("copy");
    thing->materials = {std::make_shared<Material>(Shader::Find("OrvekMobile/Character")),
                        std::make_shared<Material>(Shader::Find("OrvekMobile/CharacterColor"))};
    thing->materials[1]->Set("_BobyColor", Color{0.25f, 0.5f, 1, 0.75f});  // as on a summoned copy of a player
    // Both surfaces belong to the same piece, and "paints" has one entry for each material in
    // their order.
    const auto paint = [&](std::size_t i, const char* key) {
        return Look(Frame().pieces.at(0)).At("paints").At(i).At(key).As<std::vector<double>>();
    };
    EXPECT_EQ(paint(0, "color"), (std::vector<double>{1, 1, 1, 1}));
    EXPECT_EQ(paint(1, "color"), (std::vector<double>{0.25, 0.5, 1, 0.75}));
    // Stealth and the flash of a hit change the first material, but are seen on the whole body.
    thing->materials[0]->Set("_fBrightenColor", Color{0.5f, 0.5f, 0.5f, 1});
    EXPECT_EQ(paint(1, "glow"), (std::vector<double>{0.5, 0.5, 0.5}));
    thing->materials[0]->shader = Shader::Find("OrvekMobile/CharacterAlpha");
    thing->materials[0]->Set("_BodyAlpha", 0.5f);
    // The alpha is the product of the second material's 0.75 and the first one's 0.5. All these
    // numbers are exact in binary, so they can be compared without a tolerance.
    EXPECT_EQ(paint(1, "color"), (std::vector<double>{0.25, 0.5, 1, 0.375}));
}

TEST_F(ShownSceneTest, LinesChangeWithEachOfTheirPoints) {
    auto* line = NewObject("lightning")->Add<LineRenderer>();
    line->positions.resize(100, Vec3(100));
    // The first, a middle and the last point: a check of the ends or of the number of points alone
    // would miss some of these changes.
    for (const std::size_t point : {0, 50, 99}) {
        const LookText before = Frame().pieces.at(0).look;
        line->positions[point].x += 0.1f;
        EXPECT_NE(Frame().pieces.at(0).look, before) << point;
    }
}

TEST_F(ShownSceneTest, ThingsFollowTheHandThatHoldsThem) {
    SceneObject* figure = Figure();
    MeshRenderer* sword = Thing("sword", grip);
    // For one frame the body can't hold anything. The sword must find its hand once the mesh is
    // there, instead of keeping what was found at first.
    const auto mesh = std::exchange(body->mesh, nullptr);
    Frame();  // the model arrives after its sword
    body->mesh = mesh;
    Frame();
    sword->node()->SetLocalPosition({0, 0, 1});
    figure->node()->SetPosition({100, 0, 0});
    Step(1);
    // The result refers into the frame that is passed, which must live as long as it is used. A
    // match must exist, so the number of pieces is checked before.
    const auto find = [&](const FrameData& frame, bool held) -> const ShownPiece& {
        return *std::ranges::find_if(frame.pieces,
                                     [&](auto& piece) { return bool(Look(piece).Find("on")) == held; });
    };
    FrameData frame = Frame();
    ASSERT_EQ(frame.pieces.size(), 2u);
    const ShownPiece &held = find(frame, true), &hand = find(frame, false);
    EXPECT_EQ(Look(held).At("on").As<int>(), int(hand.id));
    EXPECT_EQ(Look(held).At("part").As<std::string>(), "Hand");
    // The figure stands at x = 100, but the sword's place doesn't contain that, or the screen
    // would move it twice.
    EXPECT_NEAR(held.place[0], 0, 1e-4f);  // as seen from the figure
    EXPECT_NEAR(held.place[2], -1, 1e-4f);
    // The sword has no motion of its own; it goes along with the hand.
    EXPECT_FALSE(Look(held).Find("motion"));
    // One second of a clip of two seconds has passed, so half of it is played. The few frames
    // around it explain the wide tolerance.
    EXPECT_NEAR(hand.place[10], 0.5f, 0.05f);

    body->visible = false;  // the sword stays where its node is
    // This replaces the frame to which held and hand refer, so they must not be used from here on.
    frame = Frame();
    ASSERT_EQ(frame.pieces.size(), 1u);
    EXPECT_FALSE(Look(frame.pieces[0]).Find("on"));
    EXPECT_NEAR(frame.pieces[0].place[0], 100, 1e-3f);

    body->visible = true;  // thrown away
    // Without a parent there is no grip above the sword any more, although the hand is visible
    // again.
    sword->node()->SetParent(nullptr);
    EXPECT_TRUE(std::ranges::none_of(Frame().pieces, [](auto& piece) { return bool(Look(piece).Find("on")); }));
}

TEST_F(ShownSceneTest, AThingMovesByTheClipsThatACutsceneGivesIt) {
    MeshRenderer* gate = Thing("gate");
    EXPECT_FALSE(Look(Frame().pieces.at(0)).Find("motion"));
    auto clip = std::make_shared<Clip>();
    clip->motion = std::make_shared<Motion>();
    auto* player = gate->object()->Add<ClipPlayer>();
    player->Add(clip, "open");
    player->Play("open");
    EXPECT_TRUE(Look(Frame().pieces.at(0)).Find("motion"));
    Destroy(player);
    // Gives the destroyed player a frame to disappear before its absence is checked.
    Frame();
    EXPECT_FALSE(Look(Frame().pieces.at(0)).Find("motion"));
}

// A page that had to fetch it would show a new rider standing on the saddle for a moment.
TEST_F(ShownSceneTest, AMotionComesWithTheFrameThatFirstShowsIt) {
    auto* player = Figure()->Get<ClipPlayer>();
    auto ride = std::make_shared<Clip>();
    ride->motion = std::make_shared<Motion>();
    // The move makes this motion differ from the empty one of "run", so that the check below can
    // tell which file belongs to the piece.
    ride->motion->moves.push_back({"Hand", {Curve({{0, 1}}), {}, {}}});
    player->Add(ride, "ride");
    // The player knows both clips, but only the one that plays is sent.
    ASSERT_EQ(Frame().motions.size(), 1u);
    player->Play("ride");
    const FrameData frame = Frame();
    std::map<std::string, Json> files;
    // Each item is a pair: the name by which the looks of pieces refer to the motion, and its
    // content.
    for (const ShownItem& item : frame.motions) files[Look(item).At(0).As<std::string>()] = Look(item).At(1);
    EXPECT_EQ(files.size(), 2u) << "the last one may come back soon";
    EXPECT_TRUE(files[Look(frame.pieces.at(0)).At("motion").As<std::string>()].At("moves").Find("Hand"));
    // After more than a minute without use, the motion of "run" is dropped from the frames.
    Step(61);
    EXPECT_EQ(Frame().motions.size(), 1u);
}

TEST_F(ShownSceneTest, ARidersHandHoldsTheSwordAlthoughTheMountCarriesBoth) {
    SceneObject* mount = Figure();
    // The next call of Figure() replaces grip, so the mount's one is kept here as the saddle.
    SceneObject* saddle = grip;
    SceneObject* rider = Figure();
    SceneObject* skeleton = NewObject("Skeleton", saddle->node());
    // The rider's body follows a skeleton in the saddle, so the mount carries it. Above the sword
    // there are now two nodes called "Grip", and the nearer one, the rider's, must win.
    body->rootBone = skeleton->node();
    grip->node()->SetParent(skeleton->node());
    mount->node()->SetParent(rider->node());
    Thing("sword", grip);
    std::map<int, int> carriers;
    const FrameData frame = Frame();
    for (const ShownPiece& piece : frame.pieces) {
        const Json look = Look(piece);
        if (const Json* on = look.Find("on")) carriers[int(piece.id)] = on->As<int>();
    }
    ASSERT_EQ(carriers.size(), 2u);  // the rider and the sword
    // The sword's carrier, the rider, is carried itself. If both hung on the mount directly, no
    // carrier would be among the carried ones.
    EXPECT_TRUE(std::ranges::any_of(carriers, [&](auto& held) { return carriers.contains(held.second); }));
}

TEST_F(ShownSceneTest, CollidersStandInForMissingMeshes) {
    SceneObject* wall = NewObject("wall");
    wall->Add<BoxCollider>()->size = {4, 2, 1};
    EXPECT_EQ(Frame().pieces.size(), 1u);
    // A trigger only reports touches, so nothing stands in for it.
    NewObject("trigger")->Add<BoxCollider>()->isTrigger = true;
    EXPECT_EQ(Frame().pieces.size(), 1u);

    SceneObject* boar = NewObject("boar(Clone)");
    boar->Add<CapsuleCollider>();
    Frame();  // the model arrives later
    auto* renderer = NewObject("Body", boar->node())->Add<SkinnedRenderer>();
    // Gives the frames time to notice the renderer that was added late.
    for (int i = 0; i < 60; ++i) Frame();
    FrameData frame = Frame();
    // The wall and the boar's capsule. The renderer without a mesh doesn't count as a look, and
    // the label is the object's name without "(Clone)".
    ASSERT_EQ(frame.pieces.size(), 2u);
    const auto named =
        std::ranges::find_if(frame.pieces, [](auto& piece) { return bool(Look(piece).Find("label")); });
    ASSERT_NE(named, frame.pieces.end());
    EXPECT_EQ(Look(*named).At("label").As<std::string>(), "boar");
    // Hiding the renderer also hides the capsule that stands in for it, which leaves the wall.
    renderer->visible = false;
    EXPECT_EQ(Frame().pieces.size(), 1u);
    renderer->visible = true;
    renderer->mesh = std::make_shared<Mesh>();
    frame = Frame();
    // The mesh takes the place of the capsule, so the number is the same but the label is gone.
    EXPECT_EQ(frame.pieces.size(), 2u);
    EXPECT_TRUE(std::ranges::none_of(frame.pieces, [](auto& piece) { return bool(Look(piece).Find("label")); }));
}

TEST_F(ShownSceneTest, MaterialsOfEffectsTintAndBrighten) {
    MeshRenderer* thing = Thing("flame");
    thing->materials = {std::make_shared<Material>(Shader::Find("Effect/Additive"))};
    thing->materials[0]->Set("_TintColor", Color{1, 0.5f, 0, 0.5f});
    thing->materials[0]->Set("_Brightness", 2.0f);
    const Json look = Look(Frame().pieces.at(0));
    // Brightness multiplies the tint's red, green and blue, here 1 to 2 and 0.5 to 1, but not its
    // alpha. Values above 1 are kept.
    EXPECT_EQ(look.At("color").As<std::vector<double>>(), (std::vector<double>{2, 1, 0, 0.5}));
    EXPECT_TRUE(look.At("additive").As<bool>());
}

TEST_F(ShownSceneTest, ParticlesTakeTheColourOfTheirMaterial) {
    SceneObject* sparks = NewObject("sparks");
    sparks->Add<ParticleSystem>();
    EXPECT_FALSE(Look(Frame().pieces.at(0)).Find("tint"));
    sparks->Add<ParticleRenderer>()->materials = {std::make_shared<Material>(Shader::Find("Effect/Additive"))};
    sparks->Get<ParticleRenderer>()->materials[0]->SetColor({1, 0.5f, 0, 0});  // not yet visible
    // Unlike a transparent panel, particles with an alpha of 0 stay in the frame.
    EXPECT_EQ(Look(Frame().pieces.at(0)).At("tint").As<std::vector<double>>(),
              (std::vector<double>{1, 0.5, 0, 0}));
}

TEST_F(ShownSceneTest, EverythingOnAnObjectHasItsOpacity) {
    SceneObject* wall = Thing("wall")->object();
    wall->Add<ParticleSystem>();
    SceneObject* block = NewObject("block");  // shown by its collider
    block->Add<BoxCollider>();
    for (const float opacity : {1.0f, 0.5f}) {
        wall->opacity = block->opacity = opacity;
        const FrameData frame = Frame();
        // The mesh and the particles of the wall, and the collider of the block.
        EXPECT_EQ(frame.pieces.size(), 3u);
        for (const auto& piece : frame.pieces) EXPECT_EQ(Look(piece).Get("opacity", 1.0), double(opacity));
    }
}

TEST_F(ShownSceneTest, ThingsOfTheSameOrderFollowTheQueuesOfTheirMaterials) {
    MeshRenderer* thing = Thing("flame");
    thing->materials = {std::make_shared<Material>()};
    // The sent order is one number made of both values. The sorting order counts first, and the
    // queue decides among equals.
    const auto place = [&](int order, int queue) {
        thing->sortingOrder = order;
        thing->materials[0]->renderQueue = queue;
        return Look(Frame().pieces.at(0)).Get("order", 0.0);
    };
    EXPECT_EQ(place(0, 2000), place(0, -1));
    EXPECT_LT(place(0, 2999), place(0, 3000));
    EXPECT_LT(place(0, 3000), place(0, 3001));
    // Even a high queue must not reach the next order, or a thing could jump over one that is
    // sorted above it.
    EXPECT_LT(place(0, 5000), place(1, 2501));
}

TEST_F(ShownSceneTest, OnlyLightsInTheScenesOfPanelsBelongToThem) {
    SceneObject* view = NewObject("view");
    auto* eye = NewObject("Camera", view->node())->Add<Camera>();
    // The lamp is the only piece here, and it is destroyed at once so that the next call finds its
    // own lamp at 0.
    const auto reach = [&](Node* parent) {
        SceneObject* lamp = NewObject("lamp", parent);
        lamp->Add<Light>();
        const std::string only = Look(Frame().pieces.at(0)).Get("only", "");
        DestroyNow(lamp);
        return only;
    };
    EXPECT_EQ(reach(nullptr), "");
    EXPECT_EQ(reach(view->node()), "");  // a cutscene
    eye->target = NewRenderTexture("", 100, 100);
    EXPECT_EQ(reach(view->node()), "");  // a map with the camera of its minimap
    // A camera with a texture isn't enough to make a scene separate; this component is. Below a
    // panel, the camera's texture does suffice, as the object inPanel shows.
    view->Add<SmallScene>();
    EXPECT_EQ(reach(view->node()), "view");
    EXPECT_EQ(reach(nullptr), "");
    SceneObject* inPanel = NewObject("view", root->node());
    NewObject("Camera", inPanel->node())->Add<Camera>()->target = eye->target;
    EXPECT_EQ(reach(inPanel->node()), "view");
    // Outside of such a view, a lamp below the panels lights the panels and not the world.
    EXPECT_EQ(reach(root->node()), "panels");
}

TEST_F(ShownSceneTest, LightsWithARangeAndThoseInHandsAreLamps) {
    Figure();
    // A light without a range is sent with 0, unless it is in a hand, where it gets 12. A range of
    // its own is kept in both cases.
    for (const auto& [parent, range, shown] :
         {std::tuple<SceneObject*, float, double>(nullptr, 0, 0), {nullptr, 9, 9}, {grip, 0, 12}, {grip, 5, 5}}) {
        auto* light = NewObject("light", parent ? parent->node() : nullptr)->Add<Light>();
        light->range = range;
        const auto frame = Frame();
        const auto isLight = [](const auto& piece) { return Look(piece).Get("kind", "") == "light"; };
        EXPECT_EQ(Look(*std::ranges::find_if(frame.pieces, isLight)).Get("range", 0.0), shown) << range;
        DestroyNow(light->object());
    }
}

// Arrows hit the ball in a player's body, but the player looks like the capsule around it. A herb on a block of
// earth has only its own ball.
TEST_F(ShownSceneTest, BodiesStandInForFiguresWhoseOwnCollidersReportTouches) {
    const auto addBody = [](SceneObject* around, const char* name) {
        SceneObject* body = NewObject(name, around->node());
        // A trigger alone would not be shown. The renderer without a mesh beside it asks for
        // something to stand in.
        body->Add<SphereCollider>()->isTrigger = true;
        body->Add<MeshRenderer>();
    };
    SceneObject* player = NewObject("player");
    player->Add<CapsuleCollider>();
    addBody(player, "body");
    SceneObject* earth = NewObject("earth");
    earth->Add<BoxCollider>();
    earth->Add<MeshRenderer>()->mesh = std::make_shared<Mesh>();
    addBody(earth, "herb");
    std::set<std::string> labels;
    for (const ShownPiece& piece : Frame().pieces) labels.insert(Look(piece).Get("label", ""));
    // The empty label is the earth, which has a mesh. "body" must be missing, as the player's
    // capsule already stands in for it.
    EXPECT_EQ(labels, (std::set<std::string>{"", "herb", "player"}));
}

TEST_F(ShownSceneTest, HillsAreShownUnlessTheirObjectHasAMesh) {
    SceneObject* land = NewObject("land");
    auto* hills = land->Add<HeightCollider>();
    EXPECT_TRUE(Frame().pieces.empty());
    hills->columns = 3;
    // Seven heights in three columns make two complete rows, and the last height is dropped.
    hills->heights = {0, 1, 0, 0, 2, 0, 0};  // the second row is the last complete one
    hills->paint = {"0121", "9x"};
    hills->colors = {{1, 0, 0, 1}, {0, 1, 0, 1}};
    NewObject("tree", land->node())->Add<MeshRenderer>()->mesh = std::make_shared<Mesh>();
    const FrameData frame = Frame();
    ASSERT_EQ(frame.pieces.size(), 2u);
    std::string bytes;
    for (const ShownPiece& piece : frame.pieces)
        if (const auto file = ShownFiles::Find(Look(piece).At("mesh").As<std::string>());
            file && file->type == "application/x-hills")
            bytes = file->content;
    ASSERT_FALSE(bytes.empty());
    // One byte for each of the six points. "0121" gives 0, 1 and, as there is no colour 2, 0; its
    // fourth sign is beyond the columns. "9x" has two unknown signs and lacks a third, so all are
    // 0. The length is given because the text contains zeros.
    EXPECT_EQ(bytes.substr(bytes.size() - 6),
              std::string("\0\1\0\0\0\0", 6));  // unknown colours are the first one

    land->Add<MeshRenderer>()->mesh = std::make_shared<Mesh>();
    // The mesh on the land itself replaces the hills, whereas that of the tree, a child, did not.
    // Land and tree remain.
    EXPECT_EQ(Frame().pieces.size(), 2u);
}

// A lake below the hill, however large, doesn't show the hill.
TEST_F(ShownSceneTest, AHillWithALookOfItsOwnHasARendererThatIsSwitchedOff) {
    SceneObject* land = NewObject("land");
    auto* hills = land->Add<HeightCollider>();
    hills->columns = 3;
    hills->heights = {0, 0, 0, 0, 1, 0, 0, 0, 0};
    // The lake's box reaches beyond the hill on all sides, so its size alone could suggest that it
    // is the hill's look.
    Thing("lake", land)->mesh->vertices = {{-1, 0, -1}, {3, 1, 3}};
    EXPECT_EQ(Frame().pieces.size(), 2u);
    auto* own = land->Add<MeshRenderer>();
    EXPECT_EQ(Frame().pieces.size(), 2u);  // its mesh is missing
    own->SetEnabled(false);
    // Switched off, the renderer takes the hill away even without a mesh, and the lake is left.
    EXPECT_EQ(Frame().pieces.size(), 1u);
}

}  // namespace
