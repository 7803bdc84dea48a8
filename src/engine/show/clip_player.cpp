#include "engine/show/clip_player.h"

#include <cmath>

#include "engine/objects/frame.h"
#include "engine/objects/world.h"
#include "engine/show/visible.h"

namespace engine {

void ClipPlayer::Gather() {
    for (; gathered_ < clips.size(); ++gathered_)
        if (auto clip = clips[gathered_]) Add(clip, clip->name);
}

void ClipPlayer::Add(std::shared_ptr<Clip> clip, const std::string& name) {
    if (!clip) return;
    std::erase_if(states_, [&](auto& s) { return s->name == name; });
    auto state = std::make_shared<State>();
    state->name = name;
    state->wrap = wrap_.value_or(clip->wrap);
    state->clip = std::move(clip);
    states_.push_back(std::move(state));
}

std::shared_ptr<ClipPlayer::State> ClipPlayer::Find(const std::string& name) {
    Gather();
    for (auto& state : states_)
        if (state->name == name) return state;
    return nullptr;
}

std::vector<std::shared_ptr<ClipPlayer::State>> ClipPlayer::Each() {
    Gather();
    return states_;
}

void ClipPlayer::SetWrap(ClipWrap wrap) {
    Gather();
    wrap_ = wrap;
    for (auto& state : states_) state->wrap = wrap;
}

float ClipPlayer::Length(const std::string& name) {
    auto state = Find(name);
    return state ? state->length() : 0;
}

bool ClipPlayer::Play(const std::string& name) {
    auto state = Find(name);
    if (!state) return false;
    next_.clear();
    if (state == playing_) return true;
    state->time = 0;
    state->turned = state->back = false;
    playing_ = state;
    return true;
}
bool ClipPlayer::CrossFade(const std::string& name, float) { return Play(name); }

bool ClipPlayer::Play() {
    if (!defaultClip) return false;
    if (!Has(defaultClip->name)) Add(defaultClip, defaultClip->name);
    return Play(defaultClip->name);
}

void ClipPlayer::PlayNext(const std::string& name) {
    if (!playing_)
        Play(name);
    else if (Has(name))
        next_.push_back(name);
}
void ClipPlayer::FadeNext(const std::string& name, float) { PlayNext(name); }

ClipPlayer::Pose ClipPlayer::pose() const {
    if (!playing_) return last_;
    return {playing_->clip, playing_->length() > 0 ? Clamp01(playing_->time / playing_->length()) : 1, seconds_};
}

void ClipPlayer::Stop(const std::string& name) {
    if (!IsPlaying(name)) return;
    last_ = pose();
    playing_->time = 0;
    playing_ = nullptr;
    next_.clear();
}
void ClipPlayer::StopAll() {
    if (playing_) Stop(std::string(playing_->name));
}

void ClipPlayer::OnPresence(bool here) {
    Visible::ChangeFigure(*node());
    // An object that was hidden starts its clip again. A player that was only disabled continues where it stopped.
    if (!here && playOnWake && !object()->Active()) StopAll();
    if (here && playOnWake && !playing_) Play();
}

void ClipPlayer::End(State& state) {
    state.turned = state.back = false;
    last_ = pose();
    playing_ = nullptr;
    if (next_.empty()) return;
    auto rest = std::move(next_);
    Play(rest.front());
    next_.assign(rest.begin() + 1, rest.end());
}

// Not on this player: its own methods, such as `Play`, would change the clip.
void ClipPlayer::CallMethods(const Clip& clip, float from, float to, bool withFrom) {
    for (std::size_t i = 0; i < clip.calls.size(); ++i) {
        Clip::Call call = clip.calls[i];
        bool passed = from <= to ? call.time > from && call.time <= to : call.time < from && call.time >= to;
        if (passed || (withFrom && call.time == from)) World::Send(*object(), call.method, {}, this);
    }
}

void ClipPlayer::OnAnimate() {
    if (!playing_ || Clock::Delta() <= 0) return;
    // The called methods may start or stop clips or destroy this player, so keep everything that is needed
    // afterwards.
    auto state = playing_;
    auto clip = state->clip;
    Ref<ClipPlayer> self = this;
    float length = clip->length, step = float(Clock::Delta()) * state->speed;
    if (step == 0 || (length <= 0 && state->wrap != ClipWrap::Once)) return;
    float left = std::abs(step);
    seconds_ += double(left);
    // When a frame is much longer than the clip, play only a few rounds, not all of them.
    if (length > 0 && left > 2 * length) left = 2 * length + std::fmod(left, 2 * length);
    while (self && playing_ == state) {
        bool forward = (step > 0) != state->back;
        float from = state->time, begin = forward ? 0 : length, end = length - begin;
        bool withFrom = from == begin && !state->turned;
        float room = forward ? end - from : from - end;
        if (left < room) {
            state->time = forward ? from + left : from - left;
            return CallMethods(*clip, from, state->time, withFrom);
        }
        left -= std::max(room, 0.0f);
        state->time = end;
        if (state->wrap == ClipWrap::Loop) {
            state->time = begin;
        } else if (state->wrap == ClipWrap::PingPong) {
            state->turned = true;
            state->back = !state->back;
        } else {
            if (state->wrap == ClipWrap::Once) End(*state);
            return CallMethods(*clip, from, end, withFrom);
        }
        CallMethods(*clip, from, end, withFrom);
        if (left <= 0) return;
    }
}

}  // namespace engine
