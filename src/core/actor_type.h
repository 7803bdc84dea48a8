#pragma once

// The kinds of actors. The numbers match the field "type" of the model table.
enum ActorType : int {
    AT_NONE = 0,
    AT_LOCAL_PLAYER = 1,
    AT_MONSTER = 2,
    AT_BOSS = 3,
    AT_NPC = 4,
    AT_PVP_PLAYER = 5,
    AT_TRAP = 6,
    AT_BROKED = 7,
    AT_NON_ATTACK = 8,
    AT_AVATAR = 9,
    AT_REMOTE_PLAYER = 10,
    AT_SCENE_BUFF = 11,
    AT_MECHANICS = 12,
    AT_PET = 13,
    AT_ROBOT = 14,
};
