#include "engine/physics/physics.h"

#include <algorithm>
#include <cmath>

#include "engine/objects/frame.h"
#include "engine/objects/world.h"
#include "engine/physics/nav_mesh.h"
#include "engine/show/visible.h"

namespace engine {

using DVec3 = glm::dvec3;

// A grid of colliders by position. It keeps searches fast in a crowd, where each object searches for the ground
// below it.
struct ColliderCells {
    static constexpr double kSize = 8;
    // The most cells that a collider or a search may cover. Larger colliders are checked in every search; larger
    // searches check all colliders.
    static constexpr int kMost = 16;

    static Collider::Cells Of(const Extent& box) {
        constexpr double kFarthest = 1e9;
        const auto cell = [=](double at) {
            return TruncToInt(std::floor(std::clamp(at / kSize, -kFarthest, kFarthest)));
        };
        return {cell(box.low.x), cell(box.low.z), cell(box.high.x), cell(box.high.z)};
    }
    static bool IsSmall(const Collider::Cells& cells) {
        const auto columns = std::int64_t(cells.lastX) - cells.x + 1,
                   rows = std::int64_t(cells.lastZ) - cells.z + 1;
        return columns <= kMost && rows <= kMost && columns * rows <= kMost;
    }
    void Put(Collider& c, const Extent& box) {
        const Collider::Cells now = Of(box);
        if (now == c.cells_) return;
        Take(c);
        c.cells_ = now;
        if (!IsSmall(now)) return wide.push_back(&c);
        EachBucket(now, [&](auto& bucket) { bucket.push_back(&c); });
    }
    void Take(Collider& c) {
        const auto remove = [&](std::vector<Collider*>& from) {
            const auto found = std::find(from.begin(), from.end(), &c);
            if (found == from.end()) return;
            *found = from.back();
            from.pop_back();
        };
        const Collider::Cells old = std::exchange(c.cells_, {});
        if (!IsSmall(old)) return remove(wide);
        EachBucket(old, remove);
    }
    // Calls fn(collider) once for each collider that may meet the area. Returns false when the area covers too
    // many cells to search.
    template <class F>
    bool Each(const Extent& area, F&& fn) {
        const Collider::Cells cells = Of(area);
        if (!IsSmall(cells)) return false;
        ++question;
        const auto look = [&](const std::vector<Collider*>& bucket) {
            for (Collider* c : bucket)
                if (std::exchange(c->looked_, question) != question) fn(*c);
        };
        look(wide);
        EachBucket(cells, look);
        return true;
    }

private:
    template <class F>
    void EachBucket(const Collider::Cells& cells, F&& fn) {
        for (int x = cells.x; x <= cells.lastX; ++x)
            for (int z = cells.z; z <= cells.lastZ; ++z)
                fn(buckets[(unsigned(x) * 73856093u ^ unsigned(z) * 19349663u) % buckets.size()]);
    }
    std::vector<std::vector<Collider*>> buckets{1024};  // several cells may share a bucket
    std::vector<Collider*> wide;
    std::uint64_t question = 0;
};

// All colliders that are switched on, and their bounding boxes.
struct ColliderIndex {
    struct Touch {
        std::uint64_t first, second;  // `serial_` of the two colliders
        Ref<Collider> colliders[2];
        bool operator<(const Touch& other) const {
            return first != other.first ? first < other.first : second < other.second;
        }
    };

    std::vector<Collider*> all;
    std::vector<Extent> boxes;
    ColliderCells cells;
    std::vector<Ref<Node>> moved;
    std::vector<Ref<Collider>> fresh;           // switched on in this frame; their sizes may still change
    std::vector<std::pair<double, int>> order;  // slots, sorted by the lower x of their boxes
    bool orderIsOld = true;
    std::vector<Touch> touches;
    static constexpr std::uint64_t kNever = ~0ull;
    std::uint64_t frame = kNever, serial = 0;

