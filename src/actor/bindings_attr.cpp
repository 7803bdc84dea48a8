/*
 * Describes the attributes of an actor and their enumeration to scripts. Both come from the list
 * EACH_BASE_ATTR, which is expanded with two different ATTR macros, so an attribute added to the
 * list gets a property and an enumerator together.
 */
#include "actor/base_attr.h"
#include "engine/objects/class.h"
#include "messages/scene.h"

void BaseAttr::Describe(engine::Class<BaseAttr>& c) {
    using A = BaseAttr;
    c.Name("BaseAttr");
// WorldLevelExpAdd gets a getter only. The `if` is an ordinary one, so both branches are compiled
// for each name, and even this attribute needs a Set function.
#define ATTR(name, type)                                      \
    if (BaseAttrType::name == BaseAttrType::WorldLevelExpAdd) \
        c.Property(#name, &A::name);                          \
    else                                                      \
        c.Property(#name, &A::name, &A::Set##name);
    EACH_BASE_ATTR(ATTR)
#undef ATTR
    MEMBERS(c, Method, GetBasicAttrValue, SetBasicAttrValue, AddBasicAttrValue, ClearBasicAttr, GetUnitBit,
            SetUnitBit, InitMonsterAttr, InitOtherPlayerAttr, InitFromPlayerData);
    // The written return type matters: without it the lambda would return a copy of the values.
    c.Property("Attrs", [](A& attr) -> Values& { return attr.Attrs(); });

    MEMBERS(c, Field, WorldLevel, Name, GuildName, TeamID, GuildID, Lord, Wing, Dress, EquipStarMin, Weapon,
            FashionWing, FashionWeapon, FashionDress, FashionState, ShenBing, Footprints, HeroTitle, ZhenFa,
            Faction, LordSuitId, WeddingId, FaBao, TransferLevel, MinglunID);
    c.Field("MateName", &A::MateName, engine::kRead).Field("GroupId", &A::GroupId, engine::kRead);
    MEMBERS(c, Static, GetBasicAttrName, GetBasicAttrTypeFromStatType, GetTransferLevel, GetTransferSkillLv,
            GetTransferSkillID, GetMinglunModelID, SendActivityEnter);
}

void RegisterAttributes(engine::Registry& registry) {
    registry.Add<BaseAttr>();
    // `Unkonw` and `Max` aren't in the list, so they are added by hand and have no property.
    registry.Enum<BaseAttrType::Type>("BaseAttrType", {
#define ATTR(name, type) {#name, BaseAttrType::name},
                                                          EACH_BASE_ATTR(ATTR)
#undef ATTR
                                                              {"Unkonw", BaseAttrType::Unkonw},
                                                          {"Max", BaseAttrType::Max}});
}
