#include "tests/gallery/scene/Gallery.h"
#include "engine/core/Scene.h"
#include "engine/platform/Image.h"
#include "tests/support/EngineTest.h"

#include <GLES2/gl2.h>

using namespace engine;

namespace {

class GalleryTest : public EngineTest {
protected:
    static constexpr int WIDTH = 640;
    static constexpr int HEIGHT = 1138;

    GalleryTest() : EngineTest({WIDTH, HEIGHT}, 1) {}
};

} // namespace

TEST_F(GalleryTest, EveryExhibitShowsSomething) {
    Scene* scene = gallery::createScene();
    Director::getInstance()->runWithScene(scene);
    host().refresh(2);
    const std::vector<Color4B> picture = surface().readPicture();

    // For people to look at, in the test's working directory.
    Image image;
    ASSERT_TRUE(image.initWithRawData(reinterpret_cast<const unsigned char*>(picture.data()),
                                      picture.size() * sizeof(Color4B), WIDTH, HEIGHT, 8, true));
    EXPECT_TRUE(image.saveToFile("gallery.png", true));

    int exhibits = 0;
    while (const Node* panel = scene->getChildByTag(exhibits)) {
        ++exhibits;
        const auto left = static_cast<int>(panel->getPositionX());
        const auto top = HEIGHT - static_cast<int>(panel->getPositionY() + Exhibit::PANEL.height);
        const auto at = [&](int x, int y) { return picture[(top + y) * WIDTH + left + x]; };
        bool isEmpty = true;
        for (int y = 2; y < Exhibit::PANEL.height - 2; ++y) {
            for (int x = 2; x < Exhibit::PANEL.width - 2; ++x) {
                isEmpty = isEmpty && at(x, y) == at(2, 2);
            }
        }
        EXPECT_FALSE(isEmpty) << panel->getName();
    }
    EXPECT_GT(exhibits, 0);
    EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
}
