#pragma once
#include <memory>
#include <string>
#include <vector>

#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "engine/objects/routine.h"
#include "engine/objects/single.h"
#include "engine/services/math.h"
#include "lua/lua_handle.h"

struct MsgData_sEnterScene;

// A change from one map to the next. It stays until the next change begins, which replaces all of it.
struct MapChange {
    bool IsLoading = false;
    bool IsSwtichMap = false;    // the player jumps out of the old map or into the new one
    bool IsSameMap = false;      // both maps use the same scene
    std::string CurMapRes = {};  // the scene that is shown or being loaded
    bool waitsForLeave = false;  // the load begins when the player has jumped out of the map
    bool hasArrived = false;     // the player has been placed on the map
    // The server's next map: waits for the end of a load, or for its packages.
    std::shared_ptr<MsgData_sEnterScene> next = {};
    engine::RoutineHandle entry = {}, jumpEnd = {};
};

// Keeps which map the player is on, and changes from scene to scene.
class MapMgr : public engine::Single<MapMgr>, public MapChange {
public:
    enum MapType { Map_None = -2, Map_Login = -1, Map_SelectRole = 0, Map_Common = 1, Map_CrossServer = 2 };
    static constexpr const char* mainCityMapName = "cs_zc_03";

    void Init();
    MapType CurMapType() const { return m_curMapType; }
    MapType LastMapType() const { return m_lastMapType; }
    int CurMapConfigType() const { return m_curMapConfigType; }
    bool IsUpdating() const { return updates_; }  // the update scene is shown, or about to be
    bool IsInMap() const { return m_curMapType == Map_Common || m_curMapType == Map_CrossServer; }
    int GetCurSceneID() const { return IsInMap() ? EnterMapId : 0; }
    std::int64_t GetCurMapUID() const { return EnterMapUId; }
    int GetCurMapType() const { return IsInMap() ? EnterMapType : 0; }
    int GetCrossFlag() const { return crossType; }
    bool IsCrossMap() const { return m_curMapType == Map_CrossServer; }
    bool IsPKMode() const { return m_IsPKMode; }  // true when players may fight each other here
    bool IsPKShow() const { return m_IsPKShow; }
    bool IsInSafeArea(int faction, engine::Vec3 position) const;

    bool InMainCity = false;  // set by the scripts
    int EnterMapId = 0;       // the current map, or the one that is being entered
    std::int64_t EnterMapUId = 0;
    int EnterMapType = 0;  // the map's "monsterType": which table lists the monsters to preload
    bool BeautyLock = false;
    int Line = 0;
    engine::Vec2 PlayerInitPos{0};
    engine::Vec3 PlayerInitDir{0};
    int enterType = -1;
    int crossType = 0;
    int EnterType = 0;  // sent to the server on arrival: 0 after login or role selection, 1 after that
    bool FirstLoad = false;

    bool CheckMap(int mapID);  // false: packages are missing and being fetched, or the map names no scene
    void DoEnterScene();
    void DoEnterScene(int id);
    void EnterUpdateScene();
    void EnterInitScene();
    void EnterLoginScene();
    void EnterRoleSelectScene();
    // Call it when the player has been placed on the map. Returns false when the server has already sent the
    // player on to another map.
    bool Arrive();
    // Call it when the server puts an actor somewhere. The local player will appear there if it is still on its
    // way to the map.
    void OnPlace(std::int64_t id, engine::Vec2 place);
    bool IsComing() const { return IsLoading || next || !hasArrived; }  // true until the player is on the map
    void OnBodyChanged();  // call it after replacing the player's model: ends the old one's jump between maps
    void OnLoadFailed();   // returns to the login instead of showing the loading screen for ever
    // Call it when content is missing. Leaves the game for the update, which checks all content and returns to the
    // login.
    void UpdateContent();
    // Call it when the content has no such map, although its version is the newest. Perhaps a mirror had the new
    // version before the new lists, or the application was installed without this map. The update then compares
    // all files.
    void OnMissingMap(const std::string& why);
    void LeaveGame();  // goes to the login, or to the update

    static int GetMapType(int type);
    static void Describe(engine::Class<MapMgr>& c);

private:
    void OnEnterScene(const std::shared_ptr<MsgData_sEnterScene>& message);
    void OnNextScene(const std::shared_ptr<MsgData_sEnterScene>& message);
    void TakePlace(const MsgData_sEnterScene& enter);
    void OnSwitchStateEnd(EventArg event);
    void OnLoadFinished();
    static engine::Routine EnterNext();
    static engine::Routine EndJump();
    void OnCleanUp();
    void OnPacket();
    void OnLoadScene();
    static engine::Routine LoadSameScene();
    void Begin(MapChange change);
    void ChangeMapType(MapType type);
    void LeaveMaps(MapType to);
    void InitPKMode(const LuaTable& map);

    MapType m_curMapType = Map_None;
    MapType m_lastMapType = Map_None;
    int m_curMapConfigType = 0;
    std::vector<int> m_PKModes;
    bool m_IsPKMode = false;
    bool m_IsPKShow = false;
    bool updates_ = false;  // an update is running or about to start; a second one would break both
    bool listens_ = false;
    Listeners events_;
};
