/*
 * Writes small content files and packages into a temporary folder, loads them through the asset
 * code and checks both the results and the logged errors. A test that reads the folder calls `Put`
 * first and `Use` after it, then asks `Assets` for a path and a kind; another `Use` makes changed
 * files be read afresh. `Door` and `Entry` are registered as classes so that templates can name
 * them and fill their fields. Where mistakes are expected, `ExpectErrors` states how many errors
 * the test should have logged, so a repeated message matters as much as a silent one.
 */
#include "engine/services/assets.h"

#include "engine/interface/rect_node.h"
#include "engine/objects/class.h"
#include "engine/objects/scene.h"
#include "engine/objects/template_file.h"
#include "engine/physics/physics.h"
#include "engine/services/json.h"
#include "engine/services/package.h"
#include "engine/show/audio.h"
#include "engine/show/clip_player.h"
#include "engine/show/figure_motions.h"
#include "engine/show/material.h"
#include "engine/show/mesh.h"
#include "engine/show/motion.h"
#include "engine/show/renderer.h"
#include "kit/model.h"
#include "kit/temp_folder.h"
#include "kit/world.h"

using namespace engine;
using namespace std::string_view_literals;

namespace {

// Gives templates a plain shared object to build from a JSON object, as in `"entries": [{"id":
// 7}]`. The registered constructor takes no arguments, and `id` is set afterwards.
struct Entry : Shared {
    int id = 0;
    static void Describe(Class<Entry>& c) { c.Name("TestEntry").Template("id", &Entry::id).Constructor<>(); }
};

// Has fields of many shapes that a template can fill: numbers, vectors, a colour, a curve,
// references to objects, nodes and components, lists, maps with number or text keys, and an asset.
struct Door : Component {
    float speed = 1;
    Vec3 way{0};
    Color paint;
    Curve ease;
    Ref<SceneObject> target;
    Ref<Node> hinge;
    Ref<Door> other;
    std::vector<Ref<Door>> all;
    std::vector<Vec2> points;
    std::vector<std::shared_ptr<Entry>> entries;
    std::map<int, std::string> names;
    std::map<std::string, Vec3> places;
    std::shared_ptr<Sprite> icon;
    // Registered as `Field` and not as `Template`, so a template that names it gets an error and
    // the value stays 0.
    int scratch = 0;
    static inline int woken = 0;
    // The sum shows how many doors woke and whether their fields were set by then. A door with the
    // template's `way` of [1, 2, 3] adds 100, one with the default adds 1, so 101 means one of
    // each.
    void OnWake() override { woken += way.y == 2 ? 100 : 1; }
    static void Describe(Class<Door>& c) {
        c.Name("TestDoor");
        MEMBERS(c, Template, speed, way, paint, ease, target, hinge, other, all, points, entries, names, places,
                icon);
        MEMBERS(c, Field, scratch);
    }
};

struct AssetsTest : World {
    void SetUp() override {
        World::SetUp();
        Classes().Add<Door>();
        Classes().Add<Entry>();
        // The counter is static and would otherwise carry the doors of the previous test into this
        // one.
        Door::woken = 0;
    }
    void Put(const std::string& path, std::string_view text) { WriteFileAtomically(folder / path, text); }
    // Has to follow the `Put` calls whose files a test wants to see. Tests that rewrite a file
    // under the same name call it again, or they would go on with the asset loaded before.
    void Use() { Assets::SetFolder(folder.Path()); }
    // Ends each message with a line break. A search text that ends in "\n" therefore also proves
    // that nothing follows it in the message.
    std::string Errors() const {
        std::string all;
        for (auto& line : log)
            if (line.kind == LogKind::Error) all += line.text + "\n";
        return all;
    }
    kit::TempFolder folder;
};

Bytes ToBytes(std::string_view text) { return {text.begin(), text.end()}; }

TEST_F(AssetsTest, BuiltInFilesAreFoundByTheirExactKindOnly) {
    Put("Lua/main.lua", "return 1");
    Put("Data/Maps/1001.xml", "<root/>");
    Put("UI/Icon/Sword.asset", R"({"kind": "sprite", "width": 64})");
    Put("UI/Icon/Sword.texture", R"({"width": 64, "height": 32})");
    Put("UI/Panel.sceneobject", "{}");
    Use();
    struct Case {
        const char* path;
        AssetKind kind;
        bool found;
    };
    // Upper and lower case, the direction of slashes and a missing extension make no difference,
    // but the kind does: `UI/Panel` is found as a template and not as text. Sword exists as a
    // sprite and as a texture under one path, so the kind picks the file. `Texture` accepts the
    // same file as `Texture2D`, while `Texture3D` and `RenderTexture` don't.
    for (auto [path, kind, found] :
         {Case{"lua/Main.lua", AssetKind::Text, true}, Case{"Lua/main", AssetKind::Text, true},
          Case{"Data\\Maps\\1001", AssetKind::Text, true}, Case{"Data/Maps/1002", AssetKind::Text, false},
          Case{"UI/Panel", AssetKind::Text, false}, Case{"ui/panel", AssetKind::Template, true},
          Case{"UI/Icon/Sword", AssetKind::Texture2D, true}, Case{"UI/Icon/Sword", AssetKind::Texture, true},
          Case{"UI/Icon/Sword", AssetKind::Texture3D, false},
          Case{"UI/Icon/Sword", AssetKind::RenderTexture, false}, Case{"UI/Icon/Sword", AssetKind::Sprite, true},
          Case{"UI/Icon/Sword", AssetKind::Other, true}, Case{"UI/Icon/Sword", AssetKind::Font, false},
          Case{"UI/Icon/Sword", AssetKind::Material, false}})
        EXPECT_EQ(Assets::Builtin(path, kind) != nullptr, found) << path << " " << ExtensionOf(kind);
    EXPECT_EQ(Assets::Builtin<Sprite>("UI/Icon/Sword")->width, 64);
    // Compares pointers: two spellings of a path give one shared asset, not two copies.
    EXPECT_EQ(Assets::Builtin("UI/Panel", AssetKind::Template), Assets::Builtin("ui/panel", AssetKind::Template));
}

TEST_F(AssetsTest, ClipFilesNameWhatFollowsTheirEnd) {
    // The first case names no wrap and shows the default, `Once`. The second shows that `"loop":
    // true` is a short form of `"wrap": "loop"`.
    const std::pair<const char*, ClipWrap> kCases[] = {
        {R"("length": 2)", ClipWrap::Once},      {R"("loop": true)", ClipWrap::Loop},
        {R"("wrap": "once")", ClipWrap::Once},   {R"("wrap": "loop")", ClipWrap::Loop},
        {R"("wrap": "clamp")", ClipWrap::Clamp}, {R"("wrap": "pingpong")", ClipWrap::PingPong}};
    // The index becomes the file name and the case's text replaces `{0}`, so case 1 writes
    // `1.asset` with `{"kind": "clip", "loop": true}`. The other braces of the pattern stay as
    // they are.
    for (std::size_t i = 0; i < std::size(kCases); ++i)
        Put(Format("{0}.asset", i), Format(R"({"kind": "clip", {0}})", kCases[i].first));
    // The words for `wrap` are case-sensitive, unlike paths. A wrong one refuses the whole clip
    // instead of falling back to the default.
    Put("typo.asset", R"({"kind": "clip", "wrap": "Loop"})");
    Use();
    for (std::size_t i = 0; i < std::size(kCases); ++i) {
        const auto clip = std::dynamic_pointer_cast<Clip>(Assets::Find(Format("{0}", i), AssetKind::Clip));
        ASSERT_TRUE(clip) << kCases[i].first;
        EXPECT_EQ(clip->wrap, kCases[i].second) << kCases[i].first;
        EXPECT_EQ(clip->name, ToText(i));
    }
    EXPECT_FALSE(Assets::Find("typo", AssetKind::Clip));
    ExpectErrors(1);
}

TEST_F(AssetsTest, TextBytesAreACopy) {
    TextAsset text(ToBytes("abc"));
    Bytes taken = text.Bytes();
    // Changes the returned bytes and then reads the asset again: callers may edit what they get
    // without altering an asset that others share.
    taken[0] = 'x';
    EXPECT_EQ(text.Text(), "abc");
}

TEST_F(AssetsTest, PackagesKeepOrderAndKindsAndTheirAssetsOutliveThem) {
    PackageWriter writer;
    // Added out of alphabetical order on purpose, since `Names` has to return the order of adding
    // and not a sorted one.
    writer.Add("b.text", AssetKind::Text, ToBytes("second"));
    writer.Add("a.text", AssetKind::Text, ToBytes("first"));
    writer.Add("hut.sceneobject", AssetKind::Template, ToBytes(R"({"children": [{"name": "Roof"}]})"));
    ASSERT_TRUE(writer.Save(folder / "p"));
    auto package = Package::Open(folder / "p");
    ASSERT_TRUE(package);
    EXPECT_EQ(package->Names(), (std::vector<std::string>{"b.text", "a.text", "hut.sceneobject"}));
    // The name exists but was stored as text, so asking for a template gives null, just as an
    // unknown name does.
    EXPECT_FALSE(package->Load("a.text", AssetKind::Template));
    EXPECT_FALSE(package->Load("c.text", AssetKind::Text));
    auto text = std::dynamic_pointer_cast<TextAsset>(package->Load("a.text", AssetKind::Text));
    auto hut = std::dynamic_pointer_cast<Template>(package->Load("hut.sceneobject", AssetKind::Template));
    package.reset();
    // The package is gone by now. Text and template must own what they need and not point into its
    // data.
    EXPECT_EQ(text->Text(), "first");
    EXPECT_TRUE(hut->Root()->node()->Child("Roof"));
    // The JSON gives the root no name, so it takes the file's name without the extension.
    EXPECT_EQ(hut->Root()->name, "hut");
}

TEST_F(AssetsTest, TruncatedAndDamagedPackagesAreRefused) {
    PackageWriter writer;
    writer.Add("a.text", AssetKind::Text, ToBytes("some bytes"));
    Bytes whole = writer.Finish();
    // Tries each shorter length, from the empty file up to one byte less than the whole, so that a
    // cut is noticed wherever it falls.
    for (std::size_t size = 0; size < whole.size(); ++size) {
        WriteFileAtomically(folder / "cut", Bytes(whole.begin(), whole.begin() + std::ptrdiff_t(size)));
        EXPECT_FALSE(Package::Open(folder / "cut")) << size;
    }
    Bytes manyEntries = whole;
    // This file keeps its full length and differs just in these bytes, so the refusal can't come
    // from a missing end.
    manyEntries[4] = manyEntries[7] = 0xff;
    WriteFileAtomically(folder / "many", manyEntries);
    EXPECT_FALSE(Package::Open(folder / "many"));
    EXPECT_FALSE(Package::Open(folder / "missing"));
    // One error for each of the cut files, whose number equals the size of the whole, and one each
    // for the altered and the absent file.
    ExpectErrors(int(whole.size()) + 2);
}

// References name a node by its path from the root: "" is the root itself and "Yard/Gate" its
// grandchild. Adding `class` points to a component of that node instead of the node. The root is
// inactive, which lets a test look at a copy's fields before `OnWake` runs.
constexpr std::string_view kHouse = R"({
  "tag": "npc", "layer": "monster", "active": false, "pos": [1, 2, 3], "rot": [0, 90, 0], "scale": [2, 2, 2],
  "components": [{"class": "TestDoor", "fields": {
      "speed": 3, "way": [1, 2, 3], "paint": [1, 0.5, 0], "ease": [[0, 0], [1, 4]],
      "target": {"node": "Yard"}, "hinge": {"node": ""}, "other": {"node": "Yard/Gate", "class": "TestDoor"},
      "all": [{"node": "", "class": "TestDoor"}, {"node": "Yard/Gate", "class": "TestDoor"}],
      "points": [[1, 2], [3, 4]], "entries": [{"id": 7}], "names": {"12": "twelve"},
      "places": {"top": [1, 2, 3]},
      "icon": {"asset": "UI/Icon/Sword", "kind": "sprite"}}}],
  "children": [{"name": "Yard", "children": [{"name": "Gate", "components": [{"class": "TestDoor", "enabled": false}]}]}]
})";

