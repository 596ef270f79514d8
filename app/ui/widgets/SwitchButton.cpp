#include "app/ui/widgets/SwitchButton.h"

using namespace engine;

SwitchButton* SwitchButton::create(const Size& size, Node* knob, Node* onPart, Node* offPart) {
    auto button = makeRef<SwitchButton>();
    if (!button->init())
        return nullptr;
    button->setContentSize(size);
    button->m_knob = knob;
    button->m_onPart = onPart;
    button->m_offPart = offPart;
    for (Node* part : {knob, onPart, offPart}) {
        part->setPositionY(size.height / 2);
        button->addChild(part);
    }
    button->layoutParts();
    return button.autorelease();
}

void SwitchButton::setOn(bool on) {
    m_on = on;
    layoutParts();
}

void SwitchButton::layoutParts() {
    const float left = m_knob->getContentSize().width / 2;
    const float right = getContentSize().width - left;
    m_onPart->setPositionX(left);
    m_offPart->setPositionX(right);
    m_onPart->setVisible(m_on);
    m_offPart->setVisible(!m_on);
    m_knob->setPositionX(m_on ? left : right);
}
