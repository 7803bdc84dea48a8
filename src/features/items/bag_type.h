/*
 * Numbers the bags from 0 without gaps, so that a bag number can index an array of
 * ITEM_BAG_TYPE_NUM entries, as in BagData.
 */
#pragma once

// The numbers of the player's bags.
struct BagType {
    // Unscoped within the struct: the names need the prefix BagType:: but convert to int without a
    // cast.
    enum : int {
        ITEM_BAG_TYPE_COMMON = 0,
        ITEM_BAG_TYPE_EQUIP = 1,
        ITEM_BAG_TYPE_STORAGE = 2,
        ITEM_BAG_TYPE_RIDE = 3,
        ITEM_BAG_TYPE_ROLEITEM = 4,
        ITEM_BAG_TYPE_LINGSHOU = 5,
        ITEM_BAG_TYPE_LSHORSE = 6,
        ITEM_BAG_TYPE_GEM = 7,
        TIEM_BAG_TYPE_MAGICKEY = 8,
        ITEM_BAG_TYPE_PIFENG = 9,
        ITEM_BAG_TYPE_LUCKY = 10,
        ITEM_BAG_TYPE_RIDEWAR = 11,
        ITEM_BAG_TYPE_BAOJIA = 12,
        ITEM_BAG_TYPE_TIANGANG = 13,
        ITEM_BAG_TYPE_ZHANNU = 14,
        ITEM_BAG_TYPE_MINGLUN = 15,
        ITEM_BAG_TYPE_HUNQI = 16,
        ITEM_BAG_TYPE_SHENGQI = 17,
        ITEM_BAG_TYPE_STORAGE_2 = 18,
        ITEM_BAG_TYPE_STORAGE_3 = 19,
        ITEM_BAG_TYPE_STORAGE_4 = 20,
        ITEM_BAG_TYPE_QILINBI = 21,
        ITEM_BAG_TYPE_JIANYU = 22,
        ITEM_BAG_TYPE_HERO = 23,
        ITEM_BAG_TYPE_SEHNQIFIGHT = 24,
        // One more than the last bag number.
        ITEM_BAG_TYPE_NUM = 25,
    };
};
