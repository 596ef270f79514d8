#pragma once

#include "engine/ui/Layout.h"

#include <functional>
#include <string>

namespace engine::ui {
class Button;
class ImageView;
class Text;
} // namespace engine::ui

/// A row or tile with a picture for each of its two states. A tap only reports; the owner changes the state.
/// Main thread only.
class SelectItem : public engine::ui::Layout {
public:
    using ClickCallback = std::function<void(engine::Ref*)>;

    /// A row for lists, with its label beside the picture. Both stand as in a row 60 points high, whatever the size.
    static SelectItem* createRow(const engine::Size& size, const std::string& label, const std::string& unselectedImage,
                                 const std::string& selectedImage);
    /// The picture at the left end, the label at the right.
    static SelectItem* create(const engine::Size& size, const std::string& label, const std::string& unselectedImage,
                              const std::string& selectedImage);
    /// The picture alone.
    static SelectItem* create(const engine::Size& size, const std::string& unselectedImage,
                              const std::string& selectedImage);

    void setSelected(bool selected);
    bool isSelected() const { return m_selected; }
    /// With `swap` the unselected picture is hidden while the item is selected; without, it stays under the other one.
    /// Takes effect when the state next changes.
    void setShowUnselectedImage(bool swap) { m_swapImages = swap; }

    /// Runs with the item; takes the place of the callback before.
    void addClickEventListener(const ClickCallback& callback) { m_clickCallback = callback; }

    /// @name Tint of the unselected picture
    /// @{
    void setNormalTextColor();
    void setHighlightTextColor();
    /// @}

private:
    static engine::RefPtr<SelectItem> createWithSize(const engine::Size& size, const std::string& unselectedImage,
                                                     const std::string& selectedImage);
    void placeImages(const engine::Vec2& anchor, const engine::Vec2& position);
    void onClick();

    // Children
    engine::ui::Button* m_background = nullptr;
    engine::ui::ImageView* m_unselectedImage = nullptr;
    engine::ui::ImageView* m_selectedImage = nullptr;

    bool m_selected = false;
    bool m_swapImages = false;
    ClickCallback m_clickCallback;
};
