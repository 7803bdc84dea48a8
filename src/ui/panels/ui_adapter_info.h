#pragma once
#include "engine/objects/object.h"
#include "engine/objects/single.h"

// Where the screen has a notch, `CoreEntry::gUIAdapterInfo()`: pixels from its left and top edge. The host answers
// some time after the start, or never; until then there is none.
class UIAdapterInfo : public engine::Single<UIAdapterInfo> {
public:
    void InitInfo();  // asks the host

    void SetIsHasNotch(bool hasNotch) { IsHasNotch = hasNotch; }
    void SetRect(int left, int top, int right, int bottom) {
        Left = float(left), Top = float(top), Right = float(right), Bottom = float(bottom);
    }

    bool IsHasNotch = false;
    float Left = 0, Top = 0, Right = 0, Bottom = 0;

    static void Describe(engine::Class<UIAdapterInfo>& c);
};
