#include <set>

#include "actor/actor_object_mgr.h"
#include "actor/kinds/player_object.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/render_queue_util.h"
#include "engine/interface/widgets.h"
#include "engine/physics/physics.h"
#include "engine/screen/frame_data.h"
#include "engine/show/picture.h"
#include "engine/show/renderer.h"
#include "kit/actors.h"
#include "script/lua_mgr.h"
#include "view/camera/camera_follow.h"
#include "view/effects/bloom.h"
#include "view/effects/effect_material.h"
#include "view/effects/entity_shadow.h"
#include "view/effects/fog.h"
#include "view/effects/particle_scaler.h"
#include "view/effects/quality_parts.h"
#include "view/effects/scene_light.h"
#include "view/effects/setting_mgr.h"
#include "view/effects/water.h"
#include "world/player_display_mgr.h"

namespace {

using engine::Color;
using engine::Material;
using engine::SceneObject;
using engine::Vec2;
using engine::Vec3;
using engine::Vec4;

class Effects : public Actors {
protected:
    void SetUp() override {
        Actors::SetUp();
        for (const char* file : {"Shaders/shaders.json", "Shaders/UI/Gaussian Blur.mat"}) ShipSample(file);
        engine::Device().imageEffects = engine::Device().renderTextures = true;
        engine::Device().SetScreenSize(1280, 720);
        camera = engine::NewObject("MainCamera")->Add<engine::Camera>();
        camera->object()->tag = "MainCamera";
        camera->node()->SetPosition({0, 5, -10});
        camera->node()->LookAt({0, 0, 0});
    }
    template <class R = engine::MeshRenderer>
    static R* NewRenderer(const char* shader) {
        auto* renderer = engine::NewObject("surface")->Add<R>();
        renderer->materials = {std::make_shared<Material>(engine::Shader::Find(shader))};
        return renderer;
    }
    // Returns what was drawn through a material since the last call, as "pass:width " for each drawing.
    std::string Passes() {
        std::string passes;
        for (const auto& drawing : engine::Drawings())
            if (!drawing.shader.empty())
                passes += engine::Format("{0}:{1} ", drawing.pass, drawing.target ? drawing.target->width : 0);
        engine::ForgetDrawings();
        return passes;
    }
    engine::Camera* camera = nullptr;
};

const engine::Properties& Global() { return engine::GlobalProperties(); }

// ---- water and light

TEST_F(Effects, WaterReflectsTheSceneAboveIt) {
    auto* water = NewRenderer("Scene/Water")->object()->Add<CustomWater>();
    auto* other = NewRenderer("Scene/Water")->object()->Add<CustomWater>();
    water->SoftEdge = other->Specular = true;
    camera->node()->SetPosition({4, 5, -10});
    camera->node()->LookAt({0, 0, 0});
    camera->clear = engine::Camera::Clear::Sky;
    camera->farPlane = 321;
    camera->background = {1, 0, 0, 1};
    auto* sky = camera->object()->Add<engine::SkyBox>();
    sky->material = std::make_shared<Material>(engine::Shader::Find("Scene/Water"));
    Step();
    const auto material = water->Get<engine::Renderer>()->materials[0];
    EXPECT_EQ(material->renderQueue, 3000);
    EXPECT_EQ(material->GetInt("_SrcBlend"), 5);
    EXPECT_EQ(material->GetInt("_DstBlend"), 10);
    EXPECT_EQ(material->GetFloat("_EdgeFactor"), 0.5f);
    EXPECT_TRUE(material->Get("ENABLE_REFLECTIVE").As<bool>());
    EXPECT_EQ(other->Get<engine::Renderer>()->materials[0]->GetInt("_SrcBlend"), 1);
    EXPECT_EQ(other->Get<engine::Renderer>()->materials[0]->GetInt("_DstBlend"), 0);
    for (const auto* surface : {water, other}) {
        const Material& drawn = *surface->Get<engine::Renderer>()->materials[0];
        EXPECT_EQ(drawn.Get("ENABLE_SOFTEDGE").As<bool>(), surface->SoftEdge);
        EXPECT_EQ(drawn.GetInt("_ZWrite"), surface->SoftEdge ? 0 : 1);
        EXPECT_EQ(drawn.Get("ENABLE_SPECULAR").As<bool>(), surface->Specular);
    }

    // Each water surface draws its own reflection. While it does, the other surface draws none.
    std::vector<engine::Camera*> mirrors;
    for (const auto& drawing : engine::Drawings())
        if (drawing.camera && drawing.camera != camera) mirrors.push_back(drawing.camera.Get());
    ASSERT_EQ(mirrors.size(), 2u);
    const engine::Camera& mirror = *mirrors[0];
    EXPECT_EQ(mirror.target, material->GetTexture("_ReflectionTex"));
    EXPECT_EQ(mirror.target->width, 256);
    EXPECT_EQ(mirror.cullingMask, ~0x10u);
    EXPECT_TRUE(mirror.Get<engine::SkyBox>()->enabled());
    EXPECT_EQ(mirror.Get<engine::SkyBox>()->material, sky->material);
    EXPECT_FALSE(mirror.enabled());  // or it would draw over the screen
    EXPECT_EQ(mirror.farPlane, camera->farPlane);
    EXPECT_EQ(mirror.background, camera->background);
    EXPECT_TRUE(camera->drawsDepth) << "one of the surfaces has soft edges";
    const Vec3 above{1, 2, 3}, below{1, 0.14f - 2, 3};
    EXPECT_LT(glm::distance(Vec2(mirror.WorldToScreen(above)) * 5.0f,
                            Vec2(camera->WorldToScreen(below)) * Vec2(1, 16 / 9.0f)),
              0.1f);
    for (const float side : {-4.0f, 4.0f}) {  // points below the water are clipped
        const auto see = [&](float height) {
            return mirror.projection() * mirror.view() * Vec4(side, height, side, 1);
        };
        EXPECT_LT(see(-0.5f).z, -see(-0.5f).w);
        EXPECT_GT(see(0.5f).z, -see(0.5f).w);
    }

    water->SoftEdge = false;
    Step();
    EXPECT_FALSE(camera->drawsDepth);

    const auto countMirrors = [] {
        int count = 0;
        engine::EachComponent([&](engine::Component& c) { count += c.object()->name.starts_with("Water Refl"); });
        return count;
    };
    const int before = countMirrors();
    auto* scene = engine::NewObject("cutscene")->Add<engine::Camera>();
    Step();
    EXPECT_EQ(countMirrors(), 2 * before);
    engine::DestroyNow(scene->object());
    Step(0.1);
    EXPECT_EQ(countMirrors(), before);

    const auto first = mirror.target;
    sky->material = nullptr;
    Step();
    EXPECT_EQ(mirror.target, first);
    EXPECT_FALSE(mirror.Get<engine::SkyBox>()->enabled());
    engine::DestroyNow(sky);
    Step();
    water->textureSize = 64;
    Step();
    EXPECT_EQ(mirror.target->width, 64);
    water->waterMode = CustomWater::WaterMode::Simple;
    const engine::Ref<SceneObject> object = mirror.object();
    Step();
    EXPECT_FALSE(object);
    EXPECT_FALSE(material->Get("ENABLE_REFLECTIVE").As<bool>());
    engine::DestroyNow(other);
    Step();
    EXPECT_EQ(engine::Find("Water Refl Camera id*"), nullptr);
}

TEST_F(Effects, ShadersReceiveTheLightOfTheScene) {
    const std::size_t before = Global().All().size();
    auto* lights = engine::NewObject("lights")->Add<CustomLight>();
    auto* sun = engine::NewObject("sun")->Add<engine::Light>();
    sun->node()->SetEulerAngles({90, 0, 0});
    sun->intensity = 3;
    sun->color = {1, 0.5f, 0, 1};
    lights->mainLight = sun;
    Step();
    EXPECT_LT(glm::distance(Global().GetVector("_MLightDir"), Vec4(0, 1, 0, 0)), 0.001f);
    EXPECT_EQ(Global().GetFloat("_MLightIntensity"), 3);
    EXPECT_EQ(Global().Get("_MLightColor").As<Color>(), sun->color);
    EXPECT_FALSE(Global().Has("_SLightDir"));

    lights->characterLight = sun;
    Step();
    engine::DestroyNow(lights->object());  // with its map
    EXPECT_EQ(Global().All().size(), before) << "the next map may have no light for characters";
}

// ---- graphics quality

TEST_F(Effects, CostlyPartsFollowTheGraphicsQuality) {
    SceneObject* effect = engine::NewObject("effect");
    SceneObject *sparks = engine::NewObject("sparks", effect->node()),
                *smoke = engine::NewObject("smoke", effect->node());
    auto* parts = effect->Add<VRN_EffectQuality>();
    parts->LowObjs = {sparks}, parts->MidObjs = {smoke};
    auto* armour = NewRenderer("VertexColor");
    const auto fine = armour->materials;
    auto* quality = armour->object()->Add<VRN_MaterialQuality>();
    quality->mats = {std::make_shared<Material>()};
    auto* helmet = NewRenderer("VertexColor");
    helmet->object()->Add<VRN_MaterialQuality>();  // has no simpler materials
    for (const int level : {1, 3, 2, 3, 1, 2}) {
        SettingMgr::Instance()->SetPicSetting(level);
        EXPECT_EQ(sparks->Active(), level > 1);
        EXPECT_EQ(smoke->Active(), level > 2);
        EXPECT_EQ(armour->materials, level > 1 ? fine : quality->mats);
        EXPECT_EQ(helmet->materials.size(), 1u);
    }
}

// Components that animate a material give the renderer a copy of it when they wake.
TEST_F(Effects, MaterialsStayAnimatedAfterEachChangeOfTheGraphicsQuality) {
    for (const int level : {3, 1}) {
        SettingMgr::Instance()->SetPicSetting(level);
        auto* renderer = NewRenderer("Effect/Additive");
        SceneObject* object = renderer->object();
        object->SetActive(false);
        object->Add<VRN_MaterialQuality>()->mats = {std::make_shared<Material>()};
        auto* animation = object->Add<EffectMaterialScript>();
        animation->material = renderer->materials[0];
        object->SetActive(true);
        EXPECT_EQ(renderer->materials[0] == animation->material, level == 3);
        SettingMgr::Instance()->SetPicSetting(1);
        renderer->OwnMaterial();  // others change the cheaper material, too
        object->SetActive(false);
        object->SetActive(true);
        SettingMgr::Instance()->SetPicSetting(3);
        EXPECT_EQ(renderer->materials[0], animation->material);

        renderer->materials = {std::make_shared<Material>()};  // flashes after a hit
        object->SetActive(false);
        object->SetActive(true);
        for (const int changed : {1, 3}) SettingMgr::Instance()->SetPicSetting(changed);
        EXPECT_EQ(renderer->materials[0], animation->material);
    }
}

// Low quality has no shadows. At the high one, only the local player's shadow is projected.
TEST_F(Effects, ShadowsFollowTheGraphicsQuality) {
    ShipFile("Effect/common/fx_shadow.sceneobject", R"({"tag": "blob"})");
    ShipFile("Effect/common/fx_shadow_pro.sceneobject",
             R"({"tag": "projector", "components": [{"class": "CameraLock"}], "children": [
                 {"name": "Camera", "components": [{"class": "Camera", "enabled": false}]}]})");
    for (const bool isPlayer : {true, false}) {
        SettingMgr::Instance()->SetPicSetting(1);
        CActorObject* actor = isPlayer ? static_cast<CActorObject*>(NewMainPlayer({3, 0, 1})) : NewActor();
        auto* shadow = actor->object()->GetOrAdd<EntityShadow>();
        shadow->Init(actor, 1);
        shadow->SetSize(7);
        shadow->ShowShadow();
        EXPECT_FALSE(engine::FindTagged("blob"));
        for (const int level : {1, 3, 2, 3, 1, 2}) {
            SettingMgr::Instance()->SetPicSetting(level);
            shadow->ChangeShow(1);
            Step();
            const SceneObject *blob = engine::FindTagged("blob"), *projector = engine::FindTagged("projector");
            EXPECT_EQ(bool(projector), isPlayer && level == 3);
            EXPECT_EQ(bool(blob), level > 1 && !projector);
            if (blob) {
                EXPECT_EQ(blob->node()->position(), actor->GetPosition());
                EXPECT_EQ(blob->node()->localScale(), Vec3(3));
                EXPECT_LT(engine::Distance(blob->node()->forward(), -engine::kUp), 0.001f);
            }
            if (!projector) continue;
            EXPECT_EQ(projector->node()->position(), actor->GetPosition() + Vec3(0, 2, 1));
            EXPECT_EQ(projector->node()->forward(), engine::kForward);
            EXPECT_EQ(projector->GetBelow<engine::Camera>()->orthographicSize, 7);
        }
        actor->RecycleObj();
    }
}

