#pragma once

#include "engine/ui/Button.h"

namespace engine::ui {
class ImageView;
}

/// A row of a `ListViewForSelectList`. It shows its state; the list decides what a tap changes. Main thread only.
class ItemForSelectList : public engine::ui::Button {
public:
    static ItemForSelectList* create(const std::string& label, bool single);

    void setSelected(bool selected);
    bool isSelected() const { return m_selected; }
    /// Another choice that is ticked excludes this one.
    void setBlocked(bool blocked);
    bool isBlocked() const { return m_blocked; }

private:
    void loadItem(const std::string& label);
    void refreshMark();

    bool m_single = false;
    bool m_selected = false;
    bool m_blocked = false;
    engine::ui::ImageView* m_box = nullptr; // a child
};
