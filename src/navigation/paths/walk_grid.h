#pragma once
#include <string_view>
#include <vector>

#include "engine/services/math.h"
#include "navigation/paths/path_search.h"

// One cell of the walk grid.
struct VRN_Node : SearchNotes<VRN_Node> {
    bool canWalk = true;      // doors change it while the map is shown
    short x = 0;              // column in the grid, along the world's x
    short y = 0;              // row in the grid, along the world's z
    engine::Vec2 position{};  // the lower corner, as world (x, z)
};

// Neighbours of a cell: up to eight.
class VRN_NodeList {
public:
    void Add(VRN_Node* node) {
        if (node) nodes_[count_++] = node;
    }
    VRN_Node* const* begin() const { return nodes_; }
    VRN_Node* const* end() const { return nodes_ + count_; }

private:
    VRN_Node* nodes_[8];
    int count_ = 0;
};

// Where actors can walk on the current map: square cells on the ground, the first at the world's origin.
class VRN_Grid {
public:
    // Reads the file of a map's grid. Throws, and changes nothing, when the file is damaged.
    void Read(std::string_view file);

    int width() const { return width_; }    // in cells, along x
    int height() const { return height_; }  // along z
    float nodeSize() const { return nodeSize_; }
    float reciprocalSize() const { return reciprocalSize_; }

    VRN_Node& At(int x, int z) { return cells_[Index(x, z)]; }
    bool Contains(int x, int z) const { return x >= 0 && z >= 0 && x < width_ && z < height_; }
    VRN_Node* Find(int x, int z) { return Contains(x, z) ? &At(x, z) : nullptr; }

    // Return the cell under a point. For a point outside the grid, `GetNodeByPosition` returns the nearest cell
    // and `GetNodesNearPoint` null.
    VRN_Node& GetNodeByPosition(engine::Vec2 position);
    VRN_Node& GetNodeByPosition(engine::Vec3 position) { return GetNodeByPosition({position.x, position.z}); }
    VRN_Node* GetNodesNearPoint(float posX, float posZ);
    engine::Vec2 Center(const VRN_Node& node) const { return node.position + nodeSize_ * 0.5f; }

    // True when a cell between the two is blocked. The two cells themselves don't count.
    bool HasBarrier(const VRN_Node& a, const VRN_Node& b);
    static float GetDistance(const VRN_Node& a, const VRN_Node& b);
    // Returns the free cell to which an actor on a blocked one can go: the nearest, or one on the side of
    // `towards` that is at most a cell farther away. Null when the whole map is blocked.
    VRN_Node* GetWayOut(engine::Vec2 position, engine::Vec2 towards);

    // The up to eight cells around a cell, including blocked ones.
    VRN_NodeList GetSurroundNodes(const VRN_Node& centerNode);
    // The neighbours through which a shortest path from the cell's parent may continue. All neighbours for the
    // start.
    VRN_NodeList JPSNeighbors(const VRN_Node& current);
    // Goes in one direction until it reaches `dest` or a cell where a path may have to turn. Null when a wall
    // comes first.
    VRN_Node* JPSJump(const VRN_Node& from, int dirX, int dirZ, const VRN_Node& dest);

    // Used by the path finder on this grid. Kept here so that a search needn't allocate memory.
    OpenList<VRN_Node> open;
    std::vector<VRN_Node*> path;

private:
    bool CanWalk(int x, int z) const { return Contains(x, z) && cells_[Index(x, z)].canWalk; }
    std::size_t Index(int x, int z) const { return std::size_t(z) * std::size_t(width_) + std::size_t(x); }
    bool HasForcedNeighbor(const VRN_Node& node, int dirX, int dirZ) const;

    std::vector<VRN_Node> cells_;  // row by row along x
    int width_ = 0;
    int height_ = 0;
    float nodeSize_ = 0;
    float reciprocalSize_ = 0;
};
