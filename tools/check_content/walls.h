#pragma once
#include <string>
#include <vector>

#include "navigation/paths/walk_grid.h"

namespace engine {
class Template;
}

using Cells = std::vector<VRN_Node*>;

// All cells to which one can walk from a place.
class Room {
public:
    Room(VRN_Grid& grid, VRN_Node& start);  // empty when the start is blocked

    const Cells& cells() const { return cells_; }  // nearest first
    bool Contains(const VRN_Node& cell) const { return has_[std::size_t(&cell - first_)]; }

private:
    const VRN_Node* first_;
    Cells cells_;
    std::vector<bool> has_;
};

// The walls of a scene on its walk grid: the colliders on the layer "wall". Doors don't count, because they open.
class Walls {
public:
    Walls(const engine::Template& scene, VRN_Grid& grid);

    // Returns true when nobody may enter the cell, because a wall reaches more than a millimetre into it. The same
    // goes for the first row and column, because the client finds places up to a metre outside of the map in
    // these.
    bool Block(const VRN_Node& cell) const { return wallAt_[Index(cell)] != kFree; }
    // Names what separates a room from another one, with places: as few walls as possible.
    std::string Between(const Room& room, const Room& other) const;

private:
    std::size_t Index(const VRN_Node& cell) const { return std::size_t(&cell - &grid_.At(0, 0)); }

    enum : std::size_t { kFree, kEdge };
    VRN_Grid& grid_;
    std::vector<std::string> names_{"", "the edge of the map"};  // then the paths of objects in the scene
    std::vector<std::size_t> wallAt_;                            // for each cell, a place in `names_`
};
