#pragma once

#include <string>
#include <string_view>

/// What a client in the local network asks of this device's camera. Its fields are cut to what a sound request needs.
struct LocalViewerRequest {
    explicit LocalViewerRequest(std::string_view text);

    bool isForStream = false; // the other fields are empty then
    std::string method;
    std::string path;
    std::string username;
    std::string password; // its MD5 in hex digits
};

/// A whole answer of that status: 401, 404 or 501.
std::string makeErrorPage(int status, const LocalViewerRequest& request);
