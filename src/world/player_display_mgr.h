#pragma once
#include "engine/object.h"

// Chooses which other players are shown.
class VRN_PlayerDisplayMgr : public engine::Component {
public:
    // How many stay visible within which radius, and how many of them show models and effects within which.
    static inline int MAX_VISIBLE_NUM = 30;
    static inline int MAX_VISIBLE_RADUIS = 30;
    static inline int MAX_SHOW_NUM = 10;
    static inline int MAX_SHOW_RADUIS = 8;
};
