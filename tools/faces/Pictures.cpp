#include "tools/faces/Pictures.h"

#include "engine/core/RefPtr.h"
#include "engine/platform/Image.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

double draw(std::mt19937& random, double from, double to) {
    return from + (to - from) * random() / 4294967296.0; // the same on every machine
}

double interpolate(const Picture& picture, double row, double column) {
    row = std::clamp<double>(row, 0, picture.rows - 1.001);
    column = std::clamp<double>(column, 0, picture.columns - 1.001);
    const int y = static_cast<int>(row);
    const int x = static_cast<int>(column);
    const std::uint8_t* const pixel = &picture.pixels[static_cast<std::size_t>(y * picture.columns + x)];
    const double top = std::lerp<double>(pixel[0], pixel[1], column - x);
    const double bottom = std::lerp<double>(pixel[picture.columns], pixel[picture.columns + 1], column - x);
    return std::lerp(top, bottom, row - y);
}

} // namespace

std::vector<Picture> loadPictures(const std::filesystem::path& folder) {
    std::vector<std::string> paths;
    for (const auto& entry : std::filesystem::directory_iterator(std::filesystem::absolute(folder)))
        paths.push_back(entry.path());
    std::ranges::sort(paths);

    std::vector<Picture> pictures;
    for (const std::string& path : paths) {
        const auto image = engine::makeRef<engine::Image>();
        if (!image->initWithFullPath(path) || image->getWidth() < 2 || image->getHeight() < 2)
            continue;
        Picture& picture = pictures.emplace_back(Picture{image->getHeight(), image->getWidth(), {}});
        const int count = picture.rows * picture.columns;
        const auto channels = static_cast<int>(image->getDataLength() / count);
        const int colours = channels < 3 ? 1 : 3;
        for (const std::uint8_t* pixel = image->getData(); pixel != image->getData() + count * channels;
             pixel += channels) {
            int sum = 0;
            for (int i = 0; i < colours; ++i)
                sum += pixel[i];
            picture.pixels.push_back(static_cast<std::uint8_t>(sum / colours));
        }
    }
    return pictures;
}

Sample takeSample(const Picture& picture, const FaceCascade::Window& window) {
    Sample sample;
    auto pixel = sample.pixels.begin();
    for (int y = 0; y < Sample::SIZE; ++y)
        for (int x = 0; x < Sample::SIZE; ++x) {
            const int row = (256 * window.row + window.size * offsetOf(y)) / 256;
            const int column = (256 * window.column + window.size * offsetOf(x)) / 256;
            *pixel++ = picture.pixels[static_cast<std::size_t>(row * picture.columns + column)];
        }
    return sample;
}

Sample varyFace(const std::vector<Picture>& faces, std::size_t index, std::mt19937& random) {
    const Picture& face = faces[index];
    const Picture& second = faces[random() % faces.size()];
    const double mix = random() % 2 ? draw(random, 0.2, 0.5) : 0;
    const double size = draw(random, 0.8, 0.96);
    const double moveRow = draw(random, -0.044, 0.044);
    const double moveColumn = draw(random, -0.044, 0.044);
    const double angle = draw(random, -10, 10) * std::numbers::pi / 180;
    const double mirror = random() % 2 ? 1 : -1;
    const double light = draw(random, -0.4, 0.4);
    const double noise = draw(random, 0, 8);

    Sample sample;
    auto pixel = sample.pixels.begin();
    for (int y = 0; y < Sample::SIZE; ++y)
        for (int x = 0; x < Sample::SIZE; ++x) {
            const double down = offsetOf(y) / 256.0 * size;
            const double right = offsetOf(x) / 256.0 * size * mirror;
            const double row = 0.5 + moveRow + down * std::cos(angle) + right * std::sin(angle);
            const double column = 0.5 + moveColumn + right * std::cos(angle) - down * std::sin(angle);
            const auto look = [&](const Picture& picture) {
                return interpolate(picture, row * picture.rows - 0.5, column * picture.columns - 0.5);
            };
            const double value = std::lerp(look(face), look(second), mix) * (1 + light * offsetOf(x) / 128.0);
            *pixel++ = static_cast<std::uint8_t>(std::clamp(value + draw(random, -noise, noise), 0.0, 255.0));
        }
    return sample;
}

Picture showFace(const Picture& face) {
    constexpr int SIZE = 300;
    constexpr int FACE = 170;
    constexpr int MARGIN = (SIZE - FACE) / 2;
    Picture scene{SIZE, SIZE, std::vector<std::uint8_t>(SIZE * SIZE, 128)};
    for (int y = 0; y < FACE; ++y)
        for (int x = 0; x < FACE; ++x)
            scene.pixels[static_cast<std::size_t>((y + MARGIN) * SIZE + x + MARGIN)] = static_cast<std::uint8_t>(
                interpolate(face, double(y) * face.rows / FACE, double(x) * face.columns / FACE));
    return scene;
}
