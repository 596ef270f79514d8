#pragma once

#include "app/ui/PageToCome.h"

/// The triggers of the automation. Main thread only.
class TriggerListLayout : public PageToCome {
public:
    static TriggerListLayout* create(const engine::Size& size);
};