TEST_F(Effects, AnActorWhoseShadowIsHiddenCastsNone) {
    ShipFile("Effect/common/fx_shadow.sceneobject", "{}");
    CActorObject* actor = NewActor();
    const auto* body = actor->object()->GetBelow<engine::Renderer>();
    auto* shadow = actor->object()->GetOrAdd<EntityShadow>();
    shadow->Init(actor, 1);
    for (const bool isShown : {false, true}) {
        isShown ? shadow->ShowShadow() : shadow->HideShadow();
        EXPECT_EQ(body->castsShadow, isShown);
    }
    for (const bool isShown : {false, true}) {  // in a cutscene
        shadow->SetActive(isShown);
        EXPECT_EQ(body->castsShadow, isShown);
    }
    shadow->HideShadow();  // it has died before the cutscene ends
    shadow->SetActive(true);
    EXPECT_FALSE(body->castsShadow);
}

// The scripts choose how many players are shown. A function that fails or is missing changes nothing.
TEST_F(Effects, ScriptsSetTheNumberOfVisiblePlayers) {
    using Display = VRN_PlayerDisplayMgr;
    const int most = Display::MAX_VISIBLE_NUM, radius = Display::MAX_VISIBLE_RADUIS;
    ExpectErrors(1);
    LuaMgr::DoString(
        R"(QualityManager = {InitDeviceQuality = function() quality = 3 end,
                        GetQuality = function() return quality end, GetDisplayNum = function() return 7 end,
                        GetMaxModelRadius = function() return 9 end, GetMaxNum = function() error("no number") end})");
    const SettingMgr& settings = *SettingMgr::Instance();
    EXPECT_EQ(settings.PicSetting(), 3);
    EXPECT_EQ(settings.ActorDisplayNum(), 7);
    EXPECT_EQ(Display::MAX_SHOW_NUM, 7);
    EXPECT_EQ(Display::MAX_VISIBLE_NUM, most);
    EXPECT_EQ(Display::MAX_VISIBLE_RADUIS, radius);
    EXPECT_EQ(std::exchange(Display::MAX_SHOW_RADUIS, 8), 9);
}

