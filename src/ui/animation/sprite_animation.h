#pragma once
#include <string>
#include <vector>

#include "engine/interface/graphic.h"

// Shows numbered sprites of an atlas one after the other on an image.
class SpriteAnimation : public engine::Component {
public:
    using Sprites = std::vector<std::shared_ptr<engine::Sprite>>;

    std::string SpriteName;  // "EffectAnniu:anniufx2_": a frame's sprite has this name and two digits
    int StartIndex = 0;      // number of the first frame
    int Number = 0;
    Sprites Frames;
    float FrameGap = 0;  // seconds for each frame
    float CycleGap = 0;  // seconds of pause after the last frame
    float Delay = 0;     // seconds before the first frame
    bool PlayOnAwake = false;
    bool Loop = false;
    bool LoopGapShow = false;  // the last frame stays visible until the next cycle
    bool AutoNativeSize = true;
    engine::Ref<engine::Image> Show;  // default: the image of its own object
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
    void Begin();  // shows the first frame
    void Advance();
    void EndCycle();
    void ShowFrame(int index);
    void SetVisible(bool visible);

    int _index = 0;
    State _state = kFinished;
    float _stateCount = 0;  // seconds spent in `_state`; in `kShowing`, with the current frame
};
