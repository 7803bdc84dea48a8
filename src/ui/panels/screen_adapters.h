#pragma once
#include "engine/interface/widgets.h"

// Components that fit parts of the interface to the screen.

// Keeps its object clear of a notch: moves it away from the edge that it is anchored to, or narrows it.
class RectTransformAdapter : public engine::Component {
public:
    void OnBegin() override;  // adapts once; notch data that arrive later are ignored

    static void Describe(engine::Class<RectTransformAdapter>& c);
};

// Resizes a picture so that it covers the canvas and keeps its proportions.
class VRN_ScreenMatchSize : public engine::Component {
public:
    engine::Ref<engine::Canvas> mCans;
    engine::Ref<engine::RectNode> mTargetObj;

    void Resize();
    void OnWake() override { Resize(); }

    static void Describe(engine::Class<VRN_ScreenMatchSize>& c);
};