    static void Place(Collider& c) {
        c.Look();
        Extent& box = Index().boxes[std::size_t(c.slot_)] = WorldBox(c);
        Index().cells.Put(c, box);
        c.changed_ = true;
    }
    static Extent WorldBox(const Collider& c) {
        constexpr double kMargin = 1e-6;  // for rounding errors
        Extent box{c.at_ - kMargin, c.at_ + kMargin};
        for (int column = 0; column < 3; ++column)
            for (int row = 0; row < 3; ++row) {
                double a = c.out_[column][row] * c.local_.low[column],
                       b = c.out_[column][row] * c.local_.high[column];
                box.low[row] += std::min(a, b);
                box.high[row] += std::max(a, b);
            }
        return box;
    }
    static void PlaceBelow(Node& node) {
        node.moved_ = false;
        for (Collider* c = node.colliders_; c; c = c->nextOnNode_) Place(*c);
        for (Node* child : node.children_)
            if (child->collidersBelow_ > 0) PlaceBelow(*child);
    }
    static void PlaceResized(Collider& c) {
        Extent now = c.LocalExtent();
        if (now.low != c.local_.low || now.high != c.local_.high) Place(c);
    }

    // Brings the boxes up to date.
    void Refresh() {
        if (frame != Clock::FrameNumber()) {
            frame = Clock::FrameNumber();
            fresh.clear();
            for (Collider* c : all) PlaceResized(*c);
        }
        for (auto& c : fresh)
            if (c && c->slot_ >= 0) PlaceResized(*c);
        for (std::size_t i = 0; i < moved.size(); ++i)
            if (moved[i]) PlaceBelow(*moved[i]);
        moved.clear();
    }

    // Calls fn(collider) for each collider whose box meets the area.
    template <class F>
    void EachNear(const Extent& area, F&& fn) {
        const auto look = [&](Collider& c) {
            if (boxes[std::size_t(c.slot_)].Meets(area)) fn(c);
        };
        if (cells.Each(area, look)) return;
        for (Collider* c : all) look(*c);
    }
    static bool Younger(const Collider& a, const Collider& b) { return a.serial_ > b.serial_; }
    template <class F>
    void EachEntered(const LocalRay& ray, double& far, std::uint32_t layers, bool triggers, F&& fn);
    bool Overlap(Collider& a, Collider& b);
    static Touch TouchOf(Collider& a, Collider& b) {
        return Younger(a, b) ? TouchOf(b, a) : Touch{a.serial_, b.serial_, {&a, &b}};
    }
    bool Touched(Collider& a, Collider& b) const {  // when the touches were last compared
        return std::binary_search(touches.begin(), touches.end(), TouchOf(a, b));
    }
    std::vector<Ref<Collider>> JumpedOver(Collider& mover, const DVec3& back);
    void Sort();
    void Compare(int a, int b, std::vector<Touch>& found);
    std::vector<Touch> FindTouches();

