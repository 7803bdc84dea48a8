/*
 * Creates, places and removes interface objects. New children come from a template or the pool and
 * go through `PutBelow`, which resets their placement. The functions for points of the scene
 * convert the point with `OverPoint` and place the element with `PutElement`. The last ones apply
 * the curves of a flying text to a node and its graphic.
 */
#include "assets/pools/scene_object_pool_mgr.h"
#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/ui_sorting_order.h"
#include "engine/interface/panel_layer.h"
#include "engine/interface/widgets.h"
#include "engine/show/tween.h"
#include "hud/texts/fly_text_curve.h"
#include "ui/animation/transform_animation.h"
#include "ui/animation/ui_animation.h"
#include "ui/over_point.h"

using engine::Node;
using engine::SceneObject;
using engine::Vec3;

// ---- templates of the interface

SceneObject* CommonTools::AddSubChild(Node* parent, const std::string& path) {
    SceneObject* child = ResLoader::Make(path);
    if (!child) return nullptr;
    // Removes the suffix that marks a copy, so that the child has its template's name.
    if (child->name.ends_with(engine::kCopySuffix))
        child->name.resize(child->name.size() - engine::kCopySuffix.size());
    return PutBelow(child, parent);
}

// Takes the object from the pool. `RemoveSubChildEx` is the counterpart that gives it back.
SceneObject* CommonTools::AddSubChildEx(Node* parent, const std::string& path) {
    SceneObject* child = CoreEntry::gGameObjPoolMgr()->Instantiate(path);
    return child ? PutBelow(child, parent) : nullptr;
}

// An object from the pool may still have the scale, position and inactive state of its last use,
// so all of them are set again. The values are local, so the parent must be set first.
SceneObject* CommonTools::PutBelow(SceneObject* child, Node* parent) {
    Node* node = child->node();
    node->SetParent(parent, false);
    engine::TakePanelLayer(*child);
    node->SetLocalScale(Vec3(1));
    child->SetActive(true);
    if (auto* rect = node->AsRect())
        rect->SetAnchoredPosition3D(Vec3(0));
    else
        node->SetLocalPosition(Vec3(0));
    return child;
}

// Ends the movements of a list's entry, or they would go on in its next use.
static void EndMovements(const SceneObject& entry) {
    engine::StopTweens(entry.node());
    for (const auto& tweener : entry.GetAll<engine::Tweener>())
        if (tweener->style == engine::TweenStyle::Once) tweener->SetEnabled(false);
    if (auto* motion = entry.Get<TransformAnimation>(); motion && !motion->Loop) motion->SetEnabled(false);
    if (auto* popup = entry.Get<UIAnimationPopup>(); popup && popup->IsPlaying()) {
        popup->Stop();
        // `Stop` leaves the pose at time 0, which may be small or transparent, so the final pose
        // is shown afterwards. `mElapsedTime` is set as well, because an inactive object shows the
        // pose of that time when it is activated.
        popup->Evaluate(popup->mElapsedTime = popup->mDuration);
    }
}

void CommonTools::RemoveSubChildEx(SceneObject* go) {
    if (!go) return;
    // Must come before `Destroy`, after which the object belongs to the pool.
    EndMovements(*go);
    CoreEntry::gGameObjPoolMgr()->Destroy(go);
}

// Loads nothing without a parent. Returns null in that case and when the template can't be made.
SceneObject* CommonTools::TemplateLoader(const std::string& path, SceneObject* parentGo, int order,
                                         bool orderSame) {
    SceneObject* object = parentGo ? ResLoader::Make(path) : nullptr;
    if (!object) return nullptr;
    engine::Attach(object->node(), parentGo->node());
    engine::TakePanelLayer(*object);
    object->layer = parentGo->layer;
    VRN_UISortingOrder::SetOrderBelow(*object, order, orderSame);
    return object;
}

// ---- interface elements over points of the scene

bool CommonTools::SetFlyTextRootPos(const FlyTextCurve*, SceneObject* owner, const std::string& bindName,
                                    Node* root) {
    const auto point = TextPointOf(owner, bindName);
    if (!point || !root) return false;
    // While a camera is missing, the scene point itself is used. A point exists only for an owner
    // that isn't null, so `*owner` is valid below.
    PutElement(root, OverPoint(*point).value_or(*point));
    return StandsLeftOfPlayer(*owner);
}

void CommonTools::SetBindPosition(Node* root, Node* owner, const std::string& bindName) {
    if (!root || !owner) return;
    const Node* bind = bindName.empty() ? nullptr : owner->Child(bindName);
    // The node "E_top" replaces an empty or unknown name. Without it the element goes over the
    // world's origin.
    if (!bind) bind = owner->Child("E_top");
    const Vec3 point = bind ? bind->position() : Vec3(0);
    PutElement(root, OverPoint(point).value_or(point));
}

// Uses the caller's cameras, so there is always a place to set once the four pointers are present.
void CommonTools::ConvertToUICoords(const Node* sceneTarget, Node* uiTarget, engine::Camera* sceneCamera,
                                    engine::Camera* uiCamera) {
    if (!sceneTarget || !uiTarget || !sceneCamera || !uiCamera) return;
    PutElement(uiTarget, OverPoint(sceneTarget->position(), *sceneCamera, *uiCamera));
}

void CommonTools::SetAnchoredPosition3D(engine::RectNode* rt, float x, float y, float z) {
    if (rt) rt->SetAnchoredPosition3D({x, y, z});
}

// Returns (0, 0) when an argument or the camera is missing, and also when there is no local point.
// A caller can't tell these cases from a real (0, 0).
engine::Vec2 CommonTools::ScreenPointToLocalPoint(engine::RectNode* rt, Vec2 screenPoint, engine::Canvas* canvas) {
    const engine::Camera* camera = canvas ? canvas->camera() : nullptr;
    return rt && camera ? rt->LocalPoint(screenPoint, *camera).value_or(Vec2(0)) : Vec2(0);
}

void CommonTools::SetFlyTextCurveParams(const FlyTextCurve& curve, float runTime, Node* tran,
                                        engine::Graphic* graphic) {
    SetFlyTextCurveParamsOffest(curve, runTime, false, 0, 0, tran, graphic);
}

// `inverse` mirrors the movement of the x curve but not the offset: with `offestX` 10 and a curve
// value of 30, x is -20 in place of 40. Node and graphic are independent, and either may be null.
void CommonTools::SetFlyTextCurveParamsOffest(const FlyTextCurve& curve, float runTime, bool inverse,
                                              float offestX, float offestY, Node* tran, engine::Graphic* graphic) {
    const float x = curve.GetAnimationPosX(runTime);
    if (tran) {
        tran->SetLocalPosition(
            {inverse ? offestX - x : offestX + x, curve.GetAnimationPosY(runTime) + offestY, 0});
        tran->SetLocalScale(Vec3(curve.GetAnimationScale(runTime)));
    }
    if (graphic) graphic->color.a = curve.GetAnimationAlpha(runTime);
}
