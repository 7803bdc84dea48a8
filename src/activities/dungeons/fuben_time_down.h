#pragma once
#include <memory>
#include <vector>

#include "engine/objects/object.h"

struct MsgData_sSceneObjectEnterMonster;

// Counts 3, 2, 1, 0 at the start of a dungeon's fight, and each second for the timers that the scripts show.
class FubenTimeDown : public engine::Component {
public:
    static inline engine::Ref<FubenTimeDown> instance;  // the one that woke last

    int delTime = 3;      // what it announces next
    bool bStart = false;  // set by the scripts: monsters appear at once
    std::vector<std::shared_ptr<MsgData_sSceneObjectEnterMonster>> list;  // kept for the scripts

    void OnWake() override { instance = this; }
    void OnBegin() override;
    void OnDeactivate() override;
    void LoadModel(const MsgData_sSceneObjectEnterMonster& monster);
    void LoadMonsterLate();
    void RefreshTimeDataUpdate();

    static void Describe(engine::Class<FubenTimeDown>& c);
};
