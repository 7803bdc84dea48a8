#include "engine/physics/nav_mesh.h"

#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/DetourNavMeshQuery.h>
#include <recastnavigation/Recast.h>

#include <algorithm>
#include <cmath>

#include "engine/objects/world.h"
#include "engine/physics/physics.h"
#include "engine/services/log.h"

namespace engine {
namespace {

constexpr float kCell = 0.3f, kCellHeight = 0.1f;
constexpr float kRadius = 0.5f, kHeight = 2, kStep = 0.4f, kSlope = 45;
constexpr double kBeyond = 100;  // endless ground is walked this far around everything else
constexpr float kNear = 5;       // how far the ends of a path may lie from the mesh
constexpr int kMaxPolygons = 1024;

template <class T, void (*Free)(T*)>
struct FreeBy {
    void operator()(T* p) const { Free(p); }
};
template <class T, void (*Free)(T*)>
using Owned = std::unique_ptr<T, FreeBy<T, Free>>;

struct Area {
    Extent extent;
    std::vector<Collider*> ground, walls;
};

// The extent of all shapes, where endless ones count only as far as they lie around the others.
Area WalkedArea() {
    Area area;
    Extent everywhere{glm::dvec3(-Extent::kEndless), glm::dvec3(Extent::kEndless)};
    area.ground = Physics::Near(everywhere, LayerMask({"ground"}));
    area.walls = Physics::Near(everywhere, LayerMask({"wall"}));
    bool endless = false;
    for (auto* list : {&area.ground, &area.walls})
        for (Collider* c : *list) {
            const Extent& own = c->WorldExtent();
            if (std::max(own.high.x - own.low.x, own.high.z - own.low.z) > 1e6)
                endless = true;
            else if (list == &area.ground)
                area.extent.Add(own.low), area.extent.Add(own.high);
        }
    if (endless) {
        if (area.extent.low.x > area.extent.high.x) area.extent.Add(glm::dvec3(0));
        area.extent.low -= glm::dvec3(kBeyond, 0, kBeyond);
        area.extent.high += glm::dvec3(kBeyond, 0, kBeyond);
    }
    return area;
}

class Builder {
public:
    dtNavMesh* Build() {
        area_ = WalkedArea();
        if (area_.extent.low.x > area_.extent.high.x) return nullptr;
        CollectGround();
        if (areas_.empty()) return nullptr;
        return MakeHeights() && MakePolygons() ? MakeMesh() : nullptr;
    }

private:
    void Add(const Triangle& triangle) {
        for (auto& corner : triangle)
            for (int i = 0; i < 3; ++i) corners_.push_back(float(corner[i]));
        areas_.push_back(0);
    }
    void CollectGround() {
        for (Collider* c : area_.ground) c->EachWorldTriangle(area_.extent, [&](const Triangle& t) { Add(t); });
        std::vector<int> order(areas_.size() * 3);
        for (std::size_t i = 0; i < order.size(); ++i) order[i] = int(i);
        rcMarkWalkableTriangles(&context_, kSlope, corners_.data(), int(order.size()), order.data(),
                                int(areas_.size()), areas_.data());
        // Only now the heights are known: shapes like hills have none of their own.
        low_ = high_ = Vec3(area_.extent.low);
        high_ = Vec3(area_.extent.high);
        low_.y = std::numeric_limits<float>::max();
        high_.y = -low_.y;
        for (std::size_t i = 1; i < corners_.size(); i += 3) {
            low_.y = std::min(low_.y, corners_[i]);
            high_.y = std::max(high_.y, corners_[i]);
        }
        low_.y -= 1;
        high_.y += kHeight + 1;
    }

