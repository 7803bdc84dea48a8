#pragma once
#include <string>

#include "engine/objects/class.h"
#include "engine/objects/routine.h"
#include "engine/show/timeline.h"

class CActorObject;

// Base classes for the clips of sequences, and the data that scripts get from a clip. The other clips of cutscenes
// are in timeline_clips.cpp. Clips refer to actors by configuration id; 0 is the local player.

template <class Clip, class Parent = engine::TimelineClip>
void DescribeClip(engine::Class<Clip>& c, const char* name) {
    c.Name(name).TemplatesOnly().template Base<Parent>();
}

struct BossNameClip : engine::TimelineClip {
    void OnPlay() override;
    static void Describe(engine::Class<BossNameClip>& c);
};

struct NpcTalkEventClip : engine::TimelineClip {
    int NPCTalkID = 0;
    void OnPlay() override;
    static void Describe(engine::Class<NpcTalkEventClip>& c);
};

struct FindActorPlayAnimClip : engine::TimelineClip {
    int ConfigID = 0;
    bool IsLoop = false;
    std::string AnimName;
    void OnPlay() override;
    static void Describe(engine::Class<FindActorPlayAnimClip>& c);
};

struct SetPositoinClip : engine::TimelineClip {
    int ConfigID = 0;
    engine::Ref<engine::Node> DstPos;
    void OnPlay() override { Place("播放动画，找不到角色 cfgid:{0}"); }
    void Place(const char* nobody);
    static void Describe(engine::Class<SetPositoinClip>& c);
};

struct MoveToClip : engine::TimelineClip {
    int ConfigID = 0;
    engine::Ref<engine::Node> DstPos;
    void OnPlay() override { Walk(); }
    CActorObject* Walk();  // returns the actor, or null when it can't walk
    static void Describe(engine::Class<MoveToClip>& c);
};

// Lets a figure of the template run to a place, where it stands and takes the place's direction. If the figure has
// a `ClipPlayer`, its template must list the clips "run" and "stand".
struct SceneObjectMoveToClip : engine::TimelineClip {
    engine::Ref<engine::SceneObject> AffectedObject;
    engine::Ref<engine::Node> DstPos;
    void OnPlay() override;
    static void Describe(engine::Class<SceneObjectMoveToClip>& c);

private:
    engine::Routine Arrive();
    void PlayClip(const char* name);
    bool waits_ = false;  // for the figure's arrival
};

// Places the actors that the rest of the timeline would move, and a player who hasn't arrived yet: each at the
// destination of its last clip.
void FinishMoves(const engine::Timeline& timeline);

namespace Story {
struct SetInStory : engine::TimelineClip {
    bool IsIn = false;
    void OnPlay() override;
    static void Describe(engine::Class<SetInStory>& c);
};
}  // namespace Story

// ---- jumps of the playhead

enum class JumpToAction : int {
    None = 0,
    Marker = 1,
    JumpToTime = 2,
    JumpToMarker = 3,
    MarkerAndJumpToMarker = 4
};

struct JumpFields {
    JumpToAction action = JumpToAction::None;
    std::string markerToJumpTo;
    std::string markerLabel;
    float timeToJumpTo = 0;
};

struct PanelFields : JumpFields {
    std::string windowName;
    int configID = 0;   // parameter of the panel's `InitData`
    int targetJob = 0;  // opens only for this profession; 0: for all
    bool IsForPlayer() const;
};

// A copy of the settings of the clip that opened a panel. The panel's script gets it as `timeLineBehaviour`, and
// calls `SetJumpToTargetFrame` when the clip is to make its jump.
struct PanelBehaviour : engine::Shared, PanelFields {
    bool isExecutedJumpFlag = false;
    void SetJumpToTargetFrame() { isExecutedJumpFlag = true; }
};
struct OpenDialogBehaviour : PanelBehaviour {
    static void Describe(engine::Class<OpenDialogBehaviour>& c);
};
struct OpenLoadingBehaviour : PanelBehaviour {
    int jumpTargetFrame = 0;  // not used here; scripts can set it
    static void Describe(engine::Class<OpenLoadingBehaviour>& c);
};
