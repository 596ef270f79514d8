#include "app/ui/widgets/CircularImage.h"

#include "engine/renderer/RenderTexture.h"
#include "engine/renderer/Sprite.h"

using namespace engine;

namespace {
constexpr float SMALLEST_RADIUS = 16;
constexpr float MASK_RADIUS = 150;
} // namespace

bool saveCircularImage(Node* node, const std::string& fileName, float radius) {
    if (radius < SMALLEST_RADIUS)
        return false;
    const auto side = static_cast<int>(2 * radius);
    RenderTexture* texture = RenderTexture::create(side, side);
    Sprite* mask = Sprite::create("CirCularEraser.png");
    if (!texture || !mask)
        return false;
    mask->setBlendFunc({GL_ZERO, GL_ONE_MINUS_SRC_ALPHA}); // erases where the mask is opaque
    mask->setScale(radius / MASK_RADIUS);
    mask->setPosition(radius, radius);

    texture->beginWithClear(0, 0, 0, 0);
    node->visit();
    mask->visit();
    texture->end();
    texture->saveToFile(fileName, Image::Format::PNG, true, nullptr);
    // Drawn at the end of the frame, when the pool lets go of all three.
    static_cast<void>(RefPtr<Node>(node).autorelease());
    return true;
}
