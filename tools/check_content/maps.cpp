#include "check_content/content_check.h"
#include "check_content/walls.h"
#include "check_content/way_points.h"
#include "core/core_entry.h"
#include "engine/objects/template_file.h"
#include "engine/physics/physics.h"
#include "engine/services/files.h"
#include "engine/services/text.h"
#include "engine/show/camera.h"
#include "lua/script_fn.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scene_data_mgr.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "navigation/paths/path_finder.h"
#include "script/config/config_data_mgr.h"
#include "script/gamedb/game_db_mgr.h"
#include "script/lua_behaviour.h"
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
    bool isHunt = false;       // players have to kill `thing` there
    bool isOffer = false;      // a character who offers main quests stands there
};

std::string MistakeOf(const engine::HeightCollider& hill) {
    const std::size_t columns = std::size_t(std::max(hill.columns, 0)), count = hill.heights.size();
    if (columns < 2 || count % columns != 0 || count < 2 * columns)
        return Format("{0} heights don't fill rows of {1}", count, hill.columns);
    const auto fits = [&](const std::string& row) {
        return row.size() == columns && std::ranges::all_of(row, [&](char number) {
                   return number >= '0' &&
                          std::size_t(number - '0') < std::max<std::size_t>(hill.colors.size(), 1);
               });
    };
    if (hill.paint.empty() || (hill.paint.size() == count / columns && std::ranges::all_of(hill.paint, fits)))
        return "";
    return Format("\"paint\" needs {0} texts of {1} numbers of colours", count / columns, columns);
}

// Names what players can't reach, for example after a change of walls or monsters.
struct MapCheck {
    const std::filesystem::path& folder;
    std::vector<std::string>& mistakes;
    Vec3 spawn{};
    std::optional<Walls> walls{};
    std::optional<Room> reached{};  // where players can go
    struct ClosedRoom {
        Room room;
        std::string thing;  // that players can't reach
        int others = 0;
    };
    std::vector<ClosedRoom> closed{};
    bool hidesOffers = false;  // the scene of the map lacks the mark over characters who offer quests
    std::map<int, std::vector<int>> ways{};  // for each map, where its portals lead; 0 for an activity

    void Enter(int id) {
        MapMgr::Instance()->EnterMapId = id;
        hidesOffers = false;
        walls.reset();
        reached.reset();
        closed.clear();
        data().LoadSceneData();
        CoreEntry::gGameDBMgr()->loadWayPoints(id);
        spawn = CoreEntry::gGameDBMgr()->GetSpawnPlayerPos()[0]->pos;
        if (data().SceneGrid()) reached.emplace(*data().SceneGrid(), CellAt(spawn));
    }
    void CheckReach(const std::string& what, Vec3 at) {
        if (data().IsBlocked(at))
            mistakes.push_back(Format("{0}: {1}, {2} is inside a wall or outside of the map", what, at.x, at.z));
        else if (!reached->Contains(CellAt(at)) && VRN_WayPointPathFinder().FindPath(spawn, at).empty())
            AddClosed(Format("{0}: no way leads to {1}, {2}", what, at.x, at.z), CellAt(at));
    }
    VRN_Node& CellAt(Vec3 at) { return data().SceneGrid()->GetNodeByPosition(at); }
    static VRN_SceneDataMgr& data() { return *VRN_SceneDataMgr::Instance(); }

    void CheckMap(int id, const std::vector<Place>& places);
    std::shared_ptr<engine::Template> ReadScene(const std::string& file);
    void CheckGrid(int id);
    void WriteGrid(int id);
    void CheckWayPoints(const std::string& file);
    void AddClosed(const std::string& thing, VRN_Node& cell);
    void TellClosed();
    void CheckPortals();
    void CheckAll();
};

std::shared_ptr<engine::Template> MapCheck::ReadScene(const std::string& file) {
    const auto text = engine::ReadFile(folder / file);  // `ContentCheck::Names` reports a missing one
    return text ? engine::ReadTemplate(*text, "scene", (folder / file).string()) : nullptr;
}

