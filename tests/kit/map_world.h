#pragma once
#include <algorithm>
#include <map>

#include "core/common_tools.h"
#include "core/core_entry.h"
#include "engine/physics/physics.h"
#include "engine/services/assets.h"
#include "engine/services/files.h"
#include "kit/client.h"
#include "lua/script_fn.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scene_data_mgr.h"
#include "script/lua_mgr.h"

inline std::string GridFile(int sizeX, int sizeZ, float nodeSize, const std::string& cells) {
    std::string file(12, '\0');
    const auto add = [&](auto value) { file.append(reinterpret_cast<const char*>(&value), sizeof value); };
    add(std::int16_t(sizeX));
    add(std::int16_t(sizeZ));
    add(nodeSize);
    return file + cells;
}

// Tests draw their maps as text. Each character is one cell; x points to the right and z upwards. '#' is a wall,
// digits are way points, and other characters mark places for the test. `links` are pairs of way points: "12" are
// connected in both directions, "1>2" only in this one.
struct DrawnMap {
    std::string grid;      // the file of the walk grid
    std::string entities;  // the way points, for the file that places things on the map
    // The centre of the cell with that character. Of several cells it is the last one in the top row.
    std::map<char, engine::Vec3> marks;

    DrawnMap() = default;
    DrawnMap(std::vector<std::string> rows, const std::vector<std::string>& links, float nodeSize = 1) {
        std::reverse(rows.begin(), rows.end());
        std::string cells, points;
        for (std::size_t z = 0; z < rows.size(); ++z)
            for (std::size_t x = 0; x < rows[z].size(); ++x) {
                const char sign = rows[z][x];
                cells += sign == '#' ? '\1' : '\0';
                marks[sign] = engine::Vec3((float(x) + 0.5f) * nodeSize, 0, (float(z) + 0.5f) * nodeSize);
            }
        for (auto& [sign, place] : marks) {
            if (!std::isdigit(sign)) continue;
            std::string to;
            for (const std::string& link : links)
                if (auto at = link.find(sign); at == 0 || at == 1)
                    to += std::string(to.empty() ? "" : ",") + (at ? link[0] : link.back());
            points += engine::Format(
                R"(<p id="0" wave_index="0" index="{0}" x="{1}" y="0" z="{2}" pointRalations="{3}"/>)",
                std::string(1, sign), place.x, place.z, to);
        }
        const int sizeX = int(float(rows[0].size()) * nodeSize), sizeZ = int(float(rows.size()) * nodeSize);
        grid = GridFile(sizeX, sizeZ, nodeSize, cells);
        entities = "<point>" + points + "</point>";
    }
};

// Loads drawn maps as the client does: from real files and a configuration row.
class MapWorld : public Client {
protected:
    void SetUp() override {
        CommonTools::textEncode = false;
        Client::SetUp();
        ShipScript(R"(
            maps, portals, monsters = {}, {}, {}
            local function rowsOf(name) return function(id) return _G[name][id] end end
            ConfigData = {LoginConfig = {GetMapCfg = rowsOf("maps")}, CommonConfig = {GetPortalCfg = rowsOf("portals")},
                          DungeonConfig = {GetMonsterCfg = rowsOf("monsters")}})");
        ScriptGlobals();
        MapMgr::Instance()->hasArrived = true;
    }

    void Enter(const std::vector<std::string>& rows, const std::vector<std::string>& links = {},
               float nodeSize = 1) {
        map = DrawnMap(rows, links, nodeSize);
        EnterFiles(map.grid, map.entities);
    }
    void EnterFiles(const std::string& grid, const std::string& entities) {
        const int id = ++MapMgr::Instance()->EnterMapId;
        ShipFile(engine::Format("Data/MapData/grid{0}.bytes", id), grid);
        ShipFile(engine::Format("Data/MapData/{0}.xml", id), "<root><First>" + entities + "</First></root>");
        LuaMgr::DoString(engine::Format("maps[{0}] = {path = 'grid{0}'}", id));
        data().LoadSceneData();
    }

    VRN_SceneDataMgr& data() { return *VRN_SceneDataMgr::Instance(); }
    VRN_Grid& grid() { return *data().SceneGrid(); }
    engine::Vec3 At(char mark) const { return map.marks.at(mark); }

private:
    DrawnMap map;
};
