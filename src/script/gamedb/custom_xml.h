#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "script/gamedb/xml_node.h"

namespace pugi {
class xml_document;
}

// One XML data file, open. Its entries are the children of the top element "root". Document types and their
// entities are never read: the files come over the network.
class CustomXML {
public:
    // By asset path, without extension. False and one log line when it is missing or no XML; what was open before
    // stays open then.
    bool OpenXml(std::string_view filePath, bool bDecode);
    void OpenString(std::string_view text);  // throws FormatError
    XmlNode ReadAll() const;                 // "root", whose children are the entries; nothing without one
    XmlNode ReadNode(const char* nodeName) const;

    // ---- For the tools that write such files. Errors of files and XML are thrown.
    void OpenXmlInEditor(std::string_view filePath);
    static bool CreateXml(const std::string& filePath);  // false when the file exists
    static bool RemoveAll(const std::string& filePath);  // empties "root"; false without a file
    void RemoveAllChild();
    void RemoveElementsByAttrib(const char* attribName, std::string_view attribValue);
    XmlNode GetEmptyElement(const char* name);  // outside the document until it is inserted
    XmlNode InsertElement(XmlNode node);        // a copy becomes the last child of "root"
    XmlNode InsertElement(XmlNode parent, XmlNode node);
    void SaveXml() const;

    bool IsOpen() const { return m_xmlDoc != nullptr; }

private:
    std::string m_filePath;
    std::shared_ptr<pugi::xml_document> m_xmlDoc;
    std::shared_ptr<pugi::xml_document> m_loose;  // holds the elements that aren't inserted
};

// Reads the description of a physics scene for the map tools. Look-ups in nothing, or for nothing, give nothing.
class CustomXmlData {
public:
    void OpenXmlInEditor(std::string_view filePath);
    XmlNode ReadSceneDesc() const;
    std::vector<XmlNode> ReadActorDescs() const;
    std::vector<XmlNode> ReadJointDescs() const;

    static std::optional<std::string> GetChildNodeInnerText(XmlNode parentNode, const char* childName);
    static std::optional<std::string> GetChildElementAttribValue(XmlNode parentNode, const char* childElementName,
                                                                 const char* attribName);
    static std::optional<std::string> GetAttribValue(XmlNode node, const char* attribName);
    static XmlNode GetSingleChildNode(XmlNode parentNode, const char* childName);
    static XmlNode GetChildNodeByNameAndAttrib(XmlNode parentNode, const char* nodeName, const char* attribName,
                                               const char* attribValue);

private:
    std::string m_filePath;
    std::shared_ptr<pugi::xml_document> m_xmlDoc;
};
