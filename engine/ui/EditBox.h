#pragma once

#include "engine/core/IMEDelegate.h"
#include "engine/platform/NativeTextField.h"
#include "engine/ui/ReadingOrder.h"
#include "engine/ui/Widget.h"

#include <memory>
#include <string>

namespace engine {
class Label;
class SurfaceView;
} // namespace engine

namespace engine::ui {

class EditBoxDelegate;
class Scale9Sprite;

/// One line of text that the user can edit.
///
/// While idle the box draws its text, or else its placeholder, over a nine-slice background. A tap hides both and opens
/// a native text field in their place. Tab and Return go on to the next box, and after the last one Return presses the
/// button named `SUBMIT_BUTTON`. When the keyboard would cover the field, the whole surface slides up. In a list
/// the box comes into view to be edited, and scrolling it out ends the editing.
///
/// Needs the director's GL view when it is made.
class EditBox : public Widget, public IMEDelegate, private NativeTextField::Listener {
public:
    using InputMode = NativeTextField::InputMode;
    using InputFlag = NativeTextField::InputFlag;

    /// The node name of the button that sends what a page's boxes hold.
    static constexpr char SUBMIT_BUTTON[] = "submit";

    /// The background is a picture's file or frame. One that can't be had leaves the box without a background.
    static EditBox* create(const Size& size, const std::string& background,
                           TextureSource source = TextureSource::LOCAL_FILE);

    EditBox();
    ~EditBox() override;

    virtual bool initWithSizeAndBackground(const Size& size, const std::string& background, TextureSource source);
    std::string getDescription() const override;

    /// Not owned; null for none.
    void setDelegate(EditBoxDelegate* delegate) { m_delegate = delegate; }
    EditBoxDelegate* getDelegate() const { return m_delegate; }

    /// @name Text
    /// @{
    void setText(const std::string& text);
    /// What stands in the box now, without white space at either end.
    std::string getText() const;
    void setPlaceholder(const std::string& placeholder);
    const std::string& getPlaceholder() const;
    /// The most UTF-16 units that the user can enter. Negative, as at first, is no limit.
    void setMaxLength(int maxLength);
    void setInputMode(InputMode mode);
    /// A password is shown as bullets, one for each byte.
    void setInputFlag(InputFlag flag);
    /// @}

    /// @name Fonts
    /// The system's; sizes in points. The placeholder's hold for the idle box: while empty, the native field has its
    /// own.
    /// @{
    void setFontName(const std::string& name);
    void setFontSize(int size);
    void setFontColor(const Color3B& color);
    void setPlaceholderFont(const std::string& name, int size);
    void setPlaceholderFontName(const std::string& name);
    void setPlaceholderFontSize(int size);
    void setPlaceholderFontColor(const Color3B& color);
    void setPlaceholderFontColor(const Color4B& color);
    /// @}

    /// The box's own touch callback: Ended begins the editing, for screens too. Another callback takes its place.
    void handleTouch(Ref* sender, TouchEventType type);

    /// Begins the editing as keys do: typing replaces the text.
    void enterByKey();

    /// Hiding the box ends the editing.
    void setVisible(bool visible) override;
    void onExit() override;

    using Widget::draw;
    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) override;

    void keyboardWillShow(IMEKeyboardNotificationInfo& info) override;
    void keyboardWillHide(IMEKeyboardNotificationInfo& info) override;

protected:
    void onSizeChanged() override;

private:
    void textFieldDidBeginEditing() override;
    void textFieldDidChange(const std::string& text) override;
    void textFieldDidEndEditing(const std::string& text) override;
    void textFieldDidPressTab(bool withShift) override;
    void textFieldDidPressReturn() override;

    Label* addLabel();
    /// False after the last box.
    bool openNext(ReadingDirection direction);
    void setFont(const std::string& name, int size);
    /// Shows the text or the placeholder, or neither during the editing.
    void refreshLabels();
    /// Puts the native field where the box is drawn.
    void placeField();
    void moveForKeyboard(float duration, float distance);

    std::unique_ptr<NativeTextField> m_field;
    EditBoxDelegate* m_delegate = nullptr;

    // Children
    Scale9Sprite* m_background = nullptr;
    Label* m_textLabel = nullptr;
    Label* m_placeholderLabel = nullptr;

    std::string m_text; // untrimmed
    std::string m_fontName;
    int m_fontSize = -1; // not set
    bool m_isPassword = false;
    float m_overhang = 0;        // out of its list: the least during this editing, which may begin on the way in
    float m_keyboardOverlap = 0; // how far the surface was to slide up when the keyboard last covered the box
};

} // namespace engine::ui
