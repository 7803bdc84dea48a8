/*
 * Turns the XML files about skills into the records that the game looks up at run time. Each
 * public reader walks the entries below the root through `EachEntry`, fills a local record and
 * stores it only at the end, so an entry that fails with `FormatError` is logged and leaves
 * nothing behind. For skill displays, `kSkillElements` maps a child element to a reader; `AddCell`
 * creates the record, the matching `ReadCell` overload fills it, and `DoSkillCellData` files it
 * under its stage.
 */
#include "script/gamedb/skill_display_reader.h"

#include <utility>

#include "core/log_mgr.h"
#include "engine/services/text.h"

namespace {

constexpr char kWarnCircle[] = "Effect/skill/remain/fx_yujing_yuan";
constexpr char kWarnFan[] = "Effect/skill/remain/fx_yujing_shanxing";
constexpr char kWarnRect[] = "Effect/skill/remain/fx_yujing_changfang";

// Calls `read` for each child of the root. The `try` stands inside the loop so that one malformed
// entry doesn't cost the rest of the file. Only `FormatError` is caught; other exceptions end the
// whole read.
template <class Entry>
void EachEntry(XmlNode root, std::string_view file, Entry read) {
    for (XmlNode e : root) {
        try {
            read(e);
        } catch (const FormatError& error) {
            LogMgr::ConsoleError(engine::Format("{0}: skipped {1}: {2}", file, e.Tag(), error.what()));
        }
    }
}

// Assigning the whole struct first selects this member of the union and clears what an earlier
// shape left there, so offsets that the file omits are 0.
void ReadFun(XmlNode e, DamageNodeUnion& node) {
    node.funDamage = {};
    e.Read("angle", node.funDamage.angle);
    e.Read("radius", node.funDamage.radius);
    e.ReadOptional("offDistance", node.funDamage.offDistance);
    e.ReadOptional("offDistanceX", node.funDamage.offDistanceX);
}

void ReadRect(XmlNode e, DamageNodeUnion& node) {
    // `RectDamageNode` has no default values of its own, so the empty braces are what sets its
    // four numbers to 0.
    node.rectDamage = {};
    e.Read("length", node.rectDamage.length);
    e.Read("width", node.rectDamage.width);
    e.ReadOptional("offDistance", node.rectDamage.offDistance);
    e.ReadOptional("offDistanceX", node.rectDamage.offDistanceX);
}

// Only an angle of exactly 360 counts as a circle; 359 still gets the fan. The shape must have
// been read into `funDamage` before this call.
const char* FunWarning(const DamageNodeUnion& node) {
    return node.funDamage.angle == 360 ? kWarnCircle : kWarnFan;
}

// Reads the part that damage cells and bullets have in common. Blur stays off here, and the caller
// turns it on if its element supports it.
VRN_CameraShakeCellDesc ReadCameraShake(XmlNode e) {
    VRN_CameraShakeCellDesc d;
    e.Read("prefabPath", d.templatePath);
    e.ParseBoolFromInt("activeWhenHit", d.activeWhenHit);
    return d;
}

// ---- One function for each kind of cell. `DoSkillCellData` reads "stage" and "prefabPath", which all cells have.

void ReadCell(XmlNode e, VRN_OneDamageInfo& d) {
    // The type has to be known before the children are read, because it decides which of "fun" and
    // "rect" is accepted. A shape of the other kind is ignored.
    d.type = DamageTypeID(e.Int("type"));
    e.Read("hitTime", d.hitTime);
    e.ParseBoolFromInt("bUseRemain", d.m_bUseRemain);
    for (XmlNode c : e) {
        if (c.Name() == "repeate") {
            d.isRepeatedly = c.IsTrue("value");
            c.Read("diff", d.damageDiff);
            c.Read("keep", d.keepTime);
        } else if (c.Name() == "fun") {
            if (d.type == DTID_FUN) ReadFun(c, d.damageNode);
        } else if (c.Name() == "rect") {
            if (d.type == DTID_RECT) ReadRect(c, d.damageNode);
        } else if (c.Name() == "skillWeight") {
            c.Read("resetValue", d.resetSkillWeight);
        } else if (c.Name() == "notUseCurveMove") {
            c.ReadWord("value", d.isNotUseCurveMove);
        } else if (c.Name() == "frameStop") {
            // `emplace` starts a fresh record, so a second element of the same name replaces the
            // first instead of mixing with it.
            auto& stop = d.frameStopDesc.emplace();
            c.Read("time", stop.frameStopTime);
            c.Read("prefabPath", stop.templatePath);
        } else if (c.Name() == "cameraShake") {
            auto& shake = d.cameraShakeDesc.emplace(ReadCameraShake(c));
            c.ReadOptional("blurtime", shake.fBlurTime);
            // The file has no blur switch of its own here. A time of 0.5 turns blur on, while 0 or
            // no time leaves it off.
            shake.bBlur = shake.fBlurTime > 0;
        } else if (c.Name() == "dizzyState") {
            c.Read("keepTime", d.dizzyParamDesc.emplace().keepTime);
        } else if (c.Name() == "warning" && c.IsTrue("value")) {
            // The warning effect follows the type. For a fan it also depends on the angle read so
            // far, so "fun" has to come before "warning" in the file for a full circle to get the
            // circle effect.
            if (d.type == DTID_RECT) d.efxWarning = kWarnRect;
            if (d.type == DTID_FUN) d.efxWarning = FunWarning(d.damageNode);
        }
    }
}

void ReadCell(XmlNode e, VRN_CameraZoomCellDesc& d) {
    // Treats a missing or blank attribute as the given fallback; other text has to be a number.
    const auto number = [&](const char* name, float missing) {
        return engine::Trim(e.Text(name)).empty() ? missing : e.Float(name);
    };
    e.Read("playTime", d.playTime);
    e.Read("distance", d.distance);
    // The fallback is -1 and not 0, because 0 is a valid start while a value below 0 means no
    // blur.
    d.blurStart = number("blurStart", -1);
    d.blurDuration = number("blurDuration", 0);
}

void ReadCell(XmlNode e, VRN_MovePosAttackDesc& d) {
    e.Read("moveDistance", d.moveDistance);
    for (XmlNode c : e) {
        if (c.Name() == "efx") {
            c.Read("prefab", d.efxTemplate);
        } else if (c.Name() == "isCarryOffTarget") {
            c.ReadWord("value", d.isCarryOffTarget);
        } else if (c.Name() == "isStopForTarget") {
            c.ReadWord("value", d.isStopForTarget);
        }
    }
}

void ReadCell(XmlNode e, VRN_FireFlyAttackDesc& d) {
    e.Read("flySpeed", d.flySpeed);
    e.Read("flyTime", d.flyTime);
    e.Read("fireTime", d.fireTime);
    e.Read("neerDistance", d.neerDistance);
    e.Read("firePosObj", d.firePos);
    // Any number other than 0 sets the flag.
    d.bThroughFlag = e.Int("bThroughFlag") != 0;
    e.ParseBoolFromInt("bOnGound", d.bOnGound);
    e.ReadOptional("projectile", d.projectile);
    e.ReadOptional("TanTanLeCount", d.TanTanLeCount);
    e.ReadOptional("TanTanLeDis", d.TanTanLeDis);
    e.ReadOptional("dizzyTime", d.dizzyTime);
    e.ReadOptional("displayWidth", d.displayWidth);
    e.ReadOptional("displayLength", d.displayLength);
    // The bullet's own values sit in a child element. Without it, `bulletNum` stays 0 and
    // `bulletTemplate` stays empty.
    for (XmlNode c : e) {
        if (c.Name() == "bullet") {
            c.Read("num", d.bulletNum);
            c.Read("angle", d.fAngle);
            c.Read("prefab", d.bulletTemplate);
            c.ParseBoolFromInt("bTakeAwayTarget", d.bTakeAwayTarget);
            c.ParseBoolFromInt("disappearWhenTouchWall", d.disappearWhenTouchWall);
            c.ParseBoolFromInt("bCanNotMoveWhenTakenAway", d.bCanNotMoveWhenTakenAway);
            c.ParseBoolFromInt("bEndTheSkillWhenDisappear", d.bEndTheSkillWhenDisappear);
            c.ParseBoolFromInt("bTraceTarget", d.bTraceTarget);
            c.ParseBoolFromInt("bAttachToSkill", d.bAttachToSkill);
            c.ParseBoolFromInt("bAttackMoreThanOnce", d.bAttackMoreThanOnce);
        } else if (c.Name() == "cameraShake") {
            // Unlike in a damage cell, "blurtime" isn't looked at, so this shake has no blur.
            d.cameraShakeDesc = ReadCameraShake(c);
        }
    }
}

void ReadCell(XmlNode e, VRN_CollideDamageDesc& d) {
    for (XmlNode c : e) {
        if (c.Name() == "endCarryOffTargetTime") {
            c.Read("value", d.endCarryOffTargetTime);
        }
    }
}

void ReadCell(XmlNode e, VRN_CurveDamageCellDesc& d) {
    for (XmlNode c : e) {
        if (c.Name() == "curve") {
            // One record is added per "curve", after its children were read. Each "damageCell"
            // writes to the same three fields, so the last one counts: a curve with three of them
            // still gives one record.
            VRN_OneCurveDamageInfo curve;
            c.Read("offsetAngle", curve.offsetAngle);
            c.Read("length", curve.length);
            for (XmlNode cell : c) {
                if (cell.Name() == "damageCell") {
                    cell.Read("hitTime", curve.hitTime);
                    cell.Read("width", curve.damageWidth);
                    // This "length" is that of the damage area; the one on the "curve" element is
                    // the length of the curve itself.
                    cell.Read("length", curve.damageLength);
                }
            }
            d.curveDamageInfoList.push_back(curve);
        }
    }
}

void ReadCell(XmlNode e, VRN_ImmuneCellDesc& d) {
    e.Read("startTime", d.startTime);
    e.Read("keepTime", d.keepTime);
}

void ReadCell(XmlNode e, VRN_BreakPrepareDesc& d) {
    e.Read("breakDamageHP", d.breakDamageHP);
    for (XmlNode c : e) {
        if (c.Name() == "behitAction") {
            c.Read("action", d.behitAction);
        } else if (c.Name() == "UI") {
            c.ReadWord("used", d.isUsedUI);
        }
    }
}

void ReadCell(XmlNode e, VRN_BossDeathFromSkyDesc& d) {
    e.Read("riseTime", d.riseTime);
    e.Read("prepareDownTime", d.prepareDownTime);
    e.Read("downTime", d.downTime);
    e.Read("efxPrefab", d.efxTemplate);
}

void ReadCell(XmlNode e, VRN_ActionCellDesc& d) {
    e.Read("name", d.name);
    e.ReadOptional("playTime", d.playTime);
    e.ReadOptional("delayTime", d.delayTime);
    e.ParseBoolFromInt("shouldAttachToOwner", d.shouldAttachToOwner);
    for (XmlNode c : e) {
        if (c.Name() == "efx") {
            c.Read("value", d.efx);
        } else if (c.Name() == "setStartTime") {
            c.Read("value", d.setStartTime);
        } else if (c.Name() == "speed") {
            c.Read("value", d.speed);
        } else if (c.Name() == "sound1") {
            c.Read("value", d.sound1);
        } else if (c.Name() == "sound2") {
            c.Read("value", d.sound2);
        } else if (c.Name() == "fun") {
            // Here the shape element sets the type, whereas a damage cell reads it from an
            // attribute. If both shapes are present, the later one wins. The shape is read before
            // `FunWarning`, which needs its angle.
            ReadFun(c, d.damageNode);
            d.efxWarning = FunWarning(d.damageNode);
            d.type = DTID_FUN;
        } else if (c.Name() == "rect") {
            ReadRect(c, d.damageNode);
            d.efxWarning = kWarnRect;
            d.type = DTID_RECT;
        }
    }
}

void ReadCell(XmlNode e, VRN_SummonCellDesc& d) {
    e.ReadOptional("posType", d.npcPosType);
    for (XmlNode c : e) {
        if (c.Name() == "npc") {
            // Reads a flag written as a word, ignoring case: "True" is true, "1" is reported as
            // malformed. Without the attribute, the field keeps its default.
            const auto word = [&](const char* name, bool& field) {
                if (!c.Has(name)) return;
                const std::string value = engine::ToLower(c.Text(name));
                if (value != "true" && value != "false") c.Malformed(name, "true or false");
                field = value == "true";
            };
            // Several "npc" children don't add up: they all write to the same record, and a later
            // one overrides the values it gives.
            c.ReadOptional("npcID", d.npcID);
            c.ReadOptional("count", d.npcCount);
            c.ReadOptional("dis", d.npcDis);
            c.ReadOptional("killBefore", d.killBefore);
            c.ReadOptional("buffID", d.buffID);
            c.ReadOptional("lifeTime", d.lifeTime);
            word("deadthToKill", d.deadthToKill);
            word("followMe", d.followMe);
            c.ReadOptional("summonType", d.summonType);
        }
    }
}

void ReadCell(XmlNode e, VRN_PositionCellDesc& d) {
    e.ParseBoolFromInt("attachToActor", d.AttachToActor);
    e.ParseBoolFromInt("syncRotation", d.SyncRotation);
    e.ParseBoolFromInt("syncOwnerPosition", d.SyncOwnerPosition);
    e.ParseBoolFromInt("lookAtActor", d.LookAtActor);
    e.ReadOptional("behaviorSkillId", d.BehaviorSkillId);
    e.ReadOptional("speed", d.Speed);
    e.ReadOptional("delayMovingTime", d.DelayMovingTime);
    e.ReadOptional("attachOffsetX", d.AttachOffset.x);
    e.ReadOptional("attachOffsetY", d.AttachOffset.y);
    e.ReadOptional("attachOffsetZ", d.AttachOffset.z);
    for (XmlNode c : e) {
        if (c.Name() == "point") {
            // Each "point" adds an entry, so the list keeps the order of the file. The reference
            // is valid until the next `emplace_back`, hence it is used only within this step.
            VRN_PointDesc& point = d.PointList.emplace_back();
            c.ReadOptional("x", point.VRN_Point.x);
            c.ReadOptional("y", point.VRN_Point.y);
            c.ReadOptional("z", point.VRN_Point.z);
            c.ParseBoolFromInt("backToActor", point.BackToActor);
            c.ParseBoolFromInt("endSkill", point.EndSkill);
            c.ParseBoolFromInt("skipWhenTouch", point.SkipWhenTouch);
        } else if (c.Name() == "rotation") {
            // A new entry starts with the defaults of `VRN_RotationDesc`, such as radii from 1 to
            // 2, and the attributes override them one by one.
            VRN_RotationDesc& rotation = d.RotationList.emplace_back();
            c.ReadOptional("speed", rotation.Speed);
            c.ReadOptional("beginRadius", rotation.BeginRadius);
            c.ReadOptional("endRadius", rotation.EndRadius);
            c.ReadOptional("duration", rotation.Duration);
        }
    }
}

// Reads a float that must be a whole number in the file.
void ReadWhole(XmlNode e, const char* attribute, float& field) {
    // A missing attribute leaves the default, such as 10 for a radius.
    if (e.Has(attribute)) field = float(e.Int(attribute));
}

void ReadCell(XmlNode e, VRN_BuffFactoryCellDesc& d) {
    ReadWhole(e, "radius", d.Radius);
    e.ReadOptional("delay", d.Delay);
}

void ReadCell(XmlNode e, VRN_ForceFactoryCellDesc& d) {
    ReadWhole(e, "radius", d.Radius);
    ReadWhole(e, "speed", d.Speed);
    e.ReadOptional("delay", d.Delay);
    e.ReadOptional("lastTime", d.LastTime);
    e.ParseBoolFromInt("isAoe", d.IsAoe);
}

void ReadCell(XmlNode e, VRN_CompositedSkillCellDesc& d) {
    for (XmlNode c : e) {
        if (c.Name() == "subSkillDesc") {
            // The entry is added before its attributes are read, so an element without attributes
            // still counts, with ID 0 and no delay.
            VRN_SubSkillDesc& skill = d.SkillList.emplace_back();
            c.ReadOptional("skillId", skill.SkillId);
            c.ReadOptional("delayTime", skill.DelayTime);
        }
    }
}

void ReadCell(XmlNode e, VRN_StealthCellDesc& d) {
    // Unlike elsewhere, malformed times aren't errors but count as 0.
    d.startTime = engine::ParseFloat(e.Text("disappearTime")).value_or(0);
    d.durationTime = engine::ParseFloat(e.Text("duration")).value_or(0);
}

// ---- elements of a skill

void DoSkillCellData(std::unique_ptr<VRN_ISkillCellData> cell, XmlNode e, VRN_SkillClassDisplayDesc& skill) {
    // Takes ownership of the cell and reads the attributes of the base class, which needs no
    // knowledge of the concrete type.
    e.Read("prefabPath", cell->templatePath);
    if (e.Name() != "cameraZoom")
        e.ReadOptional("stage", cell->stage);  // camera zooms always belong to the cast stage
    // A cell without a "stage" has 1 from its default and goes to the cast list. With a value
    // other than 0 or 1, the cell is in neither list and is destroyed on return.
    if (cell->stage == 1)
        skill.castStageDataList.push_back(std::move(cell));
    else if (cell->stage == 0)
        skill.prepareStageDataList.push_back(std::move(cell));
}

// `Desc` selects the `ReadCell` overload. A new kind of cell needs a struct derived from
// `VRN_ISkillCellData`, such an overload and a row in `kSkillElements`. The overload must be
// declared before the table.
template <class Desc>
void AddCell(XmlNode e, VRN_SkillClassDisplayDesc& skill) {
    auto cell = std::make_unique<Desc>();
    ReadCell(e, *cell);
    DoSkillCellData(std::move(cell), e, skill);
}

// Has the signature of `AddCell` so that it fits in the table, but it adds no cell: it fills the
// skill's single `prepareStage`. A second element replaces the first.
void ReadPrepareStage(XmlNode e, VRN_SkillClassDisplayDesc& skill) {
    VRN_PrepareStage& stage = skill.prepareStage.emplace();
    e.ReadWord("open", stage.open);
    e.Read("keepTime", stage.keepTime);
    for (XmlNode c : e) {
        if (c.Name() == "isLookAtTarget") {
            c.ReadWord("value", stage.isLookAtTarget);
        }
    }
}

// Within a stage, cells are sorted by `pass`, then by their order in the file.
struct SkillElement {
    int pass;
    std::string_view name;
    void (*read)(XmlNode, VRN_SkillClassDisplayDesc&);
};
// `pass` must be 0, 1 or 2, because `ReadSkillDisplays` runs only these passes. The names are
// unique, so a child is read at most once. Children with a name that isn't listed are ignored.
constexpr SkillElement kSkillElements[] = {
    {0, "damage", AddCell<VRN_OneDamageInfo>},
    {1, "cameraZoom", AddCell<VRN_CameraZoomCellDesc>},
    {2, "moveAttack", AddCell<VRN_MovePosAttackDesc>},
    {2, "fireFlyAttack", AddCell<VRN_FireFlyAttackDesc>},
    {2, "colliderDamage", AddCell<VRN_CollideDamageDesc>},
    {2, "curveDamage", AddCell<VRN_CurveDamageCellDesc>},
    {2, "immune", AddCell<VRN_ImmuneCellDesc>},
    {2, "attackBreak", AddCell<VRN_BreakPrepareDesc>},
    {2, "prepareStage", ReadPrepareStage},
    {2, "bossDeathFromSky", AddCell<VRN_BossDeathFromSkyDesc>},
    {2, "actionCell", AddCell<VRN_ActionCellDesc>},
    {2, "summonCell", AddCell<VRN_SummonCellDesc>},
    {2, "positionCell", AddCell<VRN_PositionCellDesc>},
    {2, "buffFactoryCell", AddCell<VRN_BuffFactoryCellDesc>},
    {2, "forceFactoryCell", AddCell<VRN_ForceFactoryCellDesc>},
    {2, "compositedSkillCell", AddCell<VRN_CompositedSkillCellDesc>},
    {2, "stealthCell", AddCell<VRN_StealthCellDesc>},
};

}  // namespace

