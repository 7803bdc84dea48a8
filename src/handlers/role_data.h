#pragma once
#include "engine/log.h"
#include "engine/single.h"

class RoleData : public engine::Single<RoleData> {
public:
    void RegisterNetMsg() { NOT_BUILT(); }
};
