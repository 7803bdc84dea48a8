#pragma once
#include <map>

#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "lua/script_fn.h"

class CActorObject;
class CPlayerObject;

// Players who have taken another shape for a while, `CoreEntry::gMorphMgr()`. Whoever changes gets a new actor on
// the other model. An actor that is made meanwhile (after a scene load, or coming into sight) has the right shape
// from the start: the loader reads it here, and in the record of how another player came in.
class TranformMgr : public engine::Component {
public:
    void OnBegin() override;

    void OnChangeBegin(const std::shared_ptr<MsgData>& msg);
    void OnChangeEnd(const std::shared_ptr<MsgData>& msg);
    void DoMorphingFinish(std::int64_t serverID);

    // The local player's: is he in one, on which model, how large, and for how many milliseconds?
    bool IsMorphing() const { return isMorphing; }
    int MorphModelID() const { return morphModelID; }
    float Scale() const { return morphModelScale; }
    int MorphTime() const { return mMorphTime; }

    bool IsInMorph(std::int64_t serverID) const;
    void SetInMorph(std::int64_t serverID, int changeID);  // 0: in none
    float GetMorphWeaponScale(std::int64_t serverID) const;
    void PreLoad();  // fills the pools with the effects and the model of the player's own morph

    static void Describe(engine::Class<TranformMgr>& c);

private:
    void OnSceneBeforeLoading();
    void OnSceneLoaded();
    void OnCleanupUserData() {
        isMorphing = false;
        changes.clear();
    }

    void DoMorphingStart(std::int64_t serverID, int changeID);
    bool GetOff() const;
    void BeginOwn(const LuaTable& change);
    void EndOwn(CPlayerObject& old);
    CPlayerObject& ChangeBody(CPlayerObject& old, int modelID, float scale);
    void ChangeOther(std::int64_t serverID, int changeID);
    void ShowEffects(const CPlayerObject& player);

    bool bSceneLoaded = false;
    bool isMorphing = false;
    int morphModelID = 0;
    float morphModelScale = 1;
    int mMorphTime = 20;
    std::map<std::int64_t, int> changes;  // the row of each player's morph
    ScriptFn<int()> mAngleIdFunc{"ModelManager.AngelModel.GetAngelID"};
    Listeners events_;
};
