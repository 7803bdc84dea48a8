#include "assets/package_cache.h"

#include <algorithm>

#include "assets/atlas_manager.h"
#include "assets/update_driver.h"
#include "assets/update_settings.h"
#include "core/log_mgr.h"
#include "core/missing_content.h"
#include "engine/objects/frame.h"
#include "engine/services/files.h"

using engine::AssetKind;
using engine::Format;
using engine::Package;
using engine::Shared;

namespace {

constexpr double kLoadWait = 0.2;   // seconds between checks for missing files
constexpr double kFreshTime = 1;    // seconds; packages used more recently stay open when the map changes
constexpr double releaseTime = 60;  // seconds between checks for unused packages
constexpr double maxStayTime = 300;

bool HasFile(const std::string& bundleName) { return ABCommon::Instance()->HasFile(bundleName); }

std::string BundleNameOf(const std::string& resPath, AssetKind resType, bool isScene) {
    if (isScene) return Format("assets/{0}.scene", engine::ToLower(resPath));
    return Format("assets/resources/{0}{1}", engine::ToLower(resPath), ABMgr::GetAssetBundleName(resType));
}

std::shared_ptr<Shared> LoadBuiltin(const std::string& resPath, AssetKind resType, bool isScene) {
    if (isScene) return nullptr;
    auto asset = engine::Assets::Builtin(resPath, resType);
    if (!asset && LogMgr::isDebug()) TellMissing(Format("no file {0}", resPath));
    return asset;
}

// Loads the first asset in the package whose name contains the last part of the path. Returns null for scenes,
// which the engine reads itself.
std::shared_ptr<Shared> LoadFrom(Package& bundle, const std::string& resPath, AssetKind resType, bool isScene) {
    if (isScene) return nullptr;
    const std::string part = engine::ToLower(resPath.substr(resPath.rfind('/') + 1));
    const auto& names = bundle.Names();
    const auto name = std::ranges::find_if(names, [&](const auto& n) { return n.find(part) != n.npos; });
    return name == names.end() ? nullptr : bundle.Load(*name, resType);
}

// Returns true when the package contains an asset with the package's own name and kind. One wrong byte in the
// table of contents changes these. False doesn't prove any damage, because publishers may use other names: so
// `ABUpdateMgr::TellFault` also compares the file's digest before it replaces the package.
bool HoldsItsAsset(const Package& bundle, const std::string& bundleName) {
    return std::ranges::count(bundle.Names(), bundleName) > 0 &&
           bundleName.ends_with(ExtensionOf(bundle.KindOf(bundleName)));
}

}  // namespace

// ---- VRN_ABLoader: the open packages -----------------------------------------------------------------------

void VRN_ABLoader::UpdateABManifest() {
    abDepends.clear();
    allDict.clear();
    try {
        for (auto& config :
             JsonTool::LoadAllABConfig<AssetBundleConfigSimple>(ABCommon::Instance()->ABListPath())) {
            const std::string name = config.RelativePath;
            if (name.empty() || !allDict.emplace(name, std::move(config)).second) return;
        }
        UpdateABIgnoreSet();
    } catch (const std::exception&) {
        // Treat an unreadable list like a missing one: use the built-in resources.
    }
}

void VRN_ABLoader::UpdateABIgnoreSet() {
    constexpr const char* kMainScreen[] = {"activitybar", "batterynet",    "chatinfo",
                                           "functionbar", "playerinfo",    "pagerechargeentry",
                                           "rightbar",    "skilluiparent", "taskandteam"};
    std::vector<std::string> users;
    for (const char* part : kMainScreen)
        users.push_back(Format("assets/resources/ui/templates/uimain/{0}.sceneobject", part));
    for (const std::string& panel : PanelsToPreload())
        users.push_back(BundleNameOf(panel, AssetKind::Template, false));

    abIgnoreDict.clear();
    for (const std::string& user : users)
        if (auto* needed = GetAllDependencies(user)) abIgnoreDict.insert(needed->begin(), needed->end());
}

const std::vector<std::string>* VRN_ABLoader::GetAllDependencies(const std::string& bundleName) {
    if (auto known = abDepends.find(bundleName); known != abDepends.end()) return &known->second;
    auto found = ABCommon::GetAllDependencies(allDict, bundleName);
    return found ? &abDepends.emplace(bundleName, std::move(*found)).first->second : nullptr;
}

std::shared_ptr<Package> VRN_ABLoader::GetAssetBundle(const std::string& bundlePath) {
    auto open = abLoadDict.find(bundlePath);
    Record record = open != abLoadDict.end() ? open->second : LoadAssetBundle(bundlePath);
    UpdateUsedTime(bundlePath);
    return record ? record->mAssetBundle : nullptr;
}

