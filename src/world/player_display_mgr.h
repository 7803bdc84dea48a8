#pragma once
#include "core/event_mgr.h"
#include "engine/objects/object.h"

class VRN_COtherPlayer;

// Chooses which other players are shown, so that a crowd doesn't hide the fight:
// `CoreEntry::gPlayerDisplayerMgr()`.
class VRN_PlayerDisplayMgr : public engine::Component {
public:
    // Limits from the quality settings. On maps where players fight, up to `MAX_SHOW_NUM` players are shown,
    // within the smaller of the two radii. `MAX_VISIBLE_NUM` has no effect.
    static inline int MAX_VISIBLE_NUM = 30;
    static inline int MAX_VISIBLE_RADUIS = 30;
    static inline int MAX_SHOW_NUM = 10;
    static inline int MAX_SHOW_RADUIS = 8;

    void OnBegin() override;
    void OnTick() override;
    void RefreshPlayers();           // on maps where players fight: shows the nearest, or none if switched off
    void RefreshPlayersInWildMap();  // shows all players or none, as set by the local player

private:
    void ShowNearest(engine::Vec3 place);
    void UpdatePets();
    void OnSceneBegin();
    void OnSceneFinish() { isSceneLoad = true; }
    void OnClearData() { isPvPMode = false; }
    void OnEvent();
    void OnSetView();

    bool isPvPMode = false;
    bool isSceneLoad = false;
    double mLastTime = 0;
    Listeners events_;
};
