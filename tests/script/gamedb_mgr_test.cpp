/*
 * Runs the game database against small XML and binary files that the tests write, and at the end
 * against the sample data. Skill tables are filled when the database is first used or when
 * loadDatas runs, so a test has to write those files beforehand. Map files are read on request by
 * map id, and some results are kept for later calls. Within a test, Db() gives the same database
 * again, so way points, spawn points and kept maps carry over from one call to the next.
 */
#include <set>

#include "core/common_tools.h"
#include "core/core_entry.h"
#include "engine/objects/class.h"
#include "engine/services/assets.h"
#include "engine/services/files.h"
#include "kit/client.h"
#include "kit/project_file.h"
#include "script/gamedb/game_db_mgr.h"
#include "script/lua_mgr.h"

using engine::Vec3;

namespace {

// A game database with its own data folder. The files aren't scrambled, except where a test does so.
class GameDb : public Client {
protected:
    void SetUp() override {
        CommonTools::textEncode = false;
        Client::SetUp();
    }

    void WriteRoot(const std::string& path, const std::string& entries) {
        ShipFile(path + ".xml", "<root>" + entries + "</root>");
    }
    // The first use also starts the loading of the skill tables, which is why some tests call Db()
    // and ignore the result.
    VRN_GameDBMgr& Db() { return *CoreEntry::gGameDBMgr().Get(); }
};

constexpr char kCompose[] = "Data/skill/ComposeSkillDesc";

// The skill pair 1 and 2 is fixed, so the rules of one test compete for the same lookup. The text
// in action becomes further attributes of the action element; an empty one leaves just changeTime.
std::string Rule(int composed, const std::string& action) {
    return engine::Format(
        R"(<r srcSkillID="1" dstSkillID="2" composeSkillID="{0}"><action changeTime="0" {1}/></r>)", composed,
        action);
}

TEST_F(GameDb, ScriptsCallTheHashOnTheClassToo) {
    ShipScript("");
    CoreEntry::gLuaMgr();  // starts the scripts
    // The dot calls the function on the class, the colon on the object. Both must give 3 * 100 + 7
    // = 307.
    for (const char* target : {"VRN_GameDBMgr.", "CoreEntry.gGameDBMgr:"})
        EXPECT_EQ(
            LuaMgr::DoString(engine::Format("return {0}HashCodeForShort2(3, 7, 100)", target)).at(0).As<int>(),
            307);
}

TEST_F(GameDb, ReadsTheOtherFilesWhenSomeAreMissing) {
    // Both rules start from skill 5 with the same change type, and the first in the file wins, so
    // 6 is expected. Skill 6 occurs just as a destination and therefore gives -1.
    WriteRoot("Data/skill/ChangeSkillDesc", R"(<r srcSkillID="5" dstSkillID="6" changeType="1"/>
                                               <r srcSkillID="5" dstSkillID="7" changeType="1"/>)");
    Db();
    Step(0.2);
    EXPECT_EQ(Db().GetChangeSkillID(5, CST_DISTANCE), 6);
    EXPECT_EQ(Db().GetChangeSkillID(6, CST_DISTANCE), -1);
    EXPECT_EQ(Db().GetSkillClassDisplayDesc(5), nullptr);
}

TEST_F(GameDb, OrderedComposeRulesTakeTurns) {
    WriteRoot(kCompose, Rule(10, R"(order="3" defaultOrder="3")") + Rule(11, R"(order="2" defaultOrder="2")") +
                            Rule(12, R"(order="1" defaultOrder="1")"));
    Db();
    Step();
    // The rule with the highest order comes first, and passing its id to SetComposeSkillOrder
    // sends it behind the others: 10, 11, 12, then 10 again. After these five rounds it would be
    // the turn of 12, so the 10 expected after the reset shows that the starting order is back.
    for (int expected : {10, 11, 12, 10, 11}) {
        const VRN_ComposeSkillDesc* rule = Db().GetComposeSkillDesc(1, 2);
        ASSERT_TRUE(rule);
        EXPECT_EQ(rule->composeSkillID, expected);
        Db().SetComposeSkillOrder(1, 2, rule->composeSkillID);
    }
    Db().ResetComposeSkillOrder(2);
    EXPECT_EQ(Db().GetComposeSkillDesc(1, 2)->composeSkillID, 10);
    EXPECT_EQ(Db().GetComposeSkillDesc(2, 1), nullptr);
}

TEST_F(GameDb, ChoosesComposeRulesByTheirWeight) {
    // A lone rule is chosen even with ratio 0. Among several, a ratio of 0 is passed over, and if
    // that leaves no candidate the lookup gives null. A ratio of 100 wins outright, even with a 50
    // standing before it.
    const struct {
        std::string rules;
        std::set<int> possible;  // ids of the rules that may be chosen; 0: none
    } cases[] = {
        {Rule(10, R"(ratio="0")"), {10}},
        {Rule(10, R"(ratio="0")") + Rule(11, ""), {0}},
        {Rule(10, R"(ratio="0")") + Rule(11, R"(ratio="1")"), {11}},
        {Rule(10, R"(order="0")") + Rule(11, R"(order="0")"), {0}},
        {Rule(10, R"(ratio="50")") + Rule(11, R"(ratio="100")") + Rule(12, R"(ratio="20")"), {11}},
        {Rule(10, R"(ratio="30")") + Rule(11, R"(ratio="0")") + Rule(12, R"(ratio="70")"), {10, 12}},
    };
    for (const auto& c : cases) {
        WriteRoot(kCompose, c.rules);
        // Each case overwrites the same file, so the rules must be loaded anew, or those of the
        // previous case would still answer.
        Db().loadDatas(0);
        Step(0.2);
        std::set<int> seen;
        // Many draws are needed because the last case must show both 10 and 12. If 30 and 70 are
        // the chances in percent, 200 draws miss the rarer rule with a probability of 0.7 to the
        // power of 200, about 1e-31.
        for (int i = 0; i < 200; ++i) {
            auto* rule = Db().GetComposeSkillDesc(1, 2);
            seen.insert(rule ? rule->composeSkillID : 0);
        }
        EXPECT_EQ(seen, c.possible) << c.rules;
    }
}

TEST_F(GameDb, ReadsWayPointsAndSpawnPlacesOfAMap) {
    const std::string angles = R"(angleX="0" angleY="0" angleZ="0")";
    // Index 4 stands before index 0 in the file, but the list comes out sorted by index, and the
    // gap between them gets no placeholder.
    WriteRoot("Data/MapData/1_Info", R"(<p typeName="VRN_WayPoint" index="4" x="4" y="0" z="0"/>
        <p typeName="PlayerSpawnPoint" x="10" y="0" z="20" )" +
                                         angles + R"(/>
        <p typeName="VRN_WayPoint" index="0" x="1" y="0" z="0"/>)");
    WriteRoot("Data/MapData/2_Info", R"(<p typeName="TargetPlayerSpawnPoint" x="0" y="0" z="5" )" + angles + R"(/>
        <p typeName="OtherPlayerSpawnPoint" x="9" y="0" z="9" )" +
                                         angles + R"(/>
        <p typeName="VRN_WayPoint" index="6" x="1" y="1" z="1"/>
        <p typeName="VRN_WayPoint" index="1" x="0" y="0" z="0"/>)");
    Db().loadWayPoints(1);
    EXPECT_EQ(Db().GetWayPoints(), (std::vector{Vec3(1, 0, 0), Vec3(4, 0, 0)}));
    SpawnPlaces places = Db().GetSpawnPlayerPos();
    EXPECT_EQ(places[0], Db().PlayerSpawnPoint());
    // With all angles 0, the side places lie 2 units away along x: 10 - 2 = 8 and 10 + 2 = 12.
    EXPECT_TRUE(engine::SameVector(places[1]->pos, {8, 0, 20}));
    EXPECT_TRUE(engine::SameVector(places[2]->pos, {12, 0, 20}));

    Db().loadWayPoints(2);
    // The point with index 1 lies at the origin and is left out, so just the one with index 6
    // remains.
    EXPECT_EQ(Db().GetWayPoints(), std::vector{Vec3(1, 1, 1)});
    EXPECT_EQ(Db().PlayerSpawnPoint()->pos, Vec3(0));
    EXPECT_EQ(Db().OtherPlayerSpawnPointList.size(), 1u);

    Db().loadWayPoints(1);  // this map has no spawn point for an opponent: the previous map's stays
    // The order of these calls matters, since the getter itself moves the point: z is 5 in the
    // file, 7 after the first call and 9 after the second.
    EXPECT_EQ(Db().GetSpawnChallengePlayerPos()[0]->pos.z, 7);
    EXPECT_EQ(Db().GetSpawnChallengePlayerPos()[0]->pos.z, 9);
    EXPECT_EQ(Db().GetSpawnChallengePlayerPosEx()[0]->pos.z, 9);
    EXPECT_FLOAT_EQ(Db().GetSpawnChallengePlayerPosEx()[2]->pos.x, 4);
    EXPECT_FLOAT_EQ(Db().GetSpawnChallengePlayerPos()[2]->pos.x, 3);

    Db().loadWayPoints(99);
    // Map 99 has no file, and the two way points of map 1 stay.
    EXPECT_EQ(Db().GetWayPoints()->size(), 2u);
    Db().ClearSceneData();
    // Clearing leaves no list at all, which is not the same as an empty list. The side place below
    // then gets no offset either.
    EXPECT_FALSE(Db().GetWayPoints());
    EXPECT_EQ(Db().GetSpawnPlayerPos()[2]->pos, Vec3(0));
}

