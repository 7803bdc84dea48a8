#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "engine/show/camera.h"
#include "engine/show/timeline.h"

// On the root of a cutscene: tells when it is over, and remembers what its clips have taken from the player.
class CutsceneEndEvent : public engine::Component {
public:
    engine::Ref<engine::Timeline> timelinePlayer;  // known from the first frame on
    engine::DelegateList<engine::Timeline*> playbackFinished;
    void PlayFinished() { playbackFinished(timelinePlayer.Get()); }

    // ---- for clips. What `GiveBack` undoes stays when the cutscene reaches its end.
    void SetMask(engine::Camera& camera, std::uint32_t mask, bool comesBack);
    void ReturnMask(engine::Camera& camera);  // to what it was before the first change that comes back
    void ReturnMasks();                       // all that come back
    std::vector<std::string> panels;          // that they have opened
    bool hidesShadows = false;
    std::uint64_t jumpedIn = 0;  // the frame in which a panel last moved the playhead
    void GiveBack();

    void OnBegin() override { timelinePlayer = Get<engine::Timeline>(); }
    void OnTick() override;
    void OnDeactivate() override;

    static void Describe(engine::Class<CutsceneEndEvent>& c);

private:
    struct Mask {
        engine::Ref<engine::Camera> camera;
        std::uint32_t before;
        std::optional<std::uint32_t> back;
    };
    std::vector<Mask> masks_;
};
