#pragma once

// The shops, which the scripts keep.
struct ShopData {
    // Buys by the number of the shop's entry. Without a shop nothing happens.
    static void SendShoppingRequest(int id, int num);
};
