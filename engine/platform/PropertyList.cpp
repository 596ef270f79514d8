#include "engine/platform/PropertyList.h"

#include "engine/core/Base64.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <glib.h>
#include <tinyxml2.h>

namespace engine::PropertyList {

namespace {

using tinyxml2::XMLElement;

std::string_view textOf(const XMLElement& element) {
    const char* text = element.GetText();
    return text ? text : "";
}

std::string decodeBytes(std::string_view base64) {
    std::string bytes(base64.size() / 4 * 3 + 3, '\0');
    unsigned int length = 0;
    base64DecodeInto(reinterpret_cast<const unsigned char*>(base64.data()), static_cast<unsigned int>(base64.size()),
                     reinterpret_cast<unsigned char*>(bytes.data()), &length);
    bytes.resize(length);
    return bytes;
}

Value readValue(const XMLElement& element, DataElements dataElements);

Value readDictionary(const XMLElement& dictionary, DataElements dataElements) {
    ValueMap map;
    const XMLElement* key = dictionary.FirstChildElement("key");
    while (key) {
        const XMLElement* element = key->NextSiblingElement();
        if (!element)
            break;
        if (Value value = readValue(*element, dataElements); !value.isNull())
            map.insert_or_assign(std::string(textOf(*key)), std::move(value));
        key = element->NextSiblingElement("key");
    }
    return map;
}

Value readArray(const XMLElement& array, DataElements dataElements) {
    ValueVector vector;
    for (const XMLElement* element = array.FirstChildElement(); element; element = element->NextSiblingElement())
        if (Value value = readValue(*element, dataElements); !value.isNull())
            vector.push_back(std::move(value));
    return vector;
}

/// Value::Null for what has no form in the engine.
Value readValue(const XMLElement& element, DataElements dataElements) {
    const std::string_view type = element.Name();
    const std::string_view text = textOf(element); // ends with a zero
    if (type == "string")
        return std::string(text);
    if (type == "integer")
        return static_cast<int>(std::strtoll(text.data(), nullptr, 10)); // larger ones keep their low 32 bits
    if (type == "real")
        return g_ascii_strtod(text.data(), nullptr); // the same in every locale
    if (type == "true" || type == "false")
        return type == "true";
    if (type == "dict")
        return readDictionary(element, dataElements);
    if (type == "array")
        return readArray(element, dataElements);
    if (type == "data" && dataElements == DataElements::AS_STRINGS)
        return decodeBytes(text);
    return {};
}

/// XML has no way to write most control characters.
bool isXmlText(std::string_view text) {
    const auto isForbidden = [](unsigned char character) {
        return character < ' ' && character != '\t' && character != '\n' && character != '\r';
    };
    return std::none_of(text.begin(), text.end(), isForbidden) &&
           g_utf8_validate(text.data(), static_cast<gssize>(text.size()), nullptr);
}

class Writer {
public:
    Writer() : m_xml("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<plist version=\"1.0\">\n") {}

    void write(const ValueMap& map, int depth) {
        line(depth, "<dict>");
        for (const auto& [key, value] : map) {
            if (isWritable(value) && isXmlText(key)) {
                element(depth + 1, "key", key);
                write(value, depth + 1);
            }
        }
        line(depth, "</dict>");
    }

    void write(const ValueVector& vector, int depth) {
        line(depth, "<array>");
        for (const Value& value : vector)
            write(value, depth + 1);
        line(depth, "</array>");
    }

    std::string finish() {
        m_xml += "</plist>\n";
        return std::move(m_xml);
    }

private:
    static bool isWritable(const Value& value) {
        const Value::Type type = value.getType();
        return type != Value::Type::NONE && type != Value::Type::BYTE && type != Value::Type::INT_KEY_MAP;
    }

    void write(const Value& value, int depth) {
        switch (value.getType()) {
        case Value::Type::INTEGER:
            element(depth, "integer", std::to_string(value.asInt()));
            break;
        case Value::Type::FLOAT:
        case Value::Type::DOUBLE:
            real(depth, value.asDouble());
            break;
        case Value::Type::BOOLEAN:
            line(depth, value.asBool() ? "<true/>" : "<false/>");
            break;
        case Value::Type::STRING:
            string(depth, value.asString());
            break;
        case Value::Type::VECTOR:
            write(value.asValueVector(), depth);
            break;
        case Value::Type::MAP:
            write(value.asValueMap(), depth);
            break;
        case Value::Type::NONE:
        case Value::Type::BYTE:
        case Value::Type::INT_KEY_MAP:
            break;
        }
    }

    void real(int depth, double number) {
        char digits[32];
        const auto [end, error] = std::to_chars(digits, digits + sizeof(digits), number);
        element(depth, "real", std::string_view(digits, static_cast<std::size_t>(end - digits)));
    }

    void string(int depth, const std::string& text) {
        if (isXmlText(text))
            element(depth, "string", text);
        else
            element(depth, "data", base64Encode(text));
    }

    void element(int depth, std::string_view name, std::string_view text) {
        indent(depth);
        m_xml.append("<").append(name).append(">");
        escape(text);
        m_xml.append("</").append(name).append(">\n");
    }

    void line(int depth, std::string_view tag) {
        indent(depth);
        m_xml.append(tag).append("\n");
    }

    void indent(int depth) { m_xml.append(static_cast<std::size_t>(depth), '\t'); }

    void escape(std::string_view text) {
        // A reader may drop text that is blank throughout, unless it begins with a reference.
        if (!text.empty() && g_ascii_isspace(text.front())) {
            m_xml.append("&#").append(std::to_string(text.front())).append(";");
            text.remove_prefix(1);
        }
        while (!text.empty()) {
            const std::size_t plain = std::min(text.find_first_of("&<>\r"), text.size());
            m_xml.append(text.substr(0, plain));
            text.remove_prefix(plain);
            if (!text.empty()) {
                m_xml.append(reference(text.front()));
                text.remove_prefix(1);
            }
        }
    }

    static std::string_view reference(char character) {
        switch (character) {
        case '&':
            return "&amp;";
        case '<':
            return "&lt;";
        case '>':
            return "&gt;";
        default:
            return "&#13;"; // as it stands, it would be read as a line feed
        }
    }

    std::string m_xml;
};

} // namespace

Value parse(std::string_view xml, DataElements dataElements) {
    tinyxml2::XMLDocument document;
    if (document.Parse(xml.data(), xml.size()) != tinyxml2::XML_SUCCESS)
        return {};
    const XMLElement* root = document.FirstChildElement("plist");
    const XMLElement* top = root ? root->FirstChildElement() : nullptr;
    return top ? readValue(*top, dataElements) : Value();
}

std::string serialize(const ValueMap& map) {
    Writer writer;
    writer.write(map, 0);
    return writer.finish();
}

std::string serialize(const ValueVector& vector) {
    Writer writer;
    writer.write(vector, 0);
    return writer.finish();
}

} // namespace engine::PropertyList
