#include "actor/player_data.h"

#include "activities/arena/arena_mgr.h"
#include "activities/dungeons/boss_fuben_data_mgr.h"
#include "activities/dungeons/exp_fuben_data_mgr.h"
#include "activities/dungeons/fuben_msg_mgr.h"
#include "activities/dungeons/level_fuben_data_mgr.h"
#include "activities/dungeons/res_level_data.h"
#include "activities/dungeons/secret_dupl_data_mgr.h"
#include "activities/dungeons/treasure_fuben_data_mgr.h"
#include "activities/quests/daily_msg_mgr.h"
#include "activities/quests/task_mgr.h"
#include "activities/quests/tong_ji_mgr.h"
#include "actor/kinds/main_player.h"
#include "actor/role_data.h"
#include "combat/skill_data.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "core/ui_util.h"
#include "engine/objects/frame.h"
#include "engine/services/log.h"
#include "features/growth/function_data.h"
#include "features/growth/magic_key_data_mgr.h"
#include "features/growth/nei_gongin_data_mgr.h"
#include "features/growth/perfusion_mgr.h"
#include "features/growth/ride_data.h"
#include "features/growth/shen_bing_mgr.h"
#include "features/growth/shield_mgr.h"
#include "features/growth/title_mgr.h"
#include "features/growth/tranform_mgr.h"
#include "features/growth/treasure_mgr.h"
#include "features/items/bag_data.h"
#include "features/items/equip_data_mgr.h"
#include "features/items/fashion_data.h"
#include "features/items/stone_data.h"
#include "features/social/chat_data.h"
#include "features/social/friend_data.h"
#include "features/social/guild_data.h"
#include "features/social/mail_data_mgr.h"
#include "features/social/team_data.h"
#include "handlers/ask.h"
#include "handlers/other_player_data.h"
#include "handlers/role_mgr.h"
#include "hud/texts/fly_attr_manager.h"
#include "lua/script_fn.h"
#include "messages/growth.h"
#include "messages/scene.h"
#include "messages/teams.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "net/manager.h"
#include "platform/push.h"
#include "script/bag_data_lua.h"
#include "world/actor_loader.h"
#include "world/look_parts.h"
#include "world/move_msg_hub.h"

namespace {

constexpr double kPortalTime = 5;  // seconds for which a portal blocks teleports

// Calls a function of the scripts' `ModelManager`, if it exists.
void CallModels(const char* member) { ScriptMethod<void()>("ModelManager", member).Try(); }

template <class Model>
void Register(Model& model) {
    if constexpr (requires { model.RegisterNetMsg(); })
        model.RegisterNetMsg();
    else
        model.ResisterMsg();  // scripts know some models by this spelling
}

// The model stays the same object, because scripts may hold it.
template <class Model>
requires std::is_base_of_v<RoleModel, Model>
void Renew(Model& model) { model = Model(); }
void Renew(BagData& bags) { bags.OnCleanupUserData(); }
void Renew(BagDataLua&) {}  // only calls the scripts' bag
void Renew(ChatData&) {}    // was emptied at the logout; announcements that arrived since then must not get lost

// Resets the models that `PlayerData` doesn't own. The first call creates them.
void RenewOthers() {
    Renew(*TaskMgr::Instance());
    Renew(*FubenMsgMgr::Instance());
    Renew(*ShenBingMgr::Instance());
    Renew(*ShieldMgr::Instance());
    Renew(*PerfusionMgr::Instance());
    Renew(*TongJiMgr::Instance());
    Renew(*TitleMgr::Instance());
    Renew(*TreasureMgr::Instance());
    Renew(*DailyMsgMgr::Instance());
    Renew(*ArenaMgr::Instance());
}

}  // namespace

// ---- the models of the player's features

PlayerData::PlayerData() = default;
PlayerData::~PlayerData() = default;

