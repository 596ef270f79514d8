#include "app/ui/widgets/CustomText.h"

#include "engine/renderer/Label.h"

using namespace engine;

CustomText* CustomText::create(const std::string& text, const std::string& fontFile, int fontSize) {
    auto widget = makeRef<CustomText>();
    return widget->init(text, fontFile, static_cast<float>(fontSize)) ? widget.autorelease() : nullptr;
}

void CustomText::setLabelDimensions(const Size& dimensions) {
    Text::setLabelDimensions(m_autoHeight ? Size(dimensions.width, measureHeight(dimensions.width)) : dimensions);
}

void CustomText::setFontName(const std::string& name) {
    Text::setFontName(name);
    fitHeight();
}

void CustomText::setFontSize(int size) {
    Text::setFontSize(static_cast<float>(size));
    fitHeight();
}

void CustomText::setAutoHeight(bool autoHeight) {
    m_autoHeight = autoHeight;
    fitHeight();
}

void CustomText::fitHeight() {
    const Size box = getLabelDimensions();
    if (m_autoHeight && box.width > 0)
        setLabelDimensions(box);
}

float CustomText::measureHeight(float width) const {
    const Label* label = Label::createWithTTF(getString(), getFontName(), getFontSize(), Size(width, 0),
                                              getHorizontalAlignment(), getVerticalAlignment());
    return label ? label->getContentSize().height : 0;
}
