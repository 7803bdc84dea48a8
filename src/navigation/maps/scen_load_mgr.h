#pragma once
#include <string>

#include "engine/objects/object.h"

// Lives in the small scene that is shown between two maps, and loads the next one from there.
class VRN_ScenLoadMgr : public engine::Component {
public:
    static void LoadScene(const std::string& strLevel);

    void OnActivate() override;
    void OnRemove() override;  // called when the map's scene replaces this one

    static void Describe(engine::Class<VRN_ScenLoadMgr>& c);

private:
    static inline std::string strNextLevel;
};
