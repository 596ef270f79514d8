#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace engine::network {

/// How one transfer ended.
struct HttpResult {
    bool succeeded = false;       // a whole answer came, whatever its status
    std::int64_t statusCode = -1; // -1 without an answer
    std::vector<char> header;     // the status line and a line for each field, without a line end after the last
    std::vector<char> body;
    std::string errorText;      // of a failed transfer
    bool hostIsUnknown = false; // it failed because nobody knows an address of the host
};

} // namespace engine::network
