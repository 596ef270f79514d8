#pragma once

#include "engine/core/Color.h"
#include "engine/core/Geometry.h"

#include <optional>
#include <string>

namespace engine {

/// A field of the window system for one line of text, laid over the surface (see `SurfaceView::createTextField`). All
/// typing, selecting, pasting and composing happens in it. It is seen only while it is edited.
///
/// Main thread only. A field may outlive its surface, but is of no use then.
class NativeTextField {
public:
    /// Which keyboard helps most.
    enum class InputMode {
        ANY = 0,
        EMAIL_ADDRESS = 1,
        NUMERIC = 2,
        PHONE_NUMBER = 3,
        URL = 4,
        DECIMAL = 5,
        SINGLE_LINE = 6,
    };
    enum class InputFlag {
        PASSWORD = 0,  // hides the text for good
        SENSITIVE = 1, // nothing to correct or to learn
        INITIAL_CAPS_WORD = 2,
        INITIAL_CAPS_SENTENCE = 3,
        ALL_CHARACTERS_CAPS = 4,
    };

    /// Hears what the user does; texts set by the program are no news. The engine's GL context is current meanwhile.
    /// The field must outlive each call.
    class Listener {
    public:
        virtual void textFieldDidBeginEditing() = 0;
        virtual void textFieldDidChange(const std::string& text) = 0;
        /// The field is hidden already.
        virtual void textFieldDidEndEditing(const std::string& text) = 0;
        /// The Tab key, with Shift for the field before. The editing goes on until the listener ends it.
        virtual void textFieldDidPressTab(bool withShift) = 0;
        /// The same for the Return key.
        virtual void textFieldDidPressReturn() = 0;

    protected:
        ~Listener() = default;
    };

    /// Ends the editing without a word to the listener.
    virtual ~NativeTextField();
    NativeTextField(const NativeTextField&) = delete;
    NativeTextField& operator=(const NativeTextField&) = delete;

    /// In points from the surface's top left. The text keeps the margin from both ends and stands in the middle of the
    /// height.
    virtual void setFrame(const Rect& frame, float margin) = 0;
    /// An unknown family gives the system's font. The size is in points.
    virtual void setFont(const std::string& family, float size) = 0;
    virtual void setTextColor(const Color4B& color) = 0;
    virtual void setPlaceholder(const std::string& placeholder) = 0;
    virtual void setInputMode(InputMode mode) = 0;
    /// Adds to the flags set before; one kind of capitals replaces the other.
    virtual void setInputFlag(InputFlag flag) = 0;
    /// In UTF-16 units; a negative length is no limit. A change that leaves more than this is refused as a whole. Holds
    /// for the user alone.
    void setMaxLength(int maxLength) { m_maxLength = maxLength; }

    void setText(const std::string& text);

    /// Shows the field on top of all others and gives it the keyboard.
    virtual void open() = 0;
    /// So that the next key replaces the text.
    void selectAll();
    /// Ends the editing, if it goes on.
    virtual void close() = 0;
    bool isEditing() const { return m_isEditing; }

protected:
    struct Content {
        std::string text;
        int selectionStart = -1; // in characters; -1 is the end of the text
        int selectionEnd = -1;
    };

    explicit NativeTextField(Listener& listener) : m_listener(listener) {}

    virtual Content readContent() const = 0;
    virtual void writeContent(const Content& content) = 0;

    void beginEditing();
    void endEditing();
    void announceTab(bool withShift);
    void announceReturn();

    /// The user's changes, such as typing over a selection, may come in several steps. Each step is announced before it
    /// is made, and the change ends after the last one.
    void contentWillChange();
    void finishChange();

private:
    void joinLines();

    Listener& m_listener;
    int m_maxLength = -1;
    bool m_isEditing = false;
    std::optional<Content> m_contentBeforeChange;
};

} // namespace engine
