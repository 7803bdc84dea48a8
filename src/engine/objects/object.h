#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/objects/delegate.h"
#include "engine/objects/ref.h"
#include "engine/services/math.h"

// Scene objects, their components and their place in the tree. The engine owns them all: other code holds `Ref`s
// and ends objects with `Destroy`.
namespace engine {

class SceneObject;
class Component;
class Node;
class Collider;
class RectNode;
class Routine;
class RoutineHandle;
struct RoutineTask;
struct Wait;
struct Scene;
template <class T>
class Class;  // describes a class for scripts and templates, see class.h

// ---- component classes -----------------------------------------------------------------------------------

enum Phase : std::uint8_t { kBegin, kFixed, kTick, kAnimate, kLateTick, kPhaseCount };

struct ComponentType {
    const std::type_info* type;
    Component* (*create)();
    int order;
    bool takesPart[kPhaseCount];
    bool handlesTouches;
};

// ---- the tree --------------------------------------------------------------------------------------------

class Node : public Object {
public:
    SceneObject* Owner() const { return owner_; }
    const std::string& Name() const;
    Node* Parent() const { return parent_; }
    std::size_t ChildCount() const { return children_.size(); }
    Node* ChildAt(std::size_t index) const { return index < children_.size() ? children_[index] : nullptr; }
    std::vector<Ref<Node>> Children() const;  // a snapshot, safe to walk while the tree changes
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    virtual RectNode* AsRect() const { return nullptr; }  // null unless it belongs to the interface

    Vec3 position() const;
    void SetPosition(Vec3 world);
    virtual Vec3 localPosition() const { return localPosition_; }  // RectNode computes its own
    virtual void SetLocalPosition(Vec3 v) {
        localPosition_ = v;
        Moved();
    }
    Quat rotation() const;
    void SetRotation(const Quat& world);
    Quat localRotation() const { return localRotation_; }
    // Normalises `q`, because rounding errors add up over many turns. Ignores a `q` that is no rotation: of length
    // 0 or not finite.
    void SetLocalRotation(const Quat& q);
    Vec3 eulerAngles() const { return ToEuler(rotation()); }
    void SetEulerAngles(Vec3 degrees) { SetRotation(FromEuler(degrees)); }
    Vec3 localEulerAngles() const { return ToEuler(localRotation_); }
    void SetLocalEulerAngles(Vec3 degrees) { SetLocalRotation(FromEuler(degrees)); }
    Vec3 localScale() const { return localScale_; }
    void SetLocalScale(Vec3 v) {
        localScale_ = v;
        Moved();
    }
    Vec3 lossyScale() const;
    void GetPose(Vec3& position, Quat& rotation, Vec3& scale) const;  // in the world; faster than three getters
    Vec3 forward() const { return rotation() * kForward; }
    void SetForward(Vec3 direction) { SetRotation(Facing(direction)); }
    Vec3 right() const { return rotation() * kRight; }
    Vec3 up() const { return rotation() * kUp; }

    void Translate(Vec3 v, bool ownAxes = true);
    void Rotate(Vec3 degrees, bool ownAxes = true);
    void RotateAround(Vec3 point, Vec3 axis, float degrees);
    void LookAt(Vec3 point);
    Vec3 ToWorld(Vec3 localPoint) const;
    Vec3 ToLocal(Vec3 worldPoint) const;

    // Null moves the node to the root of the scene. With `keepWorld` it keeps its position, rotation and scale in
    // the world.
    void SetParent(Node* parent, bool keepWorld = true);
    bool IsBelow(const Node* other) const;  // also true when `other` is this node

    // These searches differ in which nodes count and in their order. Don't replace one by another: where several
    // nodes have the same name, a different one would be found.
    Node* Child(std::string_view path) const;            // a direct child, or a path "A/B"; also inactive nodes
    Node* DeepFindChild(std::string_view path) const;    // `Child` on this node, then on each descendant
    Node* FindActiveBelow(std::string_view name) const;  // in tree order from this node; skips inactive nodes
    Node* FindBelow(std::string_view name) const;        // in tree order from this node; also inactive nodes
    Node* FindAbove(std::string_view name) const;        // the nearest ancestor of that name
    Node* Root() const;
    void EachBelow(const std::function<void(Node&)>& fn) const;  // this node and all descendants; uses a snapshot

    template <class T>
    T* Get() const;
    template <class T>
    T* Add();

protected:
    friend class SceneObject;
    friend struct World;
    friend class Collider;
    friend struct ColliderIndex;
    friend struct CanvasTree;
    Node() = default;
    // Marks the colliders on this node and below it for an update, and notifies the canvases above, on and below
    // it.
    void Moved() {
        if (collidersBelow_ > 0 && !moved_) TellColliders();
        if (tellsCanvases_) TellCanvases();
    }
    void TellColliders();
    void TellCanvases();
    virtual Node* NewOfSameKind() const { return new Node; }
    virtual void CopyPlace(const Node& from);

