#pragma once
#include "engine/objects/object.h"

// Gives what is drawn below its object a place in the drawing order, from its first frame on.
class VRN_UISortingOrder : public engine::Component {
public:
    static VRN_UISortingOrder* Get(engine::SceneObject& object) { return object.GetOrAdd<VRN_UISortingOrder>(); }
    // All of them below the object: each gets `order`, or the lowest one does and the others keep their distance.
    // They draw renderers then. An order below 1 changes nothing.
    static void SetOrderBelow(engine::SceneObject& object, int order, bool same);

    void SetOrder(int order, bool isUI);
    void SetOrder();
    void OnBegin() override { SetOrder(); }

    int m_Order = 0;
    bool m_IsUI = true;  // the object's own canvas; else all renderers

    static void Describe(engine::Class<VRN_UISortingOrder>& c);
};
