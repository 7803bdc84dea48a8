#pragma once
#include "core/event_mgr.h"
#include "core/singleton_component.h"
#include "engine/objects/routine.h"

// Starts the client. A component of the first scene.
class VRN_GameInitEntry : public VRN_SingletonComponent<VRN_GameInitEntry> {
public:
    // Holds the platform's components. The host application finds it by its name.
    static inline engine::Ref<engine::SceneObject> ThirdPartyObj;

    void OnWake() override;
    void Init() override {}
    void OnBegin() override;

    void OnThirdPartyInit(EventArg event);
    void OnInitCallback(bool sucess, const std::string& content);
    void SimulatedEvent();
    void EnterDownload();

    static void Describe(engine::Class<VRN_GameInitEntry>& c);

private:
    void InitSys();
    void InitMgr();
    void InitSDK();
    engine::Routine AwaitChannel();

    bool hasChannel_ = false;
    Listeners events_;
};
