#pragma once
#include <cstdint>
#include <vector>

// What a search notes at a node. Notes of earlier searches don't count, so nobody has to clear them.
template <class Node>
struct SearchNotes {
    float gCost = 0;  // from the start
    float hCost = 0;  // straight to the goal
    Node* parent = nullptr;
    std::uint32_t search = 0;  // which one wrote this
    bool closed = false;

    float fCost() const { return gCost + hCost; }
};

// The nodes that a search has reached and not yet left. A `Node` derives from its `SearchNotes`.
template <class Node>
class OpenList {
public:
    void Start(Node& start) {
        ++search_;
        open_.clear();
        Put(start, nullptr, 0, 0);
    }

    // The next node to leave, null when none is left. A later entry passes the best one so far when it is no
    // dearer in all and strictly nearer to the goal; dearer ones near the goal thus wait behind cheap ones far
    // away.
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

    // A way to an open or new node: taken when it is the first or a cheaper one.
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
