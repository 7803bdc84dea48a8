#pragma once
#include "engine/interface/graphic.h"

// Bars that fill by themselves.

// Fills once, in real time, and fires GE_CC_SliderTimeOver at the end.
class CommonProgress : public engine::Component {
public:
    engine::Ref<engine::Image> sliderImage;

    void SetInfo(int time);  // milliseconds, from now on

    void OnTick() override;

    static void Describe(engine::Class<CommonProgress>& c);

private:
    double delTime = 0;  // seconds; 0: idle
    double dt = 0;       // when it began
};

// Moves up to a value at an even speed; down it jumps.
class VRN_CommonProgressSlider : public engine::Component {
public:
    engine::Ref<engine::Image> Image;
    float interal = 2;  // seconds for the whole way

    void SetValue(float start, float end);

    void OnTick() override;
    void OnDeactivate() override { bMove = false; }

    static void Describe(engine::Class<VRN_CommonProgressSlider>& c);

private:
    bool bMove = false;
    float startValue = 0, endValue = 0;
    float Speed = 0;  // of the value, a second
};
