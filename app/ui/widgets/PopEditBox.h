#pragma once

#include "engine/ui/EditBoxDelegate.h"
#include "engine/ui/Layout.h"

#include <functional>
#include <string>

namespace engine::ui {
class Button;
}

class SelectItem;

/// A page to edit one text on. It opens the keyboard at once, and closes when the user has finished the text.
/// Main thread only.
class PopEditBox : public engine::ui::Layout, public engine::ui::EditBoxDelegate {
public:
    using TextCallback = std::function<void(std::string)>;

    /// The node name by which the back key finds it.
    static constexpr char NAME[] = "PopEditBox";

    enum class Input { TEXT, PASSWORD, VIEWABLE_PASSWORD };

    /// Over the running scene, for as long as the owner is on it. The callback gets the finished text, changed or not;
    /// the back button and the back key close without it. A password is masked; a switch lets the user see a viewable
    /// one.
    static void show(engine::Node& owner, TextCallback callback, std::string text, std::string title, std::string hint,
                     Input input);
    static PopEditBox* create(TextCallback callback, std::string text, std::string title, std::string hint,
                              Input input);

    /// As many dots as the password has bytes.
    static std::string maskText(const std::string& password);

    ~PopEditBox() override;

    bool init() override;

    /// Masks the text or shows it, and opens the keyboard again.
    void setPasswordHide(bool hide);

    void onEnterTransitionDidFinish() override;
    void interceptChildTouch(TouchEventType type, engine::ui::Widget* sender, engine::Touch* touch) override;
    void editBoxReturn(engine::ui::EditBox* editBox) override;
    void editBoxCancelled(engine::ui::EditBox* editBox) override;

private:
    void loadLayer(const std::string& text, const std::string& title, const std::string& hint, Input input);
    void addTopBar(const std::string& title);
    void addEditBox(const std::string& text, const std::string& placeholder, bool password);
    void addPasswordSwitch();
    /// `top` is in points of the design's height.
    void addBelowTop(engine::ui::Widget* widget, float top);
    void openKeyboard();

    TextCallback m_callback;
    bool m_isTouchLost = false; // the one that has ended the typing
    // Children
    engine::ui::EditBox* m_editBox = nullptr;
    engine::ui::Button* m_backButton = nullptr;
    SelectItem* m_showPasswordToggle = nullptr; // null when the page has none
};