void PlayerData::Init() {
#define MODEL(Type, name) m##name = std::make_unique<::Type>();
    EACH_PLAYER_MODEL(MODEL)
#undef MODEL
    // Scripts make these settings once for all roles, so they are static and only end with the client.
    engine::OnResetSingles([] { ::TeamData::SecretTeamType = 2, TaskMgr::UseNewAutoAI = true; });
    // These managers listen to messages from the start, too.
    VRN_CommonNetMsgMgr::Instance();
    OtherPlayerData::Instance();
    RenewOthers();
}

// `PlayerData` owns the only instance of each of these.
::BagData* BagData::Instance() { return &PlayerData::Instance()->BagData(); }
::GuildData* GuildData::Instance() { return &PlayerData::Instance()->GuildData(); }
::ChatData* ChatData::Instance() { return &PlayerData::Instance()->ChatData(); }
::MailDataMgr* MailDataMgr::Instance() { return &PlayerData::Instance()->MailDataMgr(); }
::TeamData* TeamData::Instance() { return &PlayerData::Instance()->TeamData(); }
::EquipDataMgr* EquipDataMgr::Instance() { return &PlayerData::Instance()->EquipMgr(); }
::MagicKeyDataMgr* MagicKeyDataMgr::Instance() { return &PlayerData::Instance()->MagicKeyDataMgr(); }
::NeiGonginDataMgr* NeiGonginDataMgr::Instance() { return &PlayerData::Instance()->NeiGonginDataMgr(); }
::ExpFuBenDataMgr* ExpFuBenDataMgr::Instance() { return &PlayerData::Instance()->ExpFuBenDataMgr(); }
::SecretDuplDataMgr* SecretDuplDataMgr::Instance() { return &PlayerData::Instance()->SecretDuplDataMgr(); }
::LevelFuBenDataMgr* LevelFuBenDataMgr::Instance() { return &PlayerData::Instance()->LevelFuBenDataMgr(); }
::BossFuBenDataMgr* BossFuBenDataMgr::Instance() { return &PlayerData::Instance()->BossFuBenDataMgr(); }
::TreasureFuBenDataMgr* TreasureFuBenDataMgr::Instance() {
    return &PlayerData::Instance()->TreasureFuBenDataMgr();
}

// Much of the models' data outlives a logout, and the server may have nothing to send that would replace it.
void PlayerData::ForgetLastRole() {
    const RoleMgr& chosen = *RoleMgr::Instance();
    const auto last = std::exchange(mModelsOf, {chosen.ServerId, chosen.RoleID});
    if (!last.second || last == mModelsOf) return;
#define RENEW(Type, name) Renew(name());
    EACH_PLAYER_MODEL(RENEW)
#undef RENEW
    RenewOthers();
}

void PlayerData::RegisterNetMsg() {
    NetMgr& net = *CoreEntry::netMgr();
    net.bind(this, &PlayerData::OnTeleportFreeTime);
    net.bind(this, &PlayerData::OnInitData);
    net.bind(this, &PlayerData::OnInitWorldlevel);
    net.bind(this, &PlayerData::OnPowerChange);
    net.bind(this, &PlayerData::OnSetPKRule);
    TaskMgr::Instance()->RegisterNetMsg();
    FubenMsgMgr::Instance()->RegisterNetMsg();
    TitleMgr::Instance()->RegisterNetMsg();
    DailyMsgMgr::Instance()->RegisterNetMsg();
    events_.On(GE_SC_MAINPLAYER_ENTER_SCENE, this, &PlayerData::OnGameEventEnterScene);
    events_.On(GE_CLEANUP_USER_DATA, this, &PlayerData::OnCleanupUserData);

#define REGISTER(Type, name) Register(name());
    EACH_PLAYER_MODEL(REGISTER)
#undef REGISTER
    CallModels("RegisterNetMsg");
}

void PlayerData::UnregisterNetMsg() { FuncData().UnregisterNetMsg(); }

// ---- identity and looks

