#include "engine/renderer/BuiltInPrograms.h"

#include <algorithm>

namespace engine {

namespace {

// `GLProgram` puts the built-in uniforms (ENG_...) and the default precisions in front of each source. These differ
// between the two kinds of shader, so no uniform may be used in both shaders of a program.

// For plane things

constexpr const char* TEXTURED_COLORED_VERTEX = R"(
attribute vec4 a_position;
attribute vec2 a_texCoord;
attribute vec4 a_color;
varying lowp vec4 v_fragmentColor;
varying mediump vec2 v_texCoord;
void main() {
#ifdef IN_EYE_SPACE
    gl_Position = ENG_PMatrix * a_position;
#else
    gl_Position = ENG_MVPMatrix * a_position;
#endif
    v_fragmentColor = a_color;
    v_texCoord = a_texCoord;
}
)";

constexpr const char* COLORED_VERTEX = R"(
attribute vec4 a_position;
attribute vec4 a_color;
varying lowp vec4 v_fragmentColor;
void main() {
    gl_Position = ENG_MVPMatrix * a_position;
    v_fragmentColor = a_color;
}
)";

constexpr const char* COLORED_POINT_VERTEX = R"(
attribute vec4 a_position;
attribute vec4 a_color;
attribute vec2 a_texCoord;
varying lowp vec4 v_fragmentColor;
void main() {
    gl_Position = ENG_MVPMatrix * a_position;
    gl_PointSize = a_texCoord.x;
    v_fragmentColor = a_color;
}
)";

constexpr const char* TEXTURED_VERTEX = R"(
attribute vec4 a_position;
attribute vec2 a_texCoord;
varying mediump vec2 v_texCoord;
void main() {
    gl_Position = ENG_MVPMatrix * a_position;
    v_texCoord = a_texCoord;
}
)";

constexpr const char* UNIFORM_COLOR_VERTEX = R"(
attribute vec4 a_position;
uniform vec4 u_color;
uniform float u_pointSize;
varying lowp vec4 v_fragmentColor;
void main() {
    gl_Position = ENG_MVPMatrix * a_position;
    gl_PointSize = u_pointSize;
    v_fragmentColor = u_color;
}
)";

constexpr const char* DISC_VERTEX = R"(
attribute vec4 a_position;
attribute vec2 a_texcoord;
attribute vec4 a_color;
varying lowp vec4 v_color;
varying mediump vec2 v_texcoord;
void main() {
    v_color = vec4(a_color.rgb * a_color.a, a_color.a);
    v_texcoord = a_texcoord;
    gl_Position = ENG_MVPMatrix * a_position;
}
)";

constexpr const char* TEXTURED_COLORED_FRAGMENT = R"(
varying lowp vec4 v_fragmentColor;
varying mediump vec2 v_texCoord;
void main() {
    gl_FragColor = v_fragmentColor * texture2D(ENG_Texture0, v_texCoord);
}
)";

constexpr const char* ALPHA_TEST_FRAGMENT = R"(
varying lowp vec4 v_fragmentColor;
varying mediump vec2 v_texCoord;
uniform float ENG_alpha_value;
void main() {
    lowp vec4 texColor = texture2D(ENG_Texture0, v_texCoord);
    if (texColor.a <= ENG_alpha_value) {
        discard;
    }
    gl_FragColor = texColor * v_fragmentColor;
}
)";

constexpr const char* COLORED_FRAGMENT = R"(
varying lowp vec4 v_fragmentColor;
void main() {
    gl_FragColor = v_fragmentColor;
}
)";

constexpr const char* TEXTURED_FRAGMENT = R"(
varying mediump vec2 v_texCoord;
void main() {
    gl_FragColor = texture2D(ENG_Texture0, v_texCoord);
}
)";

constexpr const char* TEXTURED_UNIFORM_COLOR_FRAGMENT = R"(
varying mediump vec2 v_texCoord;
uniform lowp vec4 u_color;
void main() {
    gl_FragColor = texture2D(ENG_Texture0, v_texCoord) * u_color;
}
)";

