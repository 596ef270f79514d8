#pragma once

#include "engine/core/Ref.h"
#include "engine/core/Value.h"

#include <string>

namespace engine {

/// What the GL can do, and the engine's named values. Main thread only.
///
/// Until a GL view is attached no capability is known: sizes are 0 and every question is answered with false.
class Configuration : public Ref {
public:
    static constexpr const char* ENGINE_VERSION = "engine-3.8";

    static Configuration* getInstance();
    static void destroyInstance();

    /// The stored value, or `defaultValue` itself, which must then outlive the result.
    const Value& getValue(const std::string& key, const Value& defaultValue) const;

    /// Asks the current GL context what it can do. Called anew for each GL view.
    void gatherGPUInfo();

    /// All values as text, for debugging.
    std::string getInfo() const;

    /// Longest side of a texture, in pixels.
    int getMaxTextureSize() const { return m_maxTextureSize; }
    bool hasGLExtension(const std::string& name) const;
    bool supportsNPOT() const { return m_supportsNPOT; }
    bool supportsPVRTC() const { return m_supportsPVRTC; }
    bool supportsATITC() const { return m_supportsATITC; }
    bool supportsBGRA8888() const { return m_supportsBGRA8888; }
    bool supportsShareableVAO() const { return m_supportsShareableVAO; }
    /// These formats are decoded in software, whatever the GL offers.
    bool supportsETC1() const { return false; }
    bool supportsS3TC() const { return false; }

    // Numbers of lights that the built-in 3D shaders are compiled for.
    int getMaxDirectionalLightsInShader() const { return 1; }
    int getMaxPointLightsInShader() const { return 1; }
    int getMaxSpotLightsInShader() const { return 1; }

private:
    Configuration();

    int m_maxTextureSize = 0;
    bool m_supportsNPOT = false;
    bool m_supportsPVRTC = false;
    bool m_supportsATITC = false;
    bool m_supportsBGRA8888 = false;
    bool m_supportsShareableVAO = false;
    std::string m_glExtensions; // copied: the GL's own text ends with its context
    ValueMap m_values;
};

} // namespace engine
