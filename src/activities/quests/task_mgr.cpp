#include "activities/quests/task_mgr.h"

#include <algorithm>
#include <stdexcept>

#include "activities/quests/daily_msg_mgr.h"
#include "actor/kinds/player_object.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/missing_content.h"
#include "engine/services/text.h"
#include "handlers/ask.h"
#include "lua/script_fn.h"
#include "messages/bounty_quests.h"
#include "messages/daily_quests.h"
#include "messages/quests.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "script/config/config_data_mgr.h"
#include "ui/panels/panel_mgr.h"

namespace {

constexpr int kDungeonQuest = 14;  // "kind" in the table of main quests

VRN_TaskDataConfig& Tables() { return ConfigDataMgr::Instance()->Task(); }

// The first table that has a row for a quest decides its kind.
struct QuestTable {
    int kind;
    EagerRowGetter VRN_TaskDataConfig::*row;
};
constexpr QuestTable kQuestTables[] = {
    {OtherTaskType::Quest, &VRN_TaskDataConfig::GetMainConfig},
    {OtherTaskType::Daily, &VRN_TaskDataConfig::GetDailyConfig},
    {OtherTaskType::Against, &VRN_TaskDataConfig::GetAgainstConfig},
    {OtherTaskType::Guild, &VRN_TaskDataConfig::GetGuildConfig},
    {OtherTaskType::Branch, &VRN_TaskDataConfig::GetBranchConfig},
    {OtherTaskType::Transform, &VRN_TaskDataConfig::GetTransformConfig},
};

bool IsSideQuest(int kind) { return kind > OtherTaskType::Quest; }
// The character to whom players hand in a main quest; 0 for other quests.
int HandInNpc(int id) { return std::max(Tables().GetMainConfig(id).GetOr<int>("finishNpc"), 0); }

template <class Record>
std::shared_ptr<MsgData_sQuestInfo> QuestOf(const Record& record) {
    auto quest = std::make_shared<MsgData_sQuestInfo>();
    quest->id = static_cast<int>(record.id);
    quest->state = record.state;
    quest->flag = record.flag;
    quest->goalsList = record.goalsList;
    return quest;
}

// Logs a quest without a row, and a person or goal that its row names and the tables don't have.
void CheckRow(int id) {
    const auto [kind, row] = TaskMgr::KindAndRow(id);
    if (kind == OtherTaskType::none) return TellMissing(engine::Format("no table has a row for quest {0}", id));
    if (kind == OtherTaskType::Branch) return;
    auto& config = *ConfigDataMgr::Instance();
    if (const int npc = row.GetOr<int>("finishNpc"); npc > 0 && !config.Actor().GetNPCConfig(npc))
        TellMissing(engine::Format("t_npc has no row for {0}, the finishNpc of quest {1}", npc, id));
    constexpr int kHuntsAndGathers[] = {0, 2, 3, 4, 10, 13};  // other kinds have no such goal
    if (std::ranges::find(kHuntsAndGathers, row.GetOr<int>("kind")) == std::end(kHuntsAndGathers)) return;
    const int goal = TaskMgr::GoalOf(row.GetOr<std::string>("questGoals"));
    if (goal && !config.Actor().GetMonsterConfig(goal) && !config.Map().GetCollectionConfig(goal))
        TellMissing(
            engine::Format("neither t_monster nor t_collect has a row for {0}, the goal of quest {1}", goal, id));
}

// Makes the quest the current one of its kind.
void SetCurrent(TaskMgr& book, int id) {
    const auto [kind, row] = TaskMgr::KindAndRow(id);
    if (kind != OtherTaskType::none) book.curTypeTaskIds[kind] = id;
    if (kind != OtherTaskType::Quest) return;
    book.curTaskMainId = row.GetOr<int>("id");
    book.SendCrownMainTaskMsg(book.curTaskMainId);  // plants glow for the current quest
}

// Removes a quest and returns it. If it was the current one of its kind, the newest one that is left follows it.
std::shared_ptr<MsgData_sQuestInfo> Remove(TaskMgr& book, int id) {
    const auto quest = book.GetCurTaskMsg(id);
    book.questList.erase(id);
    const int kind = TaskMgr::KindAndRow(id).first;
    if (kind == OtherTaskType::none || book.GetCurTypeTaskId(kind)) return quest;
    int newest = 0;
    for (const auto& [left, _] : book.questList)
        if (TaskMgr::KindAndRow(left).first == kind) newest = left;
    if (newest) SetCurrent(book, newest);
    return quest;
}

// Undoes what `Send_CS_FinishQuest` did: the player can still get the reward.
void OpenRewardAgain(TaskMgr& book, int kind) {
    if (const auto open = book.TaskRewardList.find(kind); open != book.TaskRewardList.end()) open->second = true;
}

// Enters the quest as the current one of its kind.
void Enter(TaskMgr& book, const std::shared_ptr<MsgData_sQuestInfo>& quest) {
    const int id = quest->id;
    book.questList[id] = quest;
    CheckRow(id);
    SetCurrent(book, id);
    // Another one of this kind was handed in before, or the request for this one was lost with the connection.
    if (quest->state == QuestState::ReadyToHandIn) OpenRewardAgain(book, TaskMgr::KindAndRow(id).first);
}

bool IsOneReady(const TaskMgr& book, int kind) {
    return std::ranges::any_of(book.questList, [kind](const auto& entry) {
        return entry.second->state == QuestState::ReadyToHandIn && TaskMgr::KindAndRow(entry.first).first == kind;
    });
}

// Called when a goal is reached: the player should hand in the quest instead of fighting on, unless they still
// hunt for another one. Branch quests never name a monster; other side quests do so even when they are ready.
void StopFighting(const TaskMgr& book) {
    const int state = book.GetCurAutoTaskState();
    const bool hunts = book.RunTaskType == OtherTaskType::Branch
                           ? state == QuestState::Accepted
                           : book.GetCurTargetMonsterId() && state != QuestState::ReadyToHandIn;
    if (!hunts && !CPlayerObject::IsInDungeon()) CoreEntry::gAutoAIMgr()->SetAutoFight(false);
}

}  // namespace

