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

// An XML data file. Its entries are the children of the top element "root". For safety, document types and their
// entities are ignored, because the files come from the network.
class CustomXML {
public:
    // Opens the asset with this path, which has no extension. When it is missing or isn't XML, logs this, returns
    // false, and keeps the previous file open.
    bool OpenXml(std::string_view filePath, bool bDecode);
    void OpenString(std::string_view text);  // throws FormatError
    XmlNode ReadAll() const;                 // returns "root", or an empty node when it is missing
    XmlNode ReadNode(const char* nodeName) const;

    // ---- For tools that write such files. These functions throw when a file or its XML is faulty.
    void OpenXmlInEditor(std::string_view filePath);
    static bool CreateXml(const std::string& filePath);  // returns false when the file already exists
    static bool RemoveAll(const std::string& filePath);  // empties "root"; returns false when the file is missing
    void RemoveAllChild();
    void RemoveElementsByAttrib(const char* attribName, std::string_view attribValue);
    XmlNode GetEmptyElement(const char* name);  // creates an element; `InsertElement` adds it to the document
    XmlNode InsertElement(XmlNode node);        // appends a copy to "root" and returns the copy
    XmlNode InsertElement(XmlNode parent, XmlNode node);
    void SaveXml() const;

    bool IsOpen() const { return m_xmlDoc != nullptr; }

private:
    std::string m_filePath;
    std::shared_ptr<pugi::xml_document> m_xmlDoc;
    std::shared_ptr<pugi::xml_document> m_loose;  // holds the results of `GetEmptyElement`
};

// Reads the description of a physics scene for the map tools. The functions accept empty nodes and null names, and
// then return an empty node or nullopt.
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
