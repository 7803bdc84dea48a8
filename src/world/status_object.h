/*
 * A component that is handed a configuration id through Init.
 */
#pragma once
#include "engine/log.h"
#include "engine/object.h"

// A statue.
class StatusObject : public engine::Component {
public:
    void Init(int /*configId*/) { NOT_BUILT(); }
};
