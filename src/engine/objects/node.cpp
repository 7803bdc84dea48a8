#include <algorithm>
#include <cmath>

#include "engine/interface/canvas.h"
#include "engine/objects/world.h"
#include "engine/services/log.h"

namespace engine {

const std::string& Node::Name() const { return owner_->name; }

std::vector<Ref<Node>> Node::Children() const { return {children_.begin(), children_.end()}; }

int Node::SiblingIndex() const {
    if (!parent_) return 0;
    auto& all = parent_->children_;
    return int(std::find(all.begin(), all.end(), this) - all.begin());
}

void Node::SetSiblingIndex(int index) {
    if (!parent_) return;
    auto& all = parent_->children_;
    all.erase(std::find(all.begin(), all.end(), this));
    all.insert(all.begin() + std::clamp<std::ptrdiff_t>(index, 0, std::ptrdiff_t(all.size())), this);
    if (tellsCanvases_) CanvasTree::Changed(*this);
}

Vec3 Node::ToWorld(Vec3 point) const {
    for (const Node* n = this; n; n = n->parent_)
        point = n->localRotation_ * (n->localScale_ * point) + n->localPosition();
    return point;
}

Vec3 Node::ToLocal(Vec3 point) const {
    if (parent_) point = parent_->ToLocal(point);
    point = glm::conjugate(localRotation_) * (point - localPosition());
    for (int i = 0; i < 3; ++i) point[i] = localScale_[i] == 0 ? 0 : point[i] / localScale_[i];
    return point;
}

Vec3 Node::position() const { return parent_ ? parent_->ToWorld(localPosition()) : localPosition(); }
void Node::SetPosition(Vec3 world) { SetLocalPosition(parent_ ? parent_->ToLocal(world) : world); }

Quat Node::rotation() const { return parent_ ? parent_->rotation() * localRotation_ : localRotation_; }
void Node::SetRotation(const Quat& world) {
    SetLocalRotation(parent_ ? glm::conjugate(parent_->rotation()) * world : world);
}

void Node::SetLocalRotation(const Quat& q) {
    const double length = std::sqrt(double(q.w) * q.w + double(q.x) * q.x + double(q.y) * q.y + double(q.z) * q.z);
    if (!std::isfinite(length) || length <= 0) return;
    constexpr double kRounding = 1e-6;
    localRotation_ = std::abs(length - 1) < kRounding ? q : q * float(1 / length);
    Moved();
}

Vec3 Node::lossyScale() const { return parent_ ? parent_->lossyScale() * localScale_ : localScale_; }

void Node::GetPose(Vec3& position, Quat& rotation, Vec3& scale) const {
    position = localPosition();
    rotation = localRotation_;
    scale = localScale_;
    for (const Node* n = parent_; n; n = n->parent_) {
        position = n->localRotation_ * (n->localScale_ * position) + n->localPosition();
        rotation = n->localRotation_ * rotation;
        scale *= n->localScale_;
    }
}

void Node::Translate(Vec3 v, bool ownAxes) { SetPosition(position() + (ownAxes ? rotation() * v : v)); }
void Node::Rotate(Vec3 degrees, bool ownAxes) {
    if (ownAxes)
        SetLocalRotation(localRotation_ * FromEuler(degrees));
    else
        SetRotation(FromEuler(degrees) * rotation());
}
void Node::RotateAround(Vec3 point, Vec3 axis, float degrees) {
    Quat turn = AngleAxis(degrees, axis);
    Quat turned = turn * rotation();
    SetPosition(point + turn * (position() - point));
    SetRotation(turned);
}
void Node::LookAt(Vec3 point) {
    Vec3 direction = point - position();
    if (SquaredLength(direction) > 0) SetRotation(Facing(direction));
}

bool Node::IsBelow(const Node* other) const {
    for (const Node* n = this; n; n = n->parent_)
        if (n == other) return true;
    return false;
}

void Node::SetParent(Node* parent, bool keepWorld) {
    if (parent == parent_ && (parent || owner_->scene_)) return;
    if (parent && parent->IsBelow(this)) return LogError(Format("{0} can't be put below itself", Name()));
    bool leaves = owner_->ending_ && !(parent && parent->owner_->ending_);
    if (leaves && !(parent_ && parent_->owner_->ending_))
        return LogError(Format("{0} can't be moved while it is destroyed", Name()));
    if (parent && parent->owner_->InTemplate() && !owner_->InTemplate())
        return LogError(Format("{0} can't be put into a template", Name()));
    Vec3 where = position();
    Quat turned = rotation();
    Vec3 scale = lossyScale();
    Scene* scene = Root()->owner_->scene_;  // an object that leaves a persistent parent stays persistent
    World::Unlink(*this);
    if (scene)
        World::Link(*owner_, parent, scene);
    else  // the object was in a template; it may move within it or leave it
        World::Adopt(*owner_, parent, parent && parent->owner_->InTemplate() ? nullptr : TheWorld().active.get());
    if (keepWorld) {
        SetPosition(where);
        SetRotation(turned);
        Vec3 above = parent ? parent->lossyScale() : Vec3(1);
        for (int i = 0; i < 3; ++i) localScale_[i] = above[i] == 0 ? 0 : scale[i] / above[i];
    }
    Moved();
    if (leaves) World::Rescue(*owner_);
    World::Refresh(*owner_);
    if (!leaves) return;
    // The object has left a parent that is being destroyed. It counted as active all the time, so `Refresh` did
    // nothing: activate again the components that have already had their `OnDeactivate`.
    const auto components = owner_->AllBelow<Component>(SceneObject::Which::All);
    for (auto& c : components)
        if (c) World::Wake(*c);
    for (auto& c : components)
        if (c) World::Sync(*c);
}

void Attach(Node* child, Node* parent) {
    child->SetParent(parent, true);
    child->SetLocalPosition(Vec3(0));
    child->SetLocalRotation(Quat(1, 0, 0, 0));
    child->SetLocalScale(Vec3(1));
}

Node* Node::Child(std::string_view path) const {
    auto slash = path.find('/');
    std::string_view first = path.substr(0, slash);
    for (Node* child : children_)
        if (child->Name() == first) {
            if (slash == path.npos) return child;
            if (Node* found = child->Child(path.substr(slash + 1))) return found;
        }
    return nullptr;
}

Node* Node::DeepFindChild(std::string_view path) const {
    if (Node* found = Child(path)) return found;
    for (Node* child : children_)
        if (Node* found = child->DeepFindChild(path)) return found;
    return nullptr;
}

Node* Node::FindActiveBelow(std::string_view name) const {
    if (!owner_->Active()) return nullptr;
    if (Name() == name) return const_cast<Node*>(this);
    for (Node* child : children_)
        if (Node* found = child->FindActiveBelow(name)) return found;
    return nullptr;
}

Node* Node::FindBelow(std::string_view name) const {
    if (Name() == name) return const_cast<Node*>(this);
    for (Node* child : children_)
        if (Node* found = child->FindBelow(name)) return found;
    return nullptr;
}

Node* Node::FindAbove(std::string_view name) const {
    for (Node* n = parent_; n; n = n->parent_)
        if (n->Name() == name) return n;
    return nullptr;
}

Node* Node::Root() const {
    const Node* n = this;
    while (n->parent_) n = n->parent_;
    return const_cast<Node*>(n);
}

void Node::EachBelow(const std::function<void(Node&)>& fn) const {
    std::vector<Ref<Node>> all;
    // Tree order: a node's children come right after it, before its next sibling.
    std::vector<Node*> waiting{const_cast<Node*>(this)};
    while (!waiting.empty()) {
        Node* n = waiting.back();
        waiting.pop_back();
        all.push_back(n);
        waiting.insert(waiting.end(), n->children_.rbegin(), n->children_.rend());
    }
    for (const Ref<Node>& n : all)
        if (n) fn(*n);
}

void Node::CopyPlace(const Node& from) {
    localPosition_ = from.localPosition_;
    localRotation_ = from.localRotation_;
    localScale_ = from.localScale_;
}

}  // namespace engine
