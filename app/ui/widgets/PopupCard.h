#pragma once

#include "engine/ui/ImageView.h"

namespace engine::ui {
class Layout;
}

/// What dims the page behind a pop-up.
engine::ui::Layout* createShade(const engine::Size& size);

/// The white sheet with round corners and a soft shadow that pop-ups lie on. Main thread only.
class PopupCard : public engine::ui::ImageView {
public:
    static PopupCard* create();

    /// Reaches a little beyond the place of the contents, above and below it, for these have corners of their own.
    void lieUnder(const engine::Rect& contents);
};
