#include "app/foundation/JsonHelpers.h"

#include <json/reader.h>
#include <json/writer.h>

#include <cmath>
#include <limits>
#include <memory>
#include <sstream>

namespace {

MYJson::StreamWriterBuilder makeWriterBuilder() {
    MYJson::StreamWriterBuilder builder;
    builder["indentation"] = "";
    builder["commentStyle"] = "None";
    return builder;
}

MYJson::CharReaderBuilder makeReaderBuilder() {
    MYJson::CharReaderBuilder builder;
    builder["collectComments"] = false;
    builder["allowTrailingCommas"] = false;
    return builder;
}

bool holdsInt64(double number) {
    // The upper limit itself is 2^63, the first double that doesn't fit.
    constexpr double LIMIT = -static_cast<double>(std::numeric_limits<long long>::min());
    return number >= -LIMIT && number < LIMIT;
}

} // namespace

std::string jsonToString(const MYJson::Value& value) {
    // Never destroyed: threads may use it until the process is gone.
    static const auto& builder = *new MYJson::StreamWriterBuilder(makeWriterBuilder());
    return MYJson::writeString(builder, value) + '\n';
}

bool parseJson(const std::string& text, MYJson::Value& root) {
    static const auto& builder = *new MYJson::CharReaderBuilder(makeReaderBuilder());
    const std::unique_ptr<MYJson::CharReader> reader(builder.newCharReader());
    try {
        return reader->parse(text.data(), text.data() + text.size(), &root, nullptr);
    } catch (const MYJson::Exception&) {
        // Thrown for nesting that is too deep: a text that doesn't parse, like any other.
        return false;
    }
}

MYJson::Value stringToJson(const std::string& text) {
    MYJson::Value root;
    if (parseJson(text, root))
        return root;
    return root.isObject() || root.isArray() ? MYJson::Value(root.type()) : MYJson::Value();
}

MYJson::Value stringToObject(const std::string& text) {
    MYJson::Value root = stringToJson(text);
    return root.isObject() ? root : MYJson::Value(MYJson::objectValue);
}

const MYJson::Value& jsonMember(const MYJson::Value& value, const char* name) {
    return value.isObject() ? value[name] : MYJson::Value::nullSingleton();
}

const MYJson::Value& jsonElement(const MYJson::Value& value, unsigned index) {
    return value.isArray() ? value[index] : MYJson::Value::nullSingleton();
}

int jsonInt(const MYJson::Value& value) {
    const long long number = jsonInt64(value);
    const bool fits = number >= std::numeric_limits<int>::min() && number <= std::numeric_limits<unsigned>::max();
    return fits ? static_cast<int>(number) : 0;
}

unsigned jsonUint(const MYJson::Value& value) {
    const long long number = jsonInt64(value);
    return number >= 0 && number <= std::numeric_limits<unsigned>::max() ? static_cast<unsigned>(number) : 0;
}

long long jsonInt64(const MYJson::Value& value) {
    switch (value.type()) {
    case MYJson::booleanValue:
        return value.asBool() ? 1 : 0;
    case MYJson::intValue:
    case MYJson::uintValue:
        return value.isInt64() ? value.asInt64() : 0;
    case MYJson::realValue:
        return holdsInt64(value.asDouble()) ? static_cast<long long>(value.asDouble()) : 0;
    default:
        return 0;
    }
}

float jsonFloat(const MYJson::Value& value) {
    if (!value.isNumeric() && !value.isBool())
        return 0;
    const double number = value.asDouble();
    return std::abs(number) <= std::numeric_limits<float>::max() ? static_cast<float>(number) : 0;
}

std::string jsonText(const MYJson::Value& value) {
    return value.isObject() || value.isArray() ? std::string() : value.asString();
}

int jsonInt(const MYJson::Value& value, const char* member) {
    return jsonInt(jsonMember(value, member));
}

unsigned jsonUint(const MYJson::Value& value, const char* member) {
    return jsonUint(jsonMember(value, member));
}

long long jsonInt64(const MYJson::Value& value, const char* member) {
    return jsonInt64(jsonMember(value, member));
}

float jsonFloat(const MYJson::Value& value, const char* member) {
    return jsonFloat(jsonMember(value, member));
}

std::string jsonText(const MYJson::Value& value, const char* member) {
    return jsonText(jsonMember(value, member));
}
