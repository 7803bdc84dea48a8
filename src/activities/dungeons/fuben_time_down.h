#pragma once
#include <memory>
#include <vector>

#include "core/event_mgr.h"
#include "engine/objects/object.h"

struct MsgData_sSceneObjectEnterMonster;

// Fires an event for each step of the countdown 3, 2, 1, 0 before a dungeon fight, and another one each second,
// for timers that scripts show. It belongs to a scene, which the next dungeon may use, too, such as the next floor
// of a tower. Then the countdown begins again.
class FubenTimeDown : public engine::Component {
public:
    static inline engine::Ref<FubenTimeDown> instance;  // the latest instance

    int delTime = 3;      // the next number of the countdown
    bool bStart = false;  // set by scripts when the fight starts: from then on monsters appear at once
    std::vector<std::shared_ptr<MsgData_sSceneObjectEnterMonster>> list;  // only used by scripts

    void OnWake() override { instance = this; }
    void OnBegin() override;
    void OnDeactivate() override;
    void LoadModel(const std::shared_ptr<MsgData_sSceneObjectEnterMonster>& monster);
    void LoadMonsterLate();
    void RefreshTimeDataUpdate();

    static void Describe(engine::Class<FubenTimeDown>& c);

private:
    void CountDown();
    void OnNextFight();
    void OnMapReady();

    Listeners events_;
};
