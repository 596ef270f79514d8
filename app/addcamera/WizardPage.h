#pragma once

#include "app/ui/FormPage.h"

#include <optional>

namespace engine::ui {
class Layout;
class Widget;
} // namespace engine::ui

enum class TextId;

/// The base of pages that lead through steps, one of which is shown at a time. Main thread only.
class WizardPage : public FormPage {
protected:
    /// Takes the place of the step before. The button that leads on stands below the content; without a text there is
    /// none.
    void showContent(TextId title, engine::ui::Widget* content, std::optional<TextId> buttonText = std::nullopt);
    /// That button was pressed.
    virtual void onNext() = 0;

    /// Empty, and as wide as the page.
    engine::ui::Layout* createContent() const;

    void onReply(FrameCommand /*command*/, const Json::Value& /*reply*/) override {}
};
