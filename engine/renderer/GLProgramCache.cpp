#include "engine/renderer/GLProgramCache.h"

#include "engine/core/Configuration.h"
#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerCustom.h"
#include "engine/core/Log.h"
#include "engine/core/StringUtils.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/GLProgram.h"

namespace engine {

namespace {

constexpr const char* CONFIGURATION_LOADED = "config_file_loaded";

GLProgramCache* s_sharedCache = nullptr;

std::string definesForLights() {
    const Configuration* configuration = Configuration::getInstance();
    return StringUtils::format("MAX_DIRECTIONAL_LIGHT_NUM %d;MAX_POINT_LIGHT_NUM %d;MAX_SPOT_LIGHT_NUM %d",
                               configuration->getMaxDirectionalLightsInShader(),
                               configuration->getMaxPointLightsInShader(), configuration->getMaxSpotLightsInShader());
}

} // namespace

GLProgramCache* GLProgramCache::getInstance() {
    if (!s_sharedCache)
        s_sharedCache = new GLProgramCache;
    return s_sharedCache;
}

void GLProgramCache::destroyInstance() {
    if (s_sharedCache) {
        s_sharedCache->release();
        s_sharedCache = nullptr;
    }
}

GLProgramCache::GLProgramCache()
    : m_configurationListener(EventListenerCustom::create(
          CONFIGURATION_LOADED, [this](EventCustom*) { reloadDefaultGLProgramsRelativeToLights(); })) {
    Director::getInstance()->getEventDispatcher()->addListenerWithFixedPriority(m_configurationListener, -1);
}

GLProgramCache::~GLProgramCache() {
    if (const Director* director = Director::getInstanceIfExists())
        director->getEventDispatcher()->removeEventListener(m_configurationListener);
}

GLProgram* GLProgramCache::getGLProgram(const std::string& key) {
    if (const auto found = m_programs.find(key); found != m_programs.end())
        return found->second;
    const BuiltInProgram* source = BuiltInProgram::find(key);
    if (!source)
        return nullptr;
    const auto program = makeRef<GLProgram>();
    loadDefaultGLProgram(program, *source);
    m_programs.emplace(key, program);
    return program;
}

bool GLProgramCache::loadDefaultGLProgram(GLProgram* program, const BuiltInProgram& source) {
    std::string defines = source.defines;
    if (source.lit)
        defines += ';' + definesForLights();
    if (program->initWithByteArrays(source.vertexSource, source.fragmentSource, defines)) {
        // One program spells its coordinates differently; those who draw with it feed the usual place.
        program->bindAttribLocation("a_texcoord", GLProgram::ATTRIBUTE_TEX_COORD);
        if (program->link()) {
            program->updateUniforms();
            return true;
        }
    }
    log("The program \"%s\" can't be used", source.key);
    return false;
}

void GLProgramCache::reloadDefaultGLProgramsRelativeToLights() {
    for (const auto& [key, program] : m_programs) {
        const BuiltInProgram* source = BuiltInProgram::find(key);
        if (source->lit)
            loadDefaultGLProgram(program, *source);
    }
}

} // namespace engine
