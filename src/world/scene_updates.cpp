// What the server changes on those who are in the scene.
#include <cmath>
#include <unordered_map>

#include "activities/arena/arena_mgr.h"
#include "actor/base_attr.h"
#include "actor/other_player.h"
#include "actor/player_object.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/ui_tips.h"
#include "engine/services/text.h"
#include "handlers/net_logic_game.h"
#include "handlers/player_data.h"
#include "handlers/role_data.h"
#include "hud/bars/player_hp.h"
#include "lua/script_fn.h"
#include "messages/dungeons.h"
#include "messages/growth.h"
#include "messages/scene.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/agents/auto_fight_settings.h"
#include "navigation/maps/map_mgr.h"
#include "script/config/config_data_mgr.h"
#include "script/localize_document.h"
#include "ui/panels/tip_auto_close.h"
#include "world/actor_loader.h"
#include "world/actor_msg_mgr.h"
#include "world/actor_object_mgr.h"
#include "world/entity_mgr.h"
#include "world/things/collection_object.h"
#include "world/things/trap_camp.h"

namespace {

CActorObject* ActorOf(std::int64_t id) { return CoreEntry::gActorMgr()->GetActorByServerID(id); }

// The parts of a look follow from the attributes together: each change picks the model anew.
struct Look {
    CActorObject& actor;
    BaseAttr& attr;

    int Fashion(int id) const { return attr.FashionState ? 0 : id; }
    void Clothes() const {
        actor.ChangeClothes(CoreEntry::gSceneLoader()->GetClothesModelID(Fashion(attr.FashionDress), attr.Dress,
                                                                         attr.Prof(), attr.EquipStarMin));
    }
    void Weapon(int fashion) const {
        actor.ChangeWeapon(
            CoreEntry::gSceneLoader()->GetWeaponModelID(fashion, attr.ShenBing, attr.Weapon, attr.Prof()));
    }
    void Weapon() const { Weapon(Fashion(attr.FashionWeapon)); }
    void Wing() const {
        actor.ChangeWing(
            CoreEntry::gSceneLoader()->GetWingModelID(Fashion(attr.FashionWing), attr.Wing, attr.Prof()));
    }
};

// Whoever is still to be made, or is made anew in another shape, is dressed by his record.
void KeepLook(MsgData_sSceneObjectEnterHuman& record, int type, int value) {
    using Record = MsgData_sSceneObjectEnterHuman;
    static const std::unordered_map<int, int Record::*> kFields = {
        {3, &Record::Dress},        {4, &Record::Weapon},        {6, &Record::Ride},
        {11, &Record::FashionWing}, {12, &Record::FashionDress}, {13, &Record::FashionWeapon},
        {14, &Record::ShenBin},     {19, &Record::Wing},         {29, &Record::Footprints},
        {30, &Record::MagicKey},    {35, &Record::GuanZhi},      {42, &Record::MingLun},
        {47, &Record::ZhenfaId},    {51, &Record::FashionState}, {52, &Record::EquipStarMin},
        {54, &Record::LordSuitId},  {55, &Record::WeddingId},
    };
    if (const auto field = kFields.find(type); field != kFields.end()) record.*field->second = value;
    if (type == 8 || type == 9) record.Title[0] = type == 8 ? value : 0;
    if (type == 10) record.PKStatus = u8(value);
    if (type == 15) record.Faction = u8(value);
}

}  // namespace

void VRN_ActorMsgMgr::ListenToUpdates() {
    EventMgr& events = *CoreEntry::gEventMgr();
    events.AddListener(GE_SC_ATTRINFO, EventMgr::Of(this, &VRN_ActorMsgMgr::OnRoleAttrInfo));
    events.AddListener(GE_SC_VIEWCHANGE, EventMgr::Of(this, &VRN_ActorMsgMgr::OnViewChange));
    events.AddListener(GE_SC_PLAYER_SHOW_CHANGED, EventMgr::Of(this, &VRN_ActorMsgMgr::OnPlayerShowChanged));
    events.AddListener(GE_STATE_CHANGED, EventMgr::Of(this, &VRN_ActorMsgMgr::OnStateChanged));
    events.AddListener(GE_SC_REVIVE, EventMgr::Of(this, &VRN_ActorMsgMgr::OnRevive));
    events.AddListener(GE_PLAYER_DEATH, EventMgr::Of(this, &VRN_ActorMsgMgr::OnPlayerDeath));
    events.AddListener(GE_PLAYER_PK_MODE, EventMgr::Of(this, &VRN_ActorMsgMgr::OnPlayerPKMode));
    events.AddListener(GE_TEAM_JOIN, EventMgr::Of(this, &VRN_ActorMsgMgr::OnTeamChange));
    events.AddListener(GE_TEAM_EXIT, EventMgr::Of(this, &VRN_ActorMsgMgr::OnTeamChange));
    events.AddListener(GS_SC_TRIGGERTRAP, EventMgr::Of(this, &VRN_ActorMsgMgr::OnTriggerTrap));
    events.AddListener(GE_CAMP_ENER, EventMgr::Of(this, &VRN_ActorMsgMgr::OnCampEnter));
    events.AddListener(GE_CAMP_LEAVE, EventMgr::Of(this, &VRN_ActorMsgMgr::OnCampLeave));
    events.AddListener(GE_CAMP_UPDATE, EventMgr::Of(this, &VRN_ActorMsgMgr::OnCampUpdate));
    events.AddListener(GE_OBJ_HONGYAN_LEVEL, EventMgr::Of(this, &VRN_ActorMsgMgr::OnSceneObjHongyanLevel));
    events.AddListener(GE_MONSTER_BELONG, EventMgr::Of(this, &VRN_ActorMsgMgr::OnSceneMonsterBelong));
}

