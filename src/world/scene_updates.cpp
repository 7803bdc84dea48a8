// The server's changes to objects that have entered the scene. Some of them aren't created yet.
#include <algorithm>
#include <cmath>

#include "activities/arena/arena_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/kinds/main_player.h"
#include "actor/kinds/other_player.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "actor/role_data.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/ui_tips.h"
#include "engine/services/text.h"
#include "handlers/net_logic_game.h"
#include "lua/script_fn.h"
#include "messages/dungeons.h"
#include "messages/growth.h"
#include "messages/scene.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/agents/auto_fight_settings.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/map_types.h"
#include "script/config/config_data_mgr.h"
#include "script/localize_document.h"
#include "ui/panels/tip_auto_close.h"
#include "world/actor_loader.h"
#include "world/actor_msg_mgr.h"
#include "world/entity_mgr.h"
#include "world/look_parts.h"
#include "world/move_msg_hub.h"
#include "world/things/collection_object.h"
#include "world/things/portal_object.h"
#include "world/things/trap_camp.h"

namespace {

CActorObject* ActorOf(std::int64_t id) { return CoreEntry::gActorMgr()->GetActorByServerID(id); }

// Writes a change of the look into the player's record, too. The player's actor may not exist yet, or be created
// again later with another model.
void KeepLook(MsgData_sSceneObjectEnterHuman& record, int type, int value) {
    if (const LookPart* part = FindLookPart(type)) record.*part->record = value;
    if (type == ShowChange::Ride) record.Ride = value;
    if (type == ShowChange::Title || type == ShowChange::NoTitle)
        record.Title[0] = type == ShowChange::Title ? value : 0;
    if (type == ShowChange::PKState) record.PKStatus = u8(value);
    if (type == ShowChange::Faction) record.Faction = u8(value);
    if (type == ShowChange::Transfer) record.TransferID = value;
}

}  // namespace

void VRN_ActorMsgMgr::ListenToUpdates() {
    events_.On(GE_SC_ATTRINFO, this, &VRN_ActorMsgMgr::OnRoleAttrInfo);
    events_.On(GE_SC_VIEWCHANGE, this, &VRN_ActorMsgMgr::OnViewChange);
    events_.On(GE_SC_PLAYER_SHOW_CHANGED, this, &VRN_ActorMsgMgr::OnPlayerShowChanged);
    events_.On(GE_STATE_CHANGED, this, &VRN_ActorMsgMgr::OnStateChanged);
    events_.On(GE_SC_REVIVE, this, &VRN_ActorMsgMgr::OnRevive);
    events_.On(GE_PLAYER_DEATH, this, &VRN_ActorMsgMgr::OnPlayerDeath);
    for (const GameEvent ge : {GE_PLAYER_PK_MODE, GE_TEAM_INFO, GE_TEAM_JOIN, GE_TEAM_EXIT, GE_GUILD_INFO,
                               GE_GUILD_MEMBER_LIST, GE_GUILD_QUIT, GE_GUILD_DISMISS, GE_GUILD_KICK_MEMBER})
        events_.On(ge, this, &VRN_ActorMsgMgr::OnPlayerPKMode);
    events_.On(GS_SC_TRIGGERTRAP, this, &VRN_ActorMsgMgr::OnTriggerTrap);
    events_.On(GE_CAMP_ENER, this, &VRN_ActorMsgMgr::OnCampEnter);
    events_.On(GE_CAMP_LEAVE, this, &VRN_ActorMsgMgr::OnCampLeave);
    events_.On(GE_CAMP_UPDATE, this, &VRN_ActorMsgMgr::OnCampUpdate);
    events_.On(GE_OBJ_HONGYAN_LEVEL, this, &VRN_ActorMsgMgr::OnSceneObjHongyanLevel);
    events_.On(GE_MONSTER_BELONG, this, &VRN_ActorMsgMgr::OnSceneMonsterBelong);
}

// ---- traps and camps

