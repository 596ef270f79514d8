#include "engine/platform/UserDefault.h"

#include "engine/core/Base64.h"
#include "engine/core/Log.h"
#include "engine/platform/SecretServiceStore.h"
#include "engine/platform/UserDirectories.h"

#include <cstdlib>
#include <glib.h>

namespace engine {

namespace {

UserDefault* s_instance = nullptr;
SecretRules s_secretRules;

Value boolFromText(const std::string& text) {
    return text == "true";
}

Value intFromText(const std::string& text) {
    return std::atoi(text.c_str());
}

Value doubleFromText(const std::string& text) {
    return g_ascii_strtod(text.c_str(), nullptr); // the same in every locale
}

Value stringFromText(const std::string& text) {
    return text;
}

Value bytesFromText(const std::string& text) {
    unsigned char* bytes = nullptr;
    const int size =
        base64Decode(reinterpret_cast<const unsigned char*>(text.data()), static_cast<unsigned>(text.size()), &bytes);
    Value value;
    if (bytes)
        value = std::string(reinterpret_cast<char*>(bytes), static_cast<std::size_t>(size));
    std::free(bytes);
    return value;
}

} // namespace

void UserDefault::setSecretRules(const SecretRules& rules) {
    s_secretRules = rules;
}

UserDefault* UserDefault::getInstance() {
    if (!s_secretRules.isSecret) {
        log("Nobody has said which settings are secret");
        std::abort(); // rather than to store one in the clear
    }
    if (!s_instance)
        s_instance = new UserDefault;
    return s_instance;
}

void UserDefault::destroyInstance() {
    delete std::exchange(s_instance, nullptr);
}

UserDefault::UserDefault()
    : m_store(userDataDirectory() + "settings.plist", userDataDirectory() + "secrets.plist",
              std::make_unique<SecretServiceStore>(), s_secretRules),
      m_legacy(userCacheDirectory() + "UserDefault.xml") {}

const Value* UserDefault::find(const char* key, Value (*fromLegacyText)(const std::string&)) {
    if (!key)
        return nullptr;
    if (const auto text = m_legacy.find(key)) {
        if (m_store.isUnsaved(key)) {
            // Set since, but the disk refused it then: the legacy value is only a safeguard.
            if (m_store.flush())
                m_legacy.remove(key);
        } else if (text->empty()) {
            m_legacy.remove(key);
        } else if (Value value = fromLegacyText(*text); !value.isNull()) {
            store(key, std::move(value));
        }
    }
    return m_store.find(key);
}

void UserDefault::store(const char* key, Value value) {
    if (!key)
        return;
    m_store.set(key, std::move(value));
    // The old value may only go once the new one is safe.
    if (m_legacy.find(key) && m_store.flush())
        m_legacy.remove(key);
}

bool UserDefault::getBool(const char* key, bool defaultValue) {
    const Value* value = find(key, boolFromText);
    return value ? value->asBool() : defaultValue;
}

int UserDefault::getInt(const char* key, int defaultValue) {
    const Value* value = find(key, intFromText);
    return value ? value->asInt() : defaultValue;
}

float UserDefault::getFloat(const char* key, float defaultValue) {
    const Value* value = find(key, doubleFromText);
    return value ? value->asFloat() : defaultValue;
}

double UserDefault::getDouble(const char* key, double defaultValue) {
    const Value* value = find(key, doubleFromText);
    return value ? value->asDouble() : defaultValue;
}

std::string UserDefault::getString(const char* key, const std::string& defaultValue) {
    const Value* value = find(key, stringFromText);
    return value ? value->asString() : defaultValue;
}

Data UserDefault::getData(const char* key, const Data& defaultValue) {
    const Value* value = find(key, bytesFromText);
    if (!value)
        return defaultValue;
    const std::string bytes = value->asString();
    Data data;
    data.copy(reinterpret_cast<const unsigned char*>(bytes.data()), static_cast<ssize_t>(bytes.size()));
    return data;
}

void UserDefault::setBool(const char* key, bool value) {
    store(key, value);
}

void UserDefault::setInt(const char* key, int value) {
    store(key, value);
}

void UserDefault::setFloat(const char* key, float value) {
    store(key, value);
}

void UserDefault::setDouble(const char* key, double value) {
    store(key, value);
}

void UserDefault::setString(const char* key, const std::string& value) {
    store(key, value);
}

void UserDefault::setData(const char* key, const Data& value) {
    store(key, std::string(reinterpret_cast<const char*>(value.getBytes()), static_cast<std::size_t>(value.getSize())));
}

void UserDefault::removeKey(const char* key) {
    if (key) {
        m_store.remove(key);
        flush();
    }
}

void UserDefault::flush() {
    m_store.flush();
}

} // namespace engine
