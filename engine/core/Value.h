#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <variant>
#include <vector>

namespace engine {

class Value;

using ValueVector = std::vector<Value>;
using ValueMap = std::unordered_map<std::string, Value>;
using ValueMapIntKey = std::unordered_map<int, Value>;

/// One of several plain types, as property lists, the configuration and the settings hold them. Copies are deep.
/// Conversions never fail: a type or a text that doesn't fit gives 0, false or an empty text.
class Value {
public:
    enum class Type { NONE, BYTE, INTEGER, FLOAT, DOUBLE, BOOLEAN, STRING, VECTOR, MAP, INT_KEY_MAP };

    static const Value Null;

    Value();
    Value(int value);
    Value(float value);
    Value(double value);
    Value(bool value);
    /// Null gives an empty text.
    Value(const char* value);
    Value(std::string value);
    Value(ValueVector value);
    Value(ValueMap value);
    Value(ValueMapIntKey value);

    Value(const Value& other);
    /// Leaves the other value with type NONE.
    Value(Value&& other) noexcept;
    /// The new content may be a part of the old one.
    Value& operator=(Value other) noexcept;
    ~Value();

    void clear();
    /// Gives an empty value of the type; keeps the content when the type stays the same.
    void reset(Type type);

    Type getType() const { return static_cast<Type>(m_content.index()); }
    bool isNull() const { return getType() == Type::NONE; }

    int asInt() const;
    float asFloat() const;
    double asDouble() const;
    /// Every text but "0" and "false" is true, the empty one too.
    bool asBool() const;
    std::string asString() const;

    /// An empty container when the value holds another type.
    const ValueVector& asValueVector() const;
    const ValueMap& asValueMap() const;
    const ValueMapIntKey& asIntKeyMap() const;
    /// The value must hold a map.
    ValueMap& asValueMap();

    /// A readable dump over several lines, for logs.
    std::string getDescription() const;

private:
    // In the order of Type. The maps lie on the heap, because they can't be declared of a type still incomplete.
    using Content = std::variant<std::monostate, unsigned char, int, float, double, bool, std::string, ValueVector,
                                 std::unique_ptr<ValueMap>, std::unique_ptr<ValueMapIntKey>>;

    Content m_content;
};

extern const ValueVector VALUE_VECTOR_NULL;
extern const ValueMap VALUE_MAP_NULL;
extern const ValueMapIntKey VALUE_MAP_INT_KEY_NULL;

} // namespace engine