TEST_F(AssetsTest, CopiesOfTemplatesHaveTheirFieldsAndReferences) {
    Put("UI/Icon/Sword.asset", R"({"kind": "sprite"})");
    Put("House.sceneobject", kHouse);
    Use();
    auto house = Assets::Builtin<Template>("House");
    ASSERT_TRUE(house);
    SceneObject* copy = Instantiate(house->Root());
    EXPECT_EQ(copy->name, "House(Clone)");
    EXPECT_FALSE(copy->Active());
    // The copy starts inactive, so nothing has woken yet.
    EXPECT_EQ(Door::woken, 0);
    EXPECT_EQ(copy->tag, "npc");
    // The template names the layer "monster", and the object holds its number, 10.
    EXPECT_EQ(copy->layer, 10);
    EXPECT_TRUE(SameVector(copy->node()->position(), {1, 2, 3}));
    // A turn of 90 degrees about the y axis takes the forward direction from z to x.
    EXPECT_TRUE(SameVector(copy->node()->forward(), {1, 0, 0}));
    Node* gate = copy->node()->Child("Yard/Gate");
    auto* door = copy->Get<Door>();
    EXPECT_EQ(door->speed, 3);
    // The template gives three parts of the colour; the missing alpha becomes 1.
    EXPECT_EQ(door->paint, (Color{1, 0.5f, 0, 1}));
    // The pairs of a curve are time and value, so the key [1, 4] gives 4 at time 1.
    EXPECT_EQ(door->ease.At(1), 4);
    // References must lead to the copy's own parts. If they were copied unchanged, they would
    // still lead into the template, and these comparisons with nodes of `copy` would fail.
    EXPECT_EQ(door->target.Get(), gate->Parent()->Owner());
    EXPECT_EQ(door->hinge.Get(), copy->node());
    EXPECT_EQ(door->other.Get(), gate->Get<Door>());
    EXPECT_EQ(door->all, (std::vector<Ref<Door>>{door, gate->Get<Door>()}));
    EXPECT_EQ(door->points, (std::vector<Vec2>{{1, 2}, {3, 4}}));
    EXPECT_EQ(door->entries.at(0)->id, 7);
    // JSON keys are text, so "12" is turned into the number 12 for a map with `int` keys.
    EXPECT_EQ(door->names.at(12), "twelve");
    EXPECT_EQ(door->places.at("top"), Vec3(1, 2, 3));
    EXPECT_TRUE(door->icon);
    EXPECT_FALSE(gate->Get<Door>()->enabled());
    // Wakes the door on Gate as well, although that component is disabled: being disabled doesn't
    // hold back `OnWake`.
    copy->SetActive(true);
    // Fields are set before `OnWake`: the door whose `way` the template sets adds 100, the other one adds 1.
    EXPECT_EQ(Door::woken, 101);
}

