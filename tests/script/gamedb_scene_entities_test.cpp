/*
 * Checks how scene entities are read from XML and how portal sets are stored as bytes. Read puts
 * the groups of a test into a First node and hands it to ReadSceneEntities. The portal tests write
 * a set, read it back with a second one, and then offer bytes that end too early or carry a wrong
 * count.
 */
#include <gtest/gtest.h>

#include "script/gamedb/custom_xml.h"
#include "script/gamedb/scene_entities.h"

namespace {

SceneEntitySetList Read(CustomXML& xml, const std::string& groups) {
    xml.OpenString("<root><First>" + groups + "</First></root>");
    return ReadSceneEntities(xml.ReadNode("First"));
}

TEST(SceneEntities, OneSetForEachKnownGroupInDocumentOrder) {
    CustomXML xml;
    auto sets =
        Read(xml, R"(<portal><e id="5" wave_index="1" index="2" x="1" y="2" z="-3.5"/></portal><foo><e/></foo>
        <!-- way points --><point><e id="0" wave_index="0" index="1" x="0" y="0" z="0" pointRalations="3,7"/>
        <e id="0" wave_index="0" index="3" x="0" y="0" z="0"/></point>)");
    ASSERT_EQ(sets.size(), 2u);
    EXPECT_EQ(sets[0]->type, ECT_PORTAL);
    EXPECT_EQ(sets[0]->entityList.at(0)->position, engine::Vec3(1, 2, -3.5f));
    // A portal has no neighbours value at all, whereas the second way point, which lacks
    // pointRalations, has an empty list.
    EXPECT_FALSE(sets[0]->entityList[0]->neighbours);
    EXPECT_EQ(sets[1]->type, ECT_WAYPOINT);
    EXPECT_EQ(sets[1]->entityList.at(0)->neighbours, (std::vector<int>{3, 7}));
    EXPECT_EQ(sets[1]->entityList.at(1)->neighbours, std::vector<int>());
}

TEST(SceneEntities, AMalformedNumberIsAnError) {
    CustomXML xml;
    EXPECT_THROW(Read(xml, R"(<npc><e id="x" wave_index="0" index="0" x="0" y="0" z="0"/></npc>)"), FormatError);
    // The comma after 1 announces another number, and the empty text behind it is malformed.
    EXPECT_THROW(Read(xml, R"(<point><e id="1" wave_index="0" index="0" x="0" y="0" z="0" pointRalations="1,"/>
                              </point>)"),
                 FormatError);
}

TEST(PortalFile, StoresPositionsInThousandthsRoundedTowardZero) {
    SceneEntitySet set;
    set.type = ECT_PORTAL;
    // Rounding toward zero stores 1.2349 as 1234 and not 1235, so it comes back as 1.234.
    for (float x : {-1.234f, 1.2349f}) {
        auto entity = std::make_shared<SceneEntityConfig>();
        entity->configID = 70000;
        entity->position = {x, 0, 1e30f};
        set.entityList.push_back(entity);
    }
    engine::Bytes file;
    set.WriteProtalBinary(file);
    // Five leading bytes and 24 for each of the two entities.
    ASSERT_EQ(file.size(), 53u);

    SceneEntitySet read;
    engine::ByteReader br(file.data(), file.size());
    read.ReadProtalBinary(br);
    EXPECT_EQ(read.type, ECT_PORTAL);
    ASSERT_EQ(read.entityList.size(), 2u);
    EXPECT_EQ(read.entityList[1]->configID, 70000);
    EXPECT_FLOAT_EQ(read.entityList[0]->position.x, -1.234f);
    EXPECT_FLOAT_EQ(read.entityList[1]->position.x, 1.234f);

    engine::ByteReader cut(file.data(), file.size() - 1);
    EXPECT_THROW(read.ReadProtalBinary(cut), std::out_of_range);
}

TEST(PortalFile, NeverReadsBeyondItsEndWhenTheCountIsWrong) {
    // The last four bytes are the count, low byte first: 2147483647 and -1. The huge one fails for
    // lack of entity bytes, the negative one gives an empty list.
    const std::uint8_t huge[] = {3, 0xff, 0xff, 0xff, 0x7f}, negative[] = {3, 0xff, 0xff, 0xff, 0xff};
    SceneEntitySet set;
    engine::ByteReader hugeReader(huge, sizeof huge), negativeReader(negative, sizeof negative);
    EXPECT_THROW(set.ReadProtalBinary(hugeReader), std::out_of_range);
    set.ReadProtalBinary(negativeReader);
    EXPECT_TRUE(set.entityList.empty());
}

}  // namespace
