#pragma once
#include "core/module_mgr.h"
#include "engine/services/log.h"

// The names over drops, and their flight to the bag.
class VRN_DropTipMgr : public VRN_IModuleBase {
public:
    bool LoadSrv(VRN_ModuleMgr& IModuleSrv) override {
        IModuleSrv.GDropTextMgr = this;
        return true;
    }
    void InitializeSrv() override { NOT_BUILT(); }
};
