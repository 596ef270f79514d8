#pragma once

#include "app/ui/BaseLayout.h"

/// A page that has no content yet: its title, the way back, and one line that says so. Main thread only.
class PageToCome : public BaseLayout {
public:
    /// To the home page, or to the mode chooser where there is none.
    void onBack() override;

protected:
    bool init(const engine::Size& size, const std::string& title);
    using BaseLayout::init;
};
