/*
 * Carries out what cutscenes do at given moments of a timeline: moving and posing actors, opening
 * panels, switching controls and views, and moving the playhead itself. The clips act in OnPlay,
 * OnFrame and OnClose; changes to be undone later go into the CutsceneEndEvent on the timeline's
 * object, which SceneOf finds or adds. That component also stores the frame of the latest panel
 * jump, so that other clips leave the playhead alone for the rest of that frame. FinishMoves
 * stands apart: it brings actors to the places where the clips would have left them.
 */
#include "cutscene/timeline_clips.h"

#include <algorithm>
#include <map>

#include "activities/quests/npc_tools.h"
#include "actor/actor_object.h"
#include "actor/actor_object_mgr.h"
#include "actor/player_data.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "cutscene/cutscene_end_event.h"
#include "cutscene/plot_ani_mgr.h"
#include "cutscene/story_mgr.h"
#include "engine/objects/frame.h"
#include "engine/show/clip_player.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/movers/move_base.h"
#include "navigation/movers/player_auto_move.h"
#include "ui/panels/panel_mgr.h"
#include "view/camera/camera_mgr.h"
#include "view/controls/game_pad_mgr.h"

using engine::Class;
using engine::Ref;
using engine::SceneObject;
using engine::TimelineClip;

// ---- clips that sequences use, too

void BossNameClip::OnPlay() { Fire(GE_CC_StoryBossName, EventParameter::Get()); }
void BossNameClip::Describe(Class<BossNameClip>& c) { DescribeClip(c, "BossNameClip"); }

void NpcTalkEventClip::OnPlay() { NPCTools::Instance()->OpenNpcTk(NPCTalkID, 0); }
void NpcTalkEventClip::Describe(Class<NpcTalkEventClip>& c) {
    DescribeClip(c, "NpcTalkEventClip");
    MEMBERS(c, Template, NPCTalkID);
}

void FindActorPlayAnimClip::OnPlay() {
    if (!CoreEntry::GetInitUI()) return;
    if (CActorObject* actor = StoryMgr::Actor(ConfigID)) StoryMgr::ChangeState(*actor, IsLoop, AnimName);
}
void FindActorPlayAnimClip::Describe(Class<FindActorPlayAnimClip>& c) {
    DescribeClip(c, "FindActorPlayAnimClip");
    MEMBERS(c, Template, ConfigID, IsLoop, AnimName);
}

void SetPositoinClip::Place(const char* nobody) {
    if (!CoreEntry::GetInitUI()) return;
    CActorObject* actor = StoryMgr::Actor(ConfigID, nobody);
    if (!actor) return;
    if (!DstPos) return StoryMgr::TellLack(*this, "DstPos isn't set");
    StoryMgr::Place(*actor, ConfigID, *DstPos);
}
void SetPositoinClip::Describe(Class<SetPositoinClip>& c) {
    DescribeClip(c, "SetPositoinClip");
    MEMBERS(c, Template, ConfigID, DstPos);
}

// Returns the actor so that a derived clip can watch its walk. Null means that no order was given;
// an actor, however, doesn't prove that the walk has started, since the local player may have to
// finish a cast first.
CActorObject* MoveToClip::Walk() {
    if (!CoreEntry::GetInitUI()) return nullptr;
    CActorObject* actor = StoryMgr::Actor(ConfigID);
    if (!actor) return nullptr;
    if (!DstPos) {
        StoryMgr::TellLack(*this, "DstPos isn't set");
        return nullptr;
    }
    StoryMgr::Walk(*actor, StoryMgr::OnGround(*DstPos));
    return actor;
}
void MoveToClip::Describe(Class<MoveToClip>& c) {
    DescribeClip(c, "MoveToClip");
    MEMBERS(c, Template, ConfigID, DstPos);
}

