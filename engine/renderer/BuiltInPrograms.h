#pragma once

#include <span>
#include <string_view>

namespace engine {

/// One of the programs that come with the engine.
struct BuiltInProgram {
    const char* key;
    const char* vertexSource;
    const char* fragmentSource;
    /// Macros that choose between the forms of a source, as `GLProgram::initWithByteArrays` takes them.
    const char* defines = "";
    /// The sources also need the numbers of lights as macros.
    bool lit = false;

    // Keys for `GLProgramCache::getGLProgram` and `GLProgramState::getForProgramName`. "NO_MVP" programs
    // take vertices that are in eye space already, as the renderer's batches are.
    static constexpr const char* POSITION_TEXTURE_COLOR = "ShaderPositionTextureColor";
    static constexpr const char* POSITION_TEXTURE_COLOR_NO_MVP = "ShaderPositionTextureColor_noMVP";
    static constexpr const char* POSITION_TEXTURE_COLOR_ALPHA_TEST = "ShaderPositionTextureColorAlphaTest";
    static constexpr const char* POSITION_TEXTURE_COLOR_ALPHA_TEST_NO_MV = "ShaderPositionTextureColorAlphaTest_NoMV";
    static constexpr const char* POSITION_COLOR = "ShaderPositionColor";
    static constexpr const char* POSITION_COLOR_TEXTURE_AS_POINT_SIZE = "ShaderPositionColorTexAsPointsize";
    static constexpr const char* POSITION_COLOR_NO_MVP = "ShaderPositionColor_noMVP";
    static constexpr const char* POSITION_TEXTURE = "ShaderPositionTexture";
    static constexpr const char* POSITION_TEXTURE_UNIFORM_COLOR = "ShaderPositionTexture_uColor";
    static constexpr const char* POSITION_TEXTURE_A8_COLOR = "ShaderPositionTextureA8Color";
    static constexpr const char* POSITION_UNIFORM_COLOR = "ShaderPosition_uColor";
    static constexpr const char* POSITION_LENGTH_TEXTURE_COLOR = "ShaderPositionLengthTextureColor";
    static constexpr const char* LABEL_DISTANCE_FIELD_NORMAL = "ShaderLabelDFNormal";
    static constexpr const char* LABEL_DISTANCE_FIELD_GLOW = "ShaderLabelDFGlow";
    static constexpr const char* UI_GRAY_SCALE = "ShaderUIGrayScale";
    static constexpr const char* LABEL_NORMAL = "ShaderLabelNormal";
    static constexpr const char* LABEL_OUTLINE = "ShaderLabelOutline";
    static constexpr const char* CAMERA_CLEAR = "ShaderCameraClear";

    /// All of them.
    static std::span<const BuiltInProgram> all();
    /// Null when there is none with that key.
    static const BuiltInProgram* find(std::string_view key);
};

} // namespace engine
