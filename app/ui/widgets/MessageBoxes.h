#pragma once

namespace Json {
class Value;
}

// Message boxes that only want to be read. Main thread only.

/// A text of the current language.
void showText(int text);
/// The server's own words.
void showRefusal(const Json::Value& reply);
