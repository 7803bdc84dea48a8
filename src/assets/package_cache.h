#pragma once
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "assets/bundle_list.h"
#include "engine/objects/routine.h"
#include "engine/objects/single.h"
#include "engine/services/assets.h"
#include "engine/services/package.h"

// Loads assets. Each asset has its own package, named after the asset's path:
// "assets/resources/ui/atlas/itemico.sceneobject". The update downloads packages into the content folder. Assets
// without a downloaded package come from the resources packed with the application. Main thread only.

// Called when an asynchronous load ends. `isBunlde`: the asset came from a package. `o`: the asset; null for
// scenes and missing assets.
using ResourceAsyncHandler = engine::Delegate<void(bool isBunlde, std::shared_ptr<engine::Shared> o)>;

// An open package.
struct VRN_AssetBundleData {
    std::string mPath;
    std::shared_ptr<engine::Package> mAssetBundle;
    double mLastUsedTime = 0;             // real time
    std::vector<std::string> mDependABs;  // all packages that it needs; empty if it was opened as a dependency
    bool mIsIgnore = false;               // if true, only a forced release closes the package
};

// Keeps packages open. Opening a package also opens all packages that it needs, and using it renews
// `mLastUsedTime` of all of them.
class VRN_ABLoader : public engine::Shared {
public:
    using Record = std::shared_ptr<VRN_AssetBundleData>;
    using PackageHandler = engine::Delegate<void(std::shared_ptr<engine::Package> bundle)>;
    using RecordHandler = engine::Delegate<void(Record data)>;

    void UpdateABManifest();   // reads the bundle list
    void UpdateABIgnoreSet();  // the dependencies of the main screen and the preloaded panels stay open

    // Returns null for a package that isn't in the bundle list.
    const std::vector<std::string>* GetAllDependencies(const std::string& bundleName);
    // Opens the package if it isn't open yet. Returns null when its file, or one that it needs, is missing or
    // damaged.
    std::shared_ptr<engine::Package> GetAssetBundle(const std::string& bundlePath);
    Record LoadAssetBundle(const std::string& bundlePath);
    // Waits, without a time limit, until the package and its dependencies are downloaded. If one of them isn't in
    // the bundle list, calls back at once with null.
    static engine::Routine GetAssetBundleAsync(std::shared_ptr<VRN_ABLoader> self, std::string bundlePath,
                                               PackageHandler callback);
    static engine::Routine LoadAssetBundleAsync(std::shared_ptr<VRN_ABLoader> self, std::string bundlePath,
                                                RecordHandler callback);

    void UpdateUsedTime(const std::string& bundleName);
    bool IsABIgnore(const std::string& abPath) const { return abIgnoreDict.contains(abPath); }

    // Also true for packages that aren't in the bundle list, because they can't be downloaded.
    bool AssetBundleIsReady(const std::string& bundlePath) { return GetUnfinishAssetBundles(bundlePath).empty(); }
    std::vector<std::string> GetUnfinishAssetBundles(const std::string& bundlePath);
    int GetAssetBundleReadyNum(const std::vector<std::string>& abNames) const;
    // Downloads the package and those that it needs before all others. Returns false if none of them is missing.
    bool CheckAssetBundle(const std::string& bundlePath);

    // Closes packages. Assets that were loaded from them stay valid.
    void ReleaseAssetBundle(const std::string& bundleName) { abLoadDict.erase(bundleName); }
    void ReleaseAllAssetBundle(bool force);
    // Checks every minute for packages that were idle for 5 minutes, and closes them. For hosts that are short of
    // memory: the client itself changes scenes often enough to do without.
    static engine::Routine ReleaseUnusedAssetBundle(std::shared_ptr<VRN_ABLoader> self);

private:
    void CloseIdle(double seconds);
    Record Open(const std::string& bundleName, std::vector<std::string> dependencies = {});

    BundleMap allDict;
    std::unordered_map<std::string, Record> abLoadDict;
    std::unordered_map<std::string, std::vector<std::string>> abDepends;
    std::unordered_set<std::string> abIgnoreDict;
};

// Returns the templates of the panels that stay loaded. Defined in ui/panels/main_panel_mgr.cpp.
std::vector<std::string> PanelsToPreload();

// Loads assets, and opens the packages of scenes, by resource path.
class ABMgr : public engine::Single<ABMgr> {
public:
    void Init();

    // True when all assets come from the resources packed with the application. The setting is read once per run.
    static bool IsTestMode();
    static std::string GetAssetBundleName(engine::AssetKind type) { return std::string(ExtensionOf(type)); }

    std::shared_ptr<engine::Shared> Load(const std::string& resPath, engine::AssetKind resType,
                                         bool isScene = false);
    template <class T>
    std::shared_ptr<T> Load(const std::string& resPath, bool isScene = false) {
        return std::dynamic_pointer_cast<T>(Load(resPath, engine::KindOf<T>(), isScene));
    }
    // The caller must run the returned routine on a component. The routine calls `callback` at its end.
    engine::Routine LoadAsync(const std::string& resPath, engine::AssetKind resType, bool isScene,
                              ResourceAsyncHandler callback);
    template <class T>
    engine::Routine LoadAsync(const std::string& resPath, bool isScene, ResourceAsyncHandler callback) {
        return StartLoad(resPath, engine::KindOf<T>(), isScene,
                         [callback](bool isBunlde, std::shared_ptr<engine::Shared> o) {
                             if (callback) callback(isBunlde, std::dynamic_pointer_cast<T>(o));
                         });
    }

    bool TemplateIsReady(const std::string& resPath);
    std::vector<std::string> GetTemplateUnfinishAssetBundles(const std::string& resPath);
    bool SceneIsReady(const std::string& resPath);
    std::vector<std::string> GetSceneUnfinishAssetBundles(const std::string& resPath);
    int GetReadyNum(const std::vector<std::string>& abNames);
    // Downloads missing packages of the asset before all others. Returns true if any are missing.
    template <class T>
    bool CheckAssetDownloaded(const std::string& resPath, bool isScene = false) {
        return CheckAssetDownloaded(resPath, engine::KindOf<T>(), isScene);
    }
    bool CheckAssetDownloaded(const std::string& resPath, engine::AssetKind resType, bool isScene);

    // Reports an asset with unusable content. If its package is damaged, it is downloaded again.
    void TellFault(const std::string& resPath, engine::AssetKind resType);

    // Closes the packages that were idle for more than a second, except those with `mIsIgnore`. With `force`,
    // closes all packages. Called before the scene of another map is loaded.
    void ReleaseAllAssetBundle(bool force);
    void UpdateBundleConfigData();  // after an update: reads the bundle list again and closes all packages

private:
    friend class ResLoader;
    static engine::Routine StartLoad(std::string resPath, engine::AssetKind resType, bool isScene,
                                     ResourceAsyncHandler callback);

    std::shared_ptr<VRN_ABLoader> mABDependsLoader;
};
