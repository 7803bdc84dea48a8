#include "assets/pools/effect_pools.h"

#include "assets/pools/scene_object_pool_mgr.h"
#include "core/core_entry.h"

using engine::Node;
using engine::SceneObject;

void VRN_EffectAttachPool::Init(Node* attachObj, float destoryTime, bool isSyncTransform) {
    Start(attachObj, destoryTime, isSyncTransform, isSyncTransform);
}
void VRN_EffectAttachPool::InitRemain(Node* attachObj, float destoryTime, bool isSyncTransform) {
    Start(attachObj, destoryTime, isSyncTransform, true);
}

void VRN_EffectAttachPool::Start(Node* attachObj, float destoryTime, bool isSyncTransform, bool turn) {
    if (attachObj) {
        m_attachObject = attachObj;
        m_isSyncTransform = isSyncTransform;
        node()->SetPosition(attachObj->position());
        node()->SetRotation(turn ? attachObj->rotation() : engine::Quat(1, 0, 0, 0));
    }
    CancelCalls<&VRN_EffectAttachPool::AutoDestoryObject>();
    if (destoryTime != kStays) Call<&VRN_EffectAttachPool::AutoDestoryObject>(destoryTime);
}

void VRN_EffectAttachPool::OnLateTick() {
    if (!m_isSyncTransform || !m_attachObject.IsSet()) return;
    if (!m_attachObject) return DestoryObject();
    node()->SetPosition(m_attachObject->position() + m_offset);
    if (m_followRotation) node()->SetRotation(m_attachObject->rotation());
}

void VRN_EffectAttachPool::DestoryObject() { CoreEntry::gGameObjPoolMgr()->Destroy(object()); }

void VRN_EffectAttachPool::AutoDestoryObject() {
    CancelCalls<&VRN_EffectAttachPool::AutoDestoryObject>();
    DestoryObject();
}

VRN_EffectAttachPool* PlayEffectAt(const std::string& path, engine::Vec3 position, float seconds) {
    engine::SceneObject* made = CoreEntry::gGameObjPoolMgr()->Instantiate(path);
    if (!made) return nullptr;
    made->node()->SetPosition(position);
    auto* effect = made->GetOrAdd<VRN_EffectAttachPool>();
    effect->Init(nullptr, seconds, false);
    return effect;
}

void VRN_EffectDestroyPool::Init(engine::Vec3 pos, float destoryTime) {
    node()->SetPosition(pos);
    Call<&VRN_EffectDestroyPool::AutoDestory>(destoryTime);
}

void VRN_EffectDestroyPool::AutoDestory() {
    CancelCalls<&VRN_EffectDestroyPool::AutoDestory>();
    CoreEntry::gGameObjPoolMgr()->Destroy(object());
}

void VRN_TrailRenderPool::OnWake() {
    tranOld = node()->Children();
    tranNew.resize(tranOld.size());
    for (auto& child : tranOld) child->Owner()->SetActive(false);
}

void VRN_TrailRenderPool::OnActivate() {
    for (auto& copy : tranNew) engine::DestroyNow(copy.Get());
    for (std::size_t i = 0; i < tranOld.size(); ++i) {
        if (!tranOld[i]) continue;
        Node* model = tranOld[i].Get();
        tranNew[i] =
            engine::Instantiate(model->Owner(), {.parent = model->Parent(), .keepWorld = true, .active = true});
    }
}
