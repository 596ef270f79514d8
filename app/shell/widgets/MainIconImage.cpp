#include "app/shell/widgets/MainIconImage.h"

#include "app/foundation/FileSystem.h"
#include "app/shell/GlobalConfiguration.h"
#include "app/shell/widgets/LayoutHelpers.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {
constexpr int CAPTION_SIZE = 24;
constexpr float PICTURE_WIDTH = 108;
} // namespace

MainIconImage* MainIconImage::create(const std::string& caption, const std::string& defaultImage,
                                     const std::string& image) {
    auto icon = makeRef<MainIconImage>();
    if (!icon->init())
        return nullptr;
    icon->loadLayout(caption, !image.empty() && fileExists(image) ? image : defaultImage);
    return icon.autorelease();
}

void MainIconImage::loadLayout(const std::string& caption, const std::string& image) {
    const float width = getContentSize().width;
    ui::Text* text =
        ui::Text::create(ellipsizeText(caption, AppFontFile, CAPTION_SIZE, width), AppFontFile, CAPTION_SIZE);
    text->setPosition(Vec2(width / 2, 36));
    addChild(text);

    ui::ImageView* picture = ui::ImageView::create(image);
    if (picture->getContentSize().width > 0)
        picture->setScale(PICTURE_WIDTH / picture->getContentSize().width);
    picture->setPosition(Vec2(width / 2, 117));
    addChild(picture);
}
