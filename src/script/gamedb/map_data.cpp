/*
 * Implements the map part of the database: it turns a map's files into way points, spawn points,
 * monsters and scene entities, and finds zones by position or number. `loadWayPoints` fills
 * members that describe one current map, and the functions for spawn places build on them.
 * Monsters, entities and portals are instead kept by map number, and are stored only after they
 * have been read completely. The zone functions load nothing and just search `m_mapZoneMap`.
 */
#include "script/gamedb/map_data.h"

#include <cmath>

#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "core/text_asset.h"
#include "engine/services/text.h"
#include "script/gamedb/custom_xml.h"
#include "script/gamedb/game_db_mgr.h"

using engine::Vec3;

namespace {

// Map 12 with the suffix "_Info" gives "Data/MapData/12_Info". The extension is left out, as
// `OpenXml` expects.
std::string MapFile(int mapID, std::string_view suffix = "") {
    return engine::Format("Data/MapData/{0}{1}", mapID, suffix);
}

Vec3 Position(XmlNode e) { return e.Point("x", "y", "z"); }
Vec3 Angles(XmlNode e) { return e.Point("angleX", "angleY", "angleZ"); }

}  // namespace

// The data kept by map number stays, so returning to a map doesn't read those files again.
void VRN_GameDBMgr::ClearSceneData() {
    mWayPoints.reset();
    m_playerSpawnPoint.reset();
}

void VRN_GameDBMgr::loadWayPoints(int mapID) {
    OtherPlayerSpawnPointList.clear();
    // Created before the file is opened, so that a map without the file still has a spawn point,
    // at the origin.
    m_playerSpawnPoint = std::make_shared<VRN_SpawnPlayer>();
    CustomXML xml;
    if (!xml.OpenXml(MapFile(mapID, "_Info"), true)) return;
    const XmlNode root = xml.ReadAll();
    if (!root) return;

    // The numbers of way points have gaps. The result has no gaps, but the same order.
    std::vector<Vec3> slots(2 * std::size_t(root.ChildCount()));
    for (XmlNode e : root) {
        const std::string_view kind = e.Text("typeName");
        if (kind == "VRN_WayPoint") {
            const int index = e.Int("index");
            const Vec3 position = Position(e);
            // There are twice as many slots as children: with 10 children, the indexes 0 to 19 are
            // stored and others are dropped. When an index occurs twice, the later entry wins.
            if (index >= 0 && std::size_t(index) < slots.size()) slots[std::size_t(index)] = position;
        } else if (kind == "PlayerSpawnPoint") {
            // Of several entries of this kind the last one counts, whereas "OtherPlayerSpawnPoint"
            // entries are all collected.
            m_playerSpawnPoint->pos = Position(e);
            m_playerSpawnPoint->angle = Angles(e);
        } else if (kind == "TargetPlayerSpawnPoint") {
            m_enemyPlayerSpawnPoint = std::make_shared<VRN_SpawnPlayer>(Position(e), Angles(e));
        } else if (kind == "OtherPlayerSpawnPoint") {
            OtherPlayerSpawnPointList.push_back(std::make_shared<VRN_SpawnPlayer>(Position(e), Angles(e)));
        }
    }
    // A slot that is still at the origin counts as unused. Way points with the indexes 0, 2 and 5
    // thus end up at 0, 1 and 2.
    std::erase(slots, Vec3(0));
    mWayPoints = std::move(slots);
}

// Puts one place on each side of the point, at right angles to its direction and at the same
// height. All three share its angle.
SpawnPlaces VRN_GameDBMgr::SpawnPlacesAround(const SpawnPlayerPtr& point, float spacing) const {
    const auto place = [](Vec3 pos, Vec3 angle) { return std::make_shared<VRN_SpawnPlayer>(pos, angle); };
    if (!point) return {place({}, {}), place({}, {}), place({}, {})};
    // The yaw is turned by 90 degrees to point sideways. With `angle.y` 0 and `spacing` 2, the
    // offset is (2, 0, 0), so the places lie at x - 2 and x + 2; with `angle.y` 90 it is (0, 0,
    // -2).
    const float side = (point->angle.y + 90) * engine::kDegToRad;
    const Vec3 offset = spacing * Vec3(std::sin(side), 0, std::cos(side));
    return {point, place(point->pos - offset, point->angle), place(point->pos + offset, point->angle)};
}

// A missing enemy spawn point is only logged; the caller still gets three places.
SpawnPlaces VRN_GameDBMgr::EnemyPlaces(float spacing) const {
    if (!m_enemyPlayerSpawnPoint) LogMgr::ConsoleError(" 对战地图没有 找到 敌方 出生点!!!!");
    return SpawnPlacesAround(m_enemyPlayerSpawnPoint, spacing);
}

SpawnPlaces VRN_GameDBMgr::GetSpawnPlayerPos() {
    return SpawnPlacesAround(m_playerSpawnPoint, CoreEntry::IsMobaGamePlay() ? 3 : 2);
}

SpawnPlaces VRN_GameDBMgr::GetSpawnChallengePlayerPos() {
    SpawnPlaces places = EnemyPlaces(3);
    if (m_enemyPlayerSpawnPoint)
        m_enemyPlayerSpawnPoint->pos.z += 2;  // each call moves the spawn point by 2 units
    return places;
}

SpawnPlaces VRN_GameDBMgr::GetSpawnChallengePlayerPosEx() { return EnemyPlaces(4); }

