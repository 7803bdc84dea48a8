#include "net/awaited.h"

#include <algorithm>

#include "actor/player_data.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "core/ui_tips.h"
#include "engine/objects/frame.h"
#include "engine/services/log.h"
#include "engine/services/text.h"
#include "handlers/net_logic_game.h"
#include "handlers/role_mgr.h"
#include "messages/quests.h"
#include "messages/scene.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "net/manager.h"
#include "script/localize_document.h"
#include "world/entity_mgr.h"
#include "world/move_msg_hub.h"
#include "world/things/portal_object.h"

namespace {

constexpr double kPatience = 30;  // seconds until an answer counts as missing
constexpr double kLongFrame = 1;  // seconds; longer frames, such as after a pause, count as this long

}  // namespace

void Awaited::Listen() {
    events_.On(GE_SC_ENTER_SCENE, this, &Awaited::Clear);
    events_.On(GE_LOGIN_MSG, this, &Awaited::Clear);
    events_.On(GE_CLEANUP_USER_DATA, this, &Awaited::Clear);
    events_.On(GE_SC_STRUCT_DEFResult, this, &Awaited::OnTriggered);
    events_.On(GE_SC_REVIVE, this, &Awaited::OnRevive);
}

// ---- expected answers

void Awaited::Expect(Answer answer) {
    if (answer > expected_) WaitFor(answer);
}

void Awaited::OnLink() { WaitFor(RoleMgr::Instance()->IsLogin ? Login : Nothing); }
void Awaited::ExpectResume() { Expect(Resume); }
void Awaited::ExpectRevival() { Expect(Revival); }

void Awaited::ExpectMap() {
    if (!MapMgr::Instance()->IsComing()) Expect(Map);
}

void Awaited::OnTriggered(const MsgData_sStructDefResult& answer) {
    auto* portal = dynamic_cast<VRN_CPortalObject*>(CoreEntry::gEntityMgr()->GetPortalByServerID(answer.cID));
    if (!portal) return;
    const int map = portal->PortalCfg().GetOr<int>("targetMap");
    const bool leaves = answer.result == 0 && map && map != MapMgr::Instance()->EnterMapId;
    leaves ? ExpectMap() : PlayerData::Instance()->SetIsInPortal(false);
    if (answer.result != 0) VRN_CrossScenePathFinder::Instance()->OnRefusal(portal->isInRange());
}

// A refusal counts as an answer, too. The server sends it only to the player who asked.
void Awaited::OnRevive(const MsgData_sRevive& answer) {
    const bool isOwn = answer.Result != 0 || answer.RoleID == PlayerData::Instance()->RoleID;
    if (expected_ == Revival && isOwn) Clear();
}

// ---- time

void Awaited::Update() {
    const double now = engine::Clock::RealTime();
    const double passed = std::min(now - std::exchange(last_, now), kLongFrame);
    const MapMgr& map = *MapMgr::Instance();
    // Doesn't count the time before the role selection, while a map loads, while there is no connection, or while
    // the player is on another server or on the way there.
    if (map.IsLoading || map.CurMapType() < MapMgr::Map_SelectRole || !CoreEntry::netMgr()->IsNetConnectted() ||
        NetLogicGame::Instance()->IsCrossLinking)
        return;
    sinceTeleport_ = VRN_MoveMsgHub::bFly ? sinceTeleport_ + passed : 0;
    if (sinceTeleport_ >= kPatience) VRN_MoveMsgHub::bFly = false;
    waited_ += passed;
    if (expected_ && waited_ >= kPatience) OnTimeout();
}

void Awaited::OnTimeout() {
    constexpr const char* kWhat[] = {"", "the player's revival", "the change to another map", "the login",
                                     "that the login is resumed"};
    const bool isHopeless = expected_ == Resume;
    engine::WriteLog(isHopeless ? engine::LogKind::Error : engine::LogKind::Warning,
                     engine::Format("the server hasn't confirmed {0}: the client {1}", kWhat[expected_],
                                    isHopeless ? "returns to the login screen" : "resumes the login"));
    if (!isHopeless) return reconnect_.ReqReconnect();
    Clear();
    constexpr int kCannotResume = 1101;
    UITips::ShowTips(LocalizeDocument::GetDoc(kCannotResume));
    reconnect_.RequestToLogin();
}
