#pragma once
#include "actor/entity.h"

// A trap. If it is meant for enemies only, it appears when the server triggers it. If it is also round, a warning
// shows its range first, and the trap appears after two seconds at the latest.
class VRN_CTrapObject : public CEntity {
public:
    void Init(int resID, int configID, std::int64_t serverID, const std::string& strEnterAction,
              bool isNpc = false, bool isSimple = false) override;
    void InitTrap(engine::SceneObject* object, engine::Vec3 position);
    void OnTrigger();
    void RecycleObj() override;

    static void Describe(engine::Class<VRN_CTrapObject>& c);

private:
    void ReturnWarning();

    engine::Ref<engine::SceneObject> m_WarningefxObj, m_trap;
};

enum class CampType : int { NONE = 0, ME = 1, FRIEND = 2, ENEMY = 3, NEUTRAL = 4 };

// A marked area of ground. Its colour shows whether it belongs to a friend or an enemy.
class VRN_CCampObject : public CEntity {
public:
    engine::Vec3 m_EffectSize{1};

    void Init(int resID, int configID, std::int64_t serverID, const std::string& strEnterAction,
              bool isNpc = false, bool isSimple = false) override;
    void ChangeType(CampType type);
    void RecycleObj() override;
    CampType CampObjType() const { return m_CampType; }
    engine::SceneObject* CampEffect() const { return m_CampEffect.Get(); }

    static void Describe(engine::Class<VRN_CCampObject>& c);

private:
    void ReturnEffect();

    CampType m_CampType = CampType::NONE;
    engine::Ref<engine::SceneObject> m_CampEffect;
};