void MapCheck::CheckGrid(int id) {
    const LuaTable map = ConfigDataMgr::Instance()->Map().GetMapConfig(id);
    const std::string scene = map.GetOr<std::string>("res") + ".scene";
    const auto objects = ReadScene(scene);
    if (!objects) return;  // the log says why
    const auto isMain = [](const auto& camera) { return camera->object()->tag == "MainCamera"; };
    if (std::ranges::none_of(objects->Root()->AllBelow<engine::Camera>(engine::SceneObject::Which::All), isMain))
        mistakes.push_back(
            Format("{0}: players see nothing without a camera that has the tag \"MainCamera\"", scene));
    for (const auto& hill : objects->Root()->AllBelow<engine::HeightCollider>(engine::SceneObject::Which::All))
        if (const std::string mistake = MistakeOf(*hill); !mistake.empty())
            mistakes.push_back(Format("{0}: {1}: {2}", scene, hill->object()->name, mistake));
    const auto isMark = [](const auto& script) { return script->LuaPath == "Lua/Npc/Offer.lua"; };
    hidesOffers =
        std::filesystem::exists(folder / "Scene/Props/offer.sceneobject") &&
        std::ranges::none_of(objects->Root()->AllBelow<LuaBehaviour>(engine::SceneObject::Which::All), isMark);

    VRN_Grid& grid = *data().SceneGrid();
    walls.emplace(*objects, grid);
    for (int x = 0; x < grid.width(); ++x)
        for (int z = 0; z < grid.height(); ++z)
            if (const VRN_Node& cell = grid.At(x, z); cell.canWalk == walls->Block(cell))
                return mistakes.push_back(Format(
                    "Data/MapData/{0}.bytes doesn't fit the walls of {1} at {2}, {3}: run check_content with "
                    "--write-grids",
                    map.GetOr<std::string>("path"), scene, cell.position.x, cell.position.y));
}

// The grid has cells of a metre, from the origin to the far corner of the scene's "Ground". The way points fit it.
void MapCheck::WriteGrid(int id) {
    const LuaTable map = ConfigDataMgr::Instance()->Map().GetMapConfig(id);
    const std::string scene = map.GetOr<std::string>("res") + ".scene", path = map.GetOr<std::string>("path");
    const auto objects = ReadScene(scene);
    if (!objects || path.empty()) return;  // the checks that follow say what is missing
    Vec3 end(0);
    if (const engine::Node* ground = objects->Root()->node()->Child("Ground"))
        for (const auto& collider : ground->Owner()->GetAll<engine::Collider>()) {
            const engine::Extent own = collider->LocalExtent();
            for (const double x : {own.low.x, own.high.x})
                for (const double z : {own.low.z, own.high.z}) end = glm::max(end, ground->ToWorld(Vec3(x, 0, z)));
        }
    const struct {
        char unused[12]{};
        std::int16_t width, depth;
        float cell = 1;
    } head{.width = std::int16_t(engine::TruncToInt(std::ceil(end.x - 0.001f))),
           .depth = std::int16_t(engine::TruncToInt(std::ceil(end.z - 0.001f)))};
    if (std::max(end.x, end.z) > 10000 || head.width < 1 || head.depth < 1)
        return mistakes.push_back(Format("{0}: \"Ground\" needs a collider that has a size", scene));
    std::string file(reinterpret_cast<const char*>(&head), sizeof head);
    const std::size_t first = file.size();
    file.resize(first + std::size_t(head.width) * std::size_t(head.depth));
    VRN_Grid grid;
    grid.Read(file);
    const Walls blocked(*objects, grid);
    for (int z = 0; z < grid.height(); ++z)
        for (int x = 0; x < grid.width(); ++x) {
            grid.At(x, z).canWalk = !blocked.Block(grid.At(x, z));
            file[first + std::size_t(&grid.At(x, z) - &grid.At(0, 0))] = !grid.At(x, z).canWalk;
        }
    engine::WriteFileAtomically(folder / Format("Data/MapData/{0}.bytes", path), file);
    CoreEntry::gGameDBMgr()->loadWayPoints(id);
    WriteWayPoints(folder, id, grid, grid.GetNodeByPosition(CoreEntry::gGameDBMgr()->GetSpawnPlayerPos()[0]->pos));
}