TEST_F(AssetsTest, NestedTemplatesAreChangedInPlace) {
    Put("UI/Icon/Sword.asset", R"({"kind": "sprite"})");
    Put("House.sceneobject", kHouse);
    // `First` starts as a House and is then changed. Its TestDoor and Yard exist in House, so
    // those entries alter them; House has no AudioSource and no child called New, so those entries
    // add parts.
    Put("Street.sceneobject", R"({"children": [
        {"template": "House", "name": "First", "active": true,
         "components": [{"class": "TestDoor", "fields": {"speed": 9}}, {"class": "AudioSource"}, {"class": "AudioSource"}],
         "children": [{"name": "Yard", "tag": "boss"}, {"name": "New"}, {"name": "New"}]},
        {"template": "House"}]})");
    Use();
    auto street = Assets::Builtin<Template>("Street");
    ASSERT_TRUE(street);
    Node* first = street->Root()->node()->Child("First");
    EXPECT_EQ(first->Owner()->GetAll<Door>().size(), 1u);
    EXPECT_EQ(first->Get<Door>()->speed, 9);
    // Changing `speed` leaves the other fields alone, and the reference now leads to the Gate
    // inside `First`.
    EXPECT_EQ(first->Get<Door>()->other.Get(), first->Child("Yard/Gate")->Get<Door>());
    EXPECT_EQ(first->Child("Yard")->Owner()->tag, "boss");
    // Yard was already there and the two entries called New are both added, which makes three.
    EXPECT_EQ(first->ChildCount(), 3u);
    EXPECT_EQ(first->Owner()->GetAll<AudioSource>().size(), 2u);
    // The second House has no name of its own and takes the template's. Its speed is still 3, so
    // the change to `First` reached neither the House template nor its other use.
    EXPECT_EQ(street->Root()->node()->Child("House")->Get<Door>()->speed, 3);
    // `First` is active, yet its door hasn't woken: parts of a template stay asleep until a copy
    // is made.
    EXPECT_EQ(Door::woken, 0);

    // Several parts of the same name or class are changed in their order.
    Put("Town.sceneobject", R"({"template": "Street", "children": [{"name": "First",
        "components": [{"class": "AudioSource", "fields": {"volume": 0.25}},
                       {"class": "AudioSource", "fields": {"volume": 0.75}}],
        "children": [{"name": "New", "tag": "1"}, {"name": "New", "tag": "2"}, {"name": "New", "tag": "3"}]}]})");
    Use();
    const Node* changed = Assets::Builtin<Template>("Town")->Root()->node()->Child("First");
    const auto sounds = changed->Owner()->GetAll<AudioSource>();
    ASSERT_EQ(sounds.size(), 2u);
    EXPECT_EQ(sounds[0]->volume, 0.25f);
    EXPECT_EQ(sounds[1]->volume, 0.75f);
    ASSERT_EQ(changed->ChildCount(), 4u);
    // Child 0 is Yard, so the ones called New start at index 1 and their tags equal their indexes.
    for (std::size_t i = 1; i < 4; ++i) EXPECT_EQ(changed->ChildAt(i)->Owner()->tag, std::to_string(i));
}

