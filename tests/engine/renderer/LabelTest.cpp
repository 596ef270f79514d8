#include "engine/renderer/Label.h"

#include "engine/core/EventDispatcher.h"
#include "engine/core/Scene.h"
#include "engine/core/StringUtils.h"
#include "engine/platform/image/PngWriter.h"
#include "engine/renderer/Renderer.h"
#include "engine/renderer/Sprite.h"
#include "tests/support/EngineTest.h"
#include "tests/support/TemporaryHome.h"
#include "tests/support/VisitHook.h"

#include <algorithm>
#include <random>

using namespace engine;

namespace {

constexpr int WIDTH = 640;
constexpr int HEIGHT = 1138;

constexpr const char* LATIN_FONT = "fonts/arial.ttf";
constexpr const char* JAPANESE_FONT = "fonts/MS-PGothic.ttf";
constexpr const char* CHINESE_FONT = "fonts/TTAiQingXiJ_0.ttf";

constexpr const char* EVERY_FONT[] = {LATIN_FONT, JAPANESE_FONT, CHINESE_FONT};

/// Letters in cells of 10 x 12 points, 20 from line to line. The j hangs below its line, the i is narrow.
constexpr const char* BITMAP_FONT = "common lineHeight=20 base=18\n"
                                    "page id=0 file=\"page.png\"\n"
                                    "char id=32 x=0 y=0 width=0 height=0 xoffset=0 yoffset=0 xadvance=10\n"
                                    "char id=97 x=0 y=0 width=10 height=12 xoffset=0 yoffset=4 xadvance=10\n"
                                    "char id=98 x=10 y=0 width=10 height=12 xoffset=0 yoffset=4 xadvance=10\n"
                                    "char id=105 x=20 y=0 width=3 height=12 xoffset=1 yoffset=4 xadvance=5\n"
                                    "char id=106 x=30 y=0 width=10 height=16 xoffset=0 yoffset=8 xadvance=10\n"
                                    "char id=20013 x=0 y=20 width=10 height=12 xoffset=0 yoffset=4 xadvance=10\n"
                                    "kerning first=97 second=98 amount=-2\n";

/// Pixels count from the picture's upper left corner.
struct Picture {
    std::vector<Color4B> pixels;

    const Color4B& at(int x, int y) const { return pixels[y * WIDTH + x]; }
    Picture cut(const Rect& rect) const {
        Picture part;
        const auto [x, y] = rect.origin;
        for (int row = 0; row < static_cast<int>(rect.size.height); ++row) {
            const auto begin = pixels.begin() + (static_cast<int>(y) + row) * WIDTH + static_cast<int>(x);
            part.pixels.insert(part.pixels.end(), begin, begin + static_cast<int>(rect.size.width));
        }
        return part;
    }
    /// The smallest rectangle around all pixels that the condition holds for.
    template <typename Condition>
    Rect find(Condition condition) const {
        int left = WIDTH, top = HEIGHT, right = 0, bottom = 0;
        for (int y = 0; y < HEIGHT; ++y) {
            for (int x = 0; x < WIDTH; ++x) {
                if (condition(at(x, y))) {
                    left = std::min(left, x);
                    right = std::max(right, x + 1);
                    top = std::min(top, y);
                    bottom = std::max(bottom, y + 1);
                }
            }
        }
        return left < right ? Rect(left, top, right - left, bottom - top) : Rect();
    }
    Rect findInk() const {
        return find([](const Color4B& color) { return color.r + color.g + color.b > 60; });
    }
};

/// A screen with a pixel for each point.
class LabelTest : public EngineTest {
protected:
    LabelTest() : EngineTest({WIDTH, HEIGHT}, 1) {}

    void SetUp() override {
        EngineTest::SetUp();
        m_scene = Scene::create();
        Director::getInstance()->runWithScene(m_scene);
    }
    void TearDown() override { m_scene = nullptr; }

    Label* show(Label* label, const Vec2& position = {WIDTH / 2, HEIGHT / 2}) {
        label->setPosition(position);
        m_scene->addChild(label);
        return label;
    }

    Picture draw() {
        host().refresh();
        return {surface().readPicture()};
    }

