/*
 * Opens PlayerData to scripts and makes it the hub through which they reach the feature models and
 * managers. Some members are the player's own, some are forwarded from BaseAttr, and others lead
 * to singletons that don't depend on the player object. Small macros turn lists of names into
 * properties, so a listed name must match the C++ member exactly.
 */
#include "activities/boss_fuben_data_mgr.h"
#include "activities/daily_msg_mgr.h"
#include "activities/exp_fuben_data_mgr.h"
#include "activities/fuben_msg_mgr.h"
#include "activities/level_fuben_data_mgr.h"
#include "activities/npc_tools.h"
#include "activities/res_level_data.h"
#include "activities/secret_dupl_data_mgr.h"
#include "activities/task_mgr.h"
#include "activities/tong_ji_mgr.h"
#include "activities/treasure_fuben_data_mgr.h"
#include "actor/other_player.h"
#include "combat/skill_data.h"
#include "engine/class.h"
#include "features/bag_data.h"
#include "features/chat_data.h"
#include "features/equip_data_mgr.h"
#include "features/fashion_data.h"
#include "features/friend_data.h"
#include "features/function_data.h"
#include "features/guild_data.h"
#include "features/magic_key_data_mgr.h"
#include "features/mail_data_mgr.h"
#include "features/nei_gongin_data_mgr.h"
#include "features/perfusion_mgr.h"
#include "features/ride_data.h"
#include "features/shen_bing_mgr.h"
#include "features/shield_mgr.h"
#include "features/stone_data.h"
#include "features/team_data.h"
#include "features/title_mgr.h"
#include "features/treasure_mgr.h"
#include "handlers/player_data.h"
#include "messages/scene.h"
#include "script/bag_data_lua.h"

void PlayerData::Describe(engine::Class<PlayerData>& c) {
    using P = PlayerData;
    c.Name("PlayerData").StaticProperty("Instance", &P::Instance);
    // Scripts can write these fields directly, unlike the kRead ones below.
    MEMBERS(c, Field, ShenBingId, TeleportFreeTime, ReviceHideLessTime);
    MEMBERS(c, StaticField, LastNoteSwitchPKTime);
// The name serves both as the script's name and as the member's, so renaming a field in C++ also
// renames it for scripts.
#define READ_ONLY(c, name) c.Field(#name, &P::name, engine::kRead);
    EACH(READ_ONLY, c, RoleID, Icon, ServerGroup, PathTarget, CurPKMode, SelfPK, CurPKState)

#define MODEL(Type, name) \
    c.Property(           \
        #name, +[](const P& player) { return &player.name(); });
    EACH_PLAYER_MODEL(MODEL)
#undef MODEL
    c.Property(
        "Task", +[](const P&) { return TaskMgr::Instance(); });
    // The player argument is ignored, since the manager is a singleton. The unary plus turns the
    // lambda into a plain function pointer; this works only while the lambda captures nothing.
    c.Property(
        "Npc", +[](const P&) { return NPCTools::Instance(); });
    // Scripts know this manager as Dungeon, so a search for its class name won't find their uses.
    c.Property(
        "Dungeon", +[](const P&) { return FubenMsgMgr::Instance(); });
    c.Property(
        "mShenBingMgr", +[](const P&) { return ShenBingMgr::Instance(); });
    c.Property(
        "mShieldMgr", +[](const P&) { return ShieldMgr::Instance(); });
    c.Property(
        "mPerfusionMgr", +[](const P&) { return PerfusionMgr::Instance(); });
    c.Property(
        "mTongJiMgr", +[](const P&) { return TongJiMgr::Instance(); });
    c.Property(
        "mTitleMgr", +[](const P&) { return TitleMgr::Instance(); });
    c.Property(
        "mTreasureMgr", +[](const P&) { return TreasureMgr::Instance(); });
    c.Property(
        "mDailyMgr", +[](const P&) { return DailyMsgMgr::Instance(); });

// Pastes Set before the name to find the setter: an entry called Gold would need both P::Gold and
// P::SetGold. The type isn't needed here.
#define CURRENCY(name, type) c.Property(#name, &P::name, &P::Set##name);
    EACH_CURRENCY(CURRENCY)
#undef CURRENCY
    MEMBERS(c, Method, GetCurrency, SetCurrency, GetCurrencyByStatType);

    // Returns the address, so scripts work on the player's own attributes and their changes reach
    // the player.
    c.Property(
        "BaseAttr", +[](P& player) { return &player.BaseAttr; });
    // The same under the hub's own names.
    c.Property(
        "Job", +[](const P& player) { return player.BaseAttr.Prof(); },
        +[](P& player, int job) { player.BaseAttr.SetProf(job); });
// Has no setter, so scripts can only read these values through the player. Each access reads
// BaseAttr anew and thus sees the latest look.
#define LOOK(c, name) \
    c.Property(       \
        #name, +[](const P& player) { return player.BaseAttr.name; });
    EACH(LOOK, c, Name, Wing, ZhenFa, Faction, Dress, Weapon, FashionWing, FashionDress, FashionWeapon,
         FashionState, Footprints, FaBao)
    c.Method(
        "GetWeddingID", +[](P& player) { return player.BaseAttr.WeddingId; });
    MEMBERS(c, Method, GetDressModelID, GetWeaponModelID, GetWingModelID);

    MEMBERS(c, Property, DataIsInited);
    // Assignments go through SetIsInPortal, the same setter that Awaited::OnTriggered calls with
    // false when a portal doesn't lead to another map.
    c.Property("IsInPortal", &P::IsInPortal, &P::SetIsInPortal);
    MEMBERS(c, Method, RegisterNetMsg, UnregisterNetMsg, SetDataInited, OnUpdateAttr, OnShowChanged,
            SendSetPKRuleRequest, SendUseAttrDanRequest, MoveToPos, MovoToMap, StopMove, GetPlayer);
    // The C++ method takes a reference, but a script may pass no target. The wrapper answers false
    // for null and dereferences the pointer only after that check.
    c.Method(
        "IsCanAttack",
        +[](P& player, const VRN_COtherPlayer* other) { return other && player.IsCanAttack(*other); });
    c.Static(
        "GetPlayerName", +[](const std::string& sname) {
            // The second value is always 0, whatever name comes in.
            return std::tuple(P::GetPlayerName(sname), 0);
        });  // and the server's number
}
