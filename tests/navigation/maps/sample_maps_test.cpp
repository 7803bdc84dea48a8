#include "core/core_entry.h"
#include "engine/services/text.h"
#include "kit/sample_content.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scene_data_mgr.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "navigation/paths/path_finder.h"
#include "script/gamedb/game_db_mgr.h"
#include "script/lua_mgr.h"

namespace {

using engine::Format;
using engine::Vec3;

// A column of the tables that says "map,x,z".
struct Place {
    std::string column;        // "t_npc[3001].place"
    std::vector<int> numbers;  // the map, x and z
    int thing = 0;             // what has to be on that map; 0 for nothing
    int near = 0;              // its greatest distance from the place; 0 for anywhere
    int from = 0;              // the map from which portals must lead there; 0: not checked
};

// Checks the maps that the client ships. After a change of walls or monsters it names what players can't reach.
class SampleMaps : public SampleContent {
protected:
    void Enter(int id) {
        MapMgr::Instance()->EnterMapId = id;
        data().LoadSceneData();
        CoreEntry::gGameDBMgr()->loadWayPoints(id);
        spawn = CoreEntry::gGameDBMgr()->GetSpawnPlayerPos()[0]->pos;
    }
    void CheckReach(const std::string& what, Vec3 at) {
        if (data().IsBlocked(at))
            mistakes.push_back(Format("{0}: {1}, {2} is inside a wall or outside of the map", what, at.x, at.z));
        else if (at != spawn && VRN_WayPointPathFinder().FindPath(spawn, at).empty())
            mistakes.push_back(Format("{0}: no way leads to {1}, {2}", what, at.x, at.z));
    }
    static VRN_SceneDataMgr& data() { return *VRN_SceneDataMgr::Instance(); }

    void CheckMap(int id, const std::vector<Place>& places);

    Vec3 spawn{};
};

void SampleMaps::CheckMap(int id, const std::vector<Place>& places) {
    const std::string file = Format("Data/MapData/{0}.xml", id);
    Enter(id);
    const auto* sets = CoreEntry::gGameDBMgr()->GetEnityConfigInfo(id);
    if (!data().SceneGrid() || !sets) return;  // the log says why
    if (spawn == Vec3(0))
        mistakes.push_back(Format("Data/MapData/{0}_Info.xml: there is no PlayerSpawnPoint", id));
    CheckReach(Format("Data/MapData/{0}_Info.xml, PlayerSpawnPoint", id), spawn);

    std::multimap<int, Vec3> things;
    std::set<int> points;
    for (const auto& set : *sets)
        for (const auto& thing : set->entityList) {
            CheckReach(Format("{0}, id {1}, index {2}", file, thing->configID, thing->index), thing->position);
            things.emplace(thing->configID, thing->position);
            if (set->type == ECT_WAYPOINT) points.insert(thing->index);
        }
    for (const auto& set : *sets)
        for (const auto& thing : set->entityList)
            for (const int point : thing->neighbours.value_or(std::vector<int>()))
                if (!points.contains(point))
                    mistakes.push_back(Format("{0}, point {1}: there is no point {2}", file, thing->index, point));

    for (const Place& place : places) {
        const Vec3 at(place.numbers[1], 0, place.numbers[2]);
        CheckReach(place.column, at);
        const auto [begin, end] = things.equal_range(place.thing);
        const bool isThere = std::any_of(begin, end, [&](const auto& thing) {
            return !place.near || engine::Distance(thing.second, at) <= float(place.near);
        });
        if (place.thing && !isThere)
            mistakes.push_back(Format("{0}: there is no {1} in {2}{3}", place.column, place.thing, file,
                                      place.near ? " near that place" : ""));
        if (place.from && !VRN_CrossScenePathFinder::AnalysePath(place.from, id))
            mistakes.push_back(
                Format("{0}: no portal leads from the map {1} to the map {2}", place.column, place.from, id));
    }
}

// `from` is the map where the quest is given. Without a giver it is the map with the lowest number.
constexpr const char* kPlaces = R"(
    local places, first = {}, math.maxinteger
    for id in pairs(t_map) do first = math.min(first, id) end
    local function Numbers(text)
        local numbers = {}
        for number in tostring(text):gmatch "[^,]+" do numbers[#numbers + 1] = math.tointeger(tonumber(number)) end
        return numbers
    end
    local function Add(name, column, about)
        for id, row in pairs(_G[name]) do
            local thing, near, from = about(row)
            places[#places + 1] = {column = ("%s[%s].%s"):format(name, id, column), numbers = Numbers(row[column]),
                                   thing = thing or 0, near = near or 0, from = from or 0}
        end
    end
    local dungeon = 14
    local function Quest(row)
        if row.kind == dungeon then return row.monster_id end
        local giver = t_npc[row.finishNpc]
        return Numbers(row.questGoals)[1] or -1, 0, giver and Numbers(giver.place)[1] or first
    end
    Add("t_maintask", "place", Quest)
    Add("t_dailytask", "place", Quest)
    Add("t_tongjitask", "place", function(row) return row.monster_id, 0, first end)
    Add("t_npc", "place", function(row) return row.id, 3 end)
    Add("t_position", "pos", function() end)
    return places)";

TEST_F(SampleMaps, PlayersReachAllThatIsNamed) {
    std::map<int, std::vector<Place>> places;  // by map
    for (const LuaTable& row : LuaMgr::DoString(kPlaces).at(0).As<std::vector<LuaTable>>()) {
        Place place{row.Get<std::string>("column"), row.Get<std::vector<int>>("numbers"), row.Get<int>("thing"),
                    row.Get<int>("near"), row.Get<int>("from")};
        if (place.numbers.size() < 3)
            mistakes.push_back(place.column + ": it has to be a map, x and z, like 1001,45,14");
        else
            places[place.numbers[0]].push_back(std::move(place));
    }
    const auto maps =
        LuaMgr::DoString("local ids = {} for id in pairs(t_map) do ids[#ids + 1] = id end return ids")
            .at(0)
            .As<std::vector<int>>();
    ASSERT_FALSE(maps.empty());
    for (const int id : maps) {
        engine::Guard(Format("Data/MapData/{0}", id), [&] { CheckMap(id, places[id]); });
        places.erase(id);
    }
    for (const auto& [id, lost] : places)
        for (const Place& place : lost)
            mistakes.push_back(Format("{0}: there is no row {1} in t_map", place.column, id));
}

}  // namespace
