#pragma once

#include "engine/core/Map.h"

#include <memory>
#include <string>

namespace engine {

class Component;
class Node;

/// The components of one node, by name. Belongs to the node. Components may add and remove components from within
/// any of their callbacks.
class ComponentContainer {
public:
    explicit ComponentContainer(Node* owner);
    ComponentContainer(const ComponentContainer&) = delete;
    ComponentContainer& operator=(const ComponentContainer&) = delete;
    /// Releases what is left without telling the components.
    virtual ~ComponentContainer();

    /// Null when there is none of that name.
    virtual Component* get(const std::string& name) const;
    /// False, changing nothing, when the name is taken.
    virtual bool add(Component* component);
    virtual bool remove(const std::string& name);
    /// True also when the component isn't there, as long as the container has been in use.
    virtual bool remove(Component* component);
    /// Also ends the node's per-frame update, whoever scheduled it, if the container has been in use.
    virtual void removeAll();

    /// Updates all components, disabled ones too; the time is in seconds.
    virtual void visit(float deltaTime);
    virtual void onEnter();
    virtual void onExit();

    bool isEmpty() const;

private:
    template <typename Call>
    void forEachComponent(Call call);

    std::unique_ptr<Map<std::string, Component*>> m_components; // from the first add() to removeAll()
    Node* m_owner;
};

} // namespace engine
