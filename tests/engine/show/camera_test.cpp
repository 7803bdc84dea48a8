/*
 * Checks how a camera turns its pose and settings into matrices, how image effects are chained
 * behind it, and which objects hear about being drawn. Most tests build on CameraTest, which
 * switches image effects on and adds one camera to a fresh world. Step() or Render() draws, and
 * Drawings() then lists what was drawn with its source, target, shader, pass and values. Device()
 * is global and is reset after each test.
 */
#include "engine/show/camera.h"

#include "engine/objects/class.h"
#include "engine/objects/template_file.h"
#include "engine/services/device.h"
#include "engine/services/files.h"
#include "engine/show/picture.h"
#include "engine/show/renderer.h"
#include "kit/temp_folder.h"
#include "kit/world.h"

using namespace engine;

namespace {

struct Halve : ImageEffect {  // draws through a picture of half the size
    void OnImage(const std::shared_ptr<Texture>& source, const std::shared_ptr<Texture>& target) override {
        // The picture is lent for the length of this call; TearDown() checks that none is still
        // out.
        Picture half(source->width / 2, source->height / 2);
        Draw(source, half.texture(), material, 1);
        // Changes the material between the two draws. The first must not show the value, so a
        // drawing has to record the values at the moment it is made.
        material->Set("_Parameter", 2);
        Draw(half.texture(), target, material, 2);
    }
    std::shared_ptr<Material> material = std::make_shared<Material>(Shader::Find("Hidden/Fast Bloom"));
};
struct Faulty : ImageEffect {
    void OnImage(const std::shared_ptr<Texture>&, const std::shared_ptr<Texture>&) override {
        throw std::runtime_error("no picture");
    }
};
// Notes each call in order, so that a test can count them and see which camera came last.
struct Hears : PreDraw {
    std::vector<Ref<Camera>> cameras;
    void OnPreDraw(Camera& camera) override { cameras.push_back(&camera); }
};

struct CameraTest : World {
    Ref<Camera> camera;
    void SetUp() override {
        World::SetUp();
        Device().imageEffects = true;
        camera = NewObject("camera")->Add<Camera>();
    }
    void TearDown() override {
        // The world goes first, because its objects may still hold pictures until then.
        World::TearDown();
        EXPECT_EQ(Picture::Lent(), 0);
        Device() = {};
    }
};

void ExpectNear(Vec3 a, Vec3 b) { EXPECT_LT(Distance(a, b), 1e-3f) << a.x << " " << a.y << " " << a.z; }

TEST_F(CameraTest, TheTargetDeterminesTheAspect) {
    EXPECT_FLOAT_EQ(camera->aspect(), 1920.0f / 1080);
    kit::TempFolder folder;
    // The template below refers to this file by its name without the extension, which is why the
    // asset folder is changed first.
    WriteFileAtomically(folder / "preview.asset",
                        std::string(R"({"kind": "rendertexture", "width": 200, "height": 100})"));
    Assets::SetFolder(folder.Path());
    const auto made = ReadTemplate(R"({"components": [{"class": "Camera", "fields": {"background": [1, 0, 0],
        "clear": 1, "target": {"asset": "preview", "kind": "rendertexture"}}}]})",
                                   "Preview", "test");
    auto* preview = Instantiate(made->Root())->Get<Camera>();
    EXPECT_EQ(preview->clear, Camera::Clear::Color);
    ASSERT_TRUE(preview->target);
    EXPECT_EQ(preview->pixelWidth(), 200);
    EXPECT_FLOAT_EQ(preview->aspect(), 2);
    // A point on the axis of the camera lands in the middle of the 200 x 100 target; the third
    // number is its distance.
    ExpectNear(preview->WorldToScreen({0, 0, 10}), {100, 50, 10});
    preview->fixedAspect = 1;
    // The target is twice as wide as high, but a fixed aspect of 1 scales both axes alike.
    EXPECT_FLOAT_EQ(preview->projection()[0][0], preview->projection()[1][1]);
    Assets::SetFolder("resources");
}

// The matrices project a point in the same way as the camera's pose and settings.
TEST_F(CameraTest, MatricesAgreeWithPoseAndSettings) {
    camera->node()->SetPosition({5, -2, 30});
    camera->node()->SetEulerAngles({20, 130, 5});
    auto* copy = NewObject("copy")->Add<Camera>();
    for (const bool orthographic : {false, true}) {
        camera->orthographic = orthographic;
        camera->fieldOfView = 50;
        // Empty arguments take back the matrices that the previous round had set, so the camera
        // computes them again.
        camera->SetView({}), camera->SetProjection({});
        const Vec3 world = camera->node()->ToWorld({1, -2, 12});
        const Vec3 screen = camera->WorldToScreen(world);
        const Ray ray = camera->ScreenRay({300, 200});
        // The copy has a node of its own, so the point lands in the same place only if the view is
        // taken over together with the settings.
        copy->CopyFrom(*camera);
        ExpectNear(copy->WorldToScreen(world), screen);
        // Depth after the division by w, which runs from -1 at the near plane to 1 at the far
        // plane.
        const auto depth = [&](float z) {
            const Vec4 at = camera->projection() * Vec4(0, 0, z, 1);
            return at.z / at.w;
        };
        EXPECT_NEAR(depth(camera->nearPlane), -1, 1e-4);
        EXPECT_NEAR(depth(camera->farPlane), 1, 1e-4);
        // Fixes the current matrices by hand. Moving the node and narrowing the field of view
        // afterwards must no longer change where the point lands.
        camera->SetView(camera->view());
        camera->SetProjection(camera->projection());
        camera->node()->SetPosition({});
        camera->fieldOfView = 10;
        ExpectNear(camera->WorldToScreen(world), screen);
        ExpectNear(camera->ScreenToWorld(screen), world);
        ExpectNear(camera->ScreenRay({300, 200}).direction, ray.direction);
        // The second round needs the old position again; the rotation was never changed.
        camera->node()->SetPosition({5, -2, 30});
    }
}

