#pragma once

#include "engine/core/actions/ActionInstant.h"

namespace engine {

/// Calls the application once. What is called is up to the subclass.
class CallFunc : public ActionInstant {
public:
    CallFunc* clone() const override = 0;
    /// Calls the same again.
    CallFunc* reverse() const override { return clone(); }

    void update(float progress) override { execute(); }
    virtual void execute() = 0;
};

} // namespace engine
