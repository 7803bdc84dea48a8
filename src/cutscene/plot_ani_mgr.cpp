/*
 * Turns game events into cutscenes. Init files the table's rows by map, quest, monster and
 * dungeon, so it has to run before the event handlers can find a match. Trigger either queues a
 * row or hands it to TryPlayerCutScene, which checks the conditions and starts a timeline or a
 * video. A timeline occupies m_Current and takes control from the player until EndCurrent gives it
 * back, after which EndCutScene starts the next waiting row.
 */
#include "cutscene/plot_ani_mgr.h"

#include <algorithm>

#include "activities/dungeons/boss_fuben_data_mgr.h"
#include "activities/dungeons/res_level_data.h"
#include "activities/quests/task_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/base_tool.h"
#include "actor/kinds/main_player.h"
#include "actor/kinds/monster_object.h"
#include "actor/player_data.h"
#include "assets/resource_loader.h"
#include "core/common_setting.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/small_components.h"
#include "core/ui_util.h"
#include "cutscene/cutscene_end_event.h"
#include "cutscene/story_mgr.h"
#include "cutscene/timeline_clips.h"
#include "engine/objects/frame.h"
#include "features/growth/tranform_mgr.h"
#include "handlers/player_util.h"
#include "lua/script_fn.h"
#include "messages/dungeons.h"
#include "messages/quests.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/map_types.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "script/config/config_data_mgr.h"
#include "view/controls/game_pad_mgr.h"
#include "world/move_msg_hub.h"

namespace {

enum Medium { kTimeline = 1, kVideo = 2 };  // values of the column `animationtype`

int IdOf(const LuaTable& row) { return row.GetOr<int>("id"); }
bool IsOnce(const LuaTable& row) { return row.GetOr<int>("time") == PlotAniMgr::TRIGGER_TIME_ONCE; }
int Map() { return MapMgr::Instance()->EnterMapId; }
// Id 42 gives CUT_SCENE_42. With another pattern, the flags already stored would no longer be
// found, and cutscenes that play once would play again.
std::string FlagOf(int id) { return engine::Format("CUT_SCENE_{0}", id); }

// The column `pos` is "map,x,z,radius". The radius is 3 when it is missing.
bool IsInCircle(const LuaTable& row, engine::Vec3 player) {
    const LuaTable place = ConfigDataMgr::Instance()->Map().GetPositionConfig(row.GetOr<int>("positionid"));
    const std::vector<int> numbers = UiUtil::SplitNumber(place.GetOr<std::string>("pos"), ",");
    if (numbers.size() < 3) return false;
    const float radius = numbers.size() > 3 ? float(numbers[3]) : 3;
    const float x = player.x - float(numbers[1]), z = player.z - float(numbers[2]);
    // Height and the map number are left out; the rows already come from the index of the current
    // map. For "10,50,80" the radius is 3: a player at x 52, z 82 gives 4 + 4 = 8, within 9, but
    // at x 53 it is 13, outside.
    return x * x + z * z <= radius * radius;
}

void PlayVideo(const std::string& address) {
    if (address.empty()) return;
    ScriptMethod<void(std::string)>("VideoPlayerManager", "PlayVideoByURL").Try(address);
}

}  // namespace

// ---- the table

void PlotAniMgr::Init() {
    // Clearing first keeps a repeated Init from filing rows twice, and leaves the indexes empty
    // when there is no table.
    for (Index* index :
         {&m_CacheMapAnimation, &m_CacheTaskAnimation, &m_CacheMonsterAnimation, &m_CacheDungeonAnimation})
        index->clear();
    const RowMap* rows = ConfigDataMgr::Instance()->Common().Animations();
    if (!rows) return;
    for (const auto& [id, row] : *rows) {
        const auto add = [&row = row](Index& index, const char* column) {
            // A key of 0 means that the row lacks this trigger. A row with sceneid 12 and
            // monsterid 700 lands in two indexes, so a lookup must also test the column of its own
            // trigger, such as `scene` or `monster`.
            if (const int key = row.GetOr<int>(column)) index[key].push_back(row);
        };
        add(m_CacheMapAnimation, "sceneid");
        add(m_CacheTaskAnimation, "questid");
        add(m_CacheMonsterAnimation, "monsterid");
        if (row.GetOr<int>("dungeontype")) add(m_CacheDungeonAnimation, "dungeonid");
    }
}

