/*
 * Plays numbered sprites as a small state machine. `Play` enters `kWaiting`, and `OnTick` adds up
 * the time in the state and moves on to `kShowing`, then to `kPausing` or `kFinished`. `Load`
 * fills `Frames`, which `ShowFrame` reads; without frames `OnTick` does nothing.
 */
#include "ui/animation/sprite_animation.h"

#include <algorithm>

#include "assets/atlas_manager.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"

void SpriteAnimation::OnWake() {
    SetShowObj();
    Load();
    if (PlayOnAwake) Play();
}

void SpriteAnimation::SetShowObj() {
    if (!Show) Show = Get<engine::Image>();
}

// Fills only the empty slots, so a repeated call asks again just for the sprites that were
// missing. With `StartIndex` 8 and `Number` 3 the names end in 08, 09 and 10.
void SpriteAnimation::Load() {
    if (SpriteName.empty()) return;
    if (Frames.empty()) Frames.resize(std::size_t(std::max(Number, 0)));
    int number = StartIndex;
    for (auto& frame : Frames) {
        const std::string digits = (number >= 0 && number < 10 ? "0" : "") + engine::ToText(number);
        if (!frame) frame = AtlasManager::Instance()->GetSprite(SpriteName + digits);
        // Counts filled slots too, or the later slots would get the wrong number.
        ++number;
    }
}

void SpriteAnimation::ReLoad(const std::string& spName) {
    if (spName == SpriteName) return;
    SpriteName = spName;
    // `Load` keeps the sprites it finds, so the old ones must go first.
    Frames.clear();
    Load();
}

void SpriteAnimation::Play() {
    isPlaying = true;
    Enter(kWaiting);
    SetShowObj();
    SetVisible(true);
}

void SpriteAnimation::Stop() {
    isPlaying = false;
    SetShowObj();
    if (!Show) return;
    Enter(kWaiting);
    SetVisible(false);
}

void SpriteAnimation::OnTick() {
    if (!isPlaying || Frames.empty()) return;
    _stateCount += float(engine::Clock::Delta());
    if (_state == kWaiting && _stateCount >= Delay) {
        SetVisible(true);
        Begin();
    } else if (_state == kShowing && _stateCount >= FrameGap) {
        Advance();
    } else if (_state == kPausing && _stateCount >= CycleGap) {
        SetVisible(true);
        Loop ? Begin() : Enter(kFinished);
    }
}

void SpriteAnimation::Enter(State state) {
    _state = state;
    _stateCount = 0;
}

void SpriteAnimation::Begin() {
    Enter(kShowing);
    _index = 0;
    ShowFrame(0);
}

// Shows at most one new frame in a tick. With a `FrameGap` of 0.1 s and 0.35 s counted, 0.1 s is
// kept, and the next tick advances again.
void SpriteAnimation::Advance() {
    // Keeps at most one gap: a phone that was slow for a while would otherwise play too fast afterwards.
    _stateCount = std::min(_stateCount - FrameGap, FrameGap);
    if (++_index < int(Frames.size()))
        ShowFrame(_index);
    else
        EndCycle();
}

void SpriteAnimation::EndCycle() {
    if (CycleGap > 0) {
        Enter(kPausing);
        SetVisible(LoopGapShow);
    } else if (Loop) {
        // Doesn't call `Enter`, which would drop the time left over from the last frame.
        _index = 0;
        ShowFrame(0);
    } else {
        // `isPlaying` stays true here; the state alone keeps `OnTick` idle until the next `Play`.
        _state = kFinished;
        SetVisible(false);
    }
}

void SpriteAnimation::ShowFrame(int index) {
    if (!Show) return;
    if (index == 0 && !Frames[0]) Load();  // the atlas may have been downloaded since the last time
    Show->sprite = Frames[std::size_t(index)];
    if (AutoNativeSize) Show->SetNativeSize();
}

void SpriteAnimation::SetVisible(bool visible) {
    if (Show) Show->SetEnabled(visible);
}
