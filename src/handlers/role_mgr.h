#pragma once
#include "engine/log.h"
#include "engine/single.h"

// The account: login state, server, roles.
class RoleMgr : public engine::Single<RoleMgr> {
public:
    bool IsLogin = false;

    void Init() { NOT_BUILT(); }
    void EnterGame() { NOT_BUILT(); }
};
