#include "activities/dungeons/boss_fuben_data_mgr.h"
#include "activities/dungeons/exp_fuben_data_mgr.h"
#include "activities/dungeons/fuben_msg_mgr.h"
#include "activities/dungeons/level_fuben_data_mgr.h"
#include "activities/dungeons/res_level_data.h"
#include "activities/dungeons/secret_dupl_data_mgr.h"
#include "activities/dungeons/treasure_fuben_data_mgr.h"
#include "activities/quests/daily_msg_mgr.h"
#include "activities/quests/npc_tools.h"
#include "activities/quests/task_mgr.h"
#include "activities/quests/tong_ji_mgr.h"
#include "actor/kinds/other_player.h"
#include "actor/player_data.h"
#include "combat/skill_data.h"
#include "core/heard.h"
#include "engine/objects/class.h"
#include "features/fields.h"
#include "features/growth/function_data.h"
#include "features/growth/magic_key_data_mgr.h"
#include "features/growth/nei_gongin_data_mgr.h"
#include "features/growth/perfusion_mgr.h"
#include "features/growth/ride_data.h"
#include "features/growth/shen_bing_mgr.h"
#include "features/growth/shield_mgr.h"
#include "features/growth/title_mgr.h"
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
#include "messages/scene.h"
#include "script/bag_data_lua.h"

namespace {

// Returns a manager that scripts can also reach through `PlayerData`.
template <class Manager>
auto TheOnly(const PlayerData&) {
    return Manager::Instance();
}

}  // namespace

void PlayerData::Describe(engine::Class<PlayerData>& c) {
    using P = PlayerData;
    c.Name("PlayerData").StaticProperty("Instance", &P::Instance);
    MEMBERS(c, Field, ShenBingId, TeleportFreeTime, ReviceHideLessTime);
    MEMBERS(c, StaticField, LastNoteSwitchPKTime);
    MEMBERS(c, ReadOnly, RoleID, Icon, ServerGroup, PathTarget, CurPKMode, SelfPK, CurPKState);

#define MODEL(Type, name) c.Property(#name, [](const P& player) { return &player.name(); });
    EACH_PLAYER_MODEL(MODEL)
#undef MODEL
    c.Property("Task", &TheOnly<TaskMgr>);
    c.Property("Npc", &TheOnly<NPCTools>);
    c.Property("Dungeon", &TheOnly<FubenMsgMgr>);
    c.Property("mShenBingMgr", &TheOnly<ShenBingMgr>);
    c.Property("mShieldMgr", &TheOnly<ShieldMgr>);
    c.Property("mPerfusionMgr", &TheOnly<PerfusionMgr>);
    c.Property("mTongJiMgr", &TheOnly<TongJiMgr>);
    c.Property("mTitleMgr", &TheOnly<TitleMgr>);
    c.Property("mTreasureMgr", &TheOnly<TreasureMgr>);
    c.Property("mDailyMgr", &TheOnly<DailyMsgMgr>);

#define CURRENCY(name, type) c.Property(#name, &P::name, &P::Set##name);
    EACH_CURRENCY(CURRENCY)
#undef CURRENCY
    MEMBERS(c, Method, GetCurrency, SetCurrency, GetCurrencyByStatType);

    c.Property("BaseAttr", [](P& player) { return &player.BaseAttr; });
    // Attributes that scripts can also read directly from `PlayerData`.
    c.Property(
        "Job", [](const P& player) { return player.BaseAttr.Prof(); },
        [](P& player, int job) { player.BaseAttr.SetProf(job); });
#define LOOK(c, name) c.Property(#name, [](const P& player) { return player.BaseAttr.name; });
    EACH(LOOK, c, Name, Wing, ZhenFa, Faction, Dress, Weapon, FashionWing, FashionDress, FashionWeapon,
         FashionState, Footprints, FaBao)
    c.Method("GetWeddingID", [](P& player) { return player.BaseAttr.WeddingId; });
    MEMBERS(c, Method, GetDressModelID, GetWeaponModelID, GetWingModelID);

    MEMBERS(c, Property, DataIsInited);
    c.Property("IsInPortal", &P::IsInPortal, &P::SetIsInPortal);
    MEMBERS(c, Method, RegisterNetMsg, UnregisterNetMsg, SetDataInited, OnUpdateAttr, OnShowChanged,
            SendSetPKRuleRequest, SendUseAttrDanRequest, MoveToPos, MovoToMap, StopMove, GetPlayer);
    c.Method("IsCanAttack",
             [](P& player, const VRN_COtherPlayer* other) { return other && player.IsCanAttack(*other); });
    c.Method("OnGameEventEnterScene", &Heard<&P::OnGameEventEnterScene>)
        .Method("OnCleanupUserData", &Heard<&P::OnCleanupUserData>);
    c.Static("GetPlayerName", [](const std::string& sname) {
        // The second result is the number of the player's server, always 0.
        return std::tuple(P::GetPlayerName(sname), 0);
    });
}