void TaskMgr::Init() {
    using T = TaskMgr;
    events_.On(GE_SC_QueryQuestResult, this, &T::OnQueryQuestResult);
    events_.On(GE_SC_QuestAdd, this, &T::OnQuestAdd);
    events_.On(GE_SC_QuestUpdate, this, &T::OnQuestUpdate);
    events_.On(GE_SC_GiveupQuestResult, this, &T::OnGiveupQuestResult);
    events_.On(GE_SC_FinishQuestResult, this, &T::OnFinishQuestResult);
    events_.On(GE_SC_QuestDel, this, &T::OnQuestDel);
    events_.On(GE_SC_DailyQuestStore, this, &T::OnDailyQuestStore);
    events_.On(GE_SC_QuestRewardResult, this, &T::OnQuestRewardResult);
    events_.On(GE_SC_STRUCT_DEFResult, this, &T::OnStructResult);
    events_.On(GE_CS_AcceptQuest, this, &T::OnAcceptQuestResult);
    events_.On(GE_CC_OtherQuestIdChange, this, &T::OnOtherQuestIdChange);
    for (const GameEvent ge :
         {GE_CC_DailyActivy, GE_WaterDungeonInfo, GE_ResSimpleSecrectDuplInfo, GE_RESLEVEL_SWEEP, GE_RESLEVEL_END})
        events_.On(ge, this, &T::OnDailyActivyTaskChange);
}

void TaskMgr::RegisterNetMsg() {
    events_.On(GE_JOYSTICK_DOWN, this, &TaskMgr::OnJoystickDown);
    events_.On(GE_BEGIN_LOADSCENE, this, &TaskMgr::OnGE_BEGIN_LOADSCENE);
    events_.On(GE_FRIST_UI_LOADED, this, &TaskMgr::OnGE_FRIST_UI_LOADED);
    events_.On(GE_CLEANUP_USER_DATA, this, &TaskMgr::OnCleanupUserData);
    Send_CS_QueryQuest();
}

void TaskMgr::OnCleanupUserData() {
    static_cast<QuestBook&>(*this) = {};
    ResetAutoTaskType();
}

// ---- server messages

