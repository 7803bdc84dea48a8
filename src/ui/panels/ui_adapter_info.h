#pragma once
#include <cmath>

#include "engine/objects/object.h"
#include "engine/objects/single.h"

// The notch of the screen, `CoreEntry::gUIAdapterInfo()`: its edges in pixels from the screen's left and top. The
// host reports them some time after the start, or never; until then `IsHasNotch` is false.
class UIAdapterInfo : public engine::Single<UIAdapterInfo> {
public:
    void InitInfo();  // requests the notches from the host

    void SetIsHasNotch(bool hasNotch) { IsHasNotch = hasNotch; }
    void SetRect(int left, int top, int right, int bottom) {
        Left = float(left), Top = float(top), Right = float(right), Bottom = float(bottom);
    }

    float Width() const { return IsHasNotch ? std::abs(Right - Left) : 0; }

    bool IsHasNotch = false;
    float Left = 0, Top = 0, Right = 0, Bottom = 0;

    static void Describe(engine::Class<UIAdapterInfo>& c);
};