bool PlayerData::CanPlay() const {
    if (!mIsTold) engine::LogError("the server has not sent the player's identity");
    if (!SkillData().IsTold()) engine::LogError("the server has not sent the player's skills");
    return mIsTold && SkillData().IsTold();
}

void PlayerData::OnInitData(const MsgData_sMeInfo& me) {
    mIsTold = true;
    ::RoleData& role = *::RoleData::Instance();
    role.serverID = me.RoleID;
    role.faction = me.ZhenYing;
    // After a lost connection the server may introduce the same player again. The old values then tell real
    // changes from those that only arrive again.
    if (RoleID != me.RoleID) BaseAttr.ClearBasicAttr();
    RoleID = me.RoleID;
    TakeLooks(me);
    Fire(GE_PLAYER_INFO, EventParameter::Get());
    CoreEntry::gAutoAIMgr()->ReloadConfig();
    NetLogicGame::Instance()->SendReqDianfengInfo();
    NetLogicGame::Instance()->SendReqGetMailList();
    if (CPlayerObject* player = MainPlayer()) {
        player->mFaction = me.ZhenYing;
        if (::BaseAttr* attr = player->mBaseAttr()) {
            attr->Name = BaseAttr.Name;
            attr->Lord = BaseAttr.Lord;
            attr->TransferLevel = BaseAttr.TransferLevel;
            if (!CoreEntry::gMorphMgr()->IsMorphing()) ChangeLook(*player, BaseAttr);
        }
    }
    Ask<MsgData_cTeamInfo>(0);
    CallModels("InitPlayerData");
    ArenaMgr::Instance()->SendReqArenaInfo();
    ArenaMgr::Instance()->SendReqArenaList(1);
    VRN_XGPush::Bind(engine::ToText(RoleID));
    if (const auto role = std::exchange(mFightingRole, 0); role && role == RoleID)
        CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    Fire(GE_PLAYER_DATA_INIT, EventParameter::Get());
}

void PlayerData::TakeLooks(const MsgData_sMeInfo& me) {
    BaseAttr.Wing = me.Wing;
    BaseAttr.ZhenFa = me.ZhenFaID;
    BaseAttr.Faction = me.ZhenYing;
    BaseAttr.Dress = me.Dress;
    BaseAttr.EquipStarMin = me.EquipStarMin;
    BaseAttr.Weapon = me.Weapon;
    BaseAttr.FashionWing = me.FashionWing;
    BaseAttr.FashionDress = me.FashionDress;
    BaseAttr.FashionWeapon = me.FashionWeapon;
    BaseAttr.FashionState = me.FashionState;
    BaseAttr.Footprints = me.Footprints;
    BaseAttr.ShenBing = ShenBingId = me.ShenBing;
    BaseAttr.FaBao = me.FaBao;
    BaseAttr.LordSuitId = me.LordSuitId;
    BaseAttr.WeddingId = me.WeddingId;
    BaseAttr.Name = UiUtil::GetNetString(me.RoleName);
    ServerGroup = 0;
    BaseAttr.SetGender(me.Gender);
    BaseAttr.SetProf(me.Job);
    BaseAttr.Lord = me.GuanZhi;
    BaseAttr.TransferLevel = BaseAttr::GetTransferLevel(me.TransferID);
    BaseAttr.MinglunID = me.MingLunLevel;
    Icon = me.Icon;
}

void PlayerData::OnCleanupUserData() {
    mDataIsInited = mIsTold = false;
    mCurrency = {};
    CurPKMode = SelfPK = CurPKState = TeleportFreeTime = 0;
    CallModels("Reset");
    MailDataMgr().ReSet();
    BaseAttr.ClearBasicAttr();
    for (int state = 1; state <= 33; ++state) BaseAttr.SetUnitBit(state, false);
    // Auto-fight and a pending teleport must not carry over to the next role. When the client returns to the login
    // because of a lost connection, auto-fight goes on as soon as the same role is back.
    AutoFightAIMgr& fight = *CoreEntry::gAutoAIMgr();
    const bool isLogout = RoleMgr::Instance()->IsLogin;  // the player leaves for the role selection
    if (isLogout || fight.OutlastsMap()) mFightingRole = isLogout ? 0 : RoleID;
    fight.SetAutoFight(false);
    VRN_MoveMsgHub::bFly = false;
}