// ---- fog

class Fogs : public Effects {
protected:
    void SetUp() override {
        Effects::SetUp();
        scene = engine::NewObject("fog")->Add<FogManager>();
        SceneObject* object = engine::NewObject("ridge");
        auto* box = object->Add<engine::BoxCollider>();
        box->isTrigger = true;
        object->Add<engine::MeshRenderer>();  // shows editors the volume
        volume = object->Add<FogTriggerObject>();
        volume->far = 40;
        volume->heightFogColor = {0, 0, 1, 1};
        walker = NewMainPlayer({9, 0, 0})->object();
        Step();
    }
    void Pass() {
        walker->node()->SetPosition({0, 0, 0});
        Step();
        walker->node()->SetPosition({9, 0, 0});
        Step();
    }
    engine::Ref<FogManager> scene;
    FogTriggerObject* volume = nullptr;
    SceneObject* walker = nullptr;
};

TEST_F(Fogs, ChangeWhenThePlayerPassesTheVolume) {
    EXPECT_FALSE(volume->Get<engine::MeshRenderer>()->enabled());
    scene->bFog = false;
    Step();
    EXPECT_FALSE(Global().Get("_FOG_ON").As<bool>());
    Pass();
    Step(0.96);
    EXPECT_TRUE(Global().Get("_FOG_ON").As<bool>());
    EXPECT_NEAR(Global().GetVector("_FogParam").w, 70, 1.5);
    EXPECT_NEAR(scene->heightFogColor.r, 0.5, 0.03);
    Step(1.1);
    EXPECT_EQ(scene->far, 40);
    SceneObject* player = std::exchange(walker, NewActor()->object());
    Pass();  // another actor doesn't count
    Step(1);
    EXPECT_EQ(scene->far, 40);
    walker = player;
    Pass();
    EXPECT_FALSE(scene->bFog);
    Step(2.1);
    EXPECT_EQ(scene->far, 100);
    EXPECT_EQ(scene->heightFogColor, (Color{1, 1, 1, 1}));
}

