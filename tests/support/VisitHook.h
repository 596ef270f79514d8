#pragma once

#include "engine/core/Node.h"

#include <functional>
#include <utility>

/// Calls a function once, while the scene is visited: what stands before it has queued its render commands by then.
class VisitHook : public engine::Node {
public:
    using Node::visit;
    void visit(engine::Renderer*, const engine::Mat4&, std::uint32_t) override {
        if (const std::function<void()> action = std::exchange(m_action, nullptr))
            action();
    }
    void callOnce(std::function<void()> action) { m_action = std::move(action); }

private:
    std::function<void()> m_action;
};