// ---- traps and camps

void VRN_ActorMsgMgr::OnTriggerTrap(const MsgData_sTriggerTrap& message) {
    CEntity* entity = CoreEntry::gEntityMgr()->GetTrapByServerID(std::int64_t(message.TrapRoleID));
    if (auto* trap = dynamic_cast<VRN_CTrapObject*>(entity)) trap->OnTrigger();
}

void VRN_ActorMsgMgr::OnCampEnter(EventArg event) {
    const engine::Vec3 size{event->floatParameter};
    const auto type = CampType(event->intParameter);
    const engine::Vec3 place = CommonTools::ServerPosToClient(event->intParameter1, event->intParameter2);
    CEntity* known = CoreEntry::gEntityMgr()->GetCampByServerID(event->longParameter);
    auto* camp = dynamic_cast<VRN_CCampObject*>(known);
    if (camp) {
        camp->SetPosition(place.x, place.z);
        camp->ChangeType(CampType::NONE);  // its effect comes in the new size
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

// ---- players among each other

void VRN_ActorMsgMgr::OnPlayerPKMode() {
    const auto players = CoreEntry::gActorMgr()->GetAllPlayerActors();
    for (const auto& player : players)
        if (player && player->mHealth) player->mHealth->OnPKModeStatus();
}

void VRN_ActorMsgMgr::OnTeamChange(EventArg event) {
    const CActorObject* player = ActorOf(event->longParameter);
    if (player && player->mHealth) player->mHealth->OnPKModeStatus();
}

// ---- attributes

void VRN_ActorMsgMgr::OnSceneObjHongyanLevel(const MsgData_sSceneObjHoneYanLevel& level) {
    if (CActorObject* actor = ActorOf(level.RoleID)) actor->UpdatePetAttr(level);
}

void VRN_ActorMsgMgr::OnRoleAttrInfo(const MsgData_sRoleAttrInfoNotify& attrs) {
    if (CActorObject* actor = ActorOf(attrs.RoleID)) actor->UpdateAttr(attrs.AttrList);
}

void VRN_ActorMsgMgr::OnStateChanged(const MsgData_sStateChanged& state) {
    const CActorObject* actor = ActorOf(state.RoleID);
    if (actor && actor->m_BaseAttr) actor->m_BaseAttr->SetUnitBit(state.State, state.IsSet != 0);
}

void VRN_ActorMsgMgr::OnSceneMonsterBelong(const MsgData_sMonsterBelong& belong) {
    if (CActorObject* actor = ActorOf(belong.RoleID)) {
        actor->mBelongType = belong.BelongType;
        actor->mBelongID = belong.BelongID;
        return actor->ChangeMonsterBelong(belong.BelongType, belong.BelongID);
    }
    for (const SceneObj& entry : mSceneCache) {  // it will come with its new owner
        if (entry.id != belong.RoleID) continue;
        if (auto* monster = dynamic_cast<MsgData_sSceneObjectEnterMonster*>(entry.record.get())) {
            monster->BelongType = belong.BelongType;
            monster->BelongID = belong.BelongID;
        }
        return;
    }
}

void VRN_ActorMsgMgr::OnViewChange(const MsgData_sViewChangeInfoNotify& view) {
    if (EntityType(view.ObjectType) != EntityType::EnEntType_GatherObj) return;
    CEntity* entity = CoreEntry::gEntityMgr()->GetCollectionByServerID(view.RoleID);
    auto* collection = dynamic_cast<VRN_CCollectionObject*>(entity);
    if (!collection) return;
    for (const auto& attr : view.AttrList) {
        if (attr->AttrType == 2) collection->m_OwnID = attr->AttrValue;
        if (attr->AttrType == 3) collection->m_OwnType = int(attr->AttrValue);
    }
    collection->Change();
}

// ---- looks

void VRN_ActorMsgMgr::OnPlayerShowChanged(const MsgData_sPlayerShowChanged& change) {
    const int value = change.Value;
    if (change.RoleID == PlayerData::Instance()->RoleID) PlayerData::Instance()->OnShowChanged(change.Type, value);
    const auto record = std::dynamic_pointer_cast<MsgData_sSceneObjectEnterHuman>(GetEntityData(change.RoleID));
    if (record) KeepLook(*record, change.Type, value);
    CActorObject* actor = ActorOf(change.RoleID);
    if (!actor || !actor->m_BaseAttr) return;
    BaseAttr& attr = *actor->m_BaseAttr;
    const Look look{*actor, attr};
    switch (change.Type) {
        case 3:
            attr.Dress = value;
            return look.Clothes();
        case 4:
            attr.Weapon = value;
            return look.Weapon();
        case 6:
            return actor->FuckHorse(value);
        case 8:
        case 9:
            attr.HeroTitle = change.Type == 8 ? value : 0;
            return actor->ChangeHeroTitle(attr.HeroTitle);
        case 10:
            return actor->ChangePKStatus(value);
        case 11:
            attr.FashionWing = value;
            return look.Wing();
        case 12:
            attr.FashionDress = value;
            return look.Clothes();
        case 13:
            attr.FashionWeapon = value;
            return look.Weapon();
        case 14:
            attr.ShenBing = value;
            return look.Weapon(attr.FashionWeapon);
        case 15:
            attr.Faction = value;
            return actor->ChangeFaction(value);
        case 19:
            attr.Wing = value;
            return look.Wing();
        case 29:
            attr.Footprints = value;
            return actor->FootPrintStye(value);
        case 30:
            return actor->ChangeFaBao(value);
        case 35:
            attr.Lord = value;
            if (actor->mHealth) actor->mHealth->OnCreateHPBar(0);
            return;
        case 42:
            attr.MinglunID = value;
            return actor->ChangeMinglun(value);
        case 47:
            attr.ZhenFa = value;
            return actor->ChangeZhenFa(value);
        case 51:
            attr.FashionState = value;
            look.Wing();
            look.Clothes();
            return look.Weapon();
        case 52:
            attr.EquipStarMin = value;
            return look.Clothes();
        case 54:
            attr.LordSuitId = value;
            return actor->ChangeLord(value);
        case 55:
            attr.WeddingId = value;
            return value >= 1 ? actor->ChangeClothes(value) : look.Clothes();
        case 56:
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
    mDeathCache.erase(revive.RoleID);
    CActorObject* actor = ActorOf(revive.RoleID);
    if (!actor) return;
    PlayerData::Instance()->ReviceHideLessTime = 0;
    const engine::Vec2 place{revive.PosX, revive.PosY};
    if (std::isfinite(place.x) && std::isfinite(place.y)) actor->CEntity::SetPosition(place.x, place.y);
    actor->StartRevive();
}

void VRN_ActorMsgMgr::OnPlayerDeath(EventArg event) {
    auto* player = event->goParameter ? event->goParameter->Get<CActorObject>() : nullptr;
    if (ArenaMgr::Instance()->IsArenaFight() || !player || player->serverID != RoleData::Instance()->serverID)
        return;
    const int type =
        ConfigDataMgr::Instance()->Map().GetMapConfig(MapMgr::Instance()->EnterMapId).GetOr<int>("type");
    switch (type) {
        case 43:
        case 56:
            return;
        case 20: {
            auto result = std::make_shared<MsgData_sPersonalBossResult>();
            result->result = 1;
            return Fire(GE_PersonalBossResult, result);
        }
        case 12:
        case 14:
        case 32:
        case 45:
        case 49: {
            const bool asks = type != 49;  // for revival, when the time is over
            const int seconds =
                ConfigDataMgr::Instance()->Consts().GetValue<int>(std::string("zhiyuanfb"), "val1");
            return TipAutoClose::Show(seconds, LocalizeDocument::GetDoc(1414), [asks](int left) {
                if (asks && left == 0) NetLogicGame::Instance()->SendReqRevive(2, 1);
                return engine::Format(LocalizeDocument::GetDoc(1415), engine::ToText(left));
            });
        }
        default:
            return AskForRevival(*player);
    }
}

void VRN_ActorMsgMgr::AskForRevival(CActorObject& player) {
    static ScriptFn<void()> byItself{"CommonRevive", Bind::EachCall}, simple{"CommonReviveSimple", Bind::EachCall};
    static ScriptFn<void(std::string)> killed{"CommonPKReviveSimple", Bind::EachCall};
    AutoFightAIMgr& fight = *CoreEntry::gAutoAIMgr();
    if (fight.AutoFight() && fight.Config()->Relive()) return byItself.Try();
    const auto* killer = dynamic_cast<VRN_COtherPlayer*>(player.m_hitActorObject.Get());
    if (killer && killer->m_BaseAttr)
        killed.Try(killer->m_BaseAttr->Name);
    else
        simple.Try();
}
