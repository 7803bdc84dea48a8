#include "core/platform_tool.h"
#include "engine/objects/class.h"
#include "platform/gallery_mgr.h"
#include "platform/sdk_mgr.h"

void RegisterPlatform(engine::Registry& registry) {
    registry.Begin<GalleryMgr>("GalleryMgr")
        .Base<engine::Component>()
        .StaticProperty("Instance", &GalleryMgr::Instance);
    auto platformTool = registry.Begin<PlatformTool>("PlatformTool");
    MEMBERS(platformTool, Static, GetConfig, GetIPv6);
    auto sDKMgr = registry.Begin<SDKMgr>("SDKMgr");
    MEMBERS(sDKMgr, StaticProperty, Instance);
    MEMBERS(sDKMgr, Field, bLoginStatus);
    MEMBERS(sDKMgr, Property, SDKType);
    MEMBERS(sDKMgr, Method, ShowExitConfirm, Exit);
}
