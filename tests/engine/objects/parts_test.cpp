// Tests the values that components provide to other code: cameras, shapes, clips, sounds, widgets.
#include "engine/interface/widgets.h"
#include "engine/objects/class.h"
#include "engine/objects/scene.h"
#include "engine/objects/template_file.h"
#include "engine/physics/physics.h"
#include "engine/services/device.h"
#include "engine/show/audio.h"
#include "engine/show/clip_player.h"
#include "engine/show/renderer.h"
#include "engine/show/tween.h"
#include "kit/world.h"

using namespace engine;

namespace {

struct Hearer : Component {
    int hits = 0;
    void Hit() {
        if (++hits == 3) DestroyNow(object());
    }
    static void Describe(Class<Hearer>& c) { c.Name("TestHearer").Method("Hit", &Hearer::Hit); }
};

struct PartsTest : World {
    static void SetUpTestSuite() { Classes().Add<Hearer>(); }
    template <class T>
    T* Make(const char* name = "x", Vec3 at = Vec3(0)) {
        SceneObject* object = NewObject(name);
        object->node()->SetPosition(at);
        return object->Add<T>();
    }
};

TEST_F(PartsTest, RaysHitShapesAtTheirExactHeight) {
    auto* ground = Make<GroundCollider>("ground", {0, 0.3f, 0});
    auto* box = Make<BoxCollider>("table", {5, 1, 5});
    box->size = {2, 2, 2};
    box->object()->layer = LayerOf("wall");
    auto* ball = Make<SphereCollider>("ball", {-5, 1, 0});
    auto* post = Make<CapsuleCollider>("post", {-10, 1, 0});
    post->object()->node()->SetLocalScale({1, 3, 1});
    (void)ground, (void)ball;
    struct Case {
        float x, z;
        std::uint32_t layers;
        float height;
    };
    for (auto [x, z, layers, height] :
         {Case{100, 3, ~0u, 0.3f}, Case{5, 5, ~0u, 2}, Case{5.9f, 4.1f, ~0u, 2}, Case{6.1f, 5, ~0u, 0.3f},
          Case{5, 5, LayerMask({"default"}), 0.3f}, Case{-5, 0, ~0u, 1.5f}, Case{-10, 0, ~0u, 4}}) {
        auto hit = Physics::Raycast({x, 10000, z}, {0, -1, 0}, Physics::kEndless, layers);
        ASSERT_TRUE(hit) << x << " " << z;
        EXPECT_EQ(hit->point.y, height) << x << " " << z;
    }
    EXPECT_FALSE(Physics::Raycast({0, 10, 0}, {0, -1, 0}, 5));
    EXPECT_FALSE(Physics::Raycast({0, 10, 0}, {0, 1, 0}));
    auto all = Physics::RaycastAll({5, 10, 5}, {0, -2, 0});
    ASSERT_EQ(all.size(), 2u);
    EXPECT_EQ(all[0].object.Get(), box->object());
    EXPECT_EQ(Physics::RaycastAll({5, 1, 5}, {0, -1, 0}).size(), 1u);  // the ray starts inside the box
    box->isTrigger = true;
    EXPECT_EQ(Physics::RaycastAll({5, 10, 5}, {0, -1, 0}).size(), 1u);
    box->isTrigger = false;
    box->SetEnabled(false);
    EXPECT_EQ(Physics::RaycastAll({5, 10, 5}, {0, -1, 0}).size(), 1u);
}

TEST_F(PartsTest, ShapesWithoutAValidLayerOrSizeAreNotHit) {
    auto* box = Make<BoxCollider>();
    auto hits = [](std::uint32_t layers = ~0u) {
        return Physics::RaycastAll({0, 10, 0}, {0, -1, 0}, 100, layers).size();
    };
    for (int layer : {-1, 32, 40}) {
        box->object()->layer = layer;
        EXPECT_EQ(hits(), 0u) << layer;
    }
    box->object()->layer = 31;
    EXPECT_EQ(hits(1u << 31), 1u);
    box->node()->SetLocalScale({1, 0, 1});  // a flat box
    EXPECT_NEAR(Physics::Raycast({0.4f, 10, 0}, {0, -1, 0})->point.y, 0, 1e-9);
    box->node()->SetLocalScale({0, 0, 0});
    EXPECT_EQ(hits(), 0u);
}

// Overrides the callbacks without calling those of its base class.
template <class T>
struct Busy : T {
    void OnActivate() override {}
    void OnDeactivate() override {}
};

TEST_F(PartsTest, DerivedComponentsMayOverrideCallbacksWithoutCallingTheBase) {
    auto* box = Make<Busy<BoxCollider>>();
    auto* camera = Make<Busy<Camera>>();
    auto* particles = Make<Busy<ParticleSystem>>();
    EXPECT_TRUE(Physics::Raycast({0, 10, 0}, {0, -1, 0}));
    EXPECT_EQ(Camera::Enabled().size(), 1u);
    EXPECT_TRUE(particles->IsPlaying());
    for (Component* part : std::initializer_list<Component*>{box, camera, particles}) part->SetEnabled(false);
    EXPECT_FALSE(Physics::Raycast({0, 10, 0}, {0, -1, 0}));
    EXPECT_TRUE(Camera::Enabled().empty());
    EXPECT_FALSE(particles->IsPlaying());
}

TEST_F(PartsTest, RotatedBoxesAreHitAtTheirSurface) {
    auto* box = Make<BoxCollider>("box", {0, 0, 10});
    box->node()->SetEulerAngles({0, 45, 0});
    box->node()->SetParent(NewObject("parent")->node());
    box->node()->Parent()->SetPosition({0, 0, 5});
    auto hit = Physics::Raycast({0, 0, 0}, {0, 0, 1});
    ASSERT_TRUE(hit);
    EXPECT_NEAR(hit->point.z, 15 - std::sqrt(0.5f), 1e-5);
}

TEST_F(PartsTest, TheMainCameraIsTheFirstEnabledTaggedOne) {
    EXPECT_FALSE(Camera::Main());
    auto* other = Make<Camera>();
    auto* first = Make<Camera>();
    auto* second = Make<Camera>();
    first->object()->tag = second->object()->tag = "MainCamera";
    EXPECT_EQ(Camera::Main(), first);
    first->SetEnabled(false);
    EXPECT_EQ(Camera::Main(), second);
    DestroyNow(second->object());
    EXPECT_FALSE(Camera::Main());
    EXPECT_EQ(Camera::Enabled(), std::vector<Ref<Camera>>{other});
}

TEST_F(PartsTest, CamerasConvertPositionsToTheScreenAndBack) {
    auto* camera = Make<Camera>("c", {1, 2, -10});
    EXPECT_TRUE(SameVector(camera->WorldToScreen({1, 2, 0}), {960, 540, 10}));
    Vec3 top = camera->WorldToScreen({1, 2 + 10 * std::tan(30 * kDegToRad), 0});
    EXPECT_NEAR(top.y, 1080, 0.01);
    camera->node()->SetEulerAngles({20, 130, 0});
    Vec3 point = camera->ScreenToWorld({100, 900, 7});
    EXPECT_LT(Distance(camera->WorldToScreen(point), {100, 900, 7}), 0.01f);
    Ray ray = camera->ScreenRay({100, 900});
    EXPECT_LT(Length(Cross(point - ray.origin, ray.direction)), 0.001f);
}

TEST_F(PartsTest, PlayingAClipAgainDoesNotRestartIt) {
    auto* player = Make<ClipPlayer>();
    auto clip = [](const char* name, float length, ClipWrap wrap) {
        auto made = std::make_shared<Clip>();
        made->name = name;
        made->length = length;
        made->wrap = wrap;
        return made;
    };
    player->clips = {clip("run", 1, ClipWrap::Loop), clip("hit", 0.5f, ClipWrap::Once),
                     clip("jump", 0.5f, ClipWrap::Once), clip("pose", 0, ClipWrap::Loop)};
    EXPECT_FALSE(player->Play("fly"));
    player->Play("pose");
    Step();
    EXPECT_TRUE(player->IsPlaying("pose"));
    EXPECT_EQ(player->Length("fly"), 0);
    for (int i = 0; i < 10; ++i) {
        player->Play("hit");
        Step(0.04);
    }
    EXPECT_NEAR(player->Find("hit")->time, 0.4, 0.001);
    player->PlayNext("run");
    Step(0.2);
    EXPECT_TRUE(player->IsPlaying("run"));
    EXPECT_EQ(player->Find("hit")->time, 0.5f);
    Step(1.5);
    EXPECT_TRUE(player->IsPlaying("run"));
    EXPECT_LT(player->Find("run")->time, 1);
    player->SetEnabled(false);
    float stood = player->Find("run")->time;
    Step(0.3);
    EXPECT_EQ(player->Find("run")->time, stood);
    EXPECT_TRUE(player->IsPlaying());
    player->SetEnabled(true);
    player->Play("hit");
    player->PlayNext("run");
    player->Play("jump");  // not followed by "run"
    Step(0.6);
    EXPECT_FALSE(player->IsPlaying());
    player->Play("run");
    player->Stop("run");
    EXPECT_FALSE(player->IsPlaying());
    player->SetEnabled(true);
    player->Play("hit");
    player->Add(clip("better", 2, ClipWrap::Once), "hit");  // replaces "hit" while that is playing
    EXPECT_EQ(player->Length("hit"), 2);
    EXPECT_TRUE(player->IsPlaying("hit"));
    player->Play("hit");
    Step(1);
    EXPECT_TRUE(player->IsPlaying("hit"));
}

TEST_F(PartsTest, APooledEffectPlaysAgain) {
    auto clip = std::make_shared<Clip>();
    clip->name = "burst";
    SceneObject* effect = NewObject("effect");
    effect->SetActive(false);
    auto* player = effect->Add<ClipPlayer>();
    player->defaultClip = clip;
    for (double seconds : {0.4, 2.0, 0.4}) {  // shorter than the clip (1 s) and longer
        effect->SetActive(true);
        EXPECT_TRUE(player->IsPlaying("burst"));
        EXPECT_EQ(player->Find("burst")->time, 0);
        Step(seconds);
        effect->SetActive(false);
    }
}

TEST_F(PartsTest, TemplateFilesCanSetCurves) {
    const std::pair<const char*, float> wraps[] = {
        {"once", 1}, {"clamp", 1}, {"loop", 0.25f}, {"pingpong", 0.75f}};
    for (const auto& [wrap, value] : wraps) {
        auto ride = ReadTemplate(Format(R"({"components": [{"class": "TweenPosition", "fields":
            {"easing": {"keys": [[0, 0, 1, 1], [1, 1, 1, 1]], "wrap": "{0}"}}}]})",
                                        wrap),
                                 "Ride", "test");
        EXPECT_NEAR(ride->Root()->Get<TweenPosition>()->easing.At(1.25f), value, 1e-5) << wrap;
    }
}

