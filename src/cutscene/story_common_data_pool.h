#pragma once
#include <map>

#include "core/event_mgr.h"
#include "engine/objects/object.h"
#include "engine/objects/single.h"

// The effects that sequences have put on actors, one for each configuration id. They are destroyed when the next
// cutscene ends.
class StoryCommonDataPool : public engine::Single<StoryCommonDataPool> {
public:
    void Init();
    void AddActorEffectRecord(int configId, engine::SceneObject* effect);  // replaces the actor's earlier effect
    void RemoveActorEffectRecord(int configId);
    void ClearActorEffectRecords();
    void DataClear() { ClearActorEffectRecords(); }

private:
    std::map<int, engine::Ref<engine::SceneObject>> m_EffectRecords;
    Listeners events_;
};
