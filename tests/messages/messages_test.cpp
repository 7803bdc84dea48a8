/*
 * Compares the binary form of the network records with a table of sizes and with bodies written by
 * hand. Two lists come from macro files: `kRecords` holds a factory, a size and the place of the
 * list for each measured record, and `kDeclared` holds the names of the declared ones. The table
 * tests make a body from an entry, read it into a new record, write it again and compare the
 * bytes. The remaining tests cover what a table can't express: nested lists, order of fields, bad
 * counts, the registry and the uniqueness of ids.
 */
#include <gtest/gtest.h>

#include <map>
#include <set>
#include <stdexcept>
#include <string>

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
#include "messages/message_ids.h"
#include "messages/message_registry.h"
#include "messages/other_players.h"
#include "messages/quests.h"
#include "messages/resource_dungeons.h"
#include "messages/scene.h"
#include "messages/secret_dungeons.h"
#include "messages/skills.h"
#include "messages/teams.h"

namespace {

using Bytes = std::vector<u8>;

// A list is the last part of a record: its count begins at `countAt` and reaches to `size`, and
// the elements follow from there.
struct Record {
    const char* name;
    MsgData* (*create)();  // a plain pointer, because 732 shared_ptr types would add minutes of compile time
    int size;              // in bytes, with an empty list
    int countAt = 0;
    int elementSize = 0;  // in bytes; 0 when the record has no list

    // `create` returns a bare owning pointer, so it's wrapped at once.
    std::unique_ptr<MsgData> Make() const { return std::unique_ptr<MsgData>(create()); }