    Label* createBitmapLabel(const std::string& text) {
        const std::vector<std::uint8_t> white(64 * 64 * 4, 0xff);
        const auto png = PngWriter::write(white.data(), 64, 64, 4).value();
        m_home.write("page.png", std::string(png.begin(), png.end()));
        Label* label = Label::create();
        EXPECT_TRUE(label->setBMFontFilePath(m_home.write("letters.fnt", BITMAP_FONT)));
        label->setString(text);
        return label;
    }

    const TemporaryHome m_home;
    RefPtr<Scene> m_scene;
};

/// The upper left corners of the letters' pictures, from the label's lower left one.
std::vector<std::pair<float, float>> getCorners(Label& label, const std::vector<int>& letters) {
    std::vector<std::pair<float, float>> corners;
    for (const int index : letters) {
        const Rect box = label.getLetter(index)->getBoundingBox();
        corners.emplace_back(box.getMinX(), box.getMaxY());
    }
    return corners;
}

} // namespace

TEST_F(LabelTest, PlacesEachLetter) {
    struct Case {
        const char* text;
        Size box;
        TextHAlignment hAlignment;
        TextVAlignment vAlignment;
        Size size;
        std::vector<int> letters;
        std::vector<std::pair<float, float>> corners;
    };
    using enum TextHAlignment;
    constexpr auto TOP = TextVAlignment::TOP;
    constexpr auto MIDDLE = TextVAlignment::CENTER;
    constexpr auto BOTTOM = TextVAlignment::BOTTOM;
    const Case cases[] = {
        {"", {50, 50}, LEFT, TOP, {0, 0}, {}, {}},
        {"ab", {}, LEFT, TOP, {18, 20}, {0, 1}, {{0, 16}, {8, 16}}},
        {"aa\naa", {}, LEFT, TOP, {20, 40}, {1, 3}, {{10, 36}, {0, 16}}},
        {"a\r\na", {}, LEFT, TOP, {10, 40}, {0, 3}, {{0, 36}, {0, 16}}},
        // A word goes to the next line as a whole, one that is too long for any line stays whole.
        {"aa aaa", {50, 0}, LEFT, TOP, {50, 40}, {0, 3, 5}, {{0, 36}, {0, 16}, {20, 16}}},
        {"aaaaaaa aa", {50, 0}, LEFT, TOP, {50, 40}, {6, 8}, {{60, 36}, {10, 16}}},
        {"a中中中a", {25, 0}, LEFT, TOP, {25, 60}, {1, 2, 3, 4}, {{10, 56}, {0, 36}, {10, 36}, {0, 16}}},
        // Lines stand on whole pixels, whatever is left beside them.
        {"aa\ni", {25, 0}, CENTER, TOP, {25, 40}, {0, 3}, {{2, 36}, {11, 16}}},
        {"aa\na", {25, 0}, RIGHT, TOP, {25, 40}, {0, 3}, {{5, 36}, {15, 16}}},
        {"a", {0, 45}, LEFT, TOP, {10, 45}, {0}, {{0, 41}}},
        {"a", {0, 45}, LEFT, MIDDLE, {10, 45}, {0}, {{0, 28}}},
        {"a", {0, 45}, LEFT, BOTTOM, {10, 45}, {0}, {{0, 16}}},
    };
    Label* label = createBitmapLabel("");
    for (const Case& expected : cases) {
        SCOPED_TRACE(expected.text);
        label->setString(expected.text);
        label->setDimensions(expected.box.width, expected.box.height);
        label->setAlignment(expected.hAlignment, expected.vAlignment);
        EXPECT_EQ(label->getContentSize(), expected.size);
        EXPECT_EQ(getCorners(*label, expected.letters), expected.corners);
    }
}

