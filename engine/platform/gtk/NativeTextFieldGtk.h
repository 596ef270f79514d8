#pragma once

#include "engine/platform/NativeTextField.h"

#include <gtk/gtk.h>

namespace engine {

class NativeTextFieldGtk : public NativeTextField {
public:
    /// Lies in the container, which is in the window.
    NativeTextFieldGtk(Listener& listener, GtkWindow* window, GtkFixed* container);
    ~NativeTextFieldGtk() override;

    void setFrame(const Rect& frame, float margin) override;
    void setFont(const std::string& family, float size) override;
    void setTextColor(const Color4B& color) override;
    void setPlaceholder(const std::string& placeholder) override;
    void setInputMode(InputMode mode) override;
    void setInputFlag(InputFlag flag) override;
    void open() override;
    void close() override;

protected:
    Content readContent() const override;
    void writeContent(const Content& content) override;

private:
    void applyStyle();
    void place();
    /// Begins and ends the editing.
    void followFocus();
    /// True for a key that the text doesn't get.
    bool handleKey(guint key, GdkModifierType modifiers);
    /// A change is over when the event is that made it.
    void finishChangeSoon();
    void cancelFinishChange();

    GtkWindow* m_window;
    GtkFixed* m_container;
    GtkText* m_text;
    GtkCssProvider* m_style;
    GtkEventController* m_keys; // the text's

    Rect m_frame;
    std::string m_fontFamily;
    float m_fontSize = 12;
    int m_margin = 0;
    Color4B m_textColor = Color4B::WHITE;

    bool m_isPassword = false;
    bool m_isWriting = false; // the program changes the text, not the user
    guint m_finishSource = 0;
};

} // namespace engine
