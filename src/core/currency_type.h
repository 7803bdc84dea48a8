#pragma once

// CURRENCY(name, number, stat): the player's currencies. `stat` is the id of the attribute in which the server
// sends the amount, or 0 when there is no such attribute.
#define EACH_CURRENCY_TYPE(CURRENCY)             \
    CURRENCY(CURRENCY_TYPE_BIND_GOLD, 0, 10)     \
    CURRENCY(CURRENCY_TYPE_UNBIND_GOLD, 1, 11)   \
    CURRENCY(CURRENCY_TYPE_BIND_MONEY, 2, 13)    \
    CURRENCY(CURRENCY_TYPE_UNBIND_MONEY, 3, 12)  \
    CURRENCY(CURRENCY_TYPE_HONOR_MONEY, 4, 51)   \
    CURRENCY(CURRENCY_TYPE_LingZhi_MONEY, 5, 54) \
    CURRENCY(CURRENCY_TYPE_CROSS_SCORE, 6, 62)   \
    CURRENCY(CURRENCY_TYPE_GUILD_POINT, 7, 0)    \
    CURRENCY(CURRENCY_TYPE_GLORY_POINTS, 8, 86)  \
    CURRENCY(CURRENCY_TYPE_TRADE_GOLD, 9, 112)

struct CurrencyType {
#define CURRENCY(name, number, stat) name = number,
    enum Type : int { EACH_CURRENCY_TYPE(CURRENCY) CURRENCY_TYPE_NUMBER };
#undef CURRENCY

    static int GetCurrencyTypeFromStatType(int type) {  // -1 when the attribute isn't a currency
#define CURRENCY(name, number, stat) \
    if (type == stat && stat) return number;
        EACH_CURRENCY_TYPE(CURRENCY)
#undef CURRENCY
        return -1;
    }
};