    SceneObject* owner_ = nullptr;
    Node* parent_ = nullptr;
    std::vector<Node*> children_;
    Vec3 localPosition_{0}, localScale_{1};
    Quat localRotation_{1, 0, 0, 0};

private:
    Collider* colliders_ = nullptr;  // first of the active colliders on this object
    int collidersBelow_ = 0;         // number of active colliders on this object and below it
    bool handlesTouches_ = false;    // a component on this object handles touches, or did so earlier
    bool moved_ = false;             // has moved since its colliders were last updated
    bool tellsCanvases_ = false;     // reports its moves: a canvas may be above, on or below it
    bool canvasBelow_ = false;       // there may be a canvas on this node or below it
};

// Makes `child` a child of `parent`, with the parent's position, rotation and scale.
void Attach(Node* child, Node* parent);

// ---- objects ---------------------------------------------------------------------------------------------

class SceneObject : public Object {
public:
    std::string name;
    std::string tag = "Untagged";
    int layer = 0;
    float opacity = 1;  // of everything on it that the screen shows, but not of its shadow and its children

    int InstanceId() const { return id_; }
    Node* node() const { return node_.get(); }
    bool ActiveSelf() const { return activeSelf_; }
    bool Active() const { return activeInTree_; }  // it and its ancestors are switched on; false in templates
    void SetActive(bool active);  // calls `OnWake`, `OnActivate` or `OnDeactivate` before it returns
    bool InTemplate() const;
    const std::string& SceneName() const;
    bool Leaving() const;  // its scene is being replaced: searches skip it

    // On an active object, `Add` calls `OnWake` and `OnActivate` before it returns. `OnBegin` follows later, so
    // the caller can still set fields for it.
    template <class T>
    T* Add();
    Component* Add(const ComponentType& type);
    Component* Add(std::string_view className);  // logs an error and returns null for an unknown name
    // Returns the first component of this class, base class or interface, even if it is disabled.
    template <class T>
    T* Get() const;
    template <class T>
    T* GetOrAdd();
    template <class T>
    std::vector<Ref<T>> GetAll() const;
    enum class Which { Active, All };
    template <class T>
    std::vector<Ref<T>> AllBelow(Which which = Which::Active) const;  // includes this object; tree order
    template <class T>
    T* GetBelow(Which which = Which::Active) const;
    template <class T>
    T* GetAbove(bool fromParent = false) const;  // searches this object (or starts at its parent), then upwards
    std::vector<Ref<Component>> Components() const;

    // Calls the method on each component that has one of this name. Returns how many do.
    int Send(std::string_view method, std::initializer_list<Value> args = {});

private:
    friend class Node;
    friend class Component;
    friend struct World;
    friend void DestroyNow(SceneObject*);
    friend void Persist(SceneObject*);
    SceneObject(std::string name, std::unique_ptr<Node> node);
    ~SceneObject() override;

    int id_;
    std::unique_ptr<Node> node_;
    std::vector<std::unique_ptr<Component>> components_;
    Scene* scene_ = nullptr;  // set for root objects only; null inside a template
    bool activeSelf_ = true;
    bool activeInTree_ = false;
    bool removing_ = false;  // `Destroy` was called without a delay: destroyed at the end of this frame
    bool ending_ = false;    // its last callbacks are running
    bool dead_ = false;
    bool stripped_ = false;  // in a pool, without components and parts
};

// ---- components ------------------------------------------------------------------------------------------

namespace detail {
template <auto M>
constexpr std::string_view NameOfMethod() {
    std::string_view text = __PRETTY_FUNCTION__;  // "… [with auto M = &Class::Method; …]"
    text = text.substr(text.find("M = ") + 4);
    text = text.substr(0, text.find_first_of(";]"));
    if (text.ends_with(')')) text = text.substr(0, text.find_last_of('('));
    return text.substr(text.rfind(':') + 1);
}
template <class C, class R>
C ClassOfMethod(R (C::*)());
}  // namespace detail

class Component : public Object {
public:
    static constexpr int Order = 0;  // lower ones tick first; with equal Order, the older component

    SceneObject* object() const { return object_; }
    Node* node() const { return object_->node(); }
    bool enabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    bool ActiveAndEnabled() const { return enabled_ && object_->Active(); }
    template <class T>
    T* Get() const {
        return object_->Get<T>();
    }

