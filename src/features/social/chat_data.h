#pragma once
#include "engine/objects/ref.h"
#include "engine/services/log.h"

// What was said in the chat's channels.
class ChatData : public engine::Object {
public:
    void RegisterNetMsg() { NOT_BUILT(); }
};
