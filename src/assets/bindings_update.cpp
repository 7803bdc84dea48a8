#include "assets/update_driver.h"
#include "assets/update_settings.h"
#include "engine/objects/class.h"

using engine::Class;

void UpSetting::Describe(Class<UpSetting>& c) {
    c.Name("UpSetting").Base<CommonSetting>();
    MEMBERS(c, StaticProperty, Instance);
}

namespace {
ABCommon& Common() { return *ABCommon::Instance(); }
using ScriptBundles = std::unordered_map<std::string, std::shared_ptr<engine::ScriptTable>>;
}  // namespace

void ABCommon::Describe(Class<ABCommon>& c) {
    c.Name("ABCommon");
    MEMBERS(c, StaticField, NewPkgVersion, RootUrlVersion, RootUrlVersionFileName, ForceVersionFileName,
            IsEnableCDNFlag, CDNFlagContent, RootUrlCDNFlagFileName, StreamPath);
    MEMBERS(c, StaticProperty, RootUrl, RemoteUrl, ResVersion, LocalVersion, ForceVersion);
    c.StaticProperty("LocalVersionFilePath", [] { return Common().LocalVersionFilePath().string(); });
    c.StaticProperty("ForceVersionFilePath", [] { return Common().ForceVersionFilePath().string(); });
    c.StaticProperty("ABListPath", [] { return Common().ABListPath().string(); });
    c.StaticProperty("LocalListPath", [] { return Common().LocalListPath().string(); });
    c.StaticProperty("RootDir", [] { return Common().RootDir().string() + "/"; });
    c.Static("WriteLocalVersion", [](const std::string& version) { Common().WriteLocalVersion(version); });
    c.Static("WriteForceVersion", [](const std::string& version) { Common().WriteForceVersion(version); });
    MEMBERS(c, Static, GetRandomUrl);
    c.Static("GetAllDependencies", [](const ScriptBundles& allDict, const std::string& bundleName) {
        BundleMap bundles;
        for (const auto& [name, bundle] : allDict)
            bundles[name] = {name, bundle->Get("Depends").As<std::vector<std::string>>()};
        return ABCommon::GetAllDependencies(bundles, bundleName);
    });
    c.Static("GetVersion", [](TextDownloadHandler callback) { Common().GetVersion(callback); });
}

void ABUpdateMgr::Describe(Class<ABUpdateMgr>& c) {
    c.Name("ABUpdateMgr");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Method, BeginUpdate, OnDownLoadVersion, CompareFile, ConfirmUpdate, UpdateProgress,
            GetTotalDownloadSize, GetCurrentDownloadSize, GetTotalDownloadNum, GetCurrentDownloadNum, IsPause,
            SetPause, SetContinue, TopDownloadAsset);
}

void VRN_ABPacketData::Describe(Class<VRN_ABPacketData>& c) {
    c.Name("VRN_ABPacketData");
    MEMBERS(c, Field, PacketName, Version, Level, PacketId, PacketSize, Files);
}

void RegisterAssetUpdate(engine::Registry& registry) {
    registry.Add<UpSetting>();
    registry.Add<ABCommon>();
    registry.Add<ABUpdateMgr>();
    registry.Add<VRN_ABPacketData>();
}
