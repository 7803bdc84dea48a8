#pragma once
#include <cstdint>
#include <memory>
#include <span>

#include "messages/record.h"

using MsgFactory = std::shared_ptr<MsgData> (*)();

struct MsgType {
    std::int16_t cmd;
    MsgFactory make;  // creates an empty record
};

// The server messages that are converted to records. Messages with other ids go to scripts or to handlers of raw
// bytes.
std::span<const MsgType> GameMsgTypes();
