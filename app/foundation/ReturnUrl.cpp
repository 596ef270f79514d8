#include "app/foundation/ReturnUrl.h"

#include "app/foundation/GlobalConfiguration.h"
#include "engine/core/Log.h"

#include <glib.h>

#include <memory>

void takeReturnUrl(const std::string& url) {
    constexpr auto FLAGS = GUriFlags(G_URI_FLAGS_ENCODED | G_URI_FLAGS_PARSE_RELAXED);
    const std::unique_ptr<GUri, decltype(&g_uri_unref)> uri(g_uri_parse(url.c_str(), FLAGS, nullptr), g_uri_unref);
    if (!uri)
        return;
    const char* scheme = g_uri_get_scheme(uri.get());                 // in lower case
    engine::log("An address with the scheme %s was opened.", scheme); // the rest may hold secrets
    const char* query = g_uri_get_query(uri.get());
    if (std::string_view(scheme) == "brindlemar" && query)
        ReturnUrlQuery = query;
}
