#pragma once
#include <map>

#include "assets/pools/effect_pools.h"
#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "lua/script_fn.h"

class CActorObject;
class CPlayerObject;
struct MsgData_sChangeBegin;
struct MsgData_sChangeEnd;

// Morphs: players who have another shape for a while. The hub offers this class as `CoreEntry::gMorphMgr()`. A
// morph replaces the player's actor by an actor with another model. An actor that is created during a morph (after
// a scene load, or when a player comes into sight) has the right shape from the start: the loader asks this class,
// and reads the record with which another player entered.
class TranformMgr : public engine::Component {
public:
    void OnBegin() override;

    void OnChangeBegin(const std::shared_ptr<MsgData_sChangeBegin>& begin);
    void OnChangeEnd(const std::shared_ptr<MsgData_sChangeEnd>& end);
    void DoMorphingFinish(std::int64_t serverID);
    void OnLoginResumed();  // after a lost connection: the message about the morph's end may be lost

    // The local player's morph: whether there is one, its model and scale, and its duration in milliseconds.
    bool IsMorphing() const { return isMorphing; }
    int MorphModelID() const { return morphModelID; }
    float Scale() const { return morphModelScale; }
    int MorphTime() const { return mMorphTime; }

    bool IsInMorph(std::int64_t serverID) const;
    void SetInMorph(std::int64_t serverID, int changeID);  // changeID: row of the morph; 0: no morph
    float GetMorphWeaponScale(std::int64_t serverID) const;

    // Asks the server to dismount the local player, also during a load or a morph, when
    // `RideData::SendChangeRideStateRequest` sends nothing.
    void GetOff() const;

    void PreLoad();  // fills the pools with effects and the model of the player's own morph

    static void Describe(engine::Class<TranformMgr>& c);

private:
    void OnSceneBeforeLoading();
    void OnSceneLoaded();
    void OnCleanupUserData();

    void DoMorphingStart(std::int64_t serverID, int changeID);
    void BeginOwn(const LuaTable& change);
    void EndOwn(CPlayerObject& old);
    void EndOverdue();
    CPlayerObject& ChangeBody(CPlayerObject& old, int modelID, float scale);
    void ChangeOther(std::int64_t serverID, int changeID);
    void ShowEffects(const CPlayerObject& player);

    bool bSceneLoaded = false;
    bool isMorphing = false;
    int morphModelID = 0;
    float morphModelScale = 1;
    int mMorphTime = 20;
    double endTime = 0;                          // of the local player's morph, in real time
    engine::Ref<VRN_EffectAttachPool> lasting_;  // covers the screen during the local player's morph
    std::map<std::int64_t, int> changes;         // row of each player's morph, by server id
    ScriptFn<int()> mAngleIdFunc{"ModelManager.AngelModel.GetAngelID"};
    Listeners events_;
};
