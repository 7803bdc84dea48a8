#pragma once
#include <map>
#include <set>

#include "engine/objects/object.h"
#include "engine/services/log.h"

struct MsgData;

// Players who have taken another shape for a while, `CoreEntry::gMorphMgr()`.
class TranformMgr : public engine::Component {
public:
    void OnChangeBegin(const std::shared_ptr<MsgData>&) { NOT_BUILT(); }
    void OnChangeEnd(const std::shared_ptr<MsgData>&) { NOT_BUILT(); }
    // The local player's: is he in one, on which model and how large?
    bool IsMorphing() const { return isMorphing; }
    int MorphModelID() const { return morphModelID; }
    float Scale() const { return morphModelScale; }

    bool IsInMorph(std::int64_t serverID) const;
    void SetInMorph(std::int64_t serverID) { mMorDict.insert(serverID); }
    float GetMorphWeaponScale(std::int64_t serverID) const;
    void PreLoad() { NOT_BUILT(); }  // fills the pools with the morphs' models

private:
    bool isMorphing = false;
    int morphModelID = 0;
    float morphModelScale = 1;
    std::set<std::int64_t> mMorDict;             // others who are in a morph
    std::map<std::int64_t, int> mMorChangeDict;  // the row of each morph that was seen to begin
};
