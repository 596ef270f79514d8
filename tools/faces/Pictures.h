#pragma once

#include "app/media/capture/detection/FaceCascade.h"

#include <array>
#include <filesystem>
#include <random>
#include <vector>

/// One in shades of grey.
struct Picture {
    int rows = 0;
    int columns = 0;
    std::vector<std::uint8_t> pixels;

    GreyPicture view() const { return {pixels.data(), rows, columns, columns}; }
};

/// By their names, without those that can't be read.
std::vector<Picture> loadPictures(const std::filesystem::path& folder);

/// What the trees see of a window.
struct Sample {
    static constexpr int SIZE = 32;

    std::array<std::uint8_t, SIZE * SIZE> pixels;
};

/// Where the cascade's nodes look for a row or column of a sample: see FaceCascade.
constexpr int offsetOf(int position) {
    constexpr int STEP = 256 / Sample::SIZE;
    return (position - Sample::SIZE / 2) * STEP + STEP / 2;
}

Sample takeSample(const Picture& picture, const FaceCascade::Window& window);

/// A face as another camera might see it: moved, turned, mirrored, lit from one side, mixed with a second one.
Sample varyFace(const std::vector<Picture>& faces, std::size_t index, std::mt19937& random);

/// The face before a grey wall, as large as the camera looks for them.
Picture showFace(const Picture& face);
