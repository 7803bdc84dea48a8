/*
 * Turns the triangles gathered for one square of the scene into the data of one Detour tile, by
 * way of Recast. `Area` says where to gather shapes; `Build` then needs only those copied corners,
 * so it can run on another thread. The shapes become a grid of height spans, the spans become
 * polygons, and the polygons become tile data. A null pointer with size 0 means that there is
 * nothing to walk on or that a stage failed.
 */
#include "engine/physics/nav_tile.h"

#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/Recast.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>

namespace engine {
namespace {

// Erosion also eats 2 cells at the rim of the grid, where neighbours are missing. Of the 5 cells
// of margin 3 are left, so the loss doesn't reach the tile itself and open a gap to the next one.
constexpr int kRadiusCells = 2, kMargin = kRadiusCells + 3;  // cells
static_assert(float(kRadiusCells) * NavTile::kCell >= NavTile::kRadius);

// Rounds up: 2.1 levels count as 3, so that the headroom is not less than the height asked for.
int LevelsIn(float height) { return int(std::ceil(height / NavTile::kCellHeight)); }

class Builder {
public:
    explicit Builder(const NavTile& tile) : tile_(tile) {
        const Extent area = tile.Area();
        low_ = Vec3(area.low);
        high_ = Vec3(area.high);
        // The range starts inverted. Without any ground corner it stays so, because adding a few
        // units to so large a number changes nothing, and `Build` returns early.
        low_.y = std::numeric_limits<float>::max();
        high_.y = -low_.y;
        for (const auto& shape : tile.shapes)
            for (const Vec3& corner : shape.corners) {
                if (shape.wall) continue;
                low_.y = std::min(low_.y, corner.y);
                high_.y = std::max(high_.y, corner.y);
            }
        low_.y -= 1;
        // Keeps a wall that hangs less than an agent's height above the highest ground inside the
        // grid, where it can block that ground.
        high_.y += NavTile::kHeight + 1;
    }
    std::pair<std::uint8_t*, int> Build() {
        if (low_.y > high_.y || !MakeHeights() || !MakePolygons() || polygons_->npolys == 0) return {};
        return MakeData();
    }

private:
    bool MakeHeights() {
        heights_.reset(rcAllocHeightfield());
        if (!rcCreateHeightfield(&context_, *heights_, kWidth, kWidth, &low_.x, &high_.x, NavTile::kCell,
                                 NavTile::kCellHeight))
            return false;
        // Walls are added last, so that they block their cells whatever ground is there.
        for (const bool wall : {false, true}) {
            for (const auto& shape : tile_.shapes)
                if (shape.wall == wall) Draw(shape);
            for (const auto& shape : tile_.shapes)
                if (shape.wall == wall && shape.solid) Fill(shape);
        }
        return true;
    }

    void Draw(const NavTile::Shape& shape) {
        const int count = int(shape.corners.size());
        // Zero is Recast's unwalkable area. Walls keep it; ground triangles lose it only where
        // they face up and aren't too steep.
        std::vector<unsigned char> areas(shape.corners.size() / 3);
        std::vector<int> order(shape.corners.size());
        for (int i = 0; i < count; ++i) order[std::size_t(i)] = i;
        const float* corners = &shape.corners[0].x;
        if (!shape.wall)
            rcMarkWalkableTriangles(&context_, NavTile::kSlope, corners, count, order.data(), count / 3,
                                    areas.data());
        // When spans merge, ground stays walkable if its top is within 1 level of the merged top.
        // The -1 of walls can't match any difference, so a wall makes the ground it touches
        // unwalkable.
        rcRasterizeTriangles(&context_, corners, areas.data(), count / 3, *heights_, shape.wall ? -1 : 1);
    }

    // Makes the inside of a solid shape unwalkable: fills each cell from the shape's bottom to its top.
    void Fill(const NavTile::Shape& shape) {
        std::vector<std::pair<float, float>> columns(
            kWidth * kWidth, {std::numeric_limits<float>::max(), -std::numeric_limits<float>::max()});
        for (std::size_t i = 0; i < shape.corners.size(); i += 3)
            EachCellBelow(&shape.corners[i], [&](int x, int z, float y) {
                auto& [bottom, top] = columns[std::size_t(z * kWidth + x)];
                bottom = std::min(bottom, y);
                top = std::max(top, y);
            });
        const auto level = [&](float y) {
            return static_cast<unsigned short>(
                std::clamp(TruncToInt(double(y - low_.y) / double(NavTile::kCellHeight)), 0, RC_SPAN_MAX_HEIGHT));
        };
        for (int cell = 0; cell < kWidth * kWidth; ++cell) {
            const auto [bottom, top] = columns[std::size_t(cell)];
            // Columns that no triangle covers are still inverted and fail the first test. The fill
            // is unwalkable, but a walkable ground surface drawn before, within 1 level of the
            // merged top, survives.
            if (bottom < top && level(top) > level(bottom))
                rcAddSpan(&context_, *heights_, cell % kWidth, cell / kWidth, level(bottom), level(top),
                          RC_NULL_AREA, shape.wall ? -1 : 1);
        }
    }

