#pragma once
#include "engine/interface/graphic.h"

// An invisible element that receives pointer events.
class VRN_UIEventElement : public engine::Graphic {
public:
    static void Describe(engine::Class<VRN_UIEventElement>& c);

protected:
    void MakeTriangles(std::vector<engine::UiVertex>&) const override {}
};
