#pragma once

#include "engine/core/actions/ActionInterval.h"

namespace engine {

/// Waits.
class DelayTime : public ActionInterval {
public:
    static DelayTime* create(float duration);

    DelayTime* clone() const override { return create(m_duration); }
    DelayTime* reverse() const override { return create(m_duration); }

private:
    using ActionInterval::ActionInterval;
};

} // namespace engine
