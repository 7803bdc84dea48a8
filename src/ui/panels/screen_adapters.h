#pragma once
#include "engine/interface/widgets.h"

// Components that fit parts of the interface to the screen.

// Keeps its object clear of a notch: moves it away from the edge that it is anchored to, or narrows it. When the
// screen changes its size, the distance changes with it.
class RectTransformAdapter : public engine::Component {
public:
    // Also on wake: a panel that slides in reads the place of its parts before `OnBegin`. Notch data that arrive
    // after that are ignored.
    void OnWake() override { OnBegin(); }
    void OnBegin() override;
    void OnLateTick() override;

    static void Describe(engine::Class<RectTransformAdapter>& c);

private:
    float notch_ = 0;  // width in pixels
    float inset_ = 0;  // the same in units of the canvas, as far as the object has moved
};

// Gives a picture the height of the canvas. Its width becomes that of the canvas, times the factor by which the
// height has grown. On a canvas that scales with the screen's width, height and width change places. When the
// screen changes its size, the picture is fitted again.
class VRN_ScreenMatchSize : public engine::Component {
public:
    engine::Ref<engine::Canvas> mCans;
    engine::Ref<engine::RectNode> mTargetObj;

    void Resize();
    void OnWake() override { Resize(); }
    void OnLateTick() override;

    static void Describe(engine::Class<VRN_ScreenMatchSize>& c);

private:
    engine::Vec2 unfitted_{0};  // `sizeDelta` of the picture before the last `Resize`
    engine::Vec2 screen_{0};    // size of the canvas in the last `Resize`
};
