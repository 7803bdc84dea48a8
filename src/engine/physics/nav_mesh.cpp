#include "engine/physics/nav_mesh.h"

#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshQuery.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <deque>
#include <map>
#include <set>

#include "engine/objects/world.h"
#include "engine/physics/nav_tile.h"
#include "engine/physics/physics.h"
#include "engine/services/log.h"
#include "engine/services/worker.h"

namespace engine {
namespace {

constexpr double kBeyond = 100;  // the mesh covers endless ground this far around all other ground
constexpr float kNear = 5;       // greatest distance from the mesh to an end of a path
constexpr int kMaxPolygons = 1024;
constexpr int kMostVisited = 60000;  // polygons in one search: enough to find the way out of a long dead end
constexpr int kMostTiles = 4096, kMostPolygonsOfOne = 1024;  // together 22 bits, the most that Detour allows
constexpr int kMostInWork = 8;

using Place = std::pair<int, int>;  // column and row of a tile
struct BuiltTile {
    Place place;
    std::uint8_t* data;
    int size;
};

// Receives the tiles that the thread builds for one mesh. The thread may still be building when the mesh is
// destroyed.
struct Inbox {
    std::mutex lock;
    std::vector<BuiltTile> tiles;
    bool closed = false;

    void Put(BuiltTile tile) {
        std::lock_guard guard(lock);
        if (closed)
            dtFree(tile.data);
        else
            tiles.push_back(tile);
    }
    std::vector<BuiltTile> Take() {
        std::lock_guard guard(lock);
        return std::exchange(tiles, {});
    }
    void Close() {
        std::lock_guard guard(lock);
        closed = true;
        for (const BuiltTile& tile : std::exchange(tiles, {})) dtFree(tile.data);
    }
};

// The thread that builds tiles, one after the other.
class Mason {
public:
    static Mason& Only() {
        static Mason& mason = *new Mason;  // never destroyed, because threads may outlast static objects
        return mason;
    }
    void Order(NavTile tile, std::shared_ptr<Inbox> inbox) {
        if (worker_ && (worker_->Stopping() || worker_->Ended())) worker_.reset();
        {
            std::lock_guard guard(lock_);
            orders_.emplace_back(std::move(tile), std::move(inbox));
        }
        if (!worker_) worker_ = std::make_unique<Worker>("navigation mesh", [this](Worker& self) { Work(self); });
        worker_->Wake();
    }

private:
    void Work(Worker& self) {
        do {
            while (!self.Stopping()) {
                std::pair<NavTile, std::shared_ptr<Inbox>> order;
                {
                    std::lock_guard guard(lock_);
                    if (orders_.empty()) break;
                    order = std::move(orders_.front());
                    orders_.pop_front();
                }
                const auto [data, size] = order.first.Build();
                order.second->Put({{order.first.x, order.first.z}, data, size});
            }
        } while (self.Wait(60));
    }
    std::mutex lock_;
    std::deque<std::pair<NavTile, std::shared_ptr<Inbox>>> orders_;
    std::unique_ptr<Worker> worker_;  // main thread only
};

std::uint32_t GroundMask() {
    static const std::uint32_t mask = LayerMask({"ground"});
    return mask;
}
std::uint32_t WallMask() {
    static const std::uint32_t mask = LayerMask({"wall"});
    return mask;
}

bool IsEndless(const Extent& extent) {
    return std::max(extent.high.x - extent.low.x, extent.high.z - extent.low.z) > 1e6;
}

// Returns the extent of all ground. Endless ground counts only up to `kBeyond` around the rest.
Extent WalkedArea() {
    const Extent everywhere{glm::dvec3(-Extent::kEndless), glm::dvec3(Extent::kEndless)};
    Extent area;
    bool endless = false;
    for (Collider* c : Physics::Near(everywhere, GroundMask())) {
        const Extent& own = c->WorldExtent();
        if (IsEndless(own))
            endless = true;
        else
            area.Add(own.low), area.Add(own.high);
    }
    if (!endless) return area;
    if (area.low.x > area.high.x) area.Add(glm::dvec3(0));
    return {area.low - glm::dvec3(kBeyond, 0, kBeyond), area.high + glm::dvec3(kBeyond, 0, kBeyond)};
}

Place PlaceOf(Vec3 point) { return {NavTile::IndexAt(double(point.x)), NavTile::IndexAt(double(point.z))}; }

NavTile TileAt(Place place) {
    NavTile tile;
    std::tie(tile.x, tile.z) = place;
    const Extent area = tile.Area();
    for (Collider* c : Physics::Near(area, GroundMask() | WallMask())) {
        NavTile::Shape shape{(WallMask() & LayerBit(c->object()->layer)) != 0, c->Solid(), {}};
        c->EachWorldTriangle(area, [&](const Triangle& triangle) {
            for (const auto& corner : triangle) shape.corners.emplace_back(corner);
        });
        if (!shape.corners.empty()) tile.shapes.push_back(std::move(shape));
    }
    return tile;
}

// Moves a point of the mesh to the exact height of the ground, because the mesh is coarse.
Vec3 OnGround(Vec3 point) {
    constexpr float kAbove = 1;
    auto hit = Physics::Raycast(point + Vec3(0, kAbove, 0), {0, -1, 0}, 2 * kAbove, GroundMask());
    return hit ? hit->point : point;
}

std::optional<Vec3> GroundNear(Vec3 point, float distance) {
    const auto hit = Physics::Raycast(point + Vec3(0, distance, 0), {0, -1, 0}, 2 * distance, GroundMask());
    return hit ? std::optional(hit->point) : std::nullopt;
}

std::optional<RayHit> WallBetween(Vec3 from, Vec3 to) {
    const Vec3 lift(0, NavTile::kHeight / 2, 0);
    return Physics::Raycast(from + lift, to - from, Distance(from, to), WallMask());
}

// Returns a straight path that ends at the first wall. It serves until the mesh is built.
NavPath Guess(Vec3 from, Vec3 to) {
    const auto start = GroundNear(from, kNear), end = GroundNear(to, kNear);
    NavPath path;
    path.rough = true;
    if (!start || !end) return path;
    path.status = NavStatus::Complete;
    path.corners = {*start, *end};
    if (const auto wall = WallBetween(*start, *end)) {
        const float free = std::max(float(wall->distance) - 2 * NavTile::kRadius, 0.0f);
        path.corners[1] = OnGround(*start + Normalized(*end - *start) * free);
        path.status = NavStatus::Partial;
    }
    return path;
}

}  // namespace

struct NavMesh::Data {
    Owned<dtNavMesh, dtFreeNavMesh> mesh{dtAllocNavMesh()};
    Owned<dtNavMeshQuery, dtFreeNavMeshQuery> query{dtAllocNavMeshQuery()};
    dtQueryFilter filter;

