/*
 * Checks how panels, texts and effects are described for the screen: their order, places, clips,
 * colours and the control that gets their presses. The tests build objects below the stage's root,
 * take a frame and parse the JSON looks of its elements, which are listed from back to front.
 * Frame() steps the engine, so helpers that call it, such as Reds(), Kinds() and the small
 * lambdas, look at a new frame with each call. Effects appear twice in a frame: as pieces, and as
 * a view among the elements whose texture a camera fills with those pieces.
 */
#include <algorithm>

#include "engine/interface/pointer_hits.h"
#include "engine/screen/shown.h"
#include "engine/screen/shown_files.h"
#include "engine/screen/text_lines.h"
#include "engine/show/picture.h"
#include "engine/show/renderer.h"

using namespace engine;

namespace {

struct ShownInterfaceTest : Shown {
    // The elements by their colour's red channel, from back to front.
    std::vector<int> Reds() {
        std::vector<int> reds;
        // Colours are written as "#rrggbbaa", so the two digits after the # are red. Red(2) stores
        // 2 / 255, which comes back as "02".
        for (const auto& element : Frame().elements)
            reds.push_back(std::stoi(Look(element).At("color").As<std::string>().substr(1, 2), nullptr, 16));
        return reds;
    }
    SceneObject* Red(int red, SceneObject* parent, Vec2 size = Vec2(50)) {
        SceneObject* element = Element("element", parent, size);
        element->Get<Image>()->color = {float(red) / 255, 0, 0, 1};
        return element;
    }
};

TEST_F(ShownInterfaceTest, ElementsAreWhereTouchesFindThem) {
    SceneObject* button = Element("button", root, {100, 40}, {60, 30});
    button->node()->SetLocalEulerAngles({0, 0, 90});
    const auto element = Frame().elements.at(0);
    const auto rect = Look(element).At("rect").As<std::vector<float>>();
    const auto& m = element.matrix;
    // Both points lie just inside opposite corners. They are 0.48 of the width away from the
    // middle, so going 20 percent further out gives 0.576, beyond the edge at 0.5.
    for (const Vec2& share : {Vec2(0.02f, 0.1f), Vec2(0.98f, 0.9f)}) {
        const Vec2 at(rect[0] + rect[2] * share.x, rect[1] + rect[3] * share.y);
        // The matrix holds the x axis, the y axis and the origin, two numbers each. It leads to
        // pixels with y pointing down, whereas HitsAt counts y upwards, hence the 500 - y below.
        const Vec2 pixel(m[0] * at.x + m[2] * at.y + m[4], m[1] * at.x + m[3] * at.y + m[5]);
        const auto hits = HitsAt({pixel.x, 500 - pixel.y});
        ASSERT_EQ(hits.size(), 1u) << pixel.x << ' ' << pixel.y;
        // (620, 190) is the middle of the button: at two pixels per unit, its position (60, 30) is
        // 120 pixels right of and 60 above the middle of the screen, (500, 250).
        const Vec2 outside = pixel + (pixel - Vec2(620, 190)) * 0.2f;
        EXPECT_TRUE(HitsAt({outside.x, 500 - outside.y}).empty());
    }
}

TEST_F(ShownInterfaceTest, LaterAndHigherOnesCoverOthers) {
    Red(1, root);
    SceneObject* raised = Red(2, root);
    Red(3, root);
    EXPECT_EQ(Reds(), (std::vector{1, 2, 3}));
    // A canvas with its own order lifts the whole branch: 2 moves past its later sibling 3, and
    // the child 4, added afterwards, goes along with it.
    auto* own = raised->Add<Canvas>();
    own->overrideSorting = true;
    own->sortingOrder = 5;
    Red(4, raised);
    EXPECT_EQ(Reds(), (std::vector{1, 3, 2, 4}));
}

// Here the camera of the interface clears only depth, which lets effects appear as views between
// the panels. With Clear::Sky there are no such views, as the end of the first test shows.
struct ShownEffects : ShownInterfaceTest {
    void SetUp() override {
        ShownInterfaceTest::SetUp();
        camera->clear = Camera::Clear::Depth;
    }
    MeshRenderer* Effect(SceneObject* parent, int order) {
        auto* effect = NewObject("effect", parent->node())->Add<MeshRenderer>();
        effect->mesh = std::make_shared<Mesh>();
        effect->sortingOrder = order;
        effect->materials = {std::make_shared<Material>()};
        return effect;
    }
    // Lists the kinds from back to front, with a space after each one, also after the last.
    std::string Kinds() {
        std::string kinds;
        for (const auto& element : Frame().elements) kinds += Look(element).At("kind").As<std::string>() + ' ';
        return kinds;
    }
    // Returns the layers that a picture of effects shows.
    static std::uint32_t LayersOf(const FrameData& frame, const Json& view) {
        // The settings are pairs of a name and a JSON text. A view and the camera that fills it
        // are matched by the number of their texture.
        const auto cameras =
            std::ranges::find(frame.settings, "cameras", [](auto& setting) { return setting.first; });
        const Json list = Json::Parse(*cameras->second);
        // A mask of layers may use all 32 bits, which is too much for an int, but a double holds
        // it exactly.
        for (const Json& camera : list.Items())
            if (camera.At("target").As<int>() == view.At("texture").As<int>())
                return std::uint32_t(camera.At("layers").As<double>());
        // No camera draws into this texture, so nothing can be seen in it.
        return 0;
    }
};

TEST_F(ShownEffects, LieBetweenThePanelsByTheirOrder) {
    Red(1, root);
    auto* dialog = Red(2, root)->Add<Canvas>();
    dialog->overrideSorting = true;
    dialog->sortingOrder = 5;
    EXPECT_EQ(Kinds(), "box box ");
    Effect(root, 3);
    EXPECT_EQ(Kinds(), "box view box ");
    MeshRenderer* coin = Effect(root, 7);
    EXPECT_EQ(Kinds(), "box view box view ");
    const FrameData frame = Frame();
    std::uint32_t seen = 0;
    // The views are at 1 and 3, between the boxes. Each must show exactly one of the two effects
    // and share no layer with the other; if it did, the coin would also appear in the picture
    // behind the dialog.
    for (const std::size_t i : {1, 3}) {
        const std::uint32_t layers = LayersOf(frame, Look(frame.elements[i]));
        EXPECT_EQ(std::ranges::count_if(
                      frame.pieces,
                      [&](auto& piece) { return LayerBit(Look(piece).At("layer").template As<int>()) & layers; }),
                  1);
        EXPECT_EQ(seen & layers, 0u);
        seen |= layers;
    }
    // Both effects now have order 3 with no panel between them, so one view is enough for them.
    coin->sortingOrder = 3;
    EXPECT_EQ(Kinds(), "box view box ");
    camera->clear = Camera::Clear::Sky;  // it shows the world, which lies behind the interface
    EXPECT_EQ(Kinds(), "box box ");
}

TEST_F(ShownEffects, HaveTheOrderOfTheirRendererOrParticles) {
    Red(1, root);
    SceneObject* sparks = NewObject("sparks", root->node());
    sparks->Add<ParticleSystem>()->sortingOrder = 3;
    EXPECT_EQ(Kinds(), "box view ");
    Effect(root, 3);
    EXPECT_EQ(Kinds(), "box view ") << "one picture for both";
    // The order of the renderer replaces that of the particle system: the sparks go from 3 to -3,
    // behind the box, and leave the other effect alone in its view.
    sparks->Add<ParticleRenderer>()->sortingOrder = -3;
    EXPECT_EQ(Kinds(), "view box view ");
}

// Each effect has the order of the panel.
TEST_F(ShownEffects, LieBeforeTheirPanelWhenTheirMaterialIsDrawnLater) {
    Red(1, root);
    MeshRenderer* shine = Effect(root, 0);
    // The orders are equal, so the queue decides: 2999 puts the effect behind the box, 3001 in
    // front of it. A queue of -1 counts as an early one. "Before" in the name of the test means
    // earlier in the list, which is further back.
    for (const auto& [queue, kinds] : {std::pair(-1, "view box "), {2999, "view box "}, {3001, "box view "}}) {
        shine->materials[0]->renderQueue = queue;
        EXPECT_EQ(Kinds(), kinds) << queue;
    }
}

TEST_F(ShownEffects, AreNotSeenByTheCameraOfTheWorld) {
    Effect(root, 3)->object()->layer = LayerOf("UI");
    NewObject("world")->Add<Camera>()->cullingMask = ~LayerBit(LayerOf("UI"));
    const FrameData frame = Frame();
    const std::uint32_t effects = LayersOf(frame, Look(frame.elements.at(0)));
    // LayersOf reads nothing but the texture's number, so a made-up view with 0 finds a camera
    // without a texture.
    const auto world = LayersOf(frame, Json::Parse(R"({"texture": 0})"));  // the screen
    EXPECT_NE(effects, 0u);
    EXPECT_NE(world, 0u);
    EXPECT_EQ(world & effects, 0u);
}

TEST_F(ShownEffects, InAListEndAtItsBordersIfTheySaySo) {
    SceneObject* list = Element("list", root, {100, 40}, {60, 30});
    list->Add<ScrollView>();
    SceneObject* flame = Effect(list, 3)->object();
    NewObject("sparks", flame->node())->Add<ParticleSystem>()->sortingOrder = 3;
    Effect(list, 3);  // a hand that points at an entry
    // One box and one view: flame, sparks and hand share order 3 and thus a picture.
    ASSERT_EQ(Frame().elements.size(), 2u);
    flame->Add<ListEffect>();
    const FrameData frame = Frame();
    ASSERT_EQ(frame.elements.size(), 3u);
    ASSERT_EQ(frame.clips.size(), 1u);
    // The order of the two views is left open. It matters that exactly one of them is cut off,
    // since the hand must be seen beyond the border of the list.
    const auto isCutOff = [&](std::size_t i) {
        return Look(frame.elements[i]).Get("clip", 0) == int(frame.clips[0].id);
    };
    EXPECT_NE(isCutOff(1), isCutOff(2));
    auto rect = Look(frame.clips[0]).At("rect").As<std::vector<float>>();
    for (float& value : rect) value = std::round(value);
    // In pixels, the left edge is 500 + 2 * (60 - 50) = 520 and the top is 250 - 2 * (30 + 20) =
    // 150, with twice the list's size of 100 by 40.
    EXPECT_EQ(rect, (std::vector<float>{520, 150, 200, 80}));
}

// A page that is open gets whatever changes.
TEST_F(ShownInterfaceTest, ElementsMayBecomeButtons) {
    SceneObject* element = Red(1, root);
    const auto is = [&](const char* what) { return Look(Frame().elements.at(0)).Get(what, false); };
    EXPECT_FALSE(is("button"));
    element->Add<Button>();
    // An added component may take some frames to be noticed. A changed field, such as
    // raycastTarget below, must show in the very next frame.
    for (int frames = 0; frames < 10; ++frames) Frame();
    EXPECT_TRUE(is("button"));
    EXPECT_FALSE(is("untouchable"));
    element->Get<Image>()->raycastTarget = false;
    EXPECT_TRUE(is("untouchable"));
}

TEST_F(ShownInterfaceTest, OnlyTexturesOfCamerasAreLiveViews) {
    auto* image = NewObject("image", std::make_unique<RectNode>(), root->node())->Add<RawImage>();
    image->rect()->SetSize({50, 50});
    // No camera draws into this texture, so it is the type of the texture that makes the image a
    // view.
    image->texture = NewRenderTexture("mirror", 64, 64);
    EXPECT_EQ(Look(Frame().elements.at(0)).At("kind").As<std::string>(), "view");
    image->texture = std::make_shared<Texture>();
    image->texture->name = "sunset";  // without a picture, its name takes its place
    EXPECT_EQ(Look(Frame().elements.at(0)).At("name").As<std::string>(), "sunset");
}

TEST_F(ShownInterfaceTest, HiddenOnesAreLeftOut) {
    struct Case {
        const char* name;
        void (*hide)(SceneObject&);
    };
    // Each case first shows its element, to prove that nothing but the change hides it. NaN needs
    // a case of its own because comparisons with it are false, so a simple check for being outside
    // could let it pass.
    for (const Case& c : {Case{"faded", [](SceneObject& o) { o.Add<CanvasGroup>()->alpha = 0; }},
                          Case{"moved behind the camera",
                               [](SceneObject& o) {
                                   o.node()->SetLocalPosition({0, 0, -100000});
                               }},
                          Case{"outside",
                               [](SceneObject& o) {
                                   // This is 2000 pixels to the right of the middle, where the
                                   // screen ends after 500.
                                   o.node()->SetLocalPosition({1000, 0, 0});
                               }},
                          Case{"scaled by 0 / 0", [](SceneObject& o) { o.node()->SetLocalScale(Vec3(NAN)); }},
                          Case{"transparent", [](SceneObject& o) { o.Get<Image>()->color.a = 0; }},
                          Case{"on another layer", [](SceneObject& o) { o.layer = LayerOf("outui"); }}}) {
        camera->cullingMask = LayerBit(LayerOf("UI"));
        SceneObject* element = Element("element", root, {10, 10});
        EXPECT_EQ(Frame().elements.size(), 1u) << c.name;
        c.hide(*element);
        EXPECT_EQ(Frame().elements.size(), 0u) << c.name;
        // The element has to be gone at once, or the next case would start with it in the scene.
        DestroyNow(element);
    }
}

TEST_F(ShownInterfaceTest, ScrolledListsCutOffTheirElements) {
    SceneObject* list = Element("list", root, {100, 100});
    auto* scroll = list->Add<ScrollView>();
    SceneObject* inner = Element("inner", list, {300, 300});
    scroll->viewport = list->node()->AsRect();
    scroll->content = inner->node()->AsRect();
    const FrameData frame = Frame();
    ASSERT_EQ(frame.clips.size(), 1u);
    EXPECT_EQ(Look(frame.elements.at(1)).At("clip").As<int>(), int(frame.clips[0].id));
    // The clip is the viewport in its own units, 100 by 100 around its middle, not the larger
    // content.
    EXPECT_EQ(Look(frame.clips[0]).At("rect").As<std::vector<int>>(), (std::vector{-50, -50, 100, 100}));
}

// The entry "on" holds the id of the element whose control reacts to a press, which may be the
// element itself. The dialog has no control, and isn't a child of the button behind it, so it
// names none. The last box takes no touches but still belongs to the toggle around it.
TEST_F(ShownInterfaceTest, ElementsNameTheButtonThatGetsTheirPresses) {
    Red(1, root)->Add<Button>();  // fills the screen behind a dialog
    SceneObject* dialog = Red(2, root);
    SceneObject* box = Red(3, dialog);
    box->Add<Toggle>();
    Red(4, box)->Get<Image>()->raycastTarget = false;
    // The reference to a member keeps the whole temporary frame alive until the end of the test.
    const auto& elements = Frame().elements;
    const auto presser = [&](std::size_t i) { return std::uint32_t(Look(elements.at(i)).Get("on", 0)); };
    EXPECT_EQ(presser(0), elements[0].id);
    EXPECT_EQ(presser(1), 0u);
    EXPECT_EQ(presser(2), elements[2].id);
    EXPECT_EQ(presser(3), elements[2].id);
    EXPECT_TRUE(Look(elements[3]).Get("untouchable", false));
}

// A panel slides in. Its texts are described outside the screen, where pictures are left out.
TEST_F(ShownInterfaceTest, TextsNameTheirButtonAlsoBeforeItIsInSight) {
    SceneObject* button = Red(1, root);
    button->Add<Button>();
    SceneObject* label = NewObject("label", std::make_unique<RectNode>(), button->node());
    label->node()->AsRect()->SetSize({40, 20});
    label->Add<Text>()->text = "Go";
    // In the first round the button has never been shown when its text is described; in the second
    // it was shown and left out again. Either way the text must name the id that the button has
    // now.
    for (int times = 0; times < 2; ++times) {
        button->node()->SetLocalPosition({5000, 0, 0});
        for (int frames = 0; frames < 300; ++frames) Frame();
        button->node()->SetLocalPosition({});
        const auto& elements = Frame().elements;
        ASSERT_EQ(elements.size(), 2u);
        EXPECT_EQ(std::uint32_t(Look(elements[1]).Get("on", 0)), elements[0].id);
    }
}

// Slants, colours and repeats an element.
struct Stamp : MeshModifier {
    // Positions have y pointing up here, so a negative y is the lower half. Each point moves
    // sideways by its height, and then a copy of half the size is added at (100, 10).
    void ModifyMesh(std::vector<UiVertex>& triangles) override {
        for (UiVertex& vertex : triangles) {
            if (vertex.position.y < 0) vertex.color = Color32(0, 0, 255);
            vertex.position.x += vertex.position.y;
        }
        // Adding to the list while walking through it would invalidate the iterators, so the loop
        // runs over a copy.
        const auto once = triangles;
        for (UiVertex vertex : once) {
            vertex.position = vertex.position / 2.0f + Vec3(100, 10, 0);
            triangles.push_back(vertex);
        }
    }
};

TEST_F(ShownInterfaceTest, PicturesKeepOrLoseTheirShape) {
    auto* image = Element("face", root, {100, 40})->Get<Image>();
    image->sprite = std::make_shared<Sprite>();
    image->sprite->width = 20, image->sprite->height = 10;
    const auto rect = [&] { return Look(Frame().elements.at(0)).At("rect").As<std::vector<float>>(); };
    EXPECT_EQ(rect(), (std::vector<float>{-50, -20, 100, 40}));
    image->keepsShape = true;
    // The sprite is twice as wide as high. Fitted into 100 by 40 it is limited by the height and
    // becomes 80 by 40, while the node keeps its size.
    EXPECT_EQ(rect(), (std::vector<float>{-40, -20, 80, 40}));
    EXPECT_EQ(image->rect()->size(), Vec2(100, 40));
    EXPECT_FALSE(Look(Frame().elements.at(0)).Find("whole"));
    image->keepsShape = false, image->covers = true;
    EXPECT_EQ(rect(), (std::vector<float>{-50, -20, 100, 40}));
    // To cover 100 by 40, the picture needs the full width and thus a height of 50. The rect stays
    // as it is, and "whole" tells where the picture would reach, 5 units beyond it above and
    // below.
    EXPECT_EQ(Look(Frame().elements.at(0)).At("whole").As<std::vector<float>>(),
              (std::vector<float>{-50, -25, 100, 50}));
}

// The button and what lies on it, in the frame in which a script disables it.
TEST_F(ShownInterfaceTest, DisabledButtonsLookDisabledAtOnce) {
    const auto check = [&](auto* control) {
        SceneObject* caption = NewObject("caption", std::make_unique<RectNode>(), control->node());
        caption->Add<Text>()->text = "Take";
        // The control is already known when it changes, so the frames below must follow without
        // any delay, in both directions.
        Frame();
        for (const bool isDisabled : {false, true, false}) {
            control->interactable = !isDisabled;
            const FrameData frame = Frame();
            ASSERT_EQ(frame.elements.size(), 2u);
            for (const auto& element : frame.elements) {
                EXPECT_EQ(Look(element).Get("disabled", false), isDisabled);
                EXPECT_EQ(Look(element).Find("on") == nullptr,
                          isDisabled);  // otherwise it would react to a finger
            }
        }
        Destroy(control->object());
    };
    check(Red(1, root)->Add<Button>());
    check(Red(1, root)->Add<Toggle>());
}

TEST_F(ShownInterfaceTest, TextsNameTheFilesOfTheirFonts) {
    auto* text = NewObject("text", std::make_unique<RectNode>(), root->node())->Add<Text>();
    text->text = "Bag";
    EXPECT_FALSE(Look(Frame().elements.at(0)).Find("fonts"));
    std::string names;
    for (const std::string content : {"OTTO", "", "wOF2"}) {
        const auto font = std::make_shared<Font>();
        font->bytes.assign(content.begin(), content.end());
        // Each new font goes in front of the chain, so the names are put together from the newest
        // to the oldest. The font without bytes has no file and is skipped, but the search must go
        // on behind it.
        font->next = text->font;
        text->font = font;
        if (!content.empty()) names = ShownFiles::NameOf(font) + (names.empty() ? "" : " ") + names;
    }
    EXPECT_EQ(Look(Frame().elements.at(0)).At("fonts").As<std::string>(), names);
}

TEST_F(ShownInterfaceTest, ModifiersChangeElements) {
    SceneObject* element = Red(255, root, {40, 20});
    element->Add<Stamp>();
    const Json look = Look(Frame().elements.at(0));
    EXPECT_EQ(look.At("color").As<std::string>(), "#ff0000ff");
    EXPECT_EQ(look.At("lowerColor").As<std::string>(), "#0000ffff");
    const auto m = look.At("copies").As<std::vector<float>>();
    // Two copies with a matrix of six numbers each: the slanted element and its smaller
    // repetition.
    ASSERT_EQ(m.size(), 12u);
    const auto place = [&](std::size_t copy, Vec2 at) {  // y points down
        const float* c = &m[copy * 6];
        return Vec2(c[0] * at.x + c[2] * at.y + c[4], c[1] * at.x + c[3] * at.y + c[5]);
    };
    EXPECT_EQ(place(0, {-20, -10}), Vec2(-10, -10));  // the upper left corner
    EXPECT_EQ(place(0, {20, 10}), Vec2(10, 10));
    // In the modifier's terms the corner is (-20, 10). Slanted it is (-10, 10), halved (-5, 5) and
    // moved (95, 15), which is -15 with y down.
    EXPECT_EQ(place(1, {-20, -10}), Vec2(95, -15));
}

TEST_F(ShownInterfaceTest, TextsKeepTheirMarkupAndLines) {
    SceneObject* object = NewObject("text", std::make_unique<RectNode>(), root->node());
    object->node()->AsRect()->SetSize({200, 100});
    auto* text = object->Add<Text>();
    text->text = "<b>Take</b> <color=#ff0000>3</color> <size=20>h</size>erbs\n\"<\" & \\";
    text->alignment = TextAnchor::UpperRight;
    text->color = {1, 1, 1, 0.5f};
    const Json look = Look(Frame().elements.at(0));
    const auto& lines = look.At("lines").Items();
    ASSERT_EQ(lines.size(), 2u);
    // The line is anchored at the right edge of the box, half of its width of 200 from the middle.
    EXPECT_NEAR(lines[0].At("x").As<float>(), 100, 0.01f);
    EXPECT_EQ(lines[0].At("align").As<std::string>(), "right");
    struct Run {
        const char *text, *color;
        float size;
        bool bold;
    };
    // A new run begins wherever the style changes, so the spaces between tags stand alone. The
    // tag's colour has no alpha and takes that of the text, 0.5, written as 80.
    const Run runs[] = {{"Take", "#ffffff80", 14, true}, {" ", "#ffffff80", 14, false},
                        {"3", "#ff000080", 14, false},   {" ", "#ffffff80", 14, false},
                        {"h", "#ffffff80", 20, false},   {"erbs", "#ffffff80", 14, false}};
    ASSERT_EQ(lines[0].At("runs").Items().size(), std::size(runs));
    for (std::size_t i = 0; i < std::size(runs); ++i) {
        const Json& run = lines[0].At("runs").At(i);
        EXPECT_EQ(run.At("text").As<std::string>(), runs[i].text);
        EXPECT_EQ(run.At("color").As<std::string>(), runs[i].color);
        EXPECT_EQ(run.At("size").As<float>(), runs[i].size);
        EXPECT_EQ(run.Get("bold", false), runs[i].bold);
    }
    // A "<" that begins no tag stays in the text, and quotes and backslashes must survive the way
    // through JSON.
    EXPECT_EQ(lines[1].At("runs").At(0).At("text").As<std::string>(), "\"<\" & \\");
    text->text = "Done";
    EXPECT_EQ(Look(Frame().elements.at(0)).At("lines").Items().size(), 1u);
}

}  // namespace