// Players find long paths over the way points. Names places that they can reach but that see none of these points,
// and points without links to the others.
void MapCheck::CheckWayPoints(const std::string& file) {
    VRN_Grid& grid = *data().SceneGrid();
    const std::vector<VRN_WayPoint>& points = data().SceneWayPoint()->Points();
    Cells places, hidden;
    for (const VRN_WayPoint& point : points) places.push_back(&grid.GetNodeByPosition(point.pos));
    Lookout lookout(grid);
    for (VRN_Node* cell : reached->cells())
        if (!lookout.PointFor(*cell, places)) hidden.push_back(cell);
    constexpr int kMost = 3;
    for (int named = 0; !hidden.empty() && named < kMost;) {
        const VRN_Node& place = *hidden[hidden.size() / 2];
        const auto isInSight = [&](const VRN_Node* cell) { return !grid.HasBarrier(place, *cell); };
        if (!std::ranges::all_of(reached->cells(), isInSight)) {  // an open field needs no way points
            if (places.empty())
                return mistakes.push_back(file +
                                          ": there are no way points. check_content writes them with "
                                          "--write-grids, if the list is <point/>");
            mistakes.push_back(Format("{0}: there is no way point in sight of {1}, {2}", file, place.position.x,
                                      place.position.y));
            ++named;
        }
        std::erase_if(hidden, isInSight);
    }

    std::vector<std::size_t> used;  // the points that players reach
    for (std::size_t i = 0; i < places.size(); ++i)
        if (lookout.SeeingNeighbour(*places[i])) used.push_back(i);
    for (const bool isBack : {false, true}) {
        std::vector<std::vector<std::size_t>> links(places.size());
        for (std::size_t i = 0; i < places.size(); ++i)
            for (const VRN_WayPoint* neighbour : points[i].neighbours)
                if (const std::size_t other = std::size_t(neighbour - points.data());
                    !grid.HasBarrier(*places[i], *places[other]))
                    isBack ? links[other].push_back(i) : links[i].push_back(other);
        std::vector<std::size_t> linked(used.begin(), used.begin() + !used.empty());
        std::set<std::size_t> seen(linked.begin(), linked.end());
        for (std::size_t i = 0; i < linked.size(); ++i)
            for (const std::size_t next : links[linked[i]])
                if (seen.insert(next).second) linked.push_back(next);
        for (const std::size_t i : used)
            if (!seen.contains(i)) {
                const int first = points[used[0]].id, id = points[i].id;
                mistakes.push_back(Format("{0}: no links lead from point {1} to point {2}", file,
                                          isBack ? id : first, isBack ? first : id));
            }
    }
}

void MapCheck::AddClosed(const std::string& thing, VRN_Node& cell) {
    const auto known = std::ranges::find_if(closed, [&](auto& other) { return other.room.Contains(cell); });
    if (known != closed.end())
        ++known->others;
    else
        closed.push_back({Room(*data().SceneGrid(), cell), thing});
}

// One line for each room, with the walls in the way.
void MapCheck::TellClosed() {
    for (const auto& [room, thing, others] : closed)
        mistakes.push_back(Format("{0}{1}, because of {2}", thing,
                                  others ? Format(" and to {0} other things there", others) : "",
                                  walls->Between(room, *reached)));
}

