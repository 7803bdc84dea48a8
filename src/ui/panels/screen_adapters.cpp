#include "ui/panels/screen_adapters.h"

#include "ui/panels/ui_adapter_info.h"

void RectTransformAdapter::OnBegin() {
    notch_ = UIAdapterInfo::Instance()->Width();
    OnLateTick();
}

void RectTransformAdapter::OnLateTick() {
    engine::RectNode* rect = node()->AsRect();
    const engine::Canvas* canvas = engine::CanvasTree::Above(*node());
    const float inset = canvas ? notch_ / canvas->scaleFactor() : 0;
    if (!rect || inset == inset_) return;
    const engine::Vec2 way(inset - std::exchange(inset_, inset), 0);
    const bool atLeft = rect->anchorMin().x <= 0, atRight = rect->anchorMax().x >= 1;
    if (atLeft && atRight) {
        rect->SetLowerLeft(rect->lowerLeft() + way);
        rect->SetUpperRight(rect->upperRight() - way);
    } else if (atLeft) {
        rect->SetAnchoredPosition(rect->anchoredPosition() + way);
    } else if (atRight) {
        rect->SetAnchoredPosition(rect->anchoredPosition() - way);
    }
}

void VRN_ScreenMatchSize::Resize() {
    if (!mCans || !mTargetObj) return;
    unfitted_ = mTargetObj->sizeDelta();
    screen_ = mCans->size();
    const engine::Vec2 screen = screen_, now = mTargetObj->size();
    if (now.x <= 0 || now.y <= 0) return;
    mTargetObj->SetSize(mCans->match() != 0 ? engine::Vec2(screen.x / (now.y / screen.y), screen.y)
                                            : engine::Vec2(screen.x, screen.y / (now.x / screen.x)));
}

// Starts from the original size again: a picture that is already fitted would get another shape.
void VRN_ScreenMatchSize::OnLateTick() {
    if (!mCans || !mTargetObj || mCans->size() == screen_) return;
    mTargetObj->SetSizeDelta(unfitted_);
    Resize();
}
