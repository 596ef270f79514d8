#pragma once

#include "app/net/EventCustonListenerManager.h"
#include "app/ui/BaseLayout.h"
#include "engine/ui/LayoutParameter.h"
#include "engine/ui/RelativeLayoutParameter.h"

#include <string>

/// The base of the screens that lead to a signed-in program. It covers the whole window, places its widgets against its
/// edges and each other, and gets the server's frames while it is on the stage. Main thread only.
class SignInPage : public BaseLayout, public ovq::EventCustomDelegate {
public:
    bool init() override;
    void onEnter() override;
    void onExit() override;

protected:
    using Alignment = engine::ui::RelativeLayoutParameter::Alignment;

    struct Place {
        Alignment alignment = Alignment::PARENT_TOP_CENTER;
        engine::ui::Margin margin = {};
        std::string name = {};   // by which others are placed
        std::string target = {}; // the name of the widget that the alignment is about
    };

    void add(engine::ui::Widget* widget, const Place& place);
    /// Centred, so many points of the design's height below the top.
    void addBelowTop(engine::ui::Widget* widget, float top);

    void addTopBar(const std::string& title);
    void addLogo();
};
