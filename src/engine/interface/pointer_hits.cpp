#include "engine/interface/pointer_hits.h"

#include <algorithm>
#include <cmath>

#include "engine/interface/canvas.h"
#include "engine/interface/graphic.h"
#include "engine/interface/input.h"
#include "engine/interface/placing.h"
#include "engine/interface/pointer_events.h"
#include "engine/interface/shortcut.h"
#include "engine/interface/widgets.h"
#include "engine/objects/world.h"

namespace engine {

// The elements of one raycaster in tree order, each with the box that it covers on the canvas's plane, as the
// camera sees it. The list is rebuilt only after something on the canvas has changed, so most hit tests only
// compare boxes.
struct HitList {
    struct Element {
        Vec2 low, high;
        const Graphic* graphic;
        int group;  // index in `groups`; -1: none
        int clip;   // index of the innermost viewport around it; -1: none
    };
    struct Clip {
        const RectNode* viewport;
        int above;
    };
    struct Group {
        const CanvasGroup* group;
        int above;
    };

    Raycaster* raycaster;
    std::uint64_t layout = 0;
    Canvas* plane = nullptr;  // the nearest canvas that no other canvas places; null when nothing can be hit
    std::vector<const Canvas*> canvases = {};  // from the raycaster's canvas up to `plane`
    std::vector<Element> elements = {};
    std::vector<Group> groups = {};
    std::vector<Clip> clips = {};

    static std::vector<HitList>& All() {
        static auto& all = *new std::vector<HitList>;
        return all;
    }

    void Refresh() {
        const std::uint64_t now = CanvasTree::LayoutOf(*raycaster->node());
        if (now == layout) return;
        layout = now;
        plane = nullptr;
        canvases.clear();
        elements.clear();
        groups.clear();
        clips.clear();
        RectNode* node = raycaster->node()->AsRect();
        if (!node || !node->canvas_ || !FindPlane(*node)) return;
        const ScrollView* scroll = FindClips(*node);
        Add(*node, PlacingOf(*node), {int(groups.size()) - 1, int(clips.size()) - 1, scroll});
    }

    int SortingOrder() const {
        for (const Canvas* canvas : canvases)
            if (canvas->overrideSorting) return canvas->sortingOrder;
        return canvases.back()->sortingOrder;
    }
    bool LetsThrough(const Element& element) const {
        for (int i = element.group; i >= 0; i = groups[std::size_t(i)].above)
            if (!groups[std::size_t(i)].group->blocksRaycasts) return true;
        return false;
    }
    bool IsInSight(const Element& element, Vec2 onPlane) const {
        for (int i = element.clip; i >= 0; i = clips[std::size_t(i)].above)
            if (!Covers(*clips[std::size_t(i)].viewport, onPlane)) return false;
        return true;
    }

private:
    struct Around {  // what a node inherits from the nodes above it
        int group, clip;
        const ScrollView* scroll;  // the nearest scroll view
    };
    // Collects the viewports around the raycaster's node. Returns the nearest scroll view.
    const ScrollView* FindClips(const RectNode& from) {
        const ScrollView* nearest = nullptr;
        for (const Node* n = from.Parent(); n && &from != plane->node(); n = n->Parent()) {
            const RectNode* rect = n->AsRect();
            if (rect && rect->scroll_) {
                if (!nearest) nearest = rect->scroll_;
                const RectNode* viewport = rect->scroll_->viewport.Get();
                if (viewport && viewport != &from && from.IsBelow(viewport))
                    clips.push_back({viewport, int(clips.size()) - 1});
            }
            if (n == plane->node()) break;
        }
        return nearest;
    }

    bool FindPlane(const RectNode& from) {
        std::vector<const CanvasGroup*> above;
        Canvas* found = nullptr;
        for (const Node* n = &from; n; n = n->Parent()) {
            const RectNode* rect = n->AsRect();
            if (!rect) continue;
            if (rect->canvas_ && !rect->canvas_->enabled()) return false;
            if (rect->canvas_ && !found) {
                canvases.push_back(rect->canvas_);
                if (rect->canvas_->StandsAlone()) found = rect->canvas_;
            }
            if (rect->group_ && rect != &from) above.push_back(rect->group_);
        }
        plane = found;
        for (std::size_t i = above.size(); i-- > 0;) groups.push_back({above[i], int(groups.size()) - 1});
        return plane;
    }

    Placing PlacingOf(const Node& node) const {
        return &node == plane->node() ? Placing() : PlacingOf(*node.Parent()).Below(node);
    }

