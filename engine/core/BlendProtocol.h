#pragma once

namespace engine {

struct BlendFunc;

/// Something that is drawn with a blend function of its choice.
class BlendProtocol {
public:
    virtual ~BlendProtocol() = default;

    virtual void setBlendFunc(const BlendFunc& blendFunc) = 0;
    virtual const BlendFunc& getBlendFunc() const = 0;
};

} // namespace engine
