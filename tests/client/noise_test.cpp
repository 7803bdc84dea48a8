// The server sends random messages in the middle of a game. The client must keep running, and the player must be
// able to play after the next login. NOISE_SEED=7 sends other messages, NOISE_SECONDS=600 sends them for longer.
#include <limits>

#include "client/play.h"
#include "kit/random_record.h"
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
#include "net/manager.h"
#include "world/entity_mgr.h"

namespace {

// Chooses the random values of message fields: mostly ids that exist in the game, sometimes extreme values.
struct NoiseChance : kit::Chance {
    std::vector<i64> objects;  // server ids of the objects around the player
    // Ids that exist in the content, by a part of the field's name.
    std::vector<std::pair<const char*, std::vector<i64>>> ids;
    i64 mapUid = 0;

    explicit NoiseChance(const sample::GameContent& content) {
        const auto keys = [](const auto& table) {
            std::vector<i64> list;
            for (const auto& row : table) list.push_back(row.first);
            return list;
        };
        ids = {{"kill", keys(content.skills)}, {"uff", keys(content.buffs)},     {"ap", keys(content.maps)},
               {"uest", keys(content.quests)}, {"tem", keys(content.items)},     {"onfig", keys(content.monsters)},
               {"et", keys(content.pets)},     {"ortal", keys(content.portals)}, {"unc", keys(content.functions)}};
    }
    static bool Has(std::string_view name, std::string_view part) { return name.find(part) != name.npos; }

