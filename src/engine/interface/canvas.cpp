/*
 * Sizes canvases to their camera's picture or the screen, puts those with a camera in front of it,
 * and numbers the changes below them. Setters, waking and presence place a canvas at once through
 * `Canvas::Fit`; `CanvasTree::Fit` later compares the watched views with their last state and
 * places the canvases affected. Nodes keep a link to their canvas and flags about canvases below,
 * so that a change climbs to the topmost canvas and shows in `LayoutOf`.
 */
#include "engine/interface/canvas.h"

#include <algorithm>

#include "engine/services/device.h"

namespace engine {

// ---- placing a canvas ------------------------------------------------------------------------------------

void Canvas::SetCamera(Camera* camera) {
    camera_ = camera;
    // Without this, `CanvasTree::Fit` wouldn't notice when the new camera moves. A null camera
    // watches the screen.
    CanvasTree::Look(camera_);
    FitAnew();
}
void Canvas::SetPlaneDistance(float distance) {
    planeDistance_ = distance;
    FitAnew();
}
void Canvas::SetReferenceSize(Vec2 size) {
    zoom_ = 1;
    referenceSize_ = size;
    FitAnew();
}
void Canvas::SetMatch(float match) {
    match_ = match;
    FitAnew();
}
void Canvas::SetExpands(bool expands) {
    expands_ = expands;
    FitAnew();
}
void Canvas::FitAnew() {
    Fit();
    CanvasTree::fitsAll_ = true;  // canvases below it with cameras of their own must be placed again, too
}

bool Canvas::StandsAlone() const { return camera_ || !CanvasTree::Above(*node()); }

Vec2 Canvas::pixelSize() const {
    if (const Camera* camera = camera_.Get()) return {camera->pixelWidth(), camera->pixelHeight()};
    return {Device().screenWidth, Device().screenHeight};
}

// With 2000 x 1500 pixels and a reference of 1000 x 500, the scales are 2 and 3. `match` 0 gives 2
// and a size of 1000 x 750; another `match` gives 3; `expands` takes the smaller, 2, so neither
// side falls below the reference.
float Canvas::scaleFactor() const {
    const Canvas* above = CanvasTree::Above(*node());
    if (above && (!camera_ || referenceSize_ == Vec2(0))) return above->scaleFactor();
    const Vec2 scale = pixelSize() / referenceSize_;
    const float wanted = expands_ ? std::min(scale.x, scale.y) : match_ != 0 ? scale.y : scale.x;
    // A reference size of 0 divides to infinity, which ends here as one pixel per unit.
    return wanted > 0 && std::isfinite(wanted) ? wanted : 1;
}

float Canvas::EyeDistance() const {
    constexpr float kWithoutCamera = 1000;
    // A plane distance of 100 and units 0.1 high in the world give 1000 units.
    return camera_ && scale_ > 0 ? planeDistance_ / scale_ : kWithoutCamera;
}

void Canvas::Fit() {
    RectNode* rect = object() ? node()->AsRect() : nullptr;
    // Setting the size or position below can lead back here through `CanvasTree::Moved`;
    // `fitting_` ends that recursion.
    if (!rect || fitting_ || object()->InTemplate()) return;
    fitting_ = true;
    if (StandsAlone()) {
        // Saved only once, or a second call would take the canvas's own size for the authored one.
        if (!ownSize_) ownSize_ = rect->sizeDelta();
        rect->SetSize(size());
        if (camera_) PlaceBefore(*camera_, *rect);
    } else if (ownSize_) {
        // Gives the authored size back and forgets it, so later calls leave the element's layout
        // alone.
        rect->SetSizeDelta(*std::exchange(ownSize_, {}));
    }
    fitting_ = false;
}

void Canvas::PlaceBefore(const Camera& camera, RectNode& rect) {
    const Vec2 pixels = pixelSize(), middle = pixels / 2.0f;
    const Vec3 centre = camera.ScreenToWorld({middle, planeDistance_});
    const Vec3 right = camera.ScreenToWorld({pixels.x, middle.y, planeDistance_}) - centre;
    const Vec3 up = camera.ScreenToWorld({middle.x, pixels.y, planeDistance_}) - centre;
    // Twice the distance from the centre to the upper edge is the height of the view: 10 in the
    // world over 500 units makes 0.02. The rectangle must already have its new size.
    scale_ = 2 * Length(up) / rect.size().y;

    const Vec3 unit(2 * Length(right) / rect.size().x, scale_, scale_);
    // Dividing by the parent's scale cancels it; a parent scaled to 0 gives infinity or NaN,
    // replaced by 0 below.
    Vec3 scale = rect.Parent() ? unit / rect.Parent()->lossyScale() : unit;
    for (int i = 0; i < 3; ++i)
        if (!std::isfinite(scale[i])) scale[i] = 0;
    // The view matrix turns the world into the camera's space, so the conjugate is the camera's
    // own rotation. The parent's rotation is then taken out of it.
    Quat turned = glm::conjugate(glm::quat_cast(glm::mat3(camera.view())));
    if (rect.Parent()) turned = glm::conjugate(rect.Parent()->rotation()) * turned;
    // Set only what differs: each setter counts as a movement, after which hit tests check all elements of the
    // canvas again.
    if (scale != rect.localScale()) rect.SetLocalScale(scale);
    if (turned != rect.localRotation()) rect.SetLocalRotation(turned);
    // The position is that of the pivot, not of the centre. With pivot (0, 0), 1000 x 500 units
    // and 0.02 per unit, it lies at (-10, -5) from the centre. The offset is turned by the
    // rotation, which must be set before.
    const Vec2 fromCentre = rect.size() * (rect.pivot() - Vec2(0.5f)) * Vec2(unit);
    rect.SetPosition(centre + rect.rotation() * Vec3(fromCentre, 0));
}

void Canvas::OnWake() {
    CanvasTree::Enter(*this);
    Fit();  // at once, because elements below it read their sizes when they wake
}

void Canvas::OnPresence(bool here) {
    if (here) {
        CanvasTree::Present().push_back(this);
        // Watched again, since `CanvasTree::Fit` drops cameras that no present canvas uses.
        CanvasTree::Look(camera_);
        Fit();
    } else {
        std::erase(CanvasTree::Present(), this);
    }
    CanvasTree::Changed(*node());
}

void Canvas::OnRemove() {
    // The node's link is a raw pointer and must not outlive the canvas; the check spares a link to
    // another canvas.
    if (RectNode* rect = node()->AsRect(); rect && rect->canvas_ == this) rect->canvas_ = nullptr;
    CanvasTree::Changed(*node());
}

// One enabled group that forbids it is enough; a group further down can't allow it again.
bool Interactable(const Node& node) {
    for (const Node* n = &node; n; n = n->Parent()) {
        const auto* group = n->Get<CanvasGroup>();
        if (group && group->enabled() && !group->interactable) return false;
    }
    return true;
}

// ---- tracking changes ------------------------------------------------------------------------------------

std::vector<Canvas*>& CanvasTree::Present() {
    // Never freed, so the list remains usable while static objects are destroyed at exit.
    static auto& present = *new std::vector<Canvas*>;
    return present;
}

Canvas* CanvasTree::Above(const Node& node) {
    for (const Node* n = node.parent_; n; n = n->parent_)
        if (const RectNode* rect = n->AsRect(); rect && rect->canvas_) return rect->canvas_;
    return nullptr;
}

Canvas* CanvasTree::Topmost(const Node& node) {
    Canvas* top = nullptr;
    for (const Node* n = &node; n; n = n->parent_)
        if (const RectNode* rect = n->AsRect(); rect && rect->canvas_) top = rect->canvas_;
    return top;
}

// A change on a canvas renews only the topmost canvas's number. One above the canvases renews the
// number for all of them, and nodes with neither cost nothing more.
void CanvasTree::Changed(const Node& node) {
    if (Canvas* top = Topmost(node))
        top->layout_ = ++changes_;
    else if (node.canvasBelow_)
        everywhere_ = ++changes_, fitsAll_ = true;
}

void CanvasTree::Enter(Canvas& canvas) {
    if (RectNode* rect = canvas.node()->AsRect()) rect->canvas_ = &canvas;
    for (Node* n = canvas.node(); n; n = n->parent_) n->canvasBelow_ = n->tellsCanvases_ = true;
    fitsAll_ = true;  // canvases below may have been roots, and must be placed again
}

void CanvasTree::Joined(Node& node) {
    if (node.parent_->tellsCanvases_) node.tellsCanvases_ = true;
    if (node.canvasBelow_) fitsAll_ = true;  // a canvas on or below the node may no longer be a root
    for (Node* above = node.parent_; node.canvasBelow_ && above; above = above->parent_)
        above->canvasBelow_ = above->tellsCanvases_ = true;
}

// Both numbers come from the one counter `changes_`, so a new change exceeds them: with 5 for the
// canvas and 7 for everywhere the result is 7, and the next change makes it 8.
std::uint64_t CanvasTree::LayoutOf(const Node& node) {
    const Canvas* top = Topmost(node);
    return top ? std::max(top->layout_, everywhere_) : 0;
}

CanvasTree::Sight CanvasTree::SightOf(const Ref<Camera>& camera) {
    if (!camera) return {camera, {Device().screenWidth, Device().screenHeight}};
    // Two opposite corners at distance 1 and one corner at distance 2 stand for the view, so
    // moving, turning or zooming the camera shows up in the comparison.
    const Vec2 pixels(camera->pixelWidth(), camera->pixelHeight());
    return {camera, pixels, camera->ScreenToWorld({0, 0, 1}), camera->ScreenToWorld({pixels, 1}),
            camera->ScreenToWorld({0, 0, 2})};
}

std::vector<CanvasTree::Sight>& CanvasTree::Sights() {
    static auto& sights = *new std::vector<Sight>;
    return sights;
}

void CanvasTree::Look(const Ref<Camera>& camera) {
    for (const Sight& sight : Sights())
        if (sight.camera == camera) return;
    // Starts with the present view, which therefore doesn't count as changed; callers place their
    // canvas themselves.
    Sights().push_back(SightOf(camera));
}

void CanvasTree::Fit() {
    // Reset before the work, so that a request made while placing is kept for the next call.
    const bool all = std::exchange(fitsAll_, false);
    std::vector<Ref<Camera>> changed;
    for (Sight& sight : Sights())
        if (const Sight now = SightOf(sight.camera); now != sight) {
            sight = now;
            changed.push_back(now.camera);
        }
    if (!all && changed.empty()) return;
    // Outer canvases first: placing one moves the canvases inside it.
    std::vector<std::pair<int, Canvas*>> order;
    for (Canvas* canvas : Present()) {
        int depth = 0;
        for (const Node* n = canvas->node(); n; n = n->parent_) ++depth;
        order.emplace_back(depth, canvas);
    }
    std::ranges::stable_sort(order, {}, &std::pair<int, Canvas*>::first);
    std::vector<const Canvas*> moved;
    for (const auto& [depth, canvas] : order) {
        // `moved` grows from the outside in, so a placed canvas also brings along those nested in
        // it, level by level.
        if (!all && std::ranges::find(changed, canvas->camera_) == changed.end() &&
            std::ranges::find(moved, Above(*canvas->node())) == moved.end())
            continue;
        canvas->Fit();
        moved.push_back(canvas);
    }
    std::erase_if(Sights(), [](const Sight& sight) {
        return std::none_of(Present().begin(), Present().end(),
                            [&](const Canvas* canvas) { return canvas->camera_ == sight.camera; });
    });
}

void CanvasTree::Moved(const Node& node) {
    if (const RectNode* rect = node.AsRect(); rect && rect->canvas_)
        rect->canvas_->Fit();
    else if (node.canvasBelow_)
        fitsAll_ = true;  // canvases below with cameras of their own must be placed again
    Changed(node);
}
void Node::TellCanvases() { CanvasTree::Moved(*this); }

}  // namespace engine
