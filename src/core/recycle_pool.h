#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

#include "engine/objects/value.h"

// Base of objects that a `VRN_RecyclePool` keeps and hands out again.
class VRN_RecycleObject : public engine::Shared {
public:
    virtual void OnCreate() {}                   // once, when the pool has created the object
    virtual void OnUse(const engine::Value&) {}  // each time the pool hands it out
    virtual void OnRecycle() {}                  // each time it is returned to the pool
    virtual void OnRelease() {}                  // when the pool drops it because it is full or cleared
};

// Keeps up to `size` unused objects and hands out the last returned one first. There is no lock: use a pool on one
// thread only, or lock around each access.
template <class T>
class VRN_RecyclePool {
public:
    using Pointer = std::shared_ptr<T>;
    using NewDelegate = std::function<Pointer()>;

    explicit VRN_RecyclePool(int size, NewDelegate newfun = {}) : m_NewFunction(std::move(newfun)) {
        SetSize(size);
    }

    Pointer Get(const engine::Value& data = {}) {
        Pointer object;
        if (m_CacheObjects.empty()) {
            object = m_NewFunction ? m_NewFunction() : std::make_shared<T>();
            if (!object) return nullptr;
            object->OnCreate();
        } else {
            object = std::move(m_CacheObjects.back());
            m_CacheObjects.pop_back();
        }
        object->OnUse(data);
        return object;
    }

    void Cache(Pointer object) {
        if (!object || std::ranges::find(m_CacheObjects, object) != m_CacheObjects.end()) return;
        object->OnRecycle();
        if (Count() < m_Size)
            m_CacheObjects.push_back(std::move(object));
        else
            object->OnRelease();
    }

    int Count() const { return int(m_CacheObjects.size()); }
    int Size() const { return m_Size; }
    void SetSize(int size) {
        m_Size = std::max(0, size);
        ReleaseDownTo(m_Size);
    }
    void Clear() { ReleaseDownTo(0); }

private:
    void ReleaseDownTo(int count) {
        while (Count() > count) {
            Pointer object = std::move(m_CacheObjects.back());
            m_CacheObjects.pop_back();
            object->OnRelease();
        }
    }

    NewDelegate m_NewFunction;
    std::vector<Pointer> m_CacheObjects;
    int m_Size = 0;
};