    // Calls fn(x, z, height) for each cell whose middle is below or above the triangle.
    template <class F>
    void EachCellBelow(const Vec3* triangle, F&& fn) const {
        const Vec3 a = triangle[0], u = triangle[1] - a, v = triangle[2] - a;
        // Twice the signed area seen from above. It is 0 for upright triangles: the sides of a box
        // add nothing, its top and bottom give the heights.
        const float area = u.x * v.z - v.x * u.z;
        if (area == 0) return;
        const auto range = [&](int axis) {
            const auto [low, high] = std::minmax({triangle[0][axis], triangle[1][axis], triangle[2][axis]});
            // Whole numbers are the middles of cells. A triangle from 2.2 to 4.9 cells gives 1.7
            // and 4.4, so cells 1 to 5 are tried, and the test below can keep only 2 to 4.
            const auto cell = [&](float at) { return double((at - low_[axis]) / NavTile::kCell) - 0.5; };
            return std::pair(std::max(TruncToInt(std::floor(cell(low))), 0),
                             std::min(TruncToInt(std::ceil(cell(high))), kWidth - 1));
        };
        const auto [fromX, toX] = range(0);
        const auto [fromZ, toZ] = range(2);
        // A tolerance, so that no cell on the edge between two triangles is missed.
        constexpr float kBeside = 1e-4f;
        for (int z = fromZ; z <= toZ; ++z)
            for (int x = fromX; x <= toX; ++x) {
                const float px = low_.x + (float(x) + 0.5f) * NavTile::kCell - a.x;
                const float pz = low_.z + (float(z) + 0.5f) * NavTile::kCell - a.z;
                // Solves p = s * u + t * v seen from above. For u = (2, 1, 0), v = (0, 0, 2) and p
                // = (0.5, 0.5), the area is 4, s and t are 0.25, and the height is a.y + 0.25. The
                // signed area makes the winding irrelevant.
                const float s = (px * v.z - v.x * pz) / area, t = (u.x * pz - px * u.z) / area;
                if (s >= -kBeside && t >= -kBeside && s + t <= 1 + kBeside) fn(x, z, a.y + s * u.y + t * v.y);
            }
    }

    bool MakePolygons() {
        Owned<rcCompactHeightfield, rcFreeCompactHeightfield> open(rcAllocCompactHeightfield());
        Owned<rcContourSet, rcFreeContourSet> contours(rcAllocContourSet());
        polygons_.reset(rcAllocPolyMesh());
        details_.reset(rcAllocPolyMeshDetail());
        // Stops at the first step that fails. Erosion must precede the regions, which are formed
        // from the cells that are still walkable. The margin gets no polygons.
        return rcBuildCompactHeightfield(&context_, LevelsIn(NavTile::kHeight), LevelsIn(NavTile::kStep),
                                         *heights_, *open) &&
               rcErodeWalkableArea(&context_, kRadiusCells, *open) && rcBuildDistanceField(&context_, *open) &&
               rcBuildRegions(&context_, *open, kMargin, 8, 20) &&
               rcBuildContours(&context_, *open, 1.3f, int(12 / NavTile::kCell), *contours) &&
               rcBuildPolyMesh(&context_, *contours, DT_VERTS_PER_POLYGON, *polygons_) &&
               rcBuildPolyMeshDetail(&context_, *polygons_, *open, 6 * NavTile::kCell, NavTile::kCellHeight,
                                     *details_);
    }

    std::pair<std::uint8_t*, int> MakeData() {
        // Recast leaves the flags at 0, and Detour's default filter rejects such polygons in every
        // search.
        std::fill_n(polygons_->flags, polygons_->npolys, static_cast<unsigned short>(1));
        dtNavMeshCreateParams params{};
        params.verts = polygons_->verts;
        params.vertCount = polygons_->nverts;
        params.polys = polygons_->polys;
        params.polyAreas = polygons_->areas;
        params.polyFlags = polygons_->flags;
        params.polyCount = polygons_->npolys;
        params.nvp = polygons_->nvp;
        params.detailMeshes = details_->meshes;
        params.detailVerts = details_->verts;
        params.detailVertsCount = details_->nverts;
        params.detailTris = details_->tris;
        params.detailTriCount = details_->ntris;
        params.walkableHeight = NavTile::kHeight;
        params.walkableRadius = NavTile::kRadius;
        params.walkableClimb = NavTile::kStep;
        // Recast has already taken the margin off these bounds.
        std::copy_n(polygons_->bmin, 3, params.bmin);
        std::copy_n(polygons_->bmax, 3, params.bmax);
        params.tileX = tile_.x;
        params.tileY = tile_.z;
        params.cs = NavTile::kCell;
        params.ch = NavTile::kCellHeight;
        params.buildBvTree = true;
        std::pair<std::uint8_t*, int> data{};
        if (!dtCreateNavMeshData(&params, &data.first, &data.second)) return {};
        return data;
    }

    static constexpr int kWidth = NavTile::kCells + 2 * kMargin;
    const NavTile& tile_;
    rcContext context_{false};
    Vec3 low_, high_;
    Owned<rcHeightfield, rcFreeHeightField> heights_;
    Owned<rcPolyMesh, rcFreePolyMesh> polygons_;
    Owned<rcPolyMeshDetail, rcFreePolyMeshDetail> details_;
};

}  // namespace

int NavTile::IndexAt(double coordinate) {
    constexpr double kFarthest = 1e6;  // keeps sums of indices within an int
    // Rounds down, not toward zero: half a side left of the origin is tile -1, not 0.
    return TruncToInt(std::clamp(std::floor(coordinate / double(kSide)), -kFarthest, kFarthest));
}

// Includes the margin, and all heights. The grid of `Builder` starts at the low corner, so this
// margin must match the one in `kWidth`.
Extent NavTile::Area() const {
    constexpr float kBeyond = float(kMargin) * kCell;
    const float left = float(x) * kSide, near = float(z) * kSide;
    return {{left - kBeyond, -Extent::kEndless, near - kBeyond},
            {left + kSide + kBeyond, Extent::kEndless, near + kSide + kBeyond}};
}

// The caller owns the data and must release it with `dtFree` or hand it to a mesh that does.
std::pair<std::uint8_t*, int> NavTile::Build() const { return Builder(*this).Build(); }

}  // namespace engine
