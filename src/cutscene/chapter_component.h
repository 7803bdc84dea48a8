#pragma once
#include "engine/objects/object.h"

// The banner of a new chapter, on its panel. The panel's controls and movements call these.
class VRN_ChapterComponent : public engine::Component {
public:
    void ShowOpenAnimation();
    void ShowCloseAnimation();
    void CloseClick();

    static void Describe(engine::Class<VRN_ChapterComponent>& c);
};
