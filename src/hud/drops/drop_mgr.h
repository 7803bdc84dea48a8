#pragma once
#include "core/module_mgr.h"
#include "engine/services/log.h"

// What lies on the ground to be picked up.
class VRN_DropMgr : public VRN_IModuleBase {
public:
    bool LoadSrv(VRN_ModuleMgr& IModuleSrv) override {
        IModuleSrv.GDropMgr = this;
        return true;
    }
    void InitializeSrv() override { NOT_BUILT(); }
};
