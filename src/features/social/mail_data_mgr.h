#pragma once
#include "engine/objects/ref.h"
#include "engine/services/log.h"

// The local player's mails.
class MailDataMgr : public engine::Object {
public:
    void ReSet() { NOT_BUILT(); }  // forgets them all
    void ResisterMsg() { NOT_BUILT(); }
};
