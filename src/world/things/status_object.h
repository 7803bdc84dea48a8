#pragma once
#include "engine/objects/object.h"

// A statue: a player's model on a seat.
class StatusObject : public engine::Component {
public:
    int m_ConfigID = 0;

    void Init(int configId);
    void ShowModel(int modelId, int fashionWeapon, int shenbing, int weapon, int wing, int job);
    engine::SceneObject* MdodelGo() const { return m_ModelGo.Get(); }

    static void Describe(engine::Class<StatusObject>& c);

private:
    engine::Ref<engine::SceneObject> m_ModelGo;  // null when the last call showed nothing new
    engine::Ref<engine::SceneObject> figure_;    // stands on the seat until another one replaces it
};
