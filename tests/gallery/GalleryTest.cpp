#include "tests/gallery/scene/Gallery.h"
#include "engine/core/Scene.h"
#include "engine/platform/Image.h"
#include "tests/support/FingerTest.h"
#include "tests/support/LaunchValues.h"
#include "tests/support/TemporaryHome.h"

#include <GLES2/gl2.h>

using namespace engine;

namespace {

class GalleryTest : private TemporaryHome, public FingerTest {
protected:
    static constexpr int WIDTH = 640;
    static constexpr int HEIGHT = 1138;

    GalleryTest() { setLaunchValues(); }

    /// For people to look at, in the test's working directory.
    static void savePicture(const std::vector<Color4B>& picture, const std::string& name) {
        Image image;
        ASSERT_TRUE(image.initWithRawData(reinterpret_cast<const unsigned char*>(picture.data()),
                                          static_cast<ssize_t>(picture.size() * sizeof(Color4B)), WIDTH, HEIGHT, 8,
                                          true));
        EXPECT_TRUE(image.saveToFile("gallery-" + name + ".png", true));
    }
};

} // namespace

TEST_F(GalleryTest, EveryExhibitShowsSomething) {
    Director* director = Director::getInstance();
    director->replaceScene(gallery::createRoom(0));
    for (std::size_t room = 0; room < gallery::getRoomCount(); ++room) {
        host().refresh(4);
        const std::vector<Color4B> picture = surface().readPicture();
        savePicture(picture, std::to_string(room + 1));

        int exhibits = 0;
        while (const Node* card = director->getRunningScene()->getChildByTag(exhibits)) {
            ++exhibits;
            const auto left = static_cast<int>(card->getPositionX());
            const auto top = HEIGHT - static_cast<int>(card->getPositionY() + Exhibit::CARD.height);
            const auto at = [&](int x, int y) { return picture[(top + y) * WIDTH + left + x]; };
            bool isEmpty = true;
            for (int y = 10; y < Exhibit::CARD.height - 10; ++y)
                for (int x = 10; x < Exhibit::CARD.width - 10; ++x)
                    isEmpty = isEmpty && at(x, y) == at(10, 4);
            EXPECT_FALSE(isEmpty) << card->getName();
        }
        EXPECT_TRUE(exhibits > 0 || director->getRunningScene()->getChildrenCount() > 0);
        EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});

        // The button at the top right leads on.
        surface().touchBegan(1, {555, 46});
        surface().touchEnded(1, {555, 46});
    }
}

/// The pictures are for people: nothing may be cut off, in any language.
TEST_F(GalleryTest, ProgramSpeaksEveryLanguage) {
    std::vector<Popup> popups(gallery::popups().begin(), gallery::popups().end());
    popups.insert(popups.end(), gallery::pickers().begin(), gallery::pickers().end());
    for (const int language : {LanguageManager::ENGLISH, LanguageManager::JAPANESE, LanguageManager::CHINESE}) {
        setLaunchValues(language);
        for (std::size_t room = 0; room < gallery::getRoomCount(); ++room) {
            Director::getInstance()->replaceScene(gallery::createRoom(room));
            host().refresh(2);
            savePicture(surface().readPicture(), std::to_string(room + 1) + "-" + std::to_string(language));
        }
        int number = 0;
        for (const Popup& popup : popups) {
            const RefPtr<Scene> page = Scene::create();
            gallery::fillPopupRoom(*page);
            Director::getInstance()->replaceScene(page);
            host().refresh(2);
            const std::vector<Color4B> before = surface().readPicture();
            popup.open();
            host().refresh(2);
            const std::vector<Color4B> picture = surface().readPicture();
            EXPECT_NE(picture, before) << popup.name;
            savePicture(picture, "popup-" + std::to_string(language) + "-" + std::to_string(++number));
        }
    }
}
