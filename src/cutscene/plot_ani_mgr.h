#pragma once
#include <deque>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "core/event_mgr.h"
#include "engine/objects/routine.h"
#include "engine/objects/single.h"
#include "lua/lua_handle.h"

class CutsceneEndEvent;
struct MsgData_sDungeonQuestStateUpdate;
struct MsgData_sPersonalBossResult;
namespace engine {
class Timeline;
}

// Starts cutscenes. Each is a row of the table "t_animation", with a trigger and a template or video to play. Only
// one template runs at a time. The player dismounts for it, and can't steer or auto-fight until it is over; both
// work again however it ends. Videos are left to the scripts.
//
// While a player arrives on a map, triggered cutscenes play one after another: a monster that comes into sight
// would otherwise replace the map's own one. This may let the player walk, and wait for the next one: then it is
// replaced.
class PlotAniMgr : public engine::Single<PlotAniMgr> {
public:
    using Callback = engine::Delegate<void()>;
    using Rows = std::vector<LuaTable>;

    enum { TRIGGER_TIME_ONCE = 1, TRIGGER_TIME_EVERYTIME = 2 };  // values of the column `time`
    enum {
        TRIGGER_TYPE_SCENE = 1,
        TRIGGER_TYPE_TASK = 2,
        TRIGGER_TYPE_MONSTER = 3,
        TRIGGER_TYPE_DUNGEON = 4,
        TRIGGER_TYPE_MANUAL = 5
    };
    enum { SCENE_TYPE_ENTER = 1, SCENE_TYPE_POSITION = 2 };                        // column `scene`
    enum { MONSTER_TYPE_BORN = 1, MONSTER_TYPE_DIE = 2 };                          // column `monster`
    enum { DUNGEON_TYPE_ENTER = 1, DUNGEON_TYPE_COMPLETE = 2 };                    // column `dungeontype`
    enum AniTaskStateType : int { None = 0, Accept = 1, Finish = 2, Submit = 3 };  // column `quest`

    std::string UI_PATH = "UI/Templates/Story/UIStoryTalk";  // only for scripts

    void Init();  // indexes the rows by their triggers
    void RegisterGameEventListener();

    static void PlayCutScene(int id, const Callback& call);
    void TryPlayerCutScene(const LuaTable& row, const Callback& call);
    void SkipCutScene();                        // puts the actors where the rest of the cutscene would move them
    int CurID() const { return m_Current.id; }  // 0: no cutscene is running
    bool LeadsPlayer() const;                   // false while a cutscene lets the player walk
    bool IsIdle() const { return !m_Current.id && m_Waiting.empty(); }

    // Returns whether the current role has already seen a cutscene that plays only once.
    bool IsHavePlay(int id) const;
    void SetHavePlay(int id);

    // The cutscene that replaces the dialogue in which a quest is handed in. After it has been tried once, the
    // dialogue opens as usual.
    bool IsHaveTaskSubmitAnimation(int taskId) const;
    void ChechSubmitTaskPlayAni(int taskId);

    void CheckDungeon(int type);
    static int GetDungeonID(int mapType);
    static void SetJoystickEnable(bool enable);

    // These do nothing. They exist because scripts can call them.
    void CheckDialoguePlayAni() {}
    void PlayImageAnimation(const LuaTable& /*row*/) {}

    void OnAniEnd(engine::Timeline* player);         // the cutscene has reached its end clip
    void OnBreakOff(const CutsceneEndEvent& scene);  // the cutscene has ended in another way

    static void Describe(engine::Class<PlotAniMgr>& c);

private:
    using Index = std::map<int, Rows>;
    struct Playing {
        int id = 0;
        Callback callback;
        engine::Ref<engine::Timeline> player;
        engine::Ref<CutsceneEndEvent> scene;
        bool othersWait = false;  // for its end: it began while a map loaded, or has waited itself
    };

    void OnGameEventEnterScene();
    void OnGameEventMovePosition(EventArg event);
    void OnGameEventMonsterLoad(EventArg event);
    void OnGameEventMonsterDeath(EventArg event);
    void OnGameEventTaskUpdate(EventArg event);
    void OnGameEventDungeonEnter() { CheckDungeon(DUNGEON_TYPE_ENTER); }
    void OnGameEventTaskDungeonUpdate(const MsgData_sDungeonQuestStateUpdate& update);
    void OnGameEventResLevelEnd(EventArg event);
    void OnGameEventPersonalBossResult(const MsgData_sPersonalBossResult& fight);
    void OnGameEventPlay(EventArg event);
    void OnActorsRemoved();
    void OnCleanupUserData();

    template <class F>
    void PlayFirst(const Index& index, int key, F&& matches);
    void PlayOfMonster(int configID, int moment);
    void PlayOfDungeon(int id, int type);
    LuaTable RowOfQuest(int taskId, int state) const;  // `state`: an `AniTaskStateType`
    void Trigger(const LuaTable& row);
    void Queue(const LuaTable& row);
    void PlayNext();
    static engine::Routine PlayOnArrival();

    bool CanPlay(const LuaTable& row) const;
    bool MustWait() const;
    bool OthersWait() const { return m_Current.othersWait && LeadsPlayer(); }
    void PlayTimelineAnimation(const LuaTable& row, const Callback& call);
    void OnAniStart();
    void GiveBack(const Playing& last);
    void EndCutScene();
    void EndCurrent();

    Index m_CacheMapAnimation, m_CacheTaskAnimation, m_CacheMonsterAnimation, m_CacheDungeonAnimation;
    Playing m_Current;
    engine::Ref<CutsceneEndEvent> m_Ended;  // the last cutscene, until its object is destroyed
    double m_LastPlayStopTime = 0;          // real time before which no other template starts
    std::set<int> m_Circles;                // rows that were played and whose circle the player hasn't left since
    std::set<int> m_Submitted;              // quests whose hand-in cutscene has been tried
    std::deque<LuaTable> m_Waiting;         // for the player's arrival, or the end of a cutscene with `othersWait`
    engine::RoutineHandle m_Arrival;        // runs while others wait
    Listeners events_;
};
