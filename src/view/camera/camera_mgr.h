#pragma once
#include "actor/actor_ref.h"
#include "core/event_mgr.h"
#include "engine/objects/routine.h"
#include "engine/show/camera.h"

class CameraFollow;
class EventArg;

// Manages the main camera, as `CoreEntry::gCameraMgr()`. A "move" to an actor doesn't move the camera: it
// waits 2.5 seconds and fires GE_TASK_Camera_Focus, so that the scripts can show the actor. If the actor or the
// follow camera is missing, it fires GE_TASK_Camera_end instead; only `FastMoveToTarget` fires nothing for an
// unknown id. The move back to the player always ends with GE_TASK_Camera_end.
class VRN_CameraMgr : public engine::Component {
public:
    void OnWake() override;
    void OnTick() override;

    engine::Camera* MainCamera();
    static CameraFollow* Follow();  // null unless the main camera is in the mode of ordinary play

    // `resID` is the actor's configuration id; 0 is the local player.
    void moveToTarget(int resID) { Run(_moveToTarget(resID)); }
    void FastMoveToTarget(int resID) { Run(_FastMoveToTarget(resID)); }
    void moveToPlayer() { Run(_moveToPlayer()); }
    engine::Routine _moveToTarget(int resID);
    engine::Routine _FastMoveToTarget(int cfgID);
    engine::Routine _moveToPlayer();
    engine::Routine _bossEnter(int resID);

    static void Describe(engine::Class<VRN_CameraMgr>& c);

private:
    void OnPanelShown(EventArg event);
    void OnPanelHidden(EventArg event);
    engine::Routine Focus(ActorRef actor);

    engine::Ref<engine::Camera> mainCamera;
    engine::Ref<engine::Camera> behindPanel;  // switched off until the last full-screen panel closes
    int cameraSpeed = 8;                      // lowered by a "move" to an actor nearby; only written to the log
    Listeners events_;
};
