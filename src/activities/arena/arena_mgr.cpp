#include "activities/arena/arena_mgr.h"

#include "core/core_entry.h"
#include "messages/dungeons.h"
#include "messages/message_ids.h"
#include "net/manager.h"

void ArenaMgr::SendReqArenaInfo() { CoreEntry::netMgr()->send(VRN_NetMsgDef::C_ARENAINFO); }

void ArenaMgr::SendReqArenaList(int type) {
    MsgData_cReqArenaList request;
    request.Type = type;
    CoreEntry::netMgr()->send(request);
}