TEST_F(LabelTest, WrapsTextInEachLanguage) {
    struct Case {
        const char* font;
        const char* text;
        std::vector<std::string> lines;
    };
    const Case cases[] = {
        {LATIN_FONT, "The front door was opened at 7:45", {"The front door ", "was opened at ", "7:45"}},
        {JAPANESE_FONT, "玄関のドアが開きました。カメラを確認", {"玄関のドアが開", "きました。カメラ", "を確認"}},
        {CHINESE_FONT, "前门已打开,请检查摄像机的画面", {"前门已打开,请", "检查摄像机的画", "面"}},
    };
    for (const Case& expected : cases) {
        Label* label = Label::createWithTTF(expected.text, expected.font, 24, Size(170, 0), TextHAlignment::RIGHT);
        ASSERT_TRUE(label);
        const Size size = label->getContentSize();
        const float lineHeight = size.height / static_cast<float>(expected.lines.size());
        float top = size.height;
        int index = 0;
        for (const std::string& line : expected.lines) {
            // The letters stand as those of the line alone do.
            Label* alone = Label::createWithTTF(line, expected.font, 24, Size(170, 0), TextHAlignment::RIGHT);
            EXPECT_EQ(alone->getContentSize(), Size(170, lineHeight));
            top -= lineHeight;
            std::u16string units;
            StringUtils::utf8ToUtf16(line, units);
            for (int i = 0; i < std::ssize(units); ++i, ++index) {
                if (units[i] != u' ') {
                    const Vec2 offset = label->getLetter(index)->getPosition() - alone->getLetter(i)->getPosition();
                    EXPECT_EQ(offset, Vec2(0, top)) << line << ", letter " << i;
                }
            }
        }
        EXPECT_EQ(label->getLetter(index), nullptr);
    }
}

TEST_F(LabelTest, CutsTextAtItsBox) {
    Label* label = show(createBitmapLabel("a\na\na"));
    label->setAnchorPoint(Vec2());
    label->setDimensions(0, 30); // ends within the second letter
    EXPECT_EQ(draw().findInk(), Rect(WIDTH / 2, HEIGHT / 2 - 26, 10, 26));

    // The third letter has no quad of its own, and must leave those of others alone.
    label->getLetter(4)->setPosition(300, 300);
    label->getLetter(4)->setColor(Color3B::RED);
    EXPECT_EQ(draw().findInk(), Rect(WIDTH / 2, HEIGHT / 2 - 26, 10, 26));
}

TEST_F(LabelTest, DrawsEveryTextOnWholePixels) {
    for (const char* font : EVERY_FONT) {
        Label* label = show(Label::createWithTTF("Wind il 中日", font, 19, Size(), TextHAlignment::CENTER));
        const Picture expected = draw();
        const Rect ink = expected.findInk();
        EXPECT_GT(ink.size.width, 60);
        // Near the edges the perspective moves everything by up to a pixel, and one is for the rounding.
        for (const Vec2 position : {Vec2(100.5f, 1100), Vec2(91.3f, 20.7f), Vec2(540, 333.5f)}) {
            label->setPosition(position);
            const Picture picture = draw();
            const Rect moved = picture.findInk();
            EXPECT_EQ(moved.size, ink.size);
            EXPECT_NEAR(moved.origin.x - ink.origin.x, position.x - WIDTH / 2, 2);
            EXPECT_NEAR(ink.origin.y - moved.origin.y, position.y - HEIGHT / 2, 2);
            EXPECT_EQ(picture.cut(moved).pixels, expected.cut(ink).pixels);
        }
        label->removeFromParent();
    }
}

TEST_F(LabelTest, DrawsLettersInTheSizeThatTheScreenShows) {
    for (const char* text : {"R", "\u958b"}) {
        Label* label = show(Label::createWithTTF(text, JAPANESE_FONT, 15));
        const Picture small = draw();
        const Rect ink = small.findInk();
        label->setTTFConfig({JAPANESE_FONT, 30});
        EXPECT_GT(draw().findInk().size.width, ink.size.width + 5);
        const Size size = label->getContentSize();

        view().setDesignResolutionSize(2 * WIDTH, 2 * HEIGHT, ResolutionPolicy::EXACT_FIT);
        label->setPosition(WIDTH, HEIGHT);
        const Picture picture = draw();
        EXPECT_EQ(picture.cut(picture.findInk()).pixels, small.cut(ink).pixels) << text;
        EXPECT_EQ(label->getContentSize(), size) << "the layout is the same on every screen";

        label->removeFromParent();
        view().setDesignResolutionSize(WIDTH, HEIGHT, ResolutionPolicy::EXACT_FIT);
    }
}

