#include "engine/interface/pointer_hits.h"

#include <algorithm>
#include <cmath>

#include "engine/interface/input.h"
#include "engine/interface/widgets.h"

namespace engine {
namespace {

struct Canvases {
    const Canvas* root = nullptr;     // faces the camera; null when the element takes no hits
    const Canvas* sorting = nullptr;  // the nearest one with an order of its own
};

Canvases CanvasesOf(const Graphic& graphic) {
    Canvases found;
    for (const Node* n = graphic.node(); n; n = n->Parent()) {
        auto* group = n->Get<CanvasGroup>();
        if (group && group->enabled() && !group->blocksRaycasts) return {};
        auto* canvas = n->Get<Canvas>();
        if (!canvas) continue;
        if (!canvas->enabled()) return {};
        if (!found.root) {  // each raycaster serves the elements of its own canvas only
            auto* raycaster = n->Get<Raycaster>();
            if (!raycaster || !raycaster->enabled()) return {};
        }
        if (!found.sorting || !found.sorting->overrideSorting) found.sorting = canvas;
        found.root = canvas;
    }
    return found;
}

bool Draws(const Camera* camera, const SceneObject& object) {
    return !camera || (camera->ActiveAndEnabled() && (camera->cullingMask & LayerBit(object.layer)));
}

// How far the camera stands before the canvas, in the canvas's units: the canvas fills the view.
float EyeDistance(const Canvas& canvas, float height) {
    const Camera* camera = canvas.camera.Get();
    if (!camera) return 1000;
    if (camera->orthographic) return canvas.planeDistance * height / (2 * camera->orthographicSize);
    return height / (2 * std::tan(camera->fieldOfView * kDegToRad / 2));
}

bool Covers(const RectNode& rect, const Canvas& canvas, Vec2 screen) {
    auto* root = dynamic_cast<const RectNode*>(canvas.node());
    Vec3 scale = rect.lossyScale();
    if (!root || scale.x == 0 || scale.y == 0) return false;

    // Elements are hidden by moving them behind the camera, so the depth counts.
    Vec2 size = root->size(), low = root->localMin();
    Vec3 onPlane(low + size * screen / canvas.pixelSize(), 0);
    float distance = EyeDistance(canvas, size.y);
    bool perspective = canvas.camera && !canvas.camera->orthographic;
    Vec3 eye(perspective ? low + size / 2.0f : Vec2(onPlane), -distance);

    Vec3 from = rect.ToLocal(root->ToWorld(eye)), to = rect.ToLocal(root->ToWorld(onPlane));
    if (scale.z == 0) from.z = -distance, to.z = 0;  // flattened onto its own plane
    float along = -from.z / (to.z - from.z);
    if (!(along > 0) || std::isinf(along)) return false;
    Vec2 at = Vec2(from + (to - from) * along) - rect.localMin();
    return at.x >= 0 && at.y >= 0 && at.x < rect.size().x && at.y < rect.size().y;
}

}  // namespace

std::vector<Ref<SceneObject>> HitsAt(Vec2 screen) {
    struct Hit {
        int order;
        SceneObject* object;
    };
    std::vector<Hit> hits;
    EachComponent([&](Component& component) {
        auto* graphic = dynamic_cast<Graphic*>(&component);
        if (!graphic || !graphic->enabled() || !graphic->raycastTarget || !graphic->rect()) return true;
        Canvases canvases = CanvasesOf(*graphic);
        if (canvases.root && Draws(canvases.root->camera.Get(), *graphic->object()) &&
            Covers(*graphic->rect(), *canvases.root, screen))
            hits.push_back({canvases.sorting->sortingOrder, graphic->object()});
        return true;
    });
    // What comes later in the tree is drawn over what comes before.
    std::reverse(hits.begin(), hits.end());
    std::stable_sort(hits.begin(), hits.end(), [](const Hit& a, const Hit& b) { return a.order > b.order; });
    std::vector<Ref<SceneObject>> objects;
    for (const Hit& hit : hits) objects.push_back(hit.object);
    return objects;
}

bool OverUi() { return !HitsAt(Input::Pointer()).empty(); }

bool OverUi(int finger) {
    for (const Touch& touch : Input::Touches())
        if (touch.finger == finger) return !HitsAt(touch.position).empty();
    return false;
}

}  // namespace engine
