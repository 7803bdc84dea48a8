/*
 * Checks how skill displays, hit reactions and skill combinations are read from XML. The fixture
 * wraps the text of a test in a root node, and ReadSkillDisplays fills the displays map that the
 * test then inspects. Cell does this for one cell and returns it as its concrete type. Hit
 * reactions and combinations have readers of their own, so those tests open their own CustomXML
 * and leave displays alone.
 */
#include <sstream>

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
        // The skill always has ID 1, and of two skills with one ID the first is kept, so the
        // former cell must go before the next is read. A returned reference points into displays:
        // check it before calling Cell again.
        displays.clear();
        Read(R"(<skill skillID="1">)" + cell + "</skill>");
        const auto& list = displays.at(1).castStageDataList;
        // at throws if the cell was dropped, and the cast throws std::bad_cast if it became
        // another type, so a wrong result fails the test before the reference is used.
        return dynamic_cast<const Desc&>(*list.at(0));
    }

    SkillDisplayMap displays;

private:
    CustomXML m_xml;
};

// Each path is followed by a space, the last one too, so the expected texts end with a space.
std::string Paths(const SkillCellList& cells) {
    std::string all;
    for (const auto& cell : cells) all += cell->templatePath + " ";
    return all;
}

// A damage cell without a stage belongs to the cast list, stage 0 puts it into the prepare list,
// and with stage 2 it appears in neither. The zoom stays in the cast list although it has stage 0.
// The unknown element and the note leave no trace.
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
    // The prepare list and prepareStage are independent: the early damage cell fills the list, but
    // without a prepareStage element the stage stays null.
    EXPECT_FALSE(skill.prepareStage);
}

TEST_F(SkillDisplayReader, KeepsTheFirstOfTwoSkillsWithTheSameId) {
    // The second skill is reported and dropped. The elements are named a and b, which makes no
    // difference to the reader.
    ExpectErrors(1);
    Read(R"(<a skillID="1001" prefabPath="first"/><b skillID="1001" prefabPath="second"/>)");
    EXPECT_EQ(displays.at(1001).templatePath, "first");
}

TEST_F(SkillDisplayReader, SkipsMalformedSkillsAndReadsTheRest) {
    // One malformed cell discards its whole skill, with one error for each. Skill 1 lacks hitTime,
    // skill 2 has a word for a number, and the third has no skillID. Skills 5 and 6 differ only in
    // followMe: this flag accepts TRUE in capitals but not 1, unlike flags such as bUseRemain,
    // which are written as 0 or 1.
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
        // Fan angle and strip width share one value in damageNode, and so do fan radius and strip
        // length. This is why the loop can check funDamage.angle for strips too: the rect of width
        // 2 and length 9 is read back as angle 2.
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
    // The children are handled in document order. After fun, the warning sees angle 360 and picks
    // fx_yujing_yuan; before fun, the angle isn't known yet, so it picks fx_yujing_shanxing. Type
    // 2 ignores fun, so angle 1 doesn't overwrite width 2, and type 3 gets neither a shape nor a
    // warning. The last case, with True in place of true, gets no warning.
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
    // Spaces around a number are ignored.
    EXPECT_EQ(damage.hitTime, 0.25f);
    EXPECT_FALSE(damage.m_bUseRemain);
    EXPECT_TRUE(damage.isRepeatedly);
    // This keepTime comes from the repeate child and is a different field from the one of
    // dizzyState below.
    EXPECT_EQ(damage.keepTime, 3);
    EXPECT_EQ(damage.resetSkillWeight, -2);
    EXPECT_EQ(damage.frameStopDesc->templatePath, "stop");
    EXPECT_TRUE(damage.cameraShakeDesc->activeWhenHit && damage.cameraShakeDesc->bBlur);
    EXPECT_EQ(damage.dizzyParamDesc->keepTime, 1500);
}

// Joins the values of a record's fields: "1 0.5 hit".
template <class... Values>
std::string Line(const Values&... values) {
    std::ostringstream out;
    // Writes flags as true and false, so that they can't be taken for the numbers 1 and 0.
    out << std::boolalpha;
    ((out << values << " "), ...);
    std::string line = out.str();
    // Removes the space after the last value. Line needs at least one value, because pop_back on
    // an empty string is undefined.
    line.pop_back();
    return line;
}

