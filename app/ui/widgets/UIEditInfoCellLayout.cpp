#include "app/ui/widgets/UIEditInfoCellLayout.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {
constexpr Vec2 LEFT_MIDDLE{0, 0.5f};
constexpr Vec2 RIGHT_MIDDLE{1, 0.5f};
constexpr float TITLE_GAP = 20;
constexpr char BLANK_IMAGE[] = "pub-null-bg-icon.png";
} // namespace

UIEditInfoCellLayout* UIEditInfoCellLayout::create() {
    auto cell = makeRef<UIEditInfoCellLayout>();
    return cell->init() ? cell.autorelease() : nullptr;
}

UIEditInfoCellLayout::~UIEditInfoCellLayout() {
    // The box may outlive its cell when someone else holds it.
    if (m_editBox)
        m_editBox->setDelegate(nullptr);
}

UIEditInfoCellLayout* UIEditInfoCellLayout::create(const Size& size, const std::string& placeholder) {
    UIEditInfoCellLayout* cell = createWithSize(size);
    if (!cell)
        return nullptr;
    cell->addEditBox({size.width - 2 * PAGE_MARGIN, 0.8f * size.height}, "loginLayer/login_input_box.png", placeholder);
    cell->m_editBox->setPosition(Vec2(size.width / 2, size.height / 2));
    return cell;
}

UIEditInfoCellLayout* UIEditInfoCellLayout::createWithTitle(const Size& size, const std::string& title,
                                                            const std::string& text) {
    UIEditInfoCellLayout* cell = createWithSize(size);
    if (!cell)
        return nullptr;
    ui::Text* titleText = addLabel(*cell, title, LargeFontSize, {PAGE_MARGIN, size.height / 2}, LEFT_MIDDLE);

    const float width = size.width - 2 * PAGE_MARGIN - titleText->getContentSize().width - TITLE_GAP;
    cell->addEditBox({width, 0.5f * size.height}, BLANK_IMAGE, {});
    cell->setText(text);
    cell->m_editBox->setAnchorPoint(RIGHT_MIDDLE);
    cell->m_editBox->setPosition(Vec2(size.width - PAGE_MARGIN, size.height / 2));
    return cell;
}

UIEditInfoCellLayout* UIEditInfoCellLayout::createWithIcon(const Size& size, const std::string& icon,
                                                           const std::string& placeholder, Input input) {
    UIEditInfoCellLayout* cell = createWithSize(size);
    if (!cell)
        return nullptr;
    if (input == Input::REQUIRED) {
        ui::ImageView* asterisk = ui::ImageView::create("account-asterisk-icon.png");
        asterisk->setAnchorPoint(LEFT_MIDDLE);
        asterisk->setPosition(Vec2(PAGE_MARGIN, 0.65f * size.height));
        cell->addChild(asterisk);
    }
    ui::ImageView* picture = ui::ImageView::create(icon);
    picture->setPosition(Vec2(2 * PAGE_MARGIN + 5, size.height / 2));
    cell->addChild(picture);

    cell->addEditBox({size.width - 3 * PAGE_MARGIN - 30, 0.5f * size.height}, BLANK_IMAGE, placeholder);
    cell->m_editBox->setAnchorPoint(RIGHT_MIDDLE);
    cell->m_editBox->setPosition(Vec2(size.width - PAGE_MARGIN, size.height / 2));
    cell->m_editBox->setPlaceholderFontColor(toHintColor(LIGHT_GREY));
    return cell;
}

UIEditInfoCellLayout* UIEditInfoCellLayout::createWithSize(const Size& size) {
    UIEditInfoCellLayout* cell = create();
    if (cell)
        cell->setContentSize(size);
    return cell;
}

void UIEditInfoCellLayout::addEditBox(const Size& size, const std::string& background, const std::string& placeholder) {
    const int fontSize = static_cast<int>(LargeFontSize);
    m_editBox = ui::EditBox::create(size, background);
    m_editBox->setFontColor(Color3B::WHITE);
    m_editBox->setFontName(AppFontFile);
    m_editBox->setFontSize(fontSize);
    m_editBox->setDelegate(this);
    m_editBox->setPlaceholder(placeholder);
    m_editBox->setPlaceholderFontColor(toHintColor(Color3B::WHITE));
    m_editBox->setPlaceholderFont(AppFontFile, fontSize);
    m_editBox->setInputMode(ui::EditBox::InputMode::SINGLE_LINE);
    m_editBox->setInputFlag(ui::EditBox::InputFlag::SENSITIVE);
    addChild(m_editBox);
}

std::string UIEditInfoCellLayout::getText() const {
    return m_editBox ? m_editBox->getText() : std::string();
}

void UIEditInfoCellLayout::setText(const std::string& text) {
    if (m_editBox)
        m_editBox->setText(text);
}

void UIEditInfoCellLayout::setInputFlag(ui::EditBox::InputFlag flag) {
    if (m_editBox)
        m_editBox->setInputFlag(flag);
}

void UIEditInfoCellLayout::setEnabled(bool enabled) {
    if (!m_editBox)
        return;
    m_editBox->setEnabled(enabled);
    m_editBox->setMaxLength(0);
}