    void Add(Node& node, const Placing& placing, Around around) {
        CanvasTree::Watch(node);
        if (const RectNode* rect = node.AsRect()) {
            if (rect->group_) {
                groups.push_back({rect->group_, around.group});
                around.group = int(groups.size()) - 1;
            }
            if (rect->graphics_) AddGraphics(*rect, placing, around);
            if (rect->scroll_) around.scroll = rect->scroll_;
            if (around.scroll && around.scroll->viewport.Get() == rect) {
                clips.push_back({rect, around.clip});
                around.clip = int(clips.size()) - 1;
            }
        }
        for (std::size_t i = 0; i < node.ChildCount(); ++i) {
            Node* child = node.ChildAt(i);
            const RectNode* rect = child->AsRect();
            if (child->Owner()->Active() && !(rect && rect->canvas_)) Add(*child, placing.Below(*child), around);
        }
    }

    void AddGraphics(const RectNode& rect, const Placing& placing, const Around& around) {
        constexpr float kFar = 1e30f, kMargin = 0.01f;
        const float eye = plane->EyeDistance();
        const Vec2 centre = PlaneMiddle();
        Vec2 low(kFar), high(-kFar);
        for (Vec3 corner : rect.LocalCorners()) {
            corner = placing(corner);
            Vec2 seen(corner);
            if (corner.z != 0 && Perspective()) {
                if (!(corner.z > -eye * 0.999f)) {  // a corner beside or behind the camera: no exact box
                    low = Vec2(-kFar), high = Vec2(kFar);
                    break;
                }
                seen = centre + (seen - centre) * (eye / (eye + corner.z));
            }
            low = glm::min(low, seen - kMargin);
            high = glm::max(high, seen + kMargin);
        }
        for (const Graphic* graphic = rect.graphics_; graphic; graphic = graphic->nextOnNode_)
            elements.push_back({low, high, graphic, around.group, around.clip});
    }

public:
    bool Perspective() const { return plane->camera() && !plane->camera()->orthographic; }
    Vec2 PlaneMiddle() const {
        const RectNode& rect = *plane->node()->AsRect();
        return rect.localMin() + rect.size() / 2.0f;
    }
    Vec2 OnPlane(Vec2 screen) const {
        const RectNode& rect = *plane->node()->AsRect();
        return rect.localMin() + rect.size() * screen / plane->pixelSize();
    }

    Vec2 OnScreen(Vec2 onPlane) const {
        const RectNode& rect = *plane->node()->AsRect();
        return (onPlane - rect.localMin()) / rect.size() * plane->pixelSize();
    }

