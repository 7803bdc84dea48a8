#pragma once
#include <string_view>

#include "engine/objects/single.h"
#include "engine/services/math.h"
#include "engine/show/clip_player.h"

class CActorObject;
namespace engine {
class TimelineClip;
}

// What the clips of cutscenes and the events of sequences share.
class StoryMgr : public engine::Single<StoryMgr> {
public:
    bool IsInStory = false;

    static bool IsMoveTo(engine::Vec3 pos0, engine::Vec3 pos1);  // arrived, or as good as

    // By configuration id, 0 is the main player. Nobody: an error line tells the id.
    static constexpr const char* kNobodyToPlay = "播放动画，找不到角色 cfgid:{0}";
    static CActorObject* Actor(int configID, std::string_view error = kNobodyToPlay);

    static engine::Vec3 OnGround(const engine::Node& place);
    static void Place(CActorObject& actor, int configID, const engine::Node& place);  // at once
    static void Walk(CActorObject& actor, engine::Vec3 target);
    static void ChangeState(CActorObject& actor, bool isLoop, const std::string& animation);
    static void LetPlayerGo();            // he no longer acts
    static void ShowShadows(bool shown);  // of all actors

    // Other clips of the player wrap as before. False: it has none of that name.
    static bool PlayClip(engine::ClipPlayer& player, const std::string& name, engine::ClipWrap wrap);

    static void TellLack(const engine::TimelineClip& clip, std::string_view what);  // an error line
};
