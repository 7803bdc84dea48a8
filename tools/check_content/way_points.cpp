#include "check_content/way_points.h"

#include <algorithm>
#include <pugixml.hpp>

#include "engine/services/files.h"
#include "engine/services/text.h"

namespace {

using engine::Format;

constexpr float kSight = 100;  // metres; the client tests each cell of a link, so long ones would cost time

using Links = std::vector<std::vector<std::size_t>>;  // for each cell of a list, the places of others in it

// Returns the cells in sight of each other. Sorts the list.
Links InSight(VRN_Grid& grid, Cells& cells) {
    std::ranges::sort(cells);  // row by row
    const Lookout lookout(grid, kSight);
    Links links(cells.size());
    for (std::size_t a = 0; a < cells.size(); ++a)
        for (std::size_t b = a + 1; b < cells.size(); ++b) {
            if (cells[b]->position.y - cells[a]->position.y > kSight) break;
            if (!lookout.Sees(*cells[a], *cells[b])) continue;
            links[a].push_back(b);
            links[b].push_back(a);
        }
    return links;
}

// Returns whether a way can turn around a wall here.
bool IsCorner(VRN_Grid& grid, const VRN_Node& cell) {
    const auto isFree = [&](int x, int z) {
        const VRN_Node* next = grid.Find(cell.x + x, cell.y + z);
        return next && next->canWalk;
    };
    for (const int x : {-1, 1})
        for (const int z : {-1, 1})
            if (!isFree(x, z) && isFree(x, 0) && isFree(0, z)) return true;
    return false;
}

// Returns the corners of a room, and further cells, so that everybody sees one from which links lead to all
// others.
Cells FindPoints(VRN_Grid& grid, const Room& room) {
    Cells corners;
    std::ranges::copy_if(room.cells(), std::back_inserter(corners),
                         [&](auto* cell) { return IsCorner(grid, *cell); });
    Lookout lookout(grid, kSight);
    Cells linked;
    for (VRN_Node* cell : room.cells()) {
        if (lookout.PointFor(*cell, linked)) continue;
        VRN_Node* last = lookout.SeeingNeighbour(*cell);
        std::size_t next = linked.size();
        linked.push_back(last ? last : cell);
        lookout.Add(*cell, linked.back());
        for (; next < linked.size(); ++next)
            std::erase_if(corners, [&](VRN_Node* corner) {
                const VRN_Node& point = *linked[next];
                if (!lookout.Sees(point, *corner)) return false;
                if (corner != &point) linked.push_back(corner);
                return true;
            });
    }
    return linked;
}

// Leaves out links that are hardly shorter than the way over another point.
Links Needed(const Cells& points, const Links& sight) {
    constexpr float kMost = 1.02f;
    Links needed(points.size());
    for (std::size_t a = 0; a < points.size(); ++a)
        for (const std::size_t b : sight[a]) {
            const float length = VRN_Grid::GetDistance(*points[a], *points[b]);
            const auto isBetween = [&](std::size_t c) {
                const float first = VRN_Grid::GetDistance(*points[a], *points[c]),
                            second = VRN_Grid::GetDistance(*points[c], *points[b]);
                return std::max(first, second) < length && first + second <= kMost * length &&
                       std::ranges::binary_search(sight[b], c);
            };
            if (std::ranges::none_of(sight[a], isBetween)) needed[a].push_back(b);
        }
    return needed;
}

// ---- the files

constexpr const char* kOurs = " Written by check_content. Delete this line to keep your own changes. ";

// Replaces the list of points. Returns false, and changes nothing, when a designer has made it.
bool Replace(std::string& map, const std::string& points) {
    pugi::xml_document document;
    document.load_string(map.c_str(), pugi::parse_default | pugi::parse_comments);
    const pugi::xml_node list = document.child("root").child("First").child("point");
    if (!list || (list.first_child() && std::string_view(list.first_child().value()) != kOurs)) return false;
    const std::size_t begin = std::size_t(list.offset_debug()) - 1, tag = map.find('>', begin);
    const std::size_t end = map[tag - 1] == '/' ? tag + 1 : map.find('>', map.find("</point", tag)) + 1;
    map.replace(begin, end - begin, Format("<point>\n      <!--{0}-->\n{1}    </point>", kOurs, points));
    return true;
}

// The other file repeats the points, for scripts.
void Repeat(std::string& info, const std::string& points) {
    for (std::size_t at; (at = info.find("typeName=\"VRN_WayPoint\"")) != info.npos;) {
        const std::size_t begin = info.find_last_not_of(" \t\r\n", info.rfind('<', at) - 1) + 1;
        info.erase(begin, info.find('>', at) + 1 - begin);
    }
    if (const std::size_t end = info.rfind("</root>"); end != info.npos) info.insert(end, points);
}

}  // namespace

VRN_Node* Lookout::PointFor(const VRN_Node& cell, const Cells& points) {
    VRN_Node*& own = Known(cell);
    for (const VRN_Node* next : grid_.GetSurroundNodes(cell))
        if (VRN_Node* point = Known(*next); point && Sees(cell, *point)) return own = point;
    const auto found = std::ranges::find_if(points, [&](auto* point) { return Sees(cell, *point); });
    return own = found == points.end() ? nullptr : *found;
}

VRN_Node* Lookout::SeeingNeighbour(const VRN_Node& cell) {
    for (VRN_Node* next : grid_.GetSurroundNodes(cell))
        if (Known(*next)) return next;
    return nullptr;
}

void WriteWayPoints(const std::filesystem::path& folder, int map, VRN_Grid& grid, VRN_Node& start) {
    const Room room(grid, start);
    if (room.cells().empty()) return;  // the check says that players can't start there
    Cells points = FindPoints(grid, room);
    const Links links = Needed(points, InSight(grid, points));
    std::string items, copies;
    for (std::size_t i = 0; i < points.size(); ++i) {
        std::string neighbours;
        for (const std::size_t link : links[i])
            neighbours += Format("{0}{1}", neighbours.empty() ? "" : ",", link + 1);
        const engine::Vec2 at = grid.Center(*points[i]);
        const std::string place = Format(R"(index="{0}" x="{1}" y="0" z="{2}")", i + 1, at.x, at.y);
        items += Format("      <item id=\"0\" wave_index=\"0\" {0} pointRalations=\"{1}\"/>\n", place, neighbours);
        copies += Format("  <point typeName=\"VRN_WayPoint\" {0}/>\n", place);
    }
    const auto change = [&](std::string_view ending, auto edit) {
        const auto file = folder / Format("Data/MapData/{0}{1}.xml", map, ending);
        auto text = engine::ReadFile(file);
        // `ContentCheck::Names` reports the mistake in a file that isn't XML.
        if (!text || !pugi::xml_document().load_string(text->c_str()) || !edit(*text)) return false;
        engine::WriteFileAtomically(file, *text);
        return true;
    };
    if (change("", [&](std::string& text) { return Replace(text, items); }))
        change("_Info", [&](std::string& text) { return Repeat(text, copies), true; });
}
