#include "navigation/paths/walk_grid.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <stdexcept>

#include "core/log_mgr.h"
#include "engine/services/byte_reader.h"

using engine::Vec2;

VRN_LineFormula::VRN_LineFormula(const VRN_Node& start, const VRN_Node& end, int type) {
    // From here on "x" is what goes in and "y" what comes out.
    const auto turned = [&](Vec2 p) { return type == 0 ? p : Vec2(p.y, p.x); };
    const Vec2 from = turned(start.position), to = turned(end.position);
    if (from.y == to.y) {
        b = from.y;
    } else if (from.x != to.x) {
        a = (to.y - from.y) / (to.x - from.x);
        b = from.y - a * from.x;
    } else {
        LogMgr::LogError("VRN_LineFormula error");
    }
}

void VRN_Grid::Read(std::string_view file) {
    engine::ByteReader in(file);
    in.Skip(12);  // of no use here
    const auto sizeX = in.Read<std::int16_t>(), sizeZ = in.Read<std::int16_t>();
    const auto nodeSize = in.Read<float>();
    if (!(nodeSize > 0 && std::isfinite(nodeSize))) throw std::runtime_error("the cells have no size");
    const float reciprocalSize = 1 / nodeSize;
    const int width = engine::TruncToInt(float(sizeX) * reciprocalSize);
    const int height = engine::TruncToInt(float(sizeZ) * reciprocalSize);
    constexpr int kMost = std::numeric_limits<short>::max();
    if (width <= 0 || height <= 0 || width > kMost || height > kMost)
        throw std::runtime_error(engine::Format("{0} x {1} cells", width, height));
    const std::string_view blocked = in.ReadBytes(std::uint64_t(width) * std::uint64_t(height));

    width_ = width;
    height_ = height;
    nodeSize_ = nodeSize;
    reciprocalSize_ = reciprocalSize;
    cells_.assign(blocked.size(), {});
    for (int z = 0; z < height; ++z)
        for (int x = 0; x < width; ++x) {
            VRN_Node& cell = At(x, z);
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

bool VRN_Grid::HasBarrier(const VRN_Node& a, const VRN_Node& b) {
    // One sample in each column of cells, or in each row, whichever are more.
    const bool alongX = std::abs(a.x - b.x) > std::abs(a.y - b.y);
    const VRN_LineFormula line(a, b, alongX ? 0 : 1);
    const auto [from, to] =
        alongX ? std::minmax({a.position.x, b.position.x}) : std::minmax({a.position.y, b.position.y});
    for (float along = from + nodeSize_; along < to; along += nodeSize_) {
        const float across = line.CalResult(along);
        const VRN_Node* cell = alongX ? GetNodesNearPoint(along, across) : GetNodesNearPoint(across, along);
        if (cell && !cell->canWalk) return true;
    }
    return false;
}

float VRN_Grid::GetDistance(const VRN_Node& a, const VRN_Node& b) { return glm::distance(a.position, b.position); }