constexpr const char* TEXTURE_ALPHA_FRAGMENT = R"(
varying lowp vec4 v_fragmentColor;
varying mediump vec2 v_texCoord;
void main() {
    gl_FragColor = vec4(v_fragmentColor.rgb, v_fragmentColor.a * texture2D(ENG_Texture0, v_texCoord).a);
}
)";

constexpr const char* DISC_FRAGMENT = R"(
varying lowp vec4 v_color;
varying mediump vec2 v_texcoord;
void main() {
    gl_FragColor = v_color * step(0.0, 1.0 - length(v_texcoord));
}
)";

constexpr const char* GRAY_SCALE_FRAGMENT = R"(
varying mediump vec2 v_texCoord;
void main() {
    vec4 c = texture2D(ENG_Texture0, v_texCoord);
    gl_FragColor = vec4(vec3(dot(c.rgb, vec3(0.2126, 0.7152, 0.0722))), c.a);
}
)";

// For text

constexpr const char* DISTANCE_FIELD_FRAGMENT = R"(
varying lowp vec4 v_fragmentColor;
varying mediump vec2 v_texCoord;
uniform lowp vec4 u_textColor;
void main() {
    float distance = texture2D(ENG_Texture0, v_texCoord).a;
    float alpha = smoothstep(0.5 - 0.04, 0.5 + 0.04, distance) * u_textColor.a;
    gl_FragColor = v_fragmentColor * vec4(u_textColor.rgb, alpha);
}
)";

constexpr const char* DISTANCE_FIELD_GLOW_FRAGMENT = R"(
varying lowp vec4 v_fragmentColor;
varying mediump vec2 v_texCoord;
uniform lowp vec4 u_effectColor;
uniform lowp vec4 u_textColor;
void main() {
    float distance = texture2D(ENG_Texture0, v_texCoord).a;
    float alpha = smoothstep(0.5 - 0.04, 0.5 + 0.04, distance);
    float glow = smoothstep(0.5, 1.0, sqrt(distance));
    vec4 color = u_effectColor * (1.0 - alpha) + u_textColor * alpha;
    gl_FragColor = v_fragmentColor * vec4(color.rgb, max(alpha, glow) * color.a);
}
)";

constexpr const char* LABEL_FRAGMENT = R"(
varying lowp vec4 v_fragmentColor;
varying mediump vec2 v_texCoord;
uniform lowp vec4 u_textColor;
void main() {
    gl_FragColor = v_fragmentColor * vec4(u_textColor.rgb, u_textColor.a * texture2D(ENG_Texture0, v_texCoord).a);
}
)";

// The glyph stands in the texture's alpha, the glyph with its outline in red.
constexpr const char* LABEL_OUTLINE_FRAGMENT = R"(
varying lowp vec4 v_fragmentColor;
varying mediump vec2 v_texCoord;
uniform lowp vec4 u_effectColor;
uniform lowp vec4 u_textColor;
void main() {
    vec4 texel = texture2D(ENG_Texture0, v_texCoord);
    float fontAlpha = texel.a;
    float outlineAlpha = texel.r;
    if (fontAlpha + outlineAlpha <= 0.0) {
        discard;
    }
    vec4 color = u_textColor * fontAlpha + u_effectColor * (1.0 - fontAlpha);
    gl_FragColor = v_fragmentColor * vec4(color.rgb, max(fontAlpha, outlineAlpha) * color.a);
}
)";

// For solid things

constexpr const char* SOLID_VERTEX = R"(
attribute vec4 a_position;
attribute vec2 a_texCoord;
varying vec2 TextureCoordOut;

#ifdef SKINNED
// Each joint's matrix is three rows. A vertex follows up to four joints; the first without weight ends the list.
attribute vec4 a_blendWeight;
attribute vec4 a_blendIndex;
uniform vec4 u_matrixPalette[60 * 3];
vec4 rows[3];

void addJoint(float joint, float weight) {
    int first = int(joint) * 3;
    rows[0] += u_matrixPalette[first] * weight;
    rows[1] += u_matrixPalette[first + 1] * weight;
    rows[2] += u_matrixPalette[first + 2] * weight;
}