void TaskMgr::SendMsg(int kind, const std::shared_ptr<MsgData>& msg, int id, int flag) {
    Fire(GE_CC_TaskUpdate, [&](EventParameter& p) {
        p.msgParameter = msg;
        p.intParameter = kind;
        p.intParameter1 = id;
        p.intParameter2 = flag;
    });
}

void TaskMgr::SendCrownMainTaskMsg(int id) { Fire(GE_CC_CROWN_MAINTASKMSG, id); }

void TaskMgr::OnQueryQuestResult(const std::shared_ptr<MsgData_sQueryQuestResult>& list) {
    auto quests = list->questList;
    std::erase(quests, nullptr);
    // The last quest of each kind becomes the current one. The server repeats the list on each map: if the current
    // one is still in it, the player must not turn to another.
    std::ranges::stable_partition(
        quests, [this](const auto& quest) { return GetCurTypeTaskId(KindAndRow(quest->id).first) != quest->id; });
    for (const auto& quest : quests) Enter(*this, quest);
    collectIds.clear();
    npcList.clear();
    for (const auto& [id, quest] : questList)
        if (const int npc = HandInNpc(id)) npcList[npc].try_emplace(id, quest->state);
    SendMsg(TaskEnum::normal, list, 0, 0);
}

void TaskMgr::OnQuestAdd(const MsgData_sQueryAdd& added) {
    const auto quest = QuestOf(added);
    const int id = quest->id;
    Enter(*this, quest);
    if (quest->state == QuestState::ReadyToHandIn) StopFighting(*this);
    if (const int npc = HandInNpc(id)) npcList[npc][id] = quest->state;
    SendMsg(TaskEnum::add, quest, id, 0);
}

void TaskMgr::OnQuestUpdate(const std::shared_ptr<MsgData_sQueryUpdate>& update) {
    Fire(GE_SC_QuestWillUpdate, update);
    const auto quest = QuestOf(*update);
    const int id = quest->id;
    const auto before = GetCurTaskMsg(id);
    const bool isAccepted = before && before->state == QuestState::Offered && quest->state > QuestState::Offered;
    questList[id] = quest;
    const int kind = KindAndRow(id).first;
    if (const int npc = HandInNpc(id)) {
        if (quest->state == QuestState::ReadyToHandIn) StopFighting(*this);
        npcList[npc][id] = quest->state;
    }
    if (IsSideQuest(kind)) TaskRewardList[kind] = true;
    SendMsg(TaskEnum::update, quest, id, 0);
    if (isAccepted && kind == RunTaskType && RunTaskType > 0) {
        static ScriptFn<void()> goOn{"Common.AutoTaskContinue", Bind::EachCall};
        goOn.Try();
    }
}

void TaskMgr::OnGiveupQuestResult(const std::shared_ptr<MsgData_sGiveupQuestResult>& answer) {
    if (answer->result != 0) return;
    const int id = static_cast<int>(answer->id);
    Remove(*this, id);
    SendMsg(TaskEnum::giveup, answer, id, 0);
}

void TaskMgr::OnFinishQuestResult(const std::shared_ptr<MsgData_sFinishQuestResult>& answer) {
    const int id = static_cast<int>(answer->id);
    const auto [kind, row] = KindAndRow(id);
    if (answer->result != 0) return OpenRewardAgain(*this, kind);
    bRunAndTasking = false;
    const auto quest = Remove(*this, id);
    if (IsSideQuest(kind))
        TaskRewardList[kind] = IsOneReady(*this, kind);
    else if (row.GetOr<int>("kind") == kDungeonQuest)
        bFinishFbQuest = true;
    SendMsg(TaskEnum::finish, answer, id, quest ? quest->flag : 0);
}

void TaskMgr::OnQuestDel(const std::shared_ptr<MsgData_sQuestDele>& removed) {
    const int id = static_cast<int>(removed->id);
    const auto quest = Remove(*this, id);
    SendMsg(TaskEnum::del, removed, id, quest ? quest->flag : 0);
    for (auto npc = npcList.begin(); npc != npcList.end();)
        npc = npc->second.erase(id) && npc->second.empty() ? npcList.erase(npc) : std::next(npc);
}

void TaskMgr::OnAcceptQuestResult(EventArg event) {
    const auto answer = event ? event->msgParameter : nullptr;
    SendMsg(TaskEnum::accept, std::dynamic_pointer_cast<MsgData_sAcceptQuestResult>(answer), 0, 0);
}