void PlayerData::OnInitWorldlevel(const MsgData_sWorldLevel& msg) {
    BaseAttr.WorldLevel = msg.level;
    CPlayerObject* player = MainPlayer();
    if (player && player->mBaseAttr()) player->mBaseAttr()->WorldLevel = msg.level;
}

// ---- changes reported by the server

void PlayerData::OnUpdateAttr(const std::vector<std::shared_ptr<MsgData_sClientAttr>>& attrs) {
    struct State {
        explicit State(const ::BaseAttr& a)
            : hp(a.CurHP()),
              maxHP(a.MaxHP()),
              power(a.Power()),
              exp(a.Exp()),
              jingJieExp(a.JingJieExp()),
              level(a.Level()),
              vip(a.VIPLevel()),
              jingJieLevel(a.JingJieLevel()) {}
        std::int64_t hp, maxHP, power, exp, jingJieExp;
        int level, vip, jingJieLevel;
    };
    const State old(BaseAttr);
    const double oldPower = BaseAttr.GetBasicAttrValue(BaseAttrType::Power);
    std::vector<double> oldShown;
    if (mInit) oldShown = FlyAttrManager::GetShowAttr(BaseAttr.Attrs());

    bool currencyChanged = false;
    for (const auto& attr : attrs) {
        if (const int type = BaseAttr::GetBasicAttrTypeFromStatType(attr->AttrType)) {
            BaseAttr.SetBasicAttrValue(type, attr->AttrValue);
        } else if (const int currency = CurrencyType::GetCurrencyTypeFromStatType(attr->AttrType); currency >= 0) {
            SetCurrency(currency, engine::TruncToInt64(attr->AttrValue));
            currencyChanged = true;
        }
    }

    const State now(BaseAttr);
    if (now.vip != old.vip) Fire(GE_PLAYER_VIP, EventParameter::Get());
    if (now.hp != old.hp || now.maxHP != old.maxHP) Fire(GE_PLAYER_HP, EventParameter::Get());
    if (now.power != old.power) {
        Fire(GE_PLAYER_POWER, [&](EventParameter& p) {
            const double change = BaseAttr.GetBasicAttrValue(BaseAttrType::Power) - oldPower;
            p.longParameter = now.power - engine::TruncToInt64(change);
            p.longParameter1 = now.power;
        });
    }
    if (now.level != old.level) {
        Fire(GE_PLAYER_INFO, EventParameter::Get());
        if (old.level != 0) Fire(GE_PLAYER_LV, old.level);
    }
    if (currencyChanged) Fire(GE_PLAYER_CURRENCY, EventParameter::Get());
    if (now.level != old.level || now.exp != old.exp) {
        Fire(GE_PLAYER_EXP, [&](EventParameter& p) {
            p.intParameter = old.level;
            p.longParameter = old.exp;
        });
    }
    if (now.jingJieLevel != old.jingJieLevel) Fire(GE_PLAYER_JINGJIE_LV, old.jingJieLevel);
    if (now.jingJieLevel != old.jingJieLevel || now.jingJieExp != old.jingJieExp) {
        Fire(GE_PALYER_JINGJIE_EXP, [&](EventParameter& p) {
            p.intParameter = old.jingJieLevel;
            p.longParameter = old.jingJieExp;
        });
    }
    if (oldShown.empty()) return;
    Fire(GE_FLY_ATTR, [&](EventParameter& p) {
        p.objParameter = oldShown;
        p.objParameter1 = FlyAttrManager::GetShowAttr(BaseAttr.Attrs());
    });
}

