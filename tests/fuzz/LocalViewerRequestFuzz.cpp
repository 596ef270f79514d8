#include "app/media/serving/LocalViewerRequest.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstdlib>

/// Whatever somebody in the local network sends: no answer may hold markup of his.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const LocalViewerRequest request({reinterpret_cast<const char*>(data), size});
    const LocalViewerRequest nothing("");
    if (request.method.size() > 4 || request.path.size() > 51 || request.username.size() > 49 ||
        request.password.size() > 201)
        std::abort();
    for (const int status : {401, 404, 501})
        if (std::ranges::count(makeErrorPage(status, request), '<') !=
            std::ranges::count(makeErrorPage(status, nothing), '<'))
            std::abort();
    return 0;
}
