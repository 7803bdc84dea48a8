#include "engine/class.h"
#include "view/camera_mgr.h"
#include "view/free_camera_mgr.h"

void RegisterLooks(engine::Registry& registry);

void RegisterView(engine::Registry& registry) {
    RegisterLooks(registry);
    registry.Begin<VRN_CameraMgr>("VRN_CameraMgr")
        .Base<engine::Component>()
        .Property("MainCamera", &VRN_CameraMgr::MainCamera);
    auto freeCameraMgr = registry.Begin<FreeCameraMgr>("FreeCameraMgr");
    MEMBERS(freeCameraMgr, StaticProperty, Instance);
    MEMBERS(freeCameraMgr, Method, Init);
}
