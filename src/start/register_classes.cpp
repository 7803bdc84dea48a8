#include "start/register_classes.h"

#include <utility>

#include "engine/objects/class.h"

// Each folder describes its own classes in its bindings files. Its function is declared here and not in a header,
// because nothing else calls it.
namespace engine {
void RegisterEngine(Registry&);
}
void RegisterActivities(engine::Registry&);
void RegisterActor(engine::Registry&);
void RegisterAssetUpdate(engine::Registry&);
void RegisterAssets(engine::Registry&);
void RegisterCombat(engine::Registry&);
void RegisterCore(engine::Registry&);
void RegisterCutscene(engine::Registry&);
void RegisterFeatures(engine::Registry&);
void RegisterGameDb(engine::Registry&);
void RegisterHandlers(engine::Registry&);
void RegisterHud(engine::Registry&);
void RegisterNavigation(engine::Registry&);
void RegisterNet(engine::Registry&);
void RegisterPlatform(engine::Registry&);
void RegisterScript(engine::Registry&);
void RegisterSound(engine::Registry&);
void RegisterStart(engine::Registry&);
void RegisterUi(engine::Registry&);
void RegisterView(engine::Registry&);
void RegisterWorld(engine::Registry&);

void RegisterClasses() {
    static bool done = false;
    if (std::exchange(done, true)) return;
    engine::Registry& registry = engine::Classes();
    engine::RegisterEngine(registry);
    RegisterCore(registry);
    RegisterAssets(registry);
    RegisterAssetUpdate(registry);
    RegisterCombat(registry);
    RegisterGameDb(registry);
    RegisterHandlers(registry);
    RegisterNet(registry);
    RegisterScript(registry);
    RegisterStart(registry);
    RegisterUi(registry);
    RegisterActivities(registry);
    RegisterActor(registry);
    RegisterCutscene(registry);
    RegisterFeatures(registry);
    RegisterHud(registry);
    RegisterNavigation(registry);
    RegisterPlatform(registry);
    RegisterSound(registry);
    RegisterView(registry);
    RegisterWorld(registry);
}
