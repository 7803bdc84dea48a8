#pragma once
#include "engine/objects/single.h"
#include "engine/services/log.h"

// The shops.
class ShopData : public engine::Single<ShopData> {
public:
    void SendShoppingRequest(int /*shopID*/, int /*count*/) { NOT_BUILT(); }
};
