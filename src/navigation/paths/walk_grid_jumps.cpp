/*
 * Picks the cells that a path search looks at next. `JPSNeighbors` gives the cells worth trying
 * around a cell, and `JPSJump` follows one direction to the next cell worth storing. Both depend
 * on the direction of travel, which `JPSNeighbors` takes from `parent`, so the current search must
 * have reached the cell first.
 */
#include "navigation/paths/walk_grid.h"

// Jump point search: a path across open ground needs to turn only where a wall ends beside it.

VRN_NodeList VRN_Grid::GetSurroundNodes(const VRN_Node& centerNode) {
    VRN_NodeList around;
    for (int x = -1; x <= 1; ++x)
        for (int z = -1; z <= 1; ++z)
            if (x || z) around.Add(Find(centerNode.x + x, centerNode.y + z));
    return around;
}

VRN_NodeList VRN_Grid::JPSNeighbors(const VRN_Node& current) {
    if (!current.parent) return GetSurroundNodes(current);
    const auto sign = [](int v) { return (v > 0) - (v < 0); };
    // A jump may have skipped many cells, so only the signs count: from parent (2, 5) to (6, 5)
    // the direction is (1, 0).
    const int x = current.x, z = current.y, dx = sign(x - current.parent->x), dz = sign(z - current.parent->y);
    const auto blocked = [&](int cellX, int cellZ) { return Contains(cellX, cellZ) && !At(cellX, cellZ).canWalk; };
    VRN_NodeList next;
    if (dx && dz) {
        next.Add(Find(x + dx, z));
        next.Add(Find(x, z + dz));
        next.Add(Find(x + dx, z + dz));
        // Coming from (4, 4) to (5, 5), a wall at (5, 4) bars the shorter way to (6, 4), which is
        // then added.
        if (blocked(x, z - dz)) next.Add(Find(x + dx, z - dz));
        if (blocked(x - dx, z)) next.Add(Find(x - dx, z + dz));
        return next;
    }
    next.Add(Find(x + dx, z + dz));
    for (int side : {1, -1}) {
        const int sideX = dx ? 0 : side, sideZ = dx ? side : 0;
        if (blocked(x + sideX, z + sideZ)) next.Add(Find(x + dx + sideX, z + dz + sideZ));
    }
    return next;
}

bool VRN_Grid::HasForcedNeighbor(const VRN_Node& node, int dirX, int dirZ) const {
    const int x = node.x, z = node.y;
    const auto passed = [&](int sideX, int sideZ, int aheadX, int aheadZ) {
        return !CanWalk(x + sideX, z + sideZ) && CanWalk(x + aheadX, z + aheadZ);
    };
    if (dirX && dirZ) return passed(0, -dirZ, dirX, -dirZ) || passed(-dirX, 0, -dirX, dirZ);
    if (dirX) return passed(0, 1, dirX, 1) || passed(0, -1, dirX, -1);
    return passed(1, 0, 1, dirZ) || passed(-1, 0, -1, dirZ);
}

VRN_Node* VRN_Grid::JPSJump(const VRN_Node& from, int dirX, int dirZ, const VRN_Node& dest) {
    for (const VRN_Node* at = &from;;) {
        VRN_Node* next = Find(at->x + dirX, at->y + dirZ);
        if (!next || !next->canWalk) return nullptr;
        if (next == &dest || HasForcedNeighbor(*next, dirX, dirZ)) return next;
        // A diagonal run stops where a straight run from it finds something, as the path may turn
        // there. The inner calls are straight, so they don't recurse further.
        if (dirX && dirZ && (JPSJump(*next, dirX, 0, dest) || JPSJump(*next, 0, dirZ, dest))) return next;
        at = next;
    }
}
