#pragma once
#include "engine/objects/object.h"

// Gives what is drawn below its object a place in the drawing order.
class VRN_UISortingOrder : public engine::Component {
public:
    static void Describe(engine::Class<VRN_UISortingOrder>& c);
    void SetOrder(int order, bool isUI);  // renderers, or with `isUI` the object's own canvas

    int m_Order = 0;
    bool m_IsUI = false;
};
