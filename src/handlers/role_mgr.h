#pragma once
#include <array>
#include <cstdint>

#include "engine/log.h"
#include "engine/single.h"

// The account: login state, server, roles.
class RoleMgr : public engine::Single<RoleMgr> {
public:
    bool IsLogin = false;
    // As the server last sent them: with these a lost connection goes on with the same login.
    std::array<std::uint8_t, 64> AccountIDBytes{};
    std::array<std::uint8_t, 64> Cookie{};
    int ServerId = 0;

    void Init() { NOT_BUILT(); }
    void RegisterNetMsg() { NOT_BUILT(); }  // on each connection
    void EnterGame() { NOT_BUILT(); }
};