// Each attribute has a value of its own, and none has its default.
TEST_F(SkillDisplayReader, EachAttributeReachesItsField) {
    // Numbers that rise in the order of the fields make a mix-up visible: exchanging length and
    // width would give 5 4 in place of 4 5. The type is 2 because that type takes its shape from
    // rect.
    const auto& damage = Cell<VRN_OneDamageInfo>(R"(<damage type="2" hitTime="1">
        <repeate value="true" diff="2" keep="3"/><rect length="4" width="5" offDistance="6" offDistanceX="7"/>
        <notUseCurveMove value="true"/><frameStop time="8"/><cameraShake blurtime="9"/></damage>)");
    const RectDamageNode& strip = damage.damageNode.rectDamage;
    EXPECT_EQ(Line(damage.type, damage.hitTime, damage.damageDiff, damage.keepTime, strip.length, strip.width,
                   strip.offDistance, strip.offDistanceX, damage.isNotUseCurveMove,
                   damage.frameStopDesc->frameStopTime, damage.cameraShakeDesc->fBlurTime),
              "2 1 2 3 4 5 6 7 true 8 9");

    const auto& zoom =
        Cell<VRN_CameraZoomCellDesc>(R"(<cameraZoom playTime="1" distance="2" blurStart="3" blurDuration="4"/>)");
    EXPECT_EQ(Line(zoom.playTime, zoom.distance, zoom.blurStart, zoom.blurDuration), "1 2 3 4");

    const auto& dash = Cell<VRN_MovePosAttackDesc>(R"(<moveAttack moveDistance="1"><efx prefab="dust"/>
        <isCarryOffTarget value="true"/><isStopForTarget value="true"/></moveAttack>)");
    EXPECT_EQ(Line(dash.moveDistance, dash.efxTemplate, dash.isCarryOffTarget, dash.isStopForTarget),
              "1 dust true true");

    // The bullet child has no object of its own: its num, angle and prefab become bulletNum,
    // fAngle and bulletTemplate of the shot itself.
    const auto& shot = Cell<VRN_FireFlyAttackDesc>(R"(<fireFlyAttack flySpeed="1" flyTime="2" fireTime="3"
        neerDistance="4" firePosObj="hand" bThroughFlag="1" bOnGound="1" projectile="5" TanTanLeCount="6"
        TanTanLeDis="7" dizzyTime="8" displayWidth="9" displayLength="10"><bullet num="11" angle="12" prefab="arrow"
        bTakeAwayTarget="1" disappearWhenTouchWall="0" bCanNotMoveWhenTakenAway="1" bEndTheSkillWhenDisappear="1"
        bTraceTarget="1" bAttachToSkill="1" bAttackMoreThanOnce="1"/>
        <cameraShake prefabPath="shake" activeWhenHit="1"/></fireFlyAttack>)");
    EXPECT_EQ(Line(shot.flySpeed, shot.flyTime, shot.fireTime, shot.neerDistance, shot.firePos, shot.projectile,
                   shot.TanTanLeCount, shot.TanTanLeDis, shot.dizzyTime, shot.displayWidth, shot.displayLength,
                   shot.bulletNum, shot.fAngle, shot.bulletTemplate, shot.cameraShakeDesc->templatePath),
              "1 2 3 4 hand 5 6 7 8 9 10 11 12 arrow shake");
    // disappearWhenTouchWall is true by default, so the cell gives 0 and the test expects false;
    // the other flags are given as 1.
    EXPECT_TRUE(shot.bThroughFlag && shot.bOnGound && shot.bTakeAwayTarget && !shot.disappearWhenTouchWall &&
                shot.bCanNotMoveWhenTakenAway && shot.bEndTheSkillWhenDisappear && shot.bTraceTarget &&
                shot.bAttachToSkill && shot.bAttackMoreThanOnce && shot.cameraShakeDesc->activeWhenHit);

    EXPECT_EQ(Cell<VRN_CollideDamageDesc>(R"(<colliderDamage><endCarryOffTargetTime value="1"/></colliderDamage>)")
                  .endCarryOffTargetTime,
              1);
    const auto& curves = Cell<VRN_CurveDamageCellDesc>(R"(<curveDamage><curve offsetAngle="1" length="2">
        <damageCell hitTime="3" width="4" length="5"/></curve><curve offsetAngle="6" length="7"/></curveDamage>)");
    // A curve has two lengths: its own, 2, and that of its damageCell, 5, which goes to
    // damageLength. The second curve has no damageCell and is kept nevertheless.
    const VRN_OneCurveDamageInfo& curve = curves.curveDamageInfoList.at(0);
    EXPECT_EQ(Line(curve.offsetAngle, curve.length, curve.hitTime, curve.damageWidth, curve.damageLength,
                   curves.curveDamageInfoList.at(1).length),
              "1 2 3 4 5 7");
    const auto& immune = Cell<VRN_ImmuneCellDesc>(R"(<immune startTime="1" keepTime="2"/>)");
    EXPECT_EQ(Line(immune.startTime, immune.keepTime), "1 2");
    const auto& breaking = Cell<VRN_BreakPrepareDesc>(R"(<attackBreak breakDamageHP="1">
        <behitAction action="hit"/><UI used="true"/></attackBreak>)");
    EXPECT_EQ(Line(breaking.breakDamageHP, breaking.behitAction, breaking.isUsedUI), "1 hit true");
    const auto& boss = Cell<VRN_BossDeathFromSkyDesc>(
        R"(<bossDeathFromSky riseTime="1" prepareDownTime="2" downTime="3" efxPrefab="dust"/>)");
    EXPECT_EQ(Line(boss.riseTime, boss.prepareDownTime, boss.downTime, boss.efxTemplate), "1 2 3 dust");

    const auto& action = Cell<VRN_ActionCellDesc>(R"(<actionCell name="wave" playTime="1" delayTime="2"
        shouldAttachToOwner="0"><efx value="dust"/><setStartTime value="3"/><speed value="4"/><sound1 value="5"/>
        <sound2 value="6"/><fun angle="7" radius="8" offDistance="9" offDistanceX="10"/></actionCell>)");
    // The cell gives neither a type nor a warning. Its fun child, with angle 7, leads to type 1
    // and the warning fx_yujing_shanxing.
    const FunDamageNode& fan = action.damageNode.funDamage;
    EXPECT_EQ(Line(action.name, action.playTime, action.delayTime, action.shouldAttachToOwner, action.efx,
                   action.setStartTime, action.speed, action.sound1, action.sound2, action.type, fan.angle,
                   fan.radius, fan.offDistance, fan.offDistanceX, action.efxWarning),
              "wave 1 2 false dust 3 4 5 6 1 7 8 9 10 Effect/skill/remain/fx_yujing_shanxing");

    // posType belongs to the summonCell element and the rest to its npc child, yet both end up in
    // the same object.
    const auto& allies = Cell<VRN_SummonCellDesc>(R"(<summonCell posType="1"><npc npcID="2" count="3" dis="4"
        killBefore="5" buffID="6" lifeTime="7" deadthToKill="true" followMe="true" summonType="8"/></summonCell>)");
    EXPECT_EQ(Line(allies.npcPosType, allies.npcID, allies.npcCount, allies.npcDis, allies.killBefore,
                   allies.buffID, allies.lifeTime, allies.deadthToKill, allies.followMe, allies.summonType),
              "1 2 3 4 5 6 7 true true 8");

    const auto& path = Cell<VRN_PositionCellDesc>(R"(<positionCell attachToActor="1" syncRotation="1"
        syncOwnerPosition="1" lookAtActor="0" behaviorSkillId="1" speed="2" delayMovingTime="3" attachOffsetX="4"
        attachOffsetY="5" attachOffsetZ="6"><point x="7" y="8" z="9" backToActor="1" skipWhenTouch="1"/>
        <rotation speed="10" beginRadius="11" endRadius="12" duration="13"/></positionCell>)");
    // Points and rotations are kept in separate lists, and the rotation's speed of 10 is separate
    // from the cell's speed of 2.
    const VRN_PointDesc& point = path.PointList.at(0);
    const VRN_RotationDesc& circle = path.RotationList.at(0);
    EXPECT_EQ(Line(path.BehaviorSkillId, path.Speed, path.DelayMovingTime, path.AttachOffset.x,
                   path.AttachOffset.y, path.AttachOffset.z, point.VRN_Point.x, point.VRN_Point.y,
                   point.VRN_Point.z, circle.Speed, circle.BeginRadius, circle.EndRadius, circle.Duration),
              "1 2 3 4 5 6 7 8 9 10 11 12 13");
    // LookAtActor is true when the attribute is missing, hence the 0. EndSkill isn't given, which
    // leaves it false; the test of the defaults sets it.
    EXPECT_TRUE(path.AttachToActor && path.SyncRotation && path.SyncOwnerPosition && !path.LookAtActor &&
                point.BackToActor && point.SkipWhenTouch && !point.EndSkill);

    const auto& buffs = Cell<VRN_BuffFactoryCellDesc>(R"(<buffFactoryCell radius="1" delay="2"/>)");
    EXPECT_EQ(Line(buffs.Radius, buffs.Delay), "1 2");
    const auto& force = Cell<VRN_ForceFactoryCellDesc>(
        R"(<forceFactoryCell radius="1" speed="2" delay="3" lastTime="4" isAoe="0"/>)");
    EXPECT_EQ(Line(force.Radius, force.Speed, force.Delay, force.LastTime, force.IsAoe), "1 2 3 4 false");
    const auto& parts = Cell<VRN_CompositedSkillCellDesc>(
        R"(<compositedSkillCell><subSkillDesc skillId="1" delayTime="2"/></compositedSkillCell>)");
    EXPECT_EQ(Line(parts.SkillList.at(0).SkillId, parts.SkillList.at(0).DelayTime), "1 2");

    // prepareStage belongs to the skill and isn't a cell in a list, so Cell can't return it and
    // the map is cleared here by hand.
    displays.clear();
    Read(R"(<skill skillID="1"><prepareStage open="true" keepTime="2"><isLookAtTarget value="true"/></prepareStage>
            </skill>)");
    const VRN_PrepareStage& stage = *displays.at(1).prepareStage;
    EXPECT_EQ(Line(stage.open, stage.keepTime, stage.isLookAtTarget), "true 2 true");
}

