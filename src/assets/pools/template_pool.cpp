#include "assets/pools/template_pool.h"

#include <algorithm>
#include <stdexcept>

#include "core/log_mgr.h"
#include "engine/objects/value.h"
#include "engine/services/text.h"

using engine::SceneObject;

template <class T>
VRN_TemplatePoolBase<T>::VRN_TemplatePoolBase(PoolModel objectToCopy, SceneObject* parent, int initialSize,
                                              int growth, int availableItemsMaximum)
    : _objectToCopy(std::move(objectToCopy)),
      _growth(growth),
      _parent(parent),
      m_PoolCount(initialSize),
      m_Maximum(availableItemsMaximum) {
    if (growth < 1) throw std::out_of_range("growth must be greater than 0!");
    if (availableItemsMaximum < 0) throw std::out_of_range("availableItemsMaximum must be at least 0!");
}

template <class T>
T* VRN_TemplatePoolBase<T>::AllocatePoolItem() {
    if (!_objectToCopy.object) return nullptr;
    T* copy = engine::Instantiate(_objectToCopy.object.Get(),
                                  {.position = engine::Vec3(0), .rotation = engine::Quat(1, 0, 0, 0)});
    OnHandleAllocateTemplate(copy);
    if (_parent) copy->node()->SetParent(_parent->node());
    return copy;
}

template <class T>
void VRN_TemplatePoolBase<T>::BatchAllocatePoolItems(int count) {
    count = std::min(count, m_Maximum - AvailableTemplateCount());
    for (int i = 0; i < count; ++i)
        if (T* copy = AllocatePoolItem()) _availableInstances.push_back(copy);
}

template <class T>
T* VRN_TemplatePoolBase<T>::RetrieveLastItemAndRemoveIt() {
    if (_availableInstances.empty()) return nullptr;
    T* last = _availableInstances.back().Get();  // null when it was destroyed elsewhere
    _availableInstances.pop_back();
    if (!last || !_objectToCopy.object) return nullptr;
    engine::Renew(*last, *_objectToCopy.object);
    return last;
}

template <class T>
T* VRN_TemplatePoolBase<T>::ObtainTemplateInstance() {
    const bool dry = _availableInstances.empty();
    T* instance;
    if (dry && (_growth == 1 || m_Maximum == 0)) {
        instance = AllocatePoolItem();
    } else {
        if (dry) BatchAllocatePoolItems(_growth);
        instance = RetrieveLastItemAndRemoveIt();
    }
    if (!instance) return nullptr;
    if (dry) {
        LogMgr::ConsoleLog(engine::Format(
            "{0}<{1}> was exhausted, with {2} items not yet recycled.  Allocated {3} more.",
            engine::ShortTypeName(typeid(*this)), engine::ShortTypeName(typeid(T)), m_Unrecycled, _growth));
        m_PoolCount += _growth;
    }
    OnHandleObtainTemplate(instance);
    ++m_Unrecycled;
    return instance;
}

template <class T>
bool VRN_TemplatePoolBase<T>::RecycleTemplateInstance(T* instance) {
    if (!instance) throw std::invalid_argument("Cannot recycle null item!");
    if (std::ranges::find(_availableInstances, instance) != _availableInstances.end())
        return true;  // it has already been returned
    OnHandleRecycleTemplate(instance);
    const bool hasRoom = AvailableTemplateCount() < m_Maximum;
    if (hasRoom) _availableInstances.push_back(instance);
    if (--m_Unrecycled < 0) LogMgr::ConsoleLog("More items recycled than obtained");
    return hasRoom;
}

template class VRN_TemplatePoolBase<SceneObject>;

VRN_SceneObjectPool::VRN_SceneObjectPool(PoolModel objectToCopy, SceneObject* parent, int initialSize, int growth,
                                         int availableItemsMaximum)
    : VRN_TemplatePoolBase(std::move(objectToCopy), parent, initialSize, growth, availableItemsMaximum) {
    BatchAllocatePoolItems(initialSize);
}

void VRN_TemplatePoolUtils::AddChild(SceneObject* parent, SceneObject* child) {
    if (!child) throw engine::NullReference("the child scene object must not be null");
    child->node()->SetParent(parent ? parent->node() : nullptr);
    ResetTransform(child->node());
    if (parent) child->layer = parent->layer;
}

void VRN_TemplatePoolUtils::ResetTransform(engine::Node* t) {
    t->SetLocalPosition(engine::Vec3(0));
    t->SetLocalRotation(engine::Quat(1, 0, 0, 0));
    t->SetLocalScale(engine::Vec3(1));
}
