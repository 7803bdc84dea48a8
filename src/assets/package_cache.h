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

// Each asset has a package of its own, named by the asset's path: "assets/resources/ui/atlas/itemico.sceneobject".
// The update writes the packages into the content folder; what isn't there comes from the resources packed with
// the application. Main thread only.

// The end of an asynchronous load. `isBunlde`: it came from a package; `o` is none when nothing was found.
using ResourceAsyncHandler = engine::Delegate<void(bool isBunlde, std::shared_ptr<engine::Shared> o)>;

// An open package.
struct VRN_AssetBundleData {
    std::string mPath;
    std::shared_ptr<engine::Package> mAssetBundle;
    double mLastUsedTime = 0;             // real time
    std::vector<std::string> mDependABs;  // what it needs; empty when it was only opened for another one
    bool mIsIgnore = false;               // only a forced release closes it
};

// The open packages. A package opens with all that it needs, and using one keeps all of these fresh.
class VRN_ABLoader : public engine::Shared {
public:
    using Record = std::shared_ptr<VRN_AssetBundleData>;
    using PackageHandler = engine::Delegate<void(std::shared_ptr<engine::Package> bundle)>;
    using RecordHandler = engine::Delegate<void(Record data)>;

    void UpdateABManifest();   // reads the bundle list
    void UpdateABIgnoreSet();  // what the main screen and the preloaded panels need stays open

    // None for a package that the list doesn't hold.
    const std::vector<std::string>* GetAllDependencies(const std::string& bundleName);
    // Opens it when it isn't open yet; none when a file is missing.
    std::shared_ptr<engine::Package> GetAssetBundle(const std::string& bundlePath);
    Record LoadAssetBundle(const std::string& bundlePath);
    // Waits, without a limit, until the update has brought the files. Calls back at once with none for a package
    // that the list doesn't hold.
    static engine::Routine GetAssetBundleAsync(std::shared_ptr<VRN_ABLoader> self, std::string bundlePath,
                                               PackageHandler callback);
    static engine::Routine LoadAssetBundleAsync(std::shared_ptr<VRN_ABLoader> self, std::string bundlePath,
                                                RecordHandler callback);

    void UpdateUsedTime(const std::string& bundleName);
    bool IsABIgnore(const std::string& abPath) const { return abIgnoreDict.contains(abPath); }

    // Unknown packages count as ready: nothing could fetch them.
    bool AssetBundleIsReady(const std::string& bundlePath) { return GetUnfinishAssetBundles(bundlePath).empty(); }
    std::vector<std::string> GetUnfinishAssetBundles(const std::string& bundlePath);
    int GetAssetBundleReadyNum(const std::vector<std::string>& abNames) const;
    bool CheckAssetBundle(
        const std::string& bundlePath);  // asks the update for what is missing; true if anything is

    // Assets that were taken live on.
    void ReleaseAssetBundle(const std::string& bundleName) { abLoadDict.erase(bundleName); }
    void ReleaseAllAssetBundle(bool force);
    // Closes what was idle for long, again and again. For hosts that are short of memory; the client changes
    // scenes often enough to do without.
    static engine::Routine ReleaseUnusedAssetBundle(std::shared_ptr<VRN_ABLoader> self);

private:
    void CloseIdle(double seconds);
    Record Open(const std::string& bundleName, std::vector<std::string> dependencies = {});

    BundleMap allDict;
    std::unordered_map<std::string, Record> abLoadDict;
    std::unordered_map<std::string, std::vector<std::string>> abDepends;
    std::unordered_set<std::string> abIgnoreDict;
};

// The templates of the panels that stay loaded. The interface knows them (ui/panels/main_panel_mgr.cpp).
std::vector<std::string> PanelsToPreload();

// Loads assets and scenes' packages by resource path.
class ABMgr : public engine::Single<ABMgr> {
public:
    void Init();

    // Everything comes from the resources packed with the application. Read once and kept for the run.
    static bool IsTestMode();
    static std::string GetAssetBundleName(engine::AssetKind type) { return std::string(ExtensionOf(type)); }

    std::shared_ptr<engine::Shared> Load(const std::string& resPath, engine::AssetKind resType,
                                         bool isScene = false);
    template <class T>
    std::shared_ptr<T> Load(const std::string& resPath, bool isScene = false) {
        return std::dynamic_pointer_cast<T>(Load(resPath, engine::KindOf<T>(), isScene));
    }
    // Run the routine on a component; it ends with the call back.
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
    // Asks the update to fetch what is missing first; true when anything is.
    template <class T>
    bool CheckAssetDownloaded(const std::string& resPath, bool isScene = false) {
        return CheckAssetDownloaded(resPath, engine::KindOf<T>(), isScene);
    }
    bool CheckAssetDownloaded(const std::string& resPath, engine::AssetKind resType, bool isScene);

    void TellFault(const std::string& resPath, engine::AssetKind resType);  // the asset can't be used as it is

    // At a change of scene what was idle for a second; by force everything.
    void ReleaseAllAssetBundle(bool force);
    void UpdateBundleConfigData();  // after an update

private:
    friend class ResLoader;
    static engine::Routine StartLoad(std::string resPath, engine::AssetKind resType, bool isScene,
                                     ResourceAsyncHandler callback);

    std::shared_ptr<VRN_ABLoader> mABDependsLoader;
};
