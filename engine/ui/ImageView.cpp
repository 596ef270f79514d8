#include "engine/ui/ImageView.h"

#include "engine/core/ObjectFactory.h"
#include "engine/ui/Scale9Sprite.h"

namespace engine::ui {

namespace {

const ObjectFactory::TypeInfo TYPE("ImageView", []() -> Ref* { return ImageView::create(); });

} // namespace

ImageView* ImageView::create() {
    auto view = makeRef<ImageView>();
    return view->init() ? view.autorelease() : nullptr;
}

ImageView* ImageView::create(const std::string& name, TextureSource source) {
    auto view = makeRef<ImageView>();
    return view->init(name, source) ? view.autorelease() : nullptr;
}

bool ImageView::init(const std::string& name, TextureSource source) {
    if (!init())
        return false;
    loadImage(name, source);
    return true;
}

std::string ImageView::getDescription() const {
    return "ImageView";
}

void ImageView::createRenderers() {
    addPicture(m_picture, -1);
}

void ImageView::loadImage(const std::string& name, TextureSource source) {
    if (loadPicture(m_picture, name, source))
        applyRendererSize(m_picture.size);
}

void ImageView::setInsets(const Rect& insets) {
    setPictureInsets(m_picture, insets);
}

Node* ImageView::getRendererNode() {
    return m_picture.renderer;
}

Widget* ImageView::createEmptyClone() const {
    return create();
}

void ImageView::copyOwnProperties(Widget* model) {
    if (const auto* view = dynamic_cast<ImageView*>(model))
        copyPictures(*view);
}

} // namespace engine::ui
