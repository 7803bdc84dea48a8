#pragma once
#include "engine/interface/graphic.h"

// An area that takes pointers and shows nothing.
class VRN_UIEventElement : public engine::Graphic {
public:
    static void Describe(engine::Class<VRN_UIEventElement>& c);

protected:
    void MakeTriangles(std::vector<engine::UiVertex>&) const override {}
};