    // To take part in a phase, a class overrides its callback. The overrides must be public.
    virtual void OnWake() {}        // once, when the object is first active; also on disabled components
    virtual void OnActivate() {}    // each time the component becomes active and enabled
    virtual void OnDeactivate() {}  // each time it stops being active and enabled, also when it is destroyed
    virtual void OnBegin() {}       // once, before the first tick
    virtual void OnFixed() {}
    virtual void OnTick() {}
    virtual void OnAnimate() {}  // after the routines: for animation and whatever else moves by itself
    virtual void OnLateTick() {}
    virtual void OnRemove() {}  // when it is destroyed, unless it never woke
    // Another collider has begun or stopped overlapping one of this object's colliders, and at least one of the
    // two is a trigger. Disabled components are called, too. The first component of an object that handles touches
    // may also be told of overlaps that began before it was added.
    virtual void OnTouchEnter(Collider*) {}
    virtual void OnTouchExit(Collider*) {}  // not when a collider is switched off or destroyed
    virtual void OnPause(bool) {}
    virtual void OnQuit() {}
    // For the engine's own components: called before `OnActivate` and after `OnDeactivate`, so that derived
    // classes can override those two without calling the base class.
    virtual void OnPresence(bool /*here*/) {}

    // Calls a method later, after `seconds` of game time; with 0 seconds in the next frame. The method is called
    // even when the component is disabled or its object inactive. Only `CancelCalls` or destruction prevents it.
    template <auto M>
    void Call(double seconds) {
        Schedule(detail::NameOfMethod<M>(), &InvokeMethod<M>, seconds, -1);
    }
    template <auto M>
    void CallEvery(double first, double period) {
        Schedule(detail::NameOfMethod<M>(), &InvokeMethod<M>, first, period);
    }
    template <auto M>
    void RestartCall(double seconds) {
        CancelCalls<M>();
        Call<M>(seconds);
    }
    template <auto M>
    void CancelCalls() {
        CancelCalls(detail::NameOfMethod<M>());
    }
    template <auto M>
    bool IsCallPending() const {
        return IsCallPending(detail::NameOfMethod<M>());
    }
    void Call(std::string_view method, double seconds);  // finds the method in the class description
    void CallEvery(std::string_view method, double first, double period);
    void CancelCalls(std::string_view method);
    void CancelCalls();
    bool IsCallPending(std::string_view method) const;

    // Runs the first step at once. The routine ends with the component, or when its object becomes inactive.
    RoutineHandle Run(Routine routine);
    RoutineHandle Run(std::string_view method);
    RoutineHandle Run(std::function<std::optional<Wait>()> step);  // `step` returns nothing to end
    void StopRoutines();

protected:
    Component() = default;
    ~Component() override;

private:
    friend class SceneObject;
    friend class Node;
    friend struct World;
    friend class std::default_delete<Component>;
    friend struct std::default_delete<Component>;
    using MethodCall = void (*)(Component&);
    template <auto M>
    static void InvokeMethod(Component& self) {
        using C = decltype(detail::ClassOfMethod(M));
        if constexpr (std::is_base_of_v<Component, C>)
            (static_cast<C&>(self).*M)();
        else
            (dynamic_cast<C&>(self).*M)();
    }
    void Schedule(std::string_view name, MethodCall call, double seconds, double period);

