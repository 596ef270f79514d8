#pragma once

#include <string>

/// The program's own addresses begin with "brindlemar:". Web pages hand their result back in the query of one.
/// Keeps that in `ReturnUrlQuery`; any other address changes nothing. Main thread only.
void takeReturnUrl(const std::string& url);
