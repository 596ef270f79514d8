#include "engine/core/Console.h"

#include <utility>

namespace engine {

Console::Console() {
    setLogSink(this);
}

Console::~Console() {
    setLogSink(nullptr);
}

std::vector<std::string> Console::takeDebugStrings() {
    std::lock_guard lock(m_debugStringsMutex);
    return std::exchange(m_debugStrings, {});
}

void Console::log(const char* message) {
    if (!m_sendDebugStrings)
        return;
    std::lock_guard lock(m_debugStringsMutex);
    m_debugStrings.emplace_back(message);
}

} // namespace engine