    SceneObject* object_ = nullptr;
    const ComponentType* type_ = nullptr;
    int firstCall_ = -1;               // first of its delayed calls: an index into World::calls, or -1
    RoutineTask* routines_ = nullptr;  // its running routines, newest first
    bool enabled_ = true;
    bool woken_ = false;
    bool activated_ = false;
    bool begun_ = false;
    bool beginQueued_ = false;
    bool removing_ = false;  // `Destroy` was called without a delay: destroyed at the end of this frame
    bool ending_ = false;    // its last callbacks are running
    bool dead_ = false;
};

template <class T>
const ComponentType* ComponentTypeOf() {
    static constexpr bool kFixedUsed = !std::is_same_v<decltype(&T::OnFixed), void (Component::*)()>;
    static constexpr bool kTickUsed = !std::is_same_v<decltype(&T::OnTick), void (Component::*)()>;
    static constexpr bool kAnimateUsed = !std::is_same_v<decltype(&T::OnAnimate), void (Component::*)()>;
    static constexpr bool kLateUsed = !std::is_same_v<decltype(&T::OnLateTick), void (Component::*)()>;
    static constexpr bool kBeginUsed = !std::is_same_v<decltype(&T::OnBegin), void (Component::*)()>;
    using Touched = void (Component::*)(Collider*);
    static constexpr bool kTouchesUsed = !std::is_same_v<decltype(&T::OnTouchEnter), Touched> ||
                                         !std::is_same_v<decltype(&T::OnTouchExit), Touched>;
    static const ComponentType type{&typeid(T),
                                    [] { return static_cast<Component*>(new T); },
                                    T::Order,
                                    {kBeginUsed, kFixedUsed, kTickUsed, kAnimateUsed, kLateUsed},
                                    kTouchesUsed};
    return &type;
}

// ---- making, copying and destroying ----------------------------------------------------------------------

// Creates an object at the root of the active scene, or below `parent`.
SceneObject* NewObject(std::string name, Node* parent = nullptr);
// Creates an object with the given node, which may be of a derived class such as RectNode. Null creates a `Node`.
SceneObject* NewObject(std::string name, std::unique_ptr<Node> node, Node* parent = nullptr);
void Persist(SceneObject* root);  // keeps the whole tree of `root` when another scene is loaded

struct CopyOptions {
    Node* parent = nullptr;
    bool keepWorld = false;  // with `parent`: keep the source's position and rotation in the world
    std::optional<Vec3> position = {};
    std::optional<Quat> rotation = {};
    std::optional<bool> active = {};
};
inline constexpr std::string_view kCopySuffix = "(Clone)";
SceneObject* Instantiate(const SceneObject* source, const CopyOptions& options = {});

// A tree of objects that belongs to no scene and is there to be copied. Its components get no callbacks, and
// searches don't find it.
class Template : public Shared {
public:
    explicit Template(std::string name);
    explicit Template(const SceneObject* source);  // copies `source`
    Template(std::string name, std::unique_ptr<Node> node);
    ~Template() override;
    SceneObject* Root() const { return root_.Get(); }

private:
    Ref<SceneObject> root_;
};
// To add an object to a template, call `NewObject(name, node)` with one of the template's nodes as the parent.

// Destroys at the end of the frame, or after `seconds` of game time. Until then the object lives, ticks and is
// found by searches.
void Destroy(SceneObject* object, double seconds = 0);
void Destroy(Component* component, double seconds = 0);
// Destroys before it returns: a search right after it doesn't find the object.
void DestroyNow(SceneObject* object);
void DestroyNow(Component* component);

// ---- searches over scenes ---------------------------------------------------------------------------------

SceneObject* Find(std::string_view name);  // the first active object of that name; "A/B" is a path from a root
SceneObject* FindTagged(std::string_view tag);
std::vector<Ref<SceneObject>> FindAllTagged(std::string_view tag);
// Calls `fn` for each component on an active object. It uses a snapshot, so `fn` may create and destroy objects.
void EachComponent(const std::function<void(Component&)>& fn);
Component* FindComponent(const std::function<bool(Component&)>& fits);  // the first match on an active object
template <class T>
T* FindAny() {
    return dynamic_cast<T*>(FindComponent([](Component& c) { return dynamic_cast<T*>(&c) != nullptr; }));
}

// Returns -1 for an unknown name. Unknown names are left out of masks.
int LayerOf(std::string_view name);
std::uint32_t LayerMask(std::initializer_list<std::string_view> names);
inline std::uint32_t LayerBit(int layer) { return layer >= 0 && layer < 32 ? 1u << layer : 0; }

// ---- bodies of the function templates ----------------------------------------------------------------------

template <class T>
T* SceneObject::Add() {
    static_assert(std::is_base_of_v<Component, T>);
    return static_cast<T*>(Add(*ComponentTypeOf<T>()));
}
template <class T>
T* SceneObject::Get() const {
    for (auto& c : components_)
        if (auto* t = dynamic_cast<T*>(c.get())) return t;
    return nullptr;
}
template <class T>
T* SceneObject::GetOrAdd() {
    T* found = Get<T>();
    return found ? found : Add<T>();
}
template <class T>
std::vector<Ref<T>> SceneObject::GetAll() const {
    std::vector<Ref<T>> all;
    for (auto& c : components_)
        if (auto* t = dynamic_cast<T*>(c.get())) all.push_back(t);
    return all;
}
template <class T>
std::vector<Ref<T>> SceneObject::AllBelow(Which which) const {
    std::vector<Ref<T>> all;
    node_->EachBelow([&](Node& n) {
        if (which == Which::Active && !n.Owner()->Active()) return;
        for (auto& c : n.Owner()->components_)
            if (auto* t = dynamic_cast<T*>(c.get())) all.push_back(t);
    });
    return all;
}
template <class T>
T* SceneObject::GetBelow(Which which) const {
    auto all = AllBelow<T>(which);
    return all.empty() ? nullptr : all.front().Get();
}
template <class T>
T* SceneObject::GetAbove(bool fromParent) const {
    for (const Node* n = fromParent ? node_->Parent() : node_.get(); n; n = n->Parent())
        if (T* t = n->Owner()->Get<T>()) return t;
    return nullptr;
}
template <class T>
T* Node::Get() const {
    return owner_->Get<T>();
}
template <class T>
T* Node::Add() {
    return owner_->Add<T>();
}

}  // namespace engine
