/*
 * Declares to the script engine which members of the database and its records scripts can reach.
 * `Describe` lists the members of `VRN_GameDBMgr`, while `RegisterGameDb` adds that class, the
 * record types with their fields, and the enum of entity types. The names are spelled as in the
 * native code, so renaming a listed member also changes the name that scripts must use.
 */
#include "engine/objects/class.h"
#include "script/gamedb/game_db_mgr.h"

// Gives scripts access to the game database, `CoreEntry.gGameDBMgr`: its map records and skill rules.

using engine::Class;
using engine::Registry;

void VRN_GameDBMgr::Describe(Class<VRN_GameDBMgr>& c) {
    using Me = VRN_GameDBMgr;
    using engine::Value, engine::Vec3;
    c.Name("VRN_GameDBMgr").Base<engine::Component>();
    MEMBERS(c, Method, GetChangeSkillID, GetDefaultLearnSkill, SetComposeSkillOrder, ResetComposeSkillOrder);
    // Scripts call it on the class or on the database.
    c.Static("HashCodeForShort2", &HashCodeForShort2).Helper("HashCodeForShort2", &HashCodeForShort2);

    // Both spawn points are pairs of a getter and a setter, so an assignment in a script runs the
    // setter instead of writing a field.
    c.Property("PlayerSpawnPoint", &Me::PlayerSpawnPoint, &Me::SetPlayerSpawnPoint);
    c.Property("EnemyPlayerSpawnPoint", &Me::EnemyPlayerSpawnPoint, &Me::SetEnemyPlayerSpawnPoint);
    MEMBERS(c, Field, OtherPlayerSpawnPointList, m_mapZoneMap);
    MEMBERS(c, Method, ClearSceneData, loadWayPoints, GetWayPoints, GetSpawnPlayerPos, GetSpawnChallengePlayerPos,
            GetSpawnChallengePlayerPosEx, GetSpawnMonsterInfo);
    // Wrapped because the method returns a pointer, which may be null: scripts then get an empty
    // value. Otherwise the list is handed over by reference.
    c.Method("GetEnityConfigInfo", [](Me& db, int mapID) {
        const SceneEntitySetList* sets = db.GetEnityConfigInfo(mapID);
        return sets ? engine::ToValueByReference(*sets) : Value();
    });
    MEMBERS(c, Method, GetPortalConfigInfo);
    // The method is overloaded, so a cast has to pick each version. Both are registered under one
    // name: this one takes an int and a `Vec3`, the next one two ints.
    c.Method("GetAimPosZoneData",
             static_cast<std::shared_ptr<OneZoneData> (Me::*)(int, Vec3) const>(&Me::GetAimPosZoneData));
    c.Method("GetAimPosZoneData",
             static_cast<std::shared_ptr<OneZoneData> (Me::*)(int, int) const>(&Me::GetAimPosZoneData));
    MEMBERS(c, Method, GetZoneIDByPos, GetDoorIDOfZoneByPos);
}

void RegisterGameDb(Registry& registry) {
    registry.Add<VRN_GameDBMgr>();
    // `Constructor<>` lets scripts create such records themselves, as with the other record types
    // below.
    auto spawnPlayer = registry.Begin<VRN_SpawnPlayer>("VRN_SpawnPlayer").Constructor<>();
    MEMBERS(spawnPlayer, Field, pos, angle);
    auto spawnMonster = registry.Begin<VRN_SpawnMonster>("VRN_SpawnMonster").Constructor<>();
    MEMBERS(spawnMonster, Field, mapID, resID, pos, angle, waveSequence, bIsPatrol, patrolPathList, strAssertPath,
            enable, strEnterAction);
    auto oneZoneData = registry.Begin<OneZoneData>("OneZoneData").Constructor<>();
    MEMBERS(oneZoneData, Field, zoneID, doorID, startPos, endPos);
    auto mapZoneDesc = registry.Begin<MapZoneDesc>("MapZoneDesc").Constructor<>();
    MEMBERS(mapZoneDesc, Field, mapID, zoneList);
    auto sceneEntityConfig = registry.Begin<SceneEntityConfig>("SceneEntityConfig").Constructor<>();
    MEMBERS(sceneEntityConfig, Field, configID, modelID, waveSeq, position, index, neighbours);
    auto sceneEntitySet = registry.Begin<SceneEntitySet>("SceneEntitySet").Constructor<>();
    MEMBERS(sceneEntitySet, Field, type, entityList);
    // The names are listed by hand, so a new enumerator has to be added here before scripts can
    // use it by name.
    registry.Enum<EntityConfigType>("EntityConfigType", {{"ECT_MONSTER", ECT_MONSTER},
                                                         {"ECT_NPC", ECT_NPC},
                                                         {"ECT_COLLECTION", ECT_COLLECTION},
                                                         {"ECT_PORTAL", ECT_PORTAL},
                                                         {"ECT_BIRTH", ECT_BIRTH},
                                                         {"ECT_WAYPOINT", ECT_WAYPOINT}});
}
