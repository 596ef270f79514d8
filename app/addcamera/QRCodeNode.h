#pragma once

#include <string>

namespace engine {
class Sprite;
}

/// Shows a text as a QR code: see `createQRCodeImage`. Null when it can't be encoded. Main thread only.
engine::Sprite* createQRCodeNode(const std::string& text, int scale, int version, bool caseSensitive);
