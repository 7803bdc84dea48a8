#pragma once
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "engine/show/timeline.h"

// On a sequence's object: `PlayWithCountLimit` plays the sequence only once for each account.
class StoryPlayCountSave : public engine::Component {
public:
    std::string StoryName, KeyTag;

    std::string GetKeyName() const;
    using engine::Component::Get;
    int Get() const;
    void Set(int v);

    static void Describe(engine::Class<StoryPlayCountSave>& c);
};

void PlayWithCountLimit(engine::Timeline& sequence);

// On a sequence's object: plays the sequence when the scripts report that a boss has appeared.
class StoryTriggerOnBossBorn : public engine::Component {
public:
    static void CheckRegister();  // begins to listen; called for each new monster
    static void OnBossBornEvent();
    void OnBoss();

    void OnWake() override { triggerList.push_back(this); }
    void OnRemove() override { std::erase(triggerList, engine::Ref(this)); }

    static void Describe(engine::Class<StoryTriggerOnBossBorn>& c);

private:
    static inline std::vector<engine::Ref<StoryTriggerOnBossBorn>> triggerList;
};
