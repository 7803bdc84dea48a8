#pragma once
#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

#include "engine/objects/value.h"

// What a recycling pool holds.
class VRN_RecycleObject : public engine::Shared {
public:
    virtual void OnCreate() {}                   // once, when the pool made it
    virtual void OnUse(const engine::Value&) {}  // each time it is handed out
    virtual void OnRecycle() {}                  // each time it comes back
    virtual void OnRelease() {}                  // the pool is full or cleared and forgets it
};

// Keeps a bounded number of idle objects; the one that came back last goes out first. No lock: one pool belongs to
// one thread, or to whoever holds its owner's lock.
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
