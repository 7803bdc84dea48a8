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

// The game database: reads the game's XML data files and keeps their records. It reads the skill displays when it
// wakes, and the data of a map on first use.
class VRN_GameDBMgr : public engine::Component {
public:
    static void Describe(engine::Class<VRN_GameDBMgr>& c);
    void OnWake() override;

    // ---- Skill displays. Pointers to these records are valid until the files are read again.
    void loadDatas(float timeScal);
    engine::Routine loadFiles(float timeScal);

    const VRN_SkillClassDisplayDesc* GetSkillClassDisplayDesc(int skillID) const;
    // Returns the rule for casting `dstSkillID` during a cast of `srcSkillID`. The rule names the skill that is
    // cast instead; null: `dstSkillID` itself is cast.
    const VRN_ComposeSkillDesc* GetComposeSkillDesc(int srcSkillID, int dstSkillID);
    // Call it after using a compose rule: it puts the rule behind the others of the same pair of skills.
    void SetComposeSkillOrder(int srcSkillID, int dstSkillID, int composeSkillID);
    void ResetComposeSkillOrder(int dstSkillID);
    int GetChangeSkillID(int srcSkillID, int type) const;  // -1 when there is no rule
    const VRN_SkillBehitDisplayDesc* GetSkillBehitDisplayDesc(int weight, int body) const;
    std::vector<int> GetDefaultLearnSkill(int resID) const;

    // ---- Way points and spawn points of the current map.
    using WayPointList = std::optional<std::vector<engine::Vec3>>;
    using SpawnPlayerPtr = std::shared_ptr<VRN_SpawnPlayer>;
    const SpawnPlayerPtr& PlayerSpawnPoint() const { return m_playerSpawnPoint; }
    void SetPlayerSpawnPoint(SpawnPlayerPtr point) { m_playerSpawnPoint = std::move(point); }
    const SpawnPlayerPtr& EnemyPlayerSpawnPoint() const { return m_enemyPlayerSpawnPoint; }
    void SetEnemyPlayerSpawnPoint(SpawnPlayerPtr point) { m_enemyPlayerSpawnPoint = std::move(point); }
    void ClearSceneData();
    void loadWayPoints(int mapID);
    const WayPointList& GetWayPoints() const { return mWayPoints; }
    // These return three places side by side. The first is the stored spawn point itself, not a copy. Without a
    // spawn point, all three are at the origin.
    SpawnPlaces GetSpawnPlayerPos();
    SpawnPlaces GetSpawnChallengePlayerPos();
    SpawnPlaces GetSpawnChallengePlayerPosEx();

    // ---- Data of any map, kept once it has been read. A malformed value throws, and the next call reads the file
    // again.
    std::vector<std::shared_ptr<VRN_SpawnMonster>> GetSpawnMonsterInfo(int mapID);
    const SceneEntitySetList* GetEnityConfigInfo(int mapID);  // null when the file is missing or isn't XML
    std::shared_ptr<SceneEntitySet> GetPortalConfigInfo(int mapID);

    std::shared_ptr<OneZoneData> GetAimPosZoneData(int mapID, engine::Vec3 pos) const;
    std::shared_ptr<OneZoneData> GetAimPosZoneData(int mapID, int zoneID) const;
    int GetZoneIDByPos(int iMapID, engine::Vec3 pos) const;        // -1 outside of all zones
    int GetDoorIDOfZoneByPos(int iMapID, engine::Vec3 pos) const;  // -1 outside of all zones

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
    // Temporary lists of `GetComposeSkillDesc`. They are members so that a cast needn't allocate memory.
    std::vector<const VRN_ComposeSkillDesc*> composeSkillList;
    std::vector<const VRN_ComposeSkillDesc*> composeSkillListSort;

    WayPointList mWayPoints;
    SpawnPlayerPtr m_playerSpawnPoint;
    SpawnPlayerPtr m_enemyPlayerSpawnPoint;
};
