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

// Which parts of another player's information are asked for: bits for the scripts.
struct OtherPlayerInfoType {
    enum : int {
        INFO_TYPE_BASIC = 1 << 0,
        INFO_TYPE_DETAIL = 1 << 1,
        INFO_TYPE_MOUNT = 1 << 2,
        INFO_TYPE_WUHUN = 1 << 3,
        INFO_TYPE_EQUIP = 1 << 4,
        INFO_TYPE_EQUIP_POS = 1 << 10,
        INFO_TYPE_SUPER_HOLE = 1 << 5,
        INFO_TYPE_BODY_TOOL = 1 << 6,
        INFO_TYPE_LZ = 1 << 7,
        INFO_TYPE_SB = 1 << 8,
        INFO_TYPE_EQUIP_NEW = 1 << 23,
    };
};
