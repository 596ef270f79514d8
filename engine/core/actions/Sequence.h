#pragma once

#include "engine/core/RefPtr.h"
#include "engine/core/actions/ActionInterval.h"

#include <initializer_list>

namespace engine {

/// Runs actions one after the other. Each holds exactly two; longer ones are nested from the left: ((a, b), c).
class Sequence : public ActionInterval {
public:
    /// A null ends the list: `Sequence::create(move, call, nullptr)`. Null when the first action is null.
    template <typename... Actions>
    static Sequence* create(FiniteTimeAction* first, Actions... others) {
        return createFromList({first, static_cast<FiniteTimeAction*>(others)...});
    }
    /// Null when one of them is null.
    static Sequence* createWithTwoActions(FiniteTimeAction* first, FiniteTimeAction* second);

    Sequence* clone() const override;
    /// Null when one of the actions has no reverse.
    Sequence* reverse() const override;

    void startWithTarget(Node* target) override;
    void stop() override;
    void update(float progress) override;

private:
    static constexpr int NONE = -1;

    Sequence() = default;
    static Sequence* createFromList(std::initializer_list<FiniteTimeAction*> actions);
    bool initWithTwoActions(FiniteTimeAction* first, FiniteTimeAction* second);

    RefPtr<FiniteTimeAction> m_actions[2];
    float m_split = 0; // the first action's share of the duration
    int m_last = NONE; // index of the action that was updated last
};

} // namespace engine
