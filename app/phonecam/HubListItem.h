#pragma once

#include "engine/ui/Layout.h"

#include <string>

namespace engine::ui {
class Text;
}

/// A row of the hub's page: a camera's name with where it is, and what it does. Main thread only.
class HubListItem : public engine::ui::Layout {
public:
    static HubListItem* create(const engine::Size& size, const std::string& name, const std::string& place);

    void setActivity(const std::string& activity);

private:
    engine::ui::Text* addText(const std::string& string, float fontSize, float anchorX, float x);

    engine::ui::Text* m_activity = nullptr; // a child
};