    // Returns a message body in which neighbouring bytes differ, so that misplaced fields are noticed.
    Bytes Body(int elements) const {
        // For example, a record of 4 bytes with 16-byte elements gets 4 + 3 * 16 = 52 bytes for
        // three elements.
        Bytes body(size + elements * elementSize);
        // The values run from 1 to 251, so no byte is 0 and a skipped field can't pass for a
        // default. The period is odd, so it doesn't line up with fields of 2, 4 or 8 bytes.
        for (std::size_t i = 0; i < body.size(); ++i) body[i] = static_cast<u8>(i % 251 + 1);
        if (elementSize > 0) {
            std::fill(body.begin() + countAt, body.begin() + size, u8{0});
            // The count is little-endian. Its other bytes were just cleared, so one assignment
            // works for every width, as long as there are at most 255 elements.
            body[countAt] = static_cast<u8>(elements);
        }
        // Each element ends with the count of an inner list.
        if (name == std::string_view("MsgData_sEquipSuper")) {
            // With a size of 4 and 16-byte elements, the first inner count is at 16 to 19 and the
            // second at 32 to 35. A pattern byte left there would announce inner elements that the
            // body doesn't have.
            for (int i = 1; i <= elements; ++i) std::fill_n(body.begin() + size + i * elementSize - 4, 4, u8{0});
        }
        return body;
    }
};

template <class T>
MsgData* Create() {
    return new T;
}

// A line without a list gives just the name and the size; the other two members then keep their
// default of 0.
constexpr Record kRecords[] = {
#define SIZE(Name, ...) {#Name, Create<Name>, __VA_ARGS__},
#include "message_sizes.def"
#undef SIZE
};

Bytes Pack(const MsgData& record) {
    NetWriteBuffer out;
    record.pack(out);
    return {out.Body().begin(), out.Body().end()};
}

// Unpacks the body and returns the number of bytes read.
i32 Unpack(MsgData& record, const Bytes& body) {
    NetReadBuffer in;
    // Reading starts at 0, so the final position is also the number of bytes read.
    in.Init(body, 0, static_cast<i32>(body.size()));
    record.unpack(in);
    return in.pos;
}

constexpr const char* kDeclared[] = {
#define RECORD(Name, ...) #Name,
#define RECORDS "messages/all.def"
#include "messages/each.inc"
};

TEST(Messages, AllHaveALineInTheTableOfSizes) {
    std::set<std::string> measured;
    // A declared record without a line would otherwise be skipped silently by the tests that loop
    // over the table.
    for (const Record& r : kRecords) measured.insert(r.name);
    for (const char* name : kDeclared)
        EXPECT_TRUE(measured.contains(name)) << name << " needs a line in tests/messages/message_sizes.def";
}

TEST(Messages, HaveTheSizesOfTheProtocol) {
    for (const Record& r : kRecords) EXPECT_EQ(Pack(*r.Make()).size(), static_cast<std::size_t>(r.size)) << r.name;
}

TEST(Messages, WriteTheSameBytesThatTheyRead) {
    for (const Record& r : kRecords) {
        for (int elements = 0; elements <= (r.elementSize > 0 ? 3 : 0); ++elements) {
            SCOPED_TRACE(testing::Message() << r.name << " with " << elements);
            const Bytes body = r.Body(elements);
            Bytes longer = body;
            // The extra byte shows that a record stops at its own end instead of taking all that
            // is left.
            longer.push_back(0xEE);
            const auto record = r.Make();
            EXPECT_EQ(Unpack(*record, longer), static_cast<i32>(body.size()));
            EXPECT_EQ(Pack(*record), body);
            if (body.empty()) continue;
            // With one byte missing, the last field can't be read completely, and reading must
            // fail rather than invent a value.
            const Bytes cut(body.begin(), body.end() - 1);
            EXPECT_THROW(Unpack(*r.Make(), cut), std::out_of_range);
        }
    }
}

TEST(Messages, MayContainNestedLists) {
    MsgData_sEquipSuper equips;
    Bytes body(4 + 16 + 2 * 16);
    // One outer element; its inner count, in the last 4 of its 16 bytes, is 2; and byte 36 is the
    // first of the second inner element, its `uid`.
    body[0] = 1, body[4 + 12] = 2, body[4 + 16 + 16] = 9;
    EXPECT_EQ(Unpack(equips, body), static_cast<i32>(body.size()));
    ASSERT_EQ(equips.items.at(0)->items.size(), 2u);
    EXPECT_EQ(equips.items[0]->items[1]->uid, 9);
    EXPECT_EQ(Pack(equips), body);
}

TEST(Messages, ReadTheirFieldsInOrder) {
    MsgData_sQueryUpdate update;
    Unpack(update, {1, 0, 0, 0, 2, 0, 0, 0, 3, 0, 0, 0, 1, 0, 0, 0, 4, 0, 0, 0, 0xFF, 0xFF, 0xFF, 0xFF});
    EXPECT_EQ(update.id, 1u);
    EXPECT_EQ(update.state, 2);
    EXPECT_EQ(update.flag, 3);
    ASSERT_EQ(update.goalsList.size(), 1u);
    EXPECT_EQ(update.goalsList[0]->goalId, 4);
    EXPECT_EQ(update.goalsList[0]->curCount, -1);

    MsgData_sFrameMsg frame;
    Unpack(frame, {2, 0, 9, 0, 'a', 'b'});
    EXPECT_EQ(frame.packet_count, 9);
    EXPECT_EQ(frame.content, Bytes({'a', 'b'}));
}

TEST(Messages, CheckTheCountsOfLists) {
    // With a signed count below 1, the list stays empty.
    MsgData_sRoleInfo roles;
    // The two bytes are -32768 as a signed number. Just the count is read, and the other three
    // bytes stay in the buffer.
    EXPECT_EQ(Unpack(roles, {0, 0x80, 1, 2, 3}), 2);
    EXPECT_TRUE(roles.Roles.empty());
    MsgData_sVerifyAccount account;
    EXPECT_EQ(Unpack(account, {0xFF, 0xFF, 0xFF, 0xFF, 1}), 4);
    EXPECT_TRUE(account.data.empty());

    // Unsigned counts may be large, but memory is only allocated for elements that the message contains.
    Bytes functions(2 + 2 * 40000);
    // 40000 is 156 * 256 + 64. As a signed 16-bit number it would be negative, and the list would
    // wrongly stay empty.
    functions[0] = 40000 & 255, functions[1] = 40000 >> 8;
    MsgData_sFunctionList list;
    Unpack(list, functions);
    EXPECT_EQ(list.functionList.size(), 40000u);
    // The count is 4294967295, but just 12 bytes follow, so reading must end with an exception
    // before much memory is taken.
    const Bytes huge = {0xFF, 0xFF, 0xFF, 0xFF, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0};
    MsgData_sQueryQuestResult quests;
    EXPECT_THROW(Unpack(quests, huge), std::out_of_range);
    EXPECT_LE(quests.questList.size(), 1u);
    MsgData_cPickUpItem pick;
    EXPECT_THROW(Unpack(pick, huge), std::out_of_range);
    EXPECT_TRUE(pick.IDs.empty());
}

TEST(Messages, WriteAsManyElementsAsTheirCountSays) {
    MsgData_cCastMagic cast;
    cast.TargetList = {1, 2, 3};
    // The count decides, not the length of the list: two of the three ids are written. A count of
    // 4 asks for an element that doesn't exist.
    cast.TargetCount = 2;
    EXPECT_EQ(Pack(cast).size(), 45u + 2 * 8);
    cast.TargetCount = 4;
    EXPECT_THROW(Pack(cast), std::out_of_range);

    MsgData_cChat chat;  // the text is written completely, although `TextSize` is 0
    chat.Text = {'h', 'i'};
    EXPECT_EQ(Pack(chat).size(), 18u);

    MsgData_cEquipSmelt smelt;
    // Count and length agree here, so it's the default element itself that can't be written.
    smelt.list.resize(smelt.count = 1);
    EXPECT_THROW(Pack(smelt), std::invalid_argument);
}

TEST(Messages, RegistryCreatesRecordsByTheirId) {
    std::map<int, MsgFactory> types;
    for (const MsgType& type : GameMsgTypes()) {
        // `emplace` reports false for an id that is already in the map, so two records with one id
        // are noticed.
        EXPECT_TRUE(types.emplace(type.cmd, type.make).second) << type.cmd;
    }
    EXPECT_TRUE(dynamic_cast<MsgData_sAgainstQuestResult*>(types.at(8704)().get()));
    EXPECT_TRUE(dynamic_cast<MsgData_sAgainstQuestSkipResult*>(types.at(8707)().get()));
    EXPECT_FALSE(types.contains(MsgData_sSceneObjectEnterNotify::kRawId));  // a handler reads its bytes
    EXPECT_FALSE(types.contains(MsgData_sItemAdd::kRawId));                 // only scripts read it
}

TEST(Messages, IdsAreDistinct) {
    // Elements of lists have no id of their own, so their macro expands to nothing.
    constexpr std::pair<int, const char*> messages[] = {
#define MESSAGE_ID(Name, Number) {Number, #Name},
#define ELEMENT(...)
#define REQUEST(Name, Id, Number, ...) {Number, #Name},
#define MESSAGE REQUEST
#define UNREGISTERED REQUEST
#include "messages/all.def"
#include "messages/message_ids.def"
#undef MESSAGE_ID
#undef ELEMENT
#undef REQUEST
#undef MESSAGE
#undef UNREGISTERED
    };
    std::map<int, std::string> names;
    for (const auto& [id, name] : messages) {
        // For a duplicate, `emplace` returns the older entry, so that the failure can name both
        // messages.
        const auto [first, isNew] = names.emplace(id, name);
        EXPECT_TRUE(isNew) << first->second << " and " << name << " both have the number " << id;
    }
}

}  // namespace
