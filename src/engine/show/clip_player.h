#pragma once
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "engine/services/assets.h"

namespace engine {

// What a clip does at its end: stops, starts again, runs back and forth, or stays at its end and still counts as
// playing.
enum class ClipWrap { Once, Loop, PingPong, Clamp };

struct Motion;

struct Clip : Asset {
    float length = 1;
    ClipWrap wrap = ClipWrap::Once;
    struct Call {  // calls a method of the object's other components
        float time;
        std::string method;
    };
    std::vector<Call> calls;
    std::shared_ptr<Motion> motion;  // how the picture moves; may be null
};

// Plays one clip at a time, in game time. Disabling the player pauses the clip; `IsPlaying` stays the same. When
// its object becomes inactive, a player with `playOnWake` stops.
class ClipPlayer : public Component {
public:
    struct State : Shared {
        std::string name;
        std::shared_ptr<Clip> clip;
        float time = 0;
        float speed = 1;
        ClipWrap wrap = ClipWrap::Once;
        bool turned = false;  // for PingPong: has reached its end at least once
        bool back = false;
        float length() const { return clip->length; }
    };

    std::vector<std::shared_ptr<Clip>> clips;  // set by the template; found by their names
    std::shared_ptr<Clip> defaultClip;
    bool playOnWake = true;

    void Add(std::shared_ptr<Clip> clip, const std::string& name);
    bool Has(const std::string& name) { return Find(name) != nullptr; }
    std::shared_ptr<State> Find(const std::string& name);  // null when there is no such clip
    std::vector<std::shared_ptr<State>> Each();
    // Sets how all clips wrap, including clips added later. Before the first call, each clip wraps as it was
    // authored.
    void SetWrap(ClipWrap wrap);
    float Length(const std::string& name);  // 0 when there is no such clip

    // Returns false when there is no such clip. A clip that is already playing continues; to play it from its
    // start, stop it first.
    bool Play(const std::string& name);
    bool Play();  // plays `defaultClip`
    bool CrossFade(const std::string& name, float seconds = 0.3f);
    void PlayNext(const std::string& name);  // starts when the playing clip has ended; at once when none plays
    void FadeNext(const std::string& name, float seconds = 0.3f);
    void Stop(const std::string& name);
    void StopAll();
    bool IsPlaying() const { return playing_ != nullptr; }
    bool IsPlaying(const std::string& name) const { return playing_ && playing_->name == name; }

    struct Pose {
        std::shared_ptr<const Clip> clip;  // null before the first clip
        float share = 0;                   // how much of the clip has passed, from 0 to 1
        double seconds = 0;                // how long the player has played clips, at their speed
    };
    // What the picture shows. After a clip its last pose stays, until the next clip plays.
    Pose pose() const;

    void OnPresence(bool here) override;
    void OnAnimate() override;

private:
    void Gather();
    void End(State& state);
    void CallMethods(const Clip& clip, float from, float to, bool withFrom);
    std::optional<ClipWrap> wrap_;
    std::vector<std::shared_ptr<State>> states_;
    std::shared_ptr<State> playing_;
    Pose last_;  // when the last clip ended
    double seconds_ = 0;
    std::vector<std::string> next_;
    std::size_t gathered_ = 0;
};

}  // namespace engine
