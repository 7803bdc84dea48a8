#pragma once
#include <string_view>
#include <unordered_map>
#include <vector>

#include "script/gamedb/skill_desc.h"
#include "script/gamedb/xml_node.h"

// These functions read the files of skill displays. Each child of `root` is an entry. An entry with a malformed
// value is skipped, and the log names `file` and the entry.
using SkillDisplayMap = std::unordered_map<int, VRN_SkillClassDisplayDesc>;
using SkillBehitMap = std::unordered_map<int, VRN_SkillBehitDisplayDesc>;

void ReadSkillDisplays(XmlNode root, std::string_view file, SkillDisplayMap& out);
void ReadComposeSkills(XmlNode root, std::string_view file, std::vector<VRN_ComposeSkillDesc>& out);
void ReadChangeSkills(XmlNode root, std::string_view file, std::vector<VRN_ChangeSkillDesc>& out);
void ReadSkillBehits(XmlNode root, std::string_view file, SkillBehitMap& out);

// The key of a `SkillBehitMap`, made from the weight of a hit and the kind of body.
inline int HashCodeForShort2(short value1, short value2, short factor) { return value2 + factor * value1; }
