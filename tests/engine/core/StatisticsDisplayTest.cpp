#include "engine/renderer/Renderer.h"
#include "tests/support/EngineTest.h"

#include "engine/core/Scene.h"

#include <algorithm>

using namespace engine;

namespace {

class StatisticsDisplayTest : public EngineTest {
protected:
    /// How many pixels of the lower left corner are lit.
    std::ptrdiff_t countLitPixels() {
        host().refresh();
        const auto picture = surface().readPicture();
        return std::count_if(picture.begin() + std::ssize(picture) * 9 / 10, picture.end(),
                             [](const Color4B& color) { return color.r > 128; });
    }
};

TEST_F(StatisticsDisplayTest, IsShownOnTopOfTheSceneOnDemand) {
    Director* director = Director::getInstance();
    director->runWithScene(Scene::create());
    EXPECT_EQ(countLitPixels(), 0);

    director->setDisplayStats(true);
    const auto lit = countLitPixels();
    EXPECT_GT(lit, 500);
    EXPECT_EQ(director->getRenderer()->getDrawnBatches(), 1) << "all three labels share a call";

    view().setDesignResolutionSize(320, 569, ResolutionPolicy::EXACT_FIT); // makes the labels anew, twice as large
    EXPECT_GT(countLitPixels(), 2 * lit);

    director->setDisplayStats(false);
    EXPECT_EQ(countLitPixels(), 0);
}

} // namespace
