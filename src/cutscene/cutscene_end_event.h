#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "engine/show/camera.h"
#include "engine/show/timeline.h"

// A component on the root of a cutscene. It reports the end of the cutscene, and records what the clips change, so
// that a broken-off cutscene can undo it.
class CutsceneEndEvent : public engine::Component {
public:
    engine::Ref<engine::Timeline> timelinePlayer;  // null until `OnBegin`
    engine::DelegateList<engine::Timeline*> playbackFinished;
    void PlayFinished() { playbackFinished(timelinePlayer.Get()); }
    // The cutscene has reached its end clip. It ends after all clips of this frame: one that starts together with
    // the end clip may suspend auto-fight.
    bool isOver = false;

    // ---- for clips. `GiveBack` undoes their changes when the cutscene is broken off.
    void SetMask(engine::Camera& camera, std::uint32_t mask, bool comesBack);
    void ReturnMask(engine::Camera& camera);  // restores the mask from before the first change with `comesBack`
    void ReturnMasks();                       // does the same for all cameras
    std::vector<std::string> panels;          // panels that the clips have opened
    void ClosePanel(std::string panel);       // does nothing unless a clip has opened it
    bool hidesShadows = false;
    bool stopsQuests = false;
    std::uint64_t jumpedIn = 0;  // number of the frame in which a panel last moved the playhead
    void GiveBack();

    // Names and bars follow the main camera, so they are hidden while the cutscene uses a camera of its own. They
    // return when the cutscene's object, and with it the camera, is destroyed.
    void HideBars();
    void ReturnBars();

    void OnBegin() override { timelinePlayer = Get<engine::Timeline>(); }
    void OnTick() override;
    void OnLateTick() override {
        if (isOver) PlayFinished();
    }
    void OnDeactivate() override;

    static void Describe(engine::Class<CutsceneEndEvent>& c);

private:
    struct Mask {
        engine::Ref<engine::Camera> camera;
        std::uint32_t before;
        std::optional<std::uint32_t> back;
    };
    std::vector<Mask> masks_;
    bool hidesBars_ = false;
};
