#include "app/ui/widgets/ItemPopEditBox.h"

#include "app/ui/widgets/PopEditBox.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

using namespace engine;

ItemPopEditBox* ItemPopEditBox::create(const std::string& title, const std::string& value, const std::string& hint) {
    auto row = makeRef<ItemPopEditBox>();
    if (!row->init())
        return nullptr;
    row->loadItem(title, value, hint);
    return row.autorelease();
}

void ItemPopEditBox::loadItem(const std::string& title, const std::string& value, const std::string& hint) {
    m_value = value;
    addTitle(title);
    addValue(fitValue(value));
    addArrow();
    addSeparator();
    setTouchEnabled(true);
    setClickCallback([this, title, hint](Ref*) { openEditPage(title, hint); });
}

void ItemPopEditBox::openEditPage(const std::string& title, const std::string& hint) {
    using Input = PopEditBox::Input;
    const Input password = m_showPasswordToggle ? Input::VIEWABLE_PASSWORD : Input::PASSWORD;
    PopEditBox::show(
        *this, [this](const std::string& text) { setValue(text); }, m_value, title, hint,
        m_passwordMode ? password : Input::TEXT);
}

void ItemPopEditBox::setValue(const std::string& value) {
    const RefPtr<ItemPopEditBox> self(this); // the callback may remove the row
    m_value = value;
    if (m_callback)
        m_callback(m_value);
    m_valueText->setString(fitValue(m_passwordMode ? PopEditBox::maskText(m_value) : m_value));
}

void ItemPopEditBox::setPasswordMode(bool passwordMode) {
    m_passwordMode = passwordMode;
    setValue(m_value);
}

void ItemPopEditBox::setTouchEnabled(bool enabled) {
    SettingsRow::setTouchEnabled(enabled);
    if (m_arrow)
        m_arrow->setVisible(enabled);
}
