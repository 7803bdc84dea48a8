#pragma once
#include "core/module_mgr.h"
#include "engine/log.h"

// Casts the local player's skills and keeps their cooldowns.
class VRN_SkillCastMgr : public VRN_IModuleBase {
public:
    bool LoadSrv(VRN_ModuleMgr& IModuleSrv) override {
        IModuleSrv.GSkillCastMgr = this;
        return true;
    }
    void InitializeSrv() override { NOT_BUILT(); }
};
