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

// Scene objects, their components and their place in the tree. The layer owns them all: game code holds `Ref`s
// and gives things back with `Destroy`.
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
class Class;  // a class description, class.h

// ---- component classes -----------------------------------------------------------------------------------

enum Phase : std::uint8_t { kBegin, kFixed, kTick, kAnimate, kLateTick, kPhaseCount };

struct ComponentType {
    const std::type_info* type;
    Component* (*create)();  // null for classes that can't be made by name or copied
    int order;
    bool takesPart[kPhaseCount];
    bool hearsTouches;
};

// ---- the tree --------------------------------------------------------------------------------------------

class Node : public Object {
public:
    SceneObject* Owner() const { return owner_; }
    const std::string& Name() const;
    Node* Parent() const { return parent_; }
    std::size_t ChildCount() const { return children_.size(); }
    Node* ChildAt(std::size_t index) const { return index < children_.size() ? children_[index] : nullptr; }
    std::vector<Ref<Node>> Children() const;  // a snapshot
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    virtual RectNode* AsRect() const { return nullptr; }  // of an interface object

    Vec3 position() const;
    void SetPosition(Vec3 world);
    virtual Vec3 localPosition() const { return localPosition_; }  // rectangles work theirs out
    virtual void SetLocalPosition(Vec3 v) {
        localPosition_ = v;
        Moved();
    }
    Quat rotation() const;
    void SetRotation(const Quat& world);
    Quat localRotation() const { return localRotation_; }
    // Kept at its full length, as the small errors of many turns add up. What is no rotation changes nothing.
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

    // Null puts it at the scene's root. With `keepWorld` it stays where it stands.
    void SetParent(Node* parent, bool keepWorld = true);
    bool IsBelow(const Node* other) const;  // itself included

    // Look-ups that differ in what counts: mixing them up finds other attach points.
    Node* Child(std::string_view path) const;            // direct child or "A/B"; inactive ones count, self never
    Node* DeepFindChild(std::string_view path) const;    // Child here, then the same in each child
    Node* FindActiveBelow(std::string_view name) const;  // tree order, active ones only, self included
    Node* FindBelow(std::string_view name) const;        // tree order, inactive ones too, self included
    Node* FindAbove(std::string_view name) const;        // nearest ancestor, not self
    Node* Root() const;
    void EachBelow(const std::function<void(Node&)>& fn) const;  // self and all descendants, over a snapshot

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
    // Colliders and canvases on it or below it must be looked at again.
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
    Collider* colliders_ = nullptr;  // the active ones on this object
    int collidersBelow_ = 0;         // these included
    bool hearsTouches_ = false;      // a component on this object handles touches, or did so earlier
    bool moved_ = false;             // since the colliders were last looked at
    bool tellsCanvases_ = false;     // of its moves: a canvas may lie above or below
    bool canvasBelow_ = false;       // or on it
};

// Puts the child below the parent, keeps it in the world, then places it exactly on the parent.
void Attach(Node* child, Node* parent);

// ---- objects ---------------------------------------------------------------------------------------------

class SceneObject : public Object {
public:
    std::string name;
    std::string tag = "Untagged";
    int layer = 0;

    int InstanceId() const { return id_; }
    Node* node() const { return node_.get(); }
    bool ActiveSelf() const { return activeSelf_; }
    bool Active() const { return activeInTree_; }  // own flag and those of all ancestors
    void SetActive(bool active);                   // wakes or puts to sleep before it returns
    bool InTemplate() const;
    const std::string& SceneName() const;
    bool Leaving() const;  // its scene is being replaced: hidden from searches

    // On an active object `OnWake` and `OnActivate` have run when this returns; the caller's next line comes
    // before `OnBegin`.
    template <class T>
    T* Add();
    Component* Add(const ComponentType& type);
    Component* Add(std::string_view className);  // null and an error line for an unknown name
    // First in order, by class, base class or interface; disabled ones count.
    template <class T>
    T* Get() const;
    template <class T>
    T* GetOrAdd();
    template <class T>
    std::vector<Ref<T>> GetAll() const;
    enum class Which { Active, All };
    template <class T>
    std::vector<Ref<T>> AllBelow(Which which = Which::Active) const;  // self included, tree order
    template <class T>
    T* GetBelow(Which which = Which::Active) const;
    template <class T>
    T* GetAbove(bool fromParent = false) const;  // nearest: self (or parent) first, then upwards
    std::vector<Ref<Component>> Components() const;

    // Calls the method on every component that has one of this name.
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
    Scene* scene_ = nullptr;  // of a root; null inside a template
    bool activeSelf_ = true;
    bool activeInTree_ = false;
    bool removing_ = false;  // was given to Destroy
    bool ending_ = false;    // its last callbacks are running
    bool dead_ = false;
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
    static constexpr int Order = 0;  // lower ticks first; within one order the older first

    SceneObject* object() const { return object_; }
    Node* node() const { return object_->node(); }
    bool enabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    bool ActiveAndEnabled() const { return enabled_ && object_->Active(); }
    template <class T>
    T* Get() const {
        return object_->Get<T>();
    }

