#include "app/foundation/QRCodeImage.h"

#include <cstdio>
#include <memory>
#include <qrencode.h>

namespace {

constexpr int EDGE = 2; // modules
constexpr char LIGHT[] = "\xFF\xFF\xFF\xFF";
constexpr char DARK[] = "\0\0\0\xFF";

void append(std::string& pixels, const char* color, int count) {
    for (int i = 0; i < count; ++i)
        pixels.append(color, QRCodeImage::BYTES_PER_PIXEL);
}

} // namespace

QRCodeImage createQRCodeImage(const std::string& text, int scale, int version, bool caseSensitive) {
    const std::unique_ptr<QRcode, decltype(&QRcode_free)> code(
        QRcode_encodeString(text.c_str(), version, QR_ECLEVEL_L, QR_MODE_8, caseSensitive ? 1 : 0), &QRcode_free);
    if (!code) {
        std::perror("二维码生成失败:");
        return {};
    }
    const int side = scale * (code->width + 2 * EDGE);
    std::string edge;
    append(edge, LIGHT, EDGE * scale * side);

    QRCodeImage image = {.width = side, .height = side, .pixels = edge};
    for (int y = 0; y < code->width; ++y) {
        std::string row;
        append(row, LIGHT, EDGE * scale);
        for (int x = 0; x < code->width; ++x)
            append(row, code->data[y * code->width + x] & 1 ? DARK : LIGHT, scale);
        append(row, LIGHT, EDGE * scale);
        for (int i = 0; i < scale; ++i)
            image.pixels += row;
    }
    image.pixels += edge;
    return image;
}
