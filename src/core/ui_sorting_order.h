#pragma once
#include "engine/objects/object.h"

// Sets the place of its object in the drawing order. `OnBegin` applies it in the first frame.
class VRN_UISortingOrder : public engine::Component {
public:
    static VRN_UISortingOrder* Get(engine::SceneObject& object) { return object.GetOrAdd<VRN_UISortingOrder>(); }
    // Sets the order of all components of this class at and below the object, except on inactive objects. With
    // `same`, each gets `order`. Otherwise the lowest one gets it, and the others keep their distance to it.
    // Afterwards they order renderers and particles instead of a canvas. An `order` below 1 changes nothing.
    static void SetOrderBelow(engine::SceneObject& object, int order, bool same);

    void SetOrder(int order, bool isUI);
    void SetOrder();
    void OnBegin() override { SetOrder(); }

    int m_Order = 0;
    bool m_IsUI = true;  // true: orders the object's own canvas; false: all that is drawn at and below it

    static void Describe(engine::Class<VRN_UISortingOrder>& c);
};
