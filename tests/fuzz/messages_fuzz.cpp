// sources: src/net/field_codec.cpp src/net/messages/*.cpp
// Any record from any bytes: it may refuse them, else it must write back exactly what it read.
#include <algorithm>
#include <cstdlib>
#include <memory>
#include <stdexcept>

#include "net/messages/account.h"
#include "net/messages/appearance.h"
#include "net/messages/bounty_quests.h"
#include "net/messages/chat.h"
#include "net/messages/daily_quests.h"
#include "net/messages/dungeons.h"
#include "net/messages/equipment.h"
#include "net/messages/frames.h"
#include "net/messages/friends.h"
#include "net/messages/growth.h"
#include "net/messages/guild_alliances.h"
#include "net/messages/guilds.h"
#include "net/messages/items.h"
#include "net/messages/magic_keys.h"
#include "net/messages/other_players.h"
#include "net/messages/quests.h"
#include "net/messages/resource_dungeons.h"
#include "net/messages/scene.h"
#include "net/messages/secret_dungeons.h"
#include "net/messages/skills.h"
#include "net/messages/teams.h"

namespace {

template <class T>
MsgData* Create() {
    return new T;
}
constexpr MsgData* (*kRecords[])() = {
#define RECORD(Name, ...) Create<Name>,
#define RECORDS "net/messages/all.def"
#include "net/messages/each.inc"
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    if (size < 2) return 0;
    const std::unique_ptr<MsgData> record(kRecords[(data[0] | data[1] << 8) % std::size(kRecords)]());
    const std::span<const u8> body(data + 2, size - 2);
    NetReadBuffer in;
    in.Init(body, 0, static_cast<i32>(body.size()));
    try {
        record->unpack(in);
    } catch (const std::out_of_range&) {
        return 0;
    }
    if (in.pos > NetWriteBuffer::kSize) return 0;
    NetWriteBuffer out;
    record->pack(out);
    const auto written = out.Body();
    if (!std::equal(written.begin(), written.end(), body.begin(), body.begin() + in.pos)) std::abort();
    return 0;
}