    std::set<Place> known;        // all tiles requested so far
    std::vector<Place> due;       // tiles to build, for the first time or again
    std::map<Place, int> inWork;  // tiles that the thread builds, and how often each was ordered
    std::shared_ptr<Inbox> inbox = std::make_shared<Inbox>();
    bool surveyed = false;
    bool whole = true;                   // false when the world is larger than the mesh can be
    std::vector<Ref<Collider>> arrived;  // new colliders; their sizes may still change
    std::vector<Extent> changed;
    Vec3 interest{0};  // tiles near this point are built first
    int age = 0;
    bool warned = false;

    ~Data() { inbox->Close(); }

    // ---- choosing tiles
    void Want(Place place) {
        if (std::find(due.begin(), due.end(), place) == due.end()) due.push_back(place);
    }
    template <class F>
    void EachPlace(const Extent& area, F&& fn) {
        // When the world is too large, include only the tiles around `interest`.
        constexpr int kReach = 31;
        static_assert((2 * kReach + 1) * (2 * kReach + 1) < kMostTiles);
        const int x = NavTile::IndexAt(double(interest.x)), z = NavTile::IndexAt(double(interest.z));
        const int toX = std::min(NavTile::IndexAt(area.high.x), x + kReach);
        const int toZ = std::min(NavTile::IndexAt(area.high.z), z + kReach);
        const int fromX = std::max(NavTile::IndexAt(area.low.x), x - kReach);
        const int fromZ = std::max(NavTile::IndexAt(area.low.z), z - kReach);
        whole = NavTile::IndexAt(area.low.x) == fromX && NavTile::IndexAt(area.high.x) == toX &&
                NavTile::IndexAt(area.low.z) == fromZ && NavTile::IndexAt(area.high.z) == toZ;
        for (int i = fromX; i <= toX; ++i)
            for (int j = fromZ; j <= toZ; ++j) fn(Place(i, j));
    }
    void DropOrders() {
        if (inWork.empty()) return;
        inWork.clear();
        inbox->Close();
        inbox = std::make_shared<Inbox>();
    }
    // Removes all tiles and starts again around the point. Needed in a very large world, when the point is outside
    // the part that the mesh covers.
    void MoveTo(Vec3 point) {
        for (const auto& [x, z] : std::exchange(known, {}))
            if (const auto old = mesh->getTileRefAt(x, z, 0)) mesh->removeTile(old, nullptr, nullptr);
        // `Survey` marks the tile in `due` as known even when it has no ground. Otherwise each search here would
        // remove all tiles again.
        due = {PlaceOf(point)};
        DropOrders();
        surveyed = false;
        interest = point;
    }
    void Survey() {
        for (const auto& collider : std::exchange(arrived, {}))
            if (collider) changed.push_back(collider->WorldExtent());
        if (surveyed && changed.empty()) return;
        surveyed = true;
        constexpr double kMargin = 2;  // for safety: `Area` already includes the shapes around a tile
        for (Extent area : std::exchange(changed, {})) {
            area.low -= kMargin;
            area.high += kMargin;
            std::erase_if(known, [&](Place place) {
                NavTile tile;
                std::tie(tile.x, tile.z) = place;
                if (!tile.Area().Meets(area)) return false;
                Want(place);
                return true;
            });
        }
        for (Place place : due) known.insert(place);
        EachPlace(WalkedArea(), [&](Place place) {
            if (int(known.size()) < kMostTiles && known.insert(place).second) due.push_back(place);
        });
    }
    Place NextDue() {
        const auto distance = [&](Place place) {
            const auto away = [](int index, float at) {
                return std::abs((float(index) + 0.5f) * NavTile::kSide - at);
            };
            return std::max(away(place.first, interest.x), away(place.second, interest.z));
        };
        auto next =
            std::min_element(due.begin(), due.end(), [&](Place a, Place b) { return distance(a) < distance(b); });
        const Place place = *next;
        *next = due.back();
        due.pop_back();
        return place;
    }

