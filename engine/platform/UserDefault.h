#pragma once

#include "engine/core/Data.h"
#include "engine/platform/LegacySettings.h"
#include "engine/platform/SettingsStore.h"

#include <string>

namespace engine {

/// The program's persistent settings. Main thread only.
///
/// Read a key with the getter of the type it was written with. A setting that only the file of an older version holds
/// is moved over the first time its key is used.
class UserDefault {
public:
    /// Once, by the application, before anybody asks for the settings.
    static void setSecretRules(const SecretRules& rules);
    static UserDefault* getInstance();
    /// Saves and lets go; the next getInstance() reads the same settings again.
    static void destroyInstance();

    bool getBool(const char* key, bool defaultValue);
    int getInt(const char* key, int defaultValue = 0);
    float getFloat(const char* key, float defaultValue);
    double getDouble(const char* key, double defaultValue);
    std::string getString(const char* key, const std::string& defaultValue = "");
    Data getData(const char* key, const Data& defaultValue);

    void setBool(const char* key, bool value);
    void setInt(const char* key, int value);
    void setFloat(const char* key, float value);
    void setDouble(const char* key, double value);
    void setString(const char* key, const std::string& value);
    void setData(const char* key, const Data& value);

    void removeKey(const char* key);
    /// Makes every change durable now instead of about a second later.
    void flush();

private:
    UserDefault();

    /// The stored value, moved over from the legacy file when that holds it. Null when the key is absent.
    /// `fromLegacyText` gives Value::Null for text that it can't read.
    const Value* find(const char* key, Value (*fromLegacyText)(const std::string&));
    void store(const char* key, Value value);

    SettingsStore m_store;
    LegacySettings m_legacy;
};

} // namespace engine
