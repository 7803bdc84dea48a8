// sources: src/messages/!(bindings_*|message_registry).cpp
// Reads any record from any bytes. The record must reject the bytes, or write back exactly what it has read.
#include <algorithm>
#include <cstdlib>
#include <memory>
#include <stdexcept>

#include "messages/account.h"
#include "messages/appearance.h"
#include "messages/bounty_quests.h"
#include "messages/chat.h"
#include "messages/daily_quests.h"
#include "messages/dungeons.h"
#include "messages/equipment.h"
#include "messages/frames.h"
#include "messages/friends.h"
#include "messages/growth.h"
#include "messages/guild_alliances.h"
#include "messages/guilds.h"
#include "messages/items.h"
#include "messages/magic_keys.h"
#include "messages/other_players.h"
#include "messages/quests.h"
#include "messages/resource_dungeons.h"
#include "messages/scene.h"
#include "messages/secret_dungeons.h"
#include "messages/skills.h"
#include "messages/teams.h"

namespace {

template <class T>
MsgData* Create() {
    return new T;
}
constexpr MsgData* (*kRecords[])() = {
#define RECORD(Name, ...) Create<Name>,
#define RECORDS "messages/all.def"
#include "messages/each.inc"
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
