#pragma once

#include "engine/core/Color.h"
#include "engine/ui/Layout.h"

#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <vector>

namespace engine::ui {
class Button;
class ImageView;
class Text;
} // namespace engine::ui

class PopListView;

/// A row of a settings page: a title and a value over a button as wide as the page. A tap opens the list of the row's
/// options, or runs a handler of the screen's own. Main thread only.
class UIEditCellButton : public engine::ui::Layout {
public:
    using Callback = std::function<void(engine::Ref*)>;
    /// A key and the text that is shown for it.
    using Option = std::pair<std::string, std::string>;

    /// @name Rows with options
    /// `onClosed` runs with the row each time its option list has closed, whether or not an option was picked.
    /// @{
    static UIEditCellButton* createValueCell(const engine::Size& size, const std::string& title,
                                             const std::string& value = {}, const Callback& onClosed = {});
    /// Without the line under the row.
    static UIEditCellButton* createTitleValueCell(const engine::Size& size, const std::string& title,
                                                  const std::string& value = {}, const Callback& onClosed = {});
    /// The arrow doesn't show before the row has been enabled once more.
    static UIEditCellButton* createInputCell(const engine::Size& size, const std::string& title);
    static UIEditCellButton* createIconValueCell(const engine::Size& size, const std::string& icon,
                                                 const std::string& title, const std::string& value,
                                                 const Callback& onClosed);
    /// The title above a box with the value.
    static UIEditCellButton* createImageCell(const engine::Size& size, const std::string& title,
                                             const std::string& value, const Callback& onClosed = {});
    /// @}

    /// @name Rows with a handler
    /// A tap runs `onTap` with the row.
    /// @{
    static UIEditCellButton* createIconArrowCell(const engine::Size& size, const std::string& icon,
                                                 const std::string& title, const Callback& onTap);
    /// With a red asterisk before the icon.
    static UIEditCellButton* createIconCell(const engine::Size& size, const std::string& icon, const std::string& title,
                                            const Callback& onTap);
    static UIEditCellButton* createIconTextCell(const engine::Size& size, const std::string& icon,
                                                const std::string& text, const Callback& onTap);
    /// @}

    /// Takes the place of the option list; an empty function brings it back.
    void setSelectCallback(const Callback& onTap) { m_tapCallback = onTap; }
    void setEnabled(bool enabled) override;

    /// @name Texts
    /// Without effect in rows that don't keep such a text.
    /// @{
    void setTitleFontSize(int size);
    void setValueFontSize(int size);
    /// The present choice stays.
    void setValue(const std::string& value);
    /// The whole one, of which the row may show only the beginning.
    const std::string& getValue() const { return m_wholeValue; }
    /// Shows a value that would run into the title in a smaller font, rather than cut.
    void fitValue();
    void setValueColor(const engine::Color4B& color);
    void setValueOpacity(std::uint8_t opacity);
    /// @}

    /// @name Options
    /// @{
    void setOptions(const std::vector<Option>& options) { m_options = options; }
    void setSelectedOption(const Option& option);
    /// An unknown key changes nothing.
    void selectOptionByKey(const std::string& key);
    /// The key is "-1" as long as there is no choice.
    const Option& getSelectedOption() const { return m_selectedOption; }
    /// Whether the list last closed with a pick, be it of the present choice.
    bool wasPicked() const { return m_wasPicked; }
    /// @}

private:
    static engine::RefPtr<UIEditCellButton> createWithSize(const engine::Size& size);
    /// Across the row, without a picture.
    void addButton();
    void addButton(const engine::Size& size, const engine::Vec2& position, const std::string& image);
    void addSeparator();
    /// Returns the icon's width.
    float addIcon(const std::string& image, const engine::Vec2& anchor, const engine::Vec2& position);
    engine::ui::ImageView* addArrow(const std::string& image);
    /// On the button, half way up.
    engine::ui::Text* addText(const std::string& string, float fontSize, float anchorX, float x);
    void addTitleAndValue(const std::string& title, const std::string& value);
    float getValueWidth() const;
    void showValue();

    /// The number of options when there is no such key.
    std::size_t findOption(const std::string& key) const;
    void showCallback();
    void addOptions(PopListView& list, std::size_t end);
    void loadMoreOptions(float seconds);
    void onOptionChosen(const PopListView& list);

    // Children, null in rows without them
    engine::ui::Text* m_title = nullptr;
    engine::ui::Text* m_value = nullptr;
    engine::ui::Button* m_button = nullptr;

    std::string m_wholeValue;
    Callback m_optionCallback;
    Callback m_tapCallback;
    std::vector<Option> m_options;
    Option m_selectedOption{"-1", ""};
    bool m_wasPicked = false;
    std::size_t m_loadedCount = 0; // options that the open list has received
};