TEST_F(SkillDisplayReader, UsesDefaultsForMissingValuesAndMalformedStealthTimes) {
    // A value of mere spaces counts as missing, so blurStart gets its default of -1.
    const auto& zoom = Cell<VRN_CameraZoomCellDesc>(R"(<cameraZoom playTime="0" distance="0" blurStart="  "/>)");
    EXPECT_EQ(zoom.blurStart, -1);
    EXPECT_EQ(zoom.blurDuration, 0);
    // A stealth cell takes 0 for a disappearTime it can't read and stays in the list, whereas a
    // malformed startTime in an immune cell costs the whole skill.
    const auto& stealth = Cell<VRN_StealthCellDesc>(R"(<stealthCell disappearTime="abc" duration="2"/>)");
    EXPECT_EQ(stealth.startTime, 0);
    EXPECT_EQ(stealth.durationTime, 2);
    const auto& position =
        Cell<VRN_PositionCellDesc>(R"(<positionCell><point y="2" endSkill="1"/></positionCell>)");
    EXPECT_TRUE(position.LookAtActor);
    EXPECT_EQ(position.BehaviorSkillId, -1);
    // Missing coordinates are 0, so y alone gives (0, 2, 0).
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
    // The key is 100 times the weight plus the body: 102 for the first entry and 200 for both the
    // second and the third. The second comes earlier in the text and stays, as its reaction below
    // shows.
    SkillBehitMap map;
    ReadSkillBehits(xml.ReadAll(), "test", map);
    ASSERT_EQ(map.size(), 2u);
    // isNonControl is written as 1 here, which doesn't count as true, so the behit child with type
    // 3 is ignored. The second entry has the same type with true and becomes BT_HITDOWN.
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
    // order turns into a mere flag, while defaultOrder keeps its number.
    EXPECT_TRUE(rules[0].isOrder);
    EXPECT_EQ(rules[0].defaultorder, 4);
}

}  // namespace