TEST_F(Fogs, AlsoChangeWhenThePlayerLeapsOverTheVolume) {
    volume->m_needTime = 0;
    volume->node()->SetPosition({0, 1, 0});
    const auto goTo = [&](Vec3 place) {
        walker->node()->SetPosition(place);
        Step(0.1);
        return scene->far;
    };
    EXPECT_EQ(goTo({9, 0, 9}), 100);
    EXPECT_EQ(goTo({-9, 0, -9}), 40);
    EXPECT_EQ(goTo({-9, 0, 9}), 40);     // this line doesn't cross the volume
    EXPECT_EQ(goTo({0, 0, 0.9f}), 100);  // into the volume
    EXPECT_EQ(goTo({0, 0, -9}), 100);    // leaving changes nothing: the passage counted on the way in
    EXPECT_EQ(goTo({0, 0, -4}), 100);    // towards the volume, but not as far
}

TEST_F(Fogs, ChangeAtEachPassageOfAWalk) {
    struct Walk : engine::Component {
        void OnTick() override { node()->SetPosition(node()->position() + Vec3(step, 0, 0)); }
        float step = 0;
    };
    auto* walk = walker->Add<Walk>();
    for (const float speed : {0.3f, 1.3f, 0.3f, 1.3f}) {  // units for each frame
        volume->m_needTime = 0;
        for (const int far : {40, 100, 40, 100}) {
            walk->step = far == 40 ? -speed : speed;
            while (std::abs(walker->node()->position().x + walk->step) < 9.5f) Step();
            walk->step = 0;
            Step(0.1);
            EXPECT_EQ(scene->far, far) << speed;
        }
        // A volume that is created during the game ticks after the player's body.
        SceneObject* next = engine::Instantiate(volume->object());
        engine::DestroyNow(volume->object());
        volume = next->Get<FogTriggerObject>();
    }
}

TEST_F(Fogs, StayWhenThePlayerMorphsInsideTheVolume) {
    volume->m_needTime = 0;
    engine::DestroyNow(walker);
    for (int body = 0; body < 3; ++body) {
        if (body > 0) engine::DestroyNow(CoreEntry::gActorMgr()->MainPlayer->object());
        auto* collider = NewMainPlayer()->Get<engine::Collider>();
        for (const bool enabled : {true, false, true}) {  // off while the player changes shape
            collider->SetEnabled(enabled);
            Step(0.2);
            EXPECT_EQ(scene->far, 40) << body;
        }
    }
}

TEST_F(Fogs, OfSeveralVolumesTheLastEnteredCounts) {
    SceneObject* swamp = engine::Instantiate(volume->object());
    swamp->Get<FogTriggerObject>()->far = 20;
    volume->node()->SetPosition({0, 5, 0});
    Step();
    const auto pass = [&](int height) {
        walker->node()->SetPosition({0, float(height), 0});
        Step();
        walker->node()->SetPosition({9, 0, 0});
        Step(0.5);
    };
    const struct {
        int first, second;
        float far;
    } walks[] = {{5, 0, 20}, {0, 5, 100}, {5, 0, 20}, {5, 0, 100}};
    for (const auto& walk : walks) {
        pass(walk.first);
        pass(walk.second);
        Step(4);
        EXPECT_EQ(scene->far, walk.far) << &walk - walks;
    }
}

