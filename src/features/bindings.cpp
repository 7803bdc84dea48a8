/*
 * Registers the item, growth and social classes in one registry, in that order.
 */
#include "engine/objects/class.h"

void RegisterGrowth(engine::Registry&);
void RegisterItems(engine::Registry&);
void RegisterSocial(engine::Registry&);

void RegisterFeatures(engine::Registry& registry) {
    RegisterItems(registry);
    RegisterGrowth(registry);
    RegisterSocial(registry);
}