    // Tests with a ray from the camera, because elements may be hidden by moving them behind the camera.
    bool Covers(const RectNode& rect, Vec2 onPlane) const {
        const Vec3 scale = rect.lossyScale();
        if (scale.x == 0 || scale.y == 0) return false;
        const Node& root = *plane->node();
        const float distance = plane->EyeDistance();
        const Vec3 eye(Perspective() ? PlaneMiddle() : onPlane, -distance);
        Vec3 from = rect.ToLocal(root.ToWorld(eye)), to = rect.ToLocal(root.ToWorld(Vec3(onPlane, 0)));
        if (scale.z == 0) from.z = -distance, to.z = 0;  // scaled flat: its own space has no depth
        const float along = -from.z / (to.z - from.z);
        if (!(along > 0) || std::isinf(along)) return false;
        const Vec2 at = Vec2(from + (to - from) * along) - rect.localMin(), size = rect.size();
        return at.x >= 0 && at.y >= 0 && at.x < size.x && at.y < size.y;
    }
};

void Raycaster::OnPresence(bool here) {
    auto& all = HitList::All();
    if (here) return all.push_back({this});
    std::erase_if(all, [this](const HitList& list) { return list.raycaster == this; });
    LetGoOfPointers(*this);
}

void CanvasGroup::OnPresence(bool here) {
    RectNode* rect = node()->AsRect();
    if (!rect) return;
    rect->group_ = here ? this : nullptr;
    CanvasTree::Changed(*rect);
}

namespace {

struct Hit {
    int order;
    const Graphic* graphic;
    std::size_t index;
    const HitList* list;
};

std::ptrdiff_t PlaceAmongRoots(const SceneObject& root) {
    std::ptrdiff_t before = 0;
    for (const Scene* scene : {TheWorld().active.get(), TheWorld().persistent.get()}) {
        const auto found = std::find(scene->roots.begin(), scene->roots.end(), &root);
        before += found - scene->roots.begin();
        if (found != scene->roots.end()) break;
    }
    return before;
}

}  // namespace

bool ComesLater(const Node* a, const Node* b) {
    auto depth = [](const Node* n) {
        int above = 0;
        while ((n = n->Parent())) ++above;
        return above;
    };
    const int depthA = depth(a), depthB = depth(b);
    for (int i = depthB; i < depthA; ++i) a = a->Parent();
    for (int i = depthA; i < depthB; ++i) b = b->Parent();
    if (a == b) return depthA > depthB;
    while (a->Parent() != b->Parent()) a = a->Parent(), b = b->Parent();
    if (a->Parent()) return a->SiblingIndex() > b->SiblingIndex();
    return PlaceAmongRoots(*a->Owner()) > PlaceAmongRoots(*b->Owner());
}

namespace {

bool IsAbove(const Hit& a, const Hit& b) {
    if (a.order != b.order) return a.order > b.order;
    if (a.list == b.list) return a.index > b.index;
    return ComesLater(a.graphic->node(), b.graphic->node());
}

bool Draws(const Camera* camera, const SceneObject& object) {
    return !camera || (camera->ActiveAndEnabled() && (camera->cullingMask & LayerBit(object.layer)));
}

// Calls fn(hit, isHit) for each element whose box contains the point; isHit() makes the exact test.
template <class F>
void EachCandidate(Vec2 screen, F&& fn) {
    for (HitList& list : HitList::All()) {
        list.Refresh();
        if (!list.plane || list.elements.empty() || list.raycaster->object()->Leaving()) continue;
        const Vec2 at = list.OnPlane(screen);
        const int order = list.SortingOrder();
        for (std::size_t i = list.elements.size(); i-- > 0;) {
            const auto& element = list.elements[i];
            if (at.x < element.low.x || at.y < element.low.y || at.x > element.high.x || at.y > element.high.y)
                continue;
            const Graphic& graphic = *element.graphic;
            fn(Hit{order, &graphic, i, &list}, [&] {
                const Camera* camera = list.plane->camera();
                bool takes = graphic.raycastTarget && !list.LetsThrough(element) &&
                             Draws(camera, *graphic.object()) && list.Covers(*graphic.rect(), at) &&
                             list.IsInSight(element, at);
                if (takes) GuardOn(graphic, "TakesHit", [&] { takes = graphic.TakesHit(screen, camera); });
                return takes;
            });
        }
    }
}

}  // namespace

std::vector<Ref<SceneObject>> HitsAt(Vec2 screen) {
    std::vector<Hit> hits;
    EachCandidate(screen, [&](const Hit& hit, auto&& isHit) {
        if (isHit()) hits.push_back(hit);
    });
    std::sort(hits.begin(), hits.end(), IsAbove);
    std::vector<Ref<SceneObject>> objects;
    for (const Hit& hit : hits) objects.push_back(hit.graphic->object());
    return objects;
}

PointerHit TopHitAt(Vec2 screen) {
    std::optional<Hit> top;
    EachCandidate(screen, [&](const Hit& hit, auto&& isHit) {
        if ((!top || IsAbove(hit, *top)) && isHit()) top = hit;
    });
    if (!top) return {};
    return {top->graphic->object(), top->list->plane->camera(), top->list->raycaster};
}

std::optional<Vec2> PlaceOfShortcut(Key key) {
    const auto names = [key](const auto& shortcut) { return shortcut->enabled() && shortcut->key() == key; };
    std::optional<Hit> front;
    Vec2 place;
    for (HitList& list : HitList::All()) {
        list.Refresh();
        if (!list.plane) continue;
        for (std::size_t i = 0; i < list.elements.size(); ++i) {
            const HitList::Element& element = list.elements[i];
            const SceneObject& object = *element.graphic->object();
            if (std::ranges::none_of(object.GetAll<Shortcut>(), names)) continue;
            const Vec2 middle = list.OnScreen((element.low + element.high) / 2.0f), size = list.plane->pixelSize();
            if (middle.x < 0 || middle.y < 0 || middle.x >= size.x || middle.y >= size.y) continue;
            const SceneObject* top = TopHitAt(middle).object;
            const Hit hit{list.SortingOrder(), element.graphic, i, &list};
            if (!top || !top->node()->IsBelow(object.node()) || (front && IsAbove(*front, hit))) continue;
            front = hit;
            place = middle;
        }
    }
    return front ? std::optional(place) : std::nullopt;
}

bool OverUi() { return TopHitAt(Input::Pointer()).object; }

bool OverUi(int finger) {
    // The last entry first: a finger that has lifted and is down again counts where it is now.
    const std::vector<Touch>& touches = Input::Touches();
    const auto touch =
        std::find_if(touches.rbegin(), touches.rend(), [&](const Touch& t) { return t.finger == finger; });
    return touch != touches.rend() && TopHitAt(touch->position).object;
}

}  // namespace engine
