#include "engine/renderer/FrameDigest.h"

#include "engine/renderer/Camera.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <unordered_map>
#include <utility>
#include <vector>

namespace engine {

namespace {

/// Whole fields of moving sprites aren't worth the time.
constexpr std::size_t LARGEST_COMPARED = 256 * 1024;

constexpr float MOST_OF_PICTURE = 0.75f;

struct Drawing {
    std::uint64_t digest = 0;
    PixelBox place;

    bool operator==(const Drawing&) const = default;
};

std::vector<Drawing> s_drawings;
std::vector<Drawing> s_lastDrawings;
Drawing s_drawing; // that is being noted
std::vector<std::uint64_t> s_clippings;

Mat4 s_toClipSpace;
Viewport s_viewport;
bool s_isLastUnknown = true; // the picture that is there
bool s_isUnknown = true;     // the one that is being noted, or anything since

std::unordered_map<GLuint, std::uint64_t> s_textureVersions; // names come again: versions stay

std::uint64_t mix(std::uint64_t digest, std::uint64_t value) {
    digest = (digest ^ value) * 0x9E3779B97F4A7C15; // odd, with its bits well spread
    return digest ^ digest >> 32;
}

/// Then the whole picture is drawn sooner: the GL clears it at once, but a part of it pixel by pixel.
bool coversMost(const PixelBox& box) {
    const float width = std::min(static_cast<float>(box.right), s_viewport.width) - static_cast<float>(box.left);
    const float height = std::min(static_cast<float>(box.top), s_viewport.height) - static_cast<float>(box.bottom);
    return !box.isEmpty() && width * height > MOST_OF_PICTURE * s_viewport.width * s_viewport.height;
}

PixelBox findDifference(const std::vector<Drawing>& before, const std::vector<Drawing>& after) {
    auto [oldBegin, newBegin] = std::mismatch(before.begin(), before.end(), after.begin(), after.end());
    auto oldEnd = before.end();
    auto newEnd = after.end();
    while (oldEnd != oldBegin && newEnd != newBegin && *(oldEnd - 1) == *(newEnd - 1)) {
        --oldEnd;
        --newEnd;
    }
    // Drawings that stand for each other leave the pixels alone wherever no other differs.
    const bool standForEachOther = oldEnd - oldBegin == newEnd - newBegin;
    PixelBox difference;
    for (auto old = oldBegin, now = newBegin; old != oldEnd || now != newEnd;) {
        if (standForEachOther && *old == *now) {
            ++old;
            ++now;
            continue;
        }
        if (old != oldEnd)
            difference.include((old++)->place);
        if (now != newEnd)
            difference.include((now++)->place);
    }
    return difference;
}

} // namespace

void PixelBox::include(const PixelBox& other) {
    if (other.isEmpty())
        return;
    if (isEmpty()) {
        *this = other;
        return;
    }
    left = std::min(left, other.left);
    bottom = std::min(bottom, other.bottom);
    right = std::max(right, other.right);
    top = std::max(top, other.top);
}

void FrameDigest::noteChange() {
    s_isUnknown = true;
    s_changedArea = WHOLE_PICTURE;
}

void FrameDigest::noteTextureChange(GLuint texture) {
    ++s_textureVersions[texture];
}

void FrameDigest::beginFrame(const Mat4& toClipSpace, const Viewport& viewport) {
    s_drawings.clear();
    s_drawing = {};
    s_clippings.assign(1, 0);
    s_isLastUnknown = std::exchange(s_isUnknown, false);
    const float numbers[] = {viewport.left, viewport.bottom, viewport.width, viewport.height};
    const float lastNumbers[] = {s_viewport.left, s_viewport.bottom, s_viewport.width, s_viewport.height};
    if (toClipSpace != s_toClipSpace || std::memcmp(numbers, lastNumbers, sizeof numbers) != 0)
        s_isLastUnknown = true;
    s_toClipSpace = toClipSpace;
    s_viewport = viewport;
}

void FrameDigest::endCommand() {
    if (!s_drawing.place.isEmpty()) {
        s_drawing.digest = mix(s_drawing.digest, s_clippings.back());
        s_drawings.push_back(s_drawing);
    }
    s_drawing = {};
}

void FrameDigest::endFrame() {
    s_changedArea = s_isLastUnknown || s_isUnknown ? WHOLE_PICTURE : findDifference(s_lastDrawings, s_drawings);
    if (coversMost(s_changedArea))
        s_changedArea = WHOLE_PICTURE;
    s_lastDrawings.swap(s_drawings);
}

void FrameDigest::note(std::uint64_t value) {
    s_drawing.digest = mix(s_drawing.digest, value);
}

void FrameDigest::note(const void* data, std::size_t bytes) {
    if (bytes <= LARGEST_COMPARED)
        s_drawing.digest = XXH3_64bits_withSeed(data, bytes, s_drawing.digest);
    else
        noteChange();
}

void FrameDigest::noteTexture(GLuint texture) {
    note(texture);
    const auto version = s_textureVersions.find(texture);
    note(version == s_textureVersions.end() ? 0 : version->second);
}

void FrameDigest::notePlace(const Mat4& modelView, const void* corners, std::size_t count, std::size_t stride,
                            int dimensions) {
    if (count * stride > LARGEST_COMPARED) {
        noteChange();
        return;
    }
    const Mat4 toClipSpace = s_toClipSpace * modelView;
    const float* m = toClipSpace.m;
    float left = std::numeric_limits<float>::max();
    float bottom = left;
    float right = -left;
    float top = -left;
    const auto* corner = static_cast<const std::byte*>(corners);
    for (; count > 0; --count, corner += stride) {
        float position[3] = {};
        std::memcpy(position, corner, dimensions * sizeof position[0]);
        const auto [x, y, z] = position;
        const float depth = m[3] * x + m[7] * y + m[11] * z + m[15];
        if (!(depth > 0)) { // behind the eye, or not a number
            notePlaceUnknown();
            return;
        }
        const float clipX = (m[0] * x + m[4] * y + m[8] * z + m[12]) / depth;
        const float clipY = (m[1] * x + m[5] * y + m[9] * z + m[13]) / depth;
        left = std::min(left, clipX);
        right = std::max(right, clipX);
        bottom = std::min(bottom, clipY);
        top = std::max(top, clipY);
    }
    // One pixel more on each side: the GL computes with less.
    const auto toPixel = [](float clip, float start, float length, float margin) {
        return static_cast<int>(std::floor(start + (std::clamp(clip, -1.0f, 1.0f) + 1) / 2 * length + margin));
    };
    PixelBox place{
        toPixel(left, s_viewport.left, s_viewport.width, -1), toPixel(bottom, s_viewport.bottom, s_viewport.height, -1),
        toPixel(right, s_viewport.left, s_viewport.width, 2), toPixel(top, s_viewport.bottom, s_viewport.height, 2)};
    // No scissor begins outside of the picture.
    place.left = std::max(place.left, 0);
    place.bottom = std::max(place.bottom, 0);
    if (left <= 1 && right >= -1 && bottom <= 1 && top >= -1)
        s_drawing.place.include(place);
}

void FrameDigest::notePlaceUnknown() {
    s_drawing.place = WHOLE_PICTURE;
}

void FrameDigest::beginClipping() {
    s_clippings.push_back(mix(s_clippings.back(), s_drawing.digest));
    s_drawing = {};
}

void FrameDigest::endClipping() {
    s_clippings.pop_back();
}

} // namespace engine
