#include "actor/entity.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "engine/renderer.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CEntity::Init(int resID, int configID, std::int64_t serverID, const std::string& strEnterAction, bool isNpc,
                   bool isSimple) {
    NOT_BUILT();
}

void CEntity::HideSelf() { NOT_BUILT(); }

void CEntity::ShowSelf() { NOT_BUILT(); }

void CEntity::RecycleObj() { NOT_BUILT(); }

void CEntity::SetPosition(float x, float z) { NOT_BUILT(); }

void CEntity::SetPosition(engine::Vec3 position) { NOT_BUILT(); }

void CEntity::HideBlobShadow() { NOT_BUILT(); }

void CEntity::ShowBlobShadow() { NOT_BUILT(); }

void CEntity::StealthSelf(bool bStealth) { NOT_BUILT(); }

void CEntity::SetMaterialShader(const std::string& shader, const std::string& key, float value) { NOT_BUILT(); }

void CEntity::SetMaterialColor(const std::string& shader, const std::string& key, engine::Color color) {
    NOT_BUILT();
}
