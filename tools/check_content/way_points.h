#pragma once
#include <filesystem>
#include <limits>

#include "check_content/walls.h"

// Finds a point in sight of each cell. Neighbours mostly see the same one, so it tries theirs first.
class Lookout {
public:
    explicit Lookout(VRN_Grid& grid, float range = std::numeric_limits<float>::infinity())
        : grid_(grid), range_(range), pointFor_(std::size_t(grid.width()) * std::size_t(grid.height())) {}

    bool Sees(const VRN_Node& a, const VRN_Node& b) const {
        return VRN_Grid::GetDistance(a, b) <= range_ && !grid_.HasBarrier(a, b);
    }
    VRN_Node* PointFor(const VRN_Node& cell, const Cells& points);  // null: it sees none
    void Add(const VRN_Node& cell, VRN_Node* point) { Known(cell) = point; }
    VRN_Node* SeeingNeighbour(const VRN_Node& cell);  // returns a neighbour that sees a point

private:
    VRN_Node*& Known(const VRN_Node& cell) { return pointFor_[std::size_t(&cell - &grid_.At(0, 0))]; }

    VRN_Grid& grid_;
    float range_;
    Cells pointFor_;  // for each cell
};

// Writes the way points of a map whose list is empty (`<point/>`) or was written by this function: one at each
// corner where the shortest ways turn, and one wherever the sight of the others ends.
void WriteWayPoints(const std::filesystem::path& folder, int map, VRN_Grid& grid, VRN_Node& start);
