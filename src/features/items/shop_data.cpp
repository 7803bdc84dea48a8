/*
 * Passes purchases to the Lua function `SendShoppingRequest` of `ModelManager.ShopModel`.
 */
#include "features/items/shop_data.h"

#include "lua/script_fn.h"

void ShopData::SendShoppingRequest(int id, int num) {
    ScriptMethod<void(int, int)>("ModelManager.ShopModel", "SendShoppingRequest").Try(id, num);
}
