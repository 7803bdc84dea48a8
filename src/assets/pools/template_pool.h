#pragma once
#include <limits>
#include <memory>
#include <vector>

#include "engine/objects/object.h"

// Hands out copies of one template and takes them back.
template <class T>
class ITemplatePool {
public:
    virtual ~ITemplatePool() = default;
    virtual int UnrecycledTemplateCount() const = 0;  // given out and not yet given back
    virtual int AvailableTemplateCount() const = 0;   // idle
    virtual int AvailableTemplateCountMaximum() const = 0;
    virtual T* ObtainTemplateInstance() = 0;  // a copy, or none; each one goes back once
    virtual void RecycleTemplateInstance(T* instance) = 0;
};

// What a pool copies: a loaded template, which it keeps, or an object of a scene.
struct PoolModel {
    PoolModel(std::nullptr_t) {}
    PoolModel(engine::SceneObject* live) : object(live) {}
    PoolModel(std::shared_ptr<engine::Template> loaded)
        : object(loaded ? loaded->Root() : nullptr), keep(std::move(loaded)) {}

    engine::Ref<engine::SceneObject> object;
    std::shared_ptr<engine::Template> keep;
};

// Keeps ready copies, so that taking one costs no copying. It bounds what lies idle, not what is out: a dry pool
// makes `growth` copies more, and one that is full lets go of what comes back. What happens to a copy at each step
// is the derived class's affair.
template <class T>
class VRN_TemplatePoolBase : public ITemplatePool<T> {
public:
    int UnrecycledTemplateCount() const override { return m_Unrecycled; }
    int AvailableTemplateCount() const override { return int(_availableInstances.size()); }
    int AvailableTemplateCountMaximum() const override { return m_Maximum; }
    int GetPoolCount() const { return m_PoolCount; }  // copies asked for, also those that the maximum forbade

    T* ObtainTemplateInstance() override;
    void RecycleTemplateInstance(T* instance) override;

protected:
    // The derived constructor then makes the `initialSize` copies: before it runs there is nobody to handle them.
    VRN_TemplatePoolBase(PoolModel objectToCopy, engine::SceneObject* parent, int initialSize, int growth,
                         int availableItemsMaximum);
    void BatchAllocatePoolItems(int count);
    const T* Model() const { return _objectToCopy.object.Get(); }

    virtual void OnHandleAllocateTemplate(T* instance) = 0;
    virtual void OnHandleObtainTemplate(T* instance) = 0;
    virtual void OnHandleRecycleTemplate(T* instance) = 0;

private:
    T* AllocatePoolItem();
    T* RetrieveLastItemAndRemoveIt();

    std::vector<engine::Ref<T>> _availableInstances;  // the last one goes out first
    PoolModel _objectToCopy;
    int _growth;
    engine::Ref<engine::SceneObject> _parent;
    int m_PoolCount;
    int m_Unrecycled = 0;
    int m_Maximum;
};

// Its copies are active while they are out.
class VRN_SceneObjectPool final : public VRN_TemplatePoolBase<engine::SceneObject> {
public:
    VRN_SceneObjectPool(PoolModel objectToCopy, engine::SceneObject* parent, int initialSize = 0, int growth = 1,
                        int availableItemsMaximum = std::numeric_limits<int>::max());

private:
    void OnHandleAllocateTemplate(engine::SceneObject* instance) override { instance->SetActive(false); }
    void OnHandleObtainTemplate(engine::SceneObject* instance) override;
    void OnHandleRecycleTemplate(engine::SceneObject* instance) override { instance->SetActive(false); }
};

// Layers and tags as the model has them: whoever marks an actor also marks what hangs on it.
void TakeMarks(engine::SceneObject& copy, const engine::SceneObject& model);

struct VRN_TemplatePoolUtils {
    // At the parent's place and in its layer; without a parent at the origin of the scene.
    static void AddChild(engine::SceneObject* parent, engine::SceneObject* child);
    static void ResetTransform(engine::Node* t);
};
