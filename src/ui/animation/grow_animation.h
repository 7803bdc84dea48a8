#pragma once
#include "engine/interface/graphic.h"

// Animates a bar that shows gained experience: the bar fills completely once for each gained level, then up to the
// new value.
class VRN_GrowAnimation : public engine::Component {
public:
    using Callback = engine::Delegate<void(int)>;

    engine::Ref<engine::Image> ShowImage;  // default: the image of its own object

    // `full` is the number of complete fills before the bar stops at `p`. `fullcall` gets 1, 2 … each time the bar
    // is full, and 0 at the end.
    void ShowGrowAnimation(float p, int full, const Callback& fullcall);
    void SetProgress(float p);

    void OnWake() override;
    void OnTick() override;

    static void Describe(engine::Class<VRN_GrowAnimation>& c);

private:
    void Begin(float seconds) { _count = _countMax = seconds; }
    void EndRound();
    void End();
    engine::Image* Bar();

    int _fullTime = 0;                // complete fills that are still to come
    float _start = 0, _end = 0;       // fill level at the start of this round, and at the very end
    float _count = 0, _countMax = 0;  // seconds left of this round, and its length; 0: idle
    Callback _funllCall;
    int _fullCount = 0;
};
