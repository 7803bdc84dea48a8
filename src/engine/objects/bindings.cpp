// Describes the engine's components, assets and services for scripts and template files. Plain values, the
// clock, scene objects, routines and web requests are described in lua/bindings_engine.cpp.
#include <tuple>

#include "engine/interface/input.h"
#include "engine/objects/class.h"
#include "engine/physics/capsule_mover.h"
#include "engine/physics/nav_agent.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "engine/services/date_time.h"
#include "engine/services/device.h"
#include "engine/services/prefs.h"
#include "engine/show/audio.h"
#include "engine/show/camera.h"
#include "engine/show/clip_player.h"
#include "engine/show/curve_animator.h"
#include "engine/show/renderer.h"
#include "engine/show/timeline.h"
#include "engine/show/tween.h"
#include "engine/show/weapon_trail.h"

namespace engine {

// Fills a `Registry` with the names under which scripts and template files reach C++ classes,
// members and enum values. `RegisterEngine` is the entry point and passes the same registry
// through one function per group of classes. Each class is opened with `Begin`, linked to its base
// with `Base`, and then given members, either as member pointers or as small lambdas where a
// signature must be adapted. A base that is described here comes before the classes that build on
// it, so `Asset` precedes `Mesh` and `Tweener` precedes `TweenPosition`.
void RegisterInterface(Registry& registry);  // defined in interface/bindings.cpp

// Rays and boxes in the form in which scripts get them.
struct SharedRay : Shared, Ray {
    // Copies the ray without normalizing it. The script constructor of `Ray` normalizes the
    // direction beforehand, while `ScreenRay` hands over the camera's ray unchanged.
    explicit SharedRay(const Ray& ray) : Ray(ray) {}
    // `distance` counts in lengths of `direction`, so it is a true distance only while the
    // direction has length 1. From origin (0, 1, 0) along (0, 0, 1), a distance of 5 gives (0, 1,
    // 5); along (0, 0, 2) it would give (0, 1, 10).
    Vec3 At(float distance) const { return origin + direction * distance; }
};
// Only the center and the full size are stored. The corners are computed on each call, so they
// follow any change of either field. The size must not be negative, or `Low` would lie above
// `High`.
struct SharedBounds : Shared {
    SharedBounds(Vec3 center, Vec3 size) : center(center), size(size) {}
    Vec3 center, size;
    Vec3 Low() const { return center - size / 2.0f; }
    Vec3 High() const { return center + size / 2.0f; }
    // Clamping leaves a point unchanged exactly when it lies in the box, and the borders count as
    // inside. With center 0 and size 2 on each axis, (1, 0, 0) stays as it is and is contained,
    // while (1.5, 0, 0) becomes (1, 0, 0) and is not.
    bool Contains(Vec3 point) const { return glm::clamp(point, Low(), High()) == point; }
    // Grows the box just enough to reach the point; it never shrinks it, apart from rounding. On
    // an axis with center 0 and size 2, the point 5 gives the corners -1 and 5, hence center 2 and
    // size 6.
    void Encapsulate(Vec3 point) {
        // Both corners must be taken before `center` is assigned, because `Low` and `High` are
        // derived from it.
        Vec3 low = glm::min(Low(), point), high = glm::max(High(), point);
        center = (low + high) / 2.0f;
        size = high - low;
    }
};

namespace {

void RegisterGeometry(Registry& registry) {
    // Normalizing here lets a script pass a direction of any usable length, such as the difference
    // of two positions, and still give `At` a real distance.
    auto ray = registry.Begin<SharedRay>("Ray").Constructor([](Vec3 origin, Vec3 direction) {
        return std::make_shared<SharedRay>(Ray{origin, Normalized(direction)});
    });
    // `MEMBERS` uses each name both for the C++ member and for the registered one. Renaming such a
    // member in C++ therefore also renames it for scripts and templates.
    MEMBERS(ray, Field, origin, direction);
    MEMBERS(ray, Method, At);
    // The second argument is the full size, not half of it: `Bounds` with center 0 and size 2
    // reaches from -1 to 1.
    auto bounds = registry.Begin<SharedBounds>("Bounds").Constructor<Vec3, Vec3>();
    MEMBERS(bounds, Field, center, size);
    // The corners have getters but no setters, as they are not stored. A script moves them through
    // `center`, `size` or `Encapsulate`.
    bounds.Property("min", &SharedBounds::Low).Property("max", &SharedBounds::High);
    MEMBERS(bounds, Method, Contains, Encapsulate);
}

void RegisterAssetClasses(Registry& registry) {
    registry.Begin<Asset>("Asset").Field("name", &Asset::name);
    registry.Begin<TextAsset>("TextAsset").Base<Asset>().Property("text", &TextAsset::Text);
    registry.Begin<Template>("Template").Property("root", &Template::Root);
    // The dimensions are registered with `kRead`, unlike those of `Sprite` below, which a script
    // can fill in after creating an empty sprite.
    registry.Begin<Texture>("Texture")
        .Base<Asset>()
        .Field("width", &Texture::width, kRead)
        .Field("height", &Texture::height, kRead);
    auto sprite = registry.Begin<Sprite>("Sprite").Base<Asset>();
    MEMBERS(sprite, Field, width, height, texture);
    sprite.Constructor<>();
    registry.Begin<Font>("Font").Base<Asset>();
    registry.Begin<AudioClip>("AudioClip").Base<Asset>().Field("length", &AudioClip::length, kRead);
    registry.Begin<Clip>("Clip").Base<Asset>().Field("length", &Clip::length, kRead);
    // `Shader` is not linked to `Asset` here, so it has to describe its own `name`.
    registry.Begin<Shader>("Shader")
        .Field("name", &Shader::name, kRead)
        .Static("Find", [](const std::string& name) { return Shader::Find(name); });
    auto material = registry.Begin<Material>("Material").Base<Asset>();
    MEMBERS(material, Field, shader, renderQueue);
    // Reading takes the color from `color`, but writing goes through `SetColor` rather than
    // straight into a field.
    material.Property("color", &Material::color, &Material::SetColor)
        .Method("Has", &Material::HasProperty)
        .Method("Get", [](Material& m, const std::string& name) { return m.Get(name); })
        .Method("Set", [](Material& m, const std::string& name, const Value& value) { m.Set(name, value); })
        .Constructor([](std::shared_ptr<Shader> shader) { return std::make_shared<Material>(std::move(shader)); });
    // The lambdas give scripts a narrower interface than the C++ class: keys can be added, read
    // one by one and smoothed, but the list of keys itself is not handed out.
    registry.Begin<SharedCurve>("Curve")
        .Constructor<>()
        .Method("At", [](SharedCurve& c, float time) { return c.At(time); })
        .Method("Add",
                [](SharedCurve& c, float time, float value, float inTangent, float outTangent) {
                    // The values in braces after this lambda stand in for trailing arguments that
                    // a script leaves out. `Add(1, 5)` thus creates a key at time 1 with value 5
                    // and both tangents 0, which is flat on both sides.
                    c.Add(CurveKey{time, value, inTangent, outTangent});
                },
                {0.0, 0.0})
        .Property("count", [](SharedCurve& c) { return c.Keys().size(); })
        // Returns time, value and both tangents.
        .Method("Key",
                [](SharedCurve& c, std::size_t index) {
                    // The index is passed on unchanged, so keys count from 0 here, even though
                    // Lua's own lists start at 1. The last valid index is `count` - 1.
                    const CurveKey& key = c.Keys().at(index);
                    // The tuple holds copies, so the four numbers stay valid when the curve
                    // changes later, and changing them does not alter the key.
                    return std::tuple(key.time, key.value, key.inTangent, key.outTangent);
                })
        .Method("Smooth", [](SharedCurve& c, std::size_t index, float weight) { c.Smooth(index, weight); })
        .Property("lastTime", [](SharedCurve& c) { return c.LastTime(); })
        .Field("wrap", &SharedCurve::wrap);
    registry.Enum<CurveWrap>("CurveWrap", {{"Once", CurveWrap::Once},
                                           {"Clamp", CurveWrap::Clamp},
                                           {"Loop", CurveWrap::Loop},
                                           {"PingPong", CurveWrap::PingPong}});
}

void RegisterDrawing(Registry& registry) {
    auto camera = registry.Begin<Camera>("Camera").Base<Component>();
    MEMBERS(camera, Template, cullingMask, depth, orthographic, orthographicSize, fieldOfView, nearPlane, farPlane,
            fixedAspect, clear, background, drawsDepth, target);
    MEMBERS(camera, Property, pixelWidth, pixelHeight, aspect);
    MEMBERS(camera, Method, WorldToScreen, ScreenToWorld, Render);
    // The C++ method returns a plain `Ray`. It is wrapped in a `SharedRay`, the type registered as
    // "Ray", so that scripts get the same kind of object as from the constructor.
    camera
        .Method("ScreenRay",
                [](Camera& c, Vec2 screen) { return std::make_shared<SharedRay>(c.ScreenRay(screen)); })
        .StaticProperty("main", &Camera::Main);
    // `NAMED` serves enums whose registered names equal the C++ constants. The enum is registered
    // after the `clear` member that uses it, whereas `TweenStyle` comes before its user.
    registry.Enum<Camera::Clear>("Camera.Clear", {NAMED(Camera::Clear, Sky, Color, Depth, Nothing)});
    registry.Begin<SkyBox>("SkyBox").Base<Component>().Template("material", &SkyBox::material);
    registry.Begin<PreDraw>("PreDraw").TemplatesOnly().Base<Component>();
    registry.Begin<ImageEffect>("ImageEffect").TemplatesOnly().Base<Component>();
    auto light = registry.Begin<Light>("Light").Base<Component>();
    MEMBERS(light, Template, color, intensity, range);
    // The renderers below that name this class as their base share these members and both material
    // methods, and list only what they add.
    auto renderer = registry.Begin<Renderer>("Renderer").Base<Component>();
    MEMBERS(renderer, Template, visible, sortingOrder, mesh, materials);
    // The 0 replaces the last argument when a script leaves it out.
    renderer.Method("OwnMaterial", &Renderer::OwnMaterial, {0})
        .Method("SetOwnMaterial", &Renderer::SetOwnMaterial, {0});
    // The base `Asset` comes from `RegisterAssetClasses`, which runs earlier. A script can create
    // an empty mesh and then assign its lists.
    auto mesh = registry.Begin<Mesh>("Mesh").Base<Asset>().Constructor<>();
    MEMBERS(mesh, Field, vertices, normals, uv, colors, triangles);
    registry.Begin<MeshRenderer>("MeshRenderer").Base<Renderer>();
    auto skinnedRenderer = registry.Begin<SkinnedRenderer>("SkinnedRenderer").Base<Renderer>();
    MEMBERS(skinnedRenderer, Template, bones, rootBone);
    registry.Begin<ParticleRenderer>("ParticleRenderer").Base<Renderer>();
    auto trailRenderer = registry.Begin<TrailRenderer>("TrailRenderer").Base<Renderer>();
    MEMBERS(trailRenderer, Template, time, startWidth, endWidth);
    // Builds on `Component`, not on `Renderer`, so the shared renderer members such as `visible`
    // and `materials` are not available on it.
    auto weaponTrail = registry.Begin<WeaponTrail>("WeaponTrail").Base<Component>();
    MEMBERS(weaponTrail, Template, base, tip, emit, emitTime, lifeTime);
    auto lineRenderer = registry.Begin<LineRenderer>("LineRenderer").Base<Renderer>();
    MEMBERS(lineRenderer, Template, positions, startWidth, endWidth);
    auto particleSystem = registry.Begin<ParticleSystem>("ParticleSystem").Base<Component>();
    MEMBERS(particleSystem, Template, duration, looping, playOnWake, emission, simulationSpeed, startSize,
            startSpeed, startLifetime, startRotation, startColor, gravity, rate, burst, spread, radius, endSize,
            endColor, glow, sortingOrder);
    MEMBERS(particleSystem, Method, Play, Stop);
    particleSystem.Property("isPlaying", &ParticleSystem::IsPlaying);
}

void RegisterSoundAndMovement(Registry& registry) {
    auto audioSource = registry.Begin<AudioSource>("AudioSource").Base<Component>();
    MEMBERS(audioSource, Template, clip, volume, mute, loop, playOnWake, spatialBlend, minDistance, maxDistance,
            rolloff);
    MEMBERS(audioSource, Method, Play, Stop);
    audioSource.Property("isPlaying", &AudioSource::IsPlaying);
    registry.Enum<AudioSource::Rolloff>("AudioSource.Rolloff",
                                        {NAMED(AudioSource::Rolloff, Logarithmic, Linear, Custom)});
    registry.Begin<AudioListener>("AudioListener").Base<Component>();
    // `OneShot` plays at volume 1 when a script passes only the clip. The lambda returns nothing,
    // so the script gets no handle to the sound.
    registry.Begin<Audio>("Audio")
        .StaticField("volume", &Audio::Volume)
        .Static("OneShot",
                [](const std::shared_ptr<AudioClip>& clip, float volume) { Audio::OneShot(clip, volume); }, {1.0});
    // A separate type from `CurveWrap`, although its four names are the same. One is for clips,
    // the other for curves.
    registry.Enum<ClipWrap>("ClipWrap", {{"Once", ClipWrap::Once},
                                         {"Loop", ClipWrap::Loop},
                                         {"PingPong", ClipWrap::PingPong},
                                         {"Clamp", ClipWrap::Clamp}});
    auto curveAnimator = registry.Begin<CurveAnimator>("CurveAnimator").Base<Component>();
    MEMBERS(curveAnimator, Template, delay, duration);
    auto clipPlayer = registry.Begin<ClipPlayer>("ClipPlayer").Base<Component>();
    MEMBERS(clipPlayer, Template, clips, defaultClip, playOnWake);
    MEMBERS(clipPlayer, Method, SetWrap, Has, Length);
    // `Play` is overloaded, so its bare address would be ambiguous and `MEMBERS` can't take it.
    // Each cast selects one version, and both are registered under one name: a script calls `Play`
    // with a clip name or without any argument.
    clipPlayer.Method("Play", static_cast<bool (ClipPlayer::*)(const std::string&)>(&ClipPlayer::Play))
        .Method("Play", static_cast<bool (ClipPlayer::*)()>(&ClipPlayer::Play))
        .Method("CrossFade", &ClipPlayer::CrossFade, {0.3});
    MEMBERS(clipPlayer, Method, PlayNext, Stop, StopAll);
    // These casts must include `const`, since it is part of the type of a pointer to a const
    // method.
    clipPlayer
        .Method("IsPlaying", static_cast<bool (ClipPlayer::*)(const std::string&) const>(&ClipPlayer::IsPlaying))
        .Method("IsPlaying", static_cast<bool (ClipPlayer::*)() const>(&ClipPlayer::IsPlaying));
}

void RegisterTimelines(Registry& registry) {
    auto timeline = registry.Begin<Timeline>("Timeline").Base<Component>();
    MEMBERS(timeline, Method, Play, Stop);
    MEMBERS(timeline, Field, time);
    timeline.Property("isPlaying", &Timeline::IsPlaying);
    // Holds the timing that the three kinds of clips below have in common; each of them adds only
    // what it acts on.
    auto clip = registry.Begin<TimelineClip>("TimelineClip").TemplatesOnly().Base<Component>();
    MEMBERS(clip, Template, start, duration);
    auto animation = registry.Begin<TimelineAnimation>("TimelineAnimation").TemplatesOnly().Base<TimelineClip>();
    MEMBERS(animation, Template, target, animation);
    auto sound = registry.Begin<TimelineSound>("TimelineSound").TemplatesOnly().Base<TimelineClip>();
    MEMBERS(sound, Template, sound);
    auto activation =
        registry.Begin<TimelineActivation>("TimelineActivation").TemplatesOnly().Base<TimelineClip>();
    MEMBERS(activation, Template, target);
}

void RegisterTweens(Registry& registry) {
    registry.Enum<TweenStyle>(
        "TweenStyle",
        {{"Once", TweenStyle::Once}, {"Loop", TweenStyle::Loop}, {"PingPong", TweenStyle::PingPong}});
    // `from` and `to` are missing here because each kind of tween declares its own below.
    auto tweener = registry.Begin<Tweener>("Tweener").Base<Component>();
    MEMBERS(tweener, Template, duration, delay, easing, style, ignoreTimeScale);
    MEMBERS(tweener, Method, Sample, SetStartToCurrentValue, SetEndToCurrentValue);
    auto tweenPosition = registry.Begin<TweenPosition>("TweenPosition").Base<Tweener>();
    MEMBERS(tweenPosition, Template, from, to, worldSpace);
    // Assigning `value` calls `SetValue`. The last argument of `Begin` is false when it is left
    // out; `TweenScale` registers its `Begin` without any default.
    tweenPosition.Property("value", &TweenPosition::value, &TweenPosition::SetValue)
        .Static("Begin", &TweenPosition::Begin, {false});
    auto tweenScale = registry.Begin<TweenScale>("TweenScale").Base<Tweener>();
    MEMBERS(tweenScale, Template, from, to);
    MEMBERS(tweenScale, Static, Begin);
    auto tween = registry.Begin<Tween>("Tween");
    MEMBERS(tween, Static, On);
    // `Tweening` and `StopTweens` are free functions that take a node. The lambdas let scripts
    // call them as static members of `Tween`.
    tween.Static("Tweening", [](Node* target) { return Tweening(target); }).Static("StopTweens", [](Node* target) {
        StopTweens(target);
    });
    MEMBERS(tween, Method, Move, Scale, MoveAnchored, Float, Then, Stop);
}

void RegisterShapes(Registry& registry) {
    registry.Begin<Collider>("Collider").Base<Component>().Template("isTrigger", &Collider::isTrigger);
    registry.Begin<GroundCollider>("GroundCollider").Base<Collider>().Template("size", &GroundCollider::size);
    auto heightCollider = registry.Begin<HeightCollider>("HeightCollider").Base<Collider>();
    MEMBERS(heightCollider, Template, columns, cell, heights, colors, paint);
    auto meshCollider = registry.Begin<MeshCollider>("MeshCollider").Base<Collider>();
    MEMBERS(meshCollider, Template, mesh, convex);
    auto boxCollider = registry.Begin<BoxCollider>("BoxCollider").Base<Collider>();
    MEMBERS(boxCollider, Template, center, size);
    // In effect this property can only be written: assigning a mesh calls `Enclose`, while reading
    // gives null even right after an assignment.
    boxCollider.Property(
        "mesh", [](BoxCollider&) { return std::shared_ptr<Mesh>(); }, &BoxCollider::Enclose, kTemplate);
    auto sphereCollider = registry.Begin<SphereCollider>("SphereCollider").Base<Collider>();
    MEMBERS(sphereCollider, Template, center, radius);
    // The common base of the two capsules below. `CapsuleCollider` adds no members, while
    // `CapsuleMover` adds its limits and movement. Through `Collider`, both also have `isTrigger`.
    auto capsuleShape = registry.Begin<CapsuleShape>("CapsuleShape").Base<Collider>();
    MEMBERS(capsuleShape, Template, center, radius, height);
    registry.Begin<CapsuleCollider>("CapsuleCollider").Base<CapsuleShape>();
    auto capsuleMover = registry.Begin<CapsuleMover>("CapsuleMover").Base<CapsuleShape>();
    MEMBERS(capsuleMover, Template, slopeLimit, stepOffset);
    MEMBERS(capsuleMover, Method, SimpleMove);
    MEMBERS(capsuleMover, Property, isGrounded);
    auto rigidBody = registry.Begin<RigidBody>("RigidBody").Base<Component>();
    MEMBERS(rigidBody, Template, mass, isKinematic, useGravity);
    MEMBERS(rigidBody, Method, AddForce, Sleep, WakeUp);
    // Written out because the registered name differs from that of the C++ method; `isGrounded`
    // above has the same name in both and can use `MEMBERS`.
    rigidBody.Property("isSleeping", &RigidBody::IsSleeping);
    registry.Enum<NavStatus>(
        "NavStatus",
        {{"Complete", NavStatus::Complete}, {"Partial", NavStatus::Partial}, {"Invalid", NavStatus::Invalid}});
    auto navAgent = registry.Begin<NavAgent>("NavAgent").Base<Component>();
    MEMBERS(navAgent, Template, speed, acceleration, angularSpeed, radius, height, avoidance);
    MEMBERS(navAgent, Method, SetDestination, ResetPath, CalculatePath, StraightRay);
    // These are getters without setters. A script changes the destination through
    // `SetDestination`, not by assigning it.
    MEMBERS(navAgent, Property, destination, remainingDistance, status);
    auto navObstacle = registry.Begin<NavObstacle>("NavObstacle").Base<Component>();
    MEMBERS(navObstacle, Template, center, size, carving);
}

void RegisterServices(Registry& registry) {
    auto random = registry.Begin<Random>("Random");
    MEMBERS(random, Static, Int, Float, PointInBall);
    auto dateTime = registry.Begin<SharedDateTime>("DateTime");
    // The first entry names `std::pair` so that the compiler can deduce the type of the list; the
    // bare braces after it are then converted to that type. This works only while all the listed
    // fields have the same type.
    for (auto [name, field] : {std::pair("year", &DateTime::year),
                               {"month", &DateTime::month},
                               {"day", &DateTime::day},
                               {"hour", &DateTime::hour},
                               {"minute", &DateTime::minute},
                               {"second", &DateTime::second},
                               {"weekday", &DateTime::weekday}})
        dateTime.Field(name, field, kRead);
    // The value in braces becomes `missing` when a script leaves it out, so `GetInt("level")` asks
    // with 0. A result of 0 then doesn't show whether the key exists; `Has` does.
    auto prefs =
        registry.Begin<Prefs>("Prefs")
            .Static("GetInt", [](const std::string& key, int missing) { return Prefs::GetInt(key, missing); }, {0})
            .Static("GetFloat",
                    [](const std::string& key, float missing) { return Prefs::GetFloat(key, missing); }, {0.0})
            .Static(
                "GetText",
                [](const std::string& key, const std::string& missing) { return Prefs::GetText(key, missing); },
                {std::string()})
            .Static("SetInt", [](const std::string& key, int value) { Prefs::SetInt(key, value); })
            .Static("SetFloat", [](const std::string& key, float value) { Prefs::SetFloat(key, value); })
            .Static("SetText",
                    [](const std::string& key, const std::string& value) { Prefs::SetText(key, value); })
            .Static("Has", [](const std::string& key) { return Prefs::Has(key); })
            .Static("Delete", [](const std::string& key) { Prefs::Delete(key); });
    MEMBERS(prefs, Static, DeleteAll, Save);
    // Each getter calls `Device()` anew when a script reads the property, so nothing is captured
    // at registration. None of them has a setter.
    registry.Begin<DeviceState>("Device")
        .StaticProperty("platform", [] { return Device().platform; })
        .StaticProperty("memoryMegabytes", [] { return Device().memoryMegabytes; })
        .StaticProperty("batteryPercent", [] { return Device().batteryPercent; })
        .StaticProperty("network", [] { return Device().network; })
        .StaticProperty("screenWidth", [] { return Device().screenWidth; })
        .StaticProperty("screenHeight", [] { return Device().screenHeight; })
        .Static("OpenAddress", [](const std::string& address) { Device().OpenAddress(address); });
    registry.Enum<Platform>("Platform", {{"Editor", Platform::Editor},
                                         {"Android", Platform::Android},
                                         {"IOS", Platform::IOS},
                                         {"Desktop", Platform::Desktop}});
    registry.Enum<NetworkKind>(
        "NetworkKind",
        {{"None", NetworkKind::None}, {"LocalArea", NetworkKind::LocalArea}, {"Carrier", NetworkKind::Carrier}});
    registry.Begin<Input>("Input").StaticProperty("pointer", &Input::Pointer).StaticProperty("idle", &Input::Idle);
}

}  // namespace

// A new group must be called here, or its classes stay unknown to the registry. Keep the assets
// before the drawing classes, as `Mesh` builds on `Asset`.
void RegisterEngine(Registry& registry) {
    RegisterGeometry(registry);
    RegisterAssetClasses(registry);
    RegisterInterface(registry);
    RegisterDrawing(registry);
    RegisterSoundAndMovement(registry);
    RegisterTimelines(registry);
    RegisterTweens(registry);
    RegisterShapes(registry);
    RegisterServices(registry);
}

}  // namespace engine
