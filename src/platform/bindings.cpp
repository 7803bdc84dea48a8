/*
 * Registers the platform layer's classes, enumerations and number tables with the engine, so that
 * code outside C++ can reach them by name. RegisterPlatform is the entry point and calls
 * RegisterChannel for the login and payment types. Types that have a Describe function are passed
 * to Add, while the members of the others are listed in place after Begin. A member that is
 * missing from these lists isn't exposed by them, even if it is public in C++.
 */
#include "core/platform_tool.h"
#include "engine/objects/class.h"
#include "platform/event_logger_mgr.h"
#include "platform/gallery_mgr.h"
#include "platform/iap_mgr.h"
#include "platform/numbers.h"
#include "platform/platform_agent.h"
#include "platform/qvel_sdk.h"

using engine::Class;

void GalleryMgr::Describe(Class<GalleryMgr>& c) {
    c.Name("GalleryMgr").Base<engine::Component>();
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Method, Init, OpenPhotoAlbums, OpenCamera, UploadImage, OnUploadImage, DownloadImage,
            OnDownloadImage);
    // Registered apart from the script methods, because the host calls it with the path of the
    // picked picture.
    MEMBERS(c, HostMethod, Message);
}

// The host application calls these methods by name.
void VRN_QvelSDK::Describe(Class<VRN_QvelSDK>& c) {
    c.Name("VRN_QvelSDK").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Method, InitCallback, LoginCallback, LogoutCallback, PayCallback, ExitCallback);
}
void VRN_IAPMgr::Describe(Class<VRN_IAPMgr>& c) {
    c.Name("VRN_IAPMgr").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Method, IAPPayCallback);
}

// SDKMgr and IThirdPartySDK share most method names but not all: the login check is IsSDKLogin on
// the first and IsLogin on the second.
static void RegisterChannel(engine::Registry& registry) {
    auto front = registry.Begin<SDKMgr>("SDKMgr");
    MEMBERS(front, StaticProperty, Instance);
    MEMBERS(front, Property, SDKType);
    MEMBERS(front, Field, bLoginStatus, IsSDK, clickTime, bFirstEnter);
    MEMBERS(front, Method, Init, Login, Logout, SetExtData, EnterUserCenter, Pay, Exit, GetExtName, IsSDKLogin,
            ShowExit, ShowExitConfirm, IsShowCF, ShowCFPanel, ShowCFFloat, HideCFFloat, TrackRechargeSuccessEvent);
    auto sdk = registry.Begin<IThirdPartySDK>("IThirdPartySDK");
    MEMBERS(sdk, Method, Init, Login, TokenExpire, Logout, Pay, Exit, SetExtData, ReleaseResource, GetExtName,
            EnterUserCenter, IsLogin, ShowExit, ShowExitConfirm, IsShowCF, ShowCFPanel, ShowCFFloat, HideCFFloat);
    using P = ThirdParty_ParamType;
    // TP_TIMPSTAMP and TP_TIMESTAMP are separate enumerators, so neither spelling can stand in for
    // the other.
    registry.Enum<P>("ThirdParty_ParamType",
                     {NAMED(P, TP_UID, TP_TOKEN, TP_PLATFORM, TP_CHANNEL, TP_EXT, TP_TIMPSTAMP, TP_SIGN, TP_PARAM,
                            TP_TIMESTAMP, TP_DEVICEID, TP_PACKETNAME, UUID)});
    registry.Enum<Submit_Type>("Submit_Type", {NAMED(Submit_Type, ST_REGISTER, ST_LOGIN, ST_CREATE, ST_ENTER_GAME,
                                                     ST_LV, ST_TUTORIAL_FINISH, ST_ENTER_SCENE, ST_EXIT)});
    registry.Add<VRN_QvelSDK>();
    registry.Add<VRN_IAPMgr>();
}

void RegisterPlatform(engine::Registry& registry) {
    registry.Add<GalleryMgr>();
    registry.Add<EventLoggerMgr>();
    auto tool = registry.Begin<PlatformTool>("PlatformTool");
    MEMBERS(tool, Static, GetConfig, GetIPv6, GetBatteryLevel, GetNetState, GetNetDelay, Restart);
    // The identifiers must match the C++ members as spelled, including GetDeveiceId and
    // GetSystemVerison.
    auto agent = registry.Begin<PlatformAgent>("PlatformAgent");
    MEMBERS(agent, Static, GetConfig, GetBatteryLevel, GetBrand, GetModel, GetSecureID, GetDeveiceId, GetMac,
            GetDeveiceName, GetSystemVerison, GetSystemName, GetDeviceModel, GetDeveicType);
    RegisterChannel(registry);
// The include takes its table from NUMBERS, so the macro has to be defined before it.
#define NUMBERS "platform/numbers.def"
#include "core/describe_numbers.inc"
}
