#include "engine/show/timeline.h"

#include <algorithm>

#include "engine/objects/frame.h"
#include "engine/objects/world.h"
#include "engine/services/log.h"
#include "engine/show/audio.h"
#include "engine/show/clip_player.h"

namespace engine {

void Timeline::Play() {
    if (!ActiveAndEnabled())
        return LogWarning(Format("the timeline of \"{0}\" is switched off and can't play", object()->name));
    if (IsPlaying()) return;
    Stop();
    playing_ = true;
    startFrame_ = Clock::FrameNumber();
}

bool Timeline::IsPlaying() const {
    const auto isAhead = [this](const auto& clip) { return clip && time < clip->End(); };
    return playing_ && (!open_ || std::ranges::any_of(clips_, isAhead));
}

void Timeline::Stop() {
    if (!playing_) return;
    playing_ = open_ = false;
    ++run_;
    time = 0;
    const auto clips = std::exchange(clips_, {});
    for (const auto& clip : clips)
        if (clip) clip->Leave();
    for (const auto& clip : clips)
        if (clip) clip->Close();
}

void Timeline::OnPresence(bool here) {
    if (!here) Stop();
}

void Timeline::Open() {
    open_ = true;
    for (const auto& track : node()->Children())
        for (const auto& clip : track->Owner()->GetAll<TimelineClip>()) {
            clip->open_ = true;
            clips_.push_back(clip);
        }
    std::ranges::stable_sort(clips_, {}, [](const auto& clip) { return clip->start; });
}

void Timeline::OnAnimate() {
    if (!playing_ || startFrame_ == Clock::FrameNumber() || Clock::Delta() <= 0) return;
    const bool jumped = !open_ || time != reached_;  // after a jump, clips that begin or run there play, too
    if (!open_) Open();
    const double from = time, to = from + Clock::Delta();
    time = reached_ = to;
    const int run = run_;
    for (std::size_t i = 0; jumped && i < clips_.size(); ++i) {
        const Ref<TimelineClip> clip = clips_[i];
        if (clip && clip->inside_ && (from < double(clip->start) || from >= clip->End())) clip->Leave();
        if (run != run_) return;
    }
    for (std::size_t i = 0; i < clips_.size(); ++i) {
        const Ref<TimelineClip> clip = clips_[i];
        if (!clip) continue;
        if (!clip->inside_) {
            const double start = clip->start;
            const bool isNew = start > from || (jumped && (start == from || clip->End() > from));
            if (start > to || !isNew || !clip->ActiveAndEnabled()) continue;
            clip->Enter();
        } else if (to < clip->End()) {
            GuardOn(*clip, "OnFrame", [&] { clip->OnFrame(); });
        }
        if (run != run_) return;
        if (clip && to >= clip->End()) clip->Leave();
        if (run != run_) return;
    }
}

// ---- clips

Timeline* TimelineClip::timeline() const {
    Node* parent = node()->Parent();
    return parent ? parent->Get<Timeline>() : nullptr;
}

void TimelineClip::Enter() {
    const Ref<TimelineClip> self = this;
    inside_ = true;
    GuardOn(*this, "OnPlay", [&] { OnPlay(); });
    if (self && inside_) GuardOn(*this, "OnFrame", [&] { OnFrame(); });
}

void TimelineClip::Leave() {
    if (std::exchange(inside_, false)) GuardOn(*this, "OnStop", [&] { OnStop(); });
}

void TimelineClip::Close() {
    Leave();
    if (std::exchange(open_, false)) GuardOn(*this, "OnClose", [&] { OnClose(); });
}

void TimelineClip::OnPresence(bool here) {
    if (!here) Leave();
}

void TimelineClip::OnRemove() { Close(); }

// ---- kinds of clips

void TimelineAnimation::OnPlay() {
    if (!target || !animation)
        return LogWarning(
            Format("the TimelineAnimation on \"{0}\" has no target or no animation", object()->name));
    auto* player = target->GetOrAdd<ClipPlayer>();
    if (!player->Has(animation->name)) player->Add(animation, animation->name);
    player->Stop(animation->name);
    player->Play(animation->name);
}

void TimelineAnimation::OnStop() {
    if (auto* player = target && animation ? target->Get<ClipPlayer>() : nullptr) player->Stop(animation->name);
}

void TimelineSound::OnPlay() {
    auto* source = Get<AudioSource>();
    if (!source) source = object()->Add<AudioSource>();
    source->clip = sound;
    source->Play();
}

void TimelineSound::OnStop() {
    if (auto* source = Get<AudioSource>(); source && source->clip == sound) source->Stop();
}

void TimelineActivation::OnPlay() {
    if (target) target->SetActive(true);
}

void TimelineActivation::OnStop() {
    if (target) target->SetActive(false);
}

}  // namespace engine
