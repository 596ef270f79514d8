#pragma once

#include "engine/core/Value.h"

#include <string>
#include <string_view>

namespace engine::PropertyList {

enum class DataElements {
    LEAVE_OUT,
    AS_STRINGS, ///< the decoded bytes become a string value
};

/// The top-level value of an XML property list; Value::Null when the text isn't one. Strings, 32-bit integers, doubles,
/// booleans, maps and vectors are read, anything else inside a collection is left out.
Value parse(std::string_view xml, DataElements dataElements = DataElements::LEAVE_OUT);

/// The property list of a map or vector. A string that XML can't hold, because of control characters or invalid UTF-8,
/// becomes a data element. Bytes, empty values and integer-keyed maps are left out.
std::string serialize(const ValueMap& map);
std::string serialize(const ValueVector& vector);

} // namespace engine::PropertyList
