#pragma once

#include "engine/core/actions/CallFunc.h"

#include <functional>

namespace engine {

/// Calls a function with the node that runs the action.
class CallFuncN : public CallFunc {
public:
    /// The function may add and remove actions, also its own.
    static CallFuncN* create(const std::function<void(Node*)>& function);

    CallFuncN* clone() const override { return create(m_function); }
    void execute() override;

private:
    explicit CallFuncN(const std::function<void(Node*)>& function) : m_function(function) {}

    std::function<void(Node*)> m_function;
};

} // namespace engine