VRN_ABLoader::Record VRN_ABLoader::LoadAssetBundle(const std::string& bundlePath) {
    if (!HasFile(bundlePath)) {
        ABUpdateMgr::Instance()->TellLost(bundlePath);
        return nullptr;
    }
    std::vector<std::string> needed;
    if (auto* known = GetAllDependencies(bundlePath)) needed = *known;
    for (const std::string& name : needed) {
        if (!abLoadDict.contains(name) && !Open(name)) return nullptr;
        UpdateUsedTime(name);
    }
    return Open(bundlePath, std::move(needed));
}

// Treats a damaged file like a missing one. `Package::Open` has already logged it.
VRN_ABLoader::Record VRN_ABLoader::Open(const std::string& bundleName, std::vector<std::string> dependencies) {
    auto bundle = HasFile(bundleName) ? Package::Open(*ABCommon::Instance()->FileOf(bundleName)) : nullptr;
    if (!bundle) {
        ABUpdateMgr::Instance()->TellLost(bundleName);
        return nullptr;
    }
    if (!HoldsItsAsset(*bundle, bundleName)) ABUpdateMgr::Instance()->TellFault(bundleName);
    auto record = std::make_shared<VRN_AssetBundleData>(
        VRN_AssetBundleData{bundleName, std::move(bundle), engine::Clock::RealTime(), std::move(dependencies),
                            IsABIgnore(bundleName)});
    abLoadDict[bundleName] = record;
    return record;
}

engine::Routine VRN_ABLoader::GetAssetBundleAsync(std::shared_ptr<VRN_ABLoader> self, std::string bundlePath,
                                                  PackageHandler callback) {
    Record record;
    if (auto open = self->abLoadDict.find(bundlePath); open != self->abLoadDict.end()) {
        record = open->second;
    } else {
        RecordHandler keep = [&record](Record opened) { record = std::move(opened); };
        engine::Routine load = LoadAssetBundleAsync(self, bundlePath, keep);
        co_await std::move(load);
    }
    self->UpdateUsedTime(bundlePath);
    callback(record ? record->mAssetBundle : nullptr);
}

engine::Routine VRN_ABLoader::LoadAssetBundleAsync(std::shared_ptr<VRN_ABLoader> self, std::string bundlePath,
                                                   RecordHandler callback) {
    auto* needed = self->GetAllDependencies(bundlePath);
    auto fetchable = [&](const std::string& name) {
        return self->abLoadDict.contains(name) || self->allDict.contains(name);
    };
    if (!needed || !std::all_of(needed->begin(), needed->end(), fetchable)) {
        callback(nullptr);
        co_return;
    }
    std::vector<std::string> missing = self->GetUnfinishAssetBundles(bundlePath);
    std::erase_if(missing, [&](const std::string& name) { return self->abLoadDict.contains(name); });
    for (const std::string& name : missing) ABUpdateMgr::Instance()->TellLost(name);
    while (!missing.empty()) {
        co_await engine::Seconds(kLoadWait);
        std::erase_if(missing, HasFile);
    }
    // Another load may have opened the package in the meantime.
    auto open = self->abLoadDict.find(bundlePath);
    Record record = open != self->abLoadDict.end() ? open->second : self->LoadAssetBundle(bundlePath);
    callback(record);
}

void VRN_ABLoader::UpdateUsedTime(const std::string& bundleName) {
    auto open = abLoadDict.find(bundleName);
    if (open == abLoadDict.end()) return;
    const double now = engine::Clock::RealTime();
    open->second->mLastUsedTime = now;
    for (const std::string& name : open->second->mDependABs)
        if (auto needed = abLoadDict.find(name); needed != abLoadDict.end()) needed->second->mLastUsedTime = now;
}

std::vector<std::string> VRN_ABLoader::GetUnfinishAssetBundles(const std::string& bundlePath) {
    std::vector<std::string> missing;
    if (!allDict.contains(bundlePath)) return missing;
    if (!HasFile(bundlePath)) missing.push_back(bundlePath);
    if (auto* needed = GetAllDependencies(bundlePath))
        for (const std::string& name : *needed)
            if (!HasFile(name)) missing.push_back(name);
    return missing;
}

int VRN_ABLoader::GetAssetBundleReadyNum(const std::vector<std::string>& abNames) const {
    return int(std::count_if(abNames.begin(), abNames.end(), HasFile));
}

bool VRN_ABLoader::CheckAssetBundle(const std::string& bundlePath) {
    const auto missing = GetUnfinishAssetBundles(bundlePath);
    for (const std::string& name : missing) ABUpdateMgr::Instance()->TopDownloadAsset(name);
    return !missing.empty();
}

void VRN_ABLoader::ReleaseAllAssetBundle(bool force) {
    if (force)
        abLoadDict.clear();
    else
        CloseIdle(kFreshTime);
}

