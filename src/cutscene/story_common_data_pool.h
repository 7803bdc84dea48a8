#pragma once
#include <map>

#include "core/event_mgr.h"
#include "engine/objects/object.h"
#include "engine/objects/single.h"

// The effects that sequences have put on actors, one for each configuration id. They go with the next cutscene's
// end.
class StoryCommonDataPool : public engine::Single<StoryCommonDataPool> {
public:
    void Init();
    void AddActorEffectRecord(int configId, engine::SceneObject* effect);  // in place of the one before
    void RemoveActorEffectRecord(int configId);
    void ClearActorEffectRecords();
    void DataClear() { ClearActorEffectRecords(); }

private:
    std::map<int, engine::Ref<engine::SceneObject>> m_EffectRecords;
    Listeners events_;
};
