// Random messages and script calls in random order must leave the models consistent, and nothing of them may reach
// the next role. ODD_STEPS=1000000 runs more steps.
#include <set>

#include "activities/arena/arena_mgr.h"
#include "actor/player_data.h"
#include "core/game_event.h"
#include "engine/objects/class.h"
#include "engine/services/prefs.h"
#include "features/social/chat_data.h"
#include "features/social/guild_data.h"
#include "features/social/team_data.h"
#include "handlers/role_mgr.h"
#include "kit/front_world.h"
#include "kit/random_record.h"
#include "messages/appearance.h"
#include "messages/bounty_quests.h"
#include "messages/chat.h"
#include "messages/daily_quests.h"
#include "messages/dungeons.h"
#include "messages/equipment.h"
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

// Mostly small numbers, so that messages refer to the same ids, and some negative and large ones.
struct OddChance : kit::Chance {
    // Seven times out of eight the number is 0 to 9, so that messages and calls often meet the
    // same ids. Otherwise it is one of the six below, for lookups that must miss and sums that get
    // large.
    i64 Number(std::string_view = {}) override {
        static constexpr i64 kOthers[] = {-1, 101, 1000, 10001, 1000000000, -1000000000};
        return Below(8) ? Below(10) : kOthers[Below(std::size(kOthers))];
    }
    // Separators, braces and tags that parsers split at, in whole and in broken form, along with
    // empty and non-ASCII text.
    std::string Text() override {
        static const char* kTexts[] = {"",      "Bob", "1,7,Bob#2,10001#5,{1}",       "{1}<1-2>(1,2,3)", "哈哈",
                                       "1_2,3", "5#6", "<href param=101,a,b>x</href>"};
        return kTexts[Below(std::size(kTexts))];
    }
};

