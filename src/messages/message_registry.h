#pragma once
#include <cstdint>
#include <memory>
#include <span>

#include "messages/record.h"

using MsgFactory = std::shared_ptr<MsgData> (*)();

struct MsgType {
    std::int16_t cmd;
    MsgFactory make;  // an empty record
};

// The server messages of a game connection that arrive as records. The other ids go to raw handlers or scripts.
std::span<const MsgType> GameMsgTypes();
