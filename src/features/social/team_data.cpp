#include "features/social/team_data.h"

#include "core/core_entry.h"
#include "messages/dungeons.h"
#include "messages/teams.h"
#include "net/manager.h"

void TeamData::SendTeamInfoRequest(std::int64_t id) {
    MsgData_cTeamInfo request;
    request.TeamID = id;
    CoreEntry::netMgr()->send(request);
}

void TeamData::SendEnterTeamDungeonRequest(int prepare, int type) {
    MsgData_cEnterDulpPrepare request;
    request.Prepare = prepare;
    request.Type = type;
    CoreEntry::netMgr()->send(request);
}