void ReadSkillDisplays(XmlNode root, std::string_view file, SkillDisplayMap& out) {
    EachEntry(root, file, [&](XmlNode e) {
        // The record stays local until it is complete. If a child throws, the skill is dropped as
        // a whole and `out` isn't touched.
        VRN_SkillClassDisplayDesc skill;
        e.Read("skillID", skill.skillID);
        e.Read("prefabPath", skill.templatePath);
        // Goes through the children once per pass, which sorts the cells without a separate step.
        // Children in the order "actionCell", "cameraZoom", "damage" end up in the cast list as
        // damage, cameraZoom, actionCell.
        for (int pass = 0; pass < 3; ++pass)
            for (XmlNode child : e)
                for (const SkillElement& element : kSkillElements)
                    if (element.pass == pass && child.Name() == element.name) element.read(child, skill);
        // The ID is copied first because the record is moved into the map. The first skill with an
        // ID is kept; a later one is logged and dropped.
        const int id = skill.skillID;
        if (!out.try_emplace(id, std::move(skill)).second)
            LogMgr::ConsoleError("SkillClassDisplayDescMap ID 重复 skillID:" + engine::ToText(id));
    });
}

void ReadComposeSkills(XmlNode root, std::string_view file, std::vector<VRN_ComposeSkillDesc>& out) {
    EachEntry(root, file, [&](XmlNode e) {
        VRN_ComposeSkillDesc rule;
        e.Read("srcSkillID", rule.srcSkillID);
        e.Read("dstSkillID", rule.dstSkillID);
        e.Read("composeSkillID", rule.composeSkillID);
        for (XmlNode c : e) {
            if (c.Name() == "action") {
                c.Read("changeTime", rule.changeTime);
                // An empty "startTime" is allowed and leaves 0, so it is tested before it is read
                // as a number.
                if (!c.Text("startTime").empty()) c.Read("startTime", rule.startTime);
                c.ReadOptional("ratio", rule.ratio);
                c.ReadOptional("order", rule.order);
                // The presence of the attribute matters, not its value: order="0" also switches
                // the rule to ordered choice. Once set by one "action", a later one without it
                // doesn't clear the flag.
                rule.isOrder = rule.isOrder || c.Has("order");
                c.ReadOptional("defaultOrder", rule.defaultorder);
            }
        }
        // Several rules for the same pair are expected, so duplicates aren't checked. The order of
        // the file has to be kept, because `GetComposeSkillDesc` takes the mode from the first
        // rule and settles ties by position.
        out.push_back(rule);
    });
}

