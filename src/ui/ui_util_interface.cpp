/*
 * Small helpers for the interface: colours and greying, measures of texts, layout of nodes, and
 * access to the overlays and camera angle of the scene. They work directly on the widgets they are
 * given; the one thing kept between calls is the root for flying texts, which is made on first
 * use.
 */
#include "assets/atlas_manager.h"
#include "core/core_entry.h"
#include "core/ui_util.h"
#include "engine/interface/widgets.h"
#include "hud/bars/hp_bar_manager.h"
#include "ui/panels/ui_root.h"
#include "view/camera/camera_follow.h"
#include "view/camera/camera_mgr.h"

namespace {
void SetGrey(engine::Graphic& graphic, bool grey) {
    // Turning grey off sets no material at all; one that the graphic had before it was greyed
    // isn't brought back.
    graphic.material = grey ? AtlasManager::Instance()->UIGrey() : nullptr;
}
}  // namespace

// ---- colours

void UiUtil::SetTextColor(engine::Text& txt, float r, float g, float b, float a) { txt.color = {r, g, b, a}; }
void UiUtil::SetImageColor(engine::Image& img, float r, float g, float b, float a) { img.color = {r, g, b, a}; }
void UiUtil::SetImageGrey(engine::Image& img, bool grey) { SetGrey(img, grey); }
void UiUtil::SetRawImageGrey(engine::RawImage& img, bool grey) { SetGrey(img, grey); }

// Reaches the Image and Text components below the node; a RawImage has its own call,
// SetRawImageGrey.
void UiUtil::SetParentGrey(Node& trs, bool grey) {
    for (const auto& image : trs.Owner()->AllBelow<engine::Image>()) SetGrey(*image, grey);
    for (const auto& text : trs.Owner()->AllBelow<engine::Text>()) SetGrey(*text, grey);
}

// ---- sizes of texts

int UiUtil::GetTextCurPrefWidht(const engine::Text* text) {
    // The fraction is cut off, not rounded: a preferred width of 99.8 gives 99.
    return text ? engine::TruncToInt(text->preferredWidth()) : 0;
}
int UiUtil::GetTextCurPrefHeight(const engine::Text* text) {
    return text ? engine::TruncToInt(text->preferredHeight()) : 0;
}
float UiUtil::GetTextHeight(const engine::Text* tt) {
    // Counts the text's own vertical scale but not that of its parents: a preferred height of 40
    // at scale 0.5 gives 20.
    return tt ? tt->node()->localScale().y * tt->preferredHeight() : 0;
}

// ---- layout

void UiUtil::ClearAllChild(Node& parent) {
    for (const auto& child : parent.Children()) engine::Destroy(child->Owner());
}

void UiUtil::ClearAllChildImmediate(Node& t) {
    for (const auto& child : t.Children())
        if (child) engine::DestroyNow(child->Owner());
}

engine::SceneObject* UiUtil::CreatItem(const engine::SceneObject& source, Node* parent) {
    engine::SceneObject* item = engine::Instantiate(&source, {.parent = parent, .keepWorld = true});
    // keepWorld lets the copy keep its placement in the world when it gets its parent, so position
    // and scale are reset here to sit at the parent's origin. The rotation is left as it is.
    item->node()->SetLocalPosition(engine::Vec3(0));
    item->node()->SetLocalScale(engine::Vec3(1));
    return item;
}

void UiUtil::SetAnchoredPosition(engine::RectNode& rt, float x, float y) { rt.SetAnchoredPosition({x, y}); }
void UiUtil::SetLocalscale(engine::RectNode& rt, float x, float y) { rt.SetLocalScale({x, y, 0}); }
void UiUtil::SetRotate(engine::RectNode& rt, float x, float y, float z) { rt.SetLocalEulerAngles({x, y, z}); }

// Works out the height from the anchors. It climbs through vertically stretched rects, summing how
// far each is inset from its parent, up to the first rect of fixed height. With a lower edge of 10
// and an upper edge of -20 in a parent 600 high, the result is 600 - 30 = 570. A stretched rect is
// taken to span its whole parent, so anchors from 0 to 0.5 count like 0 to 1.
float UiUtil::GetHeight(const engine::RectNode& rt) {
    float insets = 0;
    const auto above = [](const engine::RectNode& rect) {
        return rect.Parent() ? rect.Parent()->AsRect() : nullptr;
    };
    for (const engine::RectNode* at = &rt; at; at = above(*at)) {
        if (at->anchorMax().y <= at->anchorMin().y) {
            const auto* canvas = at->Get<engine::Canvas>();
            // A fixed rect that carries a canvas is measured by the canvas's size instead of its
            // own.
            return (canvas ? canvas->size() : at->size()).y - insets;
        }
        insets += at->lowerLeft().y - at->upperRight().y;
    }
    // All rects up to the top were stretched, so there is no height to subtract from: insets of 30
    // give -30.
    return -insets;
}

// ---- overlays of the scene

engine::Node* UiUtil::GetHPBarRoot() { return HPBarManager::Instance()->HPBarRoot(); }

engine::Node* UiUtil::GetFlyRoot() {
    // Being static, the root is shared by all calls; 502 replaces the sorting order of the
    // template.
    static UiRoot root{"UI/Templates/FlyText/FlyTextRoot", 502};
    return root.Get();
}

float UiUtil::GetCameraRotate() {
    const CameraFollow* follow = VRN_CameraMgr::Follow();
    // Without a follow camera the angle is 0, which a caller can't tell from a real angle of 0.
    return follow ? follow->m_rotationAngle : 0;
}
