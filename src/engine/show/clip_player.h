#pragma once
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "engine/services/assets.h"

namespace engine {

// What happens at the end: stop, start again, run back and forth, or stand there and count as playing.
enum class ClipWrap { Once, Loop, PingPong, Clamp };

// A movement of a model. Its length drives the logic; what moves isn't kept.
struct Clip : Asset {
    float length = 1;
    ClipWrap wrap = ClipWrap::Once;
    struct Call {  // a method of the object's components
        float time;
        std::string method;
    };
    std::vector<Call> calls;
};

// Plays one clip at a time, in game time. A player that is switched off stands still and keeps its answers.
class ClipPlayer : public Component {
public:
    struct State : Shared {
        std::string name;
        std::shared_ptr<Clip> clip;
        float time = 0;
        float speed = 1;
        ClipWrap wrap = ClipWrap::Once;
        bool turned = false;  // running back and forth: has left its first leg
        bool back = false;
        float length() const { return clip->length; }
    };

    std::vector<std::shared_ptr<Clip>> clips;  // of the template; each answers to its name
    std::shared_ptr<Clip> defaultClip;
    bool playOnWake = true;

    void Add(std::shared_ptr<Clip> clip, const std::string& name);
    bool Has(const std::string& name) { return Find(name) != nullptr; }
    std::shared_ptr<State> Find(const std::string& name);  // none when there is no such clip
    std::vector<std::shared_ptr<State>> Each();
    // For all its clips, also those that come later; until then each wraps as it was made.
    void SetWrap(ClipWrap wrap);
    float Length(const std::string& name);  // 0 when there is no such clip

    // A clip that is already playing goes on: who wants it from the start stops it first. False: no such clip.
    bool Play(const std::string& name);
    bool Play();  // the default one
    bool CrossFade(const std::string& name, float seconds = 0.3f);
    void PlayNext(const std::string& name);  // when the playing one has ended
    void FadeNext(const std::string& name, float seconds = 0.3f);
    void Stop(const std::string& name);
    void StopAll();
    bool IsPlaying() const { return playing_ != nullptr; }
    bool IsPlaying(const std::string& name) const { return playing_ && playing_->name == name; }

    void OnPresence(bool here) override;
    void OnAnimate() override;

private:
    void Gather();
    void End(State& state);
    void CallMethods(const Clip& clip, float from, float to, bool withFrom);
    std::optional<ClipWrap> wrap_;
    std::vector<std::shared_ptr<State>> states_;
    std::shared_ptr<State> playing_;
    std::vector<std::string> next_;
    std::size_t gathered_ = 0;
};

}  // namespace engine
