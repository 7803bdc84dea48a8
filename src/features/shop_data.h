#pragma once
#include "engine/log.h"
#include "engine/single.h"

// The shops.
class ShopData : public engine::Single<ShopData> {
public:
    void SendShoppingRequest(int /*shopID*/, int /*count*/) { NOT_BUILT(); }
};
