/*
 * Loads XML text into pugixml documents, hands out `XmlNode` handles into them, and writes changed
 * documents back to disk. `OpenXml` gets its text from `LoadText` and reports failures by a log
 * and false, while the editing functions read files directly and let `FormatError` out. Both ways
 * go through `Parse`, and `SaveXml` writes to the path that was stored when the document was
 * opened. A handle holds only a raw node pointer, so it may be used only while the object that
 * owns the document lives and keeps that document open.
 */
#include "script/gamedb/custom_xml.h"

#include <algorithm>
#include <pugixml.hpp>
#include <sstream>

#include "core/log_mgr.h"
#include "core/missing_content.h"
#include "core/text_asset.h"
#include "engine/services/files.h"
#include "engine/services/paths.h"
#include "engine/services/text.h"

namespace {

using Document = std::shared_ptr<pugi::xml_document>;

// pugixml copies the buffer, so `text` needn't outlive the call. Throws instead of returning a
// partly read document.
Document Parse(std::string_view text) {
    auto document = std::make_shared<pugi::xml_document>();
    // Keeps comments, so that tools don't lose them when they save the file. `XmlNode::ChildCount` counts them,
    // too.
    const unsigned options = pugi::parse_default | pugi::parse_comments | pugi::parse_declaration;
    const auto result = document->load_buffer(text.data(), text.size(), options, pugi::encoding_utf8);
    if (!result) {
        const auto line = 1 + std::ranges::count(text.substr(0, std::size_t(result.offset)), '\n');
        throw FormatError(engine::Format("{0} at line {1}", result.description(), line));
    }
    return document;
}

Document Load(const std::string& file) {
    auto text = engine::ReadFile(file);
    if (!text) throw FormatError("can't read " + file);
    return Parse(*text);
}

// Builds the whole text in memory before it touches the file. `Parse` keeps the XML declaration as
// a node, so the file's own declaration is written back here.
void Save(const pugi::xml_document& document, const std::string& file) {
    std::ostringstream text;
    document.save(text, "  ", pugi::format_default, pugi::encoding_utf8);
    if (!engine::WriteFileAtomically(file, text.str())) throw FormatError("can't write " + file);
}

// Leads from a handle back to pugixml for changes. On a null node, pugixml's functions do nothing
// and return null nodes or empty values, so the callers don't check for a missing "root".
pugi::xml_node Raw(XmlNode node) { return pugi::xml_node(node.Raw()); }

// For example, "Data/skill/ChangeSkillDesc" becomes "Resources/Data/skill/ChangeSkillDesc.xml"
// below the application's data folder.
std::string ResourceFile(std::string_view path) {
    return engine::Format("{0}/Resources/{1}.xml", engine::Paths().applicationData.string(), path);
}

}  // namespace

bool CustomXML::OpenXml(std::string_view filePath, bool bDecode) {
    const auto text = LoadText(std::string(filePath), bDecode);
    if (!text) {
        LogMgr::ConsoleLog(engine::Format("Error  加载XML 失败: {0}", filePath));
        return false;
    }
    try {
        // The member changes only after `Parse` has returned, so an exception leaves the old
        // document in place. After success the old document is released, and handles into it must
        // not be used any more.
        m_xmlDoc = Parse(*text);
    } catch (const FormatError& error) {
        TellBroken(engine::Format("error!  load XML   path:{0}     \n{1}", filePath, error.what()));
        TellSenseless(std::string(filePath));
        return false;
    }
    m_filePath = ResourceFile(filePath);
    return true;
}

// Sets no path for `SaveXml`. When `Parse` throws, the previous document stays open.
void CustomXML::OpenString(std::string_view text) { m_xmlDoc = Parse(text); }

XmlNode CustomXML::ReadAll() const {
    return m_xmlDoc ? XmlNode(m_xmlDoc->child("root").internal_object()) : XmlNode();
}

XmlNode CustomXML::ReadNode(const char* nodeName) const { return ReadAll().Child(nodeName); }

// Takes a path without extension like `OpenXml`, but reads the file in the resource folder itself.
void CustomXML::OpenXmlInEditor(std::string_view filePath) {
    m_filePath = ResourceFile(filePath);
    m_xmlDoc = Load(m_filePath);
}

// `filePath` is used as it stands: no folder or extension is added, unlike in `OpenXmlInEditor`.
bool CustomXML::CreateXml(const std::string& filePath) {
    LogMgr::ConsoleLog("filepath=" + filePath);
    if (engine::ReadFile(filePath)) {
        LogMgr::ConsoleLog("filPath is exist!");
        return false;
    }
    // The top element must be called "root", because `ReadAll` looks for that name.
    Save(*Parse(R"(<?xml version="1.0" encoding="utf-8" standalone="yes"?><root/>)"), filePath);
    return true;
}

bool CustomXML::RemoveAll(const std::string& filePath) {
    if (!engine::ReadFile(filePath)) return false;
    // Fills the members directly, because `filePath` is already complete and `OpenXmlInEditor`
    // would add a folder and an extension to it.
    CustomXML xml;
    xml.m_filePath = filePath;
    xml.m_xmlDoc = Load(filePath);
    xml.RemoveAllChild();
    xml.SaveXml();
    return true;
}