TEST_F(PartsTest, ClipsMayCallMethodsThatDestroyTheirObject) {
    auto* player = Make<ClipPlayer>();
    Ref<Hearer> hearer = player->object()->Add<Hearer>();
    auto clip = std::make_shared<Clip>();
    clip->name = "swing";
    clip->wrap = ClipWrap::Loop;
    clip->calls = {{0, "Hit"}, {0.5f, "Hit"}};
    player->Add(clip, "swing");
    player->Play("swing");
    Step(0.02);
    EXPECT_EQ(hearer->hits, 1);
    Step(0.6);
    EXPECT_EQ(hearer->hits, 2);
    Step(0.6);
    EXPECT_FALSE(hearer);
}

TEST_F(PartsTest, ACallOfAClipIsNotForItsOwnPlayer) {
    auto* chest = Make<ClipPlayer>();
    auto* sound = chest->object()->Add<AudioSource>();
    sound->clip = std::make_shared<AudioClip>();
    auto open = std::make_shared<Clip>(), closed = std::make_shared<Clip>();
    open->calls = {{0.5f, "Play"}};
    chest->Add(open, "open");
    chest->defaultClip = closed;
    chest->Play("open");
    Step(0.6);
    EXPECT_TRUE(sound->IsPlaying());
    EXPECT_TRUE(chest->IsPlaying("open"));
}

