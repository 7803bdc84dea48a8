#pragma once
#include "engine/objects/object.h"

class CEntity;

// The shadow of an entity. Depending on the graphics quality it is missing, a dark spot on the ground, or, for the
// local player, a projected shadow. The shadow's object is borrowed from the pool of effects. While it is hidden,
// the entity casts no shadow in the light of the map either.
class EntityShadow : public engine::Component {
public:
    void Init(CEntity* entity, int type);  // `type` is ignored: the graphics quality decides
    void ShowShadow();
    void HideShadow();
    void ShowNorShadow();
    void HideNorShadow() { GiveBack(blob); }
    void ShowProShadow();
    void HideProShadow() { GiveBack(shadowPro); }
    void ChangeShow(int type);      // call it when the graphics quality may have changed; `type` is ignored
    void SetActive(bool isActive);  // hides or shows the shadow without returning it to the pool
    void SetSize(float size);       // of the view in which a projected shadow is drawn; kept for the next one
    bool IsShown() const { return blob || shadowPro; }
    engine::SceneObject* Projector() const { return shadowPro.Get(); }

    static void Describe(engine::Class<EntityShadow>& c);

private:
    enum Kind : int { None = 0, Blob = 1, Projected = 2 };
    static int KindNow();
    void LetCast(bool casts);
    void GiveBack(engine::Ref<engine::SceneObject>& shadow);

    bool isShown_ = false;
    engine::Ref<engine::SceneObject> blob, shadowPro;
    int shadowType = Blob;
    float size_ = 4.8f;
    engine::Ref<CEntity> m_entity;
};
