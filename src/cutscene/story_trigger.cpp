/*
 * Plays a sequence when a boss appears: the event passes through OnBossBornEvent to OnBoss of the
 * listed triggers and on to PlayWithCountLimit, which consults the saved count if there is one.
 */
#include "cutscene/story_trigger.h"

#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/services/prefs.h"
#include "handlers/role_mgr.h"

std::string StoryPlayCountSave::GetKeyName() const {
    return engine::Format("{0}-StoryPlayCount-{1}", RoleMgr::Instance()->GUID, StoryName);
}
int StoryPlayCountSave::Get() const { return engine::Prefs::GetInt(GetKeyName(), 0); }
void StoryPlayCountSave::Set(int v) {
    engine::Prefs::SetInt(GetKeyName(), v);
    engine::Prefs::Save();
}

void PlayWithCountLimit(engine::Timeline& sequence) {
    if (auto* save = sequence.Get<StoryPlayCountSave>()) {
        if (save->Get() > 0) return;
        // Saved before playing, so a sequence that is broken off counts as played.
        save->Set(1);
    }
    sequence.Play();
}

void StoryTriggerOnBossBorn::CheckRegister() {
    struct Ear : engine::Single<Ear> {
        Listeners events;
    };
    Ear::Instance()->events.On(GE_FuBen_BossRefresh, [](GameEvent, EventArg) { OnBossBornEvent(); });
}

void StoryTriggerOnBossBorn::OnBossBornEvent() {
    // Uses a copy, since playing may add or remove triggers.
    for (const auto& trigger : std::vector(triggerList))
        if (trigger) trigger->OnBoss();
}

void StoryTriggerOnBossBorn::OnBoss() {
    if (auto* sequence = Get<engine::Timeline>()) PlayWithCountLimit(*sequence);
}