    i64 Number(std::string_view field) override {
        static constexpr i64 kEdges[] = {-1,         -2,        255,       256,
                                         65535,      INT32_MAX, INT32_MIN, INT32_MAX - 1,
                                         UINT32_MAX, INT64_MAX, INT64_MIN, 100000};
        const int kind = Below(20);
        if (kind == 0) return OneOf(kEdges);
        if (field == "Mapid" && kind < 18) return mapUid;
        if (field == "Guid" && kind < 12) return 1000000 + Below(60);
        if (kind < 15) {
            if (Has(field, "Pos") || Has(field, "Dest") || Has(field, "Src")) return Below(100000);
            if (Has(field, "Guid") || Has(field, "RoleID") || Has(field, "erID") || Has(field, "TargetID") ||
                field == "ID" || Has(field, "Owner"))
                if (!objects.empty() && Below(4)) return OneOf(objects);
            for (const auto& [part, list] : ids)
                if (Has(field, part)) return OneOf(list);
            return Below(12);
        }
        return kind < 17 && !objects.empty() ? OneOf(objects) : OneOf(OneOf(ids).second);
    }
    double Real(std::string_view field) override {
        using Limits = std::numeric_limits<double>;
        static constexpr double kEdges[] = {
            0,    -1,   Limits::quiet_NaN(), Limits::infinity(), -Limits::infinity(),
            1e-9, 1e38, Limits::max(),       -Limits::max()};
        if (Below(12) == 0) return OneOf(kEdges);
        return Has(field, "Pos") ? Below(1000) / 10.0 : double(Number(field));
    }
    std::string Text() override {
        static const std::string kTexts[] = {"",
                                             "Bob",
                                             "1,7,Bob#2,10001#5,{1}",
                                             "{1}<1-2>(1,2,3)%s%d{0",
                                             "哈哈哈哈哈哈哈哈哈哈哈哈哈哈哈哈",
                                             "\xff\xfe\x80\xc3",
                                             "5#6",
                                             "[color=red]<href param=101,a,b>x</href><size=99999999>",
                                             std::string(3, '\0'),
                                             std::string(5000, '#')};
        return OneOf(kTexts);
    }
    int Length() override { return Below(40) ? Below(5) : 300; }
};

constexpr kit::RandomMessage kMessages[] = {
#define ELEMENT(...)
#define REQUEST(...)
#define UNREGISTERED(Name, Id, Number, ...) {Number, &kit::RandomRecord<Name>, #Name},
#define MESSAGE(Name, Id, Number, ...) {Number, &kit::RandomRecord<Name>, #Name},
#include "messages/all.def"
#undef ELEMENT
#undef REQUEST
#undef UNREGISTERED
#undef MESSAGE
};

template <class Record, u8 type>
sample::Bytes Enter(kit::Chance& chance) {
    Record record;
    kit::RecordFiller{chance}.Fill(record);
    record.ObjType = type;
    return sample::Pack(record);
}
#define ENTER(Name, type) \
    { MsgData_sSceneObjectEnterNotify::kRawId, &Enter<MsgData_sSceneObjectEnter##Name, type>, #Name }
// Messages about objects that enter the scene. They are sent more often than others, because fights need these
// objects.
constexpr kit::RandomMessage kEnters[] = {
    ENTER(Item, 1),       ENTER(Monster, 2), ENTER(NPC, 3),  ENTER(Human, 4),    ENTER(StaticObj, 5),
    ENTER(Collection, 6), ENTER(Trap, 9),    ENTER(Pet, 12), ENTER(BiaoChe, 13), ENTER(PatrolObj, 14),
};

// True for messages that take the player out of the map. The test sends only a few of them, to have the player in
// a map most of the time.
bool LeadsAway(i16 message) {
    constexpr i16 kAway[] = {MsgData_sLogin::kId,      MsgData_sRoleInfo::kId,
                             MsgData_sEnterGame::kId,  MsgData_sEnterScene::kId,
                             MsgData_sLeaveGame::kId,  MsgData_sReconnect::kId,
                             MsgData_sCreateRole::kId, MsgData_sSceneObjectLeaveNotify::kId};
    return std::ranges::count(kAway, message) > 0;
}

class Noise : public Play {
protected:
    static int Setting(const char* name, int usual) {
        const char* text = std::getenv(name);
        return text ? std::atoi(text) : usual;
    }
    void TearDown() override {
        // Random messages cause errors in the log, which is fine as long as the client keeps running.
        ClearLog();
        Play::TearDown();
    }
    void Receive(const kit::RandomMessage& message) {
        NetClientThread* link = CoreEntry::netMgr()->Reconnect()->netClientThread;
        if (!link) return;
        sample::Bytes body;
        try {
            body = message.make(chance);
        } catch (const std::out_of_range&) {  // the record is longer than a message can be
            return;
        }
        if (chance.Below(50) == 0) body.resize(std::size_t(chance.Below(int(body.size()) + 1)));
        link->Handle(message.id, body);
    }
    void LookAround() {
        chance.objects = {Me().id, PlayerData::Instance()->RoleID};
        for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors())
            if (actor) chance.objects.push_back(actor->serverID);
        for (const auto& entity : CoreEntry::gEntityMgr()->GetAllEntities())
            if (entity) chance.objects.push_back(entity->serverID);
        chance.mapUid = MapMgr::Instance()->GetCurMapUID();
    }
    void MakeNoise() {
        LookAround();
        for (int i = chance.Below(100); i > 0; --i) {
            const kit::RandomMessage& message = chance.Below(5) ? chance.OneOf(kMessages) : chance.OneOf(kEnters);
            if (!LeadsAway(message.id) || chance.Below(20) == 0) Receive(message);
        }
    }
    static void LogInAgain() { CoreEntry::netMgr()->Reconnect()->RequestToLogin(); }

    NoiseChance chance{world.content};
};

TEST_F(Noise, OfTheServerDoesNotEndTheGame) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    chance.random.seed(unsigned(Setting("NOISE_SEED", 1)));
    for (int seconds = Setting("NOISE_SECONDS", 10); seconds > 0; --seconds) {
        for (int frame = 0; frame < 20; ++frame) MakeNoise(), Wait(0.05);
        if (seconds % 5 == 0 && !Player()) LogInAgain();
    }

    const i64 last = Me().id;
    engine::Prefs::SetText("account", "another");
    const auto isIn = [&] { return Me().id && Me().id != last && IsInMap(kQingyun); };
    for (int tries = 0; tries < 4 && !isIn(); ++tries) {  // a client that loads a map can't log in again yet
        LogInAgain();
        Until(isIn, 50);
    }
    ASSERT_TRUE(isIn()) << Lines();
    ASSERT_TRUE(Until([&] { return Me().exp > 0; }, 180)) << Lines();
    ExpectAgreement();
    ExpectNothingStray();
}

}  // namespace