void mixJoints() {
    rows[0] = rows[1] = rows[2] = vec4(0.0);
    addJoint(a_blendIndex.x, a_blendWeight.x);
    if (a_blendWeight.y > 0.0) {
        addJoint(a_blendIndex.y, a_blendWeight.y);
        if (a_blendWeight.z > 0.0) {
            addJoint(a_blendIndex.z, a_blendWeight.z);
            if (a_blendWeight.w > 0.0) {
                addJoint(a_blendIndex.w, a_blendWeight.w);
            }
        }
    }
}

vec3 skinned(vec4 v) {
    return vec3(dot(v, rows[0]), dot(v, rows[1]), dot(v, rows[2]));
}
#else
void mixJoints() {}
vec3 skinned(vec4 v) { return v.xyz; }
#endif

#ifdef LIT
attribute vec3 a_normal;
#if MAX_DIRECTIONAL_LIGHT_NUM > 0 || MAX_POINT_LIGHT_NUM > 0 || MAX_SPOT_LIGHT_NUM > 0
varying vec3 v_normal;
#endif
#if MAX_POINT_LIGHT_NUM > 0
uniform vec3 u_PointLightSourcePosition[MAX_POINT_LIGHT_NUM];
varying vec3 v_vertexToPointLightDirection[MAX_POINT_LIGHT_NUM];
#endif
#if MAX_SPOT_LIGHT_NUM > 0
uniform vec3 u_SpotLightSourcePosition[MAX_SPOT_LIGHT_NUM];
varying vec3 v_vertexToSpotLightDirection[MAX_SPOT_LIGHT_NUM];
#endif
#endif

void main() {
    mixJoints();
    vec4 position = vec4(skinned(a_position), 1.0);
    TextureCoordOut = vec2(a_texCoord.x, 1.0 - a_texCoord.y);
#ifdef LIT
    vec4 eyePosition = ENG_MVMatrix * position;
#if MAX_POINT_LIGHT_NUM > 0
    for (int i = 0; i < MAX_POINT_LIGHT_NUM; ++i) {
        v_vertexToPointLightDirection[i] = u_PointLightSourcePosition[i] - eyePosition.xyz;
    }
#endif
#if MAX_SPOT_LIGHT_NUM > 0
    for (int i = 0; i < MAX_SPOT_LIGHT_NUM; ++i) {
        v_vertexToSpotLightDirection[i] = u_SpotLightSourcePosition[i] - eyePosition.xyz;
    }
#endif
#if MAX_DIRECTIONAL_LIGHT_NUM > 0 || MAX_POINT_LIGHT_NUM > 0 || MAX_SPOT_LIGHT_NUM > 0
    v_normal = ENG_NormalMatrix * skinned(vec4(a_normal, 0.0));
#endif
    gl_Position = ENG_PMatrix * eyePosition;
#else
    gl_Position = ENG_MVPMatrix * position;
#endif
}
)";

constexpr const char* SOLID_FRAGMENT = R"(
varying vec2 TextureCoordOut;
uniform vec4 u_color;
void main() {
#ifdef TEXTURED
    gl_FragColor = texture2D(ENG_Texture0, TextureCoordOut) * u_color;
#else
    gl_FragColor = u_color;
#endif
}
)";

constexpr const char* LIT_FRAGMENT = R"(
varying vec2 TextureCoordOut;
uniform vec4 u_color;