TEST_F(AssetsTest, ErrorsNameFileAndObjectAndTheRestLoads) {
    // Holds twelve separate mistakes, among them a number in the list of children. One mistake
    // mustn't hide the next, and the parts that are right must still be there afterwards.
    Put("Bad.sceneobject",
        R"({"colour": 1, "components": [{"class": "Nothing"}, {"class": "TestDoor", "height": 2, "fields": {
        "speed": "fast", "width": 1, "target": {"node": "Nowhere"}, "way": [1], "scratch": 5}}],
        "children": [{"name": "A", "layer": "sky", "children": [{"name": "B", "template": "Missing"}]},
                     {"name": "Icon", "components": [{"class": "Image"}, {"class": "Button"}]}, 7]})");
    Put("Cut.sceneobject", R"({"name": )");
    Put("Loop.sceneobject", R"({"children": [{"template": "Loop"}]})");
    Use();
    auto bad = Assets::Builtin<Template>("Bad");
    ASSERT_TRUE(bad);
    EXPECT_EQ(bad->Root()->Get<Door>()->scratch, 0);
    // B stays as a plain object although its template is missing, so paths through it go on
    // working.
    EXPECT_TRUE(bad->Root()->node()->Child("A/B"));
    for (const char* part :
         {"the root: \"colour\"", "Nothing", ":TestDoor: \"height\": a component has no such key",
          ":TestDoor: \"speed\": ", "no field width", "scratch can't be set", "\"Nowhere\"", "\"way\"",
          "A: \"layer\"", "A/B: \"template\"", "Icon:Image: its object needs a \"rect\"", "\"children\"",
          "Bad.sceneobject"})
        EXPECT_NE(Errors().find(part), std::string::npos) << part << "\n" << Errors();
    EXPECT_FALSE(Assets::Builtin<Template>("Cut"));
    // Asks a second time on purpose: the failure is remembered, and the total below has room for
    // just one error from this file.
    EXPECT_FALSE(Assets::Builtin<Template>("Cut"));
    // A template that contains itself still loads; the inner use is reported and not followed, or
    // loading would have no end.
    EXPECT_TRUE(Assets::Builtin<Template>("Loop"));
    EXPECT_NE(Errors().find("contains itself"), std::string::npos);
    // Twelve errors come from Bad, one from Cut and two from Loop.
    ExpectErrors(12 + 1 + 2);
}

// Otherwise a misspelt key looks like one that was left out.
TEST_F(AssetsTest, UnknownKeysAreNamedAndTheRestLoads) {
    Put("Hare/body.asset",
        R"({"kind": "mesh", "parts": [{"name": "Head", "joint": 1, "blocks": [{}, {"colour": 1}]}]})");
    // Hop is not asked for below. Its unknown key comes to light because loading this clip loads
    // the motion it names.
    Put("Hare/run.asset", R"({"kind": "clip", "lenght": 2, "motion": "Hare/hop"})");
    Put("Hare/hop.asset", R"({"kind": "motion", "turn": {}})");
    Put("Hare/icon.asset", R"({"kind": "sprite", "widht": 9, "image": "Hare/none"})");
    Put("Hare/fur.mat", R"({"values": {"_MainTex": "Hare/none"}})");
    Put("Hare/red.asset", R"({"kind": "mesh", "parts": [{"name": "Tail", "blocks": [{}, {"color": "red"}]}]})");
    Use();
    for (const char* path : {"Hare/body", "Hare/run", "Hare/icon"})
        EXPECT_TRUE(Assets::Find(path, AssetKind::Other)) << path;
    EXPECT_TRUE(Assets::Find("Hare/fur", AssetKind::Material));
    // A wrong value weighs more than an unknown key: the body above loads with its misspelt keys,
    // but a colour that can't be read refuses the mesh.
    EXPECT_FALSE(Assets::Find("Hare/red", AssetKind::Mesh));
    // Blocks are counted from 1 in messages, so the red one, at index 1 of its list, is called
    // block 2.
    for (const char* line :
         {"body.asset: \"joint\": a part has no such key\n", "body.asset: \"colour\": a block has no such key\n",
          "run.asset: \"lenght\": a clip has no such key\n", "hop.asset: \"turn\": a motion has no such key\n",
          "icon.asset: \"widht\": a sprite has no such key\n", "icon.asset: there is no image Hare/none\n",
          "fur.mat: there is no Hare/none.texture\n",
          "red.asset: block 2 of \"Tail\": \"red\" is no colour such as #7c828a\n"})
        EXPECT_NE(Errors().find(line), std::string::npos) << line << Errors();
    ExpectErrors(8);
}

