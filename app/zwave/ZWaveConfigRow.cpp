#include "app/zwave/ZWaveConfigRow.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/ChoiceList.h"
#include "app/ui/widgets/ItemPopEditBox.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

#include <algorithm>
#include <array>

using namespace engine;

namespace {

constexpr float BAND_HEIGHT = 100; // of the control, and of a title of one line
constexpr std::uint8_t HELD_OPACITY = 100;

enum class Control { CHOICE, SWITCH, EDIT_BOX, BUTTON, EDIT_BOX_WITH_SUBMIT };

Control controlOf(const ZWaveConfigValue& parameter) {
    static const std::array<std::string, 6> EDITED{"byte", "short", "int", "decimal", "raw", "string"};
    if (parameter.type == "list")
        return Control::CHOICE;
    if (parameter.type == "bool")
        return Control::SWITCH;
    if (parameter.type == "button")
        return Control::BUTTON;
    const bool isEdited = std::find(EDITED.begin(), EDITED.end(), parameter.type) != EDITED.end();
    return isEdited ? Control::EDIT_BOX : Control::EDIT_BOX_WITH_SUBMIT;
}

} // namespace

ZWaveConfigRow* ZWaveConfigRow::create(float width, const ZWaveConfigValue& parameter, const Listener& listener) {
    auto row = makeRef<ZWaveConfigRow>();
    return row->init(width, parameter, listener) ? row.autorelease() : nullptr;
}

bool ZWaveConfigRow::init(float width, const ZWaveConfigValue& parameter, const Listener& listener) {
    if (!Layout::init())
        return false;
    m_parameter = parameter;
    m_listener = listener;
    setContentSize({width, 0});
    const float controls = controlOf(parameter) == Control::EDIT_BOX_WITH_SUBMIT ? 2 * BAND_HEIGHT : BAND_HEIGHT;
    const float titleHeight = addTitle(controls);
    setContentSize({width, controls + titleHeight});
    addControl();
    if (!m_editBox) // which has a line of its own
        addChild(UITemplateLayout::createSeparator(width));
    return true;
}

// ---- Title and help

float ZWaveConfigRow::addTitle(float bottom) {
    const float width = getContentSize().width;
    const float textWidth = width - 3 * PAGE_MARGIN;
    ui::Text* title = ui::Text::create(m_parameter.label, AppFontFile, LargeFontSize);
    float height = BAND_HEIGHT;
    if (const float lineWidth = title->getAutoRenderSize().width; lineWidth > textWidth) {
        const float lines = std::floor(lineWidth / textWidth);
        const float textHeight = LargeFontSize * lines + 50;
        title->setUseRendererSize(false);
        title->setLabelDimensions({textWidth, textHeight});
        title->setVerticalAlignment(TextVAlignment::CENTER);
        title->setContentSize({textWidth, textHeight});
        height = textHeight + 18;
    }
    const float middle = bottom + height / 2;
    title->setAnchorPoint({0, 0.5f});
    title->setPosition(Vec2(PAGE_MARGIN, middle));

    auto* help = ui::Button::create();
    help->setNineSliceEnabled(true);
    help->setContentSize({width, height});
    help->setPosition(Vec2(width / 2, middle));
    help->setClickCallback([this](Ref*) { showHelp(); });
    auto* arrow = ui::ImageView::create("video-setting-arrow-icon.png");
    arrow->setAnchorPoint({1, 0.5f});
    arrow->setPosition(Vec2(width - PAGE_MARGIN, middle));
    for (Node* part : std::initializer_list<Node*>{help, title, arrow})
        addChild(part);
    return height;
}

void ZWaveConfigRow::showHelp() const {
    PopListView::showMessage(m_parameter.help.empty() ? getLangText(TextId::NO_HELP_FOUND) : m_parameter.help);
}

// ---- Controls

