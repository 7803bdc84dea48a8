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

// An actor, or another object that the server places in a scene.
class CEntity : public engine::Component {
public:
    std::int64_t serverID = 0;
    int m_resID = 0;  // id of the model's row, and of the pool that takes the model back
    int m_ConfigID = 0;
    int m_nEntity = 0;  // the client's own id
    ActorType m_ActorType = AT_NONE;
    int m_shadowType = 1;  // 0: no shadow
    std::string m_strEnterAction = "default";
    engine::Vec3 m_CurveMovePos{0};  // where a dash that the server has reported ends
    bool m_IsSimple = false;         // uses the simple model, for maps on which players fight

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
    // Returns the model to its pool, which destroys this component. An override calls this function at its end.
    virtual void RecycleObj();

    engine::Vec3 GetPosition() const { return node()->position(); }
    void SetPosition(float x, float z);  // at the height of the ground
    void SetPosition(engine::Vec3 position);
    void HideBlobShadow();
    void ShowBlobShadow();
    void StealthSelf(bool bStealth);  // makes it half transparent, or opaque again
    // Change the skinned meshes only. An empty `shader` or `key` leaves the shader or the value unchanged.
    void SetMaterialShader(const std::string& shader, const std::string& key, float value);
    void SetMaterialColor(const std::string& shader, const std::string& key, engine::Color color);

    static void Describe(engine::Class<CEntity>& c);
};
