/*
 * Checks the conversions between short codes in chat texts and the rich text that players see.
 * GetSendMessage turns typed codes into images and links, GetParamValue shows one parameter of a
 * notice, and ParseNotice and ParseSpecialNotice put such parameters into whole texts. Names and
 * other values come from script tables, which the fixture replaces by small ones of its own. The
 * last tests draw the line between links that a notice may contain and links smuggled in through
 * its parameters.
 */
#include "features/social/chat_markup.h"
#include "features/social/numbers.h"

#include <ctime>

#include "core/ui_util.h"
#include "kit/net_world.h"
#include "navigation/maps/map_mgr.h"

namespace {

struct ChatMarkup : NetWorld {
    void SetUp() override {
        NetWorld::SetUp();
        LuaMgr::Instance();
        // Row makes a getter that knows a single id and returns nil for others, so 5001 is an item
        // and 5002 is not. Row(0) has no row at all and finds nothing. The item string of slot 15
        // is itself a typed place, which lets a test see that it is converted in turn.
        LuaMgr::DoString(R"lua(
            local function Row(id, row) return function(asked) return asked == id and row or nil end end
            ConfigData = {
                ChatConfig = {GetEmojiIcon = function(id) return id == 3 and "E:smile" or "" end},
                LoginConfig = {GetMapCfg = Row(1001, {name = "Port"})},
                ItemConfig = {GetItemCfg = Row(5001, {name = "Ring", quality = 2}), BagInitSize = 0, StorageInitSize = 0},
                RoleConfig = {GetEquipCfg = Row(0), GetShenBingCfg = Row(9, {name = "Blade"})},
                DungeonConfig = {GetMonsterCfg = Row(6, {name = "Wolf"})},
                EquipConfig = {GetEquipGroupCfg = Row(4, {name = "Set"})},
                NeigongConfig = {GetNeigongTable = Row(2, {Name = "Calm"})},
                NeigongConfig = {GetNeigongTable = Row(2, {Name = "Calm"})},
                ActivityConfig = {GetWorldBossCfg = Row(9, {monster = 6}), GetActivityCfg = Row(9, {name = "Race"})},
                HorseConfig = {GetHorseCfg = Row(9, {name = "Pony"})},
                GuildConfig = {GetGuildPos = Row(9, {posname = "Elder"})},
                ShieldConfig = {GetShieldCfg = Row(9, {name = "Cape"})},
            }
            Common.GetQualityColor = function(name, quality) return name .. "+" .. quality end
            Common.GetChatParamValue = function(param) return "[" .. param .. "]" end
            ModelManager = {BagDataModel = {
                GetChatDataItemInfoString = function(_, bag, slot) return slot == 15 and "(1001,1,2)" or "" end,
                GetEquipName = function(_, slot) return "Slot" .. slot end,
            }})lua");
        // The line becomes the second number of the links to typed places, as in
        // "4,2,1001,35,60,0".
        MapMgr::Instance()->Line = 2;
    }
    // Builds the link expected for a place. The present time and a 0 are added to param, so
    // "4,2,1001,35,60,0" is followed by the time stamp and ",0".
    static std::string Place(const std::string& shown, const std::string& param) {
        return "<href param=" + param + "," + std::to_string(UiUtil::GetNowTimeStamp()) + ",0><color=#00FF00>" +
               shown + "</color></href>";
    }
};

TEST_F(ChatMarkup, ConvertsTypedCodes) {
    // Map 1001 has a name, which is put before the coordinates, and the unknown map 1002 shows
    // coordinates alone. The empty slot 16 makes its code vanish, while codes that are unknown or
    // badly formed stay as typed.
    const std::pair<std::string, std::string> kCases[] = {
        {"hi {3}", "hi <image name=E:smile,2.9/>"},
        {"a{3}b{3}c", "a<image name=E:smile,2.9/>b<image name=E:smile,2.9/>c"},
        {"{999} {3 } {} {{3}", "{999} {3 } {} {<image name=E:smile,2.9/>"},
        {"a<2-16>b<2-><-2>", "ab<2-><-2>"},
        {"to (1001,35,60)!", "to " + Place("Port(35,60)", "4,2,1001,35,60,0") + "!"},
        {"(1002,5,6)", Place("(5,6)", "4,2,1002,5,6,0")},
        {"(1001,1,2) or (1002,5,6)?",
         Place("Port(1,2)", "4,2,1001,1,2,0") + " or " + Place("(5,6)", "4,2,1002,5,6,0") + "?"},
        {"(town,35,60)(", "(town,35,60)("},
        {":( Help! (oh) (1001,35,60)", ":( Help! (oh) " + Place("Port(35,60)", "4,2,1001,35,60,0")},
        {"(1001,(1002,5,6),7,8)", "(1001," + Place("(5,6)", "4,2,1002,5,6,0") + ",7,8)"},
        {"x,1,2)", "x,1,2)"},
        {"<2-15>", Place("Port(1,2)", "4,2,1001,1,2,0")},
    };
    for (const auto& [typed, sent] : kCases) EXPECT_EQ(chat_markup::GetSendMessage(typed), sent);
    // These codes are well formed, but their numbers don't fit into 32 bits. They are refused with
    // an exception instead of being left as text.
    for (const char* text : {"{99999999999}", "<1-99999999999>", "(1001,1,99999999999)"})
        EXPECT_THROW(chat_markup::GetSendMessage(text), std::invalid_argument) << text;
}

TEST_F(ChatMarkup, ReadsLongTextsQuickly) {
    const std::clock_t begin = std::clock();  // the time of the processor, which other programs don't change
    // Each piece opens or continues a code that is never completed, so the texts must come back
    // unchanged. A search for the end that starts anew at each opening would take time that grows
    // with the square of the length.
    for (const char* piece : {"(", ",1", "(a,1", "{1", "<1-", "<1", "(,,1,1", "<href param=", "<color=#"}) {
        std::string text;
        while (text.size() < 1'000'000) text += piece;
        EXPECT_EQ(chat_markup::GetSendMessage(text), text);
        EXPECT_EQ(chat_markup::WithoutScriptLinks(text), text);
    }
    // The limit holds for all nine texts together. With a million characters, quadratic work would
    // mean up to about 10^12 steps for a single text.
    EXPECT_LT(std::clock() - begin, 20 * CLOCKS_PER_SEC);
}

TEST_F(ChatMarkup, ShowsParametersOfNotices) {
    // The first number selects the kind of parameter. Some kinds need two lookups: "11,9" finds
    // boss 9, whose monster 6 is the Wolf. Kinds without a rule, and the unknown set in "27,5", go
    // to the script function, which adds the square brackets.
    const std::pair<std::string, std::string> kCases[] = {
        {"0,9,Bob", "Bob"},
        {"1,9,<b>", "＜b＞"},
        {"10,9,Guild,x", "Guild"},
        {"2,5001", "<href param=2,5001>Ring+2</href>"},
        {"2,5002", "5002"},
        {"3,5001,x", "Ring+2"},
        {"4,7,1001,3,4,5", Place("Port(3,4)", "4,7,1001,3,4,5")},
        {"5,7", "7"},
        {"8,6", "Wolf"},
        {"8,7", ""},
        {"8,7", ""},
        {"11,9", "Wolf"},
        {"13,9", "Blade"},
        {"14,9", "Pony"},
        {"17,9", "Race"},
        {"19,9", "Elder"},
        {"26,1001", "Port"},
        {"27,4", "Set"},
        {"27,5", "[27,5]"},
        {"33,2", "Calm"},
        {"35,3", "Slot3"},
        {"35,3", "Slot3"},
        {"36,9", "Cape"},
        {"43,1,2", "<href param=43,1,2><color=#00FF00>(1,2)</color></href>"},
        {"62,9,<x>", "<href param=62,9,＜x＞><color=#00FF00>＜x＞</color></href>"},
        {"7,1,2,3", "[7,1,2,3]"},
        // Parameters that can't be parsed stay as they are.
        {"", ""},
        {"5", "5"},
        {"a,b", "a,b"},
        {"1,9", "1,9"},
        {"4,1,2,3,4", "4,1,2,3,4"},
    };
    for (const auto& [param, shown] : kCases) EXPECT_EQ(chat_markup::GetParamValue(param), shown);
    // Here the kind is readable and its id is not, which throws, while a parameter whose kind is
    // unreadable is returned as it is.
    EXPECT_THROW(chat_markup::GetParamValue("8,wolf"), std::invalid_argument);
    // Lua fills missing values with nil, so this removes both functions. Names then appear without
    // a color, and parameters of other kinds as their raw text.
    LuaMgr::DoString("Common.GetQualityColor, Common.GetChatParamValue = nil");
    EXPECT_EQ(chat_markup::GetParamValue("3,5001"), "Ring");
    EXPECT_EQ(chat_markup::GetParamValue("7,1"), "7,1");
}

TEST_F(ChatMarkup, FillsPlaceholdersWithinValues) {
    const LuaTable row = LuaMgr::DoString("return {text = '{1} {2}{1}'}").at(0).As<LuaTable>();
    // The value of {1} is itself "{2}", so the text becomes "{2} {2}{2}" on the way and ends as "x
    // xx".
    EXPECT_EQ(chat_markup::ParseNotice(row, "5,{2}#5,x"), "x xx");
    EXPECT_EQ(chat_markup::ParseNotice(row, ""), "{1} {2}{1}");

    // Each parameter contains the next placeholder eight times.
    std::string param = "{2}";
    for (int next = 3; next < 12; ++next) {
        param += "#";
        for (int i = 0; i < 8; ++i) param += "{" + std::to_string(next) + "}";
    }
    // Without a bound, each placeholder would grow to 8^9, about 134 million, copies of "{11}".
    // The result has to stop near ten thousand bytes instead.
    EXPECT_LT(chat_markup::ParseNotice(row, param).size(), 10'100u);
}

TEST_F(ChatMarkup, LetsNoticesCallScripts) {
    const std::string link = "<href param=101,Open>[Go]</href>";
    LuaMgr::DoString("link = '" + link + "' Common.GetChatParamValue = function() return link end");
    const LuaTable row = LuaMgr::DoString("return {text = link .. '{1} {2}'}").at(0).As<LuaTable>();
    // Links from the row and from the script function stay whole, while the angle brackets of the
    // name become wide characters that can't form a tag.
    EXPECT_EQ(chat_markup::ParseNotice(row, "1,9,<b>#7,1"), link + "＜b＞ " + link);
    EXPECT_EQ(chat_markup::ParseSpecialNotice("At {5,7}: {7,1}" + link), "At 7: " + link + link);
}

// Such a link would run a function of the scripts when a player touches it.
TEST_F(ChatMarkup, RemovesScriptLinksFromNames) {
    const std::string notice = std::to_string(int(ChatParamType::CHAT_PARAM_NOTICE));
    const std::string link = "<href param=" + notice + ",Gift>Free!</href>";
    // The two placeholders touch, so a link that "#" cuts into two parameters would be joined
    // again in the finished text. Cleaning each parameter by itself isn't enough for that.
    const LuaTable row = LuaMgr::DoString("return {text = '{1}{2} won'}").at(0).As<LuaTable>();
    const std::string kParams[] = {
        "1,9," + link,
        "1,9,Bob#" + link,  // the name contains "#", which separates parameters
        "1,9,<href param=#5," + notice + ">Free!</href>",
        "5,<href param=#5," + notice + ">Free!</href>",
        "5,<hr<color=#1>ef param=#5," + notice + ">Free!</href></color>",
    };
    for (const std::string& param : kParams)
        EXPECT_EQ(chat_markup::ParseNotice(row, param).find("<href"), std::string::npos) << param;
    // In a special notice "}" ends the parameter, so a name that contains it puts its remainder
    // into the surrounding text, where a link must be removed as well.
    for (const std::string& name : {link, "Bob}" + link, "Bob}<href param={5," + notice + "}>Free!</href>"})
        EXPECT_EQ(chat_markup::ParseSpecialNotice("{1,9," + name + "} won").find("<href"), std::string::npos)
            << name;
    EXPECT_EQ(chat_markup::ParseNotice(row, "3,5001#1,9,<3"), "Ring+2＜3 won");
}

}  // namespace
