#pragma once

namespace engine {

/// What can make a copy of itself. Classes that are also a Ref name Ref as their first base.
class Clonable {
public:
    virtual ~Clonable() = default;

    /// A new, autoreleased object of the same kind.
    virtual Clonable* clone() const = 0;
};

} // namespace engine
