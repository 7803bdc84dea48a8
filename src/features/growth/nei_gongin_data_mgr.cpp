/*
 * Keeps the lines of the player's inner power by id. The info message replaces each line that it
 * contains, while the answer for an opened node changes one line in place. Lines that a message
 * doesn't mention stay until the clean-up event resets the whole object.
 */
#include "features/growth/nei_gongin_data_mgr.h"

#include "core/game_event.h"
#include "features/model.h"
#include "handlers/front.h"
#include "messages/growth.h"

NeiGonginDataMgr::NeiGonginDataMgr() {
    events_.On(GE_NeiGongInfo, this, &NeiGonginDataMgr::OnNeiGongInfo);
    events_.On(GE_OpenNode, this, &NeiGonginDataMgr::OnOpenNode);
}

void NeiGonginDataMgr::ResisterMsg() { events_.On(GE_CLEANUP_USER_DATA, this, &NeiGonginDataMgr::Forget); }

std::shared_ptr<NeiGonginset> NeiGonginDataMgr::GetInfo(int id) const {
    const auto line = Info.find(id);
    return line == Info.end() ? nullptr : line->second;
}

void NeiGonginDataMgr::UpdateInfo(const MsgData_sNeiGonginset& line) {
    CopySame(line, *(Info[line.id] = std::make_shared<NeiGonginset>()));
}

void NeiGonginDataMgr::OnNeiGongInfo(const MsgData_sNeiGongInfo& info) {
    Each(info.Items, [&](int, const MsgData_sNeiGonginset& line) { UpdateInfo(line); });
}

void NeiGonginDataMgr::OnOpenNode(const MsgData_sOpenNode& answer) {
    if (answer.result != 0) return;
    auto& line = Info[answer.id];
    // The lookup above adds a null entry for an unknown id, which must be filled before the copy.
    if (!line) line = std::make_shared<NeiGonginset>();
    CopySame(answer, *line);
}
