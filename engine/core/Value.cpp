#include "engine/core/Value.h"

#include "engine/core/StringUtils.h"
#include "engine/core/Utils.h"

#include <cassert>
#include <cstdlib>
#include <limits>
#include <type_traits>
#include <utility>

namespace engine {

const Value Value::Null;
const ValueVector VALUE_VECTOR_NULL;
const ValueMap VALUE_MAP_NULL;
const ValueMapIntKey VALUE_MAP_INT_KEY_NULL;

namespace {

/// Toward zero, the nearest int when out of range, 0 for not-a-number.
int truncateToInt(double value) {
    using Limits = std::numeric_limits<int>;
    if (value >= Limits::max())
        return Limits::max();
    if (value <= Limits::min())
        return Limits::min();
    return value == value ? static_cast<int>(value) : 0;
}

const std::string& keyText(const std::string& key) {
    return key;
}
std::string keyText(int key) {
    return std::to_string(key);
}

void describe(const Value& value, std::size_t depth, std::string& text);

void describeEntry(const std::string& key, const Value& value, std::size_t depth, std::string& text) {
    text.append(depth + 1, '\t') += key;
    text += ": ";
    describe(value, depth + 1, text);
}

/// `describeEntries` writes what stands between the brackets.
template <typename Entries>
void describeContainer(const char (&brackets)[3], std::size_t depth, std::string& text, Entries describeEntries) {
    if (depth > 0)
        text += '\n'; // a nested container starts on the line after its key
    text.append(depth, '\t') += brackets[0];
    text += '\n';
    describeEntries();
    text.append(depth, '\t') += brackets[1];
    text += '\n';
}

template <typename AnyMap>
void describeMap(const AnyMap& map, std::size_t depth, std::string& text) {
    describeContainer("{}", depth, text, [&] {
        for (const auto& [key, value] : map)
            describeEntry(keyText(key), value, depth, text);
    });
}

void describe(const Value& value, std::size_t depth, std::string& text) {
    switch (value.getType()) {
    case Value::Type::VECTOR:
        describeContainer("[]", depth, text, [&] {
            const ValueVector& elements = value.asValueVector();
            for (std::size_t i = 0; i < elements.size(); ++i)
                describeEntry(std::to_string(i), elements[i], depth, text);
        });
        break;
    case Value::Type::MAP:
        describeMap(value.asValueMap(), depth, text);
        break;
    case Value::Type::INT_KEY_MAP:
        describeMap(value.asIntKeyMap(), depth, text);
        break;
    default:
        text += value.asString() + '\n';
        break;
    }
}

} // namespace

Value::Value() = default;
Value::Value(int value) : m_content(value) {}
Value::Value(float value) : m_content(value) {}
Value::Value(double value) : m_content(value) {}
Value::Value(bool value) : m_content(value) {}
Value::Value(const char* value) : m_content(std::string(value ? value : "")) {}
Value::Value(std::string value) : m_content(std::move(value)) {}
Value::Value(ValueVector value) : m_content(std::move(value)) {}
Value::Value(ValueMap value) : m_content(std::make_unique<ValueMap>(std::move(value))) {}
Value::Value(ValueMapIntKey value) : m_content(std::make_unique<ValueMapIntKey>(std::move(value))) {}

Value::Value(const Value& other) {
    std::visit(
        [this](const auto& content) {
            using T = std::decay_t<decltype(content)>;
            if constexpr (requires { typename T::element_type; })
                m_content = std::make_unique<typename T::element_type>(*content);
            else
                m_content = content;
        },
        other.m_content);
}

Value::Value(Value&& other) noexcept : m_content(std::exchange(other.m_content, Content())) {}

Value& Value::operator=(Value other) noexcept {
    m_content.swap(other.m_content);
    return *this;
}

Value::~Value() = default;

void Value::clear() {
    *this = Value();
}

void Value::reset(Type type) {
    if (type == getType())
        return;
    switch (type) {
    case Type::NONE:
        m_content = std::monostate();
        break;
    case Type::BYTE:
        m_content = static_cast<unsigned char>(0);
        break;
    case Type::INTEGER:
        m_content = 0;
        break;
    case Type::FLOAT:
        m_content = 0.0f;
        break;
    case Type::DOUBLE:
        m_content = 0.0;
        break;
    case Type::BOOLEAN:
        m_content = false;
        break;
    case Type::STRING:
        m_content = std::string();
        break;
    case Type::VECTOR:
        m_content = ValueVector();
        break;
    case Type::MAP:
        m_content = std::make_unique<ValueMap>();
        break;
    case Type::INT_KEY_MAP:
        m_content = std::make_unique<ValueMapIntKey>();
        break;
    }
}

int Value::asInt() const {
    if (const auto* integer = std::get_if<int>(&m_content))
        return *integer;
    if (const auto* text = std::get_if<std::string>(&m_content))
        return std::atoi(text->c_str());
    return truncateToInt(asDouble());
}

float Value::asFloat() const {
    return static_cast<float>(asDouble());
}

double Value::asDouble() const {
    return std::visit(
        [](const auto& content) -> double {
            using T = std::decay_t<decltype(content)>;
            if constexpr (std::is_arithmetic_v<T>)
                return content;
            else if constexpr (std::is_same_v<T, std::string>)
                return utils::atof(content.c_str());
            else
                return 0.0;
        },
        m_content);
}

bool Value::asBool() const {
    if (const auto* text = std::get_if<std::string>(&m_content))
        return *text != "0" && *text != "false";
    return asDouble() != 0.0;
}

std::string Value::asString() const {
    switch (getType()) {
    case Type::BYTE:
        return std::string(1, static_cast<char>(std::get<unsigned char>(m_content)));
    case Type::INTEGER:
        return std::to_string(std::get<int>(m_content));
    case Type::FLOAT:
        return StringUtils::format("%.7f", std::get<float>(m_content));
    case Type::DOUBLE:
        return StringUtils::format("%.16f", std::get<double>(m_content));
    case Type::BOOLEAN:
        return std::get<bool>(m_content) ? "true" : "false";
    case Type::STRING:
        return std::get<std::string>(m_content);
    default:
        return {};
    }
}

const ValueVector& Value::asValueVector() const {
    const auto* vector = std::get_if<ValueVector>(&m_content);
    return vector ? *vector : VALUE_VECTOR_NULL;
}

const ValueMap& Value::asValueMap() const {
    const auto* map = std::get_if<std::unique_ptr<ValueMap>>(&m_content);
    return map ? **map : VALUE_MAP_NULL;
}

const ValueMapIntKey& Value::asIntKeyMap() const {
    const auto* map = std::get_if<std::unique_ptr<ValueMapIntKey>>(&m_content);
    return map ? **map : VALUE_MAP_INT_KEY_NULL;
}

ValueMap& Value::asValueMap() {
    assert(getType() == Type::MAP);
    return *std::get<std::unique_ptr<ValueMap>>(m_content);
}

std::string Value::getDescription() const {
    std::string text = "\n";
    describe(*this, 0, text);
    return text;
}

} // namespace engine
