#pragma once
#include <vector>

#include "actor/base_attr.h"
#include "core/module_mgr.h"
#include "engine/services/log.h"
#include "ui/panels/ui_root.h"

// The popups of changed attributes.
class FlyAttrManager : public VRN_IModuleBase {
public:
    // The attributes that have popups, in this order.
    static inline std::vector<int> ShowAttr = {
        BaseAttrType::Power,         BaseAttrType::Attack, BaseAttrType::Defence, BaseAttrType::MaxHP,
        BaseAttrType::DefenceIgnore, BaseAttrType::Hit,    BaseAttrType::Dodge,   BaseAttrType::Crit,
        BaseAttrType::Toughness,     BaseAttrType::Speed,  BaseAttrType::Impale,  BaseAttrType::ParryProb};
    static std::vector<double> GetShowAttr(const BaseAttr::Values& attrs) {
        std::vector<double> values;
        for (const int type : ShowAttr) values.push_back(attrs[type]);
        return values;
    }

    engine::Node* FlyAttrRoot() { return root_.Get(); }

    bool LoadSrv(VRN_ModuleMgr& IModuleSrv) override {
        IModuleSrv.GFlyAttrMgr = this;
        return true;
    }
    void InitializeSrv() override { NOT_BUILT(); }

private:
    UiRoot root_{"UI/Templates/FlyAttr/FlyAttrRoot"};
};