TEST_F(AssetsTest, ArtistsFilesGiveMeshesAndMotions) {
    kit::ModelMaker maker;
    // This accessor serves twice: as the corners of the triangle and as the positions that the
    // animation moves through.
    maker.Add({0, 0, 0, 1, 0, 0, 0, 1, 0}, "VEC3", 3);
    // The times of the animation's keys. The last one, 3, becomes the length of a clip that states
    // none itself.
    maker.Add({0, 1, 3}, "SCALAR", 3);
    const Bytes model = maker.Make(
        R"("scenes": [{"nodes": [0]}], "nodes": [{"name": "Sword", "mesh": 0, "children": [1]}, {"name": "Hammer", "mesh": 0}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0}}]}], "animations": [{"name": "Run",
         "channels": [{"sampler": 0, "target": {"node": 0, "path": "translation"}}], "samplers": [{"input": 1, "output": 0}]}])");
    WriteFileAtomically(folder / "Hero/hero.glb", model);
    Put("Hero/hero.png", "<svg/>");
    Put("Hero/hero.texture", R"({"image": "Hero/hero", "width": 8})");
    Put("Hero/body.asset", R"({"kind": "mesh", "file": "Hero/hero"})");
    Put("Hero/run.asset", R"({"kind": "clip", "motion": "Hero/running"})");
    Put("Hero/running.asset", R"({"kind": "motion", "file": "Hero/hero", "animation": "Run"})");
    Put("Hero/hat.asset", R"({"kind": "mesh", "file": "Hero/hat"})");
    Put("Hero/coat.asset", R"({"kind": "mesh", "file": "Hero/hero", "animations": "Hero/body"})");
    Put("Hero/boots.asset", R"({"kind": "mesh", "file": "Hero/hero", "animations": {"run": "Runs"}})");
    // "Hammer" names a node of the file and leaves it out; "Swrod" names none and is reported with
    // the names that exist.
    Put("Hero/belt.asset", R"({"kind": "mesh", "file": "Hero/hero", "without": ["Hammer", "Swrod"]})");
    // Names itself as the source of its animations, which can't be resolved while it is still
    // being loaded.
    Put("Hero/guard.asset", R"({"kind": "mesh", "file": "Hero/hero", "animations": "Hero/guard"})");
    Use();
    // Two nodes show the same triangle, so the mesh has 2 x 3 = 6 vertices.
    EXPECT_EQ(Assets::Builtin<Mesh>("Hero/body")->vertices.size(), 6u);
    EXPECT_EQ(Assets::Builtin<Clip>("Hero/run")->length, 3);  // as long as its motion
    EXPECT_EQ(Assets::Builtin<Texture>("Hero/hero")->bytes,
              ToBytes("<svg/>"));  // not the file with the same name
    EXPECT_FALSE(Assets::Builtin<Mesh>("Hero/hat"));
    EXPECT_NE(Errors().find("hat.asset: Hero/hat.glb is missing or damaged"), std::string::npos) << Errors();
    // Equal pointers: coat takes the motions of body and doesn't read its own set from the file.
    EXPECT_EQ(Assets::Builtin<Mesh>("Hero/coat")->motions, Assets::Builtin<Mesh>("Hero/body")->motions);
    EXPECT_TRUE(Assets::Builtin<Mesh>("Hero/boots"));
    EXPECT_NE(Errors().find(R"(boots.asset: "animations": the file has no "Runs", only these: Run)"),
              std::string::npos)
        << Errors();
    // Without Hammer the three vertices of Sword remain; the misspelt name doesn't stop the right
    // one from being left out.
    EXPECT_EQ(Assets::Builtin<Mesh>("Hero/belt")->vertices.size(), 3u);
    EXPECT_NE(Errors().find("the file has no \"Swrod\", only these: Sword, Hammer\n"), std::string::npos)
        << Errors();
    EXPECT_TRUE(Assets::Builtin<Mesh>("Hero/guard")->motions);  // moves like others
    EXPECT_NE(Errors().find("guard.asset: there is no mesh Hero/guard"), std::string::npos) << Errors();
    ExpectErrors(5);
}

TEST_F(AssetsTest, PicturesHideSourcesButNotTheDataOfTheGame) {
    // Writes each file's own name into it, so the loaded text tells which of two files with the
    // same path was chosen.
    for (const char* file : {"Map/grid.bytes", "Map/grid.png", "Map/tiles.json", "Map/tiles.png"}) Put(file, file);
    Use();
    EXPECT_EQ(Assets::Builtin<TextAsset>("Map/grid")->Text(), "Map/grid.bytes");
    // Here the picture wins over the .json file, whereas above the .bytes file wins over the
    // picture.
    EXPECT_EQ(Assets::Builtin<TextAsset>("Map/tiles")->Text(), "Map/tiles.png");
}

// Kits have hundreds of models. Scenery shows them without an asset file for each of them.
TEST_F(AssetsTest, SceneryNamesArtistsFilesItself) {
    kit::ModelMaker maker;
    // The corners are (0, 0, 0), (-2, 0, 0) and (0, 3, 1). They have a different extent on each
    // axis, so a mixed-up axis or sign would show in the collider's box.
    maker.Add({0, 0, 0, -2, 0, 0, 0, 3, 1}, "VEC3", 3);
    WriteFileAtomically(folder / "Inn/barrel.glb",
                        maker.Make(R"("scenes": [{"nodes": [0]}], "nodes": [{"mesh": 0}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0}}]}])"));
    for (const char* file : {"Inn/barrel.sceneobject", "Inn/cask.sceneobject"})
        Put(file, R"({"components": [
            {"class": "MeshRenderer", "fields": {"mesh": {"asset": "Inn/barrel", "kind": "model"}}},
            {"class": "BoxCollider", "fields": {"mesh": {"asset": "Inn/barrel", "kind": "model"}}}]})");
    Put("Inn/mug.sceneobject", R"({"components": [{"class": "BoxCollider", "fields": {"mesh": {"asset": "Inn/mug",
        "kind": "model"}}}]})");
    // Only a .gltf file exists, and that isn't loaded as a model. Its capital M shows that the
    // message below gives the path as it is on disk, not as the template spells it.
    Put("Inn/Mug.gltf", "{}");
    Use();
    const auto barrel = Assets::Builtin<Template>("Inn/barrel"), cask = Assets::Builtin<Template>("Inn/cask");
    const SceneObject* copy = Instantiate(barrel->Root());
    EXPECT_EQ(copy->Get<MeshRenderer>()->mesh->vertices.size(), 3u);
    // Two templates that name one model share a single mesh.
    EXPECT_EQ(copy->Get<MeshRenderer>()->mesh, cask->Root()->Get<MeshRenderer>()->mesh);
    // The x axis is mirrored on loading: -2 to 0 in the file becomes 0 to 2, with its middle at 1.
    // The y range 0 to 3 and the z range 0 to 1 stay, which gives 1.5 and 0.5.
    EXPECT_EQ(copy->Get<BoxCollider>()->center, Vec3(1, 1.5f, 0.5f));
    EXPECT_EQ(copy->Get<BoxCollider>()->size, Vec3(2, 3, 1));
    // Without its model the collider stays in place and keeps a size of 1.
    EXPECT_EQ(Assets::Builtin<Template>("Inn/mug")->Root()->Get<BoxCollider>()->size, Vec3(1));
    EXPECT_NE(Errors().find("mug.sceneobject: there is no model Inn/mug. Make it: npx --yes @gltf-transform/cli "
                            "copy \""),
              std::string::npos)
        << Errors();
    EXPECT_NE(Errors().find("Inn/Mug.gltf\" \""), std::string::npos) << Errors();
    ExpectErrors(1);
}

