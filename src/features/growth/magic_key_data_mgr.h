#pragma once
#include "core/event_parameter.h"

// The local player's magic keys.
class MagicKeyDataMgr : public engine::Object {
public:
    int Power = 0;
    void ResisterMsg();

private:
    void OnUseSkill(EventArg event);  // of any actor
};