void ReadChangeSkills(XmlNode root, std::string_view file, std::vector<VRN_ChangeSkillDesc>& out) {
    EachEntry(root, file, [&](XmlNode e) {
        // Entries aren't checked for duplicates; `GetChangeSkillID` uses the first that matches.
        out.push_back({e.Int("srcSkillID"), e.Int("dstSkillID"), e.Int("changeType")});
    });
}

void ReadSkillBehits(XmlNode root, std::string_view file, SkillBehitMap& out) {
    EachEntry(root, file, [&](XmlNode e) {
        VRN_SkillBehitDisplayDesc behit;
        e.Read("weight", behit.skillWeight);
        e.Read("body", behit.creatureBody);
        behit.isNonControl = e.IsTrue("isNonControl");
        // Without this flag the "behit" children are ignored, and the record keeps `BT_NONE` and
        // an empty action list. It is still stored, so a lookup finds it.
        if (behit.isNonControl) {
            for (XmlNode c : e) {
                if (c.Name() == "behit") {
                    behit.behitType = BehitType(c.Int("type"));
                    // A later "behit" replaces the actions of an earlier one instead of adding to
                    // them.
                    behit.actionList.clear();
                    for (XmlNode a : c) {
                        if (a.Name() == "nonControlTime") {
                            behit.nonControlSet = {a.Int("value"), a.IsTrue("reset")};
                        } else if (a.Name() == "action") {
                            behit.actionList.emplace_back(a.Text("name"));
                        }
                    }
                }
            }
        }
        // Computed before the record is moved into the map. `GetSkillBehitDisplayDesc` has to
        // build the same key from weight and body to find the entry.
        const int key = HashCodeForShort2(behit.skillWeight, behit.creatureBody, 100);
        if (!out.try_emplace(key, std::move(behit)).second)
            LogMgr::ConsoleError(
                engine::Format("{0}: skipped {1}: an earlier entry has the same weight and body", file, e.Tag()));
    });
}
