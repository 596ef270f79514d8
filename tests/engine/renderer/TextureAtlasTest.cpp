#include "engine/renderer/TextureAtlas.h"

#include "engine/core/Director.h"
#include "engine/renderer/BatchCommand.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/GLProgramCache.h"
#include "engine/renderer/Renderer.h"
#include "engine/renderer/Texture2D.h"
#include "tests/support/GLTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr int SIDE = 64; // of the surface, in pixels and points

/// A quad that covers one point of the surface.
V3F_C4B_T2F_Quad makeDot(float x, float y) {
    const Color4B white(255, 255, 255, 255);
    return {{{x, y + 1, 0}, white, {0, 1}},
            {{x, y, 0}, white, {0, 0}},
            {{x + 1, y + 1, 0}, white, {1, 1}},
            {{x + 1, y, 0}, white, {1, 0}}};
}

std::vector<int> positions(TextureAtlas& atlas) {
    std::vector<int> result;
    for (std::ptrdiff_t i = 0; i < atlas.getTotalQuads(); ++i)
        result.push_back(static_cast<int>(atlas.getQuads()[i].bl.vertices.x));
    return result;
}

} // namespace

TEST(TextureAtlasQuadsTest, KeepTheirOrder) {
    auto atlas = makeRef<TextureAtlas>();
    ASSERT_TRUE(atlas->initWithTexture(nullptr, 4));
    const V3F_C4B_T2F_Quad quads[] = {makeDot(1, 0), makeDot(2, 0), makeDot(3, 0)};
    atlas->insertQuad(&quads[0], 0);
    atlas->insertQuad(&quads[1], 0);
    atlas->insertQuad(&quads[2], 1);
    EXPECT_THAT(positions(*atlas), ElementsAre(2, 3, 1));
    atlas->removeQuadAtIndex(1);
    EXPECT_THAT(positions(*atlas), ElementsAre(2, 1));
    atlas->updateQuad(&quads[2], 3);
    EXPECT_THAT(positions(*atlas), ElementsAre(2, 1, 1, 3)) << "what lies between counts as well";

    ASSERT_TRUE(atlas->resizeCapacity(6));
    EXPECT_THAT(positions(*atlas), ElementsAre(2, 1, 1, 3));
    EXPECT_EQ(atlas->getQuads()[5].br.vertices, Vec3());
    ASSERT_TRUE(atlas->resizeCapacity(1));
    EXPECT_THAT(positions(*atlas), ElementsAre(2));
    ASSERT_TRUE(atlas->resizeCapacity(0));
    EXPECT_THAT(positions(*atlas), IsEmpty());
}

class TextureAtlasTest : public GLTest {
protected:
    TextureAtlasTest() : GLTest(SIDE, SIDE) {}

    void SetUp() override {
        GLTest::SetUp();
        m_director->setWinSize(Size(SIDE, SIDE));
        m_director->setProjection(Projection::ORTHOGRAPHIC_2D);
        m_renderer->initGLView();
        m_renderer->clear();
        const std::uint32_t red = 0xFF0000FF; // opaque
        ASSERT_TRUE(m_texture->initWithData(&red, sizeof red, PixelFormat::RGBA8888, 1, 1, Size(1, 1)));
    }

    /// Returns the numbers of draw calls and of vertices.
    std::pair<int, int> draw(TextureAtlas& atlas) {
        Mat4 moved;
        Mat4::createTranslation(10, 0, 0, &moved);
        BatchCommand command;
        command.init(0, GLProgramCache::getInstance()->getGLProgram(BuiltInProgram::POSITION_TEXTURE_COLOR),
                     BlendFunc::ALPHA_PREMULTIPLIED, &atlas, moved, 0);
        m_renderer->addCommand(&command);
        m_renderer->clearDrawStats();
        m_renderer->render();
        return {m_renderer->getDrawnBatches(), m_renderer->getDrawnVertices()};
    }

    Director* m_director = Director::getInstance();
    Renderer* m_renderer = m_director->getRenderer();
    RefPtr<Texture2D> m_texture = makeRef<Texture2D>();
    const Color4B RED{255, 0, 0, 255};
    const Color4B BLACK{0, 0, 0, 255};
};

TEST_F(TextureAtlasTest, DrawsChangesAndGrowth) {
    auto atlas = makeRef<TextureAtlas>();
    ASSERT_TRUE(atlas->initWithTexture(m_texture, 1));
    EXPECT_EQ(draw(*atlas), std::pair(0, 0));
    const V3F_C4B_T2F_Quad quads[] = {makeDot(0, 0), makeDot(2, 0)};
    atlas->updateQuad(&quads[0], 0);
    EXPECT_EQ(draw(*atlas), std::pair(1, 6));
    EXPECT_THAT(readPixels(9, 0, 5, 1), ElementsAre(BLACK, RED, BLACK, BLACK, BLACK));

    ASSERT_TRUE(atlas->resizeCapacity(2));
    atlas->updateQuad(&quads[1], 1);
    EXPECT_EQ(draw(*atlas), std::pair(1, 12));
    EXPECT_THAT(readPixels(9, 0, 5, 1), ElementsAre(BLACK, RED, BLACK, RED, BLACK));
}

// A very long text has more quads than 16-bit indices can reach.
TEST_F(TextureAtlasTest, DrawsQuadsBeyondTheReachOfIndices) {
    constexpr int COUNT = 16385;
    auto atlas = makeRef<TextureAtlas>();
    ASSERT_TRUE(atlas->initWithTexture(m_texture, COUNT));
    std::fill_n(atlas->getQuads(), COUNT - 1, makeDot(0, 0));
    atlas->getQuads()[COUNT - 1] = makeDot(0, 5);
    atlas->increaseTotalQuadsWith(COUNT);
    for (int frame = 0; frame < 2; ++frame) {
        m_renderer->clear();
        EXPECT_EQ(draw(*atlas), std::pair(2, COUNT * 6));
        EXPECT_EQ(readPixel(10, 0), RED);
        EXPECT_EQ(readPixel(10, 5), RED);
    }
}