// Keeps only the move with the latest start for each configuration id, then places the actor there
// if that move is still ahead or under way. A placement and a walk compete on equal terms.
void FinishMoves(const engine::Timeline& timeline) {
    struct Move {
        float start;
        const engine::Node* to;
        bool walks;
    };
    std::map<int, Move> last;  // by configuration id
    const auto collect = [&](const auto& clips, bool walks) {
        for (const auto& clip : clips) {
            if (!clip->enabled() || !clip->DstPos) continue;
            const Move move{clip->start, clip->DstPos.Get(), walks};
            // The first move found for an id is stored as it is; later ones replace it when they
            // start at the same time or later. Since walks are collected second, a walk and a
            // placement that both start at 2 leave the walk.
            Move& known = last.try_emplace(clip->ConfigID, move).first->second;
            if (move.start >= known.start) known = move;
        }
    };
    collect(timeline.object()->AllBelow<SetPositoinClip>(), false);
    collect(timeline.object()->AllBelow<MoveToClip>(), true);
    for (const auto& [id, move] : last) {
        // Asks the actor manager directly, because StoryMgr::Actor would log an error for a
        // missing actor and might hold the server's moves.
        CActorObject* actor = CoreEntry::GetInitUI() ? CoreEntry::gActorMgr()->GetActorByConfigID(id) : nullptr;
        if (!actor) continue;  // it hasn't appeared yet, and will do so in its own place
        if (move.walks && actor->IsDeath()) continue;
        // The player may still be on the way, which might lead into a portal, or wait for the end of a cast.
        const auto way = actor->GetRestPathPos();  // ends at a corner of a cell
        // With AutoPathFind on, an empty path means that the order is still waiting, which counts
        // as going there. Otherwise the last corner must lie within 2 of the goal: 1.4 away is the
        // same walk, 5 away is another one.
        const bool goesThere = actor->AutoPathFind() &&
                               (way.empty() || VRN_IMoveBase::XZDistance(way.back(), move.to->position()) < 2);
        // At time 8, a move that started at 3 is skipped unless the actor is still heading for its
        // goal: it has arrived or does something else by now. A move that starts at 9 is carried
        // out in advance.
        if (double(move.start) < timeline.time && !goesThere) continue;
        // The direction must be taken before Place, which sets the position and the marker's
        // angles. A walker ends up facing the way it went, while a plain placement keeps the
        // marker's angles.
        if (move.walks) actor->FaceTo(move.to->position());
        const engine::Vec3 facing = actor->node()->eulerAngles();
        StoryMgr::Place(*actor, id, *move.to);
        if (move.walks) actor->node()->SetEulerAngles(facing);
    }
}

void SceneObjectMoveToClip::OnPlay() {
    if (!AffectedObject || !DstPos)
        return StoryMgr::TellLack(*this, AffectedObject ? "DstPos isn't set" : "AffectedObject isn't set");
    engine::Node& figure = *AffectedObject->node();
    // The direction is measured before the move starts and used without its height, so that the
    // figure stays upright on a slope.
    const engine::Vec3 to = StoryMgr::OnGround(*DstPos), way = to - figure.position();
    figure.SetForward({way.x, 0, way.z});  // the mover turns it only slowly
    PlayerAutoMove::Of(*AffectedObject)->MovePos(to);
    PlayClip(StateParameter::ANI_NAME_RUN);
    // A replay during the walk only changes the goal. Arrive resets `waits_`, so a play after the
    // arrival starts a new routine.
    if (!std::exchange(waits_, true)) Run(Arrive());
    StoryMgr::TellWalk(*this, "starts walking", *AffectedObject);
}
engine::Routine SceneObjectMoveToClip::Arrive() {
    do {
        co_await engine::EndOfFrame();
        if (!AffectedObject || !DstPos) co_return;
    } while (VRN_IMoveBase::IsWalking(*AffectedObject));
    waits_ = false;
    StoryMgr::TellWalk(*this, "has arrived", *AffectedObject);
    PlayClip(StateParameter::ANI_NAME_STAND);
    AffectedObject->node()->SetEulerAngles(DstPos->eulerAngles());
}
void SceneObjectMoveToClip::PlayClip(const char* name) {
    auto* player = AffectedObject->Get<engine::ClipPlayer>();
    if (player && !StoryMgr::PlayClip(*player, name, engine::ClipWrap::Loop))
        StoryMgr::TellLack(
            *this, engine::Format("the ClipPlayer of {0} lists no clip \"{1}\"", AffectedObject->name, name));
}
void SceneObjectMoveToClip::Describe(Class<SceneObjectMoveToClip>& c) {
    DescribeClip(c, "SceneObjectMoveToClip");
    MEMBERS(c, Template, AffectedObject, DstPos);
}

void Story::SetInStory::OnPlay() { StoryMgr::Instance()->IsInStory = IsIn; }
void Story::SetInStory::Describe(Class<SetInStory>& c) {
    DescribeClip(c, "Story.SetInStory");
    MEMBERS(c, Template, IsIn);
}

