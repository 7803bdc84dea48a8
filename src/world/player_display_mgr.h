#pragma once
#include <vector>

#include "core/event_mgr.h"
#include "engine/objects/object.h"

class VRN_COtherPlayer;

// Chooses which other players are shown, so that a crowd doesn't hide the fight: `gPlayerDisplayerMgr()`.
class VRN_PlayerDisplayMgr : public engine::Component {
public:
    // How many stay visible within which radius, and how many of them show models and effects within which. The
    // quality settings change them.
    static inline int MAX_VISIBLE_NUM = 30;
    static inline int MAX_VISIBLE_RADUIS = 30;
    static inline int MAX_SHOW_NUM = 10;
    static inline int MAX_SHOW_RADUIS = 8;

    void OnBegin() override;
    void OnTick() override;
    void RefreshPlayers();           // where players fight: the nearest ones
    void RefreshPlayersInWildMap();  // elsewhere: all or none, as the player wishes

private:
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
