#pragma once
#include "actor/actor_object.h"

// A pet: a hero that walks with a player.
class CPetObject : public CActorObject {
public:
    std::int64_t m_MasterServerID = 0;
    LuaTable m_PetConfig;
    int m_starlevel = 0;

    void Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
              bool isNpc = false, bool isSimple = false) override;
    void OnTick() override;
    void OnRemove() override;
    void NavigateTo(engine::Vec3 pos) override;
    void ForceToRevive() override {}
    void TakeOver(CActorObject& old) override;
    void UpdatePetAttr(const MsgData_sSceneObjHoneYanLevel& attrs) override;
    void UpdateAttr(const std::vector<std::shared_ptr<MsgData_sClientAttr>>& attrs) override;
    float GetSpeed() override { return m_CurSpeed; }
    float GetDeathDuration() override { return 1; }

    void SetMaster(const CActorObject* master);
    void SetMaster(std::int64_t ownerID) { m_MasterServerID = ownerID; }
    // Returns null while the master is missing. A master may arrive after the pet, and gets a new actor with each
    // new shape.
    CActorObject* Master() const;
    void InitSpeed(float speed);
    void InitPetAgent();
    engine::Component* PetAgent();  // scripts call it `VRN_PetAgent`
    bool NeedAIMode() { return false; }

    static void Describe(engine::Class<CPetObject>& c);

private:
    bool StaysSeen() const override;  // true for pets of high quality, which only stealth hides
    void ShowMeshes(bool shown) override;

    float m_CurSpeed = 0;
    bool m_IsLerp = false;
    float m_TimeParam = 0, m_TimeScale = 0;
    engine::Ref<engine::SceneObject> m_Effect;
};