void VRN_ActorMsgMgr::OnTriggerTrap(const MsgData_sTriggerTrap& message) {
    WhenPresent<VRN_CTrapObject>(std::int64_t(message.TrapRoleID), {GS_SC_TRIGGERTRAP, 0},
                                 [](auto& trap) { trap.OnTrigger(); });
}

void VRN_ActorMsgMgr::OnCampEnter(EventArg event) {
    const engine::Vec3 size{event->floatParameter};
    const auto type = CampType(event->intParameter);
    const engine::Vec3 place = CommonTools::ServerPosToClient(event->intParameter1, event->intParameter2);
    CEntity* known = CoreEntry::gEntityMgr()->GetCampByServerID(event->longParameter);
    auto* camp = dynamic_cast<VRN_CCampObject*>(known);
    if (camp) {
        camp->SetPosition(place.x, place.z);
        camp->ChangeType(CampType::NONE);  // forces a new effect, in the new size
    } else {
        camp = CoreEntry::gSceneLoader()->LoadCamp(event->longParameter, place, size)->Get<VRN_CCampObject>();
    }
    camp->m_EffectSize = size;
    camp->ChangeType(type);
}

void VRN_ActorMsgMgr::OnCampLeave(EventArg event) {
    const std::int64_t id = event->longParameter;
    CEntity* camp = CoreEntry::gEntityMgr()->GetCampByServerID(id);
    CoreEntry::gEntityMgr()->RemoveCampByServerID(id);
    if (camp) camp->RecycleObj();
}

void VRN_ActorMsgMgr::OnCampUpdate(EventArg event) {
    CEntity* entity = CoreEntry::gEntityMgr()->GetCampByServerID(event->longParameter);
    if (auto* camp = dynamic_cast<VRN_CCampObject*>(entity)) camp->ChangeType(CampType(event->intParameter));
}

// ---- PK mode, teams, guilds and camps

// The colours of the bars show which players the local player may attack.
void VRN_ActorMsgMgr::OnPlayerPKMode() {
    const auto players = CoreEntry::gActorMgr()->GetAllPlayerActors();
    for (const auto& player : players)
        if (player && player->mHealth) player->mHealth->OnPKModeStatus();
}

void VRN_ActorMsgMgr::EachPlayerRecord(const std::function<void(MsgData_sSceneObjectEnterHuman&)>& change) {
    for (const SceneObj& entry : mSceneDataList)
        if (auto* player = dynamic_cast<MsgData_sSceneObjectEnterHuman*>(entry.record.get())) change(*player);
    for (const Human& waiting : mBackPlayers)
        if (waiting) change(*waiting);
}

// ---- attributes

void VRN_ActorMsgMgr::OnSceneObjHongyanLevel(const MsgData_sSceneObjHoneYanLevel& level) {
    WhenPresent<CActorObject>(level.RoleID, {GE_OBJ_HONGYAN_LEVEL, 0},
                              [=](auto& actor) { actor.UpdatePetAttr(level); });
}

void VRN_ActorMsgMgr::OnRoleAttrInfo(const MsgData_sRoleAttrInfoNotify& attrs) {
    // First, because a revival restores the full health.
    if (fallen_ && fallen_->serverID == attrs.RoleID) NoticeMissedRevival(*fallen_, attrs);
    if (auto* actor = dynamic_cast<CActorObject*>(Receiver(attrs.RoleID)))
        return actor->UpdateAttr(attrs.AttrList);
    // Each attribute waits by itself, because the next message may contain others.
    for (const auto& attr : attrs.AttrList)
        if (attr)
            WhenPresent<CActorObject>(attrs.RoleID, {GE_SC_ATTRINFO, attr->AttrType},
                                      [=](auto& actor) { actor.UpdateAttr({attr}); });
}

void VRN_ActorMsgMgr::OnStateChanged(const MsgData_sStateChanged& change) {
    WhenPresent<CActorObject>(change.RoleID, {GE_STATE_CHANGED, change.State},
                              [=](auto& actor) { actor.Attr().SetUnitBit(change.State, change.IsSet != 0); });
}