    bool MakeHeights() {
        rcCalcGridSize(&low_.x, &high_.x, kCell, &width_, &depth_);
        heights_.reset(rcAllocHeightfield());
        if (!rcCreateHeightfield(&context_, *heights_, width_, depth_, &low_.x, &high_.x, kCell, kCellHeight))
            return false;
        rcRasterizeTriangles(&context_, corners_.data(), areas_.data(), int(areas_.size()), *heights_);
        for (Collider* c : area_.ground) Fill(*c, 1);
        // Walls come last and for good, whatever ground they stand on.
        for (Collider* c : area_.walls) {
            corners_.clear(), areas_.clear();
            c->EachWorldTriangle(area_.extent, [&](const Triangle& t) { Add(t); });
            rcRasterizeTriangles(&context_, corners_.data(), areas_.data(), int(areas_.size()), *heights_, -1);
            Fill(*c, -1);
        }
        rcFilterWalkableLowHeightSpans(&context_, Cells(kHeight), *heights_);
        return true;
    }
    static int Cells(float height) { return int(std::ceil(height / kCellHeight)); }

    // Nobody walks inside of a solid shape: columns from its bottom to below its top.
    void Fill(Collider& c, int merge) {
        if (!c.Solid()) return;
        Extent extent = c.WorldExtent();
        auto cellOf = [&](double at, float low) { return (at - double(low)) / double(kCell); };
        int toX = std::min(TruncToInt(cellOf(extent.high.x, low_.x)), width_ - 1);
        int toZ = std::min(TruncToInt(cellOf(extent.high.z, low_.z)), depth_ - 1);
        for (int z = std::max(TruncToInt(cellOf(extent.low.z, low_.z)), 0); z <= toZ; ++z)
            for (int x = std::max(TruncToInt(cellOf(extent.low.x, low_.x)), 0); x <= toX; ++x) {
                double atX = double(low_.x) + (x + 0.5) * double(kCell),
                       atZ = double(low_.z) + (z + 0.5) * double(kCell);
                auto top = c.EnterFromWorld({{atX, extent.high.y + 1, atZ}, {0, -1, 0}});
                auto bottom = c.EnterFromWorld({{atX, extent.low.y - 1, atZ}, {0, 1, 0}});
                if (!top || !bottom) continue;
                auto level = [&](double y) {
                    return std::clamp(TruncToInt((y - double(low_.y)) / double(kCellHeight)), 0,
                                      RC_SPAN_MAX_HEIGHT);
                };
                int from = level(extent.low.y - 1 + *bottom), to = level(extent.high.y + 1 - *top);
                if (to > from)
                    rcAddSpan(&context_, *heights_, x, z, static_cast<unsigned short>(from),
                              static_cast<unsigned short>(to), RC_NULL_AREA, merge);
            }
    }

    bool MakePolygons() {
        Owned<rcCompactHeightfield, rcFreeCompactHeightfield> open(rcAllocCompactHeightfield());
        Owned<rcContourSet, rcFreeContourSet> contours(rcAllocContourSet());
        polygons_.reset(rcAllocPolyMesh());
        details_.reset(rcAllocPolyMeshDetail());
        return rcBuildCompactHeightfield(&context_, Cells(kHeight), Cells(kStep), *heights_, *open) &&
               rcErodeWalkableArea(&context_, int(std::ceil(kRadius / kCell)), *open) &&
               rcBuildDistanceField(&context_, *open) && rcBuildRegions(&context_, *open, 0, 8, 20) &&
               rcBuildContours(&context_, *open, 1.3f, int(12 / kCell), *contours) &&
               rcBuildPolyMesh(&context_, *contours, DT_VERTS_PER_POLYGON, *polygons_) &&
               rcBuildPolyMeshDetail(&context_, *polygons_, *open, 6 * kCell, kCellHeight, *details_);
    }

    dtNavMesh* MakeMesh() {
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
        params.walkableHeight = kHeight;
        params.walkableRadius = kRadius;
        params.walkableClimb = kStep;
        std::copy_n(polygons_->bmin, 3, params.bmin);
        std::copy_n(polygons_->bmax, 3, params.bmax);
        params.cs = kCell;
        params.ch = kCellHeight;
        params.buildBvTree = true;
        unsigned char* data = nullptr;
        int size = 0;
        if (!dtCreateNavMeshData(&params, &data, &size)) return nullptr;  // nowhere to walk
        Owned<dtNavMesh, dtFreeNavMesh> mesh(dtAllocNavMesh());
        if (dtStatusSucceed(mesh->init(data, size, DT_TILE_FREE_DATA))) return mesh.release();
        dtFree(data);
        return nullptr;
    }

