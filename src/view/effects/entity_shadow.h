#pragma once
#include "engine/objects/object.h"

class CEntity;

// The shadow of an entity, on its object: none, a dark spot on the ground or, for the main player, one that is
// projected. The quality of the picture decides; spots and projectors are borrowed from the pool of effects.
class EntityShadow : public engine::Component {
public:
    void Init(CEntity* entity, int type);  // the type doesn't matter
    void ShowShadow();
    void HideShadow();
    void ShowNorShadow();
    void HideNorShadow() { GiveBack(blob); }
    void ShowProShadow();
    void HideProShadow() { GiveBack(shadowPro); }
    void ChangeShow(int type);      // the quality may have changed
    void SetActive(bool isActive);  // keeps what it borrowed
    bool IsShown() const { return blob || shadowPro; }
    engine::SceneObject* Projector() const { return shadowPro.Get(); }

    static void Describe(engine::Class<EntityShadow>& c);

private:
    enum Kind : int { None = 0, Blob = 1, Projected = 2 };
    static int KindNow();
    void GiveBack(engine::Ref<engine::SceneObject>& shadow);

    engine::Ref<engine::SceneObject> blob, shadowPro;
    int shadowType = Blob;
    engine::Ref<CEntity> m_entity;
};
