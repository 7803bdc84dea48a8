#pragma once
#include <string>
#include <vector>

#include "core/actor_type.h"
#include "engine/objects/object.h"

namespace engine {
class Collider;
class MeshRenderer;
class SkinnedRenderer;
}  // namespace engine
class CActorObject;
class EntityShadow;
struct VRN_BehitParam;

// Whatever the server places in a scene under a number of its own. The component stays on its pooled model and is
// initialised anew for each object that the model shows.
class CEntity : public engine::Component {
public:
    static constexpr int kGone = -1;

    std::int64_t serverID = 0;
    int m_resID = 0;  // the key of its model's row, and of the pool that takes the model back
    int m_ConfigID = 0;
    int m_nEntity = 0;  // the client's own id: new with each `Init`, `kGone` once the model has gone back
    ActorType m_ActorType = AT_NONE;
    int m_shadowType = 1;  // 0: none
    std::string m_strEnterAction = "default";
    engine::Vec3 m_CurveMovePos{0};  // where the server says that a moving cast leads
    bool m_IsSimple = false;         // the variant of the model for fights between players

    engine::Ref<EntityShadow> m_blodShadow;
    std::vector<engine::Ref<engine::SkinnedRenderer>> m_allSkinnedMesh;
    std::vector<engine::Ref<engine::MeshRenderer>> m_allMeshRender;

    virtual void Init(int resID, int configID, std::int64_t serverID, const std::string& strEnterAction,
                      bool isNpc = false, bool isSimple = false);
    virtual void UnInit() {}
    virtual void Recover() {}
    virtual void NavigateTo(engine::Vec3) {}
    virtual CActorObject* GetSelTarget() { return nullptr; }
    virtual void DoDamage(int /*hp*/, bool /*bIsMainPlayer*/, const std::shared_ptr<VRN_BehitParam>&) {}
    virtual engine::Vec3 GetBoxColliderSize() { return {0, 0, 0}; }
    virtual engine::Collider* GetCollider() { return nullptr; }
    virtual float GetColliderRadius() { return 0; }
    virtual void SetSpeed(float) {}
    virtual void HideSelf();
    virtual void ShowSelf();
    virtual void ForceToRevive() {}
    virtual void ForceToRebirth() {}
    virtual void RecycleObj();  // gives the model back to its pool

    engine::Vec3 GetPosition() const { return node()->position(); }
    void SetPosition(float x, float z);  // on the ground
    void SetPosition(engine::Vec3 position);
    void HideBlobShadow();
    void ShowBlobShadow();
    void StealthSelf(bool bStealth);  // see-through or not
    // On the skinned meshes only; empty texts leave the shader or the value alone.
    void SetMaterialShader(const std::string& shader, const std::string& key, float value);
    void SetMaterialColor(const std::string& shader, const std::string& key, engine::Color color);

    static void Describe(engine::Class<CEntity>& c);
};
