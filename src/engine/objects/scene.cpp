#include "engine/objects/scene.h"

#include "engine/objects/frame.h"
#include "engine/objects/template_file.h"
#include "engine/objects/world.h"
#include "engine/services/log.h"

namespace engine {
namespace {

struct Catalogue {
    std::unordered_map<std::string, SceneBuilder> builders;
    DelegateList<const std::string&> loaded;
};
Catalogue& TheCatalogue() {
    static Catalogue& catalogue = *new Catalogue;
    return catalogue;
}

SceneBuilder FindScene(const std::string& name) {
    Catalogue& catalogue = TheCatalogue();
    if (auto it = catalogue.builders.find(name); it != catalogue.builders.end()) return it->second;
    return FindSceneFile(name);
}

void CancelLoad(World& world) {
    if (!world.load) return;
    world.load->failed = world.load->done = true;
    world.load.reset();
    world.loadBuild = nullptr;
}

}  // namespace

void RegisterScene(std::string name, SceneBuilder build) {
    TheCatalogue().builders[std::move(name)] = std::move(build);
}
DelegateList<const std::string&>& SceneLoaded() { return TheCatalogue().loaded; }
const std::string& ActiveScene() { return TheWorld().active->name; }

void LoadScene(const std::string& name) {
    SceneBuilder build = FindScene(name);
    if (!build) return;
    World& world = TheWorld();
    CancelLoad(world);
    world.requestedName = name;
    world.requestedBuild = std::move(build);
}

std::shared_ptr<SceneLoad> LoadSceneAsync(const std::string& name) {
    auto load = std::make_shared<SceneLoad>();
    load->name = name;
    SceneBuilder build = FindScene(name);
    if (!build) {
        load->failed = load->done = true;
        return load;
    }
    World& world = TheWorld();
    CancelLoad(world);
    world.requestedBuild = nullptr;
    world.load = load;
    world.loadBuild = std::move(build);
    world.loadFrame = Clock::FrameNumber();
    return load;
}

void World::ReplaceScene() {
    World& world = TheWorld();
    SceneBuilder build;
    std::string name;
    std::shared_ptr<SceneLoad> load;
    if (world.requestedBuild) {
        build = std::exchange(world.requestedBuild, nullptr);
        name = world.requestedName;
    } else if (world.load && world.loadFrame < Clock::FrameNumber()) {
        build = std::exchange(world.loadBuild, nullptr);
        load = std::exchange(world.load, nullptr);
        name = load->name;
    } else {
        if (world.load) world.load->progress = 0.5f;
        return;
    }

    // Remove the old scene last, so that the objects of the new one already receive the events that old objects
    // send when they are removed.
    std::unique_ptr<Scene> old = std::exchange(world.active, std::make_unique<Scene>());
    old->leaving = true;
    Scene& scene = *world.active;
    scene.name = name;
    scene.building = true;
    Guard("building the scene " + name, [&] { build(); });
    scene.building = false;
    Refresh(scene.Roots());
    TheCatalogue().loaded.Each([&](auto& callback) { Guard("a scene-loaded callback", [&] { callback(name); }); });
    while (!old->roots.empty()) Remove(old->Roots());
    RunDestructions();
    if (load) {
        load->progress = 1;
        load->done = true;
    }
}

}  // namespace engine
