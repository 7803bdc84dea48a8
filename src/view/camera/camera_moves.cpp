// Moves of the main camera that scripts start in story scenes.
#include <cmath>

#include "actor/actor_object_mgr.h"
#include "actor/kinds/player_object.h"
#include "actor/states/states_short.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "view/camera/camera_follow.h"
#include "view/camera/camera_mgr.h"

using engine::Routine;
using engine::Seconds;

namespace {

ActorRef FindActor(int id) {
    CActorObject* actor = CoreEntry::gActorMgr()->GetActorByConfigID(id);
    if (!actor) LogMgr::LogError("找不到怪物ID：{0}", id);
    return actor;
}

// Ends the actor's entrance state early, if it has one. The cast to a reference throws when the
// state is of another class; the error is logged and the move goes on.
void EndEntrance(CActorObject& actor) {
    IActorState* state = actor.GetActorState(AS_ENTER);
    if (!state) return;
    try {
        dynamic_cast<VRN_EnterState&>(*state).EndEnterStateFromCamera(&actor);
    } catch (const std::exception& error) {
        LogMgr::LogError("{0}", error.what());
    }
}

// Checks ten times a second and logs `line` each time. The text is taken by value, so the routine
// owns it while it is suspended.
Routine WaitForScene(std::string line) {
    while (!CoreEntry::flags.bLoadSceneComplete) {
        LogMgr::Log("{0}", line);
        co_await Seconds(0.1);
    }
}

}  // namespace

Routine VRN_CameraMgr::_moveToTarget(int resID) {
    co_await WaitForScene("_moveToTarget 等待场景加载完才播boss 动画 ");
    const ActorRef actor = FindActor(resID);
    if (!actor) {
        Fire(GE_TASK_Camera_end);
        co_return;
    }
    EndEntrance(*actor.Get());
    co_await Focus(actor);
}

Routine VRN_CameraMgr::_FastMoveToTarget(int cfgID) {
    if (const ActorRef actor = FindActor(cfgID)) co_await Focus(actor);
}

Routine VRN_CameraMgr::Focus(ActorRef actor) {
    // Asked anew after each wait, since the actor or the follow camera may vanish in between. If
    // either does, the remaining waits are skipped and the end event is fired.
    const auto there = [&] { return actor && Follow(); };
    if (there()) co_await Seconds(0.6);
    if (there()) {
        const float way = Follow()->getDistance(*actor->node());
        // An actor 7 away gives 4, one 15 away gives 6. From 20 on, the value of an earlier move
        // stays.
        if (way < 20) cameraSpeed = way < 10 ? 4 : 6;
        LogMgr::Log("镜头速度调整为:{0}", cameraSpeed);
        co_await Seconds(1.9);
    }
    Fire(there() ? GE_TASK_Camera_Focus : GE_TASK_Camera_end);
}

// Returns the camera to the height, distance and angle of its start, within half a second.
Routine VRN_CameraMgr::_moveToPlayer() {
    // Held as a reference, not as a plain pointer, so that each check after a wait notices when
    // the camera is gone.
    const auto follow = engine::Ref(Follow());
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    if (follow && player) {
        follow->m_target = player->node();
        co_await Seconds(0.1);
    }
    if (follow && player) {
        constexpr float kSeconds = 0.5f;
        const float height = follow->m_height, distance = follow->m_distance;
        // Brings the angle into the range from -180 to below 180, so that whole turns aren't
        // unwound: 560 becomes 200 and then -160, and -200 becomes 160.
        const float turned = std::fmod(follow->m_rotationAngle, 360.0f);
        const float angle = turned >= 180 ? turned - 360 : turned < -180 ? turned + 360 : turned;
        const auto blend = [&](float t) {
            follow->SetHeight(height + (CameraFollow::CurHeight - height) * t);
            follow->SetDistance(distance + (follow->m_initDistance - distance) * t);
            follow->SetRotationY(angle + (CameraFollow::CurRotationAngle - angle) * t);
        };
        for (float time = 0; time < kSeconds && follow; time += float(engine::Clock::Delta())) {
            blend(time / kSeconds);
            co_await engine::NextFrame();
        }
        // The last blended frame usually falls short of the goal, for example at 0.48 of 0.5
        // seconds, which is 96 percent. So the exact values are set once more.
        if (follow) {
            follow->SetHeight(CameraFollow::CurHeight);
            follow->SetDistance(follow->m_initDistance);
            follow->SetRotationY(CameraFollow::CurRotationAngle);
            co_await Seconds(0.1);
        }
    }
    Fire(GE_TASK_Camera_end);
}

Routine VRN_CameraMgr::_bossEnter(int) {
    co_await WaitForScene("等待场景加载完才播boss 动画 ");
    co_await Seconds(0.5);
}