namespace {

// Returns the component that records the changes of clips, so that they can be undone.
CutsceneEndEvent& SceneOf(const TimelineClip& clip) {
    // The clip must belong to a timeline. The first clip that asks creates the component, and
    // later ones share it.
    return *clip.timeline()->object()->GetOrAdd<CutsceneEndEvent>();
}

// Records the panel before it is opened, because its script may end the cutscene.
PanelBase* OpenPanel(const TimelineClip& clip, const std::string& name) {
    MainPanelMgr& panels = *MainPanelMgr::Instance();
    // A panel that is already shown isn't recorded, as the cutscene didn't open it and has nothing
    // to undo.
    if (!panels.IsShow(name)) SceneOf(clip).panels.push_back(name);
    return panels.Open(name);
}

// ---- the player's controls and view

struct AutoCombatAndTask : TimelineClip {
    bool isAutoCombat = true;  // true: suspends auto-fight, despite the name
    bool isAutoTask = true;
    void OnPlay() override {
        CoreEntry::gAutoAIMgr()->SetIsSuspend(isAutoCombat);
        SceneOf(*this).stopsQuests = !isAutoTask;
        StoryMgr::FollowQuests(isAutoTask);
    }
    static void Describe(Class<AutoCombatAndTask>& c) {
        DescribeClip(c, "AutoCombatAndTask");
        MEMBERS(c, Template, isAutoCombat, isAutoTask);
    }
};

struct EnableJoyStickClip : TimelineClip {
    bool IsEnable = false;
    void OnPlay() override {
        CoreEntry::gJoystickMgr()->SetEnabled(IsEnable);
        PlotAniMgr::SetJoystickEnable(IsEnable);
    }
    static void Describe(Class<EnableJoyStickClip>& c) {
        DescribeClip(c, "EnableJoyStickClip");
        MEMBERS(c, Template, IsEnable);
    }
};

struct CameraCullingMask : TimelineClip {
    bool isEndReduction = false;  // restores the old masks when the timeline ends
    bool isUICamera = false, isSceneCamera = false;
    std::uint32_t uiCullingMask = 0, sceneCullingMask = 0;
    Ref<engine::Camera> ui, scene;

    void OnPlay() override {
        if (!CoreEntry::GetInitUI()) return;
        // The cameras are remembered, so that OnClose returns the masks of the very ones changed
        // here, even if the main camera is another by then.
        if (isUICamera) ui = MainPanelMgr::Instance()->uiCamera;
        if (isSceneCamera) scene = CoreEntry::gCameraMgr()->MainCamera();
        if (ui) SceneOf(*this).SetMask(*ui, uiCullingMask, isEndReduction);
        if (scene) SceneOf(*this).SetMask(*scene, sceneCullingMask, isEndReduction);
    }
    void OnClose() override {
        // Emptying the references first makes a second close do nothing. Without isEndReduction
        // they are dropped and the masks stay.
        for (const auto& camera : {std::exchange(ui, {}), std::exchange(scene, {})})
            if (isEndReduction && camera) SceneOf(*this).ReturnMask(*camera);
    }
    static void Describe(Class<CameraCullingMask>& c) {
        DescribeClip(c, "CameraCullingMask");
        MEMBERS(c, Template, isEndReduction, isUICamera, uiCullingMask, isSceneCamera, sceneCullingMask);
    }
};

// ---- actors and objects

}  // namespace
namespace Story {

struct EntityShadow : TimelineClip {
    bool isShowShadow = false;
    void OnPlay() override {
        SceneOf(*this).hidesShadows = !isShowShadow;
        StoryMgr::ShowShadows(isShowShadow);
    }
    static void Describe(Class<EntityShadow>& c) {
        DescribeClip(c, "Story.EntityShadow");
        MEMBERS(c, Template, isShowShadow);
    }
};

}  // namespace Story
namespace {

struct RequestChangeState : TimelineClip {
    int configID = 0;
    bool isLoop = false;
    void OnPlay() override {
        if (CActorObject* actor = StoryMgr::Actor(configID)) StoryMgr::ChangeState(*actor, isLoop, "");
    }
    static void Describe(Class<RequestChangeState>& c) {
        DescribeClip(c, "RequestChangeState");
        MEMBERS(c, Template, configID, isLoop);
    }
};

// Activates the object for the player's profession and deactivates the others.
struct JobActivation : TimelineClip {
    Ref<SceneObject> jobSceneObject1, jobSceneObject2, jobSceneObject3, jobSceneObject4;
    bool Activates() const override { return true; }
    void OnPlay() override {
        int job = 0;
        for (const auto& object : {jobSceneObject1, jobSceneObject2, jobSceneObject3, jobSceneObject4}) {
            // Counted even for an unset object, so the numbers stay tied to the fields. Profession
            // 3 activates jobSceneObject3 and deactivates 1, 2 and 4; a number outside 1 to 4
            // deactivates them all.
            ++job;
            if (object) CommonTools::SetActiveEx(object.Get(), PlayerData::Instance()->BaseAttr.Prof() == job);
        }
    }
    static void Describe(Class<JobActivation>& c) {
        DescribeClip(c, "JobActivation");
        MEMBERS(c, Template, jobSceneObject1, jobSceneObject2, jobSceneObject3, jobSceneObject4);
    }
};

// Plays the animation only once, however often the playhead enters the clip.
struct PlayAnimation : TimelineClip {
    Ref<SceneObject> target;
    std::shared_ptr<engine::Clip> animationClip;
    engine::ClipWrap wrapMode = engine::ClipWrap::Once;
    float playbackSpeed = 1;  // has no effect
    bool clipPlayed = false;

