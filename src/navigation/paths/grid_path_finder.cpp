#include <algorithm>

#include "navigation/maps/scene_data_mgr.h"
#include "navigation/paths/path_finder.h"

using engine::Vec3;

// The path finder that uses only the walk grid.

namespace {

int Sign(int v) { return (v > 0) - (v < 0); }

// Removes the cells inside straight runs, then all cells between two that have a clear line between them.
void FloydSmooth(VRN_Grid& grid, std::vector<VRN_Node*>& path) {
    std::size_t kept = 0;
    for (std::size_t i = 0; i < path.size(); ++i) {
        const bool isEnd = i == 0 || i + 1 == path.size();
        if (isEnd || path[i]->x * 2 != path[i - 1]->x + path[i + 1]->x ||
            path[i]->y * 2 != path[i - 1]->y + path[i + 1]->y)
            path[kept++] = path[i];
    }
    path.resize(kept);

    for (auto i = std::ptrdiff_t(path.size()) - 1; i >= 0; --i) {
        const auto seen = std::find_if(path.begin(), path.begin() + std::max<std::ptrdiff_t>(i - 1, 0),
                                       [&](const VRN_Node* node) { return !grid.HasBarrier(*path[i], *node); });
        if (seen - path.begin() >= i - 1) continue;
        path.erase(seen + 1, path.begin() + i);
        i = seen - path.begin();
    }
}

// Returns the smoothed path from the start to `dest`. A node's parent may be several cells away in a straight
// line: the cells between them are filled in.
const std::vector<VRN_Node*>& GeneratePath(VRN_Grid& grid, VRN_Node& dest) {
    std::vector<VRN_Node*>& path = grid.path;
    path.assign(1, &dest);
    for (const VRN_Node* node = &dest; node->parent; node = node->parent)
        while (path.back() != node->parent) {
            const VRN_Node& at = *path.back();
            path.push_back(&grid.At(at.x + Sign(node->parent->x - at.x), at.y + Sign(node->parent->y - at.y)));
        }
    std::reverse(path.begin(), path.end());
    path.erase(std::find_if(path.begin(), path.end(), [](const VRN_Node* node) { return !node->canWalk; }),
               path.end());
    FloydSmooth(grid, path);
    return path;
}

// The loop of both searches. `expand` offers the nodes that can be reached from a node.
template <class Expand>
std::vector<Vec3> Search(VRN_AStarPathFinder& finder, VRN_Grid& grid, VRN_Node& src, VRN_Node& dest,
                         Expand expand) {
    std::vector<Vec3> path;
    const auto add = [&](const VRN_Node& node) {
        path.emplace_back(node.position.x, finder.GetTerrainHeight(node.position), node.position.y);
    };
    if (!grid.HasBarrier(src, dest)) {
        add(dest);
        return path;
    }
    OpenList<VRN_Node>& open = grid.open;
    open.Start();
    open.Add(src);
    while (VRN_Node* best = open.Take()) {
        if (best == &dest) {
            const std::vector<VRN_Node*>& nodes = GeneratePath(grid, dest);
            path.reserve(nodes.size());
            for (const VRN_Node* node : nodes) add(*node);
            break;
        }
        expand(*best, [&](VRN_Node& next) {
            open.Offer(next, *best, best->gCost + VRN_Grid::GetDistance(*best, next),
                       VRN_Grid::GetDistance(next, dest));
        });
    }
    return path;
}

}  // namespace

std::vector<Vec3> VRN_AStarPathFinder::FindPath(Vec3 srcPosition, Vec3 destPosition) {
    VRN_Grid* grid = VRN_SceneDataMgr::Instance()->SceneGrid();
    if (!grid) return {};
    VRN_Node& src = grid->GetNodeByPosition(srcPosition);
    VRN_Node& dest = grid->GetNodeByPosition(destPosition);
    if (!dest.canWalk) return {};
    return Search(*this, *grid, src, dest, [&](VRN_Node& node, auto offer) {
        for (const VRN_Node* next : grid->JPSNeighbors(node))
            if (VRN_Node* jump = grid->JPSJump(node, next->x - node.x, next->y - node.y, dest)) offer(*jump);
    });
}

std::vector<Vec3> VRN_AStarPathFinder::FindPathByAStar(Vec3 srcPosition, Vec3 destPosition) {
    VRN_Grid* grid = VRN_SceneDataMgr::Instance()->SceneGrid();
    if (!grid) return {};
    return Search(*this, *grid, grid->GetNodeByPosition(srcPosition), grid->GetNodeByPosition(destPosition),
                  [&](VRN_Node& node, auto offer) {
                      for (VRN_Node* next : grid->GetSurroundNodes(node))
                          if (next->canWalk) offer(*next);
                  });
}
