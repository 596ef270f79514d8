#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// A picture in shades of grey.
struct GreyPicture {
    const std::uint8_t* pixels;
    int rows;
    int columns;
    int stride; // from one row to the next
};

/// Finds upright faces: decision trees compare the brightness of pairs of pixels, and each tree may reject a window.
class FaceCascade {
public:
    struct Window {
        int row; // of its centre
        int column;
        int size;
        float score;
    };

    /// From the trained data; finds nothing, and says so in the log, when they are damaged or missing.
    explicit FaceCascade(std::string_view data);

    /// At most that many, neighbouring ones not merged.
    std::vector<Window> findObjects(const GreyPicture& picture, int smallest, std::size_t limit) const;
    /// Whether a face fills that window, which has to lie within the picture; sets the score.
    bool runCascade(const GreyPicture& picture, Window& window) const;

private:
    /// Offsets of two pixels from the window's centre, in 1/256 of its size.
    struct Node {
        std::int8_t row1;
        std::int8_t column1;
        std::int8_t row2;
        std::int8_t column2;
    };

    bool load(std::string_view data);

    int m_depth = 0;
    std::size_t m_trees = 0;
    // Of all trees, one after the other
    std::vector<Node> m_nodes;
    std::vector<float> m_leaves;
    std::vector<float> m_thresholds;
};