void MapCheck::CheckMap(int id, const std::vector<Place>& places) {
    const std::string file = Format("Data/MapData/{0}.xml", id);
    Enter(id);
    const auto* sets = CoreEntry::gGameDBMgr()->GetEnityConfigInfo(id);
    if (!data().SceneGrid() || !sets) return;  // the log says why
    CheckGrid(id);
    if (!walls) return;  // its scene is missing or damaged
    if (spawn == Vec3(0))
        mistakes.push_back(Format("Data/MapData/{0}_Info.xml: there is no PlayerSpawnPoint", id));
    CheckReach(Format("Data/MapData/{0}_Info.xml, PlayerSpawnPoint", id), spawn);
    CheckWayPoints(file);

    std::multimap<int, Vec3> things;
    std::set<int> points;
    std::vector<int>& targets = ways[id];
    for (const auto& set : *sets)
        for (const auto& thing : set->entityList) {
            CheckReach(Format("{0}, id {1}, index {2}", file, thing->configID, thing->index), thing->position);
            things.emplace(thing->configID, thing->position);
            if (set->type == ECT_WAYPOINT) points.insert(thing->index);
            if (set->type == ECT_PORTAL)
                if (const LuaTable row = ConfigDataMgr::Instance()->Map().GetPortalConfig(thing->configID))
                    targets.push_back(row.GetOr<int>("targetMap"));
        }
    for (const auto& set : *sets)
        for (const auto& thing : set->entityList)
            for (const int point : thing->neighbours.value_or(std::vector<int>()))
                if (!points.contains(point))
                    mistakes.push_back(Format("{0}, point {1}: there is no point {2}", file, thing->index, point));

    std::set<std::tuple<EntityConfigType, int>> numbers;
    for (const auto& set : *sets)
        for (const auto& thing : set->entityList)
            if (thing->index && !numbers.emplace(set->type, thing->index).second)
                mistakes.push_back(
                    Format("{0}, id {1}, index {2}: another entry of the same group has this index, too", file,
                           thing->configID, thing->index));

    for (const Place& place : places) {
        const Vec3 at(place.numbers[1], 0, place.numbers[2]);
        CheckReach(place.column, at);
        const auto [begin, end] = things.equal_range(place.thing);
        const auto isNear = [&](const auto& thing) {
            return !place.near || engine::Distance(thing.second, at) <= float(place.near);
        };
        const auto isTarget = [&](const auto& thing) {
            return isNear(thing) && !MapMgr::Instance()->IsInSafeArea(0, thing.second);
        };
        const bool isThere = std::any_of(begin, end, isNear);
        if (isThere && place.isHunt && std::none_of(begin, end, isTarget))
            mistakes.push_back(Format("{0}: nobody can attack {1} there, because of t_map[{2}].safearea",
                                      place.column, place.thing, id));
        if (place.isOffer && hidesOffers)
            mistakes.push_back(Format("t_map[{0}].res: players don't see who offers quests. The scene needs {1}",
                                      id, R"({"template": "Scene/Props/offer"})"));
        if (place.thing && !isThere)
            mistakes.push_back(Format("{0}: there is no {1} in {2}{3}", place.column, place.thing, file,
                                      place.near ? " near that place" : ""));
        if (place.from && !VRN_CrossScenePathFinder::AnalysePath(place.from, id))
            mistakes.push_back(
                Format("{0}: no portal leads from the map {1} to the map {2}", place.column, place.from, id));
    }
    TellClosed();
}

// In a game with several ordinary maps, players must be able to reach and to leave each of them.
void MapCheck::CheckPortals() {
    std::vector<int> ordinary;
    for (const auto& [map, targets] : ways)
        if (ConfigDataMgr::Instance()->Map().GetMapConfig(map).GetOr<int>("type", 1) == 1) ordinary.push_back(map);
    if (ordinary.size() < 2) return;
    std::vector<int> reached{ordinary[0]};
    for (std::size_t i = 0; i < reached.size(); ++i)
        if (const auto found = ways.find(reached[i]); found != ways.end())
            for (const int target : found->second)
                if (std::ranges::find(reached, target) == reached.end()) reached.push_back(target);
    for (const int map : ordinary) {
        if (std::ranges::find(reached, map) == reached.end())
            mistakes.push_back(
                Format("Data/MapData/{0}.xml: no portals lead there from the map {1}", map, ordinary[0]));
        if (std::ranges::all_of(ways[map], [&](int target) { return target == map; }))
            mistakes.push_back(Format("Data/MapData/{0}.xml: no portal leads to another map", map));
    }
}

