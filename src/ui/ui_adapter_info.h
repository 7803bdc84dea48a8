#pragma once
#include "engine/log.h"
#include "engine/single.h"

// How far notches and rounded corners reach into the screen.
class UIAdapterInfo : public engine::Single<UIAdapterInfo> {
public:
    void InitInfo() { NOT_BUILT(); }
};
