#include "kit/world.h"
#include "script/gamedb/custom_xml.h"
#include "script/gamedb/skill_display_reader.h"

namespace {

// Reads skills from a text in the format of the skill display file.
class SkillDisplayReader : public World {
protected:
    void Read(const std::string& skills) {
        m_xml.OpenString("<root>" + skills + "</root>");
        ReadSkillDisplays(m_xml.ReadAll(), "test", displays);
    }
    // Reads a skill with a single cell and returns the cell.
    template <class Desc>
    const Desc& Cell(const std::string& cell) {
        displays.clear();
        Read(R"(<skill skillID="1">)" + cell + "</skill>");
        const auto& list = displays.at(1).castStageDataList;
        return dynamic_cast<const Desc&>(*list.at(0));
    }

    SkillDisplayMap displays;

private:
    CustomXML m_xml;
};

std::string Paths(const SkillCellList& cells) {
    std::string all;
    for (const auto& cell : cells) all += cell->templatePath + " ";
    return all;
}

TEST_F(SkillDisplayReader, DamageComesFirstThenZoomThenTheRestInDocumentOrder) {
    Read(R"(<skill skillID="7" prefabPath="Skill/7">
        <immune prefabPath="immune" startTime="0" keepTime="1"/>
        <damage prefabPath="hit1" type="1" hitTime="0.5"/>
        <unknown prefabPath="?"/>
        <cameraZoom prefabPath="zoom" playTime="0" distance="1" stage="0"/>
        <!-- a note -->
        <actionCell prefabPath="action"/>
        <damage prefabPath="early" type="1" hitTime="0" stage="0"/>
        <damage prefabPath="nowhere" type="1" hitTime="0" stage="2"/>
        <damage prefabPath="hit2" type="2" hitTime="0"/>
    </skill>)");
    const auto& skill = displays.at(7);
    EXPECT_EQ(skill.templatePath, "Skill/7");
    EXPECT_EQ(Paths(skill.castStageDataList), "hit1 hit2 zoom immune action ");
    EXPECT_EQ(Paths(skill.prepareStageDataList), "early ");
    EXPECT_FALSE(skill.prepareStage);
}

TEST_F(SkillDisplayReader, KeepsTheFirstOfTwoSkillsWithTheSameId) {
    ExpectErrors(1);
    Read(R"(<a skillID="1001" prefabPath="first"/><b skillID="1001" prefabPath="second"/>)");
    EXPECT_EQ(displays.at(1001).templatePath, "first");
}

TEST_F(SkillDisplayReader, SkipsMalformedSkillsAndReadsTheRest) {
    ExpectErrors(5);
    Read(R"(<s skillID="1"><damage type="1"/></s>
            <s skillID="2"><immune startTime="soon" keepTime="1"/></s>
            <s/>
            <s skillID="4"><buffFactoryCell radius="2.5"/></s>
            <s skillID="5"><summonCell><npc followMe="1"/></summonCell></s>
            <s skillID="6"><summonCell><npc followMe="TRUE"/></summonCell></s>)");
    ASSERT_EQ(displays.size(), 1u);
    EXPECT_TRUE(dynamic_cast<VRN_SummonCellDesc&>(*displays.at(6).castStageDataList.at(0)).followMe);
}

TEST_F(SkillDisplayReader, ReadsDamageShapesAndTheirWarnings) {
    const struct {
        const char* damage;
        float angleOrWidth, radiusOrLength;
        const char* warning;
    } cases[] = {
        {R"(<damage type="1" hitTime="0"><fun angle="360" radius="5"/><warning value="true"/></damage>)", 360, 5,
         "Effect/skill/remain/fx_yujing_yuan"},
        {R"(<damage type="1" hitTime="0"><warning value="true"/><fun angle="360" radius="5"/></damage>)", 360, 5,
         "Effect/skill/remain/fx_yujing_shanxing"},
        {R"(<damage type="2" hitTime="0"><rect width="2" length="9"/><fun angle="1" radius="1"/>
            <warning value="true"/></damage>)",
         2, 9, "Effect/skill/remain/fx_yujing_changfang"},
        {R"(<damage type="3" hitTime="0"><fun/><rect/><warning value="true"/></damage>)", 0, 0, ""},
        {R"(<damage type="2" hitTime="0"><warning value="True"/><rect width="1" length="3"/></damage>)", 1, 3, ""},
    };
    for (const auto& c : cases) {
        const auto& damage = Cell<VRN_OneDamageInfo>(c.damage);
        EXPECT_EQ(damage.damageNode.funDamage.angle, c.angleOrWidth) << c.damage;
        EXPECT_EQ(damage.damageNode.rectDamage.length, c.radiusOrLength) << c.damage;
        EXPECT_EQ(damage.efxWarning, c.warning) << c.damage;
    }
}

