#pragma once
#include <memory>
#include <vector>

#include "engine/objects/object.h"
#include "engine/services/assets.h"

// Things that happen at their times: a playhead moves over clips. A timeline is an ordinary template: its children
// are the tracks, their components the clips, which refer to other objects of the template as any component does.
//
//     {"name": "Farewell", "components": [{"class": "Timeline"}], "children": [
//       {"name": "Gate", "components": [
//         {"class": "TimelineActivation", "fields": {"start": 1.5, "duration": 3, "target": {"node": "Guard"}}}]},
//       {"name": "Guard", "active": false}]}
namespace engine {

class TimelineClip;
struct Clip;

// Moves in game time, beside the tweens, and works track by track. A clip may do all to it that others may: stop
// it, destroy it, set its time.
class Timeline : public Component {
public:
    // From `time`, in the next frame, when all its clips have begun. One that is playing goes on, and one that has
    // ended starts again.
    void Play();
    void Stop();  // also when it is switched off
    bool IsPlaying() const { return playing_; }
    bool Ended() const { return open_ && time >= end_; }  // all clips lie behind; it goes on until it is stopped

    // In seconds. To set it is to jump, with the next step: what lies between isn't played.
    double time = 0;

    void OnPresence(bool here) override;
    void OnAnimate() override;

private:
    void Open();
    std::vector<Ref<TimelineClip>> clips_;  // track by track, in each by their start
    bool playing_ = false;
    bool open_ = false;  // has made its first step
    int run_ = 0;        // tells a step that the clips are others now
    std::uint64_t startFrame_ = 0;
    double reached_ = 0;  // `time` as the last step left it
    double end_ = 0;
};

// What happens on a track. One that is switched off is passed over.
class TimelineClip : public Component {
public:
    float start = 0;
    float duration = 1;

    virtual void OnPlay() {}   // the playhead has come in; never left out by a long frame
    virtual void OnFrame() {}  // in each frame while it is inside, the first one included
    virtual void OnStop() {}   // it has left, or the timeline was stopped or destroyed
    virtual void OnClose() {}  // the timeline was stopped or destroyed, also when this clip never played

    Timeline* timeline() const;
    double End() const { return double(start) + double(duration); }
    void OnPresence(bool here) override;
    void OnRemove() override;  // of this clip alone

private:
    friend class Timeline;
    void Enter();
    void Leave();
    void Close();
    bool inside_ = false;
    bool open_ = false;  // owes an `OnClose`
};

// ---- the layer's own kinds

// Plays a movement on the object, from its start, and stops it at the end of the clip.
class TimelineAnimation : public TimelineClip {
public:
    Ref<SceneObject> target;
    std::shared_ptr<Clip> animation;
    void OnPlay() override;
    void OnStop() override;
};

// Plays a sound with its track's `AudioSource`, which it adds when there is none.
class TimelineSound : public TimelineClip {
public:
    std::shared_ptr<AudioClip> sound;
    void OnPlay() override;
    void OnStop() override;
};

// The object is active while the playhead is inside.
class TimelineActivation : public TimelineClip {
public:
    Ref<SceneObject> target;
    void OnPlay() override;
    void OnStop() override;
};

}  // namespace engine
