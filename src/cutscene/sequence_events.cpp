// The clips ("events") of sequences. A sequence is a timeline in a scene that plays independently of cutscenes.
#include "actor/actor_object.h"
#include "actor/actor_object_mgr.h"
#include "assets/resource_loader.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "cutscene/story_common_data_pool.h"
#include "cutscene/story_mgr.h"
#include "cutscene/timeline_clips.h"
#include "engine/objects/routine.h"
#include "engine/physics/nav_agent.h"
#include "engine/services/log.h"
#include "navigation/movers/move_base.h"

using engine::Class;
using engine::ClipWrap;
using engine::Ref;
using engine::SceneObject;
using engine::TimelineClip;
using engine::Vec3;

// ---- effects on actors

void StoryCommonDataPool::Init() {
    events_.On(GE_CC_StoryEnd, this, &StoryCommonDataPool::ClearActorEffectRecords);
}

// The earlier effect is destroyed before the entry is overwritten; otherwise it would stay in the
// scene with no record left to remove it by. `effect` must therefore not be the object already
// recorded for this id, or it would be destroyed here.
void StoryCommonDataPool::AddActorEffectRecord(int configId, SceneObject* effect) {
    RemoveActorEffectRecord(configId);
    m_EffectRecords[configId] = effect;
}

void StoryCommonDataPool::RemoveActorEffectRecord(int configId) {
    const auto known = m_EffectRecords.extract(configId);
    if (known && known.mapped()) engine::Destroy(known.mapped().Get());
}

// The map is emptied before the loop starts, so that destroying an effect can't change the
// container being walked through.
void StoryCommonDataPool::ClearActorEffectRecords() {
    for (const auto& [id, effect] : std::exchange(m_EffectRecords, {}))
        if (effect) engine::Destroy(effect.Get());
}

namespace {

// Copies an effect, hangs it on an actor and leaves it there: the clip has no closing step.
// StoryCommonDataPool looks after the effect from then on, and the shared ConfigId is what lets a
// StoryRemoveActorEffect find it.
struct StoryAddActorEffect : TimelineClip {
    Ref<SceneObject> EffectPreloadGo;  // an effect in the sequence itself; null: use the template at `EffectPath`
    std::string EffectPath;
    int ConfigId = 0;
    std::string AttachPath;  // the node below the actor that holds the effect; empty or unknown: the actor itself
    Ref<SceneObject> Effect;

    void OnPlay() override {
        const auto loaded = EffectPreloadGo ? nullptr : CoreEntry::gResLoader()->LoadResource(EffectPath);
        const SceneObject* source = EffectPreloadGo ? EffectPreloadGo.Get() : loaded ? loaded->Root() : nullptr;
        if (!source) return engine::LogError("Effect resource is invalid, path:" + EffectPath);
        CActorObject* actor = CoreEntry::gActorMgr()->GetActorByConfigID(ConfigId);
        if (!actor) return engine::LogError("Effect parent can't find attach path:" + AttachPath);
        engine::Node* place = AttachPath.empty() ? nullptr : actor->node()->Child(AttachPath);
        Effect = engine::Instantiate(source, {.active = true});
        engine::Attach(Effect->node(), place ? place : actor->node());
        // The pool keeps one effect for an id: a second event for the same actor destroys the
        // first effect, even if the two hang on different nodes.
        StoryCommonDataPool::Instance()->AddActorEffectRecord(ConfigId, Effect.Get());
    }
    static void Describe(Class<StoryAddActorEffect>& c) {
        DescribeClip(c, "StoryAddActorEffect");
        MEMBERS(c, Template, EffectPreloadGo, EffectPath, ConfigId, AttachPath);
        MEMBERS(c, Field, Effect);
    }
};

struct StoryRemoveActorEffect : TimelineClip {
    int ConfigId = 0;
    void OnPlay() override { StoryCommonDataPool::Instance()->RemoveActorEffectRecord(ConfigId); }
    static void Describe(Class<StoryRemoveActorEffect>& c) {
        DescribeClip(c, "StoryRemoveActorEffect");
        MEMBERS(c, Template, ConfigId);
    }
};

// ---- the same clips as in cutscenes

struct StoryBossName : BossNameClip {
    static void Describe(Class<StoryBossName>& c) {
        DescribeClip<StoryBossName, BossNameClip>(c, "StoryBossName");
    }
};
struct StoryNpcTalkEvent : NpcTalkEventClip {
    static void Describe(Class<StoryNpcTalkEvent>& c) {
        DescribeClip<StoryNpcTalkEvent, NpcTalkEventClip>(c, "StoryNpcTalkEvent");
    }
};
struct StoryPlayAnim : FindActorPlayAnimClip {
    static void Describe(Class<StoryPlayAnim>& c) {
        DescribeClip<StoryPlayAnim, FindActorPlayAnimClip>(c, "StoryPlayAnim");
    }
};
struct StorySetPositoin : SetPositoinClip {
    void OnPlay() override { Place("直接设置位置，找不到角色 cfgid:{0}"); }
    static void Describe(Class<StorySetPositoin>& c) {
        DescribeClip<StorySetPositoin, SetPositoinClip>(c, "StorySetPositoin");
    }
};
struct SetInStory : Story::SetInStory {
    // Two classes share this short name: `::SetInStory` is the sequence's, `Story::SetInStory` the
    // cutscene's, which is registered as "Story.SetInStory".
    static void Describe(Class<::SetInStory>& c) {
        DescribeClip<::SetInStory, Story::SetInStory>(c, "SetInStory");
    }
};

// Does nothing: only cutscenes can switch the joystick on and off.
struct StoryEnableJoyStick : TimelineClip {
    bool IsEnable = false;
    static void Describe(Class<StoryEnableJoyStick>& c) {
        DescribeClip(c, "StoryEnableJoyStick");
        MEMBERS(c, Template, IsEnable);
    }
};

// ---- walks

// An event that plays again sends its actor off again, but only the first play waits for an arrival.
struct StoryMoveTo : MoveToClip {
    ActorRef actor;
    // The goal on the ground of the latest play. Arrive reads it only after the walk, so a replay
    // also changes what a routine that is already running compares with.
    Vec3 dstPos{0};
    bool waits = false;

