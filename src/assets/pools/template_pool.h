#pragma once
#include <limits>
#include <memory>
#include <vector>

#include "engine/object.h"

// What a pool copies: a loaded template, which it keeps, or an object of a scene.
struct PoolModel {
    PoolModel(std::nullptr_t) {}
    PoolModel(engine::SceneObject* live) : object(live) {}
    PoolModel(std::shared_ptr<engine::Template> loaded)
        : object(loaded ? loaded->Root() : nullptr), keep(std::move(loaded)) {}

    engine::Ref<engine::SceneObject> object;
    std::shared_ptr<engine::Template> keep;
};

// Keeps ready copies of one template, so that taking one costs no copying. It bounds what lies idle, not what is
// out: a dry pool makes `growth` copies more, and one that is full lets go of what comes back.
class VRN_SceneObjectPool {
public:
    VRN_SceneObjectPool(PoolModel objectToCopy, engine::SceneObject* parent, int initialSize = 0, int growth = 1,
                        int availableItemsMaximum = std::numeric_limits<int>::max());

    // An active copy, or none. Each one goes back once.
    engine::SceneObject* ObtainTemplateInstance();
    void RecycleTemplateInstance(engine::SceneObject* instance);

    int UnrecycledTemplateCount() const { return m_Unrecycled; }  // given out and not yet given back
    int AvailableTemplateCount() const { return int(_availableInstances.size()); }
    int AvailableTemplateCountMaximum() const { return m_Maximum; }
    int GetPoolCount() const { return m_PoolCount; }  // copies asked for, also those that the maximum forbade

private:
    engine::SceneObject* AllocatePoolItem();
    void BatchAllocatePoolItems(int count);
    engine::SceneObject* RetrieveLastItemAndRemoveIt();

    std::vector<engine::Ref<engine::SceneObject>> _availableInstances;  // the last one goes out first
    PoolModel _objectToCopy;
    int _growth;
    engine::Ref<engine::SceneObject> _parent;
    int m_PoolCount;
    int m_Unrecycled = 0;
    int m_Maximum;
};