#if MAX_DIRECTIONAL_LIGHT_NUM > 0 || MAX_POINT_LIGHT_NUM > 0 || MAX_SPOT_LIGHT_NUM > 0
varying vec3 v_normal;
uniform vec3 u_AmbientLightSourceColor;
#if MAX_DIRECTIONAL_LIGHT_NUM > 0
uniform vec3 u_DirLightSourceColor[MAX_DIRECTIONAL_LIGHT_NUM];
uniform vec3 u_DirLightSourceDirection[MAX_DIRECTIONAL_LIGHT_NUM];
#endif
#if MAX_POINT_LIGHT_NUM > 0
varying vec3 v_vertexToPointLightDirection[MAX_POINT_LIGHT_NUM];
uniform vec3 u_PointLightSourceColor[MAX_POINT_LIGHT_NUM];
uniform float u_PointLightSourceRangeInverse[MAX_POINT_LIGHT_NUM];
#endif
#if MAX_SPOT_LIGHT_NUM > 0
varying vec3 v_vertexToSpotLightDirection[MAX_SPOT_LIGHT_NUM];
uniform vec3 u_SpotLightSourceColor[MAX_SPOT_LIGHT_NUM];
uniform vec3 u_SpotLightSourceDirection[MAX_SPOT_LIGHT_NUM];
uniform float u_SpotLightSourceInnerAngleCos[MAX_SPOT_LIGHT_NUM];
uniform float u_SpotLightSourceOuterAngleCos[MAX_SPOT_LIGHT_NUM];
uniform float u_SpotLightSourceRangeInverse[MAX_SPOT_LIGHT_NUM];
#endif

vec3 lightFrom(vec3 normal, vec3 direction, vec3 color, float attenuation) {
    return color * max(dot(normal, direction), 0.0) * attenuation;
}

float rangeAttenuation(vec3 toLight, float rangeInverse) {
    vec3 d = toLight * rangeInverse;
    return clamp(1.0 - dot(d, d), 0.0, 1.0);
}

vec4 combinedLight() {
    vec3 normal = normalize(v_normal);
    vec3 combined = u_AmbientLightSourceColor;
#if MAX_DIRECTIONAL_LIGHT_NUM > 0
    for (int i = 0; i < MAX_DIRECTIONAL_LIGHT_NUM; ++i) {
        vec3 direction = -normalize(u_DirLightSourceDirection[i] * 2.0);
        combined += lightFrom(normal, direction, u_DirLightSourceColor[i], 1.0);
    }
#endif
#if MAX_POINT_LIGHT_NUM > 0
    for (int i = 0; i < MAX_POINT_LIGHT_NUM; ++i) {
        vec3 toLight = v_vertexToPointLightDirection[i];
        float attenuation = rangeAttenuation(toLight, u_PointLightSourceRangeInverse[i]);
        combined += lightFrom(normal, normalize(toLight), u_PointLightSourceColor[i], attenuation);
    }
#endif
#if MAX_SPOT_LIGHT_NUM > 0
    for (int i = 0; i < MAX_SPOT_LIGHT_NUM; ++i) {
        vec3 toLight = v_vertexToSpotLightDirection[i];
        vec3 direction = normalize(toLight);
        float angleCos = dot(normalize(u_SpotLightSourceDirection[i] * 2.0), -direction);
        float attenuation = rangeAttenuation(toLight, u_SpotLightSourceRangeInverse[i]) *
            smoothstep(u_SpotLightSourceOuterAngleCos[i], u_SpotLightSourceInnerAngleCos[i], angleCos);
        combined += lightFrom(normal, direction, u_SpotLightSourceColor[i], clamp(attenuation, 0.0, 1.0));
    }
#endif
    return vec4(combined, 1.0);
}
#else
vec4 combinedLight() { return vec4(1.0); }
#endif

void main() {
    gl_FragColor = u_color * combinedLight();
#ifdef TEXTURED
    gl_FragColor *= texture2D(ENG_Texture0, TextureCoordOut);
#endif
}
)";

constexpr const char* PARTICLE_VERTEX = R"(
attribute vec4 a_position;
attribute vec4 a_color;
attribute vec2 a_texCoord;
varying vec2 TextureCoordOut;
varying vec4 ColorOut;
void main() {
    ColorOut = a_color;
    TextureCoordOut = vec2(a_texCoord.x, 1.0 - a_texCoord.y);
    gl_Position = ENG_PMatrix * a_position;
}
)";

constexpr const char* PARTICLE_FRAGMENT = R"(
varying vec2 TextureCoordOut;
varying vec4 ColorOut;
uniform vec4 u_color;
void main() {
    gl_FragColor = ColorOut * u_color;
#ifdef TEXTURED
    gl_FragColor *= texture2D(ENG_Texture0, TextureCoordOut);
#endif
}
)";