TEST_F(GameDb, EntitiesAreReadOncePerMap) {
    LogMgr::EnableLog = true;
    // The missing file gives null and one error. That failure isn't remembered, so the same id
    // works once the file exists.
    EXPECT_EQ(Db().GetEnityConfigInfo(7), nullptr);
    ExpectErrors(1);
    WriteRoot("Data/MapData/7",
              R"(<First><portal><e id="1" wave_index="0" index="0" x="1" y="0" z="0"/></portal></First>)");
    const SceneEntitySetList* sets = Db().GetEnityConfigInfo(7);
    ASSERT_TRUE(sets);
    // Emptying the file shows that the next call returns the kept sets, at the same address,
    // without reading again.
    WriteRoot("Data/MapData/7", "");
    EXPECT_EQ(Db().GetEnityConfigInfo(7), sets);
    EXPECT_EQ(sets->size(), 1u);
    // The file has no list of monsters directly below "root".
    WriteRoot("Data/MapData/8", "<First/>");
    EXPECT_THROW(Db().GetSpawnMonsterInfo(8), FormatError);
    WriteRoot("Data/MapData/9",
              R"(<m resid="5" x="1" y="2" z="3" angleX="0" angleY="90" angleZ="0" waveseq="4" enable="true"/>)");
    // The entry names no map, so the mapID of 9 can come just from the argument.
    const auto monsters = Db().GetSpawnMonsterInfo(9);
    ASSERT_EQ(monsters.size(), 1u);
    const VRN_SpawnMonster& monster = *monsters[0];
    EXPECT_EQ(std::tie(monster.mapID, monster.resID, monster.waveSequence), std::tuple(9, 5, 4));
    EXPECT_EQ(std::tie(monster.pos, monster.angle), std::tuple(Vec3(1, 2, 3), Vec3(0, 90, 0)));
    EXPECT_TRUE(monster.enable);
}

