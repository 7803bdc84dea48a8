#pragma once
#include <string_view>
#include <unordered_map>
#include <vector>

#include "script/gamedb/skill_desc.h"
#include "script/gamedb/xml_node.h"

// The tables of skill displays, each read from the children of a document's top element. An entry with a
// malformed value is left out with one error line that names `file` and the place; the rest is read.
using SkillDisplayMap = std::unordered_map<int, VRN_SkillClassDisplayDesc>;
using SkillBehitMap = std::unordered_map<int, VRN_SkillBehitDisplayDesc>;

void ReadSkillDisplays(XmlNode root, std::string_view file, SkillDisplayMap& out);
void ReadComposeSkills(XmlNode root, std::string_view file, std::vector<VRN_ComposeSkillDesc>& out);
void ReadChangeSkills(XmlNode root, std::string_view file, std::vector<VRN_ChangeSkillDesc>& out);
void ReadSkillBehits(XmlNode root, std::string_view file, SkillBehitMap& out);

// Where the reaction of a body to a hit is kept.
inline int HashCodeForShort2(short value1, short value2, short factor) { return value2 + factor * value1; }