void VRN_ABLoader::CloseIdle(double seconds) {
    const double now = engine::Clock::RealTime();
    std::erase_if(abLoadDict, [&](const auto& open) {
        return now - open.second->mLastUsedTime > seconds && !open.second->mIsIgnore;
    });
}

engine::Routine VRN_ABLoader::ReleaseUnusedAssetBundle(std::shared_ptr<VRN_ABLoader> self) {
    while (true) {
        co_await engine::Seconds(releaseTime);
        self->CloseIdle(maxStayTime);
    }
}

// ---- ABMgr: loading by resource path -----------------------------------------------------------------------

void ABMgr::Init() {
    // Set the member first: reading the list calls the panel manager, which may load assets through ABMgr.
    mABDependsLoader = std::make_shared<VRN_ABLoader>();
    mABDependsLoader->UpdateABManifest();
    engine::Assets::packageFault = [](const std::string& file) {
        const auto name = std::filesystem::path(file).lexically_relative(ABCommon::Instance()->RootDir());
        ABUpdateMgr::Instance()->TellFault(name.generic_string());
    };
    engine::OnResetSingles([] { engine::Assets::packageFault = nullptr; });
}

void ABMgr::TellFault(const std::string& resPath, AssetKind resType) {
    if (!IsTestMode()) ABUpdateMgr::Instance()->TellFault(BundleNameOf(resPath, resType, false));
}

bool ABMgr::IsTestMode() {
    static std::optional<bool> mIsTestMode;
    if (!mIsTestMode) {
        mIsTestMode = UpSetting::Instance()->GetBoolValue("IsTestMode");
        engine::OnResetSingles([] { mIsTestMode.reset(); });
    }
    return *mIsTestMode;
}

std::shared_ptr<Shared> ABMgr::Load(const std::string& resPath, AssetKind resType, bool isScene) {
    if (!IsTestMode())
        if (auto bundle = mABDependsLoader->GetAssetBundle(BundleNameOf(resPath, resType, isScene)))
            return LoadFrom(*bundle, resPath, resType, isScene);
    return LoadBuiltin(resPath, resType, isScene);
}

engine::Routine ABMgr::LoadAsync(const std::string& resPath, AssetKind resType, bool isScene,
                                 ResourceAsyncHandler callback) {
    if (!IsTestMode()) LogMgr::ConsoleLog("ABMgr.LoadAsync " + BundleNameOf(resPath, resType, isScene));
    return StartLoad(resPath, resType, isScene, std::move(callback));
}

engine::Routine ABMgr::StartLoad(std::string resPath, AssetKind resType, bool isScene,
                                 ResourceAsyncHandler callback) {
    std::shared_ptr<Package> bundle;
    if (!IsTestMode()) {
        VRN_ABLoader::PackageHandler keep = [&bundle](std::shared_ptr<Package> opened) {
            bundle = std::move(opened);
        };
        engine::Routine open = VRN_ABLoader::GetAssetBundleAsync(Instance()->mABDependsLoader,
                                                                 BundleNameOf(resPath, resType, isScene), keep);
        co_await std::move(open);
    }
    if (!callback) co_return;
    const std::shared_ptr<Shared> asset =
        bundle ? LoadFrom(*bundle, resPath, resType, isScene) : LoadBuiltin(resPath, resType, isScene);
    callback(bundle != nullptr, asset);
}

bool ABMgr::TemplateIsReady(const std::string& resPath) {
    return GetTemplateUnfinishAssetBundles(resPath).empty();
}
bool ABMgr::SceneIsReady(const std::string& resPath) { return GetSceneUnfinishAssetBundles(resPath).empty(); }

std::vector<std::string> ABMgr::GetTemplateUnfinishAssetBundles(const std::string& resPath) {
    if (IsTestMode()) return {};
    return mABDependsLoader->GetUnfinishAssetBundles(BundleNameOf(resPath, AssetKind::Template, false));
}
std::vector<std::string> ABMgr::GetSceneUnfinishAssetBundles(const std::string& resPath) {
    if (IsTestMode()) return {};
    return mABDependsLoader->GetUnfinishAssetBundles(BundleNameOf(resPath, AssetKind::Scene, true));
}
int ABMgr::GetReadyNum(const std::vector<std::string>& abNames) {
    return mABDependsLoader->GetAssetBundleReadyNum(abNames);
}
bool ABMgr::CheckAssetDownloaded(const std::string& resPath, AssetKind resType, bool isScene) {
    return !IsTestMode() && mABDependsLoader->CheckAssetBundle(BundleNameOf(resPath, resType, isScene));
}

void ABMgr::ReleaseAllAssetBundle(bool force) {
    if (AtlasManager::Exists()) AtlasManager::Instance()->ClearCache();
    mABDependsLoader->ReleaseAllAssetBundle(force);
}

void ABMgr::UpdateBundleConfigData() {
    mABDependsLoader->UpdateABManifest();
    ReleaseAllAssetBundle(true);
}
