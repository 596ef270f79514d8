#include "app/ui/widgets/PopupOwner.h"

#include "engine/core/Component.h"
#include "engine/core/Node.h"
#include "engine/core/RefPtr.h"

#include <utility>

using namespace engine;

namespace {

/// A part of the owner for as long as the pop-up is there.
class Tie : public Component {
public:
    explicit Tie(Node& popup) : m_popup(&popup) {
        static int count = 0;
        m_name = "popup " + std::to_string(++count);
    }
    void onExit() override { removePopup(); }
    void onRemove() override { removePopup(); }

    void cut() {
        m_popup = nullptr;
        if (m_owner)
            m_owner->removeComponent(this);
    }

private:
    void removePopup() {
        if (Node* popup = std::exchange(m_popup, nullptr))
            popup->removeFromParent();
    }

    Node* m_popup;
};

} // namespace

void tieToOwner(Node& popup, Node& owner) {
    const auto tie = makeRef<Tie>(popup);
    popup.setOnExitCallback([tie] { tie->cut(); });
    owner.addComponent(tie);
}
