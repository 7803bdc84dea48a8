/*
 * Decides what happens when the player talks to an NPC, and measures whether the player is near a
 * place. `OpenNpcTk` tries three things in order: the offer of an activity, the cutscene for
 * handing in a quest, and the normal dialog panel. The first that applies ends the search.
 */
#include "activities/quests/npc_tools.h"

#include "activities/quests/task_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/kinds/main_player.h"
#include "actor/player_data.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/ui_tips.h"
#include "cutscene/plot_ani_mgr.h"
#include "script/config/config_data_mgr.h"
#include "script/localize_document.h"
#include "ui/panels/panel_mgr.h"

using engine::Vec3;

namespace {

float DistanceSqr(Vec3 place) {
    const Vec3 way = place - TaskMgr::Instance()->MyPlayPos();
    // Height is ignored, and the distance stays squared, so callers compare it with a squared
    // radius.
    return way.x * way.x + way.z * way.z;
}

// Asks the player to take part in the NPC's activity. Returns false when the NPC should open its normal dialog
// instead.
bool OfferActivity(int npcId) {
    constexpr int kActivity = 12;
    const LuaTable npc = ConfigDataMgr::Instance()->Actor().GetNPCConfig(npcId);
    if (npc.GetOr<int>("type") != kActivity) return false;
    const int id = npc.GetOr<int>("activityId");
    const LuaTable activity = ConfigDataMgr::Instance()->Common().GetActivityConfig(id);
    // True without a tip: an NPC whose activity has no row opens no normal dialog either.
    if (!activity) return true;
    // Players below the NPC's level get the normal dialog.
    if (PlayerData::Instance()->BaseAttr.Level() < npc.GetOr<int>("level")) return false;
    const auto text = &LocalizeDocument::GetDoc;
    UITips::ShowTipsDialog(
        text(1, ""), LocalizeDocument::GetDocOf(1109, activity.GetOr<std::string>("name")), text(2, ""),
        [id] { BaseAttr::SendActivityEnter(id, 0); }, text(3, ""), [] {});
    return true;
}

bool PlayHandInScene(int npcId) {
    const TaskMgr& quests = *TaskMgr::Instance();
    if (quests.CheckNpcWithTaskState(npcId) != QuestState::ReadyToHandIn) return false;
    const int quest = quests.CheckNpcWithTaskId(npcId, QuestState::ReadyToHandIn);
    PlotAniMgr& scenes = *PlotAniMgr::Instance();
    // Without a cutscene for this quest, the normal dialog handles it.
    if (!scenes.IsHaveTaskSubmitAnimation(quest)) return false;
    scenes.ChechSubmitTaskPlayAni(quest);
    return true;
}

}  // namespace

void NPCTools::OpenNpcTk(int npcId, int addTask) const {
    if (CPlayerObject* player = MainPlayer()) player->StopMove(true);
    if (OfferActivity(npcId) || PlayHandInScene(npcId)) return;
    constexpr const char* kPanel = "NPCCommonTkPanel";
    MainPanelMgr& panels = *MainPanelMgr::Instance();
    if (const PanelBase* panel = panels.GetPanel(kPanel); panel && panel->IsShown()) return;
    // The callback captures copies, since it may run after this function has returned. The event
    // waits for it so that the panel can receive the NPC's id.
    panels.ShowPanel(kPanel, true, [npcId, addTask] {
        Fire(GE_CC_OPENTONPCMSG, [&](EventParameter& p) {
            p.intParameter = npcId;
            p.intParameter1 = addTask;
            if (addTask == 0) p.objParameter = CoreEntry::gActorMgr()->GetActorByConfigID(npcId);
        });
    });
}

// Doubling the square widens the circle to about 1.41 times `r`: with `r` 5, a distance of 6
// passes here (36 <= 50) but not in `bInAreaEx` (36 > 25).
bool NPCTools::bInArea(Vec3 tt, float r) const { return DistanceSqr(tt) <= 2 * r * r; }
bool NPCTools::bInAreaEx(Vec3 tt, float r) const { return DistanceSqr(tt) <= r * r; }
ACTOR_STATE NPCTools::PlayerState() const { return TaskMgr::Instance()->IsStandState(); }
