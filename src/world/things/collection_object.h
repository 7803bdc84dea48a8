#pragma once
#include "actor/entity.h"
#include "core/event_mgr.h"
#include "lua/lua_handle.h"

// An object that players can gather.
class VRN_CCollectionObject : public CEntity {
public:
    int m_OwnType = 0;  // an `ObjBelongType`
    std::int64_t m_OwnID = 0;

    void Init(int resID, int configID, std::int64_t serverID, const std::string& strEnterAction,
              bool isNpc = false, bool isSimple = false) override;
    void OnActivate() override;
    void OnDeactivate() override;
    void RecycleObj() override { engine::Destroy(object()); }
    const std::string& Name() const { return m_Name; }
    bool CheckBelong() const;  // false when it belongs to the player's own guild
    bool CanCollect() const;
    bool IsGathered() const { return m_bCollect; }  // the player can't gather it again
    void Change();                                  // updates the owner's banner
    void TriggerCreate();                           // called once all its members are set
    void SelectTarget();
    // Lets the player run here and gather it. Like `Gather`, returns false when the player can't do so now.
    bool Approach();
    // Lets the player gather it, and asks the server for it. The server doesn't know objects without a server id,
    // which scripts have placed.
    bool Gather();
    void StopGathering();  // called when the server refuses, or when it disappears
    void Collect();        // called when the player has gathered it

    static void Describe(engine::Class<VRN_CCollectionObject>& c);

private:
    bool IsWanted() const;
    void ShowHighlight();
    void Tell(bool appears);

    std::string m_Name;
    bool m_bCollect = false;
    int m_nModelId = 0;
    engine::Ref<engine::SceneObject> effectObj;
    Listeners events_;
};
