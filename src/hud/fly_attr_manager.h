/*
 * Makes the module reachable as `GFlyAttrMgr` of the module manager when it is loaded.
 */
#pragma once
#include "core/module_mgr.h"
#include "engine/log.h"

// The popups of changed attributes.
class FlyAttrManager : public VRN_IModuleBase {
public:
    bool LoadSrv(VRN_ModuleMgr& IModuleSrv) override {
        IModuleSrv.GFlyAttrMgr = this;
        return true;
    }
    void InitializeSrv() override { NOT_BUILT(); }
};