TEST_F(GameDb, ReadsScrambledTextsAndPortalFiles) {
    Db();
    CommonTools::textEncode = true;
    LogMgr::EnableLog = true;
    EXPECT_EQ(Db().GetPortalConfigInfo(7), nullptr);
    ExpectErrors(1);
    // The braces build the string from a list of characters with a known length, so zero bytes are
    // kept instead of ending it.
    std::string file(
        {3, 1, 0, 0, 0, 5, 0, 0, 0, 0, 0, 0, 0, 2, 0, 0, 0, char(0xE8), 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0});
    ShipFile("Data/MapData/7_portal.bytes", CommonTools::TextDecode(file));
    auto portals = Db().GetPortalConfigInfo(7);
    ASSERT_TRUE(portals);
    EXPECT_EQ(portals->type, ECT_PORTAL);
    EXPECT_EQ(portals->entityList.at(0)->configID, 5);
    EXPECT_EQ(portals->entityList.at(0)->position.x, 1);
    EXPECT_EQ(Db().GetPortalConfigInfo(7), portals);

    // TextDecode serves as the encoder here, which works because applying it twice gives the
    // original text back.
    const auto scramble = [&](const char* path, std::string entries) {
        std::string all = "<root>" + entries + "</root>";
        ShipFile(path, CommonTools::TextDecode(all));
    };
    scramble("Data/MapData/7_Info.xml", R"(<p typeName="VRN_WayPoint" index="0" x="3" y="0" z="0"/>)");
    Db().loadWayPoints(7);
    EXPECT_EQ(Db().GetWayPoints(), std::vector{Vec3(3, 0, 0)});
    scramble("Data/MapData/7.xml", "<First><npc/></First>");
    EXPECT_EQ(Db().GetEnityConfigInfo(7)->size(), 1u);
    scramble("Data/MapData/8.xml", "");
    EXPECT_TRUE(Db().GetSpawnMonsterInfo(8).empty());
    scramble("Data/skill/ChangeSkillDesc.xml", R"(<r srcSkillID="5" dstSkillID="6" changeType="1"/>)");
    // The first load ran before this file was written, so a second one is needed.
    Db().loadDatas(0);
    Step(0.2);
    EXPECT_EQ(Db().GetChangeSkillID(5, CST_DISTANCE), 6);
}

