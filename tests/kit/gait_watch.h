#pragma once
#include <map>
#include <string>

#include "engine/objects/object.h"

namespace engine {
class ClipPlayer;
}

namespace kit {

// Looks at every visible model, in maps and in panels, for the rest of the test. Finds those that for half a
// second glide in a standing pose, run on the spot or play no clip, and actors that hang in the air:
//
//     const auto gait = kit::GaitWatch::Begin();
//     Wait(600);
//     EXPECT_EQ(gait->Faults(), "");
class GaitWatch : public engine::Component {
public:
    static engine::Ref<GaitWatch> Begin();
    // One line for each model and kind of fault, with its first time and place.
    std::string Faults() const;

    void OnBegin() override;

private:
    struct Model {
        engine::Vec3 at{0};
        std::string fault;  // "" when the model moves naturally
        int times = 0;      // how often in a row it has shown this fault before
    };
    void Look();
    static std::string FaultOf(engine::ClipPlayer& clips, float metres);

    std::map<int, Model> models_;  // as they were a moment ago, by the numbers of their objects
    std::map<std::string, std::string> faults_;
};

}  // namespace kit
