#pragma once
#include "engine/objects/object.h"

// The banner that announces a new chapter. The buttons and animation clips of its panel call these methods by
// name.
class VRN_ChapterComponent : public engine::Component {
public:
    void ShowOpenAnimation();
    void ShowCloseAnimation();
    void CloseClick();

    static void Describe(engine::Class<VRN_ChapterComponent>& c);
};
