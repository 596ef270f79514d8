#include "engine/core/Configuration.h"

namespace engine {

namespace {
Configuration* s_sharedConfiguration = nullptr;
}

Configuration* Configuration::getInstance() {
    if (!s_sharedConfiguration) {
        s_sharedConfiguration = new Configuration;
    }
    return s_sharedConfiguration;
}

void Configuration::destroyInstance() {
    if (s_sharedConfiguration) {
        s_sharedConfiguration->release();
        s_sharedConfiguration = nullptr;
    }
}

Configuration::Configuration() {
    m_values["engine.version"] = Value("engine-3.8");
    m_values["engine.compiled_with_profiler"] = Value(false);
    m_values["engine.compiled_with_gl_state_cache"] = Value(true);
    m_values["engine.build_type"] = Value("RELEASE");
}

const Value& Configuration::getValue(const std::string& key, const Value& defaultValue) const {
    const auto found = m_values.find(key);
    return found == m_values.end() ? defaultValue : found->second;
}

std::string Configuration::getInfo() const { return Value(m_values).getDescription(); }

bool Configuration::hasGLExtension(const std::string& name) const {
    return m_glExtensions.find(name) != std::string::npos;
}

} // namespace engine
