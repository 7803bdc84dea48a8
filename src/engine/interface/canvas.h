#pragma once
#include <optional>

#include "engine/interface/canvas_group.h"
#include "engine/interface/rect_node.h"
#include "engine/show/camera.h"

namespace engine {

// The root of an interface. Its rectangle fills its camera's view at `planeDistance` in front of the camera;
// `referenceSize` sets how many units that is. Without a camera its size is that of the screen, in such units.
// Resizing its node has no effect, nor has moving it when there is a camera: the canvas is placed again at once. A
// canvas without a camera inside another canvas is laid out like any element. It then only affects sorting, and
// its elements receive pointers only through a `Raycaster` of its own.
//
// To make an element follow an object of the scene, place it where the canvas's camera shows that point:
//     rect->SetPosition(ui->ScreenToWorld(main->WorldToScreen(point)));   // then set the anchored z to 0
// With an orthographic camera, as interfaces usually have, the depth of the point doesn't matter.
class Canvas : public Component {
public:
    int sortingOrder = 0;          // canvases with a higher order cover those with a lower one
    bool overrideSorting = false;  // needed when another canvas places this one, or its order has no effect

    // Each setter places the canvas before it returns. When the screen or the camera changes, the canvas is placed
    // again before the cameras draw next.
    Camera* camera() const { return camera_.Get(); }
    void SetCamera(Camera* camera);
    float planeDistance() const { return planeDistance_; }
    void SetPlaneDistance(float distance);
    // 0: units are pixels, or those of the canvas above.
    Vec2 referenceSize() const { return {referenceSize_.x / zoom_, referenceSize_.y}; }
    void SetReferenceSize(Vec2 size);       // also ends a zoom
    float match() const { return match_; }  // 0: the width fits the reference size; otherwise the height does
    void SetMatch(float match);
    // True: `match` doesn't count. The canvas is never smaller than the reference size, only wider or higher.
    bool expands() const { return expands_; }
    void SetExpands(bool expands);

    // While a dialog pops up, the screen enlarges the picture of its canvas by this factor, around the centre.
    // The layout doesn't change, so that scripts can place elements meanwhile, and a tap hits an element where it
    // will be at the end. Only the width of `referenceSize` shows the zoom: it is divided by the factor.
    float zoom() const { return zoom_; }
    void SetZoom(float zoom) { zoom_ = zoom; }

    float scaleFactor() const;                                 // pixels per unit
    Vec2 pixelSize() const;                                    // size of the camera's picture or the screen
    Vec2 size() const { return pixelSize() / scaleFactor(); }  // the same in units

    bool StandsAlone() const;   // true when no canvas above places it
    float EyeDistance() const;  // from the camera to the canvas, in units of the canvas
    void Fit();

    void OnWake() override;
    void OnPresence(bool here) override;
    void OnRemove() override;

private:
    friend struct CanvasTree;
    void FitAnew();  // called by the setters; the next `CanvasTree::Fit` places the canvases below it
    void PlaceBefore(const Camera& camera, RectNode& rect);

    Ref<Camera> camera_;
    float planeDistance_ = 100, match_ = 0, zoom_ = 1;
    Vec2 referenceSize_{0};  // without the zoom
    bool expands_ = false;
    std::optional<Vec2> ownSize_;  // authored size, kept while the canvas sets its own
    float scale_ = 0;              // height of a canvas unit in the world, when it has a camera
    std::uint64_t layout_ = 0;
    bool fitting_ = false;
};

// Lets pointers hit the elements of its canvas.
class Raycaster : public Component {
public:
    void OnPresence(bool here) override;
};

// Notifies canvases of changes below them. Without it, hit tests and scroll views would have to check thousands of
// elements in each frame.
struct CanvasTree {
    static void Changed(const Node& node);  // called when the node, its order or its components change
    static void Moved(const Node& node);
    static void Joined(Node& node);  // the node has a new parent
    static void Watch(Node& node) { node.tellsCanvases_ = true; }
    static Canvas* Above(const Node& node);  // the nearest canvas above the node, not its own
    // Returns a number that changes whenever a node on the topmost canvas moves, or its tree or components
    // change; 0 when there is no canvas.
    static std::uint64_t LayoutOf(const Node& node);
    static void Fit();  // called by the frame; places canvases again when their camera or the screen has changed

private:
    friend class Canvas;
    friend struct ShownInterface;
    static void Enter(Canvas& canvas);
    struct Sight {  // a camera's view when it was last checked for changes
        Ref<Camera> camera;
        Vec2 pixels{0};
        Vec3 low{0}, high{0}, farther{0};
        bool operator==(const Sight&) const = default;
    };
    static Sight SightOf(const Ref<Camera>& camera);  // a null camera stands for the screen
    static void Look(const Ref<Camera>& camera);      // watches the camera for changes from now on
    static std::vector<Sight>& Sights();
    static Canvas* Topmost(const Node& node);
    static std::vector<Canvas*>& Present();
    static inline std::uint64_t changes_ = 0;     // number of changes on or above canvases
    static inline std::uint64_t everywhere_ = 0;  // `changes_` at the last change above the canvases
    static inline bool fitsAll_ = false;          // the next `Fit` places all canvases
};

}  // namespace engine