TEST_F(PartsTest, ClipsWrapAtTheirEnds) {
    struct Case {
        ClipWrap wrap;
        float speed, time;
        bool playing;
        int hits;  // expected number of calls: the clip has one at 0, 0.3 and 0.5 s
    };
    for (auto [wrap, speed, time, playing, hits] :
         {Case{ClipWrap::Once, 1, 0.5f, false, 3}, Case{ClipWrap::Loop, 1, 0.16f, true, 4},
          Case{ClipWrap::PingPong, 1, 0.34f, true, 3}, Case{ClipWrap::Clamp, 1, 0.5f, true, 3},
          Case{ClipWrap::PingPong, 2, 0.32f, true, 6}, Case{ClipWrap::Once, -1, 0, false, 0},
          Case{ClipWrap::Loop, 0, 0, true, 0}}) {
        auto clip = std::make_shared<Clip>();
        clip->length = 0.5f;
        clip->calls = {{0, "Hit"}, {0.3f, "Hit"}, {0.5f, "Hit"}};
        auto* player = Make<ClipPlayer>();
        auto* hearer = player->object()->Add<Hearer>();
        hearer->hits = 10;
        player->Add(clip, "swing");
        player->SetWrap(wrap);
        player->Play("swing");
        player->Find("swing")->speed = speed;
        Step(0.66, 0.06);
        EXPECT_NEAR(player->Find("swing")->time, time, 0.001) << int(wrap) << " " << speed;
        EXPECT_EQ(player->IsPlaying(), playing) << int(wrap) << " " << speed;
        EXPECT_EQ(hearer->hits - 10, hits) << int(wrap) << " " << speed;
    }
}

