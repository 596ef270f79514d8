#include "app/media/serving/LocalViewerRequest.h"

#include <algorithm>
#include <strings.h>

namespace {

/// Takes the text up to the first of these characters, which goes too. Cuts the result, not what is taken.
std::string takeField(std::string_view& text, std::string_view ends, std::size_t longest) {
    const std::size_t length = std::min(text.find_first_of(ends), text.size());
    std::string field(text.substr(0, std::min(length, longest)));
    text.remove_prefix(std::min(length + 1, text.size()));
    return field;
}

std::string escapeHtml(const std::string& text) {
    std::string escaped;
    for (const char character : text) {
        switch (character) {
        case '&':
            escaped += "&amp;";
            break;
        case '<':
            escaped += "&lt;";
            break;
        case '>':
            escaped += "&gt;";
            break;
        case '"':
            escaped += "&quot;";
            break;
        default:
            escaped += character;
        }
    }
    return escaped;
}

std::string makeMessage(int status, const LocalViewerRequest& request) {
    constexpr const char* SIGNATURE = "<hr><h3>Brindlemar<h3></body>";
    if (status == 404)
        return " 404\r\n <p>GET: Can't find the " + escapeHtml(request.path) + SIGNATURE;
    if (status == 501)
        return " 501\r\n <p>" + escapeHtml(request.method) + ": Httpd does not implement this method" + SIGNATURE;
    return " 401\r\n<p>401 - Unauthorized :Access is denied due to invalid credentials."
           "<hr><h3>You do not have permission to view this directory or page using the credentials that you "
           "supplied.<h3></body>";
}

} // namespace

LocalViewerRequest::LocalViewerRequest(std::string_view text) {
    if (strcasecmp(std::string(text).c_str(), "GET_VIDEO") == 0) {
        isForStream = true;
        return;
    }
    method = takeField(text, " ", 4);
    path = takeField(text, " ?", 51);
    takeField(text, " =", 0); // the names of the parameters say nothing
    username = takeField(text, " &", 49);
    takeField(text, " =", 0);
    password = takeField(text, " ", 201);
}

std::string makeErrorPage(int status, const LocalViewerRequest& request) {
    const std::string body = "<html><title>Error</title><body>\r\n" + makeMessage(status, request);
    return "HTTP/1.1 " + std::to_string(status) +
           " OK\r\nConnection: Close\r\ncontent-length:" + std::to_string(body.size()) + "\r\n\r\n" + body;
}