    void OnPlay() override {
        // The flag is set even when nothing can be played, so a missing target is reported only
        // once until OnClose.
        if (std::exchange(clipPlayed, true) || !animationClip) return;
        if (!target) return StoryMgr::TellLack(*this, "target isn't set");
        auto* player = target->GetOrAdd<engine::ClipPlayer>();
        const std::string& name = animationClip->name;
        if (!player->Has(name)) player->Add(animationClip, name);
        // An animation of this name that is already running isn't started again and keeps its wrap
        // mode.
        if (!player->IsPlaying(name)) StoryMgr::PlayClip(*player, name, wrapMode);
    }
    void OnClose() override { clipPlayed = false; }
    static void Describe(Class<PlayAnimation>& c) {
        DescribeClip(c, "PlayAnimation");
        MEMBERS(c, Template, target, animationClip, wrapMode, playbackSpeed);
    }
};

// ---- panels and the playhead

struct OpenWindow : TimelineClip {
    std::string WindowName;
    void OnPlay() override {
        if (CoreEntry::GetInitUI()) OpenPanel(*this, WindowName);
    }
    static void Describe(Class<OpenWindow>& c) {
        DescribeClip(c, "OpenWindow");
        MEMBERS(c, Template, WindowName);
    }
};

struct CloseWindow : TimelineClip {
    std::string WondowName;
    void OnPlay() override {
        if (!CoreEntry::GetInitUI()) return;
        std::erase(SceneOf(*this).panels, WondowName);
        MainPanelMgr& panels = *MainPanelMgr::Instance();
        panels.Close(WondowName);
        if (panels.IsOpen("UIMain")) panels.ReturnPrePanel(true);
    }
    static void Describe(Class<CloseWindow>& c) {
        DescribeClip(c, "CloseWindow");
        MEMBERS(c, Template, WondowName);
    }
};

// Returns the time that the clip jumps to. Empty when it doesn't jump, or when its track lacks the marker.
template <class Kind>
std::optional<double> TargetOf(const Kind& clip, const JumpFields& jump) {
    // Depends on the order of JumpToAction: the kinds that don't jump come first, up to Marker.
    if (jump.action <= JumpToAction::Marker) return std::nullopt;
    if (jump.action == JumpToAction::JumpToTime) return std::max(0.0, double(jump.timeToJumpTo));
    // Looks only at clips of the same kind on this object. The first marker with the label wins,
    // and its start is the target.
    for (const auto& other : clip.object()->template GetAll<Kind>())
        if (other->IsMarker() && other->markerLabel == jump.markerToJumpTo) return other->start;
    return std::nullopt;
}

// Moves the playhead. Returns false when it doesn't move, and logs an error when the track lacks the marker.
template <class Kind>
bool Jump(const Kind& clip, const JumpFields& jump) {
    const auto target = TargetOf(clip, jump);
    if (target)
        clip.timeline()->time = *target;
    else if (jump.action > JumpToAction::Marker)
        StoryMgr::TellLack(clip, engine::Format("the track has no marker \"{0}\"", jump.markerToJumpTo));
    return target.has_value();
}

// Moves the playhead in each frame in which it is inside this clip. This repeats a part of the timeline until
// something else moves the playhead out of it.
struct TimeMachineClip : TimelineClip, JumpFields {
    bool clipExecuted = false;  // a jump has failed, and isn't tried again
    bool IsMarker() const { return action == JumpToAction::Marker; }
    // A clip from 10 to 12 that jumps to time 5 sends the playhead back whenever it is found
    // inside, so the stretch from 5 to 10 repeats.
    void OnFrame() override {
        const bool jumps = action == JumpToAction::JumpToTime || action == JumpToAction::JumpToMarker;
        // Don't undo the jump by which a panel has just moved the playhead out of the loop.
        if (!jumps || clipExecuted || SceneOf(*this).jumpedIn == engine::Clock::FrameNumber()) return;
        clipExecuted = !Jump(*this, *this);
    }
    static void Describe(Class<TimeMachineClip>& c) {
        DescribeClip(c, "TimeMachineClip");
        MEMBERS(c, Template, action, markerToJumpTo, markerLabel, timeToJumpTo);
    }
};

// Opens a panel whose script can make the playhead jump.
struct PanelClip : TimelineClip, PanelFields {
    std::shared_ptr<PanelBehaviour> behaviour;  // created once for each run of the timeline

