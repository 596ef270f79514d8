#include "app/addcamera/QRCodeNode.h"

#include "app/foundation/QRCodeImage.h"
#include "engine/renderer/Sprite.h"
#include "tests/support/FingerTest.h"

#include <zbar.h>

using namespace engine;

namespace {

/// As a camera sees it.
std::string readCode(const std::vector<Color4B>& picture, unsigned width) {
    std::string grey;
    for (const Color4B& pixel : picture)
        grey += static_cast<char>(pixel.g);
    zbar::Image image(width, static_cast<unsigned>(picture.size()) / width, "Y800", grey.data(), grey.size());
    zbar::ImageScanner scanner;
    scanner.set_config(zbar::ZBAR_NONE, zbar::ZBAR_CFG_BINARY, 1); // or it guesses the language
    scanner.scan(image);
    const auto symbol = image.symbol_begin();
    return symbol == image.symbol_end() ? std::string() : symbol->get_data();
}

class QRCodeTest : public FingerTest {};

TEST_F(QRCodeTest, CanBeReadFromTheScreen) {
    for (const std::string text :
         {"a-b", "my-home-Sour;dough:7\\\"", "Sj\xC3\xB6viken 2.4-h\xC3\xA5llplats och en lång väg hem"}) {
        Sprite* code = createQRCodeNode(text, 30, 0, true);
        ASSERT_TRUE(code);
        code->setScale(500 / code->getContentSize().width);
        code->setPosition(Vec2(320, 600));
        scene->addChild(code);
        host().refresh(2);
        EXPECT_EQ(readCode(surface().readPicture(), 640), text);
        code->removeFromParent();
    }
}

TEST_F(QRCodeTest, WhatCantBeEncodedHasNoPicture) {
    EXPECT_EQ(createQRCodeNode("", 30, 0, true), nullptr);
    EXPECT_EQ(createQRCodeNode(std::string(3000, 'x'), 30, 0, true), nullptr);
    const QRCodeImage image = createQRCodeImage("a", 1, 0, true);
    EXPECT_EQ(image.width, 21 + 4);
    EXPECT_EQ(image.pixels.size(), 25U * 25 * 4);
}

} // namespace
