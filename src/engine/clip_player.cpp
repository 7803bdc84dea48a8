/*
 * Plays one clip at a time by name and sends the object the method calls listed in the clip.
 * Entries of `clips` become states when a lookup needs them; a state holds a clip and its time.
 * `OnAnimate` advances the state in `playing_` and, when it ends, starts the first name waiting in
 * `next_`.
 */
#include "engine/clip_player.h"

#include <cmath>

#include "engine/frame.h"

namespace engine {

void ClipPlayer::Gather() {
    // `gathered_` counts the entries already seen, so clips appended later are still found.
    for (; gathered_ < clips.size(); ++gathered_)
        if (auto clip = clips[gathered_]) Add(clip, clip->name);
}

void ClipPlayer::Add(std::shared_ptr<Clip> clip, const std::string& name) {
    if (!clip) return;
    std::erase_if(states_, [&](auto& s) { return s->name == name && s != playing_; });
    auto state = std::make_shared<State>();
    state->name = name;
    // Read before the move below empties `clip`.
    state->wrap = clip->wrap;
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

float ClipPlayer::Length(const std::string& name) {
    auto state = Find(name);
    return state ? state->length() : 0;
}

bool ClipPlayer::Play(const std::string& name) {
    auto state = Find(name);
    if (!state) return false;
    next_.clear();
    // A clip that is already playing goes on from its present time, but the queue is gone.
    if (state == playing_) return true;
    state->time = 0;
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

void ClipPlayer::Stop(const std::string& name) {
    if (!IsPlaying(name)) return;
    playing_->time = 0;
    playing_ = nullptr;
    next_.clear();
}
void ClipPlayer::StopAll() {
    if (playing_) Stop(std::string(playing_->name));
}

void ClipPlayer::OnWake() {
    if (playOnWake && !playing_) Play();
}

void ClipPlayer::CallMethods(const Clip& clip, float from, float to) {
    for (std::size_t i = 0; i < clip.calls.size(); ++i) {
        Clip::Call call = clip.calls[i];
        if (call.time > from && call.time <= to) object()->Send(call.method);
    }
}

void ClipPlayer::OnAnimate() {
    if (!playing_ || Clock::Delta() <= 0) return;
    // The methods called may play, stop or destroy: what is needed afterwards is held here.
    auto state = playing_;
    auto clip = state->clip;
    Ref<ClipPlayer> self = this;
    // -1 lets calls at time 0 through, as the range excludes its start.
    float from = state->time == 0 ? -1 : state->time;
    float to = state->time + float(Clock::Delta()) * state->speed;
    if (to < clip->length || state->speed <= 0) {
        state->time = std::max(to, 0.0f);
        return CallMethods(*clip, from, to);
    }
    if (state->wrap == ClipWrap::Loop) {
        // With length 2, time 1.5 and a step of 1, `to` is 2.5 and the time becomes 0.5.
        state->time = clip->length > 0 ? std::fmod(to, clip->length) : 0;
        CallMethods(*clip, from, clip->length);
        if (self && playing_ == state) CallMethods(*clip, -1, state->time);
        return;
    }
    state->time = clip->length;
    // Cleared first, or `Play` would return early when the same clip is queued again.
    playing_ = nullptr;
    if (!next_.empty()) {
        // `Play` empties `next_`, so the queue is moved out and its tail put back.
        auto rest = std::move(next_);
        Play(rest.front());
        next_.assign(rest.begin() + 1, rest.end());
    }
    // Comes last, so that a method which plays or stops something has the final word.
    CallMethods(*clip, from, clip->length);
}

}  // namespace engine
