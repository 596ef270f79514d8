#include "engine/core/Configuration.h"

#include <GLES3/gl3.h>

namespace engine {

namespace {

Configuration* s_sharedConfiguration = nullptr;

std::string textFromGL(GLenum name) {
    const auto* text = reinterpret_cast<const char*>(glGetString(name));
    return text ? text : "";
}

/// 0 where the GL doesn't know the name.
int integerFromGL(GLenum name) {
    GLint value = 0;
    glGetIntegerv(name, &value);
    return value;
}

} // namespace

Configuration* Configuration::getInstance() {
    if (!s_sharedConfiguration)
        s_sharedConfiguration = new Configuration;
    return s_sharedConfiguration;
}

void Configuration::destroyInstance() {
    if (s_sharedConfiguration) {
        s_sharedConfiguration->release();
        s_sharedConfiguration = nullptr;
    }
}

Configuration::Configuration() {
    m_values["engine.version"] = Value(ENGINE_VERSION);
    m_values["engine.compiled_with_profiler"] = Value(false);
    m_values["engine.compiled_with_gl_state_cache"] = Value(true);
    m_values["engine.build_type"] = Value("RELEASE");
}

void Configuration::gatherGPUInfo() {
    m_values["gl.vendor"] = Value(textFromGL(GL_VENDOR));
    m_values["gl.renderer"] = Value(textFromGL(GL_RENDERER));
    m_values["gl.version"] = Value(textFromGL(GL_VERSION));
    m_glExtensions = textFromGL(GL_EXTENSIONS);

    m_maxTextureSize = integerFromGL(GL_MAX_TEXTURE_SIZE);
    m_values["gl.max_texture_size"] = Value(m_maxTextureSize);
    m_values["gl.max_texture_units"] = Value(integerFromGL(GL_MAX_COMBINED_TEXTURE_IMAGE_UNITS));
    m_values["gl.max_samples_allowed"] = Value(integerFromGL(GL_MAX_SAMPLES));
    glGetError(); // OpenGL ES 2 doesn't know the last one; its error must not meet the next who asks

    m_supportsATITC = hasGLExtension("GL_AMD_compressed_ATC_texture");
    m_supportsPVRTC = hasGLExtension("GL_IMG_texture_compression_pvrtc");
    m_supportsNPOT = true;
    m_supportsBGRA8888 = hasGLExtension("GL_IMG_texture_format_BGRA888");
    m_supportsShareableVAO = hasGLExtension("vertex_array_object");
    m_values["gl.supports_ETC1"] = Value(hasGLExtension("GL_OES_compressed_ETC1_RGB8_texture"));
    m_values["gl.supports_S3TC"] = Value(hasGLExtension("GL_EXT_texture_compression_s3tc"));
    m_values["gl.supports_ATITC"] = Value(m_supportsATITC);
    m_values["gl.supports_PVRTC"] = Value(m_supportsPVRTC);
    m_values["gl.supports_NPOT"] = Value(m_supportsNPOT);
    m_values["gl.supports_BGRA8888"] = Value(m_supportsBGRA8888);
    m_values["gl.supports_discard_framebuffer"] = Value(hasGLExtension("GL_EXT_discard_framebuffer"));
    m_values["gl.supports_vertex_array_object"] = Value(m_supportsShareableVAO);
}

const Value& Configuration::getValue(const std::string& key, const Value& defaultValue) const {
    const auto found = m_values.find(key);
    return found == m_values.end() ? defaultValue : found->second;
}

std::string Configuration::getInfo() const {
    return Value(m_values).getDescription();
}

bool Configuration::hasGLExtension(const std::string& name) const {
    return m_glExtensions.find(name) != std::string::npos;
}

} // namespace engine
