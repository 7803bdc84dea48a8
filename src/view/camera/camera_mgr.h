#pragma once
#include "actor/actor_ref.h"
#include "core/event_mgr.h"
#include "engine/objects/routine.h"
#include "engine/show/camera.h"

class CameraFollow;
class EventArg;

// The main camera, and its short moves for stories, `CoreEntry::gCameraMgr()`. A move to an actor only gives the
// scripts the time to show him: GE_TASK_Camera_Focus tells them when; GE_TASK_Camera_end ends it all, also when
// something is missing.
class VRN_CameraMgr : public engine::Component {
public:
    void OnWake() override;
    void OnTick() override;

    engine::Camera* MainCamera();
    static CameraFollow* Follow();  // the mode of the main camera, in ordinary play

    // By configuration id; 0 is the main player.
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
    engine::Ref<engine::Camera> behindPanel;  // switched off until the last full view has gone
    int cameraSpeed = 8;                      // how near the last actor was, for the log
    Listeners events_;
};