    // ---- building
    void Put(const BuiltTile& tile) {
        const auto [x, z] = tile.place;
        if (const auto old = mesh->getTileRefAt(x, z, 0)) mesh->removeTile(old, nullptr, nullptr);
        if (tile.data && dtStatusFailed(mesh->addTile(tile.data, tile.size, DT_TILE_FREE_DATA, 0, nullptr)))
            dtFree(tile.data);
        ++age;
    }
    void TakeBuilt() {
        for (const BuiltTile& tile : inbox->Take()) {
            if (--inWork[tile.place] == 0) inWork.erase(tile.place);
            Put(tile);
        }
    }
    void Grow() {
        using namespace std::chrono;
        const auto start = steady_clock::now();
        TakeBuilt();
        Survey();
        while (!due.empty() && int(inWork.size()) < kMostInWork && steady_clock::now() - start < milliseconds(1)) {
            const Place place = NextDue();
            ++inWork[place];
            Mason::Only().Order(TileAt(place), inbox);
        }
    }
    void Finish() {
        Survey();
        for (const auto& [place, times] : inWork) Want(place);
        DropOrders();
        while (!due.empty()) {
            const Place place = NextDue();
            const auto [data, size] = TileAt(place).Build();
            Put({place, data, size});
        }
    }
    bool Growing() const { return !due.empty() || !inWork.empty(); }
    bool StandsAt(Vec3 point) const {
        const Place place = PlaceOf(point);
        return !inWork.count(place) && std::find(due.begin(), due.end(), place) == due.end();
    }

    // ---- searching

    // Returns true when no tile at these points waits to be built. Otherwise the tiles around `from` are built
    // next.
    bool Ready(Vec3 from, Vec3 to) {
        if (!surveyed) interest = from;  // the ground may be far from the origin
        if (!whole && !known.count(PlaceOf(from))) MoveTo(from);
        if (waitsForAll)
            Finish();
        else
            Survey();
        if (known.empty() && !std::exchange(warned, true))
            WriteLog(LogKind::Warning, Format("the scene {0} has no ground to walk on", ActiveScene()));
        if (StandsAt(from) && StandsAt(to)) return true;
        interest = from;
        return false;
    }

