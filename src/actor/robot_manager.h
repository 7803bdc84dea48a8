#pragma once
#include "core/module_mgr.h"
#include "engine/log.h"

// Players that the client makes up.
class RobotManager : public VRN_IModuleBase {
public:
    bool LoadSrv(VRN_ModuleMgr& IModuleSrv) override {
        IModuleSrv.GRobotMgr = this;
        return true;
    }
    void InitializeSrv() override { NOT_BUILT(); }
};