constexpr const char* SKYBOX_VERTEX = R"(
attribute vec3 a_position;
uniform mat4 u_cameraRot;
varying vec3 v_reflect;
void main() {
    v_reflect = (u_cameraRot * vec4(a_position, 1.0)).xyz;
    gl_Position = vec4(a_position.xy, 1.0, 1.0);
}
)";

constexpr const char* SKYBOX_FRAGMENT = R"(
varying vec3 v_reflect;
uniform samplerCube u_Env;
uniform vec4 u_color;
void main() {
    gl_FragColor = textureCube(u_Env, v_reflect) * u_color;
}
)";

constexpr const char* TERRAIN_VERTEX = R"(
attribute vec4 a_position;
attribute vec2 a_texCoord;
attribute vec3 a_normal;
varying vec2 v_texCoord;
varying vec3 v_normal;
void main() {
    gl_Position = ENG_MVPMatrix * a_position;
    v_texCoord = a_texCoord;
    v_normal = a_normal;
}
)";

constexpr const char* TERRAIN_FRAGMENT = R"(
varying vec2 v_texCoord;
varying vec3 v_normal;
uniform int u_has_alpha;
uniform int u_has_light_map;
uniform sampler2D u_alphaMap;
uniform sampler2D u_lightMap;
uniform sampler2D u_texture0;
uniform sampler2D u_texture1;
uniform sampler2D u_texture2;
uniform sampler2D u_texture3;
uniform float u_detailSize[4];
uniform vec3 u_lightDir;
void main() {
    vec4 lightColor = u_has_light_map > 0 ? texture2D(u_lightMap, v_texCoord) : vec4(1.0);
    float lightFactor = dot(-u_lightDir, v_normal);
    if (u_has_alpha <= 0) {
        gl_FragColor = texture2D(u_texture0, v_texCoord) * lightColor * lightFactor;
        return;
    }
    vec4 blend = texture2D(u_alphaMap, v_texCoord);
    vec4 color = texture2D(u_texture0, v_texCoord * u_detailSize[0]) * blend.r +
        texture2D(u_texture1, v_texCoord * u_detailSize[1]) * blend.g +
        texture2D(u_texture2, v_texCoord * u_detailSize[2]) * blend.b +
        texture2D(u_texture3, v_texCoord * u_detailSize[3]) * (1.0 - blend.a);
    gl_FragColor = vec4(color.rgb * lightColor.rgb * lightFactor, 1.0);
}
)";

// For a camera's background

constexpr const char* CAMERA_CLEAR_VERTEX = R"(
attribute vec4 a_position;
attribute vec2 a_texCoord;
attribute vec3 a_color;
uniform float depth;
varying vec2 v_texCoord;
varying vec3 v_color;
void main() {
    gl_Position = vec4(a_position.xy, depth, 1.0);
    v_texCoord = a_texCoord;
    v_color = a_color;
}
)";

constexpr const char* CAMERA_CLEAR_FRAGMENT = R"(
varying vec2 v_texCoord;
varying vec3 v_color;
void main() {
    gl_FragColor = vec4(v_color, 1.0);
}
)";

constexpr const char* IN_EYE_SPACE = "IN_EYE_SPACE";

