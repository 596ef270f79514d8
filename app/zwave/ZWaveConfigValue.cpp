#include "app/zwave/ZWaveConfigValue.h"

#include "app/foundation/StringHelpers.h"
#include "app/net/zwave/ZWaveReport.h"
#include "engine/platform/FileUtils.h"

#include <cstdlib>
#include <functional>
#include <tinyxml2.h>

using tinyxml2::XMLElement;

namespace {

constexpr char FOLDER[] = "zwave_device/config/";

/// Runs `visit` with the root element. False when the file isn't there or isn't XML.
bool visitFile(const std::string& name, const std::function<void(const XMLElement&)>& visit) {
    const std::string xml = engine::FileUtils::getInstance()->readTextFile(FOLDER + name);
    tinyxml2::XMLDocument document(true, tinyxml2::COLLAPSE_WHITESPACE);
    if (document.Parse(xml.c_str(), xml.size()) != tinyxml2::XML_SUCCESS || !document.RootElement())
        return false;
    visit(*document.RootElement());
    return true;
}

void visitChildren(const XMLElement& parent, const std::function<void(const XMLElement&)>& visit) {
    for (const XMLElement* child = parent.FirstChildElement(); child; child = child->NextSiblingElement())
        visit(*child);
}

/// The files go by the order of the attributes, not by their names. Null when there are fewer.
const char* findAttribute(const XMLElement& element, int position) {
    const tinyxml2::XMLAttribute* attribute = element.FirstAttribute();
    for (; attribute && position > 1; --position)
        attribute = attribute->Next();
    return attribute ? attribute->Value() : nullptr;
}

bool hasHexadecimal(const XMLElement& element, int position, unsigned number) {
    const char* text = findAttribute(element, position);
    return text && std::strtoul(text, nullptr, 16) == number;
}

bool isConfigurationClass(const XMLElement& element) {
    const char* id = findAttribute(element, 1);
    return id && textToInt(id) == CONFIGURATION;
}

std::string readText(const XMLElement& element, const char* attribute, const std::string& otherwise = {}) {
    const char* text = element.Attribute(attribute);
    return text ? text : otherwise;
}

/// The first child is the help text, the others are the choices.
ZWaveConfigValue readValue(const XMLElement& element, const XMLElement& help) {
    ZWaveConfigValue value;
    value.size = readText(element, "size", value.size);
    value.type = readText(element, "type");
    value.genre = readText(element, "genre");
    value.index = readText(element, "index");
    value.label = readText(element, "label");
    value.value = readText(element, "value");
    value.readOnly = readText(element, "read_only", value.readOnly);
    value.min = readText(element, "min");
    value.max = readText(element, "max");
    value.units = readText(element, "units");
    if (const char* text = help.GetText())
        value.help = text;
    for (const XMLElement* item = help.NextSiblingElement(); item; item = item->NextSiblingElement())
        value.items.emplace_back(readText(*item, "label"), readText(*item, "value"));
    return value;
}

void readDescription(const std::string& path, std::vector<ZWaveConfigValue>& values) {
    visitFile(path, [&values](const XMLElement& root) {
        visitChildren(root, [&values](const XMLElement& commandClass) {
            if (!isConfigurationClass(commandClass))
                return;
            visitChildren(commandClass, [&values](const XMLElement& element) {
                if (const XMLElement* help = element.FirstChildElement())
                    values.push_back(readValue(element, *help));
            });
        });
    });
}

} // namespace

std::optional<std::vector<ZWaveConfigValue>> readZWaveConfigValues(unsigned manufacturerId, unsigned productType,
                                                                   unsigned productId) {
    std::vector<ZWaveConfigValue> values;
    const auto readProduct = [&](const XMLElement& product) {
        const char* path = findAttribute(product, 4);
        if (path && hasHexadecimal(product, 1, productType) && hasHexadecimal(product, 2, productId))
            readDescription(path, values);
    };
    const auto readManufacturer = [&](const XMLElement& manufacturer) {
        if (hasHexadecimal(manufacturer, 1, manufacturerId))
            visitChildren(manufacturer, readProduct);
    };
    const auto readIndex = [&](const XMLElement& root) { visitChildren(root, readManufacturer); };
    return visitFile("manufacturer_specific.xml", readIndex) ? std::optional(values) : std::nullopt;
}
