/*
 * Describes the components for drops to the engine, each with its name, base class and listed
 * members. `RegisterHudDrops` then adds these classes to the registry.
 */
#include "engine/objects/class.h"
#include "hud/drops/drop_mgr.h"
#include "hud/drops/drop_tip_mgr.h"

using engine::Class;

void VRN_DropItemFly::Describe(Class<VRN_DropItemFly>& c) {
    c.Name("VRN_DropItemFly").Base<engine::Component>().TemplatesOnly();
    MEMBERS(c, Template, mAniTime, mAniCurve, mItemIcon);
}

void VRN_DropGoldFly::Describe(Class<VRN_DropGoldFly>& c) {
    c.Name("VRN_DropGoldFly").Base<engine::Component>().TemplatesOnly();
    MEMBERS(c, Template, mAniCurve, mItemText);
}

void VRN_DropItemGet::Describe(Class<VRN_DropItemGet>& c) {
    c.Name("VRN_DropItemGet").Base<engine::Component>().TemplatesOnly();
    MEMBERS(c, Template, mItemText, mItemBg, mAniCurve);
}

void VRN_DropItemShow::Describe(Class<VRN_DropItemShow>& c) {
    // Lists no members, since `OnWake` finds the parts by the names of the child objects.
    c.Name("VRN_DropItemShow").Base<engine::Component>().TemplatesOnly();
}

void RegisterHudDrops(engine::Registry& registry) {
    registry.Add<VRN_DropItemShow>();
    registry.Add<VRN_DropItemFly>();
    registry.Add<VRN_DropGoldFly>();
    registry.Add<VRN_DropItemGet>();
}
