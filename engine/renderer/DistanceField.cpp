#include "engine/renderer/DistanceField.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <utility>

namespace engine {

namespace {

constexpr double FAR_AWAY = 1000000;
constexpr double SQRT2 = 1.4142136;

/// Distance from a pixel's centre to the edge through it, which covers `coverage` of it and faces along (gx, gy).
double estimateEdge(double gx, double gy, double coverage) {
    if (gx == 0 || gy == 0)
        return 0.5 - coverage;
    const double length = std::sqrt(gx * gx + gy * gy);
    gx = std::abs(gx) / length;
    gy = std::abs(gy) / length;
    if (gx < gy)
        std::swap(gx, gy);
    const double corner = 0.5 * gy / gx; // the coverage at which the edge leaves the pixel's first corner
    if (coverage < corner)
        return 0.5 * (gx + gy) - std::sqrt(2 * gx * gy * coverage);
    if (coverage < 1 - corner)
        return (0.5 - coverage) * gx;
    return -0.5 * (gx + gy) + std::sqrt(2 * gx * gy * (1 - coverage));
}

/// The anti-aliased Euclidean distance transform of Gustavson and Strand: each pixel learns from its neighbours which
/// edge pixel is nearest, in sweeps to and fro until nothing changes.
class DistanceTransform {
public:
    DistanceTransform(const std::vector<double>& coverage, int width, int height)
        : m_coverage(coverage),
          m_width(width),
          m_height(height),
          m_pixels(coverage.size()) {
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                start(x, y);
        for (bool changed = true; changed;) {
            changed = sweepDown();
            changed |= sweepUp();
        }
    }

    /// Pixels from the nearest edge; 0 within the shape.
    double getDistance(std::size_t index) const { return std::max(m_pixels[index].distance, 0.0); }

private:
    struct Pixel {
        double gradientX = 0;
        double gradientY = 0;
        double distance = 0;
        int edgeX = 0; // from the nearest edge pixel to this one
        int edgeY = 0;
    };

    std::size_t indexOf(int x, int y) const { return static_cast<std::size_t>(y) * m_width + x; }

    void start(int x, int y) {
        const std::size_t index = indexOf(x, y);
        Pixel& pixel = m_pixels[index];
        const double coverage = m_coverage[index];
        if (coverage <= 0 || coverage >= 1) {
            pixel.distance = coverage <= 0 ? FAR_AWAY : 0;
            return;
        }
        if (x > 0 && y > 0 && x < m_width - 1 && y < m_height - 1) {
            const double* above = &m_coverage[index - m_width];
            const double* same = &m_coverage[index];
            const double* below = &m_coverage[index + m_width];
            const double gx = above[1] + SQRT2 * same[1] + below[1] - above[-1] - SQRT2 * same[-1] - below[-1];
            const double gy = below[-1] + SQRT2 * below[0] + below[1] - above[-1] - SQRT2 * above[0] - above[1];
            if (const double length = std::hypot(gx, gy); length > 0) {
                pixel.gradientX = gx / length;
                pixel.gradientY = gy / length;
            }
        }
        pixel.distance = estimateEdge(pixel.gradientX, pixel.gradientY, coverage);
    }

    /// Takes over the edge pixel of the neighbour at (dx, dy) when that one is nearer.
    bool learn(int x, int y, int dx, int dy) {
        Pixel& pixel = m_pixels[indexOf(x, y)];
        if (pixel.distance <= 0 || x + dx < 0 || x + dx >= m_width || y + dy < 0 || y + dy >= m_height)
            return false;
        const Pixel& neighbour = m_pixels[indexOf(x + dx, y + dy)];
        const int edgeX = neighbour.edgeX - dx;
        const int edgeY = neighbour.edgeY - dy;
        const double wholePixels = std::sqrt(static_cast<double>(edgeX * edgeX + edgeY * edgeY));
        if (wholePixels - SQRT2 / 2 >= pixel.distance)
            return false; // wherever the edge runs through its pixel
        const std::size_t edge = indexOf(x + dx - neighbour.edgeX, y + dy - neighbour.edgeY);
        if (m_coverage[edge] <= 0)
            return false; // the neighbour knows no edge yet
        const double coverage = std::min(m_coverage[edge], 1.0);
        const double subPixel = edgeX == 0 && edgeY == 0
                                    ? estimateEdge(m_pixels[edge].gradientX, m_pixels[edge].gradientY, coverage)
                                    : estimateEdge(edgeX, edgeY, coverage);
        const double distance = wholePixels + subPixel;
        if (distance >= pixel.distance - 0.001)
            return false;
        pixel.distance = distance;
        pixel.edgeX = edgeX;
        pixel.edgeY = edgeY;
        return true;
    }

    bool sweepDown() {
        bool changed = false;
        for (int y = 0; y < m_height; ++y)
            changed |= sweepRow(y, -1);
        return changed;
    }

    bool sweepUp() {
        bool changed = false;
        for (int y = m_height - 1; y >= 0; --y)
            changed |= sweepRow(y, 1);
        return changed;
    }

    /// Learns from the row at `dy`, then within the row from both sides.
    bool sweepRow(int y, int dy) {
        bool changed = false;
        for (int x = 0; x < m_width; ++x) {
            changed |= learn(x, y, -1, 0);
            changed |= learn(x, y, -1, dy);
            changed |= learn(x, y, 0, dy);
            changed |= learn(x, y, 1, dy);
        }
        for (int x = m_width - 2; x >= 0; --x)
            changed |= learn(x, y, 1, 0);
        return changed;
    }

    const std::vector<double>& m_coverage;
    const int m_width;
    const int m_height;
    std::vector<Pixel> m_pixels;
};

} // namespace

std::vector<unsigned char> makeDistanceMap(const unsigned char* image, int width, int height, int pitch) {
    const int mapWidth = width + 2 * DISTANCE_FIELD_SPREAD;
    const int mapHeight = height + 2 * DISTANCE_FIELD_SPREAD;
    std::vector<double> coverage(static_cast<std::size_t>(mapWidth) * mapHeight);
    for (int y = 0; y < height; ++y) {
        const unsigned char* row = image + static_cast<std::ptrdiff_t>(y) * pitch;
        std::transform(row, row + width,
                       coverage.begin() + static_cast<std::ptrdiff_t>(y) * mapWidth + DISTANCE_FIELD_SPREAD,
                       [](unsigned char value) { return value / 255.0; });
    }
    const DistanceTransform outside(coverage, mapWidth, mapHeight);
    std::vector<double> inverse(coverage.size());
    std::transform(coverage.begin(), coverage.end(), inverse.begin(), [](double value) { return 1 - value; });
    const DistanceTransform inside(inverse, mapWidth, mapHeight);

    std::vector<unsigned char> map(coverage.size());
    for (std::size_t i = 0; i < map.size(); ++i) {
        const double value = 128 - (outside.getDistance(i) - inside.getDistance(i)) * 16;
        map[i] = static_cast<unsigned char>(std::clamp(value, 0.0, 255.0));
    }
    return map;
}

} // namespace engine