TEST_F(AssetsTest, ArtistsFilesMayHaveAnotherSizeAndDirection) {
    kit::ModelMaker maker;
    maker.Add({0, 0, 0, 1, 0, 0, 0, 1, 0}, "VEC3", 3);
    maker.Add({0, 1, 3}, "SCALAR", 3);
    // The animation is called "Rig|Run" here and is asked for as "Run" below, so the part after
    // the bar is enough to find it.
    WriteFileAtomically(folder / "giant.glb", maker.Make(R"("scenes": [{"nodes": [0]}], "nodes": [{"mesh": 0}],
        "meshes": [{"primitives": [{"attributes": {"POSITION": 0}}]}], "animations": [{"name": "Rig|Run",
         "channels": [{"sampler": 0, "target": {"node": 0, "path": "translation"}}], "samplers": [{"input": 1, "output": 0}]}])"));
    constexpr const char* kSmall = R"({"kind": "{0}", "file": "giant", "scale": 0.5, "rot": [0, 180, 0]{1}})";
    Put("body.asset", Format(kSmall, "mesh", ""));
    Put("running.asset", Format(kSmall, "motion", R"(, "animation": "Run")"));
    Use();
    const auto mesh = Assets::Builtin<Mesh>("body");
    // The corner has x = 1 in the file. Mirroring makes it -1, the scale -0.5 and the half turn
    // about y 0.5.
    EXPECT_LT(Distance(mesh->vertices.at(1), Vec3(0.5f, 0, 0)), 1e-6f);
    Clip clip;
    // This clip has just a name. The mesh finds the motion by it, and "run" matches "Run" in spite
    // of the capital.
    clip.name = "run";
    // A motion can be reached through the mesh or through its own asset, and both ways must apply
    // scale and turn. At time 1 the file's position is (1, 0, 0), which becomes 0.5 as the corner
    // did; if one way left this out, the figure would move at another size than it is drawn.
    for (const auto& motion :
         {mesh->motions->Of(clip).motion, std::shared_ptr<const Motion>(Assets::Builtin<Motion>("running"))})
        EXPECT_LT(Distance(motion->moves.at(0).At(1), Vec3(0.5f, 0, 0)), 1e-3f);
}

// Hundreds of houses may show the same file.
TEST_F(AssetsTest, ADamagedModelIsReadOnce) {
    WriteFileAtomically(folder / "house.glb", kit::ModelMaker().Make(R"("scenes": [])"));
    Use();
    // The failure is kept like a result, so three requests log one error.
    for (int i = 0; i < 3; ++i) EXPECT_FALSE(Assets::FindModel("house"));
    ExpectErrors(1);
}

// Kits write names in many ways, and have sources beside the pictures. No model may show what is outside of the
// content.
TEST_F(AssetsTest, ModelsFindTheirPicturesBesideThem) {
    const kit::TempFolder outside;
    WriteFileAtomically(outside / "secret.png", "<svg/>");
    // Has the same path as the picture apart from the extension and must not be taken in its
    // place.
    Put("Kit/Textures/color map.blend", "source");
    Put("Kit/Textures/color map.png", "<svg/>");
    // The content decides what counts as a picture, not the extension: the "<svg/>" above passes
    // under .png and this text doesn't.
    Put("Kit/flag.png", "TGA");
    Use();
    kit::ModelMaker maker;
    maker.Add({0, 0, 0, 1, 0, 0, 0, 1, 0}, "VEC3", 3);
    // Writes the model again with the given `uri`, loads it and returns the bytes of its picture,
    // which are empty if none was found. `Dump` adds the quotes and escapes the backslashes,
    // without which the JSON would be broken. The inner `Use` is needed because the path is the
    // same in each call.
    const auto picture = [&](const std::string& uri) {
        const Bytes model = maker.Make(Format(R"("scenes": [{"nodes": [0]}], "nodes": [{"mesh": 0}],
            "meshes": [{"primitives": [{"attributes": {"POSITION": 0}, "material": 0}]}],
            "materials": [{"pbrMetallicRoughness": {"baseColorTexture": {"index": 0}}}],
            "textures": [{"source": 0}], "images": [{"uri": {0}}])",
                                              Json(uri).Dump()));
        WriteFileAtomically(folder / "Kit/house.glb", model);
        Put("Kit/house.asset", R"({"kind": "mesh", "file": "Kit/house"})");
        Use();
        const auto mesh = Assets::Builtin<Mesh>("Kit/house");
        const Bytes& bytes = mesh->surfaces.at(0).picture->bytes;
        return std::string(bytes.begin(), bytes.end());
    };
    // These cover a plain path, backslashes with an encoded space, a way out of the model's folder
    // and back in with other capitals, and a picture held in the `uri` itself.
    for (const char* uri : {"Textures/color map.png", "Textures\\color%20map.png",
                            "./../kit/Textures/Color%20Map.PNG", "data:image/svg+xml;base64,PHN2Zy8+"})
        EXPECT_EQ(picture(uri), "<svg/>") << uri;
    const std::string secret = outside / "secret.png";
    // The picture exists at `secret`, so an empty result means that it was refused and not that it
    // was absent. The forms are an absolute path, a file address and two paths that climb upwards
    // first.
    for (const std::string& uri : {secret, "file://" + secret, "../.." + secret, "../../../../../.." + secret})
        EXPECT_EQ(picture(uri), "") << uri;
    EXPECT_NE(Errors().find("Kit/house.glb: there is no picture "), std::string::npos) << Errors();
    // The bytes are kept even though their format is reported as wrong.
    EXPECT_EQ(picture("flag.png"), "TGA");
    EXPECT_NE(Errors().find("Kit/house.glb: its picture  isn't a PNG, JPEG"), std::string::npos) << Errors();
    // Four pictures that weren't found and one of the wrong format.
    ExpectErrors(5);
}

