#pragma once

#include "engine/ui/LayoutParameter.h"

#include <string>

namespace engine::ui {

/// For widgets that a relative layout places against itself or against one of their siblings, the target.
class RelativeLayoutParameter : public LayoutParameter {
public:
    enum class Alignment {
        NONE = 0, // the same as PARENT_TOP_LEFT
        PARENT_TOP_LEFT = 1,
        PARENT_TOP_CENTER = 2,
        PARENT_TOP_RIGHT = 3,
        PARENT_LEFT_CENTER = 4,
        PARENT_CENTER = 5,
        PARENT_RIGHT_CENTER = 6,
        PARENT_BOTTOM_LEFT = 7,
        PARENT_BOTTOM_CENTER = 8,
        PARENT_BOTTOM_RIGHT = 9,

        // The first word says on which side of the target, the second which edges are in line.
        ABOVE_LEFT = 10,
        ABOVE_CENTER = 11,
        ABOVE_RIGHT = 12,
        LEFT_OF_TOP = 13,
        LEFT_OF_CENTER = 14,
        LEFT_OF_BOTTOM = 15,
        RIGHT_OF_TOP = 16,
        RIGHT_OF_CENTER = 17,
        RIGHT_OF_BOTTOM = 18,
        BELOW_LEFT = 19,
        BELOW_CENTER = 20,
        BELOW_RIGHT = 21,
    };

    static RelativeLayoutParameter* create();

    RelativeLayoutParameter() : LayoutParameter(Kind::RELATIVE) {}

    void setAlignment(Alignment alignment) { m_alignment = alignment; }
    Alignment getAlignment() const { return m_alignment; }

    /// The own name of the sibling to align to. Node names play no part.
    void setTargetName(const std::string& name) { m_targetName = name; }
    const std::string& getTargetName() const { return m_targetName; }
    void setOwnName(const std::string& name) { m_ownName = name; }
    const std::string& getOwnName() const { return m_ownName; }

protected:
    LayoutParameter* createEmptyClone() const override { return create(); }
    void copyFrom(const LayoutParameter* model) override;

private:
    Alignment m_alignment = Alignment::NONE;
    std::string m_targetName;
    std::string m_ownName;
};

} // namespace engine::ui
