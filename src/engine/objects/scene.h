#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/objects/delegate.h"

namespace engine {

// Builds a scene by creating its objects with `NewObject`. It is registered under the scene's name, or comes from
// a file (template_file.h).
using SceneBuilder = std::function<void()>;
void RegisterScene(std::string name, SceneBuilder build);

struct SceneLoad : Shared {
    std::string name;
    float progress = 0;
    bool done = false;  // true when the new scene is complete, or the load has failed or was cancelled
    bool failed = false;
    bool Done() const { return done; }  // lets routines wait for the load
};

// Both functions only request a scene; the switch happens at the end of a frame. The last request wins: it cancels
// earlier ones that haven't finished.
void LoadScene(const std::string& name);
std::shared_ptr<SceneLoad> LoadSceneAsync(const std::string& name);
const std::string& ActiveScene();
DelegateList<const std::string&>& SceneLoaded();

}  // namespace engine