    rcContext context_{false};
    Area area_;
    std::vector<float> corners_;
    std::vector<unsigned char> areas_;
    Vec3 low_, high_;
    int width_ = 0, depth_ = 0;
    Owned<rcHeightfield, rcFreeHeightField> heights_;
    Owned<rcPolyMesh, rcFreePolyMesh> polygons_;
    Owned<rcPolyMeshDetail, rcFreePolyMeshDetail> details_;
};

// The mesh is coarse; what stands on it stands on the ground itself.
Vec3 OnGround(Vec3 point) {
    constexpr float kAbove = 1;
    auto hit = Physics::Raycast(point + Vec3(0, kAbove, 0), {0, -1, 0}, 2 * kAbove, LayerMask({"ground"}));
    return hit ? hit->point : point;
}

}  // namespace

struct NavMesh::Data {
    Owned<dtNavMesh, dtFreeNavMesh> mesh;
    Owned<dtNavMeshQuery, dtFreeNavMeshQuery> query{dtAllocNavMeshQuery()};
    dtQueryFilter filter;

    struct Spot {
        dtPolyRef polygon = 0;
        Vec3 point;
    };
    Spot Find(Vec3 point, float distance) const {
        Spot spot;
        if (!mesh) return spot;
        // What lies close by first: a large box holds too many polygons to look at for each step.
        for (float reach : {std::min(distance, 2.0f), distance}) {
            Vec3 half(reach);
            query->findNearestPoly(&point.x, &half.x, &filter, &spot.polygon, &spot.point.x);
            if (spot.polygon) break;
        }
        return spot;
    }
};

NavMesh::NavMesh() : data_(std::make_unique<Data>()) {
    data_->mesh.reset(Builder().Build());
    if (data_->mesh && dtStatusFailed(data_->query->init(data_->mesh.get(), 4096))) data_->mesh.reset();
    if (!data_->mesh) WriteLog(LogKind::Warning, Format("the scene {0} has no ground to walk on", ActiveScene()));
}
NavMesh::~NavMesh() = default;

const NavMesh& NavMesh::OfScene() {
    auto& mesh = TheWorld().active->navMesh;
    if (!mesh) mesh.reset(new NavMesh);
    return *mesh;
}

std::optional<Vec3> NavMesh::Nearest(Vec3 point, float distance) const {
    auto spot = data_->Find(point, distance);
    if (!spot.polygon) return std::nullopt;
    return OnGround(spot.point);
}

NavPath NavMesh::Find(Vec3 from, Vec3 to) const {
    auto start = data_->Find(from, kNear), end = data_->Find(to, kNear);
    if (!start.polygon || !end.polygon) return {};
    std::vector<dtPolyRef> polygons(kMaxPolygons);
    int count = 0;
    dtStatus found = data_->query->findPath(start.polygon, end.polygon, &start.point.x, &end.point.x,
                                            &data_->filter, polygons.data(), &count, kMaxPolygons);
    if (dtStatusFailed(found) || count == 0) return {};
    NavPath path;
    bool reached = polygons[std::size_t(count) - 1] == end.polygon;
    path.status = reached ? NavStatus::Complete : NavStatus::Partial;
    if (!reached)
        data_->query->closestPointOnPoly(polygons[std::size_t(count) - 1], &end.point.x, &end.point.x, nullptr);
    path.corners.resize(kMaxPolygons);
    int corners = 0;
    data_->query->findStraightPath(&start.point.x, &end.point.x, polygons.data(), count, &path.corners[0].x,
                                   nullptr, nullptr, &corners, kMaxPolygons);
    path.corners.resize(std::size_t(corners));
    for (Vec3& corner : path.corners) corner = OnGround(corner);
    return path;
}

bool NavMesh::IsCutOff(Vec3 from, Vec3 to) const {
    auto start = data_->Find(from, kNear);
    if (!start.polygon) return true;
    float part = 0;
    Vec3 normal;
    dtPolyRef passed[kMaxPolygons];
    int count = 0;
    dtStatus status = data_->query->raycast(start.polygon, &start.point.x, &to.x, &data_->filter, &part, &normal.x,
                                            passed, &count, kMaxPolygons);
    return dtStatusFailed(status) || part < 1;
}

}  // namespace engine
