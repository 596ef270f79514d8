#pragma once

#include <string>

/// A picture of a QR code, with a white edge of two modules around it. Without a size when the text can't be encoded.
struct QRCodeImage {
    static constexpr int BYTES_PER_PIXEL = 4;

    int width = 0; // in pixels; as high as wide
    int height = 0;
    std::string pixels; // RGBA, the rows from the top
};

/// `scale` pixels for each module. Version 0 is the smallest that holds the text. Any thread.
QRCodeImage createQRCodeImage(const std::string& text, int scale, int version, bool caseSensitive);
