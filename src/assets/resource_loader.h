#pragma once
#include <memory>
#include <string>

#include "assets/package_cache.h"
#include "engine/objects/object.h"

// The one object through which the game and its scripts load assets and scenes by path. A missing asset is none;
// nothing is logged. Asynchronous loads wait for packages that are still being downloaded.
class ResLoader : public engine::Component {
public:
    static void Describe(engine::Class<ResLoader>& c);

    // Loads a template and makes an object of it; none when it is missing.
    static engine::SceneObject* Make(const std::string& path, const engine::CopyOptions& options = {});

    // The template itself. The further arguments are ignored.
    std::shared_ptr<engine::Template> LoadResource(const std::string& path);
    std::shared_ptr<engine::Template> Load(const std::string& path, float remainTime = 0,
                                           const std::string& argPrePath = {});
    std::shared_ptr<engine::Shared> Load(const std::string& path, engine::AssetKind resType, float remainTime = 0,
                                         const std::string& argPrePath = {});
    // `loader->Load<engine::TextAsset>(path)`: none also for an asset of another class.
    template <class T>
    std::shared_ptr<T> Load(const std::string& path) {
        return ABMgr::Instance()->Load<T>(path);
    }

    // Replaces the scene at the end of the frame; always true. Only the path's last part names the scene.
    bool LoadLevel(const std::string& _fileName, float remainTime = 0);
    // Opens the scene's package; the caller then loads the scene by name.
    void LoadSceneAsync(const std::string& sceneName, ResourceAsyncHandler loadedCallback);
    void LoadSceneObjectAsync(const std::string& path, ResourceAsyncHandler loadedCallback);
    template <class T>
    void LoadAsync(const std::string& path, ResourceAsyncHandler loadedCallback) {
        Run(ABMgr::Instance()->LoadAsync<T>(path, false, std::move(loadedCallback)));
    }
};

// Loads a template when it wakes and puts an instance below its object.
class VRN_TemplateLoaderAsync : public engine::Component {
public:
    static void Describe(engine::Class<VRN_TemplateLoaderAsync>& c);
    void OnWake() override;

    std::string m_Path;
    int order = 0;           // sorting order of the instance's renderers; below 1: their own
    bool orderSame = false;  // else the parts keep their distances and the lowest one gets `order`
    engine::Ref<engine::SceneObject> LoadedObject;

private:
    void OnLoaded(bool isBunlde, std::shared_ptr<engine::Shared> asset);
};
