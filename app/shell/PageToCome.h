#pragma once

#include "app/shell/BaseLayout.h"

/// A page that has no content yet: its title, and the way back. Main thread only.
class PageToCome : public BaseLayout {
public:
    /// The home page, or the mode chooser when nobody is signed in.
    void onBack(engine::Ref* sender) override;

protected:
    bool init(const engine::Size& size, const std::string& title);
    using BaseLayout::init;
};