TEST_F(LabelTest, DrawsEffects) {
    Label* label = show(Label::createWithTTF("Il", LATIN_FONT, 60));
    const auto isWhite = [](const Color4B& color) { return color.r > 250 && color.g > 250 && color.b > 250; };
    const auto isRed = [](const Color4B& color) { return color.r > 200 && color.g < 40; };
    const Rect plain = draw().findInk();

    label->enableOutline(Color4B::RED, 3);
    Picture picture = draw();
    const Rect outlined = picture.findInk();
    EXPECT_EQ(outlined.size, plain.size + Size(6, 6));
    EXPECT_NEAR(picture.find(isRed).size.width, outlined.size.width, 2);
    EXPECT_NEAR(picture.find(isWhite).size.height, plain.size.height, 1);

    label->disableEffect(LabelEffect::OUTLINE);
    EXPECT_EQ(draw().findInk(), plain);

    label->enableGlow(Color4B::RED);
    picture = draw();
    const Rect red = picture.find([](const Color4B& color) { return color.r > color.g + 20; });
    EXPECT_GT(red.size.width, plain.size.width + 2);
    EXPECT_TRUE(isWhite(picture.at(plain.getMinX() + 3, plain.getMinY() + 20)));
    label->disableEffect(LabelEffect::GLOW);
    EXPECT_EQ(draw().find(isRed), Rect());
}

TEST_F(LabelTest, DrawsShadowsOfEveryKindOfFont) {
    const auto isRed = [](const Color4B& color) { return color.r > 60 && color.g + color.b == 0; };
    const RefPtr<Label> labels[] = {Label::createWithTTF("Il", LATIN_FONT, 60), createBitmapLabel("ia"),
                                    Label::createWithSystemFont("Il", "Liberation Sans", 60)};
    for (const RefPtr<Label>& label : labels) {
        show(label);
        const Picture plain = draw();
        const Rect ink = plain.findInk();
        EXPECT_GT(ink.size.width, 0);
        label->enableShadow(Color4B::RED, Size(200, -100));
        Picture picture = draw();
        const Rect shadow = picture.find(isRed);
        EXPECT_EQ(shadow.origin - ink.origin, Vec2(200, 100));
        EXPECT_EQ(shadow.size, ink.size);
        EXPECT_EQ(picture.cut(ink).pixels, plain.cut(ink).pixels);

        label->enableShadow(Color4B::RED, Size(100, -100)); // only moves
        EXPECT_EQ(draw().find(isRed), Rect(shadow.origin - Vec2(100, 0), shadow.size));
        label->disableEffect();
        EXPECT_EQ(draw().pixels, plain.pixels);
        label->removeFromParent();
    }
}

TEST_F(LabelTest, MovesLettersOneByOne) {
    Label* label = show(createBitmapLabel("aaa"));
    label->setColor(Color3B::GREEN);
    const Rect ink = draw().findInk();
    Sprite* letter = label->getLetter(1);
    EXPECT_EQ(label->getLetter(1), letter);
    EXPECT_EQ(draw().findInk(), ink) << "asking for a letter changes nothing";
    EXPECT_EQ(draw().at(ink.getMinX() + 15, ink.getMinY() + 5), Color4B(0, 255, 0, 255));

    letter->setPosition(letter->getPositionX(), letter->getPositionY() + 50);
    letter->setColor(Color3B::RED);
    const auto isMoved = [&](const Picture& picture) {
        const Rect red = picture.find([](const Color4B& color) { return color.r > 200; });
        return red == Rect(ink.origin + Vec2(10, -50), Size(10, 12));
    };
    EXPECT_TRUE(isMoved(draw()));
    label->enableShadow(Color4B::BLUE);
    EXPECT_TRUE(isMoved(draw())) << "the shadow gives the letter its colour back";

    // A new text takes the letter to its place, still red. One that is too short for it lets it go.
    label->disableEffect();
    label->setString("aaaa");
    EXPECT_EQ(draw().find([](const Color4B& color) { return color.r > 200; }).size, Size(10, 12));
    const RefPtr<Sprite> kept = letter;
    label->setString("a");
    EXPECT_EQ(draw().findInk().size, Size(10, 12));
    EXPECT_EQ(letter->getParent(), nullptr);
    kept->setPosition(0, 0);
    kept->setOpacity(10);

    for (const int index : {-1, 1, 1000})
        EXPECT_EQ(label->getLetter(index), nullptr) << index;
    label->setString("a\nc");
    EXPECT_EQ(label->getLetter(1), nullptr);
    EXPECT_EQ(label->getLetter(2), nullptr) << "not in the font";
}

