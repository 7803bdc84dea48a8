#pragma once
#include <memory>
#include <string>

#include "assets/package_cache.h"
#include "engine/objects/object.h"

// Loads assets and scenes by path, for native code and scripts: `CoreEntry::gResLoader()`. Returns null for
// missing assets, and logs them only while `LogMgr::isDebug()`. Asynchronous loads wait for packages that are
// still being downloaded.
class ResLoader : public engine::Component {
public:
    static void Describe(engine::Class<ResLoader>& c);

    // Creates an object from a template. Returns null when the template is missing.
    static engine::SceneObject* Make(const std::string& path, const engine::CopyOptions& options = {});

    // These return the template or asset itself. `remainTime` and `argPrePath` are ignored.
    std::shared_ptr<engine::Template> LoadResource(const std::string& path);
    std::shared_ptr<engine::Template> Load(const std::string& path, float remainTime = 0,
                                           const std::string& argPrePath = {});
    std::shared_ptr<engine::Shared> Load(const std::string& path, engine::AssetKind resType, float remainTime = 0,
                                         const std::string& argPrePath = {});
    // `loader->Load<engine::TextAsset>(path)` also returns null for an asset of another class.
    template <class T>
    std::shared_ptr<T> Load(const std::string& path) {
        return ABMgr::Instance()->Load<T>(path);
    }

    // Replaces the scene at the end of the frame. Always returns true. The last part of the path is the scene's
    // name.
    bool LoadLevel(const std::string& _fileName, float remainTime = 0);
    // Opens the scene's package. Afterwards the caller loads the scene by name.
    void LoadSceneAsync(const std::string& sceneName, ResourceAsyncHandler loadedCallback);
    void LoadSceneObjectAsync(const std::string& path, ResourceAsyncHandler loadedCallback);
    template <class T>
    void LoadAsync(const std::string& path, ResourceAsyncHandler loadedCallback) {
        Run(ABMgr::Instance()->LoadAsync<T>(path, false, std::move(loadedCallback)));
    }
};

// When this component wakes, it loads a template and attaches a copy of it to its own object.
class VRN_TemplateLoaderAsync : public engine::Component {
public:
    static void Describe(engine::Class<VRN_TemplateLoaderAsync>& c);
    void OnWake() override;

    std::string m_Path;
    int order = 0;  // sorting order of the copy's renderers; below 1, they keep their own
    // If true, all parts get `order`. Otherwise the lowest part gets it, and the others keep their distances to
    // it.
    bool orderSame = false;
    engine::Ref<engine::SceneObject> LoadedObject;

private:
    void OnLoaded(bool isBunlde, std::shared_ptr<engine::Shared> asset);
};