void TaskMgr::OnDailyQuestStore(const MsgData_sDailyQuestStore& store) { DailyStoreExp = store.m_fStoreExp; }

void TaskMgr::OnQuestRewardResult(const std::shared_ptr<MsgData_sQuestRewardResult>& reward) {
    sweepReward.clear();
    for (const auto& item : reward->itemList)
        if (item) sweepReward[static_cast<int>(item->itemId)] = item;
    Fire(GE_CC_QuestRewardResult, reward);
}

// ---- tracker entries of other models

void TaskMgr::OnOtherQuestIdChange(EventArg event) {
    const auto* object = event ? event->objParameter.If<engine::SharedValue>() : nullptr;
    const auto data = object ? std::dynamic_pointer_cast<OtherTaskData>(object->ref) : nullptr;
    if (!data) return;
    const int type = data->type, change = event->intParameter;
    if (change == 1)
        otherQuestList[type] = data;
    else
        otherQuestList.erase(type);
    Fire(GE_CC_OtherQuestUpdate, [&](EventParameter& p) { p.intParameter = type, p.intParameter1 = change; });
}

// The quest tracker lists activities, too. Its entries share the records of DailyMsgMgr.
void TaskMgr::OnDailyActivyTaskChange() {
    DailyMsgMgr& activities = *DailyMsgMgr::Instance();
    dailyActivyList.clear();
    for (const auto& [id, activity] : activities.dailyTaskList)
        dailyActivyList[id] = std::make_shared<DailyActivyTaskData>(
            OtherTaskType::DailyActivyTask, id, activity, activities.GetDailyConfig(id).GetOr<int>("index"));
    Fire(GE_CC_DailyActivyTaskUpdate);
}

void TaskMgr::OnDungeonActivyChange(int lessNum) {
    const auto tower = dailyActivyList.find(DailyActivity::Tower);
    if (tower == dailyActivyList.end()) return;
    if (lessNum < 1) {
        dailyActivyList.erase(tower);
        // The tracker is rebuilt from this list.
        DailyMsgMgr::Instance()->dailyTaskList.erase(DailyActivity::Tower);
    } else if (tower->second && tower->second->info)
        tower->second->info->count = lessNum;
    Fire(GE_CC_DailyActivyTaskUpdate);
}

// ---- queries

std::pair<int, LuaTable> TaskMgr::KindAndRow(int quest) {
    for (const QuestTable& table : kQuestTables)
        if (LuaTable row = (Tables().*table.row)(quest)) return {table.kind, row};
    return {OtherTaskType::none, {}};
}

std::shared_ptr<MsgData_sQuestInfo> TaskMgr::GetCurTaskMsg(int id) const {
    const auto quest = questList.find(id);
    return quest != questList.end() ? quest->second : nullptr;
}

int TaskMgr::GetCurTypeTaskId(int type) const {
    const auto current = curTypeTaskIds.find(type);
    return current != curTypeTaskIds.end() && questList.contains(current->second) ? current->second : 0;
}

int TaskMgr::GoalOf(const std::string& questGoals) {
    return engine::ParseInt(std::string_view(questGoals).substr(0, questGoals.find(','))).value_or(0);
}

int TaskMgr::GetCurTaskFbId() const {
    const LuaTable row = Tables().GetMainConfig(curTaskMainId);
    if (row.GetOr<int>("kind") != kDungeonQuest) return 0;
    return engine::ParseInt(row.GetOr<std::string>("questGoals")).value_or(0);
}

int TaskMgr::CheckNpcWithTaskState(int npcId) const {
    const auto quests = npcList.find(npcId);
    int furthest = 0;
    if (quests != npcList.end())
        for (const auto& [id, state] : quests->second) {
            if (state == QuestState::ReadyToHandIn) return state;
            furthest = std::max(furthest, state);
        }
    return furthest;
}

int TaskMgr::CheckNpcWithTaskId(int npcId, int wanted) const {
    const auto quests = npcList.find(npcId);
    if (quests != npcList.end())
        for (const auto& [id, state] : quests->second)
            if (state == wanted) return id;
    return 0;
}

