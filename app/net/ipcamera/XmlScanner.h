#pragma once

#include <list>
#include <map>
#include <string>
#include <string_view>

struct XmlElement {
    std::string name;
    /// Without blanks around it, as it stands in the XML; empty when there are elements inside.
    std::string text;
    std::map<std::string, std::string> attributes;
};

/// The elements of that name, whatever prefix they have; those without one are not found. For the answers of cameras,
/// many of which are no proper XML.
std::list<XmlElement> xmlGetElements(std::string_view text, std::string_view name);

/// Puts the characters in the place of their references.
std::string decodeXml(std::string_view text);
std::string encodeXml(std::string_view text);
