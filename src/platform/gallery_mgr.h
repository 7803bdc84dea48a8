#pragma once
#include "core/singleton_component.h"

// The photo picker. The host answers to its object, "ThirdPartyObj".
class GalleryMgr : public VRN_SingletonComponent<GalleryMgr> {
public:
    void Init() override {}
};