TEST_F(PartsTest, SoundsEndInRealTime) {
    auto clip = std::make_shared<AudioClip>();
    clip->length = 0.5f;
    auto* source = Make<AudioSource>();
    source->Play();
    EXPECT_FALSE(source->IsPlaying());
    source->clip = clip;
    Clock::SetScale(0);
    Step(5);
    source->Play();
    EXPECT_TRUE(source->IsPlaying());
    Step(0.6);
    EXPECT_FALSE(source->IsPlaying());
    source->loop = true;
    source->Play();
    Step(2);
    EXPECT_TRUE(source->IsPlaying());
    source->object()->SetActive(false);
    EXPECT_FALSE(source->IsPlaying());
    EXPECT_EQ(Audio::Started().size(), 2u);
    source->object()->SetActive(true);
    EXPECT_TRUE(source->IsPlaying());
    source->playOnWake = false;
    source->object()->SetActive(false);
    source->object()->SetActive(true);
    EXPECT_FALSE(source->IsPlaying());
}

TEST_F(PartsTest, OwnMaterialCopiesTheSharedOneOnFirstUse) {
    auto shared = std::make_shared<Material>();
    auto* a = Make<MeshRenderer>();
    auto* b = Make<MeshRenderer>();
    a->materials = b->materials = {shared, nullptr};
    a->OwnMaterial()->SetColor({1, 0, 0, 1});
    EXPECT_EQ(a->OwnMaterial(), a->OwnMaterial());
    EXPECT_NE(a->materials[0], shared);
    EXPECT_FALSE(b->materials[0]->Has("_Color"));
    EXPECT_FALSE(a->OwnMaterial(1));
    EXPECT_FALSE(a->OwnMaterial(2));
}