// ---- triggers

void PlotAniMgr::RegisterGameEventListener() {
    using P = PlotAniMgr;
    events_.On(GE_AFTER_LOADSCENE, this, &P::OnGameEventEnterScene);
    events_.On(GE_PLAYER_MOVE_POSITION, this, &P::OnGameEventMovePosition);
    events_.On(GE_MONSTER_LOADED, this, &P::OnGameEventMonsterLoad);
    events_.On(GE_MONSTER_DEATH, this, &P::OnGameEventMonsterDeath);
    events_.On(GE_CC_TaskUpdate, this, &P::OnGameEventTaskUpdate);
    // The second listener for this event: one load can trigger both a row of the map and a row of
    // the dungeon.
    events_.On(GE_AFTER_LOADSCENE, this, &P::OnGameEventDungeonEnter);
    events_.On(GE_CC_DungeonQuestUpdate, this, &P::OnGameEventTaskDungeonUpdate);
    events_.On(GE_RESLEVEL_END, this, &P::OnGameEventResLevelEnd);
    events_.On(GE_PersonalBossResult, this, &P::OnGameEventPersonalBossResult);
    events_.On(GE_CUT_SCENE_PLAY, this, &P::OnGameEventPlay);
    for (const GameEvent ge : {GE_OBJ_CLEAR, GE_BEGIN_LOADSCENE}) events_.On(ge, this, &P::OnActorsRemoved);
    events_.On(GE_CLEANUP_USER_DATA, this, &P::OnCleanupUserData);
}

// Tries to play the first matching row. When that row may not play again, no other row is tried.
template <class F>
void PlotAniMgr::PlayFirst(const Index& index, int key, F&& matches) {
    const auto rows = index.find(key);
    if (rows == index.end()) return;
    const auto first = std::ranges::find_if(rows->second, matches);
    if (first != rows->second.end()) Trigger(*first);
}

void PlotAniMgr::OnGameEventEnterScene() {
    // Cleared before playing, because OnAniStart puts the id of the started row back in.
    m_Circles.clear();
    PlayFirst(m_CacheMapAnimation, Map(),
              [](const LuaTable& row) { return row.GetOr<int>("scene") == SCENE_TYPE_ENTER; });
}

// A cutscene for a position plays when the player enters its circle. To play again, the player has to leave the
// circle first. Leaving it while the cutscene runs doesn't count, because the cutscene may lead the player out.
void PlotAniMgr::OnGameEventMovePosition(EventArg event) {
    const auto rows = m_CacheMapAnimation.find(Map());
    if (rows == m_CacheMapAnimation.end()) return;
    const auto player = event->objParameter.As<engine::Vec3>();
    LuaTable first;
    // Runs on after the first hit, as the circles of later rows that the player has left must
    // still be erased.
    for (const LuaTable& row : rows->second) {
        if (row.GetOr<int>("scene") != SCENE_TYPE_POSITION) continue;
        if (IsInCircle(row, player)) {
            if (!first) first = row;
        } else if (IdOf(row) != m_Current.id) {
            m_Circles.erase(IdOf(row));
        }
    }
    // Where circles overlap, only the first row counts: if it is already marked, the second
    // doesn't get a turn.
    if (!first || m_Circles.contains(IdOf(first))) return;
    // A repeatable timeline that m_LastPlayStopTime would refuse stays unmarked, so that the next
    // move inside the circle tries again. While others wait this isn't needed, because Trigger
    // queues the row.
    const bool startsLater =
        first.GetOr<int>("animationtype") == kTimeline && !OthersWait() && MustWait() && !IsOnce(first);
    if (startsLater) return;
    // Videos don't reach OnAniStart, so without this mark a repeatable one would start again with
    // each move inside the circle.
    m_Circles.insert(IdOf(first));
    Trigger(first);
}