TEST_F(Fogs, FinishOneChangeBeforeTheNext) {
    Pass();
    Pass();  // back again during the change
    Step(2);
    EXPECT_NEAR(scene->far, 40, 3);
    Step(2.1);
    EXPECT_EQ(scene->far, 100);
    volume->m_needTime = 0;
    volume->distanceFogColor = {0, 1, 0, 1};
    Pass();
    EXPECT_EQ(scene->far, 40);
    EXPECT_EQ(Global().Get("_DistanceFogColor").As<Color>(), volume->distanceFogColor);
    EXPECT_EQ(Global().Get("_HeightFogColor").As<Color>(), volume->heightFogColor);
    engine::Destroy(scene->object());
    Step();
    EXPECT_FALSE(Global().Get("_FOG_ON").As<bool>());
    const engine::Ref<SceneObject> lost = engine::NewObject("volume");
    lost->Add<FogTriggerObject>();
    Step();
    EXPECT_FALSE(lost);
}

// ---- effects on the camera's picture

TEST_F(Effects, PanelsBlurTheGameBehindThem) {
    auto* model = engine::NewObject("model view")->Add<engine::Camera>();
    model->target = engine::NewRenderTexture("model", 10, 10);
    auto* sky = engine::NewObject("sky")->Add<engine::Camera>();
    sky->depth = -1;
    auto* image = engine::NewObject("panel")->Add<engine::RawImage>();
    auto* blur = image->object()->Add<VRN_BackGroundBlur>();
    EXPECT_FALSE(CommonTools::IsRenderActive(image->node()));
    Step();
    std::string sizes;
    std::vector<engine::Camera*> captured;
    for (const auto& drawing : engine::Drawings()) {
        if (drawing.pass == 0 && !drawing.shader.empty())
            sizes += std::to_string(engine::RoundHalfEven(drawing.values.GetFloat("_blurSize") * 10)) + " ";
        if (drawing.camera && drawing.camera != model && drawing.target) captured.push_back(drawing.camera.Get());
    }
    EXPECT_EQ(sizes, "0 9 18 27 36 45 ");
    EXPECT_EQ(captured, (std::vector{sky, camera}));  // by depth, as on the screen
    EXPECT_EQ(Passes(), "0:1280 1:1280 0:1280 1:1280 0:1280 1:1280 0:1280 1:1280 0:1280 1:1280 0:1280 1:1280 ");
    EXPECT_TRUE(image->texture && CommonTools::IsRenderActive(image->node()));
    EXPECT_EQ(image->color, (Color{0.7f, 0.7f, 0.7f, 1}));
    EXPECT_EQ(camera->target, nullptr);
    EXPECT_TRUE(model->target) << "a view of a panel doesn't show on the screen";
    blur->SetEnabled(false);
    EXPECT_EQ(engine::Picture::Lent(), 0);

    blur->SetEnabled(true);
    blur->SetEnabled(false);  // before the end of the frame, which takes the picture
    Step();
    EXPECT_EQ(engine::Picture::Lent(), 0);
    engine::Device().imageEffects = false;
    blur->SetEnabled(true);
    EXPECT_EQ(image->color, (Color{0, 0, 0, 0.7f}));
    EXPECT_TRUE(CommonTools::IsRenderActive(image->node()));
}

TEST_F(Effects, TheInterfaceGetsASmallBlurredPicture) {
    auto* blur = camera->object()->Add<VRN_MobileBlur>();
    blur->blurShader = engine::Shader::Find("Hidden/Fast Blur");
    blur->blurSize = 16;
    blur->blurIterations = 2;
    camera->clear = engine::Camera::Clear::Depth;
    Step();
    Passes();
    blur->OnDo();
    EXPECT_EQ(Passes(), "");  // `BlurImp` hasn't enabled it yet
    blur->BlurImp(true);
    for (const auto type : {BlurType::Standard, BlurType::Sgx}) {
        blur->blurType = type;
        blur->OnDo();
        EXPECT_EQ(engine::Drawings().back().values.GetVector("_Parameter"), Vec4(2, -2, 0, 0));
        EXPECT_EQ(
            std::ranges::count_if(engine::Drawings(),
                                  [](const auto& d) { return d.camera && d.target && d.target->width == 80; }),
            1);
        EXPECT_EQ(Passes(), type == BlurType::Sgx ? "3:80 4:80 3:80 4:80 " : "1:80 2:80 1:80 2:80 ");
        EXPECT_EQ(Global().GetTexture("_blurTexture")->height, 45);
        EXPECT_EQ(engine::Picture::Lent(), 1);
    }
    const auto& copy = *engine::Find("ShaderCamera")->Get<engine::Camera>();
    EXPECT_EQ(copy.cullingMask, engine::LayerMask({"UI"}));
    EXPECT_EQ(copy.clear, engine::Camera::Clear::Depth) << "no sky behind the interface";
    EXPECT_FALSE(copy.enabled()) << "would draw over the screen";
    blur->SetEnabled(false);
    Step();
    EXPECT_EQ(engine::Picture::Lent(), 0);
    EXPECT_EQ(engine::Find("ShaderCamera"), nullptr);
}

