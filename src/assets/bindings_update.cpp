#include "assets/update_driver.h"
#include "assets/update_settings.h"
#include "engine/class.h"
#include "start/code_module.h"
#include "start/update_screens.h"

using engine::Class;

void UpSetting::Describe(Class<UpSetting>& c) {
    c.Name("UpSetting").Base<CommonSetting>().StaticProperty("Instance", &UpSetting::Instance);
}

namespace {
ABCommon& Common() { return *ABCommon::Instance(); }
using ScriptBundles = std::unordered_map<std::string, std::shared_ptr<engine::ScriptTable>>;
}  // namespace

// A property of the scripts' static class over a member of the one instance.
#define VALUE(name)                           \
    c.StaticProperty(                         \
        #name, +[] { return Common().name; }, \
        +[](std::decay_t<decltype(Common().name)> v) { Common().name = std::move(v); })
#define TEXT(name)    \
    c.StaticProperty( \
        #name, +[] { return Common().name(); })
#define PATH(name)    \
    c.StaticProperty( \
        #name, +[] { return Common().name().string(); })

void ABCommon::Describe(Class<ABCommon>& c) {
    c.Name("ABCommon");
    VALUE(NewPkgVersion);
    VALUE(RootUrlVersion);
    VALUE(RootUrlVersionFileName);
    VALUE(ForceVersionFileName);
    VALUE(IsEnableCDNFlag);
    VALUE(CDNFlagContent);
    VALUE(RootUrlCDNFlagFileName);
    VALUE(StreamPath);
    TEXT(RootUrl);
    TEXT(RemoteUrl);
    TEXT(ResVersion);
    TEXT(LocalVersion);
    TEXT(ForceVersion);
    PATH(LocalVersionFilePath);
    PATH(ForceVersionFilePath);
    PATH(ABListPath);
    PATH(LocalListPath);
    c.StaticProperty(
        "RootDir", +[] { return Common().RootDir().string() + "/"; });
    c.Static(
        "WriteLocalVersion", +[](const std::string& version) { Common().WriteLocalVersion(version); });
    c.Static(
        "WriteForceVersion", +[](const std::string& version) { Common().WriteForceVersion(version); });
    c.Static("GetRandomUrl", &ABCommon::GetRandomUrl);
    c.Static(
        "GetAllDependencies", +[](const ScriptBundles& allDict, const std::string& bundleName) {
            BundleMap bundles;
            for (const auto& [name, bundle] : allDict)
                bundles[name] = {name, bundle->Get("Depends").As<std::vector<std::string>>()};
            return ABCommon::GetAllDependencies(bundles, bundleName);
        });
    c.Static(
        "GetVersion", +[](TextDownloadHandler callback) { Common().GetVersion(callback); });
}
#undef VALUE
#undef TEXT
#undef PATH

void ABUpdateMgr::Describe(Class<ABUpdateMgr>& c) {
    c.Name("ABUpdateMgr").StaticProperty("Instance", &ABUpdateMgr::Instance);
    c.Method("BeginUpdate", &ABUpdateMgr::BeginUpdate)
        .Method("OnDownLoadVersion", &ABUpdateMgr::OnDownLoadVersion);
    c.Method("CompareFile", &ABUpdateMgr::CompareFile).Method("ConfirmUpdate", &ABUpdateMgr::ConfirmUpdate);
    c.Method("UpdateProgress", &ABUpdateMgr::UpdateProgress);
    c.Method("GetTotalDownloadSize", &ABUpdateMgr::GetTotalDownloadSize);
    c.Method("GetCurrentDownloadSize", &ABUpdateMgr::GetCurrentDownloadSize);
    c.Method("GetTotalDownloadNum", &ABUpdateMgr::GetTotalDownloadNum);
    c.Method("GetCurrentDownloadNum", &ABUpdateMgr::GetCurrentDownloadNum);
    c.Method("IsPause", &ABUpdateMgr::IsPause).Method("SetPause", &ABUpdateMgr::SetPause);
    c.Method("SetContinue", &ABUpdateMgr::SetContinue).Method("TopDownloadAsset", &ABUpdateMgr::TopDownloadAsset);
}

void VRN_ABPacketData::Describe(Class<VRN_ABPacketData>& c) {
    c.Name("VRN_ABPacketData").Field("PacketName", &VRN_ABPacketData::PacketName);
    c.Field("Version", &VRN_ABPacketData::Version).Field("Level", &VRN_ABPacketData::Level);
    c.Field("PacketId", &VRN_ABPacketData::PacketId).Field("PacketSize", &VRN_ABPacketData::PacketSize);
    c.Field("Files", &VRN_ABPacketData::Files);
}

void VRN_UIUpdateTip::Describe(Class<VRN_UIUpdateTip>& c) {
    c.Name("VRN_UIUpdateTip").Base<engine::Component>();
    c.Template("DesLabel", &VRN_UIUpdateTip::DesLabel).Template("TipsLabel", &VRN_UIUpdateTip::TipsLabel);
    c.Template("SureBtn", &VRN_UIUpdateTip::SureBtn).Template("CancelBtn", &VRN_UIUpdateTip::CancelBtn);
    c.Template("CloselBtn", &VRN_UIUpdateTip::CloselBtn);
}

void VRN_UIUpdate::Describe(Class<VRN_UIUpdate>& c) {
    c.Name("VRN_UIUpdate").Base<engine::Component>();
    c.Template("Progress", &VRN_UIUpdate::Progress).Template("mUILabel", &VRN_UIUpdate::mUILabel);
    c.Template("mAssetUpdateUIMsgTips", &VRN_UIUpdate::mAssetUpdateUIMsgTips);
}

void VRN_UIDllUpdate::Describe(Class<VRN_UIDllUpdate>& c) {
    c.Name("VRN_UIDllUpdate").Base<engine::Component>();
    c.Template("Progress", &VRN_UIDllUpdate::Progress).Template("TipText", &VRN_UIDllUpdate::TipText);
    c.Template("DialogGo", &VRN_UIDllUpdate::DialogGo).Template("OKButton", &VRN_UIDllUpdate::OKButton);
    c.Template("dllFileName", &VRN_UIDllUpdate::dllFileName);
}

void RegisterAssetUpdate(engine::Registry& registry) {
    registry.Add<UpSetting>();
    registry.Add<ABCommon>();
    registry.Add<ABUpdateMgr>();
    registry.Add<VRN_ABPacketData>();
    registry.Add<VRN_UIUpdateTip>();
    registry.Add<VRN_UIUpdate>();
    registry.Add<VRN_UIDllUpdate>();
}