TEST_F(LabelTest, KeepsWhatWasSetWhenTheScreenGetsAnotherScale) {
    Label* label = show(Label::createWithTTF("ab", LATIN_FONT, 60));
    const BlendFunc brighter{GL_ONE, GL_ONE};
    label->setBlendFunc(brighter);
    label->setOpacityModifyRGB(!label->isOpacityModifyRGB());
    const bool modifiesRGB = label->isOpacityModifyRGB();
    Sprite* letter = label->getLetter(1);
    const Vec2 home = letter->getPosition();
    letter->setPosition(home + Vec2(20, 50));

    view().setDesignResolutionSize(2 * WIDTH, 2 * HEIGHT, ResolutionPolicy::EXACT_FIT);
    draw();
    EXPECT_EQ(label->getBlendFunc(), brighter);
    EXPECT_EQ(label->isOpacityModifyRGB(), modifiesRGB);
    EXPECT_NEAR(letter->getPositionX(), home.x + 20, 3);
    EXPECT_NEAR(letter->getPositionY(), home.y + 50, 3);
}

TEST_F(LabelTest, ASpaceNeverMakesATextNarrower) {
    const RefPtr<Label> label = Label::createWithTTF("", LATIN_FONT, 60);
    for (char letter = 'A'; letter <= 'z'; ++letter) {
        label->setString({letter});
        const float width = label->getContentSize().width;
        label->setString({letter, ' '});
        EXPECT_GE(label->getContentSize().width, width) << letter;
    }
}

TEST_F(LabelTest, BatchesTextInPictureFontsOnly) {
    const auto countDrawCalls = [this] {
        Renderer* renderer = Director::getInstance()->getRenderer();
        draw();
        return renderer->getDrawnBatches();
    };
    const auto background = countDrawCalls();
    for (int i = 0; i < 5; ++i)
        show(createBitmapLabel("ab"));
    EXPECT_EQ(countDrawCalls(), background + 1);
    for (int i = 0; i < 5; ++i)
        show(Label::createWithTTF("ab", LATIN_FONT, 20));
    EXPECT_EQ(countDrawCalls(), background + 6);
}

TEST_F(LabelTest, ShowsCharacterMaps) {
    const std::vector<std::uint8_t> white(40 * 10 * 4, 0xff);
    const auto png = PngWriter::write(white.data(), 40, 10, 4).value();
    const std::string file = m_home.write("digits.png", std::string(png.begin(), png.end()));
    Label* label = show(Label::create());
    ASSERT_TRUE(label->setCharMap(file, 8, 10, '0'));
    label->setString("1234x");
    EXPECT_EQ(label->getContentSize(), Size(32, 10));
    EXPECT_EQ(draw().findInk().size, Size(32, 10));
}

TEST_F(LabelTest, ShowsTextInSystemFonts) {
    Label* label = show(Label::createWithSystemFont("Hello", "Liberation Sans", 40));
    const Size size = label->getContentSize();
    const Rect ink = draw().findInk();
    EXPECT_GT(ink.size.width, 70);
    EXPECT_GE(size.width, ink.size.width);

    label->setTextColor(Color4B::RED);
    EXPECT_EQ(draw().find([](const Color4B& color) { return color.g > 10; }), Rect());
    label->setSystemFontSize(20);
    EXPECT_NEAR(label->getContentSize().width, size.width / 2, 2);
    label->setString("");
    EXPECT_EQ(label->getContentSize(), Size());

    // The last choice of a font counts, drawn or not.
    Label* bitmap = createBitmapLabel("a");
    bitmap->setSystemFontSize(30);
    EXPECT_EQ(bitmap->getLetter(0), nullptr);
    EXPECT_TRUE(bitmap->setBMFontFilePath(bitmap->getBMFontFilePath()));
    EXPECT_EQ(bitmap->getContentSize(), Size(10, 20));
}

TEST_F(LabelTest, BecomesEmptyWithoutItsFont) {
    EXPECT_EQ(Label::createWithTTF("text", "fonts/none.ttf", 20), nullptr);
    Label* label = Label::createWithTTF("text", LATIN_FONT, 20, Size(100, 0), TextHAlignment::CENTER);
    const RefPtr<Sprite> letter = label->getLetter(0);
    EXPECT_FALSE(label->setTTFConfig({"fonts/none.ttf", 20}));
    EXPECT_EQ(letter->getParent(), nullptr);
    EXPECT_EQ(label->getString(), "");
    EXPECT_EQ(label->getContentSize(), Size());
    EXPECT_EQ(label->getSystemFontName(), "Helvetica");
    EXPECT_EQ(label->getHorizontalAlignment(), TextHAlignment::LEFT);
    letter->setColor(Color3B::RED);
}

