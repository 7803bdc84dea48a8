/*
 * Ties the number of each look change to an attribute, a field of the enter message and a function
 * that shows it, all in one table. `FindLookPart` serves single changes, while `CopyLook` and
 * `ChangeLook` walk the whole table. The show functions read the actor's stored attributes, often
 * several at once, so these must be set before anything is shown.
 */
#include "world/look_parts.h"

#include <algorithm>

#include "actor/player_hp.h"
#include "core/core_entry.h"
#include "features/growth/tranform_mgr.h"
#include "messages/scene.h"
#include "world/actor_loader.h"

namespace {

using Record = MsgData_sSceneObjectEnterHuman;

// The model of the clothes, the weapon or the wing depends on several attributes. So after each change
// the model is looked up again, from all of them.
void Clothes(CActorObject& actor, int) { actor.ChangeClothes(ActorLoader::ClothesOf(*actor.m_BaseAttr)); }
// The caller passes `fashion` because it differs: `Weapon` filters `FashionWeapon` through
// `Shown`, and `DivineWeapon` passes it unfiltered.
void HoldWeapon(CActorObject& actor, int fashion) {
    if (CoreEntry::gMorphMgr()->IsInMorph(actor.serverID)) return;  // its shape holds no weapon
    const BaseAttr& attr = *actor.m_BaseAttr;
    actor.ChangeWeapon(ActorLoader::GetWeaponModelID(fashion, attr.ShenBing, attr.Weapon, attr.Prof()));
}
void Weapon(CActorObject& actor, int) {
    HoldWeapon(actor, actor.m_BaseAttr->Shown(actor.m_BaseAttr->FashionWeapon));
}
void DivineWeapon(CActorObject& actor, int) { HoldWeapon(actor, actor.m_BaseAttr->FashionWeapon); }
void Wing(CActorObject& actor, int) {
    const BaseAttr& attr = *actor.m_BaseAttr;
    actor.ChangeWing(ActorLoader::GetWingModelID(attr.Shown(attr.FashionWing), attr.Wing, attr.Prof()));
}
// `FashionState` concerns all three models, so each is looked up again. The zeros fill a parameter
// that these functions ignore.
void AllFashion(CActorObject& actor, int) {
    Wing(actor, 0);
    Clothes(actor, 0);
    Weapon(actor, 0);
}
// An actor without `mHealth` is skipped.
void Rank(CActorObject& actor, int) {
    if (actor.mHealth) actor.mHealth->OnCreateHPBar(0);
}
// Adapts a member function that needs just the new value to the signature of `LookPart::show`.
template <void (CActorObject::*change)(int)>
void Change(CActorObject& actor, int value) {
    (actor.*change)(value);
}

constexpr auto Both = LookPart::Both;
// A row added here is also copied by both `CopyLook` functions and shown by `ChangeLook`. The
// numbers have gaps: 14 finds the `ShenBing` row, while 5 finds nothing.
constexpr LookPart kParts[] = {
    {3, &BaseAttr::Dress, Both, &Record::Dress, &Clothes},
    {4, &BaseAttr::Weapon, Both, &Record::Weapon, &Weapon},
    {11, &BaseAttr::FashionWing, Both, &Record::FashionWing, &Wing},
    {12, &BaseAttr::FashionDress, Both, &Record::FashionDress, &Clothes},
    {13, &BaseAttr::FashionWeapon, Both, &Record::FashionWeapon, &Weapon},
    {14, &BaseAttr::ShenBing, LookPart::Actor, &Record::ShenBin, &DivineWeapon},
    {19, &BaseAttr::Wing, Both, &Record::Wing, &Wing},
    {29, &BaseAttr::Footprints, Both, &Record::Footprints, &Change<&CActorObject::FootPrintStye>},
    {30, &BaseAttr::FaBao, Both, &Record::MagicKey, &Change<&CActorObject::ChangeFaBao>},
    {35, &BaseAttr::Lord, Both, &Record::GuanZhi, &Rank},
    {42, &BaseAttr::MinglunID, Both, &Record::MingLun, &Change<&CActorObject::ChangeMinglun>},
    {47, &BaseAttr::ZhenFa, Both, &Record::ZhenfaId, &Change<&CActorObject::ChangeZhenFa>},
    {51, &BaseAttr::FashionState, Both, &Record::FashionState, &AllFashion},
    {52, &BaseAttr::EquipStarMin, Both, &Record::EquipStarMin, &Clothes},
    {54, &BaseAttr::LordSuitId, Both, &Record::LordSuitId, &Change<&CActorObject::ChangeLord>},
    {55, &BaseAttr::WeddingId, Both, &Record::WeddingId, &Clothes},
};

}  // namespace

// The result points into the constant table, so it stays valid and must not be freed.
const LookPart* FindLookPart(int type) {
    const auto part = std::ranges::find(kParts, type, &LookPart::type);
    return part == std::end(kParts) ? nullptr : part;
}

// Copies every row whatever its `keeps` says.
void CopyLook(BaseAttr& to, const BaseAttr& from) {
    for (const LookPart& part : kParts) to.*part.attr = from.*part.attr;
}
void CopyLook(BaseAttr& to, const MsgData_sSceneObjectEnterHuman& from) {
    for (const LookPart& part : kParts) to.*part.attr = from.*part.record;
}

void ChangeLook(CActorObject& player, const BaseAttr& look) {
    // All attributes are copied before the first show, because an early row may need a later one:
    // `Weapon` (4) also reads `FashionWeapon` (13). Models shared by rows are set repeatedly;
    // `Clothes` runs five times, four by its own rows and once through `AllFashion`.
    CopyLook(player.Attr(), look);
    for (const LookPart& part : kParts) part.show(player, look.*part.attr);
}