void PlotAniMgr::PlayOfMonster(int configID, int moment) {
    PlayFirst(m_CacheMonsterAnimation, configID, [moment, here = Map()](const LuaTable& row) {
        // A row with sceneid 0 fits on any map, one with sceneid 12 only on map 12.
        const int map = row.GetOr<int>("sceneid");
        return row.GetOr<int>("monster") == moment && (map == 0 || map == here);
    });
}

void PlotAniMgr::OnGameEventMonsterLoad(EventArg event) {
    if (const auto* monster = event->objParameter.As<CActorObject*>())
        PlayOfMonster(monster->m_ConfigID, MONSTER_TYPE_BORN);
}

void PlotAniMgr::OnGameEventMonsterDeath(EventArg event) {
    const auto* monster = event->goParameter ? event->goParameter->Get<CMonsterObject>() : nullptr;
    if (monster) PlayOfMonster(monster->m_ConfigID, MONSTER_TYPE_DIE);
}

void PlotAniMgr::OnGameEventTaskUpdate(EventArg event) {
    const int change = event->intParameter, quest = event->intParameter1;
    // Lifts the mark set by ChechSubmitTaskPlayAni, so that the hand-in cutscene can be tried
    // again if the quest comes back.
    if (change == TaskEnum::finish || change == TaskEnum::giveup || change == TaskEnum::del)
        m_Submitted.erase(quest);
    // Submit isn't derived from an event; the two hand-in methods look it up themselves.
    const int state = change == TaskEnum::add ? Accept : change == TaskEnum::finish ? Finish : None;
    if (state == None) return;
    const LuaTable row = RowOfQuest(quest, state);
    if (!row) return;
    // During a load, the loading screen would hide the cutscene, and the new map would end it.
    MapMgr::Instance()->IsComing() ? Queue(row) : Trigger(row);
}

void PlotAniMgr::OnGameEventTaskDungeonUpdate(const MsgData_sDungeonQuestStateUpdate& update) {
    if (update.state == 0) CheckDungeon(DUNGEON_TYPE_COMPLETE);
}

// Takes the stage's id from the event, because the model has already been reset.
void PlotAniMgr::OnGameEventResLevelEnd(EventArg event) {
    constexpr int kWon = 1;
    if (event->intParameter == kWon) PlayOfDungeon(event->intParameter1, DUNGEON_TYPE_COMPLETE);
}

void PlotAniMgr::OnGameEventPersonalBossResult(const MsgData_sPersonalBossResult& fight) {
    if (fight.result == 0) CheckDungeon(DUNGEON_TYPE_COMPLETE);
}

void PlotAniMgr::OnGameEventPlay(EventArg event) {
    // Bypasses Trigger: a cutscene requested by id isn't queued but replaces the running one, and
    // it keeps its callback, which queued rows don't have.
    if (const LuaTable row = ConfigDataMgr::Instance()->Common().GetAnimationConfig(event->intParameter))
        TryPlayerCutScene(row, event->objParameter.As<Callback>());
}

// Ends the cutscene, which can't go on without its actors. Of those that wait, only the ones of quests don't
// belong to the map.
void PlotAniMgr::OnActorsRemoved() {
    // Comes before EndCutScene, whose PlayNext could otherwise start a row that belongs to the old
    // map.
    std::erase_if(m_Waiting, [](const LuaTable& row) { return !row.GetOr<int>("questid"); });
    if (m_Current.scene) EndCutScene();
}

void PlotAniMgr::OnCleanupUserData() {
    m_Current.callback = {};  // it belongs to the previous role
    m_LastPlayStopTime = 0;
    m_Submitted.clear();
    m_Circles.clear();
    m_Waiting.clear();
}

