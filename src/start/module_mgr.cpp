#include "core/module_mgr.h"

#include <exception>

#include "actor/kinds/robot_manager.h"
#include "combat/skill_cast_mgr.h"
#include "hud/drops/drop_mgr.h"
#include "hud/drops/drop_tip_mgr.h"
#include "hud/texts/fixed_fly_manager.h"
#include "hud/texts/fly_attr_manager.h"
#include "hud/texts/fly_text_manager.h"

namespace {
template <class T>
VRN_IModuleBase* Newer(engine::SceneObject* go) {
    return go->Add<T>();
}
constexpr ModelCreator kModules[] = {&Newer<VRN_SkillCastMgr>,   &Newer<VRN_DropMgr>,  &Newer<FlyAttrManager>,
                                     &Newer<VRN_DropTipMgr>,     &Newer<RobotManager>, &Newer<VRN_FlyTextManager>,
                                     &Newer<VRN_FixedFlyManager>};
}  // namespace

void VRN_ModuleMgr::Initialize() {
    if (isDoClassConstructorRegister) return;
    engine::SceneObject* root = engine::NewObject("ModuleRoot");
    engine::Persist(root);
    isDoClassConstructorRegister = true;
    for (ModelCreator creator : kModules) Register(creator, root);
    InitializeAllModules();
}

void VRN_ModuleMgr::Register(ModelCreator creator, engine::SceneObject* go) {
    VRN_IModuleBase* module = creator(go);
    if (module && module->LoadSrv(*this)) mLogicModules.push_back(module);
}

void VRN_ModuleMgr::InitializeAllModules() {
    std::exception_ptr first;
    const auto modules = mLogicModules;
    for (const auto& module : modules) try {
            module->InitializeSrv();
        } catch (...) {
            if (!first) first = std::current_exception();
        }
    if (first) std::rethrow_exception(first);
}
