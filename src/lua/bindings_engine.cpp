// Makes the engine layer available to scripts: plain values, the clock, scene objects and their nodes, routines
// and web requests.
#include <cmath>

#include "engine/interface/panel_layer.h"
#include "engine/interface/rect_node.h"
#include "engine/objects/class.h"
#include "engine/objects/frame.h"
#include "engine/objects/object.h"
#include "engine/objects/routine.h"
#include "engine/objects/scene.h"
#include "engine/services/text.h"
#include "engine/services/web.h"
#include "engine/show/camera.h"
#include "lua/lua_env.h"

using namespace engine;

namespace {

void RegisterPlainValues(Registry& registry) {
    auto vec2 =
        registry.Begin<Vec2>("Vector2").Constructor([](float x, float y) { return Vec2(x, y); }).Constructor([] {
            return Vec2(0);
        });
    MEMBERS(vec2, Field, x, y);
    vec2.Property("magnitude", [](Vec2& v) { return std::sqrt(v.x * v.x + v.y * v.y); })
        .Static("Distance",
                [](Vec2 a, Vec2 b) { return std::sqrt((a - b).x * (a - b).x + (a - b).y * (a - b).y); })
        .Constant("zero", Vec2(0))
        .Constant("one", Vec2(1));
    auto vec3 = registry.Begin<Vec3>("Vector3")
                    .Constructor([](float x, float y, float z) { return Vec3(x, y, z); })
                    .Constructor([](float x, float y) { return Vec3(x, y, 0); })
                    .Constructor([] { return Vec3(0); });
    MEMBERS(vec3, Field, x, y, z);
    vec3.Property("magnitude", [](Vec3& v) { return Length(v); })
        .Property("sqrMagnitude", [](Vec3& v) { return SquaredLength(v); })
        .Property("normalized", [](Vec3& v) { return Normalized(v); })
        .Static("Distance", &Distance)
        .Static("Dot", &Dot)
        .Static("Cross", &Cross)
        .Static("Lerp", static_cast<Vec3 (*)(Vec3, Vec3, float)>(&Lerp))
        .Static("Angle", static_cast<float (*)(Vec3, Vec3)>(&Angle))
        .Static("MoveTowards", &MoveTowards)
        .Constant("zero", Vec3(0))
        .Constant("one", Vec3(1))
        .Constant("up", Vec3(kUp))
        .Constant("forward", Vec3(kForward))
        .Constant("right", Vec3(kRight));
    auto vec4 = registry.Begin<Vec4>("Vector4").Constructor(
        [](float x, float y, float z, float w) { return Vec4(x, y, z, w); });
    MEMBERS(vec4, Field, x, y, z, w);
    auto quat = registry.Begin<Quat>("Quaternion").Constructor([](float x, float y, float z, float w) {
        return Quat(w, x, y, z);
    });
    MEMBERS(quat, Field, x, y, z, w);
    quat.Property("eulerAngles", [](Quat& q) { return ToEuler(q); })
        .Static("Euler",
                [](float x, float y, float z) {
                    return FromEuler({x, y, z});
                })
        .Static("Euler", &FromEuler)
        .Static("AngleAxis", &AngleAxis)
        .Static("Facing", &Facing, {Vec3(kUp)})
        .Static("FromTo", &FromTo)
        .Static("Slerp", &Slerp)
        .Static("Angle", static_cast<float (*)(const Quat&, const Quat&)>(&Angle))
        .Constant("identity", Quat(1, 0, 0, 0));
    auto color = registry.Begin<Color>("Color")
                     .Constructor([](float r, float g, float b, float a) {
                         return Color{r, g, b, a};
                     })
                     .Constructor([](float r, float g, float b) {
                         return Color{r, g, b, 1};
                     });
    MEMBERS(color, Field, r, g, b, a);
    color.Constant("white", Color{1, 1, 1, 1})
        .Constant("black", Color{0, 0, 0, 1})
        .Constant("clear", Color{0, 0, 0, 0});
}

void RegisterClock(Registry& registry) {
    registry.Begin<Clock>("Clock")
        .StaticProperty("now", &Clock::Now)
        .StaticProperty("delta", &Clock::Delta)
        .StaticProperty("unscaledDelta", &Clock::UnscaledDelta)
        .StaticProperty("realTime", &Clock::RealTime)
        .StaticProperty("utcTicks", &Clock::UtcTicks)
        .StaticProperty("frame", &Clock::FrameNumber)
        .StaticProperty("scale", &Clock::Scale, &Clock::SetScale);
}

// Scripts pass the class itself, which arrives here as its name. A misspelt class is nil, and arrives as an empty
// name.
void CheckClass(const char* caller, const std::string& className) {
    if (className.empty()) throw TypeError(Format("{0}: the class is nil. Is its name misspelt?", caller));
}
// Finds a component by the name of its class or of a base class.
Component* FindComponent(SceneObject& object, const std::string& className) {
    CheckClass("Get", className);
    const ClassData* wanted = Classes().Find(className);
    if (!wanted) throw TypeError("there is no class " + className);
    for (const Ref<Component>& component : object.Components())
        if (const ClassData* own = Classes().ClassOf(*component); own && own->DerivesFrom(*wanted))
            return component.Get();
    return nullptr;
}
Component* AddComponent(SceneObject& object, const std::string& className) {
    CheckClass("Add", className);
    return object.Add(className);
}

// Below an interface object, the new one needs a rectangle and the layer of the panel: otherwise it couldn't be
// placed, seen or tapped.
SceneObject* NewObjectBelow(const std::string& name, Node* parent) {
    std::unique_ptr<Node> node;
    if (parent && parent->AsRect()) node = std::make_unique<RectNode>();
    SceneObject* object = NewObject(name, std::move(node), parent);
    TakePanelLayer(*object);
    return object;
}

void RegisterObjects(Registry& registry) {
    auto node = registry.Begin<Node>("Node")
                    .Property("object", [](Node& n) { return n.Owner(); })
                    .Property("name", [](Node& n) { return n.Name(); })
                    .Property("parent", [](Node& n) { return n.Parent(); })
                    .Property("childCount", &Node::ChildCount)
                    .Property("position", &Node::position, &Node::SetPosition)
                    .Property("localPosition", &Node::localPosition, &Node::SetLocalPosition)
                    .Property("rotation", &Node::rotation, &Node::SetRotation)
                    .Property("localRotation", &Node::localRotation, &Node::SetLocalRotation)
                    .Property("eulerAngles", &Node::eulerAngles, &Node::SetEulerAngles)
                    .Property("localEulerAngles", &Node::localEulerAngles, &Node::SetLocalEulerAngles)
                    .Property("localScale", &Node::localScale, &Node::SetLocalScale);
    MEMBERS(node, Property, lossyScale);
    node.Property("forward", &Node::forward, &Node::SetForward);
    MEMBERS(node, Property, right, up);
    node.Method("ChildAt", [](Node& n, int index) { return index < 0 ? nullptr : n.ChildAt(std::size_t(index)); })
        .Method("Child", [](Node& n, const std::string& path) { return n.Child(path); })
        .Method("DeepFindChild", [](Node& n, const std::string& path) { return n.DeepFindChild(path); });
    MEMBERS(node, Method, Root, SiblingIndex, SetSiblingIndex);
    node.Method("SetParent", &Node::SetParent, {true})
        .Method("Translate", &Node::Translate, {true})
        .Method("Rotate", &Node::Rotate, {true});
    MEMBERS(node, Method, RotateAround, LookAt, ToWorld, ToLocal);
    registry.Begin<RectNode>("RectNode")
        .Base<Node>()
        .Property("anchorMin", &RectNode::anchorMin, &RectNode::SetAnchorMin)
        .Property("anchorMax", &RectNode::anchorMax, &RectNode::SetAnchorMax)
        .Property("pivot", &RectNode::pivot, &RectNode::SetPivot)
        .Property("anchoredPosition", &RectNode::anchoredPosition, &RectNode::SetAnchoredPosition)
        .Property("anchoredPosition3D", &RectNode::anchoredPosition3D, &RectNode::SetAnchoredPosition3D)
        .Property("sizeDelta", &RectNode::sizeDelta, &RectNode::SetSizeDelta)
        .Property("size", &RectNode::size, &RectNode::SetSize)
        .Property("lowerLeft", &RectNode::lowerLeft, &RectNode::SetLowerLeft)
        .Property("upperRight", &RectNode::upperRight, &RectNode::SetUpperRight)
        .Method("WorldCorners", &RectNode::WorldCorners)
        .Method("LocalPoint", &RectNode::LocalPoint);
    auto sceneObject = registry.Begin<SceneObject>("SceneObject")
                           .Constructor([](const std::string& name) { return NewObject(name); })
                           .Constructor(&NewObjectBelow);
    MEMBERS(sceneObject, Field, name, tag, layer);
    MEMBERS(sceneObject, Property, node);
    sceneObject.Property("activeSelf", &SceneObject::ActiveSelf).Property("active", &SceneObject::Active);
    MEMBERS(sceneObject, Method, SetActive, InstanceId);
    sceneObject.Method("Get", &FindComponent)
        .Method("Add", &AddComponent)
        .Static("Find", [](const std::string& name) { return engine::Find(name); })
        .Static("FindTagged", [](const std::string& tag) { return engine::FindTagged(tag); })
        .Static("Instantiate",
                [](SceneObject* source, Node* parent) -> SceneObject* {
                    if (!source) throw NullReference("Instantiate: the object to copy is missing");
                    return engine::Instantiate(source, {.parent = parent});
                },
                {Value()})
        .Static("Destroy",
                [](SceneObject* object, double seconds) {
                    if (object) engine::Destroy(object, seconds);
                },
                {0.0})
        .Static("Destroy",
                [](Component* component, double seconds) {
                    if (component) engine::Destroy(component, seconds);
                },
                {0.0})
        .Static("Persist", [](SceneObject* root) {
            if (root) engine::Persist(root);
        });
}

// ---- routines that scripts drive

struct ScriptRoutine : Shared {
    RoutineHandle handle;
    void Stop() { handle.Stop(); }
    bool Running() const { return handle.Running(); }
};

// Converts the value that a script yielded: nil waits for the next frame, a number for so many seconds, a request,
// scene load or routine for its end, and a function until it returns true.
Wait WaitFor(const Value& yielded) {
    if (yielded.IsNone()) return NextFrame();
    if (auto* shared = yielded.If<SharedValue>()) {
        if (auto request = std::dynamic_pointer_cast<WebRequest>(shared->ref)) return Done(request);
        if (auto load = std::dynamic_pointer_cast<SceneLoad>(shared->ref)) return Done(load);
        if (auto routine = std::dynamic_pointer_cast<ScriptRoutine>(shared->ref))
            return {Wait::Kind::Until, 0, [routine] { return !routine->Running(); }};
    }
    if (yielded.If<std::shared_ptr<ScriptFunction>>()) {
        auto done = yielded.As<LuaFunction>();
        return {Wait::Kind::Until, 0, [done] { return !done || done.Call<bool>(); }};
    }
    return Seconds(yielded.As<double>());
}

std::shared_ptr<ScriptRoutine> RunScript(Component& on, const LuaFunction& function) {
    if (!function) throw TypeError("Run: the argument isn't a function");
    auto result = std::make_shared<ScriptRoutine>();
    result->handle = on.Run([steps = LuaRoutine(function)]() mutable -> std::optional<Wait> {
        std::optional<Value> yielded = steps.Step();
        if (!yielded) return std::nullopt;
        return WaitFor(*yielded);
    });
    return result;
}

void RegisterRoutines(Registry& registry) {
    registry.Begin<ScriptRoutine>("ScriptRoutine")
        .Property("running", &ScriptRoutine::Running)
        .Method("Stop", &ScriptRoutine::Stop);
    auto component = registry.Begin<Component>("Component");
    MEMBERS(component, Property, object, node);
    component.Property("enabled", &Component::enabled, &Component::SetEnabled)
        .Method("Get",
                [](Component& c, const std::string& className) { return FindComponent(*c.object(), className); })
        .Method("Run", &RunScript);
    MEMBERS(component, Method, StopRoutines);
    registry.Begin<WebRequest>("WebRequest")
        .Static("Get", &WebRequest::Get)
        .Static("Post",
                [](const std::string& url, const std::string& body) {
                    return WebRequest::Post(url, Bytes(body.begin(), body.end()));
                })
        .Property("url", &WebRequest::Url)
        .Property("progress", &WebRequest::Progress)
        .Property("done", &WebRequest::Done)
        .Property("error", &WebRequest::Error)
        .Property("status", &WebRequest::Status)
        .Property("text", &WebRequest::Text);
    registry.Begin<SceneLoad>("SceneLoad")
        .Field("name", &SceneLoad::name, kRead)
        .Field("progress", &SceneLoad::progress, kRead)
        .Field("done", &SceneLoad::done, kRead)
        .Field("failed", &SceneLoad::failed, kRead);
}

}  // namespace

void RegisterEngineForScripts(Registry& registry) {
    RegisterPlainValues(registry);
    RegisterClock(registry);
    RegisterObjects(registry);
    RegisterRoutines(registry);
}