void PlotAniMgr::PlayOfDungeon(int id, int type) {
    PlayFirst(m_CacheDungeonAnimation, id,
              [type](const LuaTable& row) { return row.GetOr<int>("dungeontype") == type; });
}

void PlotAniMgr::CheckDungeon(int type) {
    const LuaTable map = ConfigDataMgr::Instance()->Map().GetMapConfig(Map());
    PlayOfDungeon(GetDungeonID(map.GetOr<int>("type")), type);
}

int PlotAniMgr::GetDungeonID(int mapType) {
    if (map_types::IsBossDungeon(mapType)) return BossFuBenDataMgr::Instance()->EnterId;
    if (map_types::IsResourceDungeon(mapType)) return PlayerData::Instance()->ResLevelData().mCurID;
    // The 0 for other maps finds nothing, because Init files no row under key 0.
    return map_types::IsQuestDungeon(mapType) ? TaskMgr::Instance()->GetCurTaskFbId() : 0;
}

LuaTable PlotAniMgr::RowOfQuest(int taskId, int state) const {
    if (const auto rows = m_CacheTaskAnimation.find(taskId); rows != m_CacheTaskAnimation.end())
        for (const LuaTable& row : rows->second)
            if (row.GetOr<int>("quest") == state) return row;
    return {};
}

bool PlotAniMgr::IsHaveTaskSubmitAnimation(int taskId) const {
    if (m_Submitted.contains(taskId)) return false;
    const LuaTable row = RowOfQuest(taskId, Submit);
    const int medium = row.GetOr<int>("animationtype");
    // Tells whether ChechSubmitTaskPlayAni could play something, without starting it. The waiting
    // time holds back only timelines, so a video qualifies even during it.
    return row && ((medium == kTimeline && !MustWait()) || medium == kVideo) && CanPlay(row);
}

void PlotAniMgr::ChechSubmitTaskPlayAni(int taskId) {
    const LuaTable row = RowOfQuest(taskId, Submit);
    if (!row) return;
    // Marked before the attempt, so that listeners called during the start already get false from
    // IsHaveTaskSubmitAnimation.
    m_Submitted.insert(taskId);
    TryPlayerCutScene(row, {});
}

void PlotAniMgr::PlayCutScene(int id, const Callback& call) {
    // Reaches the instance through the event, so it has an effect only after
    // RegisterGameEventListener, and OnGameEventPlay drops an id that has no row.
    Fire(GE_CUT_SCENE_PLAY, [&](EventParameter& p) { p.intParameter = id, p.objParameter = call; });
}

// ---- conditions

bool PlotAniMgr::IsHavePlay(int id) const { return PlayerUtil::GetInt(FlagOf(id), 0) != 0; }
void PlotAniMgr::SetHavePlay(int id) { PlayerUtil::SetInt(FlagOf(id), 1); }

bool PlotAniMgr::CanPlay(const LuaTable& row) const {
    return !CommonSetting::Instance()->GetBoolValue("CG_MASK") && row.GetOr<int>("mask") != 1 &&
           !(IsOnce(row) && IsHavePlay(IdOf(row)));
}

bool PlotAniMgr::MustWait() const { return engine::Clock::RealTime() < m_LastPlayStopTime; }
// A visible joystick means that the player may walk. OthersWait is then false, and the next
// trigger replaces the cutscene instead of queueing.
bool PlotAniMgr::LeadsPlayer() const { return m_Current.id && !CoreEntry::gJoystickMgr()->IsShow(); }

void PlotAniMgr::TryPlayerCutScene(const LuaTable& row, const Callback& call) {
    if (!row || !CanPlay(row)) return;
    if (IsOnce(row)) SetHavePlay(IdOf(row));  // even if it then fails to start
    const int medium = row.GetOr<int>("animationtype");
    if (medium == kTimeline) PlayTimelineAnimation(row, call);
    if (medium == kVideo) PlayVideo(row.GetOr<std::string>("animation"));
}

// ---- cutscenes that wait

