#pragma once

#include <array>
#include <cstddef>
#include <vector>

namespace engine {

class RenderCommand;

/// The commands of one frame, or of one group in it, by the GL state that they need.
class RenderQueue {
public:
    /// In the order in which they are drawn.
    enum List { NEGATIVE_Z, OPAQUE_3D, TRANSPARENT_3D, ZERO_Z, POSITIVE_Z, LIST_COUNT };

    /// The command stays the caller's.
    void push_back(RenderCommand* command);
    /// Opaque 3D commands and those at global order 0 keep the order in which they came.
    void sort();
    void clear();
    bool isEmpty() const;

    const std::vector<RenderCommand*>& getCommands(List list) const { return m_lists[list]; }

private:
    std::array<std::vector<RenderCommand*>, LIST_COUNT> m_lists;
};

} // namespace engine
