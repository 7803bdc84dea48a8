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
    // Binds the module to the registry; false: it stays unregistered and is never started.
    virtual bool LoadSrv(VRN_ModuleMgr&) { return false; }
    // The module starts. All modules are bound by then, and those before it have started.
    virtual void InitializeSrv() {}
};

// Adds a module's component to the object.
using ModelCreator = VRN_IModuleBase* (*)(engine::SceneObject* go);

// The registry of the logic modules, `VRN_ModuleMgr::MM()`. They live as long as the client.
class VRN_ModuleMgr : public engine::Single<VRN_ModuleMgr> {
public:
    static VRN_ModuleMgr* MM() { return Instance(); }

    void Initialize();  // makes and starts the modules; only the first call does something
    void Register(ModelCreator creator, engine::SceneObject* go);
    // Starts every module, in the order of registration; then throws the first error of one that failed.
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
