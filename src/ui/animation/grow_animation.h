#pragma once
#include "engine/interface/graphic.h"

// Fills a bar up to a value, after some rounds in which it fills entirely: gained experience, with the levels on
// the way.
class VRN_GrowAnimation : public engine::Component {
public:
    using Callback = engine::Delegate<void(int)>;

    engine::Ref<engine::Image> ShowImage;  // its object's own one unless it is set

    // `fullcall` hears 1, 2 … as the bar is full, and 0 at the end.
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

    int _fullTime = 0;                // rounds to come
    float _start = 0, _end = 0;       // of the fill: in this round, and at last
    float _count = 0, _countMax = 0;  // seconds left of the round; 0: idle
    Callback _funllCall;
    int _fullCount = 0;
};
