#pragma once
#include "actor/actor_object.h"
#include "core/event_mgr.h"

namespace engine {
class BoxCollider;
class CapsuleShape;
}  // namespace engine
struct MsgData_sSceneObjectEnterMonster;

enum Collider_Type : int { CT_NONE = 0, CT_CAPSULE = 1, CT_BOX = 2 };

// Monsters and bosses.
class CMonsterObject : public CActorObject {
public:
    // Set in the model's template.
    bool IsVip = false;
    float StandTimeWhenBehitAsVip = 3;
    bool m_IsUpperAndBasePart = false;

    bool IsUnderAttackAsVip = false;

    void Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
              bool isNpc = false, bool isSimple = false) override;
    void OnWake() override;
    engine::Vec3 GetBoxColliderSize() override;
    engine::Collider* GetCollider() override;
    float GetColliderRadius() override;
    CActorObject* AutoSelTarget(float) override { return m_SelectTargetObject.Get(); }
    float GetDeathDuration() override;
    void ForceToRevive() override;

    void InitAttr(const MsgData_sSceneObjectEnterMonster& es);
    void ShowOrdinaryBar();  // does nothing unless it is a boss whose row asks for such a bar
    bool IsBoss() const { return m_ActorType == AT_BOSS; }
    const LuaTable& MonsterConfig() const { return m_MonsterConfig; }
    Collider_Type ColliderType() const { return m_capCollider ? CT_CAPSULE : m_boxCollider ? CT_BOX : CT_NONE; }
    void VipIsUnderAttack();
    void AttackTimeOut();

    static void Describe(engine::Class<CMonsterObject>& c);

private:
    void OnRecover(EventArg event);
    void AddFootEffect(const std::string& path);

    engine::Ref<engine::CapsuleShape> m_capCollider;
    engine::Ref<engine::BoxCollider> m_boxCollider;
    LuaTable m_MonsterConfig;
    Listeners events_;
};
