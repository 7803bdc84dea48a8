#include "script/gamedb/xml_node.h"

#include <iterator>
#include <pugixml.hpp>

#include "engine/services/text.h"

namespace {

pugi::xml_node Node(pugi::xml_node_struct* node) { return pugi::xml_node(node); }

// Returns the node itself if it is an element, otherwise the next sibling element.
pugi::xml_node_struct* ElementFrom(pugi::xml_node node) {
    while (node && node.type() != pugi::node_element) node = node.next_sibling();
    return node.internal_object();
}

}  // namespace

std::string_view XmlNode::Name() const { return Node(m_node).name(); }

int XmlNode::ChildCount() const {
    auto children = Node(m_node).children();
    return int(std::distance(children.begin(), children.end()));
}

XmlNode XmlNode::Child(const char* path) const {
    return XmlNode(Node(m_node).first_element_by_path(path).internal_object());
}

std::string XmlNode::Tag() const {
    std::string tag = "<" + std::string(Name());
    for (pugi::xml_attribute attribute : Node(m_node).attributes())
        tag += std::string(" ") + attribute.name() + "=\"" + attribute.value() + "\"";
    return tag + ">";
}

XmlNode::Iterator& XmlNode::Iterator::operator++() {
    m_node = ElementFrom(Node(m_node).next_sibling());
    return *this;
}

XmlNode::Iterator XmlNode::begin() const { return Iterator(ElementFrom(Node(m_node).first_child())); }

bool XmlNode::Has(const char* attribute) const { return bool(Node(m_node).attribute(attribute)); }

std::string_view XmlNode::Text(const char* attribute) const { return Node(m_node).attribute(attribute).value(); }

int XmlNode::Int(const char* attribute) const {
    if (auto value = engine::ParseInt(Text(attribute))) return *value;
    Malformed(attribute, "an integer");
}

short XmlNode::Short(const char* attribute) const {
    int value = Int(attribute);
    if (value != short(value)) Malformed(attribute, "a 16-bit integer");
    return short(value);
}

float XmlNode::Float(const char* attribute) const {
    if (auto value = engine::ParseFloat(Text(attribute))) return *value;
    Malformed(attribute, "a number");
}

engine::Vec3 XmlNode::Point(const char* x, const char* y, const char* z) const {
    return {Float(x), Float(y), Float(z)};
}

void XmlNode::Malformed(const char* attribute, const char* wanted) const {
    throw FormatError(engine::Format("attribute \"{0}\" is not {1} in {2}", attribute, wanted, Tag()));
}
