#pragma once
#include "actor/actor_object.h"
#include "engine/objects/ordered_map.h"

struct MsgData_sSceneObjectEnterHuman;

// Any player but the local one; also arena opponents, escort carts and patrols.
class VRN_COtherPlayer : public CActorObject {
public:
    bool m_IsBiaoche = false;  // an escort cart or a patrol
    engine::OrderedMap<int, int> m_skillBindsDict;
    int m_loadIndex = 0;

    void Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
              bool isNpc = false, bool isSimple = false) override;
    using CActorObject::Recover;
    void Recover() override {}
    void NavigateTo(engine::Vec3) override {}
    float GetColliderRadius() override { return 0.5f; }
    void ForceToRevive() override;
    bool IsCanAttack(CActorObject*) override { return true; }
    float GetDeathDuration() override { return 1; }
    void ChangePKStatus(int value) override;

    void InitAttr(const MsgData_sSceneObjectEnterHuman& es);
    void InitPlayerPVPAgent();
    void ShowModel();
    void HideModel();     // shows a marker in its place
    void UpdateMarker();  // during stealth it is off, or everybody would see where the player is
    void HideModelEffect();
    void ShowSkill() { m_ShowSkill = true; }
    void HideSkill() { m_ShowSkill = false; }
    bool IsShowSkill() const { return m_ShowSkill; }
    int PKStatus() const { return mPKStatus; }
    bool NeedAIMode() { return false; }
    bool OnAccelerator() { return false; }
    void AutoCancelTarget();

    static void Describe(engine::Class<VRN_COtherPlayer>& c);

private:
    void ReturnMarker();

    engine::Ref<engine::SceneObject> m_HideEffect;
    bool m_ShowSkill = false;
    bool m_bodyOnly = false;  // `HideModelEffect` has hidden the effects, the magic key and the pet
    int mPKStatus = 0;
};
