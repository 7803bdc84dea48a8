#include "world/things/trap_camp.h"

#include "actor/base_tool.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "core/core_entry.h"
#include "engine/services/text.h"
#include "script/config/config_data_mgr.h"

// ---- traps

void VRN_CTrapObject::Init(int resID, int configID, std::int64_t server, const std::string& strEnterAction,
                           bool isNpc, bool isSimple) {
    m_shadowType = 0;
    CEntity::Init(resID, configID, server, strEnterAction, isNpc, isSimple);
}

void VRN_CTrapObject::InitTrap(engine::SceneObject* trap, engine::Vec3 position) {
    m_trap = trap;
    const LuaTable row = ConfigDataMgr::Instance()->Map().GetTrapConfig(m_ConfigID);
    const bool isRound = row.GetOr<int>("range") == 1;
    if (isRound && !m_WarningefxObj)
        m_WarningefxObj = CoreEntry::gGameObjPoolMgr()->Instantiate("Effect/skill/remain/fx_yujing_yuan");
    if (!m_WarningefxObj) return;
    m_WarningefxObj->node()->SetPosition(VRN_BaseTool::OnGround(position) + engine::Vec3{0, 0.3f, 0});
    if (isRound) {
        const float radius = float(engine::ParseInt(row.GetOr<std::string>("rangepei")).value_or(0));
        m_WarningefxObj->node()->SetLocalScale({2 * radius, 1, 2 * radius});
    }
    RestartCall<&VRN_CTrapObject::OnTrigger>(2);
}

void VRN_CTrapObject::ReturnWarning() {
    if (m_WarningefxObj) CoreEntry::gGameObjPoolMgr()->Destroy(m_WarningefxObj.Get());
    m_WarningefxObj = nullptr;
}

void VRN_CTrapObject::OnTrigger() {
    ReturnWarning();
    if (m_trap) m_trap->SetActive(true);
}

void VRN_CTrapObject::RecycleObj() {
    ReturnWarning();
    // Returns the trap to its pool. A trap without a pool is destroyed.
    if (!CoreEntry::gGameObjPoolMgr()->Destroy(object())) engine::Destroy(object());
}

// ---- camps

void VRN_CCampObject::Init(int resID, int configID, std::int64_t server, const std::string& strEnterAction,
                           bool isNpc, bool isSimple) {
    m_shadowType = 0;
    CEntity::Init(resID, configID, server, strEnterAction, isNpc, isSimple);
}

void VRN_CCampObject::ReturnEffect() {
    if (m_CampEffect) CoreEntry::gGameObjPoolMgr()->Destroy(m_CampEffect.Get());
    m_CampEffect = nullptr;
}

void VRN_CCampObject::ChangeType(CampType type) {
    if (type == m_CampType) return;
    ReturnEffect();
    m_CampType = type;
    const char* path = type == CampType::ME || type == CampType::FRIEND ? "Effect/scence/sf_effect/xianzhi_lv"
                       : type == CampType::ENEMY                        ? "Effect/scence/sf_effect/xianzhi_hong"
                                                                        : nullptr;
    if (!path) return;
    m_CampEffect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(path);
    if (!m_CampEffect) return;
    engine::Attach(m_CampEffect->node(), node());
    m_CampEffect->node()->SetLocalEulerAngles({-90, 0, 90});
    m_CampEffect->node()->SetLocalScale({m_EffectSize.x, m_EffectSize.y, 1});
}

void VRN_CCampObject::RecycleObj() {
    ReturnEffect();
    engine::Destroy(object());
}
