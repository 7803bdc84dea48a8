#include "engine/objects/class.h"
#include "features/social/chat_data.h"
#include "features/social/friend_data.h"
#include "features/social/guild_data.h"
#include "features/social/mail_data_mgr.h"
#include "features/social/team_data.h"

void RegisterSocial(engine::Registry& registry) {
    registry.Begin<ChatData>("ChatData");
    registry.Begin<FriendData>("FriendData");
    registry.Begin<GuildData>("GuildData");
    registry.Begin<MailDataMgr>("MailDataMgr");
    registry.Begin<TeamData>("TeamData");
}