void PlayerData::OnShowChanged(int type, int value) {
    if (const LookPart* part = FindLookPart(type)) part->Keep(BaseAttr, LookPart::Player, value);
    if (type == ShowChange::PKState) CurPKState = value;
    if (type == ShowChange::Faction) BaseAttr.Faction = value;
    if (type == ShowChange::Transfer) BaseAttr.TransferLevel = BaseAttr::GetTransferLevel(value);
    if (type == ShowChange::FashionState) Fire(GE_FASHION_STATE, EventParameter::Get());
}

void PlayerData::OnPowerChange(const MsgData_sModleFightChange& change) {
    switch (change.ModleType) {
        case 1:
            RideData().Power = change.Value;
            break;
        case 2:
            MagicKeyDataMgr().Power = engine::TruncToInt(std::floor(static_cast<float>(change.Value)));
            break;
        case 5:
            ShenBingMgr::Instance()->Power = change.Value;
            break;
        case 6:
            ShieldMgr::Instance()->Power = change.Value;
            break;
        case 7:
            TitleMgr::Instance()->Power = change.Value;
            break;
        case 8:
            NeiGonginDataMgr().Power = static_cast<int>(change.Value);
            break;
        case 9:
            SkillData().Power = change.Value;
            break;
        case 10:
            FashionData().Power = change.Value;
            break;
        case 11:
            TreasureMgr::Instance()->Power = change.Value;
            break;
    }
    Fire(GE_MODLE_POWER_CHANGE, [&](EventParameter& p) {
        p.intParameter = change.ModleType;
        p.longParameter = change.Value;
    });
}

void PlayerData::OnTeleportFreeTime(const MsgData_sTeleportFreeTime& msg) {
    TeleportFreeTime = msg.Time;
    Fire(GE_TELEPORT_FREE_TIME, EventParameter::Get());
}

void PlayerData::SendUseAttrDanRequest(int type) { Ask<MsgData_cUseAttrDan>(type); }

// ---- currencies

std::int64_t PlayerData::GetCurrency(int type) const {
    if (type >= 0 && type < CurrencyType::CURRENCY_TYPE_NUMBER) return mCurrency[type];
    LogMgr::ErrorLog("Unkown currency type {0}", type);
    return 0;
}

void PlayerData::SetCurrency(int type, std::int64_t num) {
    if (type >= 0 && type < CurrencyType::CURRENCY_TYPE_NUMBER)
        mCurrency[type] = num;
    else
        LogMgr::ErrorLog("Unkown currency type {0}", type);
}

std::int64_t PlayerData::GetCurrencyByStatType(int serverType) const {
    return GetCurrency(CurrencyType::GetCurrencyTypeFromStatType(serverType));
}

// ---- looks

int PlayerData::GetDressModelID() const {
    return CoreEntry::gSceneLoader()->GetClothesModelID(BaseAttr.Shown(BaseAttr.FashionDress), BaseAttr.Dress,
                                                        BaseAttr.Prof(), EquipMgr().selectstar);
}
int PlayerData::GetWeaponModelID() const {
    return CoreEntry::gSceneLoader()->GetWeaponModelID(BaseAttr.Shown(BaseAttr.FashionWeapon), ShenBingId,
                                                       BaseAttr.Weapon, BaseAttr.Prof());
}
int PlayerData::GetWingModelID() const {
    return CoreEntry::gSceneLoader()->GetWingModelID(BaseAttr.Shown(BaseAttr.FashionWing), BaseAttr.Wing,
                                                     BaseAttr.Prof());
}

// ---- portals

bool PlayerData::IsInPortal() const {
    return m_isInPortal && engine::Clock::Now() - m_lastPortalTime <= kPortalTime;
}

void PlayerData::SetIsInPortal(bool value) {
    m_isInPortal = value;
    if (value) m_lastPortalTime = engine::Clock::Now();
}
