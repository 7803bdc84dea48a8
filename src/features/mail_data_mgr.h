#pragma once
#include "engine/log.h"
#include "engine/ref.h"

// The local player's mails.
class MailDataMgr : public engine::Object {
public:
    void ReSet() { NOT_BUILT(); }  // forgets them all
    void ResisterMsg() { NOT_BUILT(); }
};
