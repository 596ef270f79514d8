#include "engine/core/ComponentContainer.h"

#include "engine/core/Component.h"
#include "engine/core/Node.h"
#include "engine/core/RefPtr.h"
#include "engine/core/Vector.h"

#include <utility>

namespace engine {

ComponentContainer::ComponentContainer(Node* owner) : m_owner(owner) {}

ComponentContainer::~ComponentContainer() = default;

Component* ComponentContainer::get(const std::string& name) const {
    return m_components ? m_components->at(name) : nullptr;
}

bool ComponentContainer::add(Component* component) {
    if (!m_components)
        m_components = std::make_unique<Map<std::string, Component*>>();
    if (m_components->contains(component->getName()))
        return false;
    component->setOwner(m_owner);
    m_components->insert(component->getName(), component);
    component->onAdd();
    return true;
}

bool ComponentContainer::remove(const std::string& name) {
    const RefPtr<Component> component = get(name);
    if (!component)
        return false;
    // Out of the table first: its callback may remove components itself.
    m_components->erase(component->getName());
    component->onRemove();
    component->setOwner(nullptr);
    return true;
}

bool ComponentContainer::remove(Component* component) {
    if (!m_components)
        return false;
    if (get(component->getName()) == component)
        remove(component->getName());
    return true;
}

void ComponentContainer::removeAll() {
    if (!m_components)
        return;
    const auto removed = std::exchange(m_components, nullptr);
    for (const auto& [name, component] : *removed) {
        component->onRemove();
        component->setOwner(nullptr);
    }
    m_owner->unscheduleUpdate();
}

void ComponentContainer::visit(float deltaTime) {
    const RefPtr<Node> owner = m_owner; // a component may drop the node that holds it
    forEachComponent([deltaTime](Component* component) { component->update(deltaTime); });
}

void ComponentContainer::onEnter() {
    forEachComponent([](Component* component) { component->onEnter(); });
}

void ComponentContainer::onExit() {
    forEachComponent([](Component* component) { component->onExit(); });
}

bool ComponentContainer::isEmpty() const {
    return !m_components || m_components->empty();
}

template <typename Call>
void ComponentContainer::forEachComponent(Call call) {
    if (isEmpty())
        return;
    Vector<Component*> components;
    for (const auto& [name, component] : *m_components)
        components.pushBack(component);
    for (Component* component : components)
        if (get(component->getName()) == component)
            call(component);
}

} // namespace engine