void VRN_ActorMsgMgr::OnSceneMonsterBelong(const MsgData_sMonsterBelong& belong) {
    WhenPresent<CActorObject>(belong.RoleID, {GE_MONSTER_BELONG, 0}, [=](auto& actor) {
        actor.mBelongType = belong.BelongType;
        actor.mBelongID = belong.BelongID;
        actor.ChangeMonsterBelong(belong.BelongType, belong.BelongID);
    });
}

void VRN_ActorMsgMgr::OnViewChange(const MsgData_sViewChangeInfoNotify& view) {
    if (EntityType(view.ObjectType) != EntityType::EnEntType_GatherObj) return;
    for (const auto& attr : view.AttrList)
        WhenPresent<VRN_CCollectionObject>(view.RoleID, {GE_SC_VIEWCHANGE, attr->AttrType}, [=](auto& collection) {
            if (attr->AttrType == 2) collection.m_OwnID = attr->AttrValue;
            if (attr->AttrType == 3) collection.m_OwnType = int(attr->AttrValue);
            collection.Change();
        });
}

// ---- changes to a player's look

void VRN_ActorMsgMgr::OnPlayerShowChanged(const MsgData_sPlayerShowChanged& change) {
    const int value = change.Value;
    if (change.RoleID == PlayerData::Instance()->RoleID) PlayerData::Instance()->OnShowChanged(change.Type, value);
    const auto record = std::dynamic_pointer_cast<MsgData_sSceneObjectEnterHuman>(GetEntityData(change.RoleID));
    if (record) KeepLook(*record, change.Type, value);
    CActorObject* actor = ActorOf(change.RoleID);
    if (!actor || !actor->m_BaseAttr) return;
    BaseAttr& attr = *actor->m_BaseAttr;
    if (const LookPart* part = FindLookPart(change.Type)) {
        part->Keep(attr, LookPart::Actor, value);
        return part->show(*actor, value);
    }
    switch (change.Type) {
        case ShowChange::Ride:
            return actor->FuckHorse(value);
        case ShowChange::Title:
        case ShowChange::NoTitle:
            attr.HeroTitle = change.Type == ShowChange::Title ? value : 0;
            return actor->ChangeHeroTitle(attr.HeroTitle);
        case ShowChange::PKState:
            return actor->ChangePKStatus(value);
        case ShowChange::Faction:
            attr.Faction = value;
            actor->ChangeFaction(value);
            return OnPlayerPKMode();
        case ShowChange::Transfer:
            attr.TransferLevel = BaseAttr::GetTransferLevel(value);
            return;
        default:
            return;
    }
}

// ---- revival

void VRN_ActorMsgMgr::OnRevive(const MsgData_sRevive& revive) {
    switch (revive.Result) {
        case -1:
        case -3:
        case -4:
        case -5:
            return UITips::ShowTips(LocalizeDocument::GetDoc(1400 - revive.Result));
        case 0:
            break;
        default:
            return;
    }
    CActorObject* actor = ActorOf(revive.RoleID);
    if (revives_ == actor) revives_ = nullptr;
    if (fallen_ == actor) fallen_ = nullptr;
    // The place is applied or stored at once: the actor may walk on before it is revived.
    const engine::Vec2 at{revive.PosX, revive.PosY};
    MapMgr::Instance()->OnPlace(revive.RoleID, at);
    if (actor) {
        PlayerData::Instance()->ReviceHideLessTime = 0;
        const engine::Vec3 from = actor->GetPosition();
        if (std::isfinite(at.x) && std::isfinite(at.y)) actor->CEntity::SetPosition(at.x, at.y);
        if (actor->IsMainPlayer()) VRN_CPortalObject::OnArrival(from);
    } else {
        MsgData_sChangePos place;
        place.RoleID = revive.RoleID, place.PosX = revive.PosX, place.PosY = revive.PosY;
        VRN_MoveMsgHub::Instance()->PlaceLater(place);
    }
    WhenPresent<CActorObject>(revive.RoleID, {GE_SC_OBJ_DEAD, 0}, [wasThere = actor != nullptr](auto& revived) {
        if (wasThere || revived.IsDeath()) return revived.StartRevive();
        revived.SetCurHp(revived.m_curHP = revived.maxHp());  // its death was never shown
    });
}