    virtual std::shared_ptr<PanelBehaviour> NewBehaviour() const = 0;
    // MarkerAndJumpToMarker serves as marker and jump at once, but is a marker only when it has a
    // label.
    bool IsMarker() const {
        return action == JumpToAction::Marker ||
               (action == JumpToAction::MarkerAndJumpToMarker && !markerLabel.empty());
    }

    void OnPlay() override {
        if (!CoreEntry::GetInitUI()) return;
        if (!behaviour) {
            behaviour = NewBehaviour();
            // The behaviour gets its own copy of the fields, so what the script changes there
            // doesn't alter the clip.
            static_cast<PanelFields&>(*behaviour) = *this;
        }
        // Opening the panel may end the cutscene and so lead to OnClose, which resets `behaviour`;
        // this copy keeps the object alive until the method returns.
        const auto order = behaviour;
        // Players of another profession have no panel whose script could ask for the jump, so the
        // clip asks for it itself.
        if (!order->IsForPlayer()) return order->SetJumpToTargetFrame();
        PanelBase* panel = OpenPanel(*this, order->windowName);
        // False when there is no panel or when the guarded code throws. The script gets
        // `timeLineBehaviour` before InitData runs, so that InitData can already use it. A script
        // without InitData isn't a failure.
        const bool asked = panel && engine::Guard("InitData of " + order->windowName, [&] {
                               const LuaTable script = panel->GetEnvTable();
                               if (!panel->ScriptRead()) throw engine::NullReference("its script can't be read");
                               script.Set("timeLineBehaviour", order);
                               if (const auto init = script.GetOr<LuaFunction>("InitData"))
                                   init.Call(order->configID);
                           });
        if (asked) return;
        order->SetJumpToTargetFrame();  // the script can't request the jump
        SceneOf(*this).ClosePanel(order->windowName);
    }
    // For players who don't see this panel. Returns true when the playhead is already where the jump leads, or
    // when they see another panel first, whose script will make the playhead jump ahead.
    bool NeedsNoJump() const {
        const double target = TargetOf(*this, *behaviour).value_or(INFINITY);
        if (target <= timeline()->time) return true;
        // Where this frame began: a long frame may pass the end of the loop in which the panel waits.
        const double now = timeline()->time - engine::Clock::Delta();
        const auto clips = timeline()->object()->AllBelow<PanelClip>();
        return std::ranges::any_of(clips, [&](const auto& other) {
            // Suppose this clip runs from 10 to 12 and jumps to 20, and the player's own panel
            // runs from 11 to 13 and also leads to 20. At 10.1 it starts before 12, ends after 10
            // and leads ahead, so the jump is left to it. A panel without a target counts as
            // leading to 0, which isn't ahead.
            return other != this && other->enabled() && other->IsForPlayer() &&
                   other->start < std::min(End(), target) && start < other->End() &&
                   TargetOf(*other, *other).value_or(0) > now;
        });
    }
    // Only one panel moves the playhead in a frame; the others wait for the next frame.
    void OnFrame() override {
        // Despite its name, the flag is true while a jump is still to be done. The early returns
        // below leave it set, so the request is looked at again in the next frame.
        if (!behaviour || !behaviour->isExecutedJumpFlag) return;
        if (!behaviour->IsForPlayer() && NeedsNoJump()) return;
        std::uint64_t& jumpedIn = SceneOf(*this).jumpedIn;
        const std::uint64_t now = engine::Clock::FrameNumber();
        if (jumpedIn == now) return;
        // Cleared whether or not the jump succeeds, so that a missing marker is reported once and
        // not in each frame.
        behaviour->isExecutedJumpFlag = false;
        if (Jump(*this, *behaviour)) jumpedIn = now;
    }
    void OnClose() override { behaviour.reset(); }
};

struct OpenDialog : PanelClip {
    std::shared_ptr<PanelBehaviour> NewBehaviour() const override {
        return std::make_shared<OpenDialogBehaviour>();
    }
    static void Describe(Class<OpenDialog>& c) {
        DescribeClip(c, "OpenDialog");
        MEMBERS(c, Template, windowName, configID, targetJob, action, markerToJumpTo, markerLabel, timeToJumpTo);
    }
};

struct OpenLoading : PanelClip {
    std::shared_ptr<PanelBehaviour> NewBehaviour() const override {
        return std::make_shared<OpenLoadingBehaviour>();
    }
    static void Describe(Class<OpenLoading>& c) {
        DescribeClip(c, "OpenLoading");
        MEMBERS(c, Template, windowName, configID, action, markerToJumpTo, markerLabel, timeToJumpTo);
    }
};

// The end clip of a cutscene.
struct TimelineDestroy : TimelineClip {
    void OnPlay() override {
        // Only raises a flag on a component that is already there; unlike SceneOf, it adds none.
        if (auto* scene = timeline()->Get<CutsceneEndEvent>()) scene->isOver = true;
    }
    static void Describe(Class<TimelineDestroy>& c) { DescribeClip(c, "TimelineDestroy"); }
};

template <class... Kind>
void Add(engine::Registry& registry) {
    (registry.Add<Kind>(), ...);
}

}  // namespace

