#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/objects/object.h"
#include "engine/objects/routine.h"
#include "script/gamedb/map_data.h"
#include "script/gamedb/scene_entities.h"
#include "script/gamedb/skill_display_reader.h"

// The game database: reads the game's XML data files and keeps what it read. Skill displays are read when the
// component wakes, a map's data when it is first asked for.
class VRN_GameDBMgr : public engine::Component {
public:
    static void Describe(engine::Class<VRN_GameDBMgr>& c);
    void OnWake() override;

    // ---- Skill displays. The records live as long as the component; reading them anew replaces them.
    void loadDatas(float timeScal);
    engine::Routine loadFiles(float timeScal);

    const VRN_SkillClassDisplayDesc* GetSkillClassDisplayDesc(int skillID) const;
    // What to cast when `dstSkillID` is asked for while `srcSkillID` is being cast; null: `dstSkillID` itself.
    const VRN_ComposeSkillDesc* GetComposeSkillDesc(int srcSkillID, int dstSkillID);
    void SetComposeSkillOrder(int srcSkillID, int dstSkillID, int composeSkillID);  // the used one goes last
    void ResetComposeSkillOrder(int dstSkillID);
    int GetChangeSkillID(int srcSkillID, int type) const;  // -1 when none
    const VRN_SkillBehitDisplayDesc* GetSkillBehitDisplayDesc(int weight, int body) const;
    std::vector<int> GetDefaultLearnSkill(int resID) const;

    // ---- The points of the current map.
    using WayPointList = std::optional<std::vector<engine::Vec3>>;
    using SpawnPlayerPtr = std::shared_ptr<VRN_SpawnPlayer>;
    const SpawnPlayerPtr& PlayerSpawnPoint() const { return m_playerSpawnPoint; }
    void SetPlayerSpawnPoint(SpawnPlayerPtr point) { m_playerSpawnPoint = std::move(point); }
    const SpawnPlayerPtr& EnemyPlayerSpawnPoint() const { return m_enemyPlayerSpawnPoint; }
    void SetEnemyPlayerSpawnPoint(SpawnPlayerPtr point) { m_enemyPlayerSpawnPoint = std::move(point); }
    void ClearSceneData();
    void loadWayPoints(int mapID);
    const WayPointList& GetWayPoints() const { return mWayPoints; }
    // Three places side by side; the first is the stored spawn point itself.
    SpawnPlaces GetSpawnPlayerPos();
    SpawnPlaces GetSpawnChallengePlayerPos();
    SpawnPlaces GetSpawnChallengePlayerPosEx();

    // ---- Data by map, read once. A malformed file throws and is read again at the next call.
    std::vector<std::shared_ptr<VRN_SpawnMonster>> GetSpawnMonsterInfo(int mapID);
    const SceneEntitySetList* GetEnityConfigInfo(int mapID);  // the same list each time; null without a file
    std::shared_ptr<SceneEntitySet> GetPortalConfigInfo(int mapID);

    std::shared_ptr<OneZoneData> GetAimPosZoneData(int mapID, engine::Vec3 pos) const;
    std::shared_ptr<OneZoneData> GetAimPosZoneData(int mapID, int zoneID) const;
    int GetZoneIDByPos(int iMapID, engine::Vec3 pos) const;        // -1 when none
    int GetDoorIDOfZoneByPos(int iMapID, engine::Vec3 pos) const;  // -1 when none

    std::vector<SpawnPlayerPtr> OtherPlayerSpawnPointList;
    std::unordered_map<int, std::shared_ptr<MapZoneDesc>> m_mapZoneMap;

private:
    SpawnPlaces SpawnPlacesAround(const SpawnPlayerPtr& point, float spacing) const;
    SpawnPlaces EnemyPlaces(float spacing) const;

    std::map<int, std::vector<std::shared_ptr<VRN_SpawnMonster>>> m_spawnMonsterMap;
    std::map<int, SceneEntitySetList> m_EnityConfigMap;
    std::map<int, std::shared_ptr<SceneEntitySet>> m_PortalConfigMap;

    SkillDisplayMap m_SkillClassDisplayDescMap;
    std::vector<VRN_ComposeSkillDesc> m_composeSkillDescList;
    std::vector<VRN_ChangeSkillDesc> m_changeSkillDescList;
    SkillBehitMap m_skillBehitDisplayMap;
    // Scratch lists of the compose look-up, kept so that a cast allocates nothing.
    std::vector<const VRN_ComposeSkillDesc*> composeSkillList;
    std::vector<const VRN_ComposeSkillDesc*> composeSkillListSort;

    WayPointList mWayPoints;
    SpawnPlayerPtr m_playerSpawnPoint;
    SpawnPlayerPtr m_enemyPlayerSpawnPoint;
};
