#pragma once
#include "engine/objects/object.h"
#include "engine/objects/single.h"

// The front of the phone channel's SDK: login, payment, exit. Without a channel adapter the game stands alone.
class SDKMgr : public engine::Single<SDKMgr> {
public:
    bool bLoginStatus = false;

    void Init(engine::SceneObject* go);            // the host answers to this object
    int SDKType() const;                           // which channel; -1 without one
    bool ShowExitConfirm() const { return true; }  // the game shows its own exit dialog
    void Exit() {}                                 // the channel's exit flow
};
