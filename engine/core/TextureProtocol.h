#pragma once

#include "engine/core/BlendProtocol.h"

namespace engine {

class Texture2D;

/// Something that is drawn with a texture.
class TextureProtocol : public BlendProtocol {
public:
    virtual Texture2D* getTexture() const = 0;
    virtual void setTexture(Texture2D* texture) = 0;
};

} // namespace engine
