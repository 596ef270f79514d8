#include "app/ui/PartFunc.h"

#include "app/ui/BaseLayout.h"

using namespace engine;

PartFunc* PartFunc::create() {
    auto part = makeRef<PartFunc>();
    return part->init() ? part.autorelease() : nullptr;
}

void PartFunc::setScreen(Node* screen, PageId page) {
    removeScreen();
    m_page = page;
    if (screen && !screen->getParent())
        addChild(screen);
}

void PartFunc::removeScreen() {
    for (Node* screen : m_children) {
        screen->retain();
        screen->autorelease();
    }
    removeAllChildren();
}

BaseLayout* PartFunc::getScreen() const {
    return m_children.empty() ? nullptr : dynamic_cast<BaseLayout*>(m_children.front());
}

void PartFunc::refreshScreen() {
    if (BaseLayout* screen = getScreen())
        screen->refresh();
}
