/*
 * Loads a map's walk grid and answers questions about places on it: the cell under a point, walls
 * between two cells, a way off blocked ground. `Read` has to succeed first, as the lookups scale
 * world coordinates by the size it stores, and `GetNodeByPosition` clamps to the last column and
 * row, which an empty grid lacks.
 */
#include "navigation/paths/walk_grid.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <stdexcept>

#include "engine/services/byte_reader.h"
#include "engine/services/text.h"

using engine::Vec2;

void VRN_Grid::Read(std::string_view file) {
    engine::ByteReader in(file);
    in.Skip(12);  // fields that aren't needed here
    const auto sizeX = in.Read<std::int16_t>(), sizeZ = in.Read<std::int16_t>();
    const auto nodeSize = in.Read<float>();
    // The negated test also rejects NaN, for which the comparison is false.
    if (!(nodeSize > 0 && std::isfinite(nodeSize))) throw std::runtime_error("the size of its cells is invalid");
    const float reciprocalSize = 1 / nodeSize;
    const int width = engine::TruncToInt(float(sizeX) * reciprocalSize);
    const int height = engine::TruncToInt(float(sizeZ) * reciprocalSize);
    constexpr int kMost = std::numeric_limits<short>::max();
    // `VRN_Node` keeps its column and row as `short`, which larger grids would overflow.
    if (width <= 0 || height <= 0 || width > kMost || height > kMost)
        throw std::runtime_error(engine::Format("it can't have {0} x {1} cells", width, height));
    // One byte for each cell, 0 where actors can walk. It is read before any member changes.
    const std::string_view blocked = in.ReadBytes(std::uint64_t(width) * std::uint64_t(height));

    width_ = width;
    height_ = height;
    nodeSize_ = nodeSize;
    reciprocalSize_ = reciprocalSize;
    cells_.assign(blocked.size(), {});
    for (int z = 0; z < height; ++z)
        for (int x = 0; x < width; ++x) {
            VRN_Node& cell = At(x, z);
            // The file has the order of `cells_`: in a grid 10 cells wide, cell (2, 1) is byte 12.
            cell.canWalk = blocked[std::size_t(&cell - cells_.data())] == 0;
            cell.x = short(x);
            cell.y = short(z);
            cell.position = Vec2(x, z) * nodeSize;
        }
}

VRN_Node& VRN_Grid::GetNodeByPosition(Vec2 position) {
    const int x = engine::TruncToInt(position.x * reciprocalSize_);
    const int z = engine::TruncToInt(position.y * reciprocalSize_);
    return At(std::clamp(x, 0, width_ - 1), std::clamp(z, 0, height_ - 1));
}

VRN_Node* VRN_Grid::GetNodesNearPoint(float posX, float posZ) {
    return Find(engine::TruncToInt(posX * reciprocalSize_), engine::TruncToInt(posZ * reciprocalSize_));
}

// Tests the straight line between the cells' lower corners: one cell in each column or in each row, whichever are
// more. It counts in whole cells, because adding up cell sizes like 0.3 would miss some. It begins at `a`: callers
// that look from one cell to many others find a wall beside it at once.
bool VRN_Grid::HasBarrier(const VRN_Node& a, const VRN_Node& b) {
    const bool alongX = std::abs(a.x - b.x) > std::abs(a.y - b.y);
    const auto place = [&](const VRN_Node& cell) {  // along the line, and across
        return alongX ? std::pair<int, int>(cell.x, cell.y) : std::pair<int, int>(cell.y, cell.x);
    };
    // Sorting the ends makes the division round alike both ways, so the line from `b` to `a` tests
    // the same cells. From (0, 0) to (4, 2) these are (1, 0), (2, 1) and (3, 1).
    const auto [from, to] = std::minmax({place(a), place(b)});
    const int length = to.first - from.first;
    for (int tested = 1; tested < length; ++tested) {
        const int step = from == place(a) ? tested : length - tested, along = from.first + step;
        const int across = (from.second * length + (to.second - from.second) * step) / length;
        if (!(alongX ? At(along, across) : At(across, along)).canWalk) return true;
    }
    return false;
}

float VRN_Grid::GetDistance(const VRN_Node& a, const VRN_Node& b) { return glm::distance(a.position, b.position); }

VRN_Node* VRN_Grid::GetWayOut(Vec2 position, Vec2 towards) {
    struct {
        VRN_Node* cell = nullptr;
        float distance = std::numeric_limits<float>::infinity();
    } nearest, ahead;
    const VRN_Node& start = GetNodeByPosition(position);
    const int last = std::max(width_, height_);
    // Goes outwards in square rings. The centres in a ring are at least ring - 0.5 cells away, so
    // the search ends once that is more than a cell beyond the nearest distance: with a cell size
    // of 1 and the nearest at 2, ring 3 is still searched and ring 4 isn't.
    for (int ring = 1; ring <= last && (float(ring) - 1.5f) * nodeSize_ <= nearest.distance; ++ring)
        for (int x = -ring; x <= ring; ++x)
            for (int z = -ring; z <= ring; z += std::abs(x) == ring ? 1 : 2 * ring) {
                VRN_Node* cell = Find(start.x + x, start.y + z);
                if (!cell || !cell->canWalk) continue;
                const Vec2 way = Center(*cell) - position;
                const float distance = glm::length(way);
                if (distance < nearest.distance) nearest = {cell, distance};
                if (distance < ahead.distance && glm::dot(way, towards) > 0) ahead = {cell, distance};
            }
    // When no free cell lies on the side of `towards`, `ahead.distance` stays infinite and the
    // nearest wins.
    return ahead.distance <= nearest.distance + nodeSize_ ? ahead.cell : nearest.cell;
}
