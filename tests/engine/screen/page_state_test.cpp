#include "engine/screen/page_state.h"

#include <gtest/gtest.h>

#include <cstring>

#include "engine/services/json.h"

using namespace engine;

namespace {

struct Message {
    Json json;
    std::vector<std::uint32_t> moved;

    explicit Message(const std::string& bytes) {
        std::uint32_t length;
        std::memcpy(&length, bytes.data() + 4, 4);
        json = Json::Parse(bytes.substr(16, length));
        for (std::size_t at = 16 + length; at < bytes.size();) {
            std::uint32_t id;
            std::memcpy(&id, bytes.data() + at, 4);
            moved.push_back(id & ~(1u << 31));
            at += 4 + 4 * (id >> 31 ? 6 : 11);
            EXPECT_LE(at, bytes.size());
        }
    }
};

LookText Text(const char* json) { return std::make_shared<const std::string>(json); }

TEST(PageStates, SendOnlyTheDifference) {
    PageState page;
    FrameData frame;
    frame.settings = {{"size", Text("[800,600]")}};
    frame.clips = {{7, Text(R"({"rect":[]})")}};
    frame.pieces = {{{1, Text(R"({"kind":"mesh"})")}, {}}, {{2, Text(R"({"kind":"light"})")}, {}}};
    frame.elements = {{{1, Text(R"({"kind":"box"})")}, {}}};
    Message first(page.Update(frame));
    EXPECT_TRUE(first.json.Find("reset"));
    EXPECT_EQ(first.json.At("pieces").Fields().size(), 2u);
    EXPECT_EQ(first.json.At("drawn").Items().size(), 1u);
    EXPECT_EQ(first.moved, (std::vector<std::uint32_t>{1, 2, 1}));

    frame.settings[0].second = Text("[800,600]");  // written again, but equal
    frame.clips[0].look = Text(R"({"rect":[]})");
    Message same(page.Update(frame));
    EXPECT_TRUE(same.json.Fields().empty());
    EXPECT_TRUE(same.moved.empty());

    frame.pieces[1].place[0] = 5;
    frame.pieces[0].look = Text(R"({"kind":"ribbon"})");
    Message changed(page.Update(frame));
    EXPECT_EQ(changed.moved, std::vector<std::uint32_t>{2});
    EXPECT_EQ(changed.json.Dump(), R"({"pieces":{"1":{"kind":"ribbon"}}})");

    frame.pieces.erase(frame.pieces.begin());
    frame.elements.clear();
    frame.clips.clear();
    EXPECT_EQ(Message(page.Update(frame)).json.Dump(),
              R"({"clips":{"7":null},"drawn":[],"elements":{"1":null},"pieces":{"1":null}})");
    EXPECT_EQ(Message(PageState().Update(frame)).json.At("pieces").Fields().size(), 1u);  // another page
}

// Or two pages on one desk would play everything twice.
TEST(PageStates, SendSoundsToThePageInUse) {
    PageState desk(1), phone(2);
    FrameData frame;
    frame.sounds = {{7, Text(R"({"name":"bell"})")}};
    frame.pageInUse = 1;
    EXPECT_TRUE(Message(desk.Update(frame)).json.Find("sounds"));
    EXPECT_FALSE(Message(phone.Update(frame)).json.Find("sounds"));
    frame.pageInUse = 2;
    EXPECT_EQ(Message(desk.Update(frame)).json.Dump(), R"({"sounds":{"7":null}})");
    EXPECT_TRUE(Message(phone.Update(frame)).json.Find("sounds"));
}

}  // namespace
