#include "core/platform_tool.h"
#include "engine/class.h"
#include "platform/gallery_mgr.h"
#include "platform/sdk_mgr.h"

void RegisterPlatform(engine::Registry& registry) {
    registry.Begin<GalleryMgr>("GalleryMgr")
        .Base<engine::Component>()
        .StaticProperty("Instance", &GalleryMgr::Instance);
    registry.Begin<PlatformTool>("PlatformTool")
        .Static("GetConfig", &PlatformTool::GetConfig)
        .Static("GetIPv6", &PlatformTool::GetIPv6);
    registry.Begin<SDKMgr>("SDKMgr")
        .StaticProperty("Instance", &SDKMgr::Instance)
        .Field("bLoginStatus", &SDKMgr::bLoginStatus)
        .Method("ShowExitConfirm", &SDKMgr::ShowExitConfirm)
        .Method("Exit", &SDKMgr::Exit);
}
