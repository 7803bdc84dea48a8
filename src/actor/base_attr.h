#pragma once
#include "engine/log.h"

// An actor's attributes.
class BaseAttr {
public:
    int TransferLevel() const {  // how often the player was reborn
        NOT_BUILT();
        return 0;
    }
};
