#pragma once
#include "engine/interface/graphic.h"

// Progress bars that move on their own.

// A bar that fills once, in real time, and fires GE_CC_SliderTimeOver when it is full.
class CommonProgress : public engine::Component {
public:
    engine::Ref<engine::Image> sliderImage;

    void SetInfo(int time);  // starts the bar; `time` is in milliseconds

    void OnTick() override;

    static void Describe(engine::Class<CommonProgress>& c);

private:
    double delTime = 0;  // seconds in which the bar fills; 0: idle
    double dt = 0;       // time of the start
};

// A bar that rises to a new value at an even speed, but drops to a lower value at once.
class VRN_CommonProgressSlider : public engine::Component {
public:
    engine::Ref<engine::Image> Image;
    float interal = 2;  // seconds from the old value to the new one

    void SetValue(float start, float end);

    void OnTick() override;
    void OnDeactivate() override { bMove = false; }

    static void Describe(engine::Class<VRN_CommonProgressSlider>& c);

private:
    bool bMove = false;
    float startValue = 0, endValue = 0;
    float Speed = 0;  // change of the value per second
};
