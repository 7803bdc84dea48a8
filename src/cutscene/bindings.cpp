#include "cutscene/sound_mgr.h"
#include "engine/class.h"

void RegisterCutscene(engine::Registry& registry) {
    registry.Begin<SoundMgr>("SoundMgr")
        .Base<engine::Component>()
        .StaticProperty(
            "Volume", [] { return engine::Audio::Volume; }, &SoundMgr::SetVolume);
}
