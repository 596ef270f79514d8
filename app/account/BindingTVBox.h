#pragma once

#include "app/shell/PageToCome.h"

/// Hands the sign-in to a TV box on the local network. Main thread only.
class BindingTVBox : public PageToCome {
public:
    static BindingTVBox* create(engine::Size size);
};