    void OnPlay() override {
        CActorObject* walker = Walk();
        if (!walker) return;
        actor = walker;
        dstPos = StoryMgr::OnGround(*DstPos);
        // Arrive reads `actor` and `dstPos`, so both are set first. `waits` is never reset, which
        // keeps it at one routine for this clip.
        if (!std::exchange(waits, true)) Run(Arrive());
        StoryMgr::TellWalk(*this, "starts walking", *walker->object());
    }
    // Polls at the end of each frame until neither path finding nor the mover is busy. Waiting
    // comes before the first test, so the walk has until the end of the frame to begin. The actor
    // is checked after each wait because it may vanish on the way.
    engine::Routine Arrive() {
        do {
            co_await engine::EndOfFrame();
            if (!actor) co_return;
            // `AutoPathFind` is also true while the player's walk waits for the end of a cast.
        } while (actor->AutoPathFind() || VRN_IMoveBase::IsWalking(*actor->object()));
        // For example, an actor that stopped 0.05 from the goal has arrived, while one that
        // stopped 3 away keeps whatever state it has now.
        if (!StoryMgr::IsMoveTo(actor->GetPosition(), dstPos)) co_return;  // it was sent elsewhere, or stopped
        StoryMgr::TellWalk(*this, "has arrived", *actor->object());
        if (auto* agent = actor->Get<engine::NavAgent>()) agent->SetEnabled(false);
        actor->RequestChangeState(NewState(AS_STORY_STAND));
    }
    static void Describe(Class<StoryMoveTo>& c) { DescribeClip<StoryMoveTo, MoveToClip>(c, "StoryMoveTo"); }
};

struct StorySceneObjectMoveTo : SceneObjectMoveToClip {
    static void Describe(Class<StorySceneObjectMoveTo>& c) {
        DescribeClip<StorySceneObjectMoveTo, SceneObjectMoveToClip>(c, "StorySceneObjectMoveTo");
    }
};

struct StorySceneObjectPlayAnimEvent : TimelineClip {
    Ref<SceneObject> AffectedObject;
    // Supplies only a name and a length: the ClipPlayer of AffectedObject must already list a clip
    // of that name, since nothing is added to it here.
    std::shared_ptr<engine::Clip> animationClip;
    ClipWrap wrapMode = ClipWrap::Once;
    float playbackSpeed = 1;

    void OnPlay() override {
        const auto tell = [&](const char* lack) {
            engine::LogInfo(engine::Format("StorySceneObjectPlayAnimEvent on \"{0}\" {1}", object()->name, lack));
        };
        if (!animationClip) return tell("has no animation clip");
        auto* player = AffectedObject ? AffectedObject->Get<engine::ClipPlayer>() : nullptr;
        if (!player) return tell("has no AffectedObject with a ClipPlayer");
        if (!StoryMgr::PlayClip(*player, animationClip->name, wrapMode)) return;
        // Find can't fail here, because PlayClip has just found the same name. The speed is set on
        // the player's own clip and isn't restored afterwards.
        player->Find(animationClip->name)->speed = playbackSpeed;
    }
    // The event lasts as long as its animation, unless that is a loop.
    void OnFrame() override {
        // A clip of 3 seconds at speed 1.5 gives a duration of 2. Zero or negative speed would
        // give an infinite or negative duration, so the event then keeps the one it has.
        if (animationClip && wrapMode != ClipWrap::Loop && playbackSpeed > 0)
            duration = animationClip->length / playbackSpeed;
    }
    static void Describe(Class<StorySceneObjectPlayAnimEvent>& c) {
        DescribeClip(c, "StorySceneObjectPlayAnimEvent");
        MEMBERS(c, Template, AffectedObject, animationClip, wrapMode, playbackSpeed);
    }
};

}  // namespace

// The clip types above are hidden in an unnamed namespace, so a new one has to be added to this
// list to become known to the registry.
void RegisterSequenceEvents(engine::Registry& registry) {
    registry.Add<StoryAddActorEffect>();
    registry.Add<StoryRemoveActorEffect>();
    registry.Add<StoryBossName>();
    registry.Add<StoryNpcTalkEvent>();
    registry.Add<StoryPlayAnim>();
    registry.Add<StorySetPositoin>();
    registry.Add<SetInStory>();
    registry.Add<StoryEnableJoyStick>();
    registry.Add<StoryMoveTo>();
    registry.Add<StorySceneObjectMoveTo>();
    registry.Add<StorySceneObjectPlayAnimEvent>();
}