TEST_F(AssetsTest, ABorderLeavesRoomInItsPicture) {
    // The start of a PNG, whose header gives the width 0x30 = 48 and the height 0x20 = 32. The
    // `sv` suffix keeps the zero bytes; a plain literal would end at the first of them.
    Put("frame.png", "\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\x30\0\0\0\x20"sv);
    Put("drawing.svg", "<svg/>");
    struct Case {
        const char* fields;
        // The defaults describe a refused border: the sprite keeps the picture's size of 48 x 32
        // and has no border.
        Vec2 size{48, 32};
        std::array<float, 4> border{};
    };
    // The first and third widths share the sprite's width, the second and fourth its height, and
    // something must be left between them. 16 + 17 = 33 fits into 48, but 24 + 24 = 48 leaves
    // nothing, and neither does 16 + 16 = 32 of the height. A stated size counts instead of the
    // picture's. A negative width, a list that is too short and a drawing of unknown size are
    // refused as well.
    const Case cases[] = {
        {R"("image": "frame", "border": [16, 8, 17, 9])", {48, 32}, {16, 8, 17, 9}},
        {R"("image": "frame", "width": 24, "height": 16, "border": [1, 2, 3, 4.5])", {24, 16}, {1, 2, 3, 4.5}},
        {R"("image": "drawing", "width": 9, "height": 9, "border": [4, 4, 4, 4])", {9, 9}, {4, 4, 4, 4}},
        {R"("image": "frame", "border": [24, 0, 24, 0])"},
        {R"("image": "frame", "border": [8, 16, 8, 16])"},
        {R"("image": "frame", "border": [8, 8, -1, 8])"},
        {R"("image": "frame", "border": [8])"},
        {R"("image": "drawing", "border": [1, 1, 1, 1])", {0, 0}}};
    int mistakes = 0;
    for (const auto& [fields, size, border] : cases) {
        Put("frame.asset", Format(R"({"kind": "sprite", {0}})", fields));
        Use();
        const auto sprite = Assets::Builtin<Sprite>("frame");
        ASSERT_TRUE(sprite) << fields;
        EXPECT_EQ(Vec2(sprite->width, sprite->height), size) << fields;
        EXPECT_EQ(sprite->border, border) << fields;
        // A case that expects no border is one that must be reported, so the number of errors
        // follows the table when cases are added.
        if (border == std::array<float, 4>{}) ++mistakes;
    }
    EXPECT_NE(Errors().find("frame.asset: a \"border\" names the widths of"), std::string::npos) << Errors();
    ExpectErrors(mistakes);
}

TEST_F(AssetsTest, FontsNameTheNextOne) {
    Put("title.otf", "OTTO");
    Put("title.asset", R"({"kind": "font", "font": "title", "next": "chinese"})");
    // The file is found, but its content is a collection of fonts, which isn't among the accepted
    // formats.
    Put("chinese.ttc", "ttcf");
    Put("chinese.asset", R"({"kind": "font", "font": "chinese"})");
    Use();
    const auto font = Assets::Builtin<Font>("title");
    EXPECT_EQ(font->bytes, ToBytes("OTTO"));
    EXPECT_EQ(font->next, Assets::Builtin<Font>("chinese"));
    EXPECT_NE(Errors().find("chinese.asset: chinese isn't a font (.ttf, .otf or .woff2)"), std::string::npos)
        << Errors();
    // The second font is asked for through `next` and then directly, yet it is reported once.
    ExpectErrors(1);
}

TEST_F(AssetsTest, NamesOfPicturesHaveNoExtension) {
    Put("hero.png", "<svg/>");
    Put("hero.texture", R"({"image": "hero.png"})");
    Put("hero.mat", R"({"values": {"_MainTex": "hero.png"}})");
    Use();
    // The results don't matter here; both assets are loaded for the errors they log.
    Assets::Builtin<Texture>("hero");
    Assets::Builtin<Material>("hero");
    EXPECT_NE(Errors().find("hero.texture: leave out the extension of hero.png"), std::string::npos) << Errors();
    // A material names a texture and not a picture, so the extension is taken as part of the name
    // and the message shows it doubled.
    EXPECT_NE(Errors().find("hero.mat: there is no hero.png.texture"), std::string::npos) << Errors();
    ExpectErrors(2);
}

TEST_F(AssetsTest, AMissingClipDoesntTakeTheOthersAlong) {
    Put("run.asset", R"({"kind": "clip"})");
    Put("Hare.sceneobject",
        R"({"components": [{"class": "ClipPlayer", "fields": {"defaultClip": {"asset": "hop", "kind": "clip"},
        "clips": [{"asset": "hop", "kind": "clip"}, {"asset": "run", "kind": "clip"}]}}]})");
    Use();
    const auto hare = Assets::Builtin<Template>("Hare");
    const auto& clips = hare->Root()->Get<ClipPlayer>()->clips;
    // The missing clip is dropped from the list and not kept as an empty entry, so code that goes
    // through the clips needs no check for null on its account.
    ASSERT_EQ(clips.size(), 1u);
    EXPECT_EQ(clips[0]->name, "run");
    EXPECT_NE(Errors().find("Hare.sceneobject: there is no clip hop"), std::string::npos) << Errors();
    // The clip hop is missing in two places, as the default and in the list, and both are
    // reported.
    ExpectErrors(2);
}

// The client downloads such a package again.
TEST_F(AssetsTest, FaultsInPackagesAreReportedWithTheirFile) {
    std::vector<std::string> faulty;
    // The callback is shared by the whole program and refers to a local list, so it must be taken
    // off again before the test ends.
    Assets::packageFault = [&](const std::string& file) { faulty.push_back(file); };
    PackageWriter writer;
    writer.Add("a.sceneobject", AssetKind::Template, ToBytes("{"));
    writer.Add("assets/maps/city.scene", AssetKind::Scene, ToBytes(R"({"colour": 1})"));
    writer.Add("assets/resources/house.glb", AssetKind::Model, kit::ModelMaker().Make(R"("scenes": [])"));
    writer.Save(folder / "p");
    Put("Bad.sceneobject", "{");
    Use();
    EXPECT_FALSE(Assets::Builtin<Template>("Bad"));
    // A damaged file in the folder is logged as an error, but it belongs to no package and the
    // callback stays silent.
    EXPECT_TRUE(faulty.empty());
    // Held until the end of the test, since the model and the scene below are looked up in open
    // packages.
    const auto package = Package::Open(folder / "p");
    // Loading the damaged template twice gives one report.
    for (int i = 0; i < 2; ++i) EXPECT_FALSE(package->Load("a.sceneobject", AssetKind::Template));
    EXPECT_FALSE(Assets::FindModel("house"));
    LoadScene("City");
    Step();
    // One report each for the template, the model and the scene. An unknown key is enough for the
    // scene to count. The fourth error logged comes from the file in the folder.
    EXPECT_EQ(faulty, std::vector<std::string>(3, (folder / "p").string()));
    Assets::packageFault = nullptr;
    ExpectErrors(4);
}

