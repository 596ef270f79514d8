#include "engine/core/ZipUtils.h"

#include <gtest/gtest.h>
#include <zlib.h>

using namespace engine;

namespace {

constexpr int RAW_FORMAT = -15;
constexpr int ZLIB_FORMAT = 15;
constexpr int GZIP_FORMAT = 15 + 16;

std::string deflated(const std::string& text, int format, int flush = Z_FINISH) {
    z_stream stream = {};
    deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, format, 8, Z_DEFAULT_STRATEGY);
    std::string result(deflateBound(&stream, text.size()) + 16, '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(text.data()));
    stream.avail_in = text.size();
    stream.next_out = reinterpret_cast<Bytef*>(result.data());
    stream.avail_out = result.size();
    deflate(&stream, flush);
    result.resize(stream.total_out);
    deflateEnd(&stream);
    return result;
}

std::string ccz(const std::string& body, std::uint32_t length, char type = 0, char version = 2, char mark = '!') {
    std::string file{'C', 'C', 'Z', mark, 0, type, 0, version, 0, 0, 0, 0};
    for (int shift = 24; shift >= 0; shift -= 8)
        file += static_cast<char>(length >> shift);
    return file + body;
}

const unsigned char* bytesOf(const std::string& text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}

std::string inflated(const std::string& in, ssize_t hint = 16) {
    unsigned char* out = nullptr;
    const ssize_t length = ZipUtils::inflateMemoryWithHint(bytesOf(in), in.size(), &out, hint);
    const std::string result = out ? std::string(out, out + length) : "(null)";
    free(out);
    return result;
}

std::string unpacked(const std::string& file) {
    unsigned char* out = nullptr;
    const int length = ZipUtils::inflateCCZBuffer(bytesOf(file), file.size(), &out);
    EXPECT_EQ(length == -1, out == nullptr);
    const std::string result = out ? std::string(out, out + length) : "(null)";
    free(out);
    return result;
}

} // namespace

TEST(ZipUtilsTest, InflatesZlibAndGzip) {
    std::string text;
    for (int i = 0; text.size() < 600 * 1024; ++i)
        text += std::to_string(i);
    for (const int format : {ZLIB_FORMAT, GZIP_FORMAT}) {
        const std::string data = deflated(text, format);
        EXPECT_EQ(ZipUtils::isGZipBuffer(bytesOf(data), data.size()), format == GZIP_FORMAT);
        EXPECT_EQ(inflated(data), text);
        EXPECT_EQ(inflated(data, text.size()), text) << "a first buffer that fits exactly";
        EXPECT_EQ(inflated(data, -1), text);
    }
    EXPECT_EQ(inflated(deflated("", ZLIB_FORMAT)), "");
}

TEST(ZipUtilsTest, RefusesBrokenStreams) {
    const std::string data = deflated("some text, some text", ZLIB_FORMAT);
    for (std::size_t length = 0; length < data.size(); ++length)
        EXPECT_EQ(inflated(data.substr(0, length)), "(null)") << length;
    EXPECT_EQ(inflated("no zlib stream"), "(null)");

    // Asks for a preset dictionary.
    EXPECT_EQ(inflated(std::string("\x78\xBB\x00\x00\x00\x01", 6)), "(null)");
}

TEST(ZipUtilsTest, StopsAt256MiB) {
    // After a full flush the blocks don't refer back, so that they may be repeated.
    const std::string mebibyte = deflated(std::string(1 << 20, '\0'), RAW_FORMAT, Z_FULL_FLUSH);
    std::string bomb = "\x78\x01";
    for (int i = 0; i < 257; ++i)
        bomb += mebibyte;
    bomb += deflated("", RAW_FORMAT) + std::string("\xF0\xF0\x00\x01", 4);
    EXPECT_TRUE(inflated(bomb, 1 << 20) == "(null)"); // not EXPECT_EQ, which would print what came out
}

TEST(ZipUtilsTest, UnpacksTextureFiles) {
    const std::string body = deflated("texture", ZLIB_FORMAT);
    const std::string file = ccz(body, 7);
    EXPECT_TRUE(ZipUtils::isCCZBuffer(bytesOf(file), file.size()));
    EXPECT_FALSE(ZipUtils::isCCZBuffer(bytesOf(file), 15));
    EXPECT_EQ(unpacked(file), "texture");
    EXPECT_EQ(unpacked(ccz(body, 1000)), "texture") << "only what was really unpacked";

    EXPECT_EQ(unpacked(ccz(body, 6)), "(null)");
    EXPECT_EQ(unpacked(ccz(body, 0xFFFFFFFF)), "(null)");
    EXPECT_EQ(unpacked(ccz(body, 7, 1)), "(null)");
    EXPECT_EQ(unpacked(ccz(body, 7, 0, 3)), "(null)");
    EXPECT_EQ(unpacked(ccz(body, 7, 0, 0, 'p')), "(null)") << "enciphered";
    EXPECT_EQ(unpacked(ccz("", 7)), "(null)");
    EXPECT_EQ(unpacked("CCZ!"), "(null)");
}