TEST_F(CameraTest, AnObliqueProjectionCutsAtItsPlane) {
    // Points with 0.8 y + 0.6 z = 6 lie on the plane. (0, 0, 10) gives 6 and so does (3, 3, 6), so
    // both get the nearest depth, -1. (0, 0, 9) gives 5.4 and is cut off, while (0, 1, 10) gives
    // 6.8 and stays.
    const Vec4 plane(0, 0.8f, 0.6f, -6);
    const Mat4 oblique = camera->ObliqueProjection(plane);
    const Mat4 plain = camera->projection();
    const auto depth = [&](Vec3 at) {
        const Vec4 drawn = oblique * Vec4(at, 1);
        // Only the depth may differ from the plain projection; a point keeps its place on the
        // screen.
        EXPECT_FLOAT_EQ(drawn.x, (plain * Vec4(at, 1)).x);
        return drawn.z / drawn.w;
    };
    EXPECT_NEAR(depth({0, 0, 10}), -1, 1e-4);
    EXPECT_NEAR(depth({3, 3, 6}), -1, 1e-4);
    EXPECT_LT(depth({0, 0, 9}), -1);
    EXPECT_GT(depth({0, 1, 10}), -1);
    EXPECT_LT(depth({0, 0, 900}), 1);
}

TEST_F(CameraTest, EachEffectGetsTheResultOfTheOneBefore) {
    camera->object()->Add<Halve>();
    camera->object()->Add<Halve>()->SetEnabled(false);
    camera->object()->Add<Faulty>();
    camera->object()->Add<Halve>();
    // Puts this camera behind "below" in the order of drawing.
    camera->depth = 1;
    auto* below = NewObject("below")->Add<Camera>();
    below->target = NewRenderTexture("map", 64, 64);
    NewObject("off")->Add<Camera>()->SetEnabled(false);
    ExpectErrors(1);
    Step();
    const auto& all = Drawings();
    // One drawing for each of the two enabled cameras and two for each enabled Halve. The faulty
    // effect adds an error instead, and the chain goes on after it.
    ASSERT_EQ(all.size(), 6u);
    EXPECT_TRUE(all[0].camera == below && all[0].target == below->target);
    EXPECT_TRUE(all[1].camera == camera && all[1].target);
    EXPECT_EQ(all[2].source, all[1].target);
    // Half of the screen's 1920.
    EXPECT_EQ(all[2].target->width, 960);
    EXPECT_EQ(all[2].shader, "Hidden/Fast Bloom");
    EXPECT_FALSE(all[2].values.Has("_Parameter"));
    EXPECT_EQ(all[3].values.GetInt("_Parameter"), 2);
    EXPECT_EQ(all[3].pass, 2);
    EXPECT_EQ(all[5].target, nullptr);  // the screen
    ForgetDrawings();
    Device().imageEffects = false;
    Step();
    // Without image effects nothing is recorded, not even when the camera is told to draw.
    camera->Render();
    EXPECT_TRUE(Drawings().empty());
}

TEST_F(CameraTest, CallsOnPreDrawForTheObjectsThatItDraws) {
    auto* water = NewObject("water");
    water->layer = 4;
    auto* hears = water->Add<Hears>();
    Step();
    EXPECT_TRUE(hears->cameras.empty());  // no renderer yet
    auto* renderer = water->Add<MeshRenderer>();
    Step();
    camera->cullingMask = ~(1u << 4);
    Step();
    camera->cullingMask = ~0u;
    camera->SetEnabled(false);
    Step();
    camera->Render();
    renderer->SetEnabled(false);
    camera->Render();
    // The two calls come from the step after the renderer was added and from the first Render(),
    // which draws although the camera is disabled. The masked layer, the disabled camera in a step
    // and the disabled renderer give none.
    EXPECT_EQ(hears->cameras.size(), 2u);
    EXPECT_EQ(hears->cameras.back(), camera);
}

struct Painted : Component {
    std::shared_ptr<Shader> shader;
    static void Describe(Class<Painted>& c) { c.Name("Painted").Template("shader", &Painted::shader); }
};
TEST_F(CameraTest, TemplatesReferToShadersByName) {
    // The class has to be known before a template can name it.
    Classes().Add<Painted>();
    const auto read = [](const char* name) {
        return ReadTemplate(Format(R"({"components": [{"class": "Painted", "fields": {"shader": "{0}"}}]})", name),
                            "", "test")
            ->Root()
            ->Get<Painted>()
            ->shader;
    };
    EXPECT_EQ(read("Scene/Water"), Shader::Find("Scene/Water"));
    // An unknown name is reported once and leaves the field null.
    ExpectErrors(1);
    EXPECT_EQ(read("Scene/Wine"), nullptr);
}

}  // namespace
