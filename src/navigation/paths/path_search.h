#pragma once
#include <cstdint>
#include <vector>

// The values that a search stores in a node. Those of earlier searches are ignored, so nobody has to clear them.
template <class Node>
struct SearchNotes {
    float gCost = 0;  // the length of the path from the start
    float hCost = 0;  // the straight distance to the goal
    Node* parent = nullptr;
    std::uint32_t search = 0;  // number of the search that wrote these values
    bool closed = false;

    float fCost() const { return gCost + hCost; }
};

// The nodes that a search has reached but not expanded yet. A `Node` derives from its `SearchNotes`.
template <class Node>
class OpenList {
public:
    void Start() {
        ++search_;
        open_.clear();
    }
    void Add(Node& start) { Put(start, nullptr, 0, 0); }

    // Removes and returns the next node to expand, null when none is left. A later node replaces the best one so
    // far only if its total cost is no higher and it is strictly nearer to the goal. So an expensive node near the
    // goal waits behind cheap nodes far away.
    Node* Take() {
        if (open_.empty()) return nullptr;
        std::size_t best = 0;
        for (std::size_t i = 1; i < open_.size(); ++i)
            if (open_[i]->fCost() <= open_[best]->fCost() && open_[i]->hCost < open_[best]->hCost) best = i;
        Node* node = open_[best];
        open_.erase(open_.begin() + std::ptrdiff_t(best));
        node->closed = true;
        return node;
    }

    bool IsClosed(const Node& node) const { return node.search == search_ && node.closed; }

    // Offers a path to a node. It is kept if the node has no path yet, or a more expensive one and `Take` hasn't
    // returned the node.
    void Offer(Node& node, Node& from, float gCost, float hCost) {
        if (node.search != search_)
            Put(node, &from, gCost, hCost);
        else if (!node.closed && gCost < node.gCost)
            Note(node, &from, gCost, hCost);
    }

private:
    void Put(Node& node, Node* from, float gCost, float hCost) {
        Note(node, from, gCost, hCost);
        node.search = search_;
        node.closed = false;
        open_.push_back(&node);
    }
    static void Note(Node& node, Node* from, float gCost, float hCost) {
        node.parent = from;
        node.gCost = gCost;
        node.hCost = hCost;
    }

    std::vector<Node*> open_;
    std::uint32_t search_ = 0;
};
