#pragma once
#include "actor/actor_object.h"
#include "actor/base_attr.h"

struct MsgData_sSceneObjectEnterHuman;

// What the server changes by number. Those here have more to them than a part of the look: who hears of them sees
// to them himself.
struct ShowChange {
    enum : int { Ride = 6, Title = 8, NoTitle = 9, PKState = 10, Faction = 15, FashionState = 51, Transfer = 56 };
};

// One part of a player's look.
struct LookPart {
    enum Owner : std::uint8_t { None = 0, Player = 1, Actor = 2, Both = 3 };

    int type;
    int BaseAttr::*attr;
    Owner keeps;  // whose attributes have it: those of `PlayerData`, the actor's, or both
    int MsgData_sSceneObjectEnterHuman::*record;
    void (*show)(CActorObject& actor, int value);  // after the attribute has changed

    void Keep(BaseAttr& attributes, Owner owner, int value) const {
        if (keeps & owner) attributes.*attr = value;
    }
};

const LookPart* FindLookPart(int type);  // null for any other number