TEST_F(Effects, BloomDrawsItsPassesInTheChosenResolution) {
    auto* bloom = camera->object()->Add<FastBloom_Fixed>();
    bloom->shader = engine::Shader::Find("Hidden/Fast Bloom");
    bloom->blurSize = 2;
    engine::ForgetDrawings();
    Step();
    const auto first = std::ranges::find(engine::Drawings(), 1, &engine::Drawing::pass);
    EXPECT_EQ(first->values.GetVector("_Parameter"), Vec4(1, 0, bloom->threshhold, bloom->intensity));
    EXPECT_TRUE(engine::Drawings().back().values.GetTexture("_Bloom")) << "the glow";
    EXPECT_EQ(Passes(), "1:320 2:320 3:320 0:0 ");
    bloom->resolution = FastBloom_Fixed::Resolution::High;
    bloom->blurType = BlurType::Sgx;
    Step();
    EXPECT_EQ(Passes(), "1:640 4:640 5:640 0:0 ");
    bloom->blurIterations = 3;
    Step();
    EXPECT_EQ(engine::Drawings().back().values.GetVector("_Parameter").x, 4) << "each blur is wider than the last";
    EXPECT_EQ(Passes(), "1:640 4:640 5:640 4:640 5:640 4:640 5:640 0:0 ");
    EXPECT_EQ(engine::Picture::Lent(), 0);
    camera->object()->Add<FastBloom_Fixed>();  // has no shader
    Step();
    EXPECT_EQ(camera->object()->GetAll<FastBloom_Fixed>()[1]->enabled(), false);
}

TEST_F(Effects, AStrongBloomBrightensThePageMore) {
    auto* bloom = camera->object()->Add<FastBloom_Fixed>();
    bloom->shader = engine::Shader::Find("Hidden/Fast Bloom");
    bloom->intensity = 3;
    Step();
    const auto frame = engine::MakeFrame();
    const auto cameras = std::ranges::find(frame->settings, "cameras", [](const auto& s) { return s.first; });
    EXPECT_NE(cameras->second->find("brightness(calc(1 + 3 / 15))"), std::string::npos) << *cameras->second;
    engine::ForgetFrames();
}

TEST_F(Effects, TheLastHolderEndsTheRadialBlur) {
    auto* blur = camera->object()->Add<VRN_RadialBlur>();
    blur->SetEnabled(false);
    SceneObject* effect = engine::NewObject("explosion");
    effect->node()->SetPosition({3, 0, 0});
    auto* pulse = effect->Add<VRN_RadialBlurControl>();
    pulse->SetEnabled(false);
    pulse->blurStrengthCurve = engine::Curve({{0, 0, 1, 1}, {1, 1, 1, 1}});
    pulse->blurWidthCurve = engine::Curve({{0, 1, -1, -1}, {1, 0, -1, -1}});
    pulse->timeStart = 0.2f;
    pulse->SetEnabled(true);
    Step(0.18);
    EXPECT_FALSE(blur->enabled());
    Step(0.54);
    EXPECT_NEAR(blur->blurStrength, 250, 15);
    EXPECT_NEAR(blur->blurWidth, pulse->width / 2, pulse->width / 20);
    EXPECT_GT(blur->center.x, 0.6) << "where the effect is on the screen";
    EXPECT_NEAR(blur->center.y, 0.5, 0.01);
    Passes();
    Step();
    const engine::Properties& drawn = engine::Drawings().back().values;
    EXPECT_FLOAT_EQ(drawn.GetFloat("_BlurWidth"), blur->blurWidth);
    EXPECT_FLOAT_EQ(drawn.GetFloat("_BlurStrength"), blur->blurStrength);
    EXPECT_EQ(drawn.GetVector("_Center"), Vec4(blur->center, 0, 0));
    EXPECT_EQ(Passes(), "0:0 ");
    blur->iteration = 3;
    Step();
    EXPECT_EQ(Passes(), "0:1280 0:1280 0:0 ");
    auto skill = VRN_RadialBlur::HoldOnMainCamera();
    Step(0.6);
    EXPECT_TRUE(blur->enabled());
    skill = nullptr;
    EXPECT_FALSE(blur->enabled());
    EXPECT_EQ(blur->blurStrength, 2.2f);  // as before the effect, for the next skill
    EXPECT_EQ(blur->blurWidth, 1);

    pulse->SetEnabled(false);
    pulse->SetEnabled(true);
    Step(0.5);
    EXPECT_TRUE(blur->enabled());
    pulse->SetEnabled(false);
    EXPECT_FALSE(blur->enabled());
    Step(1);
    EXPECT_FALSE(blur->enabled());
}

// ---- materials

