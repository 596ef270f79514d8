#pragma once

#include <functional>
#include <string>

namespace engine {
class Ref;
struct Size;
} // namespace engine

namespace engine::ui {
class Button;
class EditBox;
class Layout;
} // namespace engine::ui

// What the sign-in screens and the pages in their style are made of. Main thread only.

using ClickCallback = std::function<void(engine::Ref*)>;

engine::Size getLoginInputBoxSize();
engine::ui::EditBox* createLoginInputBox(const std::string& placeholder);
engine::ui::EditBox* createLoginPasswordBox(const std::string& placeholder);

/// The title alone.
engine::ui::Button* createTitleButton(const std::string& title, const ClickCallback& onClick);
/// The one that sends what the screen holds.
engine::ui::Button* createSubmitButton(const std::string& title, const ClickCallback& onClick);
engine::ui::Button* createLoginButton(const std::string& image, const std::string& title, const ClickCallback& onClick);

/// One button for each identity provider. Systems before version 9 lack what the last one needs.
engine::ui::Layout* createOauthButtonRow(const ClickCallback& onFacebook, const ClickCallback& onTwitter,
                                         const ClickCallback& onGoogle);

/// An explanation in the small font size, wrapped from the top of the panel.
engine::ui::Layout* createTextPanel(const std::string& text, const engine::Size& size);
