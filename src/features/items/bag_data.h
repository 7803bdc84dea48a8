#pragma once
#include "engine/objects/ref.h"

// The model of the bag. The server's messages reach the scripts' bag, not this one: see script/bag_data_lua.h.
class BagData : public engine::Object {
public:
    static BagData* Instance();  // the one of PlayerData
    void RegisterNetMsg() {}
};