bool TaskMgr::IsHaveExpTask() const {
    return std::ranges::any_of(questList,
                               [](const auto& entry) { return bool(Tables().GetDailyConfig(entry.first)); });
}

bool TaskMgr::bTaskRewardOpen(int type) const {
    const auto open = TaskRewardList.find(type);
    return open == TaskRewardList.end() || open->second;
}

void TaskMgr::SetTaskRewardFalse(int type) {
    if (const auto open = TaskRewardList.find(type); open != TaskRewardList.end()) open->second = false;
}

bool TaskMgr::IsNoneOpen() const { return MainPanelMgr::Instance()->CurPanelName() == "UIMain"; }

void TaskMgr::OpenDungeon() const { MainPanelMgr::Instance()->ShowPanel("DungeonPanel", true); }

// ---- texts of the tracker

namespace {

bool IsPlaceholder(std::string_view text, std::size_t at) { return text.substr(at, 2) == "%s"; }

// Replaces each "%s" by the name. All other "%" and "s" disappear, even an "s" in ordinary text.
std::string Fill(std::string_view text, std::string_view name) {
    std::string filled;
    for (std::size_t at = 0; at < text.size(); ++at)
        if (IsPlaceholder(text, at))
            filled += name;
        else if (text[at] != '%' && text[at] != 's')
            filled += text[at];
    return filled;
}

}  // namespace

std::string TaskMgr::GetFinishLinkStr(const std::string& finishStr, const std::string& name) const {
    return Fill(std::string_view(finishStr).substr(0, finishStr.find('#')), name);
}

int TaskMgr::GetFinishLinkId(const std::string& finishStr) const {
    std::string link = finishStr.substr(std::min(finishStr.find('#'), finishStr.size()));
    std::erase(link, '#');
    const auto id = engine::ParseInt(Fill(link, ""));
    if (!id) throw std::invalid_argument("quest text without a link id: \"" + finishStr + "\"");
    return *id;
}

std::string TaskMgr::GetUnFinishLink(const std::string& unfinishStr, const std::string& questGoals) const {
    const auto goals = engine::Split(questGoals, ',');
    std::string text = GetFinishLinkStr(unfinishStr, goals.empty() ? "" : goals[0]);
    return goals.size() > 1 ? text + " x" + goals[1] : text;
}

std::vector<std::string> TaskMgr::GetFinishLinkStrs(const std::string& str) const {
    std::vector<std::string> pieces;
    std::string piece;
    int placeholders = 0;
    for (std::size_t at = 0; at < str.size(); ++at) {
        if (str[at] != '%' && str[at] != 's' && str[at] != '#') {
            piece += str[at];
            continue;
        }
        if (IsPlaceholder(str, at)) piece = engine::ToText(placeholders++);
        if (!piece.empty()) pieces.push_back(std::exchange(piece, {}));
    }
    return pieces;
}

// ---- requests

void TaskMgr::Send_CS_QueryQuest() { Ask<MsgData_cQueryQuest>(); }
void TaskMgr::Send_CS_AcceptQuest(int id) { Ask<MsgData_cAcceptQuest>(id); }
void TaskMgr::Send_CS_GiveUpQuest(int id) { Ask<MsgData_cGiveUpQuest>(id); }
void TaskMgr::Send_CS_FinishQuest(int id, int multipIndex, int taskType) {
    SetTaskRewardFalse(taskType);
    Ask<MsgData_cFinishQuest>(id, multipIndex);
}
void TaskMgr::Send_CS_DailyDraw() { Ask<MsgData_cDailyDraw>(); }
void TaskMgr::Send_CS_DailyDrawConfirm() { Ask<MsgData_cDailyDrawConfirm>(); }
void TaskMgr::Send_CS_DailySweepFinish(int type) { Ask<MsgData_cDailyQuestFinish>(type); }
void TaskMgr::Send_CS_AgainstQuestResult() { Ask<MsgData_cAgainstQuestResult>(); }
void TaskMgr::Send_CS_AgainstSweepFinish(int) { Ask<MsgData_cAgainstQuestFinish>(); }
void TaskMgr::Send_CS_GuildQuestSweepFinish(int) { Ask<MsgData_cUnionQuestFinish>(); }
