#include "assets/pools/template_pool.h"

#include <algorithm>
#include <stdexcept>

#include "engine/log.h"

using engine::SceneObject;

VRN_SceneObjectPool::VRN_SceneObjectPool(PoolModel objectToCopy, SceneObject* parent, int initialSize, int growth,
                                         int availableItemsMaximum)
    : _objectToCopy(std::move(objectToCopy)),
      _growth(growth),
      _parent(parent),
      m_PoolCount(initialSize),
      m_Maximum(availableItemsMaximum) {
    if (growth < 1) throw std::out_of_range("growth must be greater than 0!");
    if (availableItemsMaximum < 0) throw std::out_of_range("availableItemsMaximum must be at least 0!");
    BatchAllocatePoolItems(initialSize);
}

SceneObject* VRN_SceneObjectPool::AllocatePoolItem() {
    if (!_objectToCopy.object) return nullptr;
    SceneObject* copy = engine::Instantiate(_objectToCopy.object.Get(),
                                            {.position = engine::Vec3(0), .rotation = engine::Quat(1, 0, 0, 0)});
    copy->SetActive(false);
    if (_parent) copy->node()->SetParent(_parent->node());
    return copy;
}

void VRN_SceneObjectPool::BatchAllocatePoolItems(int count) {
    count = std::min(count, m_Maximum - AvailableTemplateCount());
    for (int i = 0; i < count; ++i)
        if (SceneObject* copy = AllocatePoolItem()) _availableInstances.push_back(copy);
}

SceneObject* VRN_SceneObjectPool::RetrieveLastItemAndRemoveIt() {
    if (_availableInstances.empty()) return nullptr;
    SceneObject* last = _availableInstances.back().Get();  // none when others destroyed it
    _availableInstances.pop_back();
    return last;
}

SceneObject* VRN_SceneObjectPool::ObtainTemplateInstance() {
    SceneObject* instance;
    if (!_availableInstances.empty()) {
        instance = RetrieveLastItemAndRemoveIt();
        if (!instance) return nullptr;
    } else {
        if (_growth == 1 || m_Maximum == 0) {
            instance = AllocatePoolItem();
        } else {
            BatchAllocatePoolItems(_growth);
            instance = RetrieveLastItemAndRemoveIt();
        }
        if (!instance) return nullptr;
        engine::LogInfo(
            engine::Format("VRN_SceneObjectPool<SceneObject> was exhausted, with {0} items not yet "
                           "recycled.  Allocated {1} more.",
                           m_Unrecycled, _growth));
        m_PoolCount += _growth;
    }
    ++m_Unrecycled;
    instance->SetActive(true);
    return instance;
}

void VRN_SceneObjectPool::RecycleTemplateInstance(SceneObject* instance) {
    if (!instance) throw std::invalid_argument("Cannot recycle null item!");
    instance->SetActive(false);
    if (AvailableTemplateCount() < m_Maximum) _availableInstances.push_back(instance);
    if (--m_Unrecycled < 0) engine::LogInfo("More items recycled than obtained");
}