// Each included list expands MESSAGE to a row with the number, the function that makes a random
// record, and the name. The other three macros expand to nothing, so requests, parts of messages
// and messages without a handler stay out. The rows at the end are written by hand and take their
// number from kId.
constexpr kit::RandomMessage kMessages[] = {
#define ELEMENT(...)
#define REQUEST(...)
#define UNREGISTERED(...)
#define MESSAGE(Name, Id, Number, ...) {Number, &kit::RandomRecord<Name>, #Name},
#include "messages/appearance.def"
#include "messages/bounty_quests.def"
#include "messages/chat.def"
#include "messages/daily_quests.def"
#include "messages/dungeons.def"
#include "messages/equipment.def"
#include "messages/friends.def"
#include "messages/growth.def"
#include "messages/guild_alliances.def"
#include "messages/guilds.def"
#include "messages/items.def"
#include "messages/magic_keys.def"
#include "messages/other_players.def"
#include "messages/quests.def"
#include "messages/resource_dungeons.def"
#include "messages/secret_dungeons.def"
#include "messages/teams.def"
#undef ELEMENT
#undef REQUEST
#undef UNREGISTERED
#undef MESSAGE
#define MESSAGE(Name) \
    { Name::kId, &kit::RandomRecord<Name>, #Name }
    MESSAGE(MsgData_sSkillListResult), MESSAGE(MsgData_sSkillLearnResult), MESSAGE(MsgData_sSkillLevelUp),
    MESSAGE(MsgData_sSkillAdd),        MESSAGE(MsgData_sSkillRemove),      MESSAGE(MsgData_sFunctionList),
    MESSAGE(MsgData_sFunctionOpen),    MESSAGE(MsgData_sModleFightChange),
#undef MESSAGE
};

constexpr i64 kOwn = 7;  // the player's id

// Holds the models as script values and works on them in random steps: DoAnything delivers a
// message, touches a model or changes the role, listeners may start further steps in the middle of
// it, and ExpectWhole checks what must hold between steps.
struct OddOrders : FrontWorld {
    OddChance chance;
    std::vector<engine::Value> models;

    void SetUp() override {
        FrontWorld::SetUp();
        // Any table of ConfigData answers any function whose name begins with Get. Rows exist for
        // ids 1 to 7, so the usual numbers 0 to 9 reach both the code with a row and the code
        // without one. Names in known take precedence over the general row.
        LuaMgr::DoString(R"(
            local function Row(id)
                return id and id > 0 and id < 8 and {id = id, name = "n" .. id, text = "{1}{2}", channel = id,
                                                     pos = "1245", type = 4} or nil
            end
            local function Text() return "text" end
            local known = {GetEmojiIcon = Text, GetMagicKeyDesc = Text, FuncOpen = {}, FuncOrder = {}, BagInitSize = 9,
                           StorageInitSize = 9}
            local group = {__index = function(_, name) return known[name] or name:find("^Get") and Row or nil end}
            ConfigData = setmetatable({}, {__index = function() return setmetatable({}, group) end}))");
        PlayerData& player = *PlayerData::Instance();
        player.RoleID = kOwn;
        // The player object and PlayerData need the same id, or messages about id 7 would not
        // concern the player.
        AddPlayer({})->serverID = kOwn;
        player.RegisterNetMsg();
        const engine::ClassData& hub = *engine::Classes().Find("PlayerData");
#define NAME(Type, name) #name,
        // The macro puts a comma after each name, so the list goes on with the names written out
        // here. The fields are read through the class table, the way a script gets at them.
        for (const char* name : {EACH_PLAYER_MODEL(NAME) "Task", "Npc", "Dungeon", "mShenBingMgr", "mShieldMgr",
                                 "mPerfusionMgr", "mTongJiMgr", "mTitleMgr", "mTreasureMgr", "mDailyMgr"})
#undef NAME
            models.push_back(engine::GetField(engine::Value(&player), *hub.Find(name)));
        models.push_back(ArenaMgr::Instance());
        // Listeners also send random messages and make random calls.
        for (int ge = 0; ge < NUM_EVENTS; ++ge)
            CoreEntry::gEventMgr()->AddListener(GameEvent(ge), [this](GameEvent, EventArg) {
                // An event fired in the middle of a handler can thus change the models before the
                // handler goes on. Three nested steps are the limit, which also keeps events that
                // cause events from running forever. At that depth no random number is drawn.
                if (depth < 3 && chance.Below(20) == 0) DoAnything();
            });
    }

    // Types not listed here get an empty value, which a method may refuse with an exception that
    // Touch catches.
    engine::Value Argument(const std::string& type) {
        if (type == "integer") return chance.Number();
        if (type == "text") return chance.Text();
        if (type == "bool") return chance.Below(2) == 0;
        if (type == "number") return double(chance.Number());
        if (type == "list of integer") return std::vector<i64>{chance.Number(), chance.Number()};
        return {};
    }
    static void ExpectWhole() {
        // Apart from `all`, each chat line is in one list only. No list exceeds its limit.
        const ChatData& chat = *ChatData::Instance();
        std::set<const ChatMessage*> filed;
        std::size_t lines = 0;
        // Adds up the sizes and collects the lines by address. A line filed in two lists counts
        // twice in the sum but once in the set, so the two numbers differ.
        const auto count = [&](const auto& lists) {
            for (const auto& [key, list] : lists) {
                EXPECT_LE(list->size(), std::size_t(chat.MessageCacheSize));
                lines += list->size();
                for (const auto& line : *list) filed.insert(line.get());
            }
        };
        count(chat.channels);
        count(chat.conversations);
        EXPECT_EQ(filed.size(), lines);
        EXPECT_LE(chat.all->size(), std::size_t(chat.MessageCacheSize));
        EXPECT_LE(chat.RecentPrivateChatList.size(), 10u);

        const TeamData& team = *TeamData::Instance();
        // Without a team the player must not be found as a member. The guild check below follows
        // the same rule, and the name has to be empty too.
        EXPECT_TRUE(team.TeamID != 0 || !team.IsInTeam(kOwn));
        // The search by role must return this very request, which fails as soon as one role has
        // two of them.
        for (const auto& request : team.JoinRequestInfos)
            EXPECT_EQ(team.GetJoinRequestInfo(request->RoleID), request);
        const GuildData& guild = *GuildData::Instance();
        EXPECT_TRUE(guild.GuildInfo || (guild.GuildName.empty() && !guild.IsInGuild(kOwn)));
    }
    // Reads a field or calls a method, as a script could.
    void Touch(const engine::Value& model) {
        const engine::ClassData* data = engine::Classes().ClassOf(model);
        if (!data || data->rows.empty()) return;
        // Rows stand for fields and methods alike, so each has the same chance. A model without
        // rows was left out above, as there would be nothing to choose from.
        const engine::Row& row = data->rows[chance.Below(int(data->rows.size()))];
        try {
            if (row.kind != engine::RowKind::Method) {
                engine::GetField(model, row);
                return;
            }
            std::vector<engine::Value> arguments;
            for (int i = 0; i < row.signature->count; ++i)
                arguments.push_back(Argument(row.signature->parameters[i].name()));
            engine::CallMethod(model, {&row}, arguments.data(), arguments.size());
        } catch (const std::exception&) {  // a script would get the error
        }
    }

    // The number of DoAnything calls that are running, one inside the other. The listeners read it
    // to decide whether they may act.
    int depth = 0;
    void DoAnything() {
        ++depth;
        // Of 100 draws, 0 changes the role, 1 to 59 deliver a message and 60 to 99 touch a model.
        const int what = chance.Below(100);
        if (what == 0) {
            Fire(GE_CLEANUP_USER_DATA);
            // Sets the id again after the cleanup, because ExpectWhole and the later steps go on
            // with player 7.
            PlayerData::Instance()->RoleID = kOwn;
        } else if (what < 60) {
            const kit::RandomMessage& message = kMessages[chance.Below(std::size(kMessages))];
            Receive(message.id, message.make(chance));
        } else {
            Touch(models[chance.Below(int(models.size()))]);
        }
        --depth;
    }
};

// Returns a value as text, with the fields of its records and the entries of its lists.
std::string ToText(const engine::Value& value) {
    std::string text;
    if (const auto* view = value.If<std::shared_ptr<engine::View>>()) {
        // A view has either positions or keys. Lists are written in order and maps as key=value,
        // so two snapshots differ when the contents do.
        const auto& [items, list, map, keep, owner] = **view;
        for (std::size_t i = 0; list && i < list->count(items); ++i) text += ToText(list->get(items, i)) + " ";
        for (const engine::Value& key : map ? map->keys(items) : std::vector<engine::Value>()) {
            engine::Value item;
            map->get(items, key, item);
            text += ToText(key) + "=" + ToText(item) + " ";
        }
        return "(" + text + ")";
    }
    if (value.If<engine::SharedValue>()) {
        // Follows the fields that scripts can see and skips methods, since calling them could
        // change the record.
        for (const engine::Row& row : engine::Classes().ClassOf(value)->rows)
            if (row.kind != engine::RowKind::Method)
                text += row.name + ":" + ToText(engine::GetField(value, row)) + " ";
        return "{" + text + "}";
    }
    if (const bool* yes = value.If<bool>()) return *yes ? "true" : "false";
    // Whatever can't be read as text is given by its type name, so two such values always look the
    // same and no address gets into the comparison.
    const bool isText = engine::Convert<std::string>::Match(value) != engine::Fit::No;
    return isText ? engine::TextFrom(value) : value.TypeName();
}

// Two roles play in turn. The server tells a role nothing of features that aren't open yet.
TEST_F(OddOrders, AnotherRoleBeginsLikeAFreshClient) {
    // Makes messages that handlers accept: results are 0, other numbers are 1 to 8, and lists have
    // two entries. read asks its getters for the same ids 1 to 8, so what was stored under an id
    // can be found again.
    struct Accepted : OddChance {
        i64 Number(std::string_view field) override {
            return field == "Result" || field == "result" ? 0 : 1 + Below(8);
        }
        int Length() override { return 2; }
    } accepted;
    depth = 3;  // keeps the listeners from random actions
    // Reads all fields, and calls the getters that need no argument or an id.
    const auto read = [&] {
        std::map<std::string, std::string> all;
        for (const engine::Value& model : models) {
            const engine::ClassData& data = *engine::Classes().ClassOf(model);
            for (const engine::Row& row : data.rows) {
                // The entry is created before the method is judged, so a method that isn't called
                // stands there with empty text and the snapshots have the same names.
                std::string& text = all[data.name + "." + row.name];
                if (row.kind != engine::RowKind::Method) text = ToText(engine::GetField(model, row));
                if (row.kind != engine::RowKind::Method ||
                    !(row.name.starts_with("Get") || row.name.starts_with("Is")))
                    continue;
                const int count = row.signature->count;
                if (count > 1 || (count == 1 && row.signature->parameters[0].name() != "integer")) continue;
                // For a getter without parameters count is 0, so the id is not passed and the call
                // is simply repeated.
                for (engine::Value id : {1, 2, 3, 4, 5, 6, 7, 8})
                    text += ToText(engine::CallMethod(model, {&row}, &id, std::size_t(count))) + "|";
            }
        }
        return all;
    };
    const auto enter = [&](i64 role) {
        Fire(GE_CLEANUP_USER_DATA);
        // Saved settings outlive the cleanup. Without this, the next role would find those of the
        // last one and differ from the first snapshot.
        engine::Prefs::Forget();  // settings that a model has saved on the phone
        RoleMgr::Instance()->RoleID = role;
        PlayerData::Instance()->ForgetLastRole();
        read();  // some getters create what they return
        return read();
    };
    const auto play = [&](unsigned seed) {
        // The same seed gives the same messages, which allows the comparison of two runs of role
        // 1. In the second and third round, early messages also meet what the later ones have left
        // behind.
        accepted.random.seed(seed);
        for (int i = 0; i < 3; ++i)
            for (const kit::RandomMessage& message : kMessages) Receive(message.id, message.make(accepted));
        return read();
    };
    const auto expectSame = [](const auto& now, const auto& fresh) {
        for (const auto& [name, text] : now) EXPECT_EQ(text, fresh.at(name)) << name;
    };
    const auto atFirst = enter(1);
    const auto played = play(1);
    // Guards the checks below: if the messages changed nothing that can be read, they would pass
    // without proving anything.
    EXPECT_NE(played, atFirst);
    expectSame(enter(2), atFirst);
    // Role 2 plays with another seed, so what it leaves behind differs from role 1's own data and
    // would show up when role 1 returns.
    play(2);
    expectSame(enter(1), atFirst);
    expectSame(play(1), played);  // also depends on what scripts can't read
    ClearLog();
}

TEST_F(OddOrders, LeaveTheModelsConsistent) {
    const char* steps = std::getenv("ODD_STEPS");
    const int count = steps ? std::atoi(steps) : 5000;
    for (int i = 0; i < count; ++i) {
        DoAnything();
        if (i % 100 == 0) Step();
        // The recorded events aren't needed here and would pile up over a long run.
        events.clear();
        if (i % 10 == 0) ExpectWhole();
        // Stops at the first failure, before later steps blur the cause. The models are checked
        // every tenth step, so the damage may be up to ten steps old.
        if (HasFailure()) FAIL() << "failed after " << i << " steps";
    }
    // A line with a number that is too large is neither shown nor sent.
    ClearLog([](const auto& entry) {
        // True takes an entry out of the log. Ordinary messages go, and so does the one expected
        // exception; any other exception stays there as an error.
        return entry.kind != engine::LogKind::Exception ||
               entry.text.find("invalid number in a chat text") != entry.text.npos;
    });
}

}  // namespace
