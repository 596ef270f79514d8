#pragma once

#include "engine/ui/Layout.h"

#include <functional>
#include <string>

namespace engine::ui {
class ImageView;
}

/// A choice of a `SelectTimeView`: a round mark with a caption. Its tag is the time in seconds. Main thread only.
class SelectTimeItem : public engine::ui::Layout {
public:
    static SelectTimeItem* create(const engine::Size& size, const std::string& caption);

    using Layout::init;
    virtual bool init(const engine::Size& size, const std::string& caption);

    void setSelected(bool selected);
    bool isSelected() const { return m_selected; }
    /// Runs with the item.
    void setSelectCallback(const std::function<void(engine::Ref*)>& callback) { m_clickCallback = callback; }

private:
    engine::ui::ImageView* m_selectedMark = nullptr; // a child
    bool m_selected = false;
    std::function<void(engine::Ref*)> m_clickCallback;
};
