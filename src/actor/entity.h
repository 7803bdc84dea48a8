#pragma once
#include <cstdint>

#include "engine/object.h"

// Whatever stands in a scene.
class CEntity : public engine::Component {
public:
    int resid = 0;  // the key of its model's configuration row
    std::int64_t ServerID = 0;
};
