#pragma once
#include "engine/log.h"

// An actor's attributes.
class BaseAttr {
public:
    int Prof() const { return prof_; }  // profession, from 1; 0 until it is known
    void SetProf(int prof) { prof_ = prof; }
    int TransferLevel() const {  // how often the player was reborn
        NOT_BUILT();
        return 0;
    }

private:
    int prof_ = 0;
};