// Changes only the document in memory, until `SaveXml` is called. The attributes of "root" stay.
void CustomXML::RemoveAllChild() { Raw(ReadAll()).remove_children(); }

// Looks only at the direct children of "root". pugixml reads a missing attribute as empty text, so
// an empty `attribValue` also removes the elements that lack the attribute.
void CustomXML::RemoveElementsByAttrib(const char* attribName, std::string_view attribValue) {
    pugi::xml_node root = Raw(ReadAll());
    for (pugi::xml_node child = root.first_child(), next; child; child = next) {
        // Must be read before the removal, which destroys `child` and its link to the next node.
        next = child.next_sibling();
        // `Parse` keeps comments as nodes. Without the type check, an empty `attribValue` would
        // remove them, too.
        if (child.type() == pugi::node_element && child.attribute(attribName).value() == attribValue)
            root.remove_child(child);
    }
}

// pugixml nodes must belong to a document, so new elements live in `m_loose`. They stay there
// until this object is destroyed, even after `InsertElement` has copied them.
XmlNode CustomXML::GetEmptyElement(const char* name) {
    if (!m_loose) m_loose = std::make_shared<pugi::xml_document>();
    return XmlNode(m_loose->append_child(name).internal_object());
}

XmlNode CustomXML::InsertElement(XmlNode node) { return InsertElement(ReadAll(), node); }

// Copies the node with its whole subtree, since it usually comes from another document. Later
// changes to `node` don't reach the copy, so go on with the returned handle.
XmlNode CustomXML::InsertElement(XmlNode parent, XmlNode node) {
    return XmlNode(Raw(parent).append_copy(Raw(node)).internal_object());
}

void CustomXML::SaveXml() const {
    if (!m_xmlDoc) throw FormatError("no document is open");
    Save(*m_xmlDoc, m_filePath);
}

void CustomXmlData::OpenXmlInEditor(std::string_view filePath) {
    // No slash is put between the folder and `filePath`, unlike in `ResourceFile`, so `filePath`
    // has to bring its own.
    m_filePath = engine::Format("{0}{1}.xml", engine::Paths().applicationData.string(), filePath);
    m_xmlDoc = Load(m_filePath);
}

XmlNode CustomXmlData::ReadSceneDesc() const {
    if (!m_xmlDoc) return {};
    return XmlNode(
        m_xmlDoc->first_element_by_path("NXUSTREAM2/NxuPhysicsCollection/NxSceneDesc").internal_object());
}

namespace {

// Keeps the order of the document, so `GetChildNodeByNameAndAttrib` finds the first match.
std::vector<XmlNode> ChildrenNamed(XmlNode parent, std::string_view name) {
    std::vector<XmlNode> found;
    for (XmlNode child : parent)
        if (child.Name() == name) found.push_back(child);
    return found;
}

}  // namespace

std::vector<XmlNode> CustomXmlData::ReadActorDescs() const {
    return ChildrenNamed(ReadSceneDesc(), "NxActorDesc");
}
std::vector<XmlNode> CustomXmlData::ReadJointDescs() const {
    return ChildrenNamed(ReadSceneDesc(), "NxD6JointDesc");
}

// A child without text gives an empty string, while a missing child gives nullopt. The text "a",
// an element that contains "c" and the text "d" together give "acd".
std::optional<std::string> CustomXmlData::GetChildNodeInnerText(XmlNode parentNode, const char* childName) {
    const XmlNode child = GetSingleChildNode(parentNode, childName);
    if (!child) return std::nullopt;
    std::string text;  // the text of the whole subtree
    struct Walker : pugi::xml_tree_walker {
        std::string& text;
        explicit Walker(std::string& text) : text(text) {}
        bool for_each(pugi::xml_node& node) override {
            if (node.type() == pugi::node_pcdata || node.type() == pugi::node_cdata) text += node.value();
            // False would end the walk at this node.
            return true;
        }
    } walker(text);
    Raw(child).traverse(walker);
    return text;
}

std::optional<std::string> CustomXmlData::GetChildElementAttribValue(XmlNode parentNode,
                                                                     const char* childElementName,
                                                                     const char* attribName) {
    // A missing child becomes an empty node, which `GetAttribValue` turns into nullopt.
    return GetAttribValue(GetSingleChildNode(parentNode, childElementName), attribName);
}

std::optional<std::string> CustomXmlData::GetAttribValue(XmlNode node, const char* attribName) {
    if (!node || !attribName) return std::nullopt;
    return std::string(node.Text(attribName));
}

XmlNode CustomXmlData::GetSingleChildNode(XmlNode parentNode, const char* childName) {
    return childName ? parentNode.Child(childName) : XmlNode();
}

XmlNode CustomXmlData::GetChildNodeByNameAndAttrib(XmlNode parentNode, const char* nodeName,
                                                   const char* attribName, const char* attribValue) {
    if (!nodeName || !attribName || !attribValue) return {};
    for (XmlNode child : ChildrenNamed(parentNode, nodeName))
        if (child.Text(attribName) == attribValue) return child;
    return {};
}
