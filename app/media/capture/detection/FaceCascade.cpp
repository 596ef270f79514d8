#include "app/media/capture/detection/FaceCascade.h"

#include "engine/core/Log.h"

#include <algorithm>
#include <cstring>

namespace {

template <typename Value>
void take(std::string_view& data, std::span<Value> values) {
    std::memcpy(values.data(), data.data(), values.size_bytes());
    data.remove_prefix(values.size_bytes());
}

} // namespace

FaceCascade::FaceCascade(std::string_view data) {
    if (!load(data))
        engine::log("FaceCascade: no face data, so no faces");
}

bool FaceCascade::load(std::string_view data) {
    constexpr std::size_t UNUSED = 8; // numbers of the training
    std::array<std::int32_t, 2> sizes{};
    if (data.size() < UNUSED + sizeof sizes)
        return false;
    data.remove_prefix(UNUSED);
    take<std::int32_t>(data, sizes);
    const auto [depth, trees] = sizes;
    if (depth < 1 || depth > 12 || trees < 1)
        return false;
    const std::size_t leaves = std::size_t(1) << depth;
    if (data.size() != static_cast<std::size_t>(trees) * 8 * leaves)
        return false;

    m_depth = depth;
    m_trees = static_cast<std::size_t>(trees);
    m_nodes.resize(m_trees * (leaves - 1));
    m_leaves.resize(m_trees * leaves);
    m_thresholds.resize(m_trees);
    for (std::size_t i = 0; i < m_trees; ++i) {
        take(data, std::span(m_nodes).subspan(i * (leaves - 1), leaves - 1));
        take(data, std::span(m_leaves).subspan(i * leaves, leaves));
        take(data, std::span(m_thresholds).subspan(i, 1));
    }
    return true;
}

bool FaceCascade::runCascade(const GreyPicture& picture, Window& window) const {
    const std::size_t leaves = std::size_t(1) << m_depth;
    const int size = window.size;
    const auto pixelAt = [&](int row, int column) {
        const std::ptrdiff_t y = (256 * window.row + size * row) / 256;
        const std::ptrdiff_t x = (256 * window.column + size * column) / 256;
        return picture.pixels[y * picture.stride + x];
    };
    float sum = 0;
    for (std::size_t tree = 0; tree < m_trees; ++tree) {
        const Node* const nodes = &m_nodes[tree * (leaves - 1)] - 1; // counted from 1
        std::size_t k = 1;
        for (int level = 0; level < m_depth; ++level) {
            const Node& node = nodes[k];
            k = 2 * k + (pixelAt(node.row1, node.column1) <= pixelAt(node.row2, node.column2) ? 1 : 0);
        }
        sum += m_leaves[tree * leaves + k - leaves];
        if (sum <= m_thresholds[tree])
            return false;
    }
    window.score = sum - m_thresholds.back();
    return true;
}

std::vector<FaceCascade::Window> FaceCascade::findObjects(const GreyPicture& picture, int smallest,
                                                          std::size_t limit) const {
    constexpr float GROWTH = 1.1F;
    constexpr float STRIDE = 0.1F;
    std::vector<Window> found;
    if (m_trees == 0)
        return found;
    const auto largest = static_cast<float>(std::min(picture.rows, picture.columns));
    for (auto size = static_cast<float>(smallest); size <= largest; size *= GROWTH) {
        const float step = std::max(STRIDE * size, 1.0F);
        // No pixel of such a window lies outside.
        const float margin = size / 2 + 1;
        for (float row = margin; row <= static_cast<float>(picture.rows) - margin; row += step)
            for (float column = margin; column <= static_cast<float>(picture.columns) - margin; column += step) {
                Window window{static_cast<int>(row), static_cast<int>(column), static_cast<int>(size), 0};
                if (!runCascade(picture, window))
                    continue;
                found.push_back(window);
                if (found.size() >= limit)
                    return found;
            }
    }
    return found;
}
