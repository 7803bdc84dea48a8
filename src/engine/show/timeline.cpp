#include "engine/show/timeline.h"

#include <algorithm>
#include <cmath>

#include "engine/objects/frame.h"
#include "engine/objects/world.h"
#include "engine/services/log.h"
#include "engine/show/audio.h"
#include "engine/show/camera.h"
#include "engine/show/clip_player.h"
#include "engine/show/motion.h"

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
    const Ref<Timeline> self = this;
    const auto clips = std::exchange(clips_, {});
    for (const auto& clip : clips)
        if (clip) clip->Leave();  // it may still need the time, for example to leave a camera where it is
    if (self) time = 0;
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
    std::ranges::stable_sort(clips_, {},
                             [](const auto& clip) { return std::pair(clip->start, !clip->Activates()); });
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
    double latest = to;  // clips that start later don't begin in this frame
    for (std::size_t i = 0; i < clips_.size(); ++i) {
        const Ref<TimelineClip> clip = clips_[i];
        if (!clip) continue;
        const double start = clip->start;
        if (!clip->inside_) {
            const bool isNew = start > from || (jumped && (start == from || clip->End() > from));
            if (start > latest || !isNew || !clip->ActiveAndEnabled()) continue;
            clip->Enter();
        } else if (to < clip->End()) {
            GuardOn(*clip, "OnFrame", [&] { clip->OnFrame(); });
        }
        if (run != run_) return;
        if (time != to) latest = std::min(latest, start);  // the clip has moved the playhead away from there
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
    if (!inside_) return;
    const Ref<TimelineClip> next = Successor();
    if (next && !next->inside_) next->Enter();  // now: another clip may move the playhead before its turn comes
    inside_ = false;
    if (!next) GuardOn(*this, "OnStop", [&] { OnStop(); });
}

// Returns another clip at the playhead that has the same effect.
TimelineClip* TimelineClip::Successor() const {
    const Effect changes = Changes();
    const Timeline* all = changes.first ? timeline() : nullptr;
    const auto takesOver = [&](const auto& clip) {
        const bool isDue = clip && double(clip->start) <= all->time && all->time < clip->End();
        return isDue && !(clip == this) && clip->ActiveAndEnabled() && clip->Changes() == changes;
    };
    if (all)
        if (const auto next = std::ranges::find_if(all->clips_, takesOver); next != all->clips_.end())
            return next->Get();
    return nullptr;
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

void TimelineAnimation::OnBegin() {
    if (!target) return;
    place_ = target->node()->localPosition();
    turn_ = target->node()->localRotation();
}

void TimelineAnimation::OnPlay() {
    if (!target || !animation)
        return LogWarning(
            Format("the TimelineAnimation on \"{0}\" has no target or no animation", object()->name));
    auto* player = target->GetOrAdd<ClipPlayer>();
    if (!player->Has(animation->name)) player->Add(animation, animation->name);
    player->Stop(animation->name);
    player->Play(animation->name);
}

void TimelineAnimation::OnFrame() {
    const Timeline* all = timeline();
    if (!all || !target || !target->Get<Camera>() || !animation || !animation->motion) return;
    const double passed = std::clamp(all->time, double(start), End()) - double(start);
    double round = animation->length > 0 ? passed / double(animation->length) : 1;
    if (animation->wrap == ClipWrap::Loop) round -= std::floor(round);
    if (animation->wrap == ClipWrap::PingPong) round = 1 - std::abs(1 - std::fmod(round, 2));
    const Motion& motion = *animation->motion;
    const auto now = [&](const std::vector<Motion::Track>& tracks) {
        const auto whole = std::ranges::find(tracks, "", &Motion::Track::part);
        return whole == tracks.end() ? Vec3(0) : whole->At(float(round) * motion.length);
    };
    target->node()->SetLocalPosition(place_ + turn_ * now(motion.moves));
    target->node()->SetLocalRotation(turn_ * FromEuler(now(motion.turns)));
}

void TimelineAnimation::OnStop() {
    if (auto* player = target && animation ? target->Get<ClipPlayer>() : nullptr) player->Stop(animation->name);
    OnFrame();  // a camera reaches the end of its way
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
