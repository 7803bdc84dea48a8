#pragma once
#include <limits>
#include <memory>
#include <vector>

#include "engine/objects/reuse.h"

// Lends copies of one template.
template <class T>
class ITemplatePool {
public:
    virtual ~ITemplatePool() = default;
    virtual int UnrecycledTemplateCount() const = 0;  // copies in use
    virtual int AvailableTemplateCount() const = 0;   // idle copies in the pool
    virtual int AvailableTemplateCountMaximum() const = 0;
    // Returns a copy, or null. The caller gives each copy back once, with `RecycleTemplateInstance`.
    virtual T* ObtainTemplateInstance() = 0;
    // Returns false when the pool doesn't keep the copy, because it is full.
    virtual bool RecycleTemplateInstance(T* instance) = 0;
};

// The object that a pool copies: a template, which stays loaded as long as the pool exists, or an object of a
// scene.
struct PoolModel {
    PoolModel(std::nullptr_t) {}
    PoolModel(engine::SceneObject* live) : object(live) {}
    PoolModel(std::shared_ptr<engine::Template> loaded)
        : object(loaded ? loaded->Root() : nullptr), keep(std::move(loaded)) {}

    engine::Ref<engine::SceneObject> object;
    std::shared_ptr<engine::Template> keep;
};

// Keeps idle copies, so that obtaining one is fast. The maximum limits the idle copies, not those in use: an empty
// pool creates up to `growth` new copies, and a full pool doesn't keep returned ones. Derived classes decide what
// happens to a copy at each step.
template <class T>
class VRN_TemplatePoolBase : public ITemplatePool<T> {
public:
    int UnrecycledTemplateCount() const override { return m_Unrecycled; }
    int AvailableTemplateCount() const override { return int(_availableInstances.size()); }
    int AvailableTemplateCountMaximum() const override { return m_Maximum; }
    // Returns the number of requested copies, including those that the maximum prevented.
    int GetPoolCount() const { return m_PoolCount; }

    T* ObtainTemplateInstance() override;
    bool RecycleTemplateInstance(T* instance) override;

protected:
    // Creates no copies: the constructor of the derived class must create the `initialSize` copies, because its
    // `OnHandle…` functions can't be called before.
    VRN_TemplatePoolBase(PoolModel objectToCopy, engine::SceneObject* parent, int initialSize, int growth,
                         int availableItemsMaximum);
    void BatchAllocatePoolItems(int count);

    virtual void OnHandleAllocateTemplate(T* instance) = 0;
    virtual void OnHandleObtainTemplate(T* instance) = 0;
    virtual void OnHandleRecycleTemplate(T* instance) = 0;

private:
    T* AllocatePoolItem();
    T* RetrieveLastItemAndRemoveIt();

    std::vector<engine::Ref<T>> _availableInstances;  // the last copy is used first
    PoolModel _objectToCopy;
    int _growth;
    engine::Ref<engine::SceneObject> _parent;
    int m_PoolCount;
    int m_Unrecycled = 0;
    int m_Maximum;
};

// A pool whose copies are active only while they are in use.
class VRN_SceneObjectPool final : public VRN_TemplatePoolBase<engine::SceneObject> {
public:
    VRN_SceneObjectPool(PoolModel objectToCopy, engine::SceneObject* parent, int initialSize = 0, int growth = 1,
                        int availableItemsMaximum = std::numeric_limits<int>::max());

private:
    void OnHandleAllocateTemplate(engine::SceneObject* instance) override { instance->SetActive(false); }
    void OnHandleObtainTemplate(engine::SceneObject* instance) override { instance->SetActive(true); }
    void OnHandleRecycleTemplate(engine::SceneObject* instance) override { engine::Strip(*instance); }
};

struct VRN_TemplatePoolUtils {
    // Attaches `child` to `parent`, at the same position and in the same layer. Without a parent, moves the child
    // to the origin of the scene.
    static void AddChild(engine::SceneObject* parent, engine::SceneObject* child);
    static void ResetTransform(engine::Node* t);
};
