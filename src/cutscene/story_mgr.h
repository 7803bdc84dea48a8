#pragma once
#include <string_view>

#include "engine/objects/single.h"
#include "engine/services/math.h"
#include "engine/show/clip_player.h"

class CActorObject;
namespace engine {
class TimelineClip;
}

// Functions that the clips of cutscenes and sequences share.
class StoryMgr : public engine::Single<StoryMgr> {
public:
    bool IsInStory = false;

    // Returns true when pos0 is close enough to pos1 to count as arrived there.
    static bool IsMoveTo(engine::Vec3 pos0, engine::Vec3 pos1);

    // Finds an actor by its configuration id; 0 is the local player. While a cutscene runs, the server's moves for
    // this actor then wait until its end. Logs `error` with the id when there is no such actor.
    static constexpr const char* kNobodyToPlay = "播放动画，找不到角色 cfgid:{0}";
    static CActorObject* Actor(int configID, std::string_view error = kNobodyToPlay);

    static engine::Vec3 OnGround(const engine::Node& place);
    // Moves the actor to the place at once, without walking.
    static void Place(CActorObject& actor, int configID, const engine::Node& place);
    // During a cast, the local player can neither walk nor change its state. It does so afterwards, unless the
    // cutscene is over by then.
    static void Walk(CActorObject& actor, engine::Vec3 target);
    static void ChangeState(CActorObject& actor, bool isLoop, const std::string& animation);
    static void LetGo(CActorObject* actor);  // returns the actor from a story state to standing; null: nothing
    static void ShowShadows(bool shown);     // shows or hides the shadows of all actors
    static void FollowQuests(bool on);       // lets the scripts stop or continue the player's run to the quests

    // Plays a clip with this wrap mode; other clips of the player keep theirs. Returns false when the player has
    // no clip of that name.
    static bool PlayClip(engine::ClipPlayer& player, const std::string& name, engine::ClipWrap wrap);

    static void TellLack(const engine::TimelineClip& clip, std::string_view what);  // logs an error
    // Logs a warning with the timeline's time. `what`: "starts walking" or "has arrived"
    static void TellWalk(const engine::TimelineClip& clip, const char* what, const engine::SceneObject& who);
};
