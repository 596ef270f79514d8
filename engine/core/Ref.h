#pragma once

#include <cassert>
#include <cstdint>

namespace engine {

/// Base of everything that is shared by counting references. An object starts with one reference, which belongs to
/// whoever made it. Counting is not atomic: an object belongs to one thread at a time, in practice the main thread.
class Ref {
public:
    virtual ~Ref();

    Ref(const Ref&) = delete;
    Ref& operator=(const Ref&) = delete;

    /// Prefer holding the object in a RefPtr.
    void retain() const {
        assert(m_referenceCount > 0);
        ++m_referenceCount;
    }
    /// Gives one reference back; the last one deletes the object.
    void release() const {
        assert(m_referenceCount > 0);
        if (--m_referenceCount == 0)
            delete this;
    }
    /// Leaves the caller's reference to the current pool, which drops it at the end of the frame. Main thread only.
    Ref* autorelease();

    std::uint32_t getReferenceCount() const { return m_referenceCount; }
    /// Differs for every object of the process, so it still tells objects apart when an address is used again.
    std::uint32_t getId() const { return m_id; }

protected:
    Ref();

private:
    mutable std::uint32_t m_referenceCount = 1;
    const std::uint32_t m_id;
};

} // namespace engine
