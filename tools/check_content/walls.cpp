/*
 * Projects the box colliders on the wall layer onto the cells of the walk grid and floods that
 * grid to see which cells connect. Building a `Walls` stores, for each cell, an index into its
 * list of names, and the blocking test and `Between` read that index. Nothing here writes
 * `canWalk`, yet `Room` and `Between` depend on it, so it must be set before either is used. Cells
 * are numbered by their distance in memory from cell (0, 0).
 */
#include "check_content/walls.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <limits>
#include <utility>

#include "engine/objects/template_file.h"
#include "engine/physics/physics.h"
#include "engine/services/text.h"

namespace {

using engine::Vec3;

constexpr double kTouch = 0.001;  // walls that reach less far into a cell don't block it

// The shape of a wall, seen from above: everything between its corners.
using Corners = std::vector<glm::dvec2>;

// Starts inverted, so the first value added becomes both ends.
struct Range {
    double low = std::numeric_limits<double>::infinity(), high = -low;
    void Add(double value) { low = std::min(low, value), high = std::max(high, value); }
};

// Returns how far the wall reaches along x, between two values of z. Each line from corner to corner lies in it.
Range Width(const Corners& wall, double lowZ, double highZ) {
    Range width;
    for (const auto& a : wall)
        for (const auto& b : wall) {
            // Skips pairs that lie wholly above or below the strip. For the rest, the clamped z is
            // sure to lie between the two corners.
            if (std::max(a.y, b.y) < lowZ || std::min(a.y, b.y) > highZ) continue;
            const double z = std::clamp(a.y, lowZ, highZ);
            // Both orders of a pair are visited, which gives the crossing at each edge of the
            // strip. A line from (0, 0) to (4, 8) in the strip 2 to 3 adds x = 1 one way and x =
            // 1.5 the other. Equal z would divide by zero.
            width.Add(a.y == b.y ? a.x : a.x + (b.x - a.x) * (z - a.y) / (b.y - a.y));
        }
    return width;
}

// Calls found(name, corners) for each wall, with the place that the client gives it.
template <class Found>
void EachWall(const engine::Node& node, const std::string& path, Found found) {
    const engine::SceneObject& object = *node.Owner();
    // An inactive object hides its whole subtree, while one on another layer still has its
    // children searched.
    if (!object.ActiveSelf()) return;
    if (object.layer == engine::LayerOf("wall"))
        for (const auto& box : object.GetAll<engine::BoxCollider>()) {
            if (!box->enabled() || box->isTrigger) continue;
            Corners wall;
            for (const float x : {-0.5f, 0.5f})
                for (const float y : {-0.5f, 0.5f})
                    for (const float z : {-0.5f, 0.5f}) {
                        const Vec3 corner = node.ToWorld(box->center + box->size * Vec3(x, y, z));
                        wall.emplace_back(corner.x, corner.z);
                    }
            found(path, wall);
        }
    for (const auto& child : node.Children())
        EachWall(*child, path.empty() ? child->Name() : path + "/" + child->Name(), found);
}

// Visits only the four sides, so no way slips diagonally between two blocked cells.
template <class Visit>
void EachNeighbour(VRN_Grid& grid, const VRN_Node& cell, Visit visit) {
    for (const auto& [x, z] : {std::pair(1, 0), {-1, 0}, {0, 1}, {0, -1}})
        if (VRN_Node* next = grid.Find(cell.x + x, cell.y + z)) visit(*next);
}

}  // namespace

Room::Room(VRN_Grid& grid, VRN_Node& start)
    : first_(&grid.At(0, 0)), has_(std::size_t(grid.width()) * std::size_t(grid.height())) {
    const auto add = [&](VRN_Node& cell) {
        if (!cell.canWalk || Contains(cell)) return;
        has_[std::size_t(&cell - first_)] = true;
        cells_.push_back(&cell);
    };
    add(start);
    // `cells_` is also the queue: `add` appends to it while the loop runs. The loop goes by index
    // because appending can move the vector's storage.
    for (std::size_t i = 0; i < cells_.size(); ++i) EachNeighbour(grid, *cells_[i], add);
}

Walls::Walls(const engine::Template& scene, VRN_Grid& grid)
    : grid_(grid), wallAt_(std::size_t(grid.width()) * std::size_t(grid.height())) {
    const double size = grid.nodeSize();
    // The first and the last cell into which the range reaches.
    const auto cells = [&](const Range& range, int count) {
        // With cells of size 1, a range from 2 to 3 takes cell 2 only; without the margin it would
        // take cell 3 too. A range outside the grid gives a first cell beyond the last, so the
        // loops do nothing.
        return std::pair(std::max(0, engine::TruncToInt(std::floor((range.low + kTouch) / size))),
                         std::min(count - 1, engine::TruncToInt(std::floor((range.high - kTouch) / size))));
    };
    EachWall(*scene.Root()->node(), "", [&](const std::string& name, const Corners& wall) {
        names_.push_back(name);
        Range depth;
        for (const auto& corner : wall) depth.Add(corner.y);
        const auto [firstZ, lastZ] = cells(depth, grid.height());
        for (int z = firstZ; z <= lastZ; ++z) {
            // Each row gets its own width, so a slanted wall doesn't block its whole bounding
            // rectangle.
            const auto [firstX, lastX] =
                cells(Width(wall, z * size + kTouch, (z + 1) * size - kTouch), grid.width());
            for (int x = firstX; x <= lastX; ++x) wallAt_[Index(grid.At(x, z))] = names_.size() - 1;
        }
    });
    // The edges come last and replace the name of any wall there.
    for (int x = 0; x < grid.width(); ++x) wallAt_[Index(grid.At(x, 0))] = kEdge;
    for (int z = 0; z < grid.height(); ++z) wallAt_[Index(grid.At(0, z))] = kEdge;
}

std::string Walls::Between(const Room& room, const Room& other) const {
    if (room.cells().empty()) return "";
    // One cell is enough, since the room's cells are all connected.
    const VRN_Node& cell = *room.cells()[0];
    std::vector<const VRN_Node*> before(wallAt_.size());  // on the way from the other room
    for (const VRN_Node* start : other.cells()) before[Index(*start)] = start;
    std::deque<VRN_Node*> open(other.cells().begin(), other.cells().end());
    while (!open.empty() && !before[Index(cell)]) {
        VRN_Node& last = *open.front();
        open.pop_front();
        EachNeighbour(grid_, last, [&](VRN_Node& next) {
            if (before[Index(next)]) return;
            before[Index(next)] = &last;
            // Walkable cells go to the front, so the search enters another blocked cell only when
            // no free one is left. The way found crosses the fewest blocked cells.
            next.canWalk ? open.push_front(&next) : open.push_back(&next);  // through walls only if it must be
        });
    }
    std::string text;
    std::size_t named = kFree;
    for (const VRN_Node* at = &cell; at && at != before[Index(*at)]; at = before[Index(*at)]) {
        const std::size_t wall = wallAt_[Index(*at)];
        // Free cells leave `named` as it is: a wall met again after a gap is named once, but A, B,
        // A gives three entries.
        if (wall == kFree || std::exchange(named, wall) == wall) continue;
        text += engine::Format("{0}{1} at {2}, {3}", text.empty() ? "" : " and ", names_[wall], at->position.x,
                               at->position.y);
    }
    return text;
}
