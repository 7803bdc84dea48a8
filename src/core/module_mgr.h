#pragma once
#include <vector>

#include "engine/objects/object.h"
#include "engine/objects/single.h"

class FlyAttrManager;
class RobotManager;
class VRN_DropMgr;
class VRN_DropTipMgr;
class VRN_ModuleMgr;
class VRN_SkillCastMgr;

// A logic module: a component on the persistent object "ModuleRoot".
class VRN_IModuleBase : public engine::Component {
public:
    // Stores the module in its member of the registry. When it returns false, the module is never started.
    virtual bool LoadSrv(VRN_ModuleMgr&) { return false; }
    // Starts the module. At this point `LoadSrv` has run for all modules, and the modules registered before it
    // have started.
    virtual void InitializeSrv() {}
};

// Adds a module's component to the object.
using ModelCreator = VRN_IModuleBase* (*)(engine::SceneObject* go);

// The registry of the logic modules, `VRN_ModuleMgr::MM()`. The modules exist until the client ends. Defined in
// start/module_mgr.cpp, which lists them.
class VRN_ModuleMgr : public engine::Single<VRN_ModuleMgr> {
public:
    static VRN_ModuleMgr* MM() { return Instance(); }

    void Initialize();  // creates and starts the modules; further calls do nothing
    void Register(ModelCreator creator, engine::SceneObject* go);
    // Starts all modules in the order of registration, even if one fails. Then throws the first error.
    void InitializeAllModules();

    engine::Ref<VRN_SkillCastMgr> GSkillCastMgr;
    engine::Ref<VRN_DropMgr> GDropMgr;
    engine::Ref<FlyAttrManager> GFlyAttrMgr;
    engine::Ref<VRN_DropTipMgr> GDropTextMgr;
    engine::Ref<RobotManager> GRobotMgr;

    static void Describe(engine::Class<VRN_ModuleMgr>& c);

private:
    std::vector<engine::Ref<VRN_IModuleBase>> mLogicModules;
    bool isDoClassConstructorRegister = false;
};
