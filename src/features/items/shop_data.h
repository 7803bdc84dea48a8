#pragma once

// Access to the shops, which the scripts manage.
struct ShopData {
    // Buys `num` pieces of the shop entry `id`. Does nothing when the scripts have no shop model.
    static void SendShoppingRequest(int id, int num);
};
