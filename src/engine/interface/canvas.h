#pragma once
#include <optional>

#include "engine/interface/canvas_group.h"
#include "engine/interface/rect_node.h"
#include "engine/show/camera.h"

namespace engine {

// The root of an interface. Its rectangle fills the picture of its camera, measured in units of the reference
// size, and stands at the plane distance before it; without a camera it has the screen's size. It keeps that place
// whatever is done to its node. A canvas that lies in another one and has no camera is placed like any element: it
// only sorts, and takes pointers by a raycaster of its own.
//
// An element that follows something of the scene is put where the canvas's camera shows the main camera's point:
//     rect->SetPosition(ui->ScreenToWorld(main->WorldToScreen(point)));   // then anchored z = 0
// With an orthographic camera, as the interface has it, the point's depth doesn't matter.
class Canvas : public Component {
public:
    int sortingOrder = 0;  // the higher one covers the lower ones
    bool overrideSorting = false;

    // Each setter places the canvas before it returns. Changes of the screen or the camera do it within the frame.
    Camera* camera() const { return camera_.Get(); }
    void SetCamera(Camera* camera);
    float planeDistance() const { return planeDistance_; }
    void SetPlaneDistance(float distance);
    Vec2 referenceSize() const { return referenceSize_; }  // 0: a unit is a pixel
    void SetReferenceSize(Vec2 size);
    float match() const { return match_; }  // 0: the width fits the reference, else the height
    void SetMatch(float match);

    float scaleFactor() const;  // pixels for each unit
    Vec2 pixelSize() const;     // of the picture

    bool StandsAlone() const;   // it isn't placed by a canvas above
    float EyeDistance() const;  // of the camera from the plane, in units of the canvas
    void Fit();

    void OnWake() override;
    void OnPresence(bool here) override;
    void OnRemove() override;

private:
    friend struct CanvasTree;
    void FitAnew();  // after a change of its own
    void PlaceBefore(const Camera& camera, RectNode& rect);

    Ref<Camera> camera_;
    float planeDistance_ = 100, match_ = 0;
    Vec2 referenceSize_{0};
    std::optional<Vec2> ownSize_;  // while it stands alone
    float scale_ = 0;              // height of a unit in the world, before a camera
    std::uint64_t layout_ = 0;
    bool fitting_ = false;
};

// Lets the elements of its canvas take pointers.
class Raycaster : public Component {
public:
    void OnPresence(bool here) override;
};

// Who tells canvases of changes below them, so that nobody has to look at thousands of elements in each frame.
struct CanvasTree {
    static void Changed(const Node& node);  // places, order or who is there
    static void Moved(const Node& node);
    static void Joined(Node& node);  // it has a new parent
    static void Watch(Node& node) { node.tellsCanvases_ = true; }
    static Canvas* Above(const Node& node);  // the nearest, the node's own excepted
    // Another number whenever something on the topmost canvas over the node has changed; 0 without one.
    static std::uint64_t LayoutOf(const Node& node);
    static void Fit();  // called by the frame: canvases whose cameras have changed

private:
    friend class Canvas;
    static void Enter(Canvas& canvas);
    struct Sight {  // what a camera shows, as the canvases before it stand
        Ref<Camera> camera;
        Vec2 pixels{0};
        Vec3 low{0}, high{0}, farther{0};
        bool operator==(const Sight&) const = default;
    };
    static Sight SightOf(const Ref<Camera>& camera);  // without a camera: the screen
    static void Look(const Ref<Camera>& camera);      // from now on
    static std::vector<Sight>& Sights();
    static Canvas* Topmost(const Node& node);
    static std::vector<Canvas*>& Present();
    static inline std::uint64_t changes_ = 0;     // all together
    static inline std::uint64_t everywhere_ = 0;  // the latest one above the canvases
    static inline bool fitsAll_ = false;          // in the next `Fit`
};

}  // namespace engine