TEST_F(PartsTest, SnapshotsKeepThePositionsOfTheBones) {
    auto* model = Make<SkinnedRenderer>();
    model->mesh = std::make_shared<Mesh>();
    model->mesh->vertices.resize(4);
    model->mesh->triangles = {0, 1, 2, 0, 2, 3};
    Node* bone = NewObject("bone")->node();
    bone->SetPosition({1, 2, 3});
    model->bones = {nullptr, bone};
    Mesh image;
    model->TakeSnapshot(image);
    bone->SetPosition(Vec3(0));
    EXPECT_EQ(image.snapshot.vertices, 4u);
    EXPECT_EQ(image.snapshot.triangles, 2u);
    EXPECT_EQ(image.snapshot.bones, (std::vector<Vec3>{{1, 2, 3}}));
}

TEST_F(PartsTest, SetOwnMaterialAddsMissingSlotsAndRejectsHugeIndexes) {
    auto* renderer = Make<MeshRenderer>();
    EXPECT_THROW(renderer->SetOwnMaterial(nullptr, std::size_t(-1)), std::exception);
    renderer->SetOwnMaterial(nullptr, 2);
    EXPECT_EQ(renderer->materials.size(), 3u);
}

TEST_F(PartsTest, WidgetsCallTheirListenersInsideTheSetter) {
    std::vector<std::string> heard;
    auto* input = Make<InputField>();
    input->characterLimit = 3;
    input->onValueChanged.Add([&](const std::string& text) {
        heard.push_back(text);
        input->SetText("ok");
    });
    input->SetText("añbc");
    input->SetText("ok");
    EXPECT_EQ(heard, (std::vector<std::string>{"añb", "ok"}));
    auto* toggle = Make<Toggle>();
    int changes = 0;
    toggle->onValueChanged.Add([&](bool) { ++changes; });
    toggle->SetIsOn(true);
    toggle->SetIsOn(true);
    EXPECT_EQ(changes, 1);
    auto* button = Make<Button>();
    int clicks = 0;
    button->onClick.Add([&] { ++clicks; });
    button->Click();
    button->interactable = false;
    button->Click();
    button->interactable = true;
    button->object()->SetActive(false);
    button->Click();
    EXPECT_EQ(clicks, 1);
}

TEST_F(PartsTest, InputFieldsTakeWholeCharactersUpToTheirLimits) {
    struct Case {
        int characters, bytes;
        const char *typed, *kept;
    };
    for (const auto& [characters, bytes, typed, kept] :
         {Case{0, 0, "añ中", "añ中"}, Case{2, 0, "añ中", "añ"}, Case{0, 5, "añ中", "añ"},
          Case{0, 6, "añ中", "añ中"}, Case{1, 6, "añ中", "a"}, Case{3, 2, "añ中", "a"}, Case{0, 2, "中", ""}}) {
        auto* input = Make<InputField>();
        input->characterLimit = characters;
        input->byteLimit = bytes;
        input->SetText(typed);
        EXPECT_EQ(input->text(), kept) << characters << ", " << bytes;
    }
}

TEST_F(PartsTest, CopiesOfWidgetsKeepTheirValues) {
    auto* toggle = Make<Toggle>();
    toggle->SetIsOn(true);
    EXPECT_TRUE(Instantiate(toggle->object())->Get<Toggle>()->isOn());
}