void ZWaveConfigRow::addControl() {
    switch (controlOf(m_parameter)) {
    case Control::CHOICE:
        for (const auto& [label, value] : m_parameter.items)
            m_choices.push_back(label);
        addChoice();
        break;
    case Control::SWITCH:
        m_choices = {"On", "Off"};
        addChoice();
        break;
    case Control::EDIT_BOX:
        addEditBox();
        break;
    case Control::BUTTON:
        addMomentaryButton();
        break;
    case Control::EDIT_BOX_WITH_SUBMIT:
        addEditBox();
        addSubmit();
        break;
    }
}

void ZWaveConfigRow::addChoice() {
    m_choice = UIEditCellButton::createTitleValueCell({getContentSize().width, BAND_HEIGHT}, "");
    m_choice->setSelectCallback([this](Ref*) { openChoices(); });
    addChild(m_choice);
}

void ZWaveConfigRow::addEditBox() {
    m_editBox = ItemPopEditBox::create("", "", m_parameter.units);
    addChild(m_editBox);
}

void ZWaveConfigRow::addSubmit() {
    addButton("Submit", 1.5f * BAND_HEIGHT)->setClickCallback([this](Ref*) {
        m_awaitsSubmit = false;
        m_listener.onChanged(m_editBox->getValue());
    });
}

ui::Button* ZWaveConfigRow::addButton(const std::string& title, float y) {
    auto* button = ui::Button::create("zwave_device/zwave_device_bt_off.png");
    button->setTitleFontName(AppFontFile);
    button->setTitleFontSize(LargeFontSize);
    button->setTitleText(title);
    button->setAnchorPoint({1, 0.5f});
    button->setPosition(Vec2(getContentSize().width - 2 * PAGE_MARGIN, y));
    addChild(button);
    return button;
}

void ZWaveConfigRow::showValue(const std::string& value) {
    if (controlOf(m_parameter) == Control::SWITCH) {
        m_choice->setValue(value == "0" || value == "false" ? "Off" : "On");
    } else if (m_choice) {
        const bool isKnown = std::find(m_choices.begin(), m_choices.end(), value) != m_choices.end();
        m_choice->setValue(isKnown ? value : "select");
    } else if (m_editBox && !m_awaitsSubmit) {
        m_editBox->addEventListener({}); // what the device reports isn't the user's change
        m_editBox->setValue(value);
        m_editBox->addEventListener([this](const std::string& text) {
            if (controlOf(m_parameter) == Control::EDIT_BOX_WITH_SUBMIT)
                m_awaitsSubmit = true;
            else if (!text.empty())
                m_listener.onChanged(text);
        });
    }
}

// ---- Choices

void ZWaveConfigRow::openChoices() {
    const auto present = std::find(m_choices.begin(), m_choices.end(), m_choice->getValue());
    const int index = present == m_choices.end() ? -1 : static_cast<int>(present - m_choices.begin());
    showChoices(*this, m_choices, index, [this](const PopListView& list) {
        if (list.getSelectedItem())
            choose(static_cast<std::size_t>(list.getSelectedIndex()));
    });
}

void ZWaveConfigRow::choose(std::size_t index) {
    const std::string& choice = m_choices.at(index);
    m_choice->setValue(choice);
    if (controlOf(m_parameter) == Control::SWITCH)
        m_listener.onChanged(choice == "On" ? "1" : "0");
    else
        m_listener.onChanged(choice);
}

// ---- The button that acts while it is held

void ZWaveConfigRow::addMomentaryButton() {
    m_button = addButton("Button", BAND_HEIGHT / 2);
    m_button->setTouchCallback([this](Ref*, TouchEventType type) {
        if (type == TouchEventType::BEGAN)
            hold();
        else if (type != TouchEventType::MOVED)
            letGo();
    });
}

void ZWaveConfigRow::hold() {
    m_isHeld = true;
    m_button->setOpacity(HELD_OPACITY);
    m_listener.onPressed();
}

void ZWaveConfigRow::letGo() {
    if (!m_isHeld)
        return;
    m_isHeld = false;
    m_button->setOpacity(255);
    m_listener.onReleased();
}

void ZWaveConfigRow::onExit() {
    letGo();
    Layout::onExit();
}
