/*
 * Collects the daily activities that the server sends and answers how often each can still be
 * done. `OnDailyActivy` files the activities into three maps and then tells the listeners. The
 * queries read those maps and the scripts' tables, but `GetLessDailyNum` takes its counts from the
 * models of the single activities, so its answer is only as recent as their data.
 */
#include "activities/quests/daily_msg_mgr.h"

#include <algorithm>
#include <cmath>

#include "activities/arena/arena_mgr.h"
#include "activities/dungeons/exp_fuben_data_mgr.h"
#include "activities/dungeons/fuben_msg_mgr.h"
#include "activities/dungeons/level_fuben_data_mgr.h"
#include "activities/dungeons/res_level_data.h"
#include "activities/dungeons/secret_dupl_data_mgr.h"
#include "activities/quests/task_mgr.h"
#include "activities/quests/tong_ji_mgr.h"
#include "actor/player_data.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/services/math.h"
#include "messages/bounty_quests.h"
#include "messages/dungeons.h"
#include "messages/quests.h"
#include "messages/resource_dungeons.h"
#include "script/config/config_data_mgr.h"

void DailyMsgMgr::Init() { events_.On(GE_SC_DailyActivy, this, &DailyMsgMgr::OnDailyActivy); }

void DailyMsgMgr::RegisterNetMsg() { events_.On(GE_CLEANUP_USER_DATA, this, &DailyMsgMgr::OnCleanupUserData); }

void DailyMsgMgr::OnDailyActivy(const std::shared_ptr<MsgData_sDailyActivyList>& activities) {
    for (const auto& activity : activities->list) {
        if (!activity || activity->id <= 0) continue;
        const int id = activity->id;
        // An activity without a row still goes into `list`, but is neither tracked nor counted.
        // The count rises only for an id that `list` doesn't hold yet: an activity sent twice with
        // type 2 and icon type 3 leaves `listNum[2][3]` at 1.
        if (const LuaTable row = GetDailyConfig(id)) {
            if (row.GetOr<int>("ShowInMission") > 0) dailyTaskList[id] = activity;
            if (!list.contains(id) && row.GetOr<int>("hide") != 0)
                ++listNum[row.GetOr<int>("type")][row.GetOr<int>("iconTypeIdx")];
        }
        // This has to follow the count above, which would otherwise find every id already present.
        list[id] = activity;
    }
    // Sent after the loop, so listeners that query this model see the complete update.
    Fire(GE_CC_DailyActivy, activities);
}

// ---- queries

std::shared_ptr<MsgData_sDailyActivyItem> DailyMsgMgr::GetActivyData(int cfgId) const {
    const auto activity = list.find(cfgId);
    return activity != list.end() ? activity->second : nullptr;
}

LuaTable DailyMsgMgr::GetExpConfig(int level) const {
    return ConfigDataMgr::Instance()->Actor().GetLevelUpConfig(level);
}

int DailyMsgMgr::GetActiveNum(int typeIdx, int iconTypeIdx) const {
    // Looking up with `find` keeps a query for an unknown group from adding an empty one.
    const auto type = listNum.find(typeIdx);
    if (type == listNum.end()) return 0;
    const auto count = type->second.find(iconTypeIdx);
    return count != type->second.end() ? count->second : 0;
}

std::string DailyMsgMgr::GetLevelUpValue(float exp) const {
    const auto need = float(GetExpConfig(PlayerData::Instance()->BaseAttr.Level()).GetOr<std::int64_t>("exp"));
    // The check of `need` prevents a division by zero when the level has no experience value. The
    // share has no upper limit.
    const double share = exp > 0 && need > 0 ? exp / need : 0;
    char text[64];
    // Rounding first takes halves away from zero: 125 of 1000 is 0.125, which becomes 13
    // hundredths and so "0.13".
    std::snprintf(text, sizeof text, "%.2f", std::round(share * 100) / 100);
    return text;
}

int DailyMsgMgr::GetLessDailyNum(int id) {
    const double most = GetDailyConfig(id).GetOr<int>("openMaxNum");
    const auto ofChain = [&](int kind) -> double {  // for quests that follow each other in a chain
        const TaskMgr& quests = *TaskMgr::Instance();
        const auto quest = quests.GetCurTaskMsg(quests.GetCurTypeTaskId(kind));
        // The current quest still counts as open: with a maximum of 10 and layer 3, 10 + 1 - 3
        // leaves 8. Without a quest of this kind nothing is left.
        return quest ? most + 1 - TaskMgr::GetLayer(quest->flag) : 0;
    };
    const PlayerData& player = *PlayerData::Instance();
    // The return type is spelled out because the cases return both `int` and `double`, which a
    // lambda can't deduce as one type.
    const auto left = [&]() -> double {
        switch (id) {
            case DailyActivity::Bounties: {
                const MsgData_sTongJiInfo& bounties = *TongJiMgr::Instance()->info;
                // Bought tries extend the limit: a maximum of 5 with 2 bought and 3 finished
                // leaves 4.
                return most + bounties.buyCount - bounties.finishCount;
            }
            case DailyActivity::WorldBoss:
                return 1;
            case DailyActivity::Arena: {
                // With 10 in the row, 12 from the server and 4 used, 8 are left. Until the arena's
                // data is there, the row's maximum is returned.
                const auto arena = ArenaMgr::Instance()->MeArenaInfo();
                // The server's maximum includes the tries that the player has bought.
                return arena ? std::max(most, double(arena->MaxChallengeTimes)) - arena->ChallengeTimes : most;
            }
            case DailyActivity::WaterDungeon: {
                const WaterDungeonInfo& water = *player.ExpFuBenDataMgr().Info;
                return most - water.time + water.buyCount;
            }
            case DailyActivity::Stages:
                return player.LevelFuBenDataMgr().enterNum;
            case DailyActivity::SecretDungeon:
                return player.SecretDuplDataMgr().counts;
            case DailyActivity::Tower: {
                const auto tower = FubenMsgMgr::Instance()->fabaoInfo;
                return tower ? tower->resetNum : 0;
            }
            case DailyActivity::DailyQuests:
                return ofChain(OtherTaskType::Daily);
            case DailyActivity::AgainstQuests:
                return ofChain(OtherTaskType::Against);
            case DailyActivity::ResourceStages:
                return double(player.ResLevelData().GetCfgAllNum()) - player.ResLevelData().GetAllNum();
            case DailyActivity::Stamina:
                return player.SecretDuplDataMgr().tili;
            default:
                return 0;
        }
    };
    return engine::TruncToInt(left());
}