TEST_F(PartsTest, TemplatesMakeWidgetsThatScriptsCanUse) {
    auto panel = ReadTemplate(R"({"rect": {"size": [100, 100]}, "components": [
        {"class": "Canvas", "fields": {"sortingOrder": 5}},
        {"class": "ScrollView", "fields": {"viewport": {"node": ""}, "content": {"node": "List"}}}],
        "children": [{"name": "List", "rect": {"size": [80, 300]}, "components": [
            {"class": "Text", "fields": {"text": "hello", "fontSize": 20, "color": [1, 0, 0]}},
            {"class": "Toggle", "fields": {"isOn": true}}, {"class": "Button"}]}]})",
                              "Panel", "test");
    SceneObject* copy = Instantiate(panel->Root());
    Node* list = copy->node()->Child("List");
    EXPECT_EQ(copy->Get<ScrollView>()->content.Get(), list);
    EXPECT_EQ(list->Get<Text>()->color, (Color{1, 0, 0, 1}));
    EXPECT_TRUE(list->Get<Toggle>()->isOn());

    int clicks = 0;
    Delegate<void()> count = [&] { ++clicks; };
    Value button(list->Get<Button>());
    CallMethod(button, "AddOnClick", {Value(count)});
    CallMethod(button, "Click");
    CallMethod(button, "RemoveOnClick", {Value(count)});
    CallMethod(button, "Click");
    EXPECT_EQ(clicks, 1);
    Value text(list->Get<Text>());
    const ClassData* data = Classes().ClassOf(text);
    SetField(text, *data->Find("text"), Value("12"));
    EXPECT_EQ(GetField(text, *data->Find("preferredWidth")).As<float>(), 20);
    EXPECT_THROW(SetField(text, *data->Find("preferredWidth"), Value(1)), TypeError);
    EXPECT_THROW(SetField(text, *data->Find("fontSize"), Value("big")), TypeError);
}

TEST_F(PartsTest, ScrollPositionsFollowTheContent) {
    auto rect = [](const char* name, Node* parent, Vec2 size) {
        SceneObject* object = NewObject(name, std::make_unique<RectNode>(), parent);
        auto* node = dynamic_cast<RectNode*>(object->node());
        node->SetSizeDelta(size);
        return node;
    };
    RectNode* view = rect("view", nullptr, {100, 100});
    RectNode* content = rect("content", view, {80, 300});
    for (auto set : {&RectNode::SetAnchorMin, &RectNode::SetAnchorMax, &RectNode::SetPivot})
        (content->*set)({0, 1});
    auto* scroll = view->Add<ScrollView>();
    scroll->viewport = view;
    scroll->content = content;
    std::vector<Vec2> heard;
    scroll->onValueChanged.Add([&](Vec2 at) { heard.push_back(at); });
    Step();
    EXPECT_TRUE(heard.empty());
    scroll->SetVerticalPosition(0.25f);
    EXPECT_EQ(content->anchoredPosition(), Vec2(0, 150));
    scroll->SetHorizontalPosition(0.5f);  // no effect: the content isn't wider than the view
    EXPECT_TRUE(heard.empty());
    Step(0.1);
    EXPECT_EQ(heard, std::vector<Vec2>(1, Vec2(0, 0.25f)));
}

TEST_F(PartsTest, CanvasesScaleTheirReferenceSizeToTheScreen) {
    Device().SetScreenSize(2000, 1000);
    struct Case {
        float match;
        bool expands;
        float scale;
        Vec2 size;
    };
    for (auto [match, expands, scale, size] :
         {Case{0, false, 2, {1000, 500}}, Case{1, false, 2.5f, {800, 400}}, Case{1, true, 2, {1000, 500}}}) {
        SceneObject* root = NewObject("ui", std::make_unique<RectNode>());
        auto* canvas = root->Add<Canvas>();
        canvas->SetReferenceSize({1000, 400});
        canvas->SetMatch(match);
        canvas->SetExpands(expands);
        EXPECT_EQ(canvas->scaleFactor(), scale);
        EXPECT_EQ(dynamic_cast<RectNode*>(root->node())->size(), size);
    }
    Device() = {};
}

TEST_F(PartsTest, TextsAreMeasuredWithFixedMetrics) {
    auto* text = NewObject("t", std::make_unique<RectNode>())->Add<Text>();
    text->fontSize = 10;
    text->text = "ab<color=red>中</color>\nc";
    EXPECT_EQ(text->preferredWidth(), 20);
    EXPECT_EQ(text->preferredHeight(), 24);
    text->richText = false;
    EXPECT_EQ(text->preferredWidth(), 115);
    text->text = std::string(50, 'a');
    EXPECT_EQ(text->preferredHeight(), 36);  // 3 lines: the text is 250 wide, its rectangle 100
}

}  // namespace
