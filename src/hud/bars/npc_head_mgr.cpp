/*
 * Keeps one icon per server id over the NPCs and shows its mark while a quest can be handed in
 * there. `OnBegin` covers the NPCs that already exist; later ones come through
 * `OnModelEventUpdate`. Quest events only refresh the marks, while the icon's own tick follows the
 * NPC. Icons of removed NPCs are switched off and kept for reuse under the same id.
 */
#include "hud/bars/npc_head_mgr.h"

#include <algorithm>

#include "activities/quests/task_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/kinds/npc_object.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/game_event.h"

void VRN_NPCHeadIcon::OnTick() {
    if (pointNode) node()->SetPosition(pointNode->position());
}

void VRN_NPCHeadIcon::Set(CActorObject& npc, int configID, std::int64_t) {
    configId = configID;
    pointNode = npc.node()->Child("E_top");
    object()->name = std::to_string(configID);
    OnTick();
    RefreshShowState();
}

void VRN_NPCHeadIcon::RefreshShowState() {
    if (!wenhao) return;
    const TaskMgr& quests = *TaskMgr::Instance();
    const auto own = quests.npcList.find(configId);
    // A quest that has been handed in or given up stays in `npcList` for a while.
    const bool ready = own != quests.npcList.end() && std::ranges::any_of(own->second, [&](const auto& quest) {
                           // The state alone isn't enough: the quest must also still be among the
                           // current ones.
                           return quest.second == QuestState::ReadyToHandIn && quests.GetCurTaskMsg(quest.first);
                       });
    CommonTools::SetActiveEx(wenhao.Get(), ready);
}

void VRN_NPCHeadMgr::OnBegin() {
    events_.On(GE_CC_TaskUpdate, this, &VRN_NPCHeadMgr::OnTaskUpdate);
    for (const auto& npc : ActorObjectMgr::ActorList(CoreEntry::gActorMgr()->GetAllNPCActors()))
        OnModelEventUpdate(npc.Get());
}

void VRN_NPCHeadMgr::OnModelEventUpdate(CActorObject* actor) {
    if (!dynamic_cast<CNpcObject*>(actor) || !logoTemplate) return;
    // This adds an entry even if no icon can be made below, so the other methods check for null.
    engine::Ref<VRN_NPCHeadIcon>& icon = serverByScripts[actor->serverID];
    if (!icon) {
        engine::Node* parent = grid ? grid->node() : nullptr;
        icon = engine::Instantiate(logoTemplate.Get(), {.parent = parent})->Get<VRN_NPCHeadIcon>();
        if (!icon) return;
        icon->node()->SetLocalScale({1, 1, 1});
    }
    // Needed for a reused icon, which `OnModelRemoveUpdate` may have switched off.
    icon->object()->SetActive(true);
    icon->Set(*actor, actor->m_ConfigID, actor->serverID);
}

void VRN_NPCHeadMgr::OnModelRemoveUpdate(CActorObject* actor) {
    // An icon already bound to another body with the same id stays visible.
    const auto icon = serverByScripts.find(actor->serverID);
    if (icon != serverByScripts.end() && icon->second && icon->second->IsOver(*actor->node()))
        icon->second->object()->SetActive(false);
}

void VRN_NPCHeadMgr::OnTaskUpdate() {
    for (const auto& [id, icon] : serverByScripts)
        if (icon) icon->RefreshShowState();
}
