#pragma once

#include "app/foundation/JsonHelpers.h"

#include <functional>
#include <string>

/// Calls `visit` with the value as it could be but never should: each of its parts in turn missing or replaced by every
/// kind of JSON. Looks into texts that hold an object, too.
inline void visitOddVariants(const MYJson::Value& value, const std::function<void(const MYJson::Value&)>& visit) {
    static const MYJson::Value replacements = stringToJson(
        R"([null, true, -1, 3000000000, 18446744073709551615, -1e300, 0.5, "", "text", "{", "[1]", [], [null], [[{}]],
            {}, {"id": {}}])");
    for (const MYJson::Value& replacement : replacements)
        visit(replacement);
    if (value.isObject()) {
        for (const std::string& name : value.getMemberNames()) {
            MYJson::Value odd = value;
            odd.removeMember(name);
            visit(odd);
            visitOddVariants(value[name], [&](const MYJson::Value& member) {
                odd[name] = member;
                visit(odd);
            });
        }
    } else if (value.isArray()) {
        for (MYJson::ArrayIndex i = 0; i < value.size(); ++i) {
            MYJson::Value odd = value;
            visitOddVariants(value[i], [&](const MYJson::Value& element) {
                odd[i] = element;
                visit(odd);
            });
        }
    } else if (value.isString() && stringToJson(value.asString()).isObject()) {
        visitOddVariants(stringToJson(value.asString()),
                         [&](const MYJson::Value& inner) { visit(MYJson::Value(jsonToString(inner))); });
    }
}
