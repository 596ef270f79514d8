#pragma once

namespace Json {
class Value;
}

enum class TextId;

// Message boxes that only want to be read. Main thread only.

/// A text of the current language.
void showText(TextId text);
/// The server's own words.
void showRefusal(const Json::Value& reply);
