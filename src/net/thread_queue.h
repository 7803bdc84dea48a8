#pragma once
#include <mutex>
#include <vector>

#include "core/recycle_pool.h"

// Passes items from one thread to another, in order. It keeps its memory, so that it rarely allocates.
template <class T>
class ThreadQueue {
public:
    void Push(T item) {
        std::lock_guard guard(lock);
        items.push_back(std::move(item));
    }
    T Pop() {  // returns T() when the queue is empty
        std::lock_guard guard(lock);
        if (next == items.size()) return T();
        T item = std::move(items[next++]);
        if (next * 2 >= items.size()) DropTaken();
        return item;
    }
    void Clear() {
        std::lock_guard guard(lock);
        items.clear();
        next = 0;
    }
    std::size_t Size() const {
        std::lock_guard guard(lock);
        return items.size() - next;
    }

private:
    void DropTaken() {
        items.erase(items.begin(), items.begin() + next);
        next = 0;
    }
    mutable std::mutex lock;
    std::vector<T> items;
    std::size_t next = 0;  // index of the next item; the items before it have been taken
};

// A pool of recycled objects that several threads may use.
template <class T>
class LockedRecyclePool {
public:
    using Pointer = std::shared_ptr<T>;
    explicit LockedRecyclePool(int size) : pool(size) {}
    Pointer Get() {
        std::lock_guard guard(lock);
        return pool.Get();
    }
    void Cache(Pointer object) {
        std::lock_guard guard(lock);
        pool.Cache(std::move(object));
    }

private:
    std::mutex lock;
    VRN_RecyclePool<T> pool;
};