TEST_F(GameDb, TheFirstZoneAroundAPointWins) {
    // The local pointer and the table share one object, so zones added below are visible to the
    // lookups.
    auto map = Db().m_mapZoneMap[3] = std::make_shared<MapZoneDesc>();
    for (int id : {1, 2}) {
        auto zone = std::make_shared<OneZoneData>();
        zone->zoneID = id;
        zone->doorID = id * 10;
        zone->endPos = Vec3(10.0f * float(id), 0, 10);
        map->zoneList.push_back(zone);
    }
    // Zone 1 reaches to x = 10 and zone 2 to x = 20, both to z = 10. This point lies in both, on
    // the edge of zone 1: edges count as inside, the height of 99 is ignored, and the earlier zone
    // wins. At x = 10.5 just zone 2 is left.
    EXPECT_EQ(Db().GetZoneIDByPos(3, {10, 99, 10}), 1);
    EXPECT_EQ(Db().GetDoorIDOfZoneByPos(3, {10.5f, 0, 0}), 20);
    EXPECT_EQ(Db().GetZoneIDByPos(3, {0, 0, -1}), -1);
    EXPECT_EQ(Db().GetZoneIDByPos(4, {0, 0, 0}), -1);
    EXPECT_EQ(Db().GetAimPosZoneData(3, 2)->doorID, 20);
    // For scripts, the type of the second argument selects the overload.
    const engine::Value db(&Db()), byPoint(Vec3(1, 0, 1)), byId(2);
    EXPECT_EQ(engine::CallMethod(db, "GetAimPosZoneData", {3, byPoint}).As<std::shared_ptr<OneZoneData>>()->zoneID,
              1);
    EXPECT_EQ(engine::CallMethod(db, "GetAimPosZoneData", {3, byId}).As<std::shared_ptr<OneZoneData>>()->zoneID,
              2);
}

// Reads the sample data in `resources`.
TEST_F(GameDb, ReadsTheSampleDataWithoutErrors) {
    Db();
    // The database already exists at this point, so the skill tables of the new folder arrive just
    // with the loadDatas call that follows.
    engine::Assets::SetFolder(kit::ProjectFile("resources"));
    Db().loadDatas(0);
    ASSERT_TRUE(Db().GetSkillClassDisplayDesc(10101));
    EXPECT_EQ(Db().GetComposeSkillDesc(10101, 10101)->composeSkillID, 10102);
    EXPECT_TRUE(Db().GetSkillBehitDisplayDesc(1, 1));
    for (int map : {1001, 1002}) {
        Db().loadWayPoints(map);
        EXPECT_FALSE(Db().GetWayPoints()->empty());
        EXPECT_TRUE(Db().GetEnityConfigInfo(map));
        EXPECT_TRUE(Db().GetPortalConfigInfo(map));
    }
}

}  // namespace
