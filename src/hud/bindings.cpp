/*
 * Registers the HUD's classes with the engine: bars first, then texts, then drops.
 */
#include "engine/objects/class.h"

void RegisterHudBars(engine::Registry&);
void RegisterHudDrops(engine::Registry&);
void RegisterHudTexts(engine::Registry&);

void RegisterHud(engine::Registry& registry) {
    RegisterHudBars(registry);
    RegisterHudTexts(registry);
    RegisterHudDrops(registry);
}
