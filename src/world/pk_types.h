#pragma once

// Numbers that the player's rules, the head bars and the scripts share.

struct PKModeType {  // whom the player may attack
    static constexpr int PK_MODE_PEACE = 0, PK_MODE_TEAM = 1, PK_MODE_GUILD = 2, PK_MODE_SERVER = 3, PK_MODE_CAMP = 4,
                         PK_MODE_EVIL = 5, PK_MODE_ALL = 6, PK_MODE_CUSTOM = 7, PK_MODE_ALLY = 8;
};

struct PKStateType {  // the colour of a player's name
    static constexpr int PK_STATE_NONE = 0, PK_STATE_NEW = 1, PK_STATE_RED = 2, PK_STATE_GRAY = 3,
                         PK_STATE_PROTECTED = 4;
};

struct OtherPlayerInfoType {  // what to ask about another player
    static constexpr int INFO_TYPE_BASIC = 1, INFO_TYPE_DETAIL = 2, INFO_TYPE_MOUNT = 4, INFO_TYPE_WUHUN = 8,
                         INFO_TYPE_EQUIP = 16, INFO_TYPE_EQUIP_POS = 1024, INFO_TYPE_SUPER_HOLE = 32,
                         INFO_TYPE_BODY_TOOL = 64, INFO_TYPE_LZ = 128, INFO_TYPE_SB = 256,
                         INFO_TYPE_EQUIP_NEW = 8388608;
};

struct PlayerEquipPos {
    static constexpr int Weapon = 0, Shoulder = 1, Cloth = 2, Belt = 3, Pant = 4, Shoes = 5, Gloves = 6, Necklace = 7,
                         Accessory = 8, RingL = 9;
};
