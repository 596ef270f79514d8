#pragma once

#include "engine/platform/NativeTextField.h"

#include <memory>

namespace engine {

struct HeadlessViews;

/// A text field without a window. Whoever drives the surface plays the user.
class HeadlessTextField : public NativeTextField {
public:
    HeadlessTextField(Listener& listener, std::shared_ptr<HeadlessViews> views);
    ~HeadlessTextField() override;

    void setFrame(const Rect& frame, float margin) override { m_frame = frame; }
    void setFont(const std::string& family, float size) override { m_fontSize = size; }
    void setTextColor(const Color4B& color) override {}
    void setPlaceholder(const std::string& placeholder) override {}
    void setInputMode(InputMode mode) override {}
    void setInputFlag(InputFlag flag) override {}
    void open() override;
    void close() override;

    // The user's side

    /// Replaces what is selected: typed, pasted or composed. Empty text deletes it.
    void type(const std::string& text);
    /// In characters.
    void select(int start, int end);
    void pressReturn() { announceReturn(); }
    void pressTab(bool withShift = false) { announceTab(withShift); }

    const std::string& getText() const { return m_content.text; }
    const Rect& getFrame() const { return m_frame; }
    float getFontSize() const { return m_fontSize; }

protected:
    Content readContent() const override { return m_content; }
    void writeContent(const Content& content) override { m_content = content; }

private:
    void updateKeyboard();

    const std::shared_ptr<HeadlessViews> m_views;
    Content m_content;
    Rect m_frame;
    float m_fontSize = 0;
};

} // namespace engine
