#pragma once
#include "engine/objects/single.h"
#include "engine/services/log.h"

// How far notches and rounded corners reach into the screen.
class UIAdapterInfo : public engine::Single<UIAdapterInfo> {
public:
    void InitInfo() { NOT_BUILT(); }
};
