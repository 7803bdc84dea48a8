#pragma once
#include <memory>
#include <vector>

#include "engine/objects/object.h"
#include "engine/services/assets.h"

// Plays clips at set times: a playhead moves over them. A timeline is an ordinary template: its children are the
// tracks, and the components of a track are its clips, which refer to other objects of the template as any
// component does.
//
//     {"name": "Farewell", "components": [{"class": "Timeline"}], "children": [
//       {"name": "Gate", "components": [
//         {"class": "TimelineActivation", "fields": {"start": 1.5, "duration": 3, "target": {"node": "Guard"}}}]},
//       {"name": "Guard", "active": false}]}
namespace engine {

class TimelineClip;
struct Clip;

// Runs in game time, in the same phase as the tweens. While it runs, its clips may stop it, destroy it or set its
// time.
class Timeline : public Component {
public:
    // Starts at `time`, in the next frame, so that all clips have had their `OnBegin`. A timeline that is playing
    // continues, and one that has ended starts again.
    void Play();
    void Stop();  // also called when it is switched off
    // False when the playhead is past all clips. They are still open then, until `Stop` or the next `Play`.
    bool IsPlaying() const;

    // The playhead, in seconds. Setting it makes the playhead jump at the timeline's next step: clips in between
    // aren't played.
    double time = 0;

    void OnPresence(bool here) override;
    void OnAnimate() override;

private:
    friend class TimelineClip;
    void Open();
    std::vector<Ref<TimelineClip>> clips_;  // by start time: one clip may take over the target of another
    bool playing_ = false;
    bool open_ = false;  // has run its first frame
    int run_ = 0;        // changes with each stop, so that a running step notices that its clips are gone
    std::uint64_t startFrame_ = 0;
    double reached_ = 0;  // `time` after the last step; another value now means a jump
};

// The base class of clips. A clip that is switched off is skipped.
class TimelineClip : public Component {
public:
    float start = 0;
    float duration = 1;

    virtual void OnPlay() {}   // the playhead enters the clip, even if the same frame passes its end
    virtual void OnFrame() {}  // called in each frame while the playhead is inside, including the first
    // The playhead has left the clip, or the clip or its timeline was stopped. Not called while another clip with
    // the same effect runs.
    virtual void OnStop() {}
    virtual void OnClose() {}  // the timeline was stopped or destroyed, also when this clip never played

    // What the clip changes, and how. When clips with the same effect overlap, it lasts until the last one ends.
    using Effect = std::pair<const void*, const void*>;
    virtual Effect Changes() const { return {}; }     // empty: no other clip has this effect
    virtual bool Activates() const { return false; }  // such clips play before others with the same start

    Timeline* timeline() const;
    double End() const { return double(start) + double(duration); }
    void OnPresence(bool here) override;
    void OnRemove() override;  // also closes a clip that is removed alone

private:
    friend class Timeline;
    void Enter();
    void Leave();
    TimelineClip* Successor() const;
    void Close();
    bool inside_ = false;
    bool open_ = false;  // `OnClose` is still to be called
};

// ---- kinds of clips

// Plays an animation on the target, from its start, and stops it when this clip ends. The animation only changes
// the picture of a figure, but it moves the node of a camera: from its place in the template, as the motion moves
// the part "".
class TimelineAnimation : public TimelineClip {
public:
    Ref<SceneObject> target;
    std::shared_ptr<Clip> animation;
    void OnBegin() override;
    void OnPlay() override;
    void OnFrame() override;
    void OnStop() override;
    Effect Changes() const override { return {target.Get(), animation.get()}; }

private:
    Vec3 place_{0};  // of the target at first
    Quat turn_{1, 0, 0, 0};
};

// Plays a sound with its track's `AudioSource`, which it adds when there is none.
class TimelineSound : public TimelineClip {
public:
    std::shared_ptr<AudioClip> sound;
    void OnPlay() override;
    void OnStop() override;
    Effect Changes() const override { return {object(), sound.get()}; }
};

// Keeps the target active while the playhead is inside the clip.
class TimelineActivation : public TimelineClip {
public:
    Ref<SceneObject> target;
    void OnPlay() override;
    void OnStop() override;
    Effect Changes() const override { return {target.Get(), nullptr}; }
    bool Activates() const override { return true; }
};

}  // namespace engine