constexpr BuiltInProgram PROGRAMS[] = {
    {BuiltInProgram::POSITION_TEXTURE_COLOR, TEXTURED_COLORED_VERTEX, TEXTURED_COLORED_FRAGMENT},
    {BuiltInProgram::POSITION_TEXTURE_COLOR_NO_MVP, TEXTURED_COLORED_VERTEX, TEXTURED_COLORED_FRAGMENT, IN_EYE_SPACE},
    {BuiltInProgram::POSITION_TEXTURE_COLOR_ALPHA_TEST, TEXTURED_COLORED_VERTEX, ALPHA_TEST_FRAGMENT},
    {BuiltInProgram::POSITION_TEXTURE_COLOR_ALPHA_TEST_NO_MV, TEXTURED_COLORED_VERTEX, ALPHA_TEST_FRAGMENT,
     IN_EYE_SPACE},
    {BuiltInProgram::POSITION_COLOR, COLORED_VERTEX, COLORED_FRAGMENT},
    {BuiltInProgram::POSITION_COLOR_TEXTURE_AS_POINT_SIZE, COLORED_POINT_VERTEX, COLORED_FRAGMENT},
    {BuiltInProgram::POSITION_COLOR_NO_MVP, TEXTURED_COLORED_VERTEX, COLORED_FRAGMENT, IN_EYE_SPACE},
    {BuiltInProgram::POSITION_TEXTURE, TEXTURED_VERTEX, TEXTURED_FRAGMENT},
    {BuiltInProgram::POSITION_TEXTURE_UNIFORM_COLOR, TEXTURED_VERTEX, TEXTURED_UNIFORM_COLOR_FRAGMENT},
    {BuiltInProgram::POSITION_TEXTURE_A8_COLOR, TEXTURED_COLORED_VERTEX, TEXTURE_ALPHA_FRAGMENT},
    {BuiltInProgram::POSITION_UNIFORM_COLOR, UNIFORM_COLOR_VERTEX, COLORED_FRAGMENT},
    {BuiltInProgram::POSITION_LENGTH_TEXTURE_COLOR, DISC_VERTEX, DISC_FRAGMENT},
    {BuiltInProgram::LABEL_DISTANCE_FIELD_NORMAL, TEXTURED_COLORED_VERTEX, DISTANCE_FIELD_FRAGMENT, IN_EYE_SPACE},
    {BuiltInProgram::LABEL_DISTANCE_FIELD_GLOW, TEXTURED_COLORED_VERTEX, DISTANCE_FIELD_GLOW_FRAGMENT, IN_EYE_SPACE},
    {BuiltInProgram::UI_GRAY_SCALE, TEXTURED_COLORED_VERTEX, GRAY_SCALE_FRAGMENT, IN_EYE_SPACE},
    {BuiltInProgram::LABEL_NORMAL, TEXTURED_COLORED_VERTEX, LABEL_FRAGMENT, IN_EYE_SPACE},
    {BuiltInProgram::LABEL_OUTLINE, TEXTURED_COLORED_VERTEX, LABEL_OUTLINE_FRAGMENT, IN_EYE_SPACE},
    {"Shader3DPosition", SOLID_VERTEX, SOLID_FRAGMENT},
    {"Shader3DPositionTexture", SOLID_VERTEX, SOLID_FRAGMENT, "TEXTURED"},
    {"Shader3DSkinPositionTexture", SOLID_VERTEX, SOLID_FRAGMENT, "TEXTURED;SKINNED"},
    {"Shader3DPositionNormal", SOLID_VERTEX, LIT_FRAGMENT, "LIT", true},
    {"Shader3DPositionNormalTexture", SOLID_VERTEX, LIT_FRAGMENT, "LIT;TEXTURED", true},
    {"Shader3DSkinPositionNormalTexture", SOLID_VERTEX, LIT_FRAGMENT, "LIT;TEXTURED;SKINNED", true},
    {"Shader3DParticleTexture", PARTICLE_VERTEX, PARTICLE_FRAGMENT, "TEXTURED"},
    {"Shader3DParticleColor", PARTICLE_VERTEX, PARTICLE_FRAGMENT},
    {"Shader3DSkybox", SKYBOX_VERTEX, SKYBOX_FRAGMENT},
    {"Shader3DTerrain", TERRAIN_VERTEX, TERRAIN_FRAGMENT},
    {BuiltInProgram::CAMERA_CLEAR, CAMERA_CLEAR_VERTEX, CAMERA_CLEAR_FRAGMENT},
};

} // namespace

std::span<const BuiltInProgram> BuiltInProgram::all() {
    return PROGRAMS;
}

const BuiltInProgram* BuiltInProgram::find(std::string_view key) {
    const auto found = std::find_if(std::begin(PROGRAMS), std::end(PROGRAMS),
                                    [key](const BuiltInProgram& program) { return program.key == key; });
    return found == std::end(PROGRAMS) ? nullptr : found;
}

} // namespace engine
