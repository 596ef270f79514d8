#pragma once

#include <string>

namespace engine {

/// Something that shows a text.
class LabelProtocol {
public:
    virtual ~LabelProtocol() = default;

    virtual void setString(const std::string& text) = 0;
    virtual const std::string& getString() const = 0;
};

} // namespace engine