TEST_F(AssetsTest, MaterialsAndSpritesReferToTheirTextures) {
    Put("UI/Sword.texture", R"({"width": 64, "height": 32})");
    Put("UI/Sword.asset", R"({"kind": "sprite", "texture": "UI/Sword"})");
    Put("Steel.mat", R"({"shader": "Diffuse", "values": {
        "_Color": [1, 0.5, 0, 1], "_Offset": [1, 2, 3, 4], "_MainTex": "UI/Sword", "_Gloss": 0.5}})");
    Use();
    const auto texture = Assets::Builtin<Texture>("UI/Sword");
    ASSERT_TRUE(texture);
    // The sprite refers to the very texture that was loaded above, not to a second copy.
    EXPECT_EQ(Assets::Builtin<Sprite>("UI/Sword")->texture, texture);
    const auto steel = Assets::Builtin<Material>("Steel");
    EXPECT_EQ(steel->name, "Steel");
    EXPECT_EQ(steel->color(), (Color{1, 0.5f, 0, 1}));
    // Four numbers serve as a colour or as a vector, depending on how the property is read.
    EXPECT_EQ(steel->GetVector("_Offset"), Vec4(1, 2, 3, 4));
    EXPECT_EQ(steel->GetTexture("_MainTex"), texture);
    EXPECT_EQ(steel->GetFloat("_Gloss"), 0.5f);
}

TEST_F(AssetsTest, ScenesAreLoadedFromFilesAndOpenPackages) {
    Put("Maps/City.scene", R"({"children": [
        {"name": "Ground", "components": [{"class": "TestDoor", "fields": {
            "way": [1, 2, 3], "other": {"node": "B/C", "class": "TestDoor"}}}]},
        {"name": "B", "children": [{"name": "C", "components": [{"class": "TestDoor"}]}]}]})");
    Use();
    // A scene is asked for by its bare name; the folder Maps isn't part of it.
    LoadScene("City");
    Step();
    EXPECT_EQ(ActiveScene(), "City");
    ASSERT_TRUE(Find("Ground"));
    // A scene has no root of its own in paths, so a reference begins with the name of a top-level
    // object: "B/C".
    EXPECT_EQ(Find("Ground")->Get<Door>()->other.Get(), Find("B/C")->Get<Door>());
    EXPECT_EQ(Door::woken, 101);  // also in scenes, fields are set before `OnWake`

    PackageWriter writer;
    writer.Add("assets/maps/city.scene", AssetKind::Scene, ToBytes(R"({"children": [{"name": "Newer"}]})"));
    writer.Save(folder / "city");
    auto package = Package::Open(folder / "city");
    // The scene file in the folder still exists, but the open package comes first, and its
    // lower-case name matches as well.
    LoadScene("City");
    Step();
    EXPECT_TRUE(Find("Newer"));
}

TEST_F(AssetsTest, RectanglesArePlacedByTheirAnchors) {
    // Read straight from text, so this test needs neither a file nor `Use`.
    auto panel = ReadTemplate(R"({"rect": {"size": [200, 100]}, "children": [
        {"name": "Fill", "rect": {"anchorMin": [0, 0], "anchorMax": [1, 1], "size": [-20, -10]}},
        {"name": "Corner", "rect": {"anchorMin": [1, 0], "anchorMax": [1, 0], "pivot": [1, 0], "pos": [-5, 5], "size": [30, 10]}}]})",
                              "Panel", "test");
    SceneObject* copy = Instantiate(panel->Root());
    auto* fill = dynamic_cast<RectNode*>(copy->node()->Child("Fill"));
    ASSERT_TRUE(fill);
    // The anchors span the whole panel, and `size` is added to that span: 200 - 20 = 180 and 100 -
    // 10 = 90.
    EXPECT_EQ(fill->size(), Vec2(180, 90));
    // These corners are measured from their anchors, which is why the upper right one is negative
    // when it lies inside the panel.
    EXPECT_EQ(fill->lowerLeft(), Vec2(10, 5));
    EXPECT_EQ(fill->upperRight(), Vec2(-10, -5));
    auto* corner = dynamic_cast<RectNode*>(copy->node()->Child("Corner"));
    // The panel's middle is its origin, so its lower right corner, the anchor, is at (100, -50).
    // Adding the position (-5, 5) gives (95, -45).
    EXPECT_EQ(corner->position(), Vec3(95, -45, 0));
    // The pivot [1, 0] is the rectangle's lower right corner, so it reaches 30 to the left, from
    // 95 to 65, and 10 up, from -45 to -35.
    EXPECT_EQ(corner->WorldCorners()[0], Vec3(65, -45, 0));
    EXPECT_EQ(corner->WorldCorners()[2], Vec3(95, -35, 0));
    // Moves one corner while the opposite one stays at (-5, 15), so the size becomes -5 + 45 = 40
    // by 15 - 0 = 15.
    corner->SetLowerLeft({-45, 0});
    EXPECT_EQ(corner->upperRight(), Vec2(-5, 15));
    EXPECT_EQ(corner->sizeDelta(), Vec2(40, 15));
    corner->SetPosition({0, 0, 0});
    // The position is now the panel's middle, and seen from the anchor at (100, -50) that is
    // (-100, 50).
    EXPECT_EQ(corner->anchoredPosition(), Vec2(-100, 50));
    corner->SetSize({10, 10});
    EXPECT_EQ(corner->size(), Vec2(10, 10));
}

TEST_F(AssetsTest, ShadersAreFoundByTheirShortNames) {
    auto shader = Shader::Find("Transparent/Diffuse");
    ASSERT_TRUE(shader);
    // The lookup adds the prefix, and the shader keeps its full name. Code that compares names
    // must expect the long form.
    EXPECT_EQ(shader->name, "Legacy Shaders/Transparent/Diffuse");
    EXPECT_FALSE(Shader::Find("No/Such"));
    Material material(shader);
    EXPECT_TRUE(material.HasProperty("_Color"));
    EXPECT_FALSE(material.HasProperty("_BobyColor"));
    material.SetColor({1, 0, 0, 0.5f});
    // The copy takes over values that were set on the material, not just its shader.
    EXPECT_EQ(material.Copy()->color().a, 0.5f);
    // Reading a colour as a single number gives 0 and not one of its parts.
    EXPECT_EQ(material.GetFloat("_Color"), 0);
}

}  // namespace
