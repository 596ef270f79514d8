#pragma once

#include "app/ui/BaseLayout.h"

/// The program's version and where it comes from. Main thread only.
class About : public BaseLayout {
public:
    static About* create(const engine::Size& size);

    void onBack() override;

private:
    void loadLayout();
};