TEST(TileSequences, TakeOneTileAfterTheOther) {
    TileSequence sheet;
    sheet.tileCol = 4;
    sheet.tileRow = 2;
    sheet.seqValue = 0.1f;
    EXPECT_EQ(sheet.Place(0), Vec4(0, 0.5, 0.25, 0.5));
    EXPECT_EQ(sheet.Place(6), Vec4(0.5, 0, 0.25, 0.5));
    EXPECT_EQ(sheet.After(2, 0.05).tile, 2);
    EXPECT_EQ(sheet.After(2, 0.11).tile, 3);
    EXPECT_EQ(sheet.After(7, 0.11).tile, 0);
    EXPECT_FALSE(sheet.After(7, 0.11).ends);
    sheet.once = true;
    EXPECT_FALSE(sheet.After(6, 0.11).ends);
    EXPECT_TRUE(sheet.After(7, 0.11).ends);
    sheet.tileCol = 2, sheet.tileRow = 1;
    EXPECT_EQ(sheet.After(0, 0.11).tile, 1);
    sheet.tileCol = 1;
    EXPECT_FALSE(sheet.After(0, 0.11).ends) << "a single picture stays";
    sheet.tileCol = 4, sheet.tileRow = 2;
    sheet.seqType = TileSequence::SeqType::TimeRandom;
    for (const double shownFor : {0.05, 0.11}) EXPECT_EQ(sheet.After(2, shownFor).changes, shownFor > 0.1);
    std::set<int> tiles;
    for (int i = 0; i < 500; ++i) tiles.insert(sheet.After(2, 0.11).tile);
    EXPECT_EQ(tiles, (std::set{0, 1, 2, 3, 4, 5, 6, 7}));
    sheet.seqType = TileSequence::SeqType::FixedFrame;
    sheet.seqValue = 9.7f;
    EXPECT_EQ(sheet.After(0, 0).tile, 1);
    sheet.tileCol = 0;
    sheet.tileRow = -3;
    EXPECT_EQ(sheet.After(5, 0).tile, 0);
    EXPECT_EQ(sheet.Place(0), Vec4(0, 0, 1, 1));
}

TEST_F(Effects, OfTheSameKindHaveColoursOfTheirOwn) {
    const auto shared = std::make_shared<Material>(engine::Shader::Find("Effect/Additive"));
    std::vector<engine::MeshRenderer*> renderers;
    for (const float alpha : {0.2f, 0.8f}) {
        SceneObject* object = engine::NewObject("effect");
        object->SetActive(false);
        renderers.push_back(object->Add<engine::MeshRenderer>());
        renderers.back()->materials = {shared};
        auto* effect = object->Add<EffectMaterialScript>();
        effect->material = shared;
        effect->color = {1, 0, 0, alpha};
        effect->brightness = 2 * alpha;
        effect->layer =
            alpha < 0.5f ? EffectMaterialScript::LayerMode::Front : EffectMaterialScript::LayerMode::Back;
        object->SetActive(true);
    }
    Step();
    EXPECT_EQ(renderers[0]->materials[0]->color(), (Color{1, 0, 0, 0.2f}));
    EXPECT_EQ(renderers[1]->materials[0]->color(), (Color{1, 0, 0, 0.8f}));
    EXPECT_EQ(renderers[1]->materials[0]->Get("_Brightness").As<float>(), 1.6f);
    EXPECT_LT(renderers[0]->materials[0]->renderQueue, renderers[1]->materials[0]->renderQueue);
}

TEST_F(Effects, PooledEffectsShowTheirTilesAgain) {
    SceneObject* object = engine::NewObject("effect");
    object->SetActive(false);
    auto* renderer = object->Add<engine::MeshRenderer>();
    auto* effect = object->Add<EffectMaterialScript>();
    effect->AdditiveShader = engine::Shader::Find("Effect/Additive");
    effect->blend = EffectMaterialScript::BlendMode::Additive;
    effect->layer = EffectMaterialScript::LayerMode::Back;
    effect->mainTex = engine::NewRenderTexture("fire", 1, 1);
    effect->color = {1, 0, 0, 0.8f};
    effect->tileCol = 4;
    effect->seqValue = 0.1f;
    effect->once = true;
    effect->delay = 0.5f;
    for (int use = 0; use < 2; ++use) {
        object->SetActive(true);
        VRN_RenderQueueUtil::ChangeAllChild(-1, object->node());  // resets the render queue, as the pool does
        const Material& material = *renderer->materials[0];
        EXPECT_EQ(material.shader, effect->AdditiveShader);
        EXPECT_TRUE(material.Has("MASK_OFF") && !material.Has("MASK_ON"));
        EXPECT_EQ(material.GetTexture("_MainTex"), effect->mainTex);
        Step(0.48);
        EXPECT_EQ(material.renderQueue, 3001);
        renderer->materials[0]->renderQueue = 3100;  // by another component
        EXPECT_EQ(material.color().a, 0);
        Step(0.18);
        EXPECT_EQ(material.color().a, 0.8f);
        EXPECT_EQ(material.GetVector("_UVTile"), Vec4(0.25, 0, 0.25, 1));
        EXPECT_EQ(material.renderQueue, 3100);
        Step(0.5);
        EXPECT_EQ(material.color().a, 0);
        object->SetActive(false);
    }
    object->SetActive(true);
    std::set<std::string> keys;  // tell which effects may share a material
    effect->uscale = 2, effect->uvrotate = 30, effect->maskuoffset = 0.5f, effect->maskuvrotate = 60;
    effect->layer = EffectMaterialScript::LayerMode::Front;
    effect->maskTex = effect->mainTex;  // a script gives it a mask, and takes the mask away again
    for (const bool masked : {true, false}) {
        effect->RefreshTexture();
        effect->RefreshParameter();
        EXPECT_EQ(renderer->materials[0]->Has("MASK_ON"), masked);
        EXPECT_EQ(renderer->materials[0]->renderQueue, 2999);
        EXPECT_TRUE(renderer->materials[0]->Get(masked ? "MASK_ON" : "MASK_OFF").As<bool>());
        EXPECT_EQ(renderer->materials[0]->GetTexture("_MaskTex"), effect->mainTex);
        EXPECT_EQ(renderer->materials[0]->GetVector("_UVParam"), Vec4(0, 0, 2, 1));
        EXPECT_EQ(renderer->materials[0]->GetFloat("_Rotate"), 30);
        EXPECT_EQ(renderer->materials[0]->GetFloat("_MaskRotate"), 60);
        EXPECT_EQ(renderer->materials[0]->GetVector("_MaskUVParam").x, 0.5f);
        keys.insert(effect->EncodePropertyLess());
        EXPECT_EQ(renderer->materials[0]->Has("MASK_OFF"), !masked);
        effect->maskTex = nullptr;
    }
    EXPECT_EQ(keys.size(), 2u);
    const std::string key = effect->EncodePropertyLess();
    EXPECT_EQ(key.size(), 32u);
    effect->blend = EffectMaterialScript::BlendMode::AlphaBlend;
    EXPECT_NE(effect->EncodePropertyLess(), key);
    effect->mainTex->name = std::string(600, 'x');
    EXPECT_THROW(effect->EncodePropertyLess(), std::length_error);
}

