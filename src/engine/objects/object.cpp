#include "engine/objects/object.h"

#include <algorithm>

#include "engine/interface/canvas.h"
#include "engine/interface/panel_layer.h"
#include "engine/interface/pointer_events.h"
#include "engine/objects/frame.h"
#include "engine/objects/reuse.h"
#include "engine/objects/world.h"
#include "engine/services/log.h"

namespace engine {

// ---- components ------------------------------------------------------------------------------------------

Component::~Component() {
    // Needed for the trees of templates: they are deleted without `Kill`, which cancels the calls of all others.
    CancelCalls();
}

void Component::SetEnabled(bool enabled) {
    if (enabled == enabled_) return;
    enabled_ = enabled;
    World::Sync(*this);
}

void World::Wake(Component& c) {
    if (c.woken_ || c.ending_ || !c.object_->activeInTree_ || c.object_->ending_) return;
    c.woken_ = true;
    GuardOn(c, "OnWake", [&] { c.OnWake(); });
}

void World::Sync(Component& c) {
    bool want = c.woken_ && c.enabled_ && c.object_->activeInTree_;
    if (want == c.activated_ || c.ending_) return;
    c.activated_ = want;
    if (!want) return Deactivate(c);
    if (!c.begun_ && !c.beginQueued_) {
        c.beginQueued_ = true;
        TheWorld().beginQueue.push_back(&c);
    }
    GuardOn(c, "OnActivate", [&] {
        c.OnPresence(true);
        c.OnActivate();
    });
}

void World::Deactivate(Component& c) {
    c.activated_ = false;
    LetGoOfPointers(c);
    GuardOn(c, "OnDeactivate", [&] { c.OnDeactivate(); });
    c.OnPresence(false);
}

// ---- the tree's changes ----------------------------------------------------------------------------------

namespace {
// Removes `item` from the list. Searches from both ends, because many items are often removed in order.
template <class List, class T>
void Take(List& list, T* item) {
    for (auto low = list.begin(), high = list.end(); low != high; ++low) {
        if (*low == item) return void(list.erase(low));
        if (--high == low) return;
        if (*high == item) return void(list.erase(high));
    }
}
}  // namespace

void World::Link(SceneObject& object, Node* parent, Scene* scene) {
    Node& node = *object.node_;
    node.parent_ = parent;
    object.scene_ = parent ? nullptr : scene;
    for (Node* above = parent; node.collidersBelow_ > 0 && above; above = above->parent_)
        above->collidersBelow_ += node.collidersBelow_;
    if (parent) CanvasTree::Joined(node);
    if (parent)
        parent->children_.push_back(&node);
    else if (scene)
        scene->roots.push_back(&object);
}

void World::Unlink(Node& node) {
    for (Node* above = node.parent_; node.collidersBelow_ > 0 && above; above = above->parent_)
        above->collidersBelow_ -= node.collidersBelow_;
    if (node.parent_ && node.tellsCanvases_) CanvasTree::Changed(*node.parent_);
    if (node.parent_)
        Take(node.parent_->children_, &node);
    else if (Scene* scene = node.owner_->scene_)
        Take(scene->roots, node.owner_);
    node.parent_ = nullptr;
    node.owner_->scene_ = nullptr;
}

bool World::ShouldBeActive(const SceneObject& object) {
    if (!object.activeSelf_ || object.dead_) return false;
    if (Node* parent = object.node_->parent_) return parent->owner_->activeInTree_ && !parent->owner_->ending_;
    return object.scene_ && !object.scene_->building;
}

void World::Refresh(const std::vector<SceneObject*>& roots) {
    std::vector<Ref<Component>> components;
    std::vector<SceneObject*> asleep;
    auto walk = [&](auto& self, SceneObject& object) -> void {
        bool active = ShouldBeActive(object);
        if (active == object.activeInTree_) return;
        object.activeInTree_ = active;
        for (auto& c : object.components_) components.push_back(c.get());
        if (!active) asleep.push_back(&object);
        for (Node* child : object.node_->children_) self(self, *child->owner_);
    };
    for (SceneObject* root : roots) walk(walk, *root);
    for (auto& object : asleep) StopRoutines(*object);
    // Two passes, so that all components have woken before the first `OnActivate`. A callback may change all of
    // this again, so each step checks the current state.
    for (auto& c : components)
        if (c) Wake(*c);
    for (auto& c : components)
        if (c) Sync(*c);
}

// ---- objects ---------------------------------------------------------------------------------------------

SceneObject::SceneObject(std::string objectName, std::unique_ptr<Node> node)
    : name(std::move(objectName)), id_(TheWorld().nextId++), node_(std::move(node)) {
    node_->owner_ = this;
}

SceneObject::~SceneObject() {
    for (Node* child : node_->children_) delete child->owner_;
}

SceneObject* World::NewBare(std::string name, std::unique_ptr<Node> node) {
    return new SceneObject(std::move(name), node ? std::move(node) : std::unique_ptr<Node>(new Node));
}

SceneObject* NewObject(std::string name, std::unique_ptr<Node> node, Node* parent) {
    SceneObject* object = World::NewBare(std::move(name), std::move(node));
    World::Link(*object, parent, TheWorld().active.get());
    World::Refresh(*object);
    return object;
}
SceneObject* NewObject(std::string name, Node* parent) { return NewObject(std::move(name), nullptr, parent); }

void SceneObject::SetActive(bool active) {
    if (active == activeSelf_) return;
    activeSelf_ = active;
    World::Refresh(*this);
}

bool SceneObject::InTemplate() const { return !node_->Root()->Owner()->scene_; }

const std::string& SceneObject::SceneName() const {
    static const std::string none;
    Scene* scene = node_->Root()->Owner()->scene_;
    return scene ? scene->name : none;
}

bool SceneObject::Leaving() const {
    Scene* scene = node_->Root()->Owner()->scene_;
    return scene && scene->leaving;
}

Component* SceneObject::Add(const ComponentType& type) {
    Component* c = type.create();
    components_.emplace_back(c);
    c->object_ = this;
    c->type_ = &type;
    if (type.handlesTouches) node_->handlesTouches_ = true;
    // Components in templates never tick.
    if (!InTemplate())
        for (int phase = kFixed; phase < kPhaseCount; ++phase)
            if (type.takesPart[phase]) TheWorld().ticks[phase].arrived.push_back({c, type.order});
    World::Wake(*c);
    World::Sync(*c);
    return c;
}

Component* SceneObject::Add(std::string_view className) {
    const ClassData* data = Classes().Find(className);
    if (!data || !data->component) {
        LogError(Format("{0}: no component class is named {1}", name, className));
        return nullptr;
    }
    return Add(*data->component);
}

std::vector<Ref<Component>> SceneObject::Components() const {
    std::vector<Ref<Component>> all;
    for (auto& c : components_) all.push_back(c.get());
    return all;
}

int SceneObject::Send(std::string_view method, std::initializer_list<Value> args) {
    return World::Send(*this, method, args);
}
int World::Send(SceneObject& object, std::string_view method, std::initializer_list<Value> args,
                const Component* except) {
    int answered = 0;
    for (auto& c : object.Components()) {
        if (!c || c.Get() == except) continue;
        const ClassData* data = Classes().ClassOf(*c);
        if (!data || !data->Find(method)) continue;
        ++answered;
        GuardOn(*c, "Send", [&] { CallMethod(Value(c.Get()), method, args); });
    }
    return answered;
}

void Persist(SceneObject* root) {
    Node* node = root->node()->Root();
    Scene* persistent = TheWorld().persistent.get();
    if (node->Owner()->scene_ == persistent) return;  // already persistent: it keeps its place in the order
    World::Unlink(*node);
    World::Link(*node->Owner(), nullptr, persistent);
    World::Refresh(*node->Owner());
}

// ---- copies ----------------------------------------------------------------------------------------------

SceneObject* World::Copy(const SceneObject& source, Node* parent, Remap& map) {
    SceneObject* copy = NewBare(source.name, std::unique_ptr<Node>(source.node_->NewOfSameKind()));
    copy->activeSelf_ = source.activeSelf_;
    Link(*copy, parent, nullptr);
    CopyInto(*copy, source, map);
    return copy;
}

void World::CopyInto(SceneObject& copy, const SceneObject& source, Remap& map) {
    copy.tag = source.tag;
    copy.layer = source.layer;
    copy.node_->CopyPlace(*source.node_);
    map.objects[&source] = &copy;
    map.objects[source.node_.get()] = copy.node_.get();
    for (auto& c : source.components_) {
        if (!c->type_->create || c->dead_) continue;
        Component* twin = c->type_->create();
        copy.components_.emplace_back(twin);
        twin->object_ = &copy;
        twin->type_ = c->type_;
        if (twin->type_->handlesTouches) copy.node_->handlesTouches_ = true;
        twin->enabled_ = c->enabled_;
        map.objects[c.get()] = twin;
    }
    for (Node* child : source.node_->children_) Copy(*child->owner_, copy.node_.get(), map);
}

void World::CopyValues(const SceneObject& source, Remap& map) {
    source.node_->EachBelow([&](Node& n) {
        for (auto& c : n.owner_->components_)
            if (auto twin = map.objects.find(c.get()); twin != map.objects.end())
                CopyFields(*c, *twin->second, map);
    });
}

SceneObject* Instantiate(const SceneObject* source, const CopyOptions& options) {
    if (!source) throw NullReference("there is nothing to copy");
    World& world = TheWorld();
    Remap map;
    Scene* scene = world.active.get();
    if (options.parent && options.parent->Owner()->InTemplate()) scene = nullptr;
    // Copies everything with its values before any component wakes: the copy joins the scene last.
    SceneObject* copy = World::Copy(*source, nullptr, map);
    World::CopyValues(*source, map);
    copy->name += kCopySuffix;
    Node& node = *copy->node();
    World::Adopt(*copy, options.parent, scene);
    if (!options.parent || options.keepWorld) {
        node.SetPosition(source->node()->position());
        node.SetRotation(source->node()->rotation());
    }
    if (options.position) node.SetPosition(*options.position);
    if (options.rotation) node.SetRotation(*options.rotation);
    if (options.active) World::SetOwnFlag(*copy, *options.active);
    if (scene) TakePanelLayer(*copy);  // before its components wake: they may add more objects
    World::Refresh(*copy);
    return copy;
}

void World::Strip(SceneObject& object) {
    const Ref<SceneObject> alive = &object;
    RunLastCallbacks({alive});
    if (!alive) return;
    for (Node* part : std::vector(object.node_->children_)) Bury(*part->owner_);
    for (auto& component : object.components_) {
        Kill(*component);
        TheWorld().deadComponents.push_back(std::move(component));
    }
    object.components_.clear();
    object.opacity = 1;
    object.node_->RenewRefs();
    object.node_->moved_ = false;  // the list of moved nodes refers to it no more
    object.ending_ = false;
    object.stripped_ = true;
    object.SetActive(false);
}

void World::Renew(SceneObject& object, const SceneObject& model) {
    object.node_->CopyPlace(*model.node_);
    if (!std::exchange(object.stripped_, false)) return;
    Remap map;
    CopyInto(object, model, map);
    CopyValues(model, map);
    AddTickers(*object.node_);
    TakePanelLayer(object);
}

void Strip(SceneObject& returned) { World::Strip(returned); }
void Renew(SceneObject& copy, const SceneObject& model) { World::Renew(copy, model); }

// ---- templates -------------------------------------------------------------------------------------------

Template::Template(std::string name) : root_(World::NewBare(std::move(name), nullptr)) {}
Template::Template(std::string name, std::unique_ptr<Node> node)
    : root_(World::NewBare(std::move(name), std::move(node))) {}
Template::Template(const SceneObject* source) {
    Remap map;
    root_ = World::Copy(*source, nullptr, map);
    World::CopyValues(*source, map);
}
Template::~Template() {
    if (root_ && root_->InTemplate()) DestroyNow(root_.Get());
}

// ---- destruction -----------------------------------------------------------------------------------------

void World::Kill(Component& c) {
    c.ending_ = c.dead_ = true;
    c.KillRefs();
    World& world = TheWorld();
    c.CancelCalls();
    for (int phase = kFixed; phase < kPhaseCount; ++phase)
        if (c.type_->takesPart[phase]) world.ticks[phase].hasDead = true;
}

void World::Remove(const std::vector<SceneObject*>& roots) {
    const std::vector<Ref<SceneObject>> alive(roots.begin(), roots.end());
    for (const auto& root : alive)
        if (root) LetGo(*root);
    RunLastCallbacks(alive);
    for (auto& root : alive)
        if (root) Bury(*root);  // a callback may have destroyed it already
}

void World::RunLastCallbacks(const std::vector<Ref<SceneObject>>& roots) {
    std::vector<Ref<Component>> awake, running;
    do {  // repeats for objects that a callback moves into this tree
        awake.clear();
        running.clear();
        for (auto& root : roots)
            if (root)
                root->node_->EachBelow([&](Node& n) {
                    n.owner_->ending_ = true;  // so a component that a callback still adds here never wakes
                    for (auto& c : n.owner_->components_) {
                        c->ending_ = true;
                        if (c->woken_) awake.push_back(c.get());
                        if (c->routines_) running.push_back(c.get());
                    }
                });
        for (auto& c : awake)
            if (c && c->ending_ && c->activated_) Deactivate(*c);
        for (auto& c : awake)  // skips components that a callback moved away
            if (c && c->ending_ && std::exchange(c->woken_, false))
                GuardOn(*c, "OnRemove", [&] { c->OnRemove(); });
        // Destroying what a routine holds may change the tree, just like a callback.
        for (auto& c : running)
            if (c && c->ending_) c->StopRoutines();
    } while (!awake.empty() || !running.empty());
}

void World::Bury(SceneObject& object) {
    Unlink(*object.node_);
    object.node_->EachBelow([&](Node& n) {
        SceneObject& o = *n.owner_;
        for (auto& c : o.components_) Kill(*c);
        o.dead_ = true;
        o.activeInTree_ = false;
        o.KillRefs();
        n.KillRefs();
    });
    TheWorld().deadObjects.push_back(&object);
}

void World::Remove(Component& c) {
    c.ending_ = c.dead_ = true;  // final: a single component can't be moved away, unlike an object
    Ref<Component> ref = &c;
    if (c.activated_) Deactivate(c);
    if (ref && std::exchange(c.woken_, false)) {
        GuardOn(c, "OnRemove", [&] { c.OnRemove(); });
    }
    while (ref && c.routines_) c.StopRoutines();  // this may destroy the component or start other routines
    if (!ref) return;
    Kill(c);
    auto& list = c.object_->components_;
    auto it = std::find_if(list.begin(), list.end(), [&](auto& other) { return other.get() == &c; });
    TheWorld().deadComponents.push_back(std::move(*it));
    list.erase(it);
}

// Deletes a tree of a template. Its components never woke, so they get no callbacks.
void World::DeleteTree(SceneObject& root) {
    Unlink(*root.node_);
    // Ends all Refs first: a destructor that destroys its own objects then finds them gone and doesn't delete them
    // twice.
    root.node_->EachBelow([](Node& n) {
        for (auto& c : n.owner_->components_) c->KillRefs();
        n.owner_->KillRefs();
        n.KillRefs();
    });
    delete &root;
}

void World::Free() {
    World& world = TheWorld();
    // A destructor may destroy more objects. They wait for the next pass, which first removes them from the tick
    // lists.
    while (!world.deadObjects.empty() || !world.deadComponents.empty()) {
        for (TickList& list : world.ticks) {
            if (!std::exchange(list.hasDead, false)) continue;
            auto dead = [](const Ticker& t) { return t.component->dead_; };
            std::erase_if(list.items, dead);
            std::erase_if(list.arrived, dead);
        }
        auto components = std::exchange(world.deadComponents, {});
        auto objects = std::exchange(world.deadObjects, {});
        components.clear();
        for (SceneObject* object : objects) delete object;
    }
}

void DestroyNow(SceneObject* object) {
    if (!object || object->dead_) return;
    if (object->InTemplate()) return World::DeleteTree(*object);
    World::Remove(std::vector<SceneObject*>{object});
}
void DestroyNow(Component* component) {
    if (component) World::Remove(*component);
}

namespace {
template <class T>
void Doom(T* target, double seconds) {
    if (!target) return;
    if (!(seconds > 0)) World::MarkRemoving(*target);
    TheWorld().doomed.push_back({target, Clock::Now() + std::max(0.0, seconds)});
}
}  // namespace
void Destroy(SceneObject* object, double seconds) { Doom(object, seconds); }
void Destroy(Component* component, double seconds) { Doom(component, seconds); }

bool World::IsRemoving(const Component& c) {
    for (const Node* n = c.node(); n; n = n->parent_)
        if (n->owner_->removing_) return true;
    return c.removing_;
}

void World::Rescue(SceneObject& object) {
    object.node_->EachBelow([](Node& n) {
        n.owner_->ending_ = false;
        for (auto& c : n.owner_->components_) {
            if (c->dead_) continue;
            c->ending_ = false;
            if (!c->woken_) c->begun_ = false;  // `OnRemove` has run: the component begins again with `OnWake`
        }
    });
}
void World::SetOwnFlag(SceneObject& object, bool active) { object.activeSelf_ = active; }
void World::Adopt(SceneObject& object, Node* parent, Scene* scene) {
    Link(object, parent, scene);
    if (scene) AddTickers(*object.node_);
}
void World::AddTickers(Node& root) {
    root.EachBelow([](Node& n) {
        for (auto& c : n.owner_->components_)
            for (int phase = kFixed; phase < kPhaseCount; ++phase)
                if (c->type_->takesPart[phase])
                    TheWorld().ticks[phase].arrived.push_back({c.get(), c->type_->order});
    });
}

void World::RunDestructions() {
    std::vector<Ref<Object>> due;
    do {
        due.clear();
        std::erase_if(TheWorld().doomed, [&](const Doomed& d) {
            if (d.due <= Clock::Now()) due.push_back(d.target);
            return d.due <= Clock::Now();
        });
        for (auto& target : due) {
            if (auto* object = dynamic_cast<SceneObject*>(target.Get()))
                DestroyNow(object);
            else if (auto* component = dynamic_cast<Component*>(target.Get()))
                DestroyNow(component);
        }
    } while (!due.empty());
    Free();
}

// ---- searches --------------------------------------------------------------------------------------------

void World::EachObject(const std::function<bool(SceneObject&)>& fn) {
    auto walk = [&](auto& self, SceneObject& object) -> bool {
        if (!object.activeInTree_) return true;
        if (!fn(object)) return false;
        for (Node* child : object.node_->children_)
            if (!self(self, *child->owner_)) return false;
        return true;
    };
    for (Scene* scene : {TheWorld().active.get(), TheWorld().persistent.get()})
        for (SceneObject* root : scene->roots)
            if (!walk(walk, *root)) return;
}

void World::EachComponent(const std::function<bool(Component&)>& fn) {
    EachObject([&](SceneObject& object) {
        return std::all_of(object.components_.begin(), object.components_.end(), [&](auto& c) { return fn(*c); });
    });
}

namespace {
// Follows a path that begins with the name of `object` itself.
SceneObject* FindActive(SceneObject& object, std::string_view path) {
    auto slash = path.find('/');
    if (!object.Active() || object.name != path.substr(0, slash)) return nullptr;
    if (slash == path.npos) return &object;
    for (std::size_t i = 0; i < object.node()->ChildCount(); ++i)
        if (auto* found = FindActive(*object.node()->ChildAt(i)->Owner(), path.substr(slash + 1))) return found;
    return nullptr;
}
}  // namespace

SceneObject* Find(std::string_view name) {
    SceneObject* found = nullptr;
    bool isPath = name.find('/') != name.npos;
    World::EachObject([&](SceneObject& object) {
        if (!isPath || !object.node()->Parent()) found = FindActive(object, name);
        return !found;
    });
    return found;
}

SceneObject* FindTagged(std::string_view tag) {
    SceneObject* found = nullptr;
    World::EachObject([&](SceneObject& object) { return !(object.tag == tag && (found = &object)); });
    return found;
}

std::vector<Ref<SceneObject>> FindAllTagged(std::string_view tag) {
    std::vector<Ref<SceneObject>> all;
    World::EachObject([&](SceneObject& object) {
        if (object.tag == tag) all.push_back(&object);
        return true;
    });
    return all;
}

void EachComponent(const std::function<void(Component&)>& fn) {
    std::vector<Ref<Component>> all;
    World::EachComponent([&](Component& c) {
        all.push_back(&c);
        return true;
    });
    for (auto& c : all)
        if (c) fn(*c);
}

Component* FindComponent(const std::function<bool(Component&)>& fits) {
    Component* found = nullptr;
    World::EachComponent([&](Component& c) { return !(fits(c) && (found = &c)); });
    return found;
}

namespace {
// Content files refer to layers by these numbers: don't change them.
constexpr std::pair<int, std::string_view> kLayers[] = {
    {0, "default"}, {1, "ignore"},  {2, "tree"},       {3, "outui"},   {4, "water"},    {5, "UI"},
    {6, "ground"},  {7, "wall"},    {8, "mainplayer"}, {9, "player"},  {10, "monster"}, {11, "boss"},
    {12, "npc"},    {13, "broked"}, {14, "collect"},   {15, "portal"}, {16, "effect"}};
}  // namespace

int LayerOf(std::string_view name) {
    for (auto& [number, layer] : kLayers)
        if (layer == name) return number;
    return -1;
}
std::uint32_t LayerMask(std::initializer_list<std::string_view> names) {
    std::uint32_t mask = 0;
    for (std::string_view name : names) mask |= LayerBit(LayerOf(name));
    return mask;
}

}  // namespace engine
