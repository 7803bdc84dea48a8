#pragma once

// The numbers of the player's currencies.
struct CurrencyType {
    enum Type : int {
        CURRENCY_TYPE_BIND_GOLD = 0,
        CURRENCY_TYPE_UNBIND_GOLD = 1,
        CURRENCY_TYPE_BIND_MONEY = 2,
        CURRENCY_TYPE_UNBIND_MONEY = 3,
        CURRENCY_TYPE_HONOR_MONEY = 4,
        CURRENCY_TYPE_LingZhi_MONEY = 5,
        CURRENCY_TYPE_CROSS_SCORE = 6,
        CURRENCY_TYPE_GUILD_POINT = 7,
        CURRENCY_TYPE_GLORY_POINTS = 8,
        CURRENCY_TYPE_TRADE_GOLD = 9,
        CURRENCY_TYPE_NUMBER = 10,
    };
    // Of the server's number for what an actor has; -1 when that is no currency.
    static int GetCurrencyTypeFromStatType(int type) {
        switch (type) {
            case 10:
                return CURRENCY_TYPE_BIND_GOLD;
            case 11:
                return CURRENCY_TYPE_UNBIND_GOLD;
            case 12:
                return CURRENCY_TYPE_UNBIND_MONEY;
            case 13:
                return CURRENCY_TYPE_BIND_MONEY;
            case 51:
                return CURRENCY_TYPE_HONOR_MONEY;
            case 54:
                return CURRENCY_TYPE_LingZhi_MONEY;
            case 62:
                return CURRENCY_TYPE_CROSS_SCORE;
            case 86:
                return CURRENCY_TYPE_GLORY_POINTS;
            case 112:
                return CURRENCY_TYPE_TRADE_GOLD;
            default:
                return -1;
        }
    }
};
