#pragma once

namespace engine::ui {

class LayoutParameter;

/// An element that can tell a layout manager where it wants to stand.
class LayoutParameterProtocol {
public:
    virtual ~LayoutParameterProtocol() = default;

    /// May be null.
    virtual LayoutParameter* getLayoutParameter() const = 0;
};

} // namespace engine::ui