bool PanelFields::IsForPlayer() const {
    // A targetJob of 0 means players of every profession.
    return !targetJob || targetJob == PlayerData::Instance()->BaseAttr.Prof();
}

void OpenDialogBehaviour::Describe(Class<OpenDialogBehaviour>& c) {
    c.Name("OpenDialogBehaviour");
    // Members are listed as Field and Method here, not as Template: the objects are created during
    // play and filled from the clip in PanelClip::OnPlay.
    MEMBERS(c, Field, windowName, configID, targetJob, action, markerToJumpTo, markerLabel, timeToJumpTo,
            isExecutedJumpFlag);
    MEMBERS(c, Method, SetJumpToTargetFrame);
}

void OpenLoadingBehaviour::Describe(Class<OpenLoadingBehaviour>& c) {
    c.Name("OpenLoadingBehaviour");
    MEMBERS(c, Field, windowName, configID, action, markerToJumpTo, markerLabel, timeToJumpTo, isExecutedJumpFlag,
            jumpTargetFrame);
    MEMBERS(c, Method, SetJumpToTargetFrame);
}

void RegisterTimelineClips(engine::Registry& registry) {
    registry.Enum<JumpToAction>(
        "JumpToAction", {NAMED(JumpToAction, None, Marker, JumpToTime, JumpToMarker, MarkerAndJumpToMarker)});
    Add<BossNameClip, NpcTalkEventClip, FindActorPlayAnimClip, SetPositoinClip, MoveToClip, SceneObjectMoveToClip,
        Story::SetInStory>(registry);
    Add<AutoCombatAndTask, EnableJoyStickClip, CameraCullingMask, Story::EntityShadow, RequestChangeState,
        JobActivation, PlayAnimation>(registry);
    Add<OpenWindow, CloseWindow, TimeMachineClip, OpenDialog, OpenLoading, TimelineDestroy>(registry);
    // Not clips: these are the objects that PanelClip hands to the panel scripts.
    Add<OpenDialogBehaviour, OpenLoadingBehaviour>(registry);
}
