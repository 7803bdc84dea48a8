/*
 * Registers the interface's classes by calling one function for each group, which are declared
 * here without a header.
 */
#include "engine/objects/class.h"

void RegisterPanels(engine::Registry&);
void RegisterUiAnimation(engine::Registry&);
void RegisterViews(engine::Registry&);
void RegisterWidgets(engine::Registry&);

void RegisterUi(engine::Registry& registry) {
    RegisterPanels(registry);
    RegisterUiAnimation(registry);
    RegisterViews(registry);
    RegisterWidgets(registry);
}
