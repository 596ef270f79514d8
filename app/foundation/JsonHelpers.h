#pragma once

#include <json/value.h>

#include <string>

namespace MYJson = Json;

/// Compact text with the members in byte order of their names, ending with a line feed.
/// Everything but ASCII is written as \uXXXX; invalid UTF-8 is lost, so binary data must travel as hex or Base64.
std::string jsonToString(const MYJson::Value& value);

/// A text that doesn't parse gives null, or an empty object or array when it began as one.
MYJson::Value stringToJson(const std::string& text);
/// An empty object for any text that doesn't hold an object: the members of the result can be set without fear.
MYJson::Value stringToObject(const std::string& text);
/// Whether the text is JSON; if not, `root` holds what was read until then.
bool parseJson(const std::string& text, MYJson::Value& root);

// Readers for JSON from outside. jsoncpp throws when a value is of an unexpected kind; these never do.
// Numbers, truth values and texts convert as jsoncpp converts them (12 to "12", true to 1, but "12" not to 12);
// whatever doesn't convert reads as 0 or an empty text.

/// The member of an object, the element of an array; null when there is none or `value` is something else.
/// The reference lives as long as `value` is unchanged.
const MYJson::Value& jsonMember(const MYJson::Value& value, const char* name);
const MYJson::Value& jsonElement(const MYJson::Value& value, unsigned index);

/// Values from 2^31 to 2^32 - 1 keep their 32 bits: the service sends address ids unsigned.
int jsonInt(const MYJson::Value& value);
unsigned jsonUint(const MYJson::Value& value);
long long jsonInt64(const MYJson::Value& value);
/// 0 also for a number that a float can't hold.
float jsonFloat(const MYJson::Value& value);
std::string jsonText(const MYJson::Value& value);

int jsonInt(const MYJson::Value& value, const char* member);
unsigned jsonUint(const MYJson::Value& value, const char* member);
long long jsonInt64(const MYJson::Value& value, const char* member);
float jsonFloat(const MYJson::Value& value, const char* member);
std::string jsonText(const MYJson::Value& value, const char* member);