    static ColliderIndex& Index() {
        static ColliderIndex& index = *new ColliderIndex;
        return index;
    }
};

void Node::TellColliders() {
    moved_ = true;
    ColliderIndex::Index().moved.push_back(this);
}

// ---- one collider ----------------------------------------------------------------------------------------

void Collider::OnPresence(bool here) {
    Visible::Set(*this, here);
    if (!here) return Leave();
    if (slot_ >= 0) return;
    ColliderIndex& index = ColliderIndex::Index();
    slot_ = int(index.all.size());
    serial_ = ++index.serial;
    index.all.push_back(this);
    index.boxes.emplace_back();
    index.orderIsOld = true;
    index.fresh.push_back(this);
    nextOnNode_ = std::exchange(node()->colliders_, this);
    for (Node* n = node(); n; n = n->parent_) ++n->collidersBelow_;
    ColliderIndex::Place(*this);
    NavMesh::Arrived(*this);
}

void Collider::Leave() {
    if (slot_ < 0) return;
    ColliderIndex& index = ColliderIndex::Index();
    NavMesh::Left(*this, index.boxes[std::size_t(slot_)]);
    index.cells.Take(*this);
    Collider* last = index.all.back();
    index.all[std::size_t(slot_)] = last;
    index.boxes[std::size_t(slot_)] = index.boxes.back();
    last->slot_ = slot_;
    index.all.pop_back();
    index.boxes.pop_back();
    if (index.all.empty()) index.frame = ColliderIndex::kNever;  // `ResetWorld` restarts the frame numbers
    index.orderIsOld = true;
    slot_ = -1;
    Collider** link = &node()->colliders_;
    while (*link != this) link = &(*link)->nextOnNode_;
    *link = nextOnNode_;
    for (Node* n = node(); n; n = n->parent_) --n->collidersBelow_;
}

void Collider::Look() {
    out_ = glm::dmat3(1);
    at_ = DVec3(0);
    vanished_ = false;
    for (const Node* n = node(); n; n = n->parent_) {
        glm::dmat3 turn = glm::mat3_cast(glm::normalize(glm::dquat(n->localRotation_)));
        DVec3 scale(n->localScale_);
        constexpr double kThin = 1e-12;  // thickness of a collider that is scaled flat
        for (int i = 0; i < 3; ++i) turn[i] *= scale[i] == 0 ? kThin : scale[i];
        vanished_ = vanished_ || (scale.x == 0) + (scale.y == 0) + (scale.z == 0) > 1;
        out_ = turn * out_;
        at_ = turn * at_ + DVec3(n->localPosition());
    }
    in_ = glm::inverse(out_);
    local_ = LocalExtent();
}

const Extent& Collider::WorldExtent() {
    static const Extent nowhere;
    if (slot_ < 0) return nowhere;
    ColliderIndex::Index().Refresh();
    return ColliderIndex::Index().boxes[std::size_t(slot_)];
}

DVec3 Collider::WorldFarthest(const DVec3& direction) const {
    return out_ * Farthest(glm::transpose(out_) * direction) + at_;
}

void Collider::EachWorldTriangle(const Extent& area, const TriangleSink& fn) {
    Extent local;
    for (int corner = 0; corner < 8; ++corner) {
        DVec3 point(corner & 1 ? area.low.x : area.high.x, corner & 2 ? area.low.y : area.high.y,
                    corner & 4 ? area.low.z : area.high.z);
        local.Add(in_ * (point - at_));
    }
    bool mirrored = glm::determinant(out_) < 0;
    EachTriangle(local, [&](const Triangle& t) {
        Triangle world;
        for (std::size_t i = 0; i < 3; ++i) world[i] = out_ * t[i] + at_;
        if (mirrored) std::swap(world[1], world[2]);
        fn(world);
    });
}

// ---- rays ------------------------------------------------------------------------------------------------

namespace {

bool Counts(const Collider& c, std::uint32_t layers, bool triggers) {
    const SceneObject& object = *c.object();
    return (triggers || !c.isTrigger) && (layers & LayerBit(object.layer)) && !object.Leaving();
}

}  // namespace

// Calls fn(collider, t) for each collider that the ray enters up to `far`. fn may reduce `far`.
template <class F>
void ColliderIndex::EachEntered(const LocalRay& ray, double& far, std::uint32_t layers, bool triggers, F&& fn) {
    Refresh();
    Extent way;
    way.Add(ray.origin);
    way.Add(ray.origin + std::min(far, Extent::kEndless) * ray.direction);
    EachNear(way, [&](Collider& c) {
        // Checks the layer first: in a crowd, most boxes belong to actors, while most rays look for the ground.
        if (c.vanished_ || !Counts(c, layers, triggers) || !boxes[std::size_t(c.slot_)].IsHit(ray, far)) return;
        auto t = c.EnterFromWorld(ray);
        if (t && *t <= far) fn(c, *t);
    });
}

namespace {
std::optional<LocalRay> RayOf(Vec3 origin, Vec3 direction) {
    double size = glm::length(DVec3(direction));
    if (!(size > 0)) return std::nullopt;
    return LocalRay{DVec3(origin), DVec3(direction) / size};
}
RayHit HitOf(const LocalRay& ray, Collider& c, double t) {
    return {Vec3(ray.origin + t * ray.direction), t, &c, c.object()};
}
}  // namespace

std::optional<RayHit> Physics::Raycast(Vec3 origin, Vec3 direction, float length, std::uint32_t layers,
                                       bool triggers) {
    auto ray = RayOf(origin, direction);
    if (!ray) return std::nullopt;
    Collider* nearest = nullptr;
    double far = double(length);
    ColliderIndex::Index().EachEntered(*ray, far, layers, triggers, [&](Collider& c, double t) {
        if (nearest && t == far && ColliderIndex::Younger(c, *nearest)) return;
        nearest = &c;
        far = t;
    });
    if (!nearest) return std::nullopt;
    return HitOf(*ray, *nearest, far);
}

std::vector<RayHit> Physics::RaycastAll(Vec3 origin, Vec3 direction, float length, std::uint32_t layers,
                                        bool triggers) {
    std::vector<RayHit> hits;
    auto ray = RayOf(origin, direction);
    if (!ray) return hits;
    double far = double(length);
    ColliderIndex::Index().EachEntered(*ray, far, layers, triggers,
                                       [&](Collider& c, double t) { hits.push_back(HitOf(*ray, c, t)); });
    std::sort(hits.begin(), hits.end(), [](const RayHit& a, const RayHit& b) {
        return a.distance != b.distance ? a.distance < b.distance
                                        : ColliderIndex::Younger(*b.collider, *a.collider);
    });
    return hits;
}

std::vector<Collider*> Physics::Near(const Extent& area, std::uint32_t layers, bool triggers) {
    ColliderIndex& index = ColliderIndex::Index();
    index.Refresh();
    std::vector<Collider*> found;
    index.EachNear(area, [&](Collider& c) {
        if (Counts(c, layers, triggers)) found.push_back(&c);
    });
    std::sort(found.begin(), found.end(), [](auto* a, auto* b) { return ColliderIndex::Younger(*b, *a); });
    return found;
}

void Physics::Step() {
    ColliderIndex& index = ColliderIndex::Index();
    for (Collider* c : index.all) ColliderIndex::PlaceResized(*c);
}

// ---- touches ---------------------------------------------------------------------------------------------

namespace {

struct SolidShape : Convex {
    explicit SolidShape(const Collider& collider) : collider(collider) {}
    DVec3 Farthest(const DVec3& direction) const override { return collider.WorldFarthest(direction); }
    const Collider& collider;
};
struct SweptShape : SolidShape {  // covers all places of the collider on its way
    SweptShape(const Collider& collider, const DVec3& back) : SolidShape(collider), back(back) {}
    DVec3 Farthest(const DVec3& direction) const override {
        return SolidShape::Farthest(direction) + (glm::dot(direction, back) > 0 ? back : DVec3(0));
    }
    const DVec3 back;  // from its place to where it started
};
struct ThickLine : Convex {
    ThickLine(Vec3 from, Vec3 to, float radius) : from(from), to(to), radius(double(radius)) {}
    DVec3 Farthest(const DVec3& direction) const override {
        return (glm::dot(direction, to - from) > 0 ? to : from) + glm::normalize(direction) * radius;
    }
    const DVec3 from, to;
    const double radius;
};
struct FlatShape : Convex {
    explicit FlatShape(const Triangle& corners) : corners(corners) {}
    DVec3 Farthest(const DVec3& direction) const override {
        double a = glm::dot(corners[0], direction), b = glm::dot(corners[1], direction),
               c = glm::dot(corners[2], direction);
        return corners[a >= b ? (a >= c ? 0 : 2) : (b >= c ? 1 : 2)];
    }
    // Returns false when the other shape is completely on one side of the triangle's plane. This quick test rules
    // out most shapes.
    bool Cuts(const Convex& other) const {
        DVec3 normal = glm::cross(corners[1] - corners[0], corners[2] - corners[0]);
        double level = glm::dot(normal, corners[0]);
        return glm::dot(normal, other.Farthest(normal)) >= level &&
               glm::dot(normal, other.Farthest(-normal)) <= level;
    }
    const Triangle& corners;
};

bool SurfaceMeets(Collider& surface, const Extent& area, const Convex& other) {
    bool met = false;
    surface.EachWorldTriangle(area, [&](const Triangle& triangle) {
        FlatShape flat(triangle);
        met = met || (flat.Cuts(other) && engine::Overlap(flat, other));
    });
    return met;
}

bool Meets(Collider& c, const Extent& area, const Convex& other) {
    return c.Solid() ? engine::Overlap(other, SolidShape(c)) : SurfaceMeets(c, area, other);
}

}  // namespace

std::vector<Collider*> Physics::Near(Vec3 from, Vec3 to, float distance, std::uint32_t layers) {
    const ThickLine line(from, to, distance);
    const Extent area{DVec3(glm::min(from, to) - distance), DVec3(glm::max(from, to) + distance)};
    auto found = Near(area, layers);
    std::erase_if(found, [&](Collider* c) { return !Meets(*c, area, line); });
    return found;
}

void Collider::EachGap(const Convex& shape, const Extent& area, const std::function<void(const DVec3&)>& fn) {
    if (Solid()) return fn(Gap(shape, SolidShape(*this)));
    EachWorldTriangle(area, [&](const Triangle& triangle) {
        DVec3 gap = Gap(shape, FlatShape(triangle));
        DVec3 front = glm::cross(triangle[1] - triangle[0], triangle[2] - triangle[0]);
        if (glm::dot(gap, front) > 0) fn(gap);
    });
}

bool ColliderIndex::Overlap(Collider& a, Collider& b) {
    const Extent &boxA = boxes[std::size_t(a.slot_)], &boxB = boxes[std::size_t(b.slot_)];
    if (!boxA.Meets(boxB)) return false;
    if (a.Solid() && b.Solid()) return engine::Overlap(SolidShape(a), SolidShape(b));
    if (b.Solid()) return SurfaceMeets(a, boxB, SolidShape(b));
    if (a.Solid()) return SurfaceMeets(b, boxA, SolidShape(a));
    bool met = false;
    Extent both{glm::max(boxA.low, boxB.low), glm::min(boxA.high, boxB.high)};
    a.EachWorldTriangle(both, [&](const Triangle& triangle) {
        Extent own;
        for (const DVec3& corner : triangle) own.Add(corner);
        met = met || SurfaceMeets(b, own, FlatShape(triangle));
    });
    return met;
}

bool Physics::Overlap(Collider& a, Collider& b) {
    if (!a.ActiveAndEnabled() || !b.ActiveAndEnabled()) return false;
    ColliderIndex::Index().Refresh();
    return ColliderIndex::Index().Overlap(a, b);
}

std::vector<Ref<Collider>> ColliderIndex::JumpedOver(Collider& mover, const DVec3& back) {
    std::vector<Ref<Collider>> found;
    const SweptShape swept(mover, back);
    Extent area = boxes[std::size_t(mover.slot_)];
    area = {glm::min(area.low, area.low + back), glm::max(area.high, area.high + back)};
    EachNear(area, [&](Collider& c) {
        if (c.object() == mover.object() || c.object()->Leaving() || !(c.isTrigger || mover.isTrigger)) return;
        if (Touched(c, mover) || Overlap(c, mover)) return;
        if (Meets(c, area, swept)) found.push_back(&c);
    });
    const auto reach = [&](const Ref<Collider>& c) {  // how far its box extends towards the start
        const Extent& box = boxes[std::size_t(c->slot_)];
        return glm::dot(glm::max(back * box.low, back * box.high), DVec3(1));
    };
    std::ranges::sort(found, std::greater(), reach);
    return found;
}

std::vector<Ref<Collider>> Physics::JumpedOver(Collider& mover, Vec3 from) {
    const DVec3 back(from - mover.node()->position());
    if (!mover.ActiveAndEnabled() || !mover.Solid() || back == DVec3(0)) return {};
    ColliderIndex::Index().Refresh();
    return ColliderIndex::Index().JumpedOver(mover, back);
}

void ColliderIndex::Sort() {
    if (std::exchange(orderIsOld, false)) {
        order.resize(all.size());
        for (std::size_t i = 0; i < all.size(); ++i) order[i] = {boxes[i].low.x, int(i)};
        std::sort(order.begin(), order.end());
        return;
    }
    // Insertion sort, because the order hardly changes from frame to frame.
    for (std::size_t i = 0; i < order.size(); ++i) {
        auto item = order[i];
        item.first = boxes[std::size_t(item.second)].low.x;
        std::size_t at = i;
        for (; at > 0 && order[at - 1].first > item.first; --at) order[at] = order[at - 1];
        order[at] = item;
    }
}

void ColliderIndex::Compare(int a, int b, std::vector<Touch>& found) {
    if (!boxes[std::size_t(a)].Meets(boxes[std::size_t(b)])) return;
    Collider *first = all[std::size_t(a)], *second = all[std::size_t(b)];
    if (first->object() == second->object()) return;
    const bool meet = first->changed_ || second->changed_ ? Overlap(*first, *second) : Touched(*first, *second);
    if (meet) found.push_back(TouchOf(*first, *second));
}

std::vector<ColliderIndex::Touch> ColliderIndex::FindTouches() {
    Refresh();
    std::vector<Touch> found;
    bool any = false;
    for (Collider* c : all) {
        any = any || c->isTrigger;
        const bool handled = c->node()->handlesTouches_;
        if (std::exchange(c->wasTrigger_, c->isTrigger) != c->isTrigger) c->changed_ = true;
        if (std::exchange(c->wasHandled_, handled) != handled) c->changed_ = true;
    }
    if (!any) return found;
    Sort();
    // Sweeps along x and compares each collider with earlier ones whose boxes reach as far. Pairs in which neither
    // object handles touches are skipped: in a crowd, every player touches every other one.
    std::vector<int> open[2][2];  // by isTrigger and wasHandled_
    auto meet = [&](std::vector<int>& others, int slot, double x) {
        std::size_t kept = 0;
        for (int other : others) {
            if (boxes[std::size_t(other)].high.x < x) continue;
            others[kept++] = other;
            Compare(other, slot, found);
        }
        others.resize(kept);
    };
    for (auto [x, slot] : order) {
        Collider& c = *all[std::size_t(slot)];
        if (c.object()->Leaving()) continue;
        // At least one of the two must be a trigger, and the touches of at least one must be handled.
        for (int trigger = !c.isTrigger; trigger < 2; ++trigger)
            for (int handled = !c.wasHandled_; handled < 2; ++handled) meet(open[trigger][handled], slot, x);
        open[c.isTrigger][c.wasHandled_].push_back(slot);
    }
    for (Collider* c : all) c->changed_ = false;
    std::sort(found.begin(), found.end());
    return found;
}

void World::RunTouches() {
    ColliderIndex& index = ColliderIndex::Index();
    auto now = index.FindTouches();
    auto before = std::exchange(index.touches, now);
    if (now.empty() && before.empty()) return;
    using Touch = ColliderIndex::Touch;
    auto tell = [](const Touch& touch, bool enter) {
        for (int i = 0; i < 2; ++i) {
            const Ref<Collider>&own = touch.colliders[i], &other = touch.colliders[1 - i];
            if (!own || !other) return;
            for (auto& c : own->object()->Components()) {
                if (!c || !other || !c->woken_) continue;
                GuardOn(*c, enter ? "OnTouchEnter" : "OnTouchExit",
                        [&] { enter ? c->OnTouchEnter(other.Get()) : c->OnTouchExit(other.Get()); });
            }
        }
    };
    // Returns false when one of the two has been switched off since, perhaps by an earlier callback, or when
    // neither is a trigger any longer.
    auto stands = [](const Touch& touch) {
        auto &a = touch.colliders[0], &b = touch.colliders[1];
        return a && b && a->slot_ >= 0 && b->slot_ >= 0 && a->serial_ == touch.first &&
               b->serial_ == touch.second && (a->isTrigger || b->isTrigger);
    };
    std::vector<Touch> ended, begun;
    std::set_difference(before.begin(), before.end(), now.begin(), now.end(), std::back_inserter(ended));
    std::set_difference(now.begin(), now.end(), before.begin(), before.end(), std::back_inserter(begun));
    for (const Touch& touch : ended)
        if (stands(touch)) tell(touch, false);
    for (const Touch& touch : begun)
        if (stands(touch)) tell(touch, true);
}

}  // namespace engine
