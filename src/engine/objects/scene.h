#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/objects/delegate.h"

namespace engine {

// A scene is built by a function registered under its bare name, or stands in a file (template_file.h). The
// function makes objects with `NewObject`.
using SceneBuilder = std::function<void()>;
void RegisterScene(std::string name, SceneBuilder build);

struct SceneLoad : Shared {
    std::string name;
    float progress = 0;
    bool done = false;  // true only once the new scene stands
    bool failed = false;
    bool Done() const { return done; }  // routines wait for it
};

// Both only request: the switch comes at the end of a frame. The last request of a frame wins and cancels an
// unfinished asynchronous load.
void LoadScene(const std::string& name);
std::shared_ptr<SceneLoad> LoadSceneAsync(const std::string& name);
const std::string& ActiveScene();
DelegateList<const std::string&>& SceneLoaded();

}  // namespace engine