void PlotAniMgr::Trigger(const LuaTable& row) { OthersWait() ? Queue(row) : TryPlayerCutScene(row, {}); }

void PlotAniMgr::Queue(const LuaTable& row) {
    const auto isThis = [id = IdOf(row)](const LuaTable& other) { return IdOf(other) == id; };
    if (m_Current.id == IdOf(row) || std::ranges::any_of(m_Waiting, isThis)) return;  // several monsters of a kind
    m_Waiting.push_back(row);
    // One routine is enough, as it also picks up rows that are added while it runs.
    if (m_Arrival.Done()) m_Arrival = CoreEntry::gBaseTool()->Run(PlayOnArrival());
}

void PlotAniMgr::PlayNext() {
    const MapMgr& map = *MapMgr::Instance();
    // Passes over rows that start no timeline, such as videos or ones already seen, until a
    // timeline runs or the queue is empty.
    while (!m_Waiting.empty() && !m_Current.scene && !map.IsComing() && !map.IsSwtichMap) {
        const LuaTable next = std::move(m_Waiting.front());
        m_Waiting.pop_front();
        m_LastPlayStopTime = 0;  // it has waited long enough
        TryPlayerCutScene(next, {});
        // Set after the start, because PlayTimelineAnimation writes the whole of m_Current.
        if (m_Current.scene) m_Current.othersWait = true;
    }
    // The path finder is told only when nothing runs and nothing waits.
    if (IsIdle()) VRN_CrossScenePathFinder::Instance()->OnArrival();
}

engine::Routine PlotAniMgr::PlayOnArrival() {
    // Tries again each frame, because PlayNext starts nothing while the map is loading or a
    // cutscene runs.
    while (!Instance()->m_Waiting.empty()) {
        Instance()->PlayNext();
        co_await engine::NextFrame();
    }
}

// ---- start and end

void PlotAniMgr::PlayTimelineAnimation(const LuaTable& row, const Callback& call) {
    if (MustWait()) return;
    const auto path = row.GetOr<std::string>("animation");
    // Loaded and checked before anything is ended, so a template that can't play leaves the
    // running cutscene alone.
    const auto source = CoreEntry::gResLoader()->Load(path);
    if (!source) return engine::LogError(engine::Format("加载过场动画失败 path:{0}", path));
    if (!source->Root()->Get<engine::Timeline>())
        return engine::LogError(engine::Format("播放过场动画失败，没有找到时间轴播放组件 path:{0}", path));

    // This one ends in the regular way, with GE_CC_StoryEnd and its callback. One that is replaced
    // in mid-play, below, gets neither.
    if (m_Current.scene && m_Current.scene->isOver) EndCurrent();  // in the frame of its end clip
    if (m_Current.scene) {  // undo its changes first, as the new cutscene makes its own
        // Emptied first, so that when the old object is deactivated, OnBreakOff no longer takes it
        // for the current cutscene.
        const Playing last = std::exchange(m_Current, {});
        if (last.player) FinishMoves(*last.player);
        GiveBack(last);
        engine::Destroy(last.scene->object());
        m_Ended = last.scene;
    }
    // EndCurrent leaves the object alive for another 0.1 seconds. Its camera masks must be
    // returned now, or the new cutscene would record them as the original ones.
    if (m_Ended) {  // the last cutscene may still exist
        m_Ended->ReturnMasks();
        m_Ended->ReturnBars();
    }
    engine::SceneObject* copy = engine::Instantiate(source->Root(), {.active = true});
    auto* scene = copy->GetOrAdd<CutsceneEndEvent>();
    scene->playbackFinished.Add({this, &PlotAniMgr::OnAniEnd});
    const auto* remover = copy->Get<VRN_AutoRemove>();
    const double stays = remover ? remover->Delay : 0;
    const MapMgr& map = *MapMgr::Instance();
    // Filled in before OnAniStart, which reads the id and the player. The last field is
    // `othersWait`, true here only if the map is still loading.
    m_Current = {IdOf(row), call, copy->Get<engine::Timeline>(), scene, map.IsInMap() && map.IsLoading};
    scene->HideBars();
    OnAniStart();
    // With a Delay of 8 and a start at 100, MustWait holds until 108, even if the cutscene is
    // skipped at 103, unless PlayNext resets the time for a waiting row. Without a remover nothing
    // is held back.
    m_LastPlayStopTime = stays + engine::Clock::RealTime();
}

