#pragma once

// Whom the local player attacks.
struct PKModeType {
    enum : int {
        PK_MODE_PEACE = 0,
        PK_MODE_TEAM = 1,
        PK_MODE_GUILD = 2,
        PK_MODE_SERVER = 3,
        PK_MODE_CAMP = 4,
        PK_MODE_EVIL = 5,
        PK_MODE_ALL = 6,
        PK_MODE_CUSTOM = 7,
        PK_MODE_ALLY = 8,
    };
};

// What a player's attacks on others have made of him.
struct PKStateType {
    enum : int {
        PK_STATE_NONE = 0,
        PK_STATE_NEW = 1,
        PK_STATE_RED = 2,
        PK_STATE_GRAY = 3,
        PK_STATE_PROTECTED = 4,
    };
};
