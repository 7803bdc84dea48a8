#pragma once
#include <map>

#include "core/event_mgr.h"
#include "engine/objects/object.h"

class CActorObject;

// The question mark over an NPC to whom the player can hand in a finished quest.
class VRN_NPCHeadIcon : public engine::Component {
public:
    void OnTick() override;
    void Set(CActorObject& npc, int configID, std::int64_t serverID);
    bool IsOver(const engine::Node& npc) const { return !pointNode || pointNode->IsBelow(&npc); }
    void RefreshShowState();
    void Remove() { engine::Destroy(this); }

    engine::Ref<engine::SceneObject> wenhao, wenhao_gray;  // set by the template

    static void Describe(engine::Class<VRN_NPCHeadIcon>& c);

private:
    int configId = 0;
    engine::Ref<engine::Node> pointNode;
};

// Manages the icons over NPCs. Only some scenes contain this component.
class VRN_NPCHeadMgr : public engine::Component {
public:
    static VRN_NPCHeadMgr* Instance() { return instance_.Get(); }  // null in a scene without one

    void OnWake() override { instance_ = this; }
    void OnBegin() override;
    void OnModelEventUpdate(CActorObject* actor);  // called when an actor appears; only NPCs get an icon
    void OnModelRemoveUpdate(CActorObject* actor);

    engine::Ref<engine::SceneObject> logoTemplate, grid;  // set by the scene: the icon; parent of its copies

    static void Describe(engine::Class<VRN_NPCHeadMgr>& c);

private:
    void OnTaskUpdate();
    static inline engine::Ref<VRN_NPCHeadMgr> instance_;
    std::map<std::int64_t, engine::Ref<VRN_NPCHeadIcon>> serverByScripts;
    Listeners events_;
};