// As a list does whose callback hears of a change of size: the renderer holds commands of the old text by then.
TEST_F(LabelTest, MayChangeBetweenItsVisitAndItsDrawing) {
    const RefPtr<Label> labels[] = {Label::createWithTTF("Il", LATIN_FONT, 20), createBitmapLabel("ia"),
                                    Label::createWithSystemFont("Il", "Liberation Sans", 20)};
    const auto hook = makeRef<VisitHook>();
    for (const RefPtr<Label>& label : labels)
        show(label);
    m_scene->addChild(hook, 1);
    draw();
    hook->callOnce([&] {
        for (const RefPtr<Label>& label : labels) {
            label->setString(std::string(500, 'a'));
            label->getContentSize();
        }
    });
    EXPECT_NE(draw().findInk(), Rect());
    draw();
    hook->callOnce([&] {
        for (const RefPtr<Label>& label : labels)
            label->setTTFConfig({JAPANESE_FONT, 30});
    });
    draw();
}

TEST_F(LabelTest, OutlivesItsListeners) {
    const RefPtr<Label> label = Label::create();
    EventDispatcher* dispatcher = label->getEventDispatcher();
    dispatcher->removeAllListeners();
}

// Whatever the order: nothing may touch quads that are gone. The sanitizers see what the pictures don't.
TEST_F(LabelTest, BearsChangesInAnyOrder) {
    std::mt19937 random(20240229);
    const auto pick = [&random](int count) { return static_cast<int>(random() % count); };
    const std::string texts[] = {
        "", "a", "ab\nba", "Front door ab", "玄関のドア", "前门 ab j", std::string(300, 'a'), "\xff broken"};
    const Color4B colors[] = {Color4B::RED, Color4B::WHITE, {0, 255, 0, 90}};

    RefPtr<Label> label = show(createBitmapLabel("ab"));
    const std::string bitmapFont = label->getBMFontFilePath();
    std::vector<RefPtr<Sprite>> letters;
    for (int step = 0; step < 1200; ++step) {
        switch (pick(21)) {
        case 0:
        case 1:
            label->setString(texts[pick(std::size(texts))]);
            break;
        case 2:
            label->setTTFConfig({EVERY_FONT[pick(3)], 14 + pick(3)});
            break;
        case 3:
            label->setBMFontFilePath(bitmapFont);
            break;
        case 4:
            label->setSystemFontSize(static_cast<float>(10 + pick(3)));
            break;
        case 5:
            label->enableOutline(colors[pick(3)], pick(3));
            break;
        case 6:
            label->enableGlow(colors[pick(3)]);
            break;
        case 7:
            label->enableShadow(colors[pick(3)]);
            break;
        case 8:
            label->disableEffect(static_cast<LabelEffect>(pick(5)));
            break;
        case 9:
            label->setTextColor(colors[pick(3)]);
            break;
        case 10:
            label->setColor(pick(2) ? Color3B::BLUE : Color3B::WHITE);
            break;
        case 11:
            label->setOpacity(static_cast<std::uint8_t>(pick(256)));
            break;
        case 12:
            label->setDimensions(static_cast<float>(pick(3) * 40), static_cast<float>(pick(3) * 15));
            break;
        case 13:
            label->setAlignment(TextHAlignment{pick(3)}, TextVAlignment{pick(3)});
            break;
        case 14:
        case 15:
            if (Sprite* letter = label->getLetter(pick(12)))
                letters.emplace_back(letter);
            break;
        case 16:
            if (!letters.empty())
                letters[pick(letters.size())]->removeFromParent();
            break;
        case 17:
            if (pick(20) == 0) {
                label->removeFromParent();
                label = show(Label::create());
            }
            break;
        case 18: {
            const int zoom = 1 + pick(2);
            view().setDesignResolutionSize(WIDTH * zoom, HEIGHT * zoom, ResolutionPolicy::EXACT_FIT);
            break;
        }
        default:
            draw();
            break;
        }
        for (const RefPtr<Sprite>& letter : letters) {
            letter->setPosition(static_cast<float>(pick(50)), 5);
            letter->setOpacity(static_cast<std::uint8_t>(pick(256)));
        }
        if (letters.size() > 20)
            letters.erase(letters.begin(), letters.begin() + 10);
    }
}
