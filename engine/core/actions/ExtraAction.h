#pragma once

#include "engine/core/actions/FiniteTimeAction.h"

namespace engine {

/// Does nothing: the second half of a Sequence with one action.
class ExtraAction : public FiniteTimeAction {
public:
    static ExtraAction* create();

    ExtraAction* clone() const override { return create(); }
    ExtraAction* reverse() const override { return create(); }

private:
    ExtraAction() = default;
};

} // namespace engine
