#pragma once
#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/services/math.h"

namespace pugi {
struct xml_node_struct;
}

// Thrown when a data file, or a value in it, is missing or malformed.
struct FormatError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// A node of an open XML document: a small handle that is valid as long as the document. An empty handle may be
// used like any other. It has no name, attributes or children.
class XmlNode {
public:
    XmlNode() = default;
    explicit XmlNode(pugi::xml_node_struct* node) : m_node(node) {}
    explicit operator bool() const { return m_node != nullptr; }
    bool operator==(const XmlNode&) const = default;
    pugi::xml_node_struct* Raw() const { return m_node; }

    std::string_view Name() const;
    int ChildCount() const;                 // includes comments
    XmlNode Child(const char* path) const;  // the first child element with this name, or with a path such as "a/b"
    std::string Tag() const;                // the start tag as text, for log lines

    // Walks the child elements in document order; comments and text are left out.
    class Iterator {
    public:
        explicit Iterator(pugi::xml_node_struct* node) : m_node(node) {}
        XmlNode operator*() const { return XmlNode(m_node); }
        Iterator& operator++();
        bool operator==(const Iterator&) const = default;

    private:
        pugi::xml_node_struct* m_node;
    };
    Iterator begin() const;
    Iterator end() const { return Iterator(nullptr); }

    bool Has(const char* attribute) const;
    std::string_view Text(const char* attribute) const;  // empty when missing

    // These throw FormatError when the attribute is missing or malformed.
    int Int(const char* attribute) const;
    short Short(const char* attribute) const;
    float Float(const char* attribute) const;
    engine::Vec3 Point(const char* x, const char* y, const char* z) const;
    // Doesn't throw: a missing attribute is false.
    bool IsTrue(const char* attribute) const { return Text(attribute) == "true"; }

    // These set a field. When the attribute is missing, `Read` throws for a number and sets a text to empty, while
    // `ReadOptional` doesn't change the field.
    void Read(const char* attribute, int& field) const { field = Int(attribute); }
    void Read(const char* attribute, short& field) const { field = Short(attribute); }
    void Read(const char* attribute, float& field) const { field = Float(attribute); }
    void Read(const char* attribute, std::string& field) const { field = Text(attribute); }
    template <class T>
    void ReadOptional(const char* attribute, T& field) const {
        if (Has(attribute)) Read(attribute, field);
    }
    // A flag written as a number: any value but 0 is true.
    void ParseBoolFromInt(const char* attribute, bool& field) const {
        if (Has(attribute)) field = Int(attribute) != 0;
    }
    // Sets the field when the attribute is "true". Other values don't clear it.
    void ReadWord(const char* attribute, bool& field) const { field = field || IsTrue(attribute); }

    [[noreturn]] void Malformed(const char* attribute, const char* wanted) const;

private:
    pugi::xml_node_struct* m_node = nullptr;
};