    struct Spot {
        dtPolyRef polygon = 0;
        Vec3 point;
    };
    Spot Find(Vec3 point, float distance) const {
        Spot spot;
        // Search a small box first: a large one contains too many polygons to check them in every search.
        for (float reach : {std::min(distance, 2.0f), distance}) {
            Vec3 half(reach);
            query->findNearestPoly(&point.x, &half.x, &filter, &spot.polygon, &spot.point.x);
            if (spot.polygon) break;
        }
        return spot;
    }
    // Returns the polygon at the end of the straight line, or 0 when an edge of the mesh blocks the line.
    dtPolyRef GoStraight(const Spot& start, Vec3 to) const {
        float part = 0;
        Vec3 normal;
        dtPolyRef passed[kMaxPolygons];
        int count = 0;
        const dtStatus status = query->raycast(start.polygon, &start.point.x, &to.x, &filter, &part, &normal.x,
                                               passed, &count, kMaxPolygons);
        return dtStatusFailed(status) || part < 1 || count == 0 ? 0 : passed[count - 1];
    }
    NavPath Search(Vec3 from, Vec3 to) const {
        auto start = Find(from, kNear), end = Find(to, kNear);
        if (!start.polygon || !end.polygon) return {};
        std::vector<dtPolyRef> polygons(kMaxPolygons);
        int count = 0;
        const dtStatus found = query->findPath(start.polygon, end.polygon, &start.point.x, &end.point.x, &filter,
                                               polygons.data(), &count, kMaxPolygons);
        if (dtStatusFailed(found) || count == 0) return {};
        NavPath path;
        const bool reached = polygons[std::size_t(count) - 1] == end.polygon;
        path.status = reached ? NavStatus::Complete : NavStatus::Partial;
        if (!reached)
            query->closestPointOnPoly(polygons[std::size_t(count) - 1], &end.point.x, &end.point.x, nullptr);
        path.corners.resize(kMaxPolygons);
        int corners = 0;
        // On open ground the path through the polygons isn't always straight, so try the straight line first.
        if (reached && GoStraight(start, end.point) == end.polygon) {
            path.corners = {start.point, end.point};
            corners = 2;
        } else {
            query->findStraightPath(&start.point.x, &end.point.x, polygons.data(), count, &path.corners[0].x,
                                    nullptr, nullptr, &corners, kMaxPolygons);
        }
        path.corners.resize(std::size_t(corners));
        for (Vec3& corner : path.corners) corner = OnGround(corner);
        return path;
    }
    NavPath SearchOrGuess(Vec3 from, Vec3 to) {
        if (!Ready(from, to)) return Guess(from, to);
        NavPath path = Search(from, to);
        // An incomplete path may lead through tiles that aren't built yet.
        return path.status == NavStatus::Complete || !Growing() ? path : Guess(from, to);
    }
};

NavMesh::NavMesh() : data_(std::make_unique<Data>()) {
    dtNavMeshParams params{};
    params.tileWidth = params.tileHeight = NavTile::kSide;
    params.maxTiles = kMostTiles;
    params.maxPolys = kMostPolygonsOfOne;
    if (dtStatusFailed(data_->mesh->init(&params)) ||
        dtStatusFailed(data_->query->init(data_->mesh.get(), kMostVisited)))
        throw std::runtime_error("a navigation mesh can't be created: out of memory");
}
NavMesh::~NavMesh() = default;

NavMesh& NavMesh::OfScene() {
    auto& mesh = TheWorld().active->navMesh;
    if (!mesh) mesh.reset(new NavMesh);
    return *mesh;
}

void NavMesh::Grow() {
    if (const auto& mesh = TheWorld().active->navMesh; mesh && !waitsForAll) mesh->data_->Grow();
}

namespace {
bool Matters(const Collider& collider) {
    const SceneObject& object = *collider.object();
    return TheWorld().active->navMesh && LayerBit(object.layer) & (GroundMask() | WallMask()) && !object.Leaving();
}
}  // namespace
void NavMesh::Arrived(Collider& collider) {
    if (Matters(collider)) OfScene().data_->arrived.emplace_back(&collider);
}
void NavMesh::Left(const Collider& collider, const Extent& place) {
    if (Matters(collider)) OfScene().data_->changed.push_back(place);
}

int NavMesh::Age() const { return data_->age; }

std::optional<Vec3> NavMesh::Nearest(Vec3 point, float distance) {
    const bool ready = data_->Ready(point, point);
    const auto spot = data_->Find(point, distance);
    if (spot.polygon && ready) return OnGround(spot.point);
    return data_->Growing() ? GroundNear(point, distance) : std::nullopt;
}

NavPath NavMesh::Find(Vec3 from, Vec3 to) {
    NavPath path = data_->SearchOrGuess(from, to);
    if (path.status != NavStatus::Invalid) return path;
    // Scripts often take x and z from a table and know no height.
    constexpr float kAnyHeight = 10000;
    const auto ground = GroundNear(to, kAnyHeight);
    return ground ? data_->SearchOrGuess(from, *ground) : path;
}

bool NavMesh::IsCutOff(Vec3 from, Vec3 to) {
    if (data_->Ready(from, to)) {
        const auto start = data_->Find(from, kNear);
        const bool cut = !start.polygon || !data_->GoStraight(start, to);
        if (!cut || !data_->Growing()) return cut;
    }
    return WallBetween(from, to).has_value();
}

}  // namespace engine