// `from` is the map where the quest is given. Without a giver it is the map with the lowest number.
constexpr const char* kPlaces = R"(
    local places, first = {}, math.maxinteger
    local function Row(name, id) return (_G[name] or {})[id] end  -- a game may do without the table
    for id, map in pairs(t_map) do  -- new players start on the first ordinary map
        if (map.type or 1) == 1 then first = math.min(first, id) end
    end
    local offers = {}  -- by the number of the character
    for _, row in pairs(t_maintask or {}) do
        if type(row) == "table" and row.finishNpc then offers[row.finishNpc] = true end
    end
    local function Numbers(text)
        local numbers = {}
        if not tostring(text):find "^[%d,]+$" then return numbers end  -- the client reads no spaces
        for number in tostring(text):gmatch "[^,]+" do numbers[#numbers + 1] = math.tointeger(tonumber(number)) end
        return numbers
    end
    local function Add(name, column, about)
        for id, row in pairs(_G[name] or {}) do
            row = type(row) == "table" and row or {}
            local numbers, thing, near, from = Numbers(row[column]), about(row)
            if name == "t_position" then numbers[4] = nil end  -- the radius
            places[#places + 1] = {column = ("%s[%s].%s"):format(name, id, column), numbers = numbers,
                                   thing = thing, near = near, from = from,
                                   isHunt = name:find "task" and Row("t_monster", thing) and true,
                                   isOffer = name == "t_npc" and offers[row.id]}
        end
    end
    local dungeon, inSight = 14, 25  -- metres
    local function Quest(row)
        if row.kind == dungeon then return row.monster_id, inSight end
        local goal, giver = Numbers(row.questGoals)[1], Row("t_npc", row.finishNpc)
        return (Row("t_monster", goal) or Row("t_collect", goal)) and goal, inSight,
               giver and Numbers(giver.place)[1] or first
    end
    Add("t_maintask", "place", Quest)
    Add("t_dailytask", "place", Quest)
    Add("t_tongjitask", "place", function(row) return row.monster_id, inSight, first end)
    Add("t_npc", "place", function(row) return row.id, 3 end)
    Add("t_position", "pos", function() end)
    for id, map in pairs(t_map) do
        for door in tostring(map.doors):gmatch "%d+" do
            local row = Row("t_door", tonumber(door)) or {}
            places[#places + 1] = {column = ("t_door[%s].pos_x"):format(door),
                                   numbers = {id, math.floor(row.pos_x or 0), math.floor(row.pos_y or 0)}}
        end
        map.doors = ""  -- closed doors open later, so they don't count as walls
    end
    return places)";

std::vector<int> AllMaps() {
    return LuaMgr::DoString("local ids = {} for id in pairs(t_map) do ids[#ids + 1] = id end return ids")
        .at(0)
        .As<std::vector<int>>();
}

void MapCheck::CheckAll() {
    std::map<int, std::vector<Place>> places;  // by map
    for (const LuaTable& row : LuaMgr::DoString(kPlaces).at(0).As<std::vector<LuaTable>>()) {
        Place place{row.Get<std::string>("column"), row.Get<std::vector<int>>("numbers"),
                    row.GetOr<int>("thing"),        row.GetOr<int>("near"),
                    row.GetOr<int>("from"),         row.GetOr<bool>("isHunt"),
                    row.GetOr<bool>("isOffer")};
        if (place.numbers.size() != 3)
            mistakes.push_back(place.column + ": it has to be a map, x and z in whole metres, like 1001,45,14");
        else
            places[place.numbers[0]].push_back(std::move(place));
    }
    const auto maps = AllMaps();
    if (maps.empty()) return mistakes.push_back("t_map: the client needs a map");
    for (const int id : maps) {
        engine::Guard(Format("Data/MapData/{0}", id), [&] { CheckMap(id, places[id]); });
        places.erase(id);
    }
    CheckPortals();
    for (const auto& [id, lost] : places)
        for (const Place& place : lost)
            mistakes.push_back(Format("{0}: there is no row {1} in t_map", place.column, id));
}

}  // namespace

void ContentCheck::Maps() { MapCheck{folder_, mistakes_}.CheckAll(); }

void ContentCheck::WriteGrids() {
    for (const int id : AllMaps()) MapCheck{folder_, mistakes_}.WriteGrid(id);
}
