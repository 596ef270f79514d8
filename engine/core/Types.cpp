#include "engine/core/Types.h"

#include <GLES2/gl2.h>

namespace engine {

constexpr BlendFunc BlendFunc::DISABLE{GL_ONE, GL_ZERO};
constexpr BlendFunc BlendFunc::ALPHA_PREMULTIPLIED{GL_ONE, GL_ONE_MINUS_SRC_ALPHA};
constexpr BlendFunc BlendFunc::ALPHA_NON_PREMULTIPLIED{GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA};

} // namespace engine