    // A class takes part in a phase when it overrides the callback; they must be public.
    virtual void OnWake() {}        // once, when the object is first active; also when disabled
    virtual void OnActivate() {}    // each time "active and enabled" becomes true
    virtual void OnDeactivate() {}  // … and false, whatever the cause
    virtual void OnBegin() {}       // once, before the first tick
    virtual void OnFixed() {}
    virtual void OnTick() {}
    virtual void OnAnimate() {}  // after the routines: clips and all that moves by itself
    virtual void OnLateTick() {}
    virtual void OnRemove() {}  // on destruction, unless it never woke
    // A collider began or ceased to overlap one of this object's, one of the two being a trigger. Disabled
    // components hear it too.
    virtual void OnTouchEnter(Collider*) {}
    virtual void OnTouchExit(Collider*) {}  // by moving apart only
    virtual void OnPause(bool) {}
    virtual void OnQuit() {}
    // For the layer's own classes: before `OnActivate` and after `OnDeactivate`, which are left to those who
    // derive.
    virtual void OnPresence(bool /*here*/) {}

    // Delayed calls of a method, in game time. Never in the frame that scheduled them, also with 0 seconds.
    // They run on disabled components and inactive objects and end only by cancelling or destruction.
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
    void Call(std::string_view method, double seconds);  // by the class description
    void CallEvery(std::string_view method, double first, double period);
    void CancelCalls(std::string_view method);
    void CancelCalls();
    bool IsCallPending(std::string_view method) const;

    // Runs the first step at once. Ends with the component and when its object becomes inactive.
    RoutineHandle Run(Routine routine);
    RoutineHandle Run(std::string_view method);
    RoutineHandle Run(std::function<std::optional<Wait>()> step);  // nothing: the end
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
    int firstCall_ = -1;               // its delayed calls: a chain through World::calls
    RoutineTask* routines_ = nullptr;  // the latest first
    bool enabled_ = true;
    bool woken_ = false;
    bool activated_ = false;
    bool begun_ = false;
    bool beginQueued_ = false;
    bool removing_ = false;  // was given to Destroy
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
    static constexpr bool kTouchUsed = !std::is_same_v<decltype(&T::OnTouchEnter), Touched> ||
                                       !std::is_same_v<decltype(&T::OnTouchExit), Touched>;
    static const ComponentType type{&typeid(T),
                                    [] { return static_cast<Component*>(new T); },
                                    T::Order,
                                    {kBeginUsed, kFixedUsed, kTickUsed, kAnimateUsed, kLateUsed},
                                    kTouchUsed};
    return &type;
}

// ---- making, copying and destroying ----------------------------------------------------------------------

// At the root of the active scene, or below `parent`.
SceneObject* NewObject(std::string name, Node* parent = nullptr);
// Nodes of another kind (rectangles of the interface).
SceneObject* NewObject(std::string name, std::unique_ptr<Node> node, Node* parent = nullptr);
void Persist(SceneObject* root);  // keeps it and all below it over scene loads

struct CopyOptions {
    Node* parent = nullptr;
    bool keepWorld = false;  // with a parent: keep the source's pose in the world
    std::optional<Vec3> position = {};
    std::optional<Quat> rotation = {};
    std::optional<bool> active = {};
};
// The suffix that a copy's name gets.
inline constexpr std::string_view kCopySuffix = "(Clone)";
SceneObject* Instantiate(const SceneObject* source, const CopyOptions& options = {});

// An object graph outside every scene: no callbacks, not found by searches, there to be copied.
class Template : public Shared {
public:
    explicit Template(std::string name);
    explicit Template(const SceneObject* source);  // copies it
    Template(std::string name, std::unique_ptr<Node> node);
    ~Template() override;
    SceneObject* Root() const { return root_.Get(); }

private:
    Ref<SceneObject> root_;
};
// Where a new object below a template's node comes from: `NewObject(name, node)` works there too.

// At the end of the frame, after scaled seconds; until then it lives, is found and ticks.
void Destroy(SceneObject* object, double seconds = 0);
void Destroy(Component* component, double seconds = 0);
// Inside the call: a search right after doesn't find it.
void DestroyNow(SceneObject* object);
void DestroyNow(Component* component);

// ---- searches over scenes ---------------------------------------------------------------------------------

SceneObject* Find(std::string_view name);  // first active one; "A/B" is a path from a root
SceneObject* FindTagged(std::string_view tag);
std::vector<Ref<SceneObject>> FindAllTagged(std::string_view tag);
// On active objects, as they are now: `fn` may change anything.
void EachComponent(const std::function<void(Component&)>& fn);
Component* FindComponent(const std::function<bool(Component&)>& fits);  // the first one on an active object
template <class T>
T* FindAny() {
    return dynamic_cast<T*>(FindComponent([](Component& c) { return dynamic_cast<T*>(&c) != nullptr; }));
}

// Layers: unknown names are -1 and give an empty mask.
int LayerOf(std::string_view name);
std::uint32_t LayerMask(std::initializer_list<std::string_view> names);
inline std::uint32_t LayerBit(int layer) { return layer >= 0 && layer < 32 ? 1u << layer : 0; }

// ---- templates' bodies -------------------------------------------------------------------------------------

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
