#pragma once

#include "engine/core/actions/ActionInterval.h"

namespace engine {

/// Hides and shows a node in turn, hidden first; at the end the node is as visible as before.
class Blink : public ActionInterval {
public:
    /// With 0 blinks the node is hidden for the whole time.
    static Blink* create(float duration, int blinks);

    Blink* clone() const override { return create(m_duration, m_times); }
    Blink* reverse() const override { return create(m_duration, m_times); }

    void startWithTarget(Node* target) override;
    void stop() override;
    void update(float progress) override;

private:
    Blink(float duration, int blinks);

    int m_times;
    bool m_originalVisibility = true;
};

} // namespace engine
