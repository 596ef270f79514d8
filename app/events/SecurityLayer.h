#pragma once

#include "app/net/EventCustonListenerManager.h"
#include "app/ui/BaseLayout.h"

namespace engine::ui {
class ImageView;
class Text;
} // namespace engine::ui

/// The security state of the home, and the buttons that change it. Main thread only.
class SecurityLayer : public BaseLayout, public ovq::EventCustomDelegate {
public:
    static SecurityLayer* create(const engine::Size& size);

    void onEnter() override;
    void onExit() override;
    void refresh() override;
    void backView() override;
    void onMenuKey() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

private:
    bool init(const engine::Size& size);
    using BaseLayout::init;
    void addButtons();
    void addState();
    void requestState(FrameCommand command);

    // Children
    engine::ui::ImageView* m_picture = nullptr;
    engine::ui::Text* m_stateText = nullptr;
};
