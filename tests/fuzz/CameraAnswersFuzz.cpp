#include "app/net/HttpReply.h"
#include "app/net/ipcamera/OnvifMessages.h"

#include <cstddef>
#include <cstdint>
#include <cstdlib>

/// What anybody in the local network may answer: to who looks for cameras, and to a request, in pieces of growing size.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view bytes(reinterpret_cast<const char*>(data), size);
    if (const auto device = readProbeMatch(bytes))
        for (const unsigned char character : device->host + device->path)
            if (character <= ' ') // it would get into the head of a request
                std::abort();

    HttpReply reply;
    std::size_t start = 0;
    for (std::size_t piece = 1; start < size; start += piece++)
        reply.append(bytes.substr(start, piece));
    const std::string text = reply.getText();
    if (text.size() > size)
        std::abort();
    readMediaServicePath(text);
    readUri(text);
    if (const auto token = readProfileToken(text))
        createGetStreamUri("", *token);
    return 0;
}
