#pragma once
#include "engine/log.h"
#include "engine/ref.h"

// What was said in the chat's channels.
class ChatData : public engine::Object {
public:
    void RegisterNetMsg() { NOT_BUILT(); }
};
