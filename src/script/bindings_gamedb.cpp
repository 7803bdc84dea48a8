#include "engine/class.h"
#include "script/gamedb/game_db_mgr.h"

// What scripts reach of the game database: `CoreEntry.gGameDBMgr`, its records of maps and its skill rules.

using engine::Class;
using engine::Registry;

void VRN_GameDBMgr::Describe(Class<VRN_GameDBMgr>& c) {
    using Me = VRN_GameDBMgr;
    using engine::Value, engine::Vec3;
    c.Name("VRN_GameDBMgr").Base<engine::Component>();
    c.Method("GetChangeSkillID", &Me::GetChangeSkillID);
    c.Method("GetDefaultLearnSkill", &Me::GetDefaultLearnSkill);
    c.Method("SetComposeSkillOrder", &Me::SetComposeSkillOrder);
    c.Method("ResetComposeSkillOrder", &Me::ResetComposeSkillOrder);
    c.Static("HashCodeForShort2", &HashCodeForShort2);

    c.Property("PlayerSpawnPoint", &Me::PlayerSpawnPoint, &Me::SetPlayerSpawnPoint);
    c.Property("EnemyPlayerSpawnPoint", &Me::EnemyPlayerSpawnPoint, &Me::SetEnemyPlayerSpawnPoint);
    c.Field("OtherPlayerSpawnPointList", &Me::OtherPlayerSpawnPointList);
    c.Field("m_mapZoneMap", &Me::m_mapZoneMap);
    c.Method("ClearSceneData", &Me::ClearSceneData);
    c.Method("loadWayPoints", &Me::loadWayPoints);
    c.Method("GetWayPoints", &Me::GetWayPoints);
    c.Method("GetSpawnPlayerPos", &Me::GetSpawnPlayerPos);
    c.Method("GetSpawnChallengePlayerPos", &Me::GetSpawnChallengePlayerPos);
    c.Method("GetSpawnChallengePlayerPosEx", &Me::GetSpawnChallengePlayerPosEx);
    c.Method("GetSpawnMonsterInfo", &Me::GetSpawnMonsterInfo);
    c.Method("GetEnityConfigInfo", [](Me& db, int mapID) {
        const SceneEntitySetList* sets = db.GetEnityConfigInfo(mapID);
        return sets ? engine::ToValueByReference(*sets) : Value();
    });
    c.Method("GetPortalConfigInfo", &Me::GetPortalConfigInfo);
    c.Method("GetAimPosZoneData",
             static_cast<std::shared_ptr<OneZoneData> (Me::*)(int, Vec3) const>(&Me::GetAimPosZoneData));
    c.Method("GetAimPosZoneData",
             static_cast<std::shared_ptr<OneZoneData> (Me::*)(int, int) const>(&Me::GetAimPosZoneData));
    c.Method("GetZoneIDByPos", &Me::GetZoneIDByPos);
    c.Method("GetDoorIDOfZoneByPos", &Me::GetDoorIDOfZoneByPos);
}

void RegisterGameDb(Registry& registry) {
    registry.Add<VRN_GameDBMgr>();
    registry.Begin<VRN_SpawnPlayer>("VRN_SpawnPlayer")
        .Constructor<>()
        .Field("pos", &VRN_SpawnPlayer::pos)
        .Field("angle", &VRN_SpawnPlayer::angle);
    registry.Begin<VRN_SpawnMonster>("VRN_SpawnMonster")
        .Constructor<>()
        .Field("mapID", &VRN_SpawnMonster::mapID)
        .Field("resID", &VRN_SpawnMonster::resID)
        .Field("pos", &VRN_SpawnMonster::pos)
        .Field("angle", &VRN_SpawnMonster::angle)
        .Field("waveSequence", &VRN_SpawnMonster::waveSequence)
        .Field("bIsPatrol", &VRN_SpawnMonster::bIsPatrol)
        .Field("patrolPathList", &VRN_SpawnMonster::patrolPathList)
        .Field("strAssertPath", &VRN_SpawnMonster::strAssertPath)
        .Field("enable", &VRN_SpawnMonster::enable)
        .Field("strEnterAction", &VRN_SpawnMonster::strEnterAction);
    registry.Begin<OneZoneData>("OneZoneData")
        .Constructor<>()
        .Field("zoneID", &OneZoneData::zoneID)
        .Field("doorID", &OneZoneData::doorID)
        .Field("startPos", &OneZoneData::startPos)
        .Field("endPos", &OneZoneData::endPos);
    registry.Begin<MapZoneDesc>("MapZoneDesc")
        .Constructor<>()
        .Field("mapID", &MapZoneDesc::mapID)
        .Field("zoneList", &MapZoneDesc::zoneList);
    registry.Begin<SceneEntityConfig>("SceneEntityConfig")
        .Constructor<>()
        .Field("configID", &SceneEntityConfig::configID)
        .Field("modelID", &SceneEntityConfig::modelID)
        .Field("waveSeq", &SceneEntityConfig::waveSeq)
        .Field("position", &SceneEntityConfig::position)
        .Field("index", &SceneEntityConfig::index)
        .Field("neighbours", &SceneEntityConfig::neighbours);
    registry.Begin<SceneEntitySet>("SceneEntitySet")
        .Constructor<>()
        .Field("type", &SceneEntitySet::type)
        .Field("entityList", &SceneEntitySet::entityList);
    registry.Enum<EntityConfigType>("EntityConfigType", {{"ECT_MONSTER", ECT_MONSTER},
                                                         {"ECT_NPC", ECT_NPC},
                                                         {"ECT_COLLECTION", ECT_COLLECTION},
                                                         {"ECT_PORTAL", ECT_PORTAL},
                                                         {"ECT_BIRTH", ECT_BIRTH},
                                                         {"ECT_WAYPOINT", ECT_WAYPOINT}});
}