void VRN_ActorMsgMgr::OnPlayerDeath(EventArg event) {
    auto* player = event->goParameter ? event->goParameter->Get<CActorObject>() : nullptr;
    if (ArenaMgr::Instance()->IsArenaFight() || !player || player->serverID != RoleData::Instance()->serverID)
        return;
    const int type =
        ConfigDataMgr::Instance()->Map().GetMapConfig(MapMgr::Instance()->EnterMapId).GetOr<int>("type");
    if (map_types::IgnoresDeath(type)) return;
    if (map_types::IsLostByDeath(type)) {
        auto result = std::make_shared<MsgData_sPersonalBossResult>();
        result->result = 1;
        return Fire(GE_PersonalBossResult, result);
    }
    const bool revives = map_types::RevivesAfterCountdown(type);
    if (!revives && !map_types::ShowsCountdownOnly(type)) return AskForRevival(*player);
    const int seconds = ConfigDataMgr::Instance()->Consts().GetValue<int>(std::string("zhiyuanfb"), "val1");
    TipAutoClose::Show(seconds, LocalizeDocument::GetDoc(1414), [revives](int left) {
        if (revives && left == 0) CoreEntry::gSceneObjMgr()->RequestRevival();
        return engine::Format(LocalizeDocument::GetDoc(1415), engine::ToText(left));
    });
}

void VRN_ActorMsgMgr::RequestRevival() {
    revives_ = MainPlayer();
    NetLogicGame::Instance()->SendReqRevive(2, 1);
}

// On some maps the server revives players without a request. If the connection was lost just then, only the health
// that the server reports afterwards tells that the player is alive.
void VRN_ActorMsgMgr::NoticeMissedRevival(CActorObject& player, const MsgData_sRoleAttrInfoNotify& attrs) {
    const auto isHealth = [](const auto& attr) {
        return attr && BaseAttr::GetBasicAttrTypeFromStatType(attr->AttrType) == BaseAttrType::CurHP;
    };
    const auto health = std::ranges::find_if(attrs.AttrList, isHealth);
    if (health == attrs.AttrList.end()) return;
    fallen_ = nullptr;
    if ((*health)->AttrValue <= 0 || ArenaMgr::Instance()->IsArenaFight()) return;
    const auto revival = std::make_shared<MsgData_sRevive>();
    revival->RoleID = player.serverID;
    revival->PosX = revival->PosY = NAN;  // stays there, or is on the way to another map
    Fire(GE_SC_REVIVE, revival);
}

// The request or its answer may have been lost with the connection.
void VRN_ActorMsgMgr::OnLoginResumed() {
    CActorObject* player = MainPlayer();
    fallen_ = player && player->IsDeath() ? player : nullptr;
    if (revives_ && revives_->IsDeath()) RequestRevival();
}

void VRN_ActorMsgMgr::AskForRevival(CActorObject& player) {
    static ScriptFn<void()> byItself{"CommonRevive", Bind::EachCall}, simple{"CommonReviveSimple", Bind::EachCall};
    static ScriptFn<void(std::string)> killed{"CommonPKReviveSimple", Bind::EachCall};
    AutoFightAIMgr& fight = *CoreEntry::gAutoAIMgr();
    if (fight.AutoFight() && fight.Config()->Relive()) return byItself.Try();
    const auto* killer = dynamic_cast<VRN_COtherPlayer*>(player.m_hitActorObject.Get());
    const std::string name = killer && killer->m_BaseAttr ? killer->m_BaseAttr->Name : killer_;
    name.empty() ? simple.Try() : killed.Try(name);
}