// Returns a copy of the list, but its records are shared with the stored list, so a change to a
// record shows up in later calls. A file that can't be opened isn't remembered, and the next call
// tries again.
std::vector<std::shared_ptr<VRN_SpawnMonster>> VRN_GameDBMgr::GetSpawnMonsterInfo(int mapID) {
    if (auto it = m_spawnMonsterMap.find(mapID); it != m_spawnMonsterMap.end()) return it->second;
    CustomXML xml;
    if (!xml.OpenXml(MapFile(mapID), true)) return {};
    // Collected in a local list, because a malformed value throws. Otherwise half a list would
    // stay in the map and count as complete.
    std::vector<std::shared_ptr<VRN_SpawnMonster>> monsters;
    for (XmlNode e : xml.ReadAll()) {
        auto monster = std::make_shared<VRN_SpawnMonster>();
        monster->mapID = mapID;
        e.Read("resid", monster->resID);
        monster->pos = Position(e);
        monster->angle = Angles(e);
        e.Read("waveseq", monster->waveSequence);
        monster->enable = e.IsTrue("enable");
        monsters.push_back(std::move(monster));
    }
    return m_spawnMonsterMap[mapID] = std::move(monsters);
}

const SceneEntitySetList* VRN_GameDBMgr::GetEnityConfigInfo(int mapID) {
    if (auto it = m_EnityConfigMap.find(mapID); it != m_EnityConfigMap.end()) return &it->second;
    const std::string path = MapFile(mapID);
    CustomXML xml;
    if (!xml.OpenXml(path, true)) {
        LogMgr::LogError("Can not load map data. path:{0}", path);
        return nullptr;
    }
    // The right side of the assignment runs first, so when it throws, no empty entry is left for
    // the next call to find. `std::map` doesn't move its entries, so the returned pointer stays
    // valid when other maps are added.
    return &(m_EnityConfigMap[mapID] = ReadSceneEntities(xml.ReadNode("First")));
}

// `textEncode` selects the source: a separate binary file with the suffix "_portal", or the group
// "First/portal" in the map's XML file. Failures return before the set is stored, so they are
// tried again. Callers share the stored set.
std::shared_ptr<SceneEntitySet> VRN_GameDBMgr::GetPortalConfigInfo(int mapID) {
    if (auto it = m_PortalConfigMap.find(mapID); it != m_PortalConfigMap.end()) return it->second;
    const std::string path = MapFile(mapID);
    std::shared_ptr<SceneEntitySet> set;
    if (CommonTools::textEncode) {
        const auto data = LoadText(path + "_portal");
        if (!data) {
            LogMgr::LogError("Map data can't find portal data bin file. path:{0}.", path + "_portal");
            return nullptr;
        }
        set = std::make_shared<SceneEntitySet>();
        engine::ByteReader br(*data);
        set->ReadProtalBinary(br);
        set->type = ECT_PORTAL;  // the type in the file doesn't count
    } else {
        CustomXML xml;
        if (!xml.OpenXml(path, true)) {
            LogMgr::LogError("Can not load map data. path:{0}", path);
            return nullptr;
        }
        const XmlNode group = xml.ReadNode("First/portal");
        if (!group) {
            LogMgr::LogError("Map data can't find portal data. path:{0}", path);
            return nullptr;
        }
        set = ReadSceneEntityGroup(group, ECT_PORTAL);
    }
    return m_PortalConfigMap[mapID] = std::move(set);
}

namespace {

// Returns the first zone in list order that passes `test`, or null, also when the map is unknown.
// The pointers to maps and zones are used unchecked, so whoever fills `m_mapZoneMap` must not put
// null in it.
template <class Map, class Test>
std::shared_ptr<OneZoneData> FirstZone(const Map& maps, int mapID, Test test) {
    auto it = maps.find(mapID);
    if (it == maps.end()) return nullptr;
    for (const auto& zone : it->second->zoneList)
        if (test(*zone)) return zone;
    return nullptr;
}

}  // namespace

std::shared_ptr<OneZoneData> VRN_GameDBMgr::GetAimPosZoneData(int mapID, Vec3 pos) const {
    return FirstZone(m_mapZoneMap, mapID, [&](const OneZoneData& zone) {
        // A zone from (0, 0) to (10, 5) in x and z contains the point x = 10, z = 5 at any y. If
        // `startPos` were greater than `endPos` on either axis, no position would match.
        return zone.startPos.x <= pos.x && pos.x <= zone.endPos.x && zone.startPos.z <= pos.z &&
               pos.z <= zone.endPos.z;
    });
}

std::shared_ptr<OneZoneData> VRN_GameDBMgr::GetAimPosZoneData(int mapID, int zoneID) const {
    return FirstZone(m_mapZoneMap, mapID, [&](const OneZoneData& zone) { return zone.zoneID == zoneID; });
}

int VRN_GameDBMgr::GetZoneIDByPos(int iMapID, Vec3 pos) const {
    auto zone = GetAimPosZoneData(iMapID, pos);
    return zone ? zone->zoneID : -1;
}

// Searches like `GetZoneIDByPos`, so for the same position both results come from the same zone.
int VRN_GameDBMgr::GetDoorIDOfZoneByPos(int iMapID, Vec3 pos) const {
    auto zone = GetAimPosZoneData(iMapID, pos);
    return zone ? zone->doorID : -1;
}
