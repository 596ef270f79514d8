#pragma once

#include "engine/ui/Layout.h"

#include <string>

/// A pane of the main scene. It shows at most one screen. Main thread only.
class PartFunc : public engine::ui::Layout {
public:
    static constexpr int SCREEN_TAG = 1;

    static PartFunc* create();

    // Apart from the node's own name

    const std::string& getPartName() const { return m_partName; }
    void setPartName(const std::string& name) { m_partName = name; }
    const std::string& getPartTitle() const { return m_partTitle; }
    void setPartTitle(const std::string& title) { m_partTitle = title; }

private:
    std::string m_partName;
    std::string m_partTitle;
};
