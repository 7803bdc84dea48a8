#include "net/awaited.h"

#include <algorithm>

#include "activities/arena/arena_mgr.h"
#include "actor/player_data.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "core/ui_tips.h"
#include "engine/objects/frame.h"
#include "engine/services/log.h"
#include "engine/services/text.h"
#include "handlers/net_logic_game.h"
#include "messages/quests.h"
#include "messages/skills.h"
#include "navigation/maps/map_mgr.h"
#include "net/manager.h"
#include "script/localize_document.h"
#include "world/move_msg_hub.h"

namespace {

constexpr double kPatience = 8;  // seconds
constexpr int kManyRefusals = 5;
constexpr double kLongFrame = 1;  // who was away for longer has not waited

}  // namespace

const std::array<Awaited::Debt, Awaited::kCount> Awaited::kDebts{{
    {"whether the login goes on", [](const Awaited& a) { return a.owesLogin_; }},
    {"the map that it has announced", [](const Awaited& a) { return a.owesMap_; }},
    {"the answer to a teleport", [](const Awaited&) { return VRN_MoveMsgHub::bFly; }},
    // He may be on another map by now, and hasn't heard of it.
    {"why it refuses all that the player does", [](const Awaited& a) { return a.refusals_ >= kManyRefusals; }},
    {"the fight in the arena", [](const Awaited&) { return ArenaMgr::Instance()->AwaitsFight(); }},
}};

void Awaited::Listen() {
    events_.On(GE_SC_ENTER_SCENE, this, &Awaited::EndMap);
    events_.On(GE_SC_STRUCT_DEFResult, this, &Awaited::OnTriggered);
    events_.On(GE_SC_CASTSKILL, this, &Awaited::OnCast);
    events_.On(GE_SKILL_MAGICCOLLDOWN, this, &Awaited::OnCooldown);
    events_.On(GE_TELEPORT, this, &Awaited::OnTeleport);
    events_.On(GE_LOGIN_MSG, this, &Awaited::EndLogin);
    events_.On(GE_CLEANUP_USER_DATA, this, &Awaited::Clear);
}

void Awaited::OnTriggered(EventArg event) {
    const auto answer = event.Msg<MsgData_sStructDefResult>();
    if (!answer) return;
    Count(answer->result != 0);
    if (answer->result == 0 && PlayerData::Instance()->IsInPortal()) ExpectMap();
}

void Awaited::OnCast(const MsgData_sCastMagic& answer) {
    if (answer.ResultCode != 0) Count(true);
}

void Awaited::OnTeleport(EventArg event) { Count(event->intParameter1 != 0); }

void Awaited::Clear() {
    owesLogin_ = owesMap_ = false;
    refusals_ = 0;
    waits_ = {};
}

void Awaited::Update() {
    const double now = engine::Clock::RealTime();
    const double passed = std::min(now - std::exchange(last_, now), kLongFrame);
    const MapMgr& map = *MapMgr::Instance();
    // In a load others wait, and over the link to another server the scripts log in.
    if (map.IsLoading || map.CurMapType() < MapMgr::Map_SelectRole || !CoreEntry::netMgr()->IsNetConnectted() ||
        NetLogicGame::Instance()->IsCrossLinking) {
        waits_ = {};
        return;
    }
    for (std::size_t i = 0; i < kDebts.size(); ++i) {
        Wait& wait = waits_[i];
        if (!kDebts[i].isOpen(*this)) {
            wait = {};
        } else if ((wait.seconds += passed) >= kPatience) {
            return Overdue(kDebts[i].what, wait);
        }
    }
}

void Awaited::Overdue(const char* what, Wait& wait) {
    engine::WriteLog(wait.hasResumed ? engine::LogKind::Error : engine::LogKind::Warning,
                     engine::Format("the server doesn't tell {0}: the login is {1}", what,
                                    wait.hasResumed ? "begun anew" : "resumed"));
    wait.seconds = 0;
    refusals_ = 0;
    owesMap_ = VRN_MoveMsgHub::bFly = false;  // a resumed login tells where the player stands
    if (!std::exchange(wait.hasResumed, true)) return reconnect_.ReqReconnect();
    constexpr int kCannotResume = 1101;
    UITips::ShowTips(LocalizeDocument::GetDoc(kCannotResume));
    reconnect_.RequestToLogin();
}
