#pragma once
#include "actor/actor_object.h"
#include "actor/base_attr.h"

struct MsgData_sSceneObjectEnterHuman;

// Numbers of the changes to a player's look that need more than `LookPart`. Each receiver of the server's message
// handles them itself.
struct ShowChange {
    enum : int { Ride = 6, Title = 8, NoTitle = 9, PKState = 10, Faction = 15, FashionState = 51, Transfer = 56 };
};

// One part of a player's look, such as the weapon.
struct LookPart {
    enum Owner : std::uint8_t { None = 0, Player = 1, Actor = 2, Both = 3 };

    int type;
    int BaseAttr::*attr;
    Owner keeps;  // where the attribute is stored: `PlayerData`, the actor, or both
    int MsgData_sSceneObjectEnterHuman::*record;
    void (*show)(CActorObject& actor, int value);  // shows the new value; the attribute is already set

    void Keep(BaseAttr& attributes, Owner owner, int value) const {
        if (keeps & owner) attributes.*attr = value;
    }
};

const LookPart* FindLookPart(int type);  // null when the number isn't a part of the look
// Copy all parts of a look, but show nothing.
void CopyLook(BaseAttr& to, const BaseAttr& from);
void CopyLook(BaseAttr& to, const MsgData_sSceneObjectEnterHuman& from);
// Gives the player all parts of the look.
void ChangeLook(CActorObject& player, const BaseAttr& look);
