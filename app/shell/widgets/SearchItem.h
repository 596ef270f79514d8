#pragma once

#include "engine/ui/Layout.h"

#include <functional>
#include <string>

namespace engine::ui {
class ImageView;
class Text;
} // namespace engine::ui

/// A suggestion of a `SearchListView`. Its tag is the entry's number. Main thread only.
class SearchItem : public engine::ui::Layout {
public:
    static SearchItem* create(const engine::Size& size, const std::string& text);

    using Layout::init;
    virtual bool init(const engine::Size& size);

    std::string getText() const;
    void setSelected(bool selected);
    bool isSelected() const { return m_selected; }
    /// Runs with the row.
    void setSelectCallback(const std::function<void(engine::Ref*)>& callback) { m_clickCallback = callback; }

private:
    // Children
    engine::ui::ImageView* m_selectedMark = nullptr;
    engine::ui::Text* m_label = nullptr;

    bool m_selected = false;
    std::function<void(engine::Ref*)> m_clickCallback;
};
