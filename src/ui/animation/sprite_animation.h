#pragma once
#include <string>
#include <vector>

#include "engine/interface/graphic.h"

// Flips an image through numbered sprites of an atlas.
class SpriteAnimation : public engine::Component {
public:
    using Sprites = std::vector<std::shared_ptr<engine::Sprite>>;

    std::string SpriteName;  // "EffectAnniu:anniufx2_": the frames' names go on with two digits
    int StartIndex = 0;      // … from this number on
    int Number = 0;
    Sprites Frames;
    float FrameGap = 0;  // seconds for each frame, …
    float CycleGap = 0;  // … after the last one …
    float Delay = 0;     // … and before the first
    bool PlayOnAwake = false;
    bool Loop = false;
    bool LoopGapShow = false;  // the last frame stays until the next cycle
    bool AutoNativeSize = true;
    engine::Ref<engine::Image> Show;  // its object's own one unless it is set
    bool isPlaying = true;

    void Load();
    void ReLoad(const std::string& spName);
    void Play();
    void Stop();
    void SetShowObj();

    void OnWake() override;
    void OnTick() override;

    static void Describe(engine::Class<SpriteAnimation>& c);

private:
    enum State { kFinished, kWaiting, kShowing, kPausing };
    void Enter(State state);
    void Begin();  // from the first frame
    void Advance();
    void EndCycle();
    void ShowFrame(int index);
    void SetVisible(bool visible);

    int _index = 0;
    State _state = kFinished;
    float _stateCount = 0;  // seconds in it
};