TEST_F(SkillDisplayReader, ReadsTheOptionalPartsOfADamageCell) {
    const auto& damage = Cell<VRN_OneDamageInfo>(R"(<damage type="1" hitTime=" 0.25 " bUseRemain="0">
        <repeate value="true" diff="0.2" keep="3"/>
        <skillWeight resetValue="-2"/>
        <frameStop time="0.1" prefabPath="stop"/>
        <cameraShake prefabPath="shake" activeWhenHit="1" blurtime="0.3"/>
        <dizzyState keepTime="1500"/></damage>)");
    EXPECT_EQ(damage.hitTime, 0.25f);
    EXPECT_FALSE(damage.m_bUseRemain);
    EXPECT_TRUE(damage.isRepeatedly);
    EXPECT_EQ(damage.keepTime, 3);
    EXPECT_EQ(damage.resetSkillWeight, -2);
    EXPECT_EQ(damage.frameStopDesc->templatePath, "stop");
    EXPECT_TRUE(damage.cameraShakeDesc->activeWhenHit && damage.cameraShakeDesc->bBlur);
    EXPECT_EQ(damage.dizzyParamDesc->keepTime, 1500);
}

TEST_F(SkillDisplayReader, UsesDefaultsForMissingValuesAndMalformedStealthTimes) {
    const auto& zoom = Cell<VRN_CameraZoomCellDesc>(R"(<cameraZoom playTime="0" distance="0" blurStart="  "/>)");
    EXPECT_EQ(zoom.blurStart, -1);
    EXPECT_EQ(zoom.blurDuration, 0);
    const auto& stealth = Cell<VRN_StealthCellDesc>(R"(<stealthCell disappearTime="abc" duration="2"/>)");
    EXPECT_EQ(stealth.startTime, 0);
    EXPECT_EQ(stealth.durationTime, 2);
    const auto& position =
        Cell<VRN_PositionCellDesc>(R"(<positionCell><point y="2" endSkill="1"/></positionCell>)");
    EXPECT_TRUE(position.LookAtActor);
    EXPECT_EQ(position.BehaviorSkillId, -1);
    EXPECT_EQ(position.PointList.at(0).VRN_Point, engine::Vec3(0, 2, 0));
    EXPECT_TRUE(position.PointList.at(0).EndSkill);
}

TEST_F(SkillDisplayReader, OnlyNonControlHitsHaveReactions) {
    CustomXML xml;
    xml.OpenString(R"(<root>
        <d weight="1" body="2" isNonControl="1"><behit type="3"/></d>
        <d weight="2" body="0" isNonControl="true"><behit type="3"><nonControlTime value="900" reset="true"/>
            <action name="hit01"/><action name="hit02"/></behit></d>
        <d weight="1" body="100" isNonControl="true"/>
        <d weight="40000" body="1"/></root>)");
    ExpectErrors(2);  // weight 1 with body 100 has the same key as 2 with 0; 40000 is too large for a short
    SkillBehitMap map;
    ReadSkillBehits(xml.ReadAll(), "test", map);
    ASSERT_EQ(map.size(), 2u);
    EXPECT_EQ(map.at(102).behitType, BT_NONE);
    EXPECT_EQ(map.at(200).behitType, BT_HITDOWN);
    EXPECT_EQ(map.at(200).nonControlSet.keepTime, 900);
    EXPECT_EQ(map.at(200).actionList, (std::vector<std::string>{"hit01", "hit02"}));
}

TEST_F(SkillDisplayReader, AnEmptyStartTimeCountsAsZero) {
    CustomXML xml;
    xml.OpenString(R"(<root><r srcSkillID="1" dstSkillID="2" composeSkillID="3">
        <action changeTime="0.5" startTime="" order="4" defaultOrder="4"/></r></root>)");
    std::vector<VRN_ComposeSkillDesc> rules;
    ReadComposeSkills(xml.ReadAll(), "test", rules);
    ASSERT_EQ(rules.size(), 1u);
    EXPECT_EQ(rules[0].startTime, 0);
    EXPECT_EQ(rules[0].changeTime, 0.5f);
    EXPECT_TRUE(rules[0].isOrder);
    EXPECT_EQ(rules[0].defaultorder, 4);
}

}  // namespace
