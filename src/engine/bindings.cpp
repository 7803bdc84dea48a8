// What scripts and templates see of the layer's own components, assets and services. (Plain values, scene objects
// and the clock are described beside the script environment.)
#include <tuple>

#include "engine/audio.h"
#include "engine/camera.h"
#include "engine/capsule_mover.h"
#include "engine/class.h"
#include "engine/clip_player.h"
#include "engine/curve_animator.h"
#include "engine/device.h"
#include "engine/input.h"
#include "engine/nav_agent.h"
#include "engine/physics.h"
#include "engine/prefs.h"
#include "engine/renderer.h"
#include "engine/rigid_body.h"
#include "engine/tween.h"
#include "engine/widgets.h"

namespace engine {

// How rays and boxes travel to scripts.
struct SharedRay : Shared, Ray {
    // Copies the plain ray into a shared object, so a script holds a ray of its own that stays as
    // it was when the source changes. The direction is taken as given; only the script constructor
    // in RegisterGeometry normalizes it.
    explicit SharedRay(const Ray& ray) : Ray(ray) {}
    // Distance is in lengths of the direction, so it is a world distance only while the direction
    // has length 1. With origin (1, 0, 0) and direction (0, 0, 1), At(5) is (1, 0, 5); a direction
    // of length 2 would give (1, 0, 10). A negative distance gives a point behind the origin.
    Vec3 At(float distance) const { return origin + direction * distance; }
};
// Only the center and the full size are stored; both corners are worked out on each call. A script
// that writes either field therefore moves the corners at once, and there is nothing else to keep
// in step.
struct SharedBounds : Shared {
    SharedBounds(Vec3 center, Vec3 size) : center(center), size(size) {}
    Vec3 center, size;
    // The size is the full extent, hence the halving: center (0, 0, 0) and size (2, 2, 2) give the
    // corners (-1, -1, -1) and (1, 1, 1).
    Vec3 Low() const { return center - size / 2.0f; }
    Vec3 High() const { return center + size / 2.0f; }
    // Clamping leaves a point unchanged only when it is within the box on all three axes, so
    // equality is the test. The faces count as inside and there is no tolerance: with a high x of
    // 1, x = 1 passes, while 1.5 is clamped to 1 and fails. No component of the size may be
    // negative, or clamp would get a lower limit above the upper one.
    bool Contains(Vec3 point) const { return glm::clamp(point, Low(), High()) == point; }
    // Grows the box just enough to take in the point, and never shrinks it. The old box always
    // counts, even one of size zero, so to enclose a set of points start with the center at the
    // first of them and not at an arbitrary origin.
    void Encapsulate(Vec3 point) {
        // Both corners must be taken before the center or size is written, because Low and High
        // read those two fields. For the corners (-1, -1, -1) and (1, 1, 1) and the point (3, 0,
        // 0), low stays and high becomes (3, 1, 1).
        Vec3 low = glm::min(Low(), point), high = glm::max(High(), point);
        // Turns the corners back into the stored form. In the same example the center becomes (1,
        // 0, 0) and the size (4, 2, 2).
        center = (low + high) / 2.0f;
        size = high - low;
    }
};

namespace {

// Scripts know these types by the short names "Ray" and "Bounds", while the C++ types behind them
// are the shared wrappers. A function that gives a ray to scripts has to wrap it in SharedRay, as
// the camera's "ScreenRay" does.
void RegisterGeometry(Registry& registry) {
    // Origin and direction are inherited from the plain Ray, so these member pointers have the
    // type of the base class, and Field has to accept that.
    registry.Begin<SharedRay>("Ray")
        .Constructor([](Vec3 origin, Vec3 direction) {
            // Scripts may pass a direction of any length. Normalizing it here makes At measure in
            // world units: the direction (0, 0, 4) is stored as (0, 0, 1).
            return std::make_shared<SharedRay>(Ray{origin, Normalized(direction)});
        })
        .Field("origin", &SharedRay::origin)
        .Field("direction", &SharedRay::direction)
        .Method("At", &SharedRay::At);
    // "min" and "max" have a getter only, since they follow from center and size. To move a
    // corner, a script changes those two or calls Encapsulate.
    registry.Begin<SharedBounds>("Bounds")
        .Constructor<Vec3, Vec3>()
        .Field("center", &SharedBounds::center)
        .Field("size", &SharedBounds::size)
        .Property("min", &SharedBounds::Low)
        .Property("max", &SharedBounds::High)
        .Method("Contains", &SharedBounds::Contains)
        .Method("Encapsulate", &SharedBounds::Encapsulate);
}

// A list of callbacks as "AddOnClick(f)", "RemoveOnClick(f)" and "ClearOnClick()".
template <auto List, class T, class... A>
void Listeners(Class<T>& c, const std::string& name, DelegateList<A...> T::*) {
    using Callback = Delegate<void(A...)>;
    // The list comes in as a template argument, so the lambda needs no capture, and the plus sign
    // can turn it into a plain function pointer. The unnamed last parameter of Listeners serves
    // only to deduce the owner and the callback's arguments. Both must name the same list; if they
    // differed, the template argument would be the one used.
    c.Method(
        "Add" + name, +[](T& self, const Callback& callback) { (self.*List).Add(callback); });
    // The callback arrives as a Delegate of the same type as for adding, and which entry goes is
    // decided by the list's own Remove.
    c.Method(
        "Remove" + name, +[](T& self, const Callback& callback) { (self.*List).Remove(callback); });
    // Empties the widget's own list, so callbacks that C++ code put in the same list go along with
    // those of scripts.
    c.Method(
        "Clear" + name, +[](T& self) { (self.*List).Clear(); });
}

// Asset is registered ahead of the classes that name it as their base. The other groups keep the
// same order among their own classes, and a new entry should fit into it.
void RegisterAssetClasses(Registry& registry) {
    registry.Begin<Asset>("Asset").Field("name", &Asset::name);
    registry.Begin<TextAsset>("TextAsset").Base<Asset>().Property("text", &TextAsset::Text);
    // Has no Asset base here, unlike most of its neighbours, so this entry gives it no "name";
    // scripts get only the root.
    registry.Begin<Template>("Template").Property("root", &Template::Root);
    // The dimensions are bound with kRead, in contrast to those of Sprite below.
    registry.Begin<Texture>("Texture")
        .Base<Asset>()
        .Field("width", &Texture::width, kRead)
        .Field("height", &Texture::height, kRead);
    // The empty constructor lets a script make a sprite itself and then fill in texture and
    // dimensions, which is why these fields are bound without kRead.
    registry.Begin<Sprite>("Sprite")
        .Base<Asset>()
        .Field("width", &Sprite::width)
        .Field("height", &Sprite::height)
        .Field("texture", &Sprite::texture)
        .Constructor<>();
    // Adds nothing to Asset. The entry is still needed so that the type has a name and can be the
    // value of a text's "font".
    registry.Begin<Font>("Font").Base<Asset>();
    registry.Begin<AudioClip>("AudioClip").Base<Asset>().Field("length", &AudioClip::length, kRead);
    registry.Begin<Clip>("Clip").Base<Asset>().Field("length", &Clip::length, kRead);
    // Takes its read-only name from Shader's own field, as no Asset base is given. Scripts get a
    // shader through Find, since no constructor is bound.
    registry.Begin<Shader>("Shader")
        .Field("name", &Shader::name, kRead)
        .Static("Find", [](const std::string& name) { return Shader::Find(name); });
    // The color goes through Material's accessors, while shader and render queue are plain fields.
    // "Get" and "Set" reach other values by property name, and "Has" asks about a name beforehand.
    // A script must supply a shader to construct a material.
    registry.Begin<Material>("Material")
        .Base<Asset>()
        .Field("shader", &Material::shader)
        .Field("renderQueue", &Material::renderQueue)
        .Property("color", &Material::color, &Material::SetColor)
        .Method("Has", &Material::HasProperty)
        .Method(
            "Get", +[](Material& m, const std::string& name) { return m.Get(name); })
        .Method(
            "Set", +[](Material& m, const std::string& name, const Value& value) { m.Set(name, value); })
        .Constructor([](std::shared_ptr<Shader> shader) { return std::make_shared<Material>(std::move(shader)); });
    // The two defaults of "Add" stand for the tangents, so Add(1, 5) makes a key at time 1 with
    // value 5 and both tangents 0, which is flat at that key.
    registry.Begin<SharedCurve>("Curve")
        .Constructor<>()
        .Method(
            "At", +[](SharedCurve& c, float time) { return c.At(time); })
        .Method("Add",
                +[](SharedCurve& c, float time, float value, float inTangent, float outTangent) {
                    // The braces fill CurveKey by position, so this line depends on the order of
                    // its fields: time, value, incoming tangent, outgoing tangent.
                    c.Add(CurveKey{time, value, inTangent, outTangent});
                },
                {0.0, 0.0})
        .Property(
            "count", +[](SharedCurve& c) { return c.Keys().size(); })
        .Method(  // time, value and both tangents
            "Key",
            +[](SharedCurve& c, std::size_t index) {
                // The index starts at 0 and is checked by at, which throws for a bad one instead
                // of reading past the end. With three keys, 0 to 2 are valid and 3 throws; an
                // empty curve has no valid index.
                const CurveKey& key = c.Keys().at(index);
                // The tuple holds copies of the four numbers, so what the script gets doesn't
                // change with the curve. To alter a key, a script has to go through the curve's
                // methods.
                return std::tuple(key.time, key.value, key.inTangent, key.outTangent);
            })
        .Method(
            "Smooth", +[](SharedCurve& c, std::size_t index, float weight) { c.Smooth(index, weight); })
        .Property(
            "lastTime", +[](SharedCurve& c) { return c.LastTime(); })
        .Field("wrap", &SharedCurve::wrap);
    // Scripts use the names, so these strings are part of what scripts depend on; renaming one
    // breaks them even if the C++ enum stays the same.
    registry.Enum<CurveWrap>("CurveWrap", {{"Once", CurveWrap::Once},
                                           {"Clamp", CurveWrap::Clamp},
                                           {"Loop", CurveWrap::Loop},
                                           {"PingPong", CurveWrap::PingPong}});
}

void RegisterInterface(Registry& registry) {
    // Scale factor and pixel size have getters only: they are results that the canvas reports,
    // while the entries above them are its settings.
    registry.Begin<Canvas>("Canvas")
        .Base<Component>()
        .Template("sortingOrder", &Canvas::sortingOrder)
        .Template("overrideSorting", &Canvas::overrideSorting)
        .Template("planeDistance", &Canvas::planeDistance)
        .Template("camera", &Canvas::camera)
        .Template("referenceSize", &Canvas::referenceSize)
        .Template("match", &Canvas::match)
        .Property("scaleFactor", &Canvas::scaleFactor)
        .Property("pixelSize", &Canvas::pixelSize);
    registry.Begin<Raycaster>("Raycaster").Base<Component>();
    registry.Begin<CanvasGroup>("CanvasGroup")
        .Base<Component>()
        .Template("alpha", &CanvasGroup::alpha)
        .Template("blocksRaycasts", &CanvasGroup::blocksRaycasts)
        .Template("interactable", &CanvasGroup::interactable);
    // Color, material, raycast target and rectangle are bound once here, and Text, Image and
    // RawImage get them through their base.
    registry.Begin<Graphic>("Graphic")
        .Base<Component>()
        .Template("color", &Graphic::color)
        .Template("material", &Graphic::material)
        .Template("raycastTarget", &Graphic::raycastTarget)
        .Property("rect", &Graphic::rect);
    // The preferred sizes are read by calling functions of Text and have no setter.
    registry.Begin<Text>("Text")
        .Base<Graphic>()
        .Template("text", &Text::text)
        .Template("fontSize", &Text::fontSize)
        .Template("lineSpacing", &Text::lineSpacing)
        .Template("alignment", &Text::alignment)
        .Template("richText", &Text::richText)
        .Template("font", &Text::font)
        .Property("preferredWidth", &Text::preferredWidth)
        .Property("preferredHeight", &Text::preferredHeight);
    registry.Begin<Image>("Image")
        .Base<Graphic>()
        .Template("sprite", &Image::sprite)
        .Template("fillAmount", &Image::fillAmount)
        .Method("SetNativeSize", &Image::SetNativeSize);
    // Shows a texture directly, where Image takes a sprite. SetNativeSize is bound separately on
    // both, as Graphic has no such entry.
    registry.Begin<RawImage>("RawImage")
        .Base<Graphic>()
        .Template("texture", &RawImage::texture)
        .Template("uvRect", &RawImage::uvRect)
        .Method("SetNativeSize", &RawImage::SetNativeSize);

    // Kept in a variable because Listeners takes the class description by reference, and a chain
    // of member calls can't pass through a free function.
    auto button = registry.Begin<Button>("Button");
    button.Base<Component>().Template("interactable", &Button::interactable).Method("Click", &Button::Click);
    // The owner type is deduced from the description and from the member pointer, and the two must
    // agree. A list declared in a base class of the widget would not compile here.
    Listeners<&Button::onClick>(button, "OnClick", &Button::onClick);
    auto toggle = registry.Begin<Toggle>("Toggle");
    toggle.Base<Component>().Template("interactable", &Toggle::interactable);
    // Writes go through SetIsOn and not straight to the field, so scripts can't bypass what the
    // setter does. kAll is given explicitly here and for the input field's text, but not for the
    // scroll positions.
    toggle.Property("isOn", &Toggle::isOn, &Toggle::SetIsOn, kAll);
    Listeners<&Toggle::onValueChanged>(toggle, "OnValueChanged", &Toggle::onValueChanged);
    // Has two callback lists, so the two Listeners calls below give it six methods: add, remove
    // and clear for each list.
    auto input = registry.Begin<InputField>("InputField");
    input.Base<Component>().Template("interactable", &InputField::interactable);
    input.Template("characterLimit", &InputField::characterLimit);
    input.Property("text", &InputField::text, &InputField::SetText, kAll);
    Listeners<&InputField::onValueChanged>(input, "OnValueChanged", &InputField::onValueChanged);
    Listeners<&InputField::onEndEdit>(input, "OnEndEdit", &InputField::onEndEdit);
    // Both positions are read and written through functions of ScrollView, while viewport, content
    // and the two direction switches are plain settings.
    auto scroll = registry.Begin<ScrollView>("ScrollView");
    scroll.Base<Component>()
        .Template("viewport", &ScrollView::viewport)
        .Template("content", &ScrollView::content)
        .Template("horizontal", &ScrollView::horizontal)
        .Template("vertical", &ScrollView::vertical)
        .Property("verticalPosition", &ScrollView::verticalPosition, &ScrollView::SetVerticalPosition)
        .Property("horizontalPosition", &ScrollView::horizontalPosition, &ScrollView::SetHorizontalPosition)
        .Method("StopMovement", &ScrollView::StopMovement);
    Listeners<&ScrollView::onValueChanged>(scroll, "OnValueChanged", &ScrollView::onValueChanged);
}

void RegisterDrawing(Registry& registry) {
    // "ScreenRay" wraps its result in SharedRay, the type registered as "Ray". The script gets a
    // copy made at the time of the call, which doesn't follow the camera afterwards. "main" is
    // bound as a function, so it is asked for again on each read.
    registry.Begin<Camera>("Camera")
        .Base<Component>()
        .Template("cullingMask", &Camera::cullingMask)
        .Template("depth", &Camera::depth)
        .Template("orthographic", &Camera::orthographic)
        .Template("orthographicSize", &Camera::orthographicSize)
        .Template("fieldOfView", &Camera::fieldOfView)
        .Template("nearPlane", &Camera::nearPlane)
        .Template("farPlane", &Camera::farPlane)
        .Property("pixelWidth", &Camera::pixelWidth)
        .Property("pixelHeight", &Camera::pixelHeight)
        .Method("WorldToScreen", &Camera::WorldToScreen)
        .Method("ScreenToWorld", &Camera::ScreenToWorld)
        .Method(
            "ScreenRay", +[](Camera& c, Vec2 screen) { return std::make_shared<SharedRay>(c.ScreenRay(screen)); })
        .StaticProperty("main", &Camera::Main);
    // The default 0 fills the last parameter of both material methods, so a script that leaves it
    // out passes 0.
    registry.Begin<Renderer>("Renderer")
        .Base<Component>()
        .Template("visible", &Renderer::visible)
        .Template("sortingOrder", &Renderer::sortingOrder)
        .Template("mesh", &Renderer::mesh)
        .Template("materials", &Renderer::materials)
        .Method("OwnMaterial", &Renderer::OwnMaterial, {0})
        .Method("SetOwnMaterial", &Renderer::SetOwnMaterial, {0});
    // Derives from Asset, so the asset classes are registered before this group. The empty
    // constructor lets scripts build a mesh and then assign its arrays.
    registry.Begin<Mesh>("Mesh")
        .Base<Asset>()
        .Constructor<>()
        .Field("vertices", &Mesh::vertices)
        .Field("normals", &Mesh::normals)
        .Field("uv", &Mesh::uv)
        .Field("colors", &Mesh::colors)
        .Field("triangles", &Mesh::triangles);
    // Adds no members, but gives the type its own name, so that it can be told from the other
    // renderers; ParticleRenderer is registered for the same use.
    registry.Begin<MeshRenderer>("MeshRenderer").Base<Renderer>();
    registry.Begin<SkinnedRenderer>("SkinnedRenderer")
        .Base<Renderer>()
        .Template("bones", &SkinnedRenderer::bones)
        .Template("rootBone", &SkinnedRenderer::rootBone);
    registry.Begin<ParticleRenderer>("ParticleRenderer").Base<Renderer>();
    registry.Begin<TrailRenderer>("TrailRenderer").Base<Renderer>().Template("time", &TrailRenderer::time);
    registry.Begin<LineRenderer>("LineRenderer")
        .Base<Renderer>()
        .Template("positions", &LineRenderer::positions)
        .Template("startWidth", &LineRenderer::startWidth)
        .Template("endWidth", &LineRenderer::endWidth);
    // This is a plain component and not a renderer: sorting order, mesh and materials of particles
    // are reached through ParticleRenderer. Whether it plays can only be read; Play and Stop
    // change it.
    registry.Begin<ParticleSystem>("ParticleSystem")
        .Base<Component>()
        .Template("duration", &ParticleSystem::duration)
        .Template("looping", &ParticleSystem::looping)
        .Template("playOnWake", &ParticleSystem::playOnWake)
        .Template("emission", &ParticleSystem::emission)
        .Template("simulationSpeed", &ParticleSystem::simulationSpeed)
        .Template("startSize", &ParticleSystem::startSize)
        .Template("startSpeed", &ParticleSystem::startSpeed)
        .Template("startLifetime", &ParticleSystem::startLifetime)
        .Template("startRotation", &ParticleSystem::startRotation)
        .Template("startColor", &ParticleSystem::startColor)
        .Template("gravity", &ParticleSystem::gravity)
        .Method("Play", &ParticleSystem::Play)
        .Method("Stop", &ParticleSystem::Stop)
        .Property("isPlaying", &ParticleSystem::IsPlaying);
}

void RegisterSoundAndMovement(Registry& registry) {
    registry.Begin<AudioSource>("AudioSource")
        .Base<Component>()
        .Template("clip", &AudioSource::clip)
        .Template("volume", &AudioSource::volume)
        .Template("mute", &AudioSource::mute)
        .Template("loop", &AudioSource::loop)
        .Template("playOnWake", &AudioSource::playOnWake)
        .Template("spatialBlend", &AudioSource::spatialBlend)
        .Template("minDistance", &AudioSource::minDistance)
        .Template("maxDistance", &AudioSource::maxDistance)
        .Method("Play", &AudioSource::Play)
        .Method("Stop", &AudioSource::Stop)
        .Property("isPlaying", &AudioSource::IsPlaying);
    registry.Begin<AudioListener>("AudioListener").Base<Component>();
    registry.Begin<Audio>("Audio")
        .StaticField("volume", &Audio::Volume)
        .Static("OneShot",
                [](const std::shared_ptr<AudioClip>& clip, float volume) { Audio::OneShot(clip, volume); }, {1.0});
    // Has the same four names as CurveWrap but is a separate C++ type, so a value of one is not a
    // value of the other.
    registry.Enum<ClipWrap>("ClipWrap", {{"Once", ClipWrap::Once},
                                         {"Loop", ClipWrap::Loop},
                                         {"PingPong", ClipWrap::PingPong},
                                         {"Clamp", ClipWrap::Clamp}});
    // Only the two timing values are bound; any other setting needs an entry of its own here
    // before scripts can use it.
    registry.Begin<CurveAnimator>("CurveAnimator")
        .Base<Component>()
        .Template("delay", &CurveAnimator::delay)
        .Template("duration", &CurveAnimator::duration);
    // Play and IsPlaying each have a form with a clip name and one without. The casts pick one
    // overload each, as the bare member name would be ambiguous, and both forms are registered
    // under one name. The const in the casts for IsPlaying is part of the function's type and
    // can't be dropped. CrossFade uses 0.3 when its last argument is left out.
    registry.Begin<ClipPlayer>("ClipPlayer")
        .Base<Component>()
        .Template("clips", &ClipPlayer::clips)
        .Template("defaultClip", &ClipPlayer::defaultClip)
        .Template("playOnWake", &ClipPlayer::playOnWake)
        .Method("SetWrap", &ClipPlayer::SetWrap)
        .Method("Has", &ClipPlayer::Has)
        .Method("Length", &ClipPlayer::Length)
        .Method("Play", static_cast<bool (ClipPlayer::*)(const std::string&)>(&ClipPlayer::Play))
        .Method("Play", static_cast<bool (ClipPlayer::*)()>(&ClipPlayer::Play))
        .Method("CrossFade", &ClipPlayer::CrossFade, {0.3})
        .Method("PlayNext", &ClipPlayer::PlayNext)
        .Method("Stop", &ClipPlayer::Stop)
        .Method("StopAll", &ClipPlayer::StopAll)
        .Method("IsPlaying", static_cast<bool (ClipPlayer::*)(const std::string&) const>(&ClipPlayer::IsPlaying))
        .Method("IsPlaying", static_cast<bool (ClipPlayer::*)() const>(&ClipPlayer::IsPlaying));
}

void RegisterTweens(Registry& registry) {
    registry.Enum<TweenStyle>(
        "TweenStyle",
        {{"Once", TweenStyle::Once}, {"Loop", TweenStyle::Loop}, {"PingPong", TweenStyle::PingPong}});
    // Timing, easing and style are bound once here and apply to TweenPosition and TweenScale
    // through their base. Those two add only their end values and their own "Begin".
    registry.Begin<Tweener>("Tweener")
        .Base<Component>()
        .Template("duration", &Tweener::duration)
        .Template("delay", &Tweener::delay)
        .Template("easing", &Tweener::easing)
        .Template("style", &Tweener::style)
        .Template("ignoreTimeScale", &Tweener::ignoreTimeScale)
        .Method("Sample", &Tweener::Sample)
        .Method("SetStartToCurrentValue", &Tweener::SetStartToCurrentValue)
        .Method("SetEndToCurrentValue", &Tweener::SetEndToCurrentValue);
    // The default false fills the last parameter of "Begin"; TweenScale has no such default, so
    // its "Begin" needs all its arguments.
    registry.Begin<TweenPosition>("TweenPosition")
        .Base<Tweener>()
        .Template("from", &TweenPosition::from)
        .Template("to", &TweenPosition::to)
        .Template("worldSpace", &TweenPosition::worldSpace)
        .Property("value", &TweenPosition::value, &TweenPosition::SetValue)
        .Static("Begin", &TweenPosition::Begin, {false});
    registry.Begin<TweenScale>("TweenScale")
        .Base<Tweener>()
        .Template("from", &TweenScale::from)
        .Template("to", &TweenScale::to)
        .Static("Begin", &TweenScale::Begin);
    // Unlike Tweener, this has no Component base and no template entries, so it is used from
    // scripts by calls alone. Tweening and StopTweens are free functions that take a node; the
    // lambdas make them appear as static members of Tween.
    registry.Begin<Tween>("Tween")
        .Static("On", &Tween::On)
        .Static("Tweening", [](Node* target) { return Tweening(target); })
        .Static("StopTweens", [](Node* target) { StopTweens(target); })
        .Method("Move", &Tween::Move)
        .Method("Scale", &Tween::Scale)
        .Method("MoveAnchored", &Tween::MoveAnchored)
        .Method("Float", &Tween::Float)
        .Method("Then", &Tween::Then)
        .Method("Stop", &Tween::Stop);
}

void RegisterShapes(Registry& registry) {
    // The trigger flag is bound on the base, so the shapes below, CapsuleMover included, have it
    // without an entry of their own.
    registry.Begin<Collider>("Collider").Base<Component>().Template("isTrigger", &Collider::isTrigger);
    registry.Begin<GroundCollider>("GroundCollider").Base<Collider>().Template("size", &GroundCollider::size);
    registry.Begin<HeightCollider>("HeightCollider")
        .Base<Collider>()
        .Template("columns", &HeightCollider::columns)
        .Template("cell", &HeightCollider::cell)
        .Template("heights", &HeightCollider::heights);
    registry.Begin<MeshCollider>("MeshCollider")
        .Base<Collider>()
        .Template("mesh", &MeshCollider::mesh)
        .Template("convex", &MeshCollider::convex);
    registry.Begin<BoxCollider>("BoxCollider")
        .Base<Collider>()
        .Template("center", &BoxCollider::center)
        .Template("size", &BoxCollider::size);
    registry.Begin<SphereCollider>("SphereCollider")
        .Base<Collider>()
        .Template("center", &SphereCollider::center)
        .Template("radius", &SphereCollider::radius);
    // Holds center, radius and height for both CapsuleCollider and CapsuleMover, so a change to
    // one of these entries affects both.
    registry.Begin<CapsuleShape>("CapsuleShape")
        .Base<Collider>()
        .Template("center", &CapsuleShape::center)
        .Template("radius", &CapsuleShape::radius)
        .Template("height", &CapsuleShape::height);
    registry.Begin<CapsuleCollider>("CapsuleCollider").Base<CapsuleShape>();
    // Is itself a collider through CapsuleShape, which is how it comes by its dimensions. Being
    // grounded can be read but not set.
    registry.Begin<CapsuleMover>("CapsuleMover")
        .Base<CapsuleShape>()
        .Template("slopeLimit", &CapsuleMover::slopeLimit)
        .Template("stepOffset", &CapsuleMover::stepOffset)
        .Method("SimpleMove", &CapsuleMover::SimpleMove)
        .Property("isGrounded", &CapsuleMover::isGrounded);
    // Sleeping is read as a property but changed only by the methods Sleep and WakeUp, as the
    // property has no setter.
    registry.Begin<RigidBody>("RigidBody")
        .Base<Component>()
        .Template("mass", &RigidBody::mass)
        .Template("isKinematic", &RigidBody::isKinematic)
        .Template("useGravity", &RigidBody::useGravity)
        .Method("AddForce", &RigidBody::AddForce)
        .Method("Sleep", &RigidBody::Sleep)
        .Method("WakeUp", &RigidBody::WakeUp)
        .Property("isSleeping", &RigidBody::IsSleeping);
    registry.Enum<NavStatus>(
        "NavStatus",
        {{"Complete", NavStatus::Complete}, {"Partial", NavStatus::Partial}, {"Invalid", NavStatus::Invalid}});
    // The destination is read-only as a property; a script changes it with SetDestination and
    // drops it with ResetPath. Remaining distance and status are likewise answers of the agent,
    // not settings.
    registry.Begin<NavAgent>("NavAgent")
        .Base<Component>()
        .Template("speed", &NavAgent::speed)
        .Template("acceleration", &NavAgent::acceleration)
        .Template("angularSpeed", &NavAgent::angularSpeed)
        .Template("radius", &NavAgent::radius)
        .Template("height", &NavAgent::height)
        .Template("avoidance", &NavAgent::avoidance)
        .Method("SetDestination", &NavAgent::SetDestination)
        .Method("ResetPath", &NavAgent::ResetPath)
        .Method("CalculatePath", &NavAgent::CalculatePath)
        .Method("StraightRay", &NavAgent::StraightRay)
        .Property("destination", &NavAgent::destination)
        .Property("remainingDistance", &NavAgent::remainingDistance)
        .Property("status", &NavAgent::status);
    // Has its own center and size and is no collider, so changing a collider's box doesn't change
    // the obstacle's entries.
    registry.Begin<NavObstacle>("NavObstacle")
        .Base<Component>()
        .Template("center", &NavObstacle::center)
        .Template("size", &NavObstacle::size)
        .Template("carving", &NavObstacle::carving);
}

void RegisterServices(Registry& registry) {
    registry.Begin<Random>("Random")
        .Static("Int", &Random::Int)
        .Static("Float", &Random::Float)
        .Static("PointInBall", &Random::PointInBall);
    // The second argument of the getters is optional: GetInt("x") calls Prefs::GetInt with 0 as
    // the value for a missing key. A result of 0 therefore doesn't tell a script whether the key
    // exists; "Has" does.
    registry.Begin<Prefs>("Prefs")
        .Static("GetInt", [](const std::string& key, int missing) { return Prefs::GetInt(key, missing); }, {0})
        .Static("GetFloat", [](const std::string& key, float missing) { return Prefs::GetFloat(key, missing); },
                {0.0})
        .Static("GetText",
                [](const std::string& key, const std::string& missing) { return Prefs::GetText(key, missing); },
                {std::string()})
        .Static("SetInt", [](const std::string& key, int value) { Prefs::SetInt(key, value); })
        .Static("SetFloat", [](const std::string& key, float value) { Prefs::SetFloat(key, value); })
        .Static("SetText", [](const std::string& key, const std::string& value) { Prefs::SetText(key, value); })
        .Static("Has", [](const std::string& key) { return Prefs::Has(key); })
        .Static("Delete", [](const std::string& key) { Prefs::Delete(key); })
        .Static("DeleteAll", &Prefs::DeleteAll)
        .Static("Save", &Prefs::Save);
    // The class is called DeviceState in C++, because Device is the function that returns the
    // current state. Each lambda calls it anew, so a script reads the battery or network as it is
    // at that moment, not as it was at registration.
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
    // The pointer is bound as a function and asked for on each read, so scripts should read it
    // again rather than keep an old value.
    registry.Begin<Input>("Input").StaticProperty("pointer", &Input::Pointer);
}

}  // namespace

// The only function here that other code can call, as the groups are in an unnamed namespace; a
// new group has to be added to this list to take effect. Assets come before drawing because Mesh
// builds on Asset. Component, the base of many classes here, is not registered by any of these
// groups and has to be described elsewhere.
void RegisterEngine(Registry& registry) {
    RegisterGeometry(registry);
    RegisterAssetClasses(registry);
    RegisterInterface(registry);
    RegisterDrawing(registry);
    RegisterSoundAndMovement(registry);
    RegisterTweens(registry);
    RegisterShapes(registry);
    RegisterServices(registry);
}

}  // namespace engine