void PlotAniMgr::OnAniStart() {
    const int id = m_Current.id;
    // Covers starts by another trigger too: a player who stands in this row's circle doesn't set
    // it off again.
    m_Circles.insert(id);
    CoreEntry::gMorphMgr()->GetOff();
    if (const auto& player = CoreEntry::gActorMgr()->MainPlayer) player->GetDownHorse(true);
    SetJoystickEnable(false);
    CoreEntry::gAutoAIMgr()->SetIsSuspend(true);
    if (m_Current.player) m_Current.player->Play();
    Fire(GE_CC_StoryStart, id);
}

void PlotAniMgr::OnAniEnd(engine::Timeline* player) {
    // A late report from a cutscene that has been replaced carries another timeline and must not
    // end the new one.
    if (!player || m_Current.player != player) return;
    // GiveBack keeps the clips' changes only if this is set, and PlayFinished can also be called
    // by name before an end clip has set it.
    m_Current.scene->isOver = true;
    EndCutScene();
}

void PlotAniMgr::OnBreakOff(const CutsceneEndEvent& scene) {
    // OnTick may go on reporting until the object is destroyed, so reports from a cutscene that
    // has already ended must be dropped here.
    if (m_Current.scene == &scene) EndCutScene();
}

void PlotAniMgr::SkipCutScene() {
    if (!m_Current.scene) return;
    // Comes first, because EndCutScene empties m_Current and stops this timeline.
    if (m_Current.player) FinishMoves(*m_Current.player);
    EndCutScene();
}

// Lets the player act and steer again. When the cutscene was broken off, also undoes its other changes: one that
// reaches its end clip leaves these as its authors want them.
void PlotAniMgr::GiveBack(const Playing& last) {
    // A cutscene whose object is already gone counts as broken off, so the actors are still let
    // go.
    if (!last.scene || !last.scene->isOver) {
        if (last.player) last.player->Stop();
        if (last.scene) last.scene->GiveBack();
        for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors()) StoryMgr::LetGo(actor.Get());
    }
    CoreEntry::gJoystickMgr()->SetEnabled(true);
    StoryMgr::LetGo(MainPlayer());
    VRN_MoveMsgHub::Instance()->Release();
}

void PlotAniMgr::EndCutScene() {
    EndCurrent();
    PlayNext();  // not a frame later, when the player might begin to walk
}

void PlotAniMgr::EndCurrent() {
    // Emptied before the event and the callback, so that a cutscene started by either of them
    // stays in m_Current. PlayNext then leaves the waiting rows alone.
    const Playing last = std::exchange(m_Current, {});
    GiveBack(last);
    m_Ended = last.scene;
    if (last.scene) engine::Destroy(last.scene->object(), 0.1);
    // Control returns before the event and the callback. If one of them starts another cutscene,
    // later calls here would undo the locks that it has just set.
    SetJoystickEnable(true);
    CoreEntry::gAutoAIMgr()->SetIsSuspend(false);
    Fire(GE_CC_StoryEnd, last.id);
    engine::Guard("the callback of a cutscene", [&] {
        if (last.callback.Alive()) last.callback();
    });
}

void PlotAniMgr::SetJoystickEnable(bool enable) {
    Fire(GE_JOYSTICK_STATE, [&](EventParameter& p) {
        // The event counts the other way round: 0 enables the joystick and 1 disables it.
        p.intParameter = enable ? 0 : 1;
        p.intParameter1 = 1;  // the joystick slides instead of jumping
    });
}