TEST_F(Effects, AlphaCurvesFadeTheMaterialAtEachUse) {
    auto* renderer = NewRenderer("OrvekMobile/Character");
    renderer->materials[0]->SetColor({1, 0, 0, 0.9f});
    renderer->object()->SetActive(false);
    auto* fade = renderer->object()->Add<AlphaCurve>();
    renderer->object()->SetActive(true);
    Step();
    EXPECT_EQ(renderer->materials[0]->color().a, 0.9f);  // without keys nothing changes
    renderer->object()->SetActive(false);
    fade->ani = engine::Curve({{0, 1, -0.5f, -0.5f}, {1, 0.5f, -0.5f, -0.5f}});
    const auto color = [&] { return renderer->materials[0]->color(); };
    for (int use = 0; use < 2; ++use) {
        renderer->object()->SetActive(true);
        Step(0.5);
        EXPECT_NEAR(color().a, 0.75, 0.01);
        EXPECT_EQ(color().r, 1);
        EXPECT_EQ(color().g, 0);
        Step(2);
        EXPECT_EQ(color().a, 0.5f);
        renderer->object()->SetActive(false);
    }
    fade->ani.wrap = engine::CurveWrap::PingPong;
    renderer->object()->SetActive(true);
    Step(1.5);
    EXPECT_NEAR(color().a, 0.75, 0.01);
    Step(1);
    EXPECT_NEAR(color().a, 0.75, 0.02);
}

TEST_F(Effects, AlphaCurvesAlsoFadeAnimatedMaterials) {
    auto* renderer = NewRenderer("Effect/Additive");
    renderer->object()->SetActive(false);
    renderer->object()->Add<AlphaCurve>()->ani = engine::Curve({{0, 1}, {1, 0.5f}});
    renderer->object()->Add<EffectMaterialScript>()->material = renderer->materials[0];
    renderer->object()->SetActive(true);
    Step(3);
    EXPECT_EQ(renderer->materials[0]->color().a, 0.5f);
}

// Both the fade and the graphics quality change the renderer's materials.
TEST_F(Effects, AlphaCurvesFadeAtEachGraphicsQuality) {
    for (const int level : {1, 3}) {
        SettingMgr::Instance()->SetPicSetting(level);
        auto* renderer = NewRenderer<engine::SkinnedRenderer>("OrvekMobile/Character");
        renderer->object()->SetActive(false);
        renderer->object()->Add<VRN_MaterialQuality>()->mats = {renderer->materials[0]->Copy()};
        renderer->object()->Add<AlphaCurve>()->ani = engine::Curve({{0, 1}, {1, 0.5f}});
        renderer->object()->SetActive(true);
        Step(3);
        EXPECT_EQ(renderer->materials[0]->color(), (engine::Color{1, 1, 1, 0.5f}));
        SettingMgr::Instance()->SetPicSetting(4 - level);
        Step();
        EXPECT_EQ(renderer->materials[0]->color().a, 0.5f);
    }
}

TEST_F(Effects, WholeEffectsGrowAndShrink) {
    SceneObject* effect = engine::NewObject("effect");
    auto* particles = engine::NewObject("sparks", effect->node())->Add<engine::ParticleSystem>();
    auto* trail = engine::NewObject("trail", effect->node())->Add<engine::TrailRenderer>();
    auto* scaler = effect->Add<VRN_ParticleScaler>();
    particles->startSpeed = particles->gravity = trail->endWidth = 1;
    for (const float scale : {2.0f, 0.0f, 0.5f}) {
        scaler->particleScale = scale;
        Step(0.1);
        const float now = scale == 0 ? 2 : scale;
        EXPECT_FLOAT_EQ(effect->node()->localScale().x, now);
        for (const float value :
             {particles->startSize, particles->startSpeed, particles->gravity, trail->startWidth, trail->endWidth})
            EXPECT_FLOAT_EQ(value, now);
    }
}

}  // namespace
