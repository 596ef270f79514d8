#pragma once

#include "app/ui/BaseLayout.h"

#include <string>

namespace engine::ui {
class Layout;
class ListView;
} // namespace engine::ui

enum class TextId;

/// Hands the sign-in to a TV box in the local network: looks for boxes, lets the user choose one and name it. Main
/// thread only.
class BindingTVBox : public BaseLayout {
public:
    static BindingTVBox* create(engine::Size size);

    void onEnter() override;
    void onExit() override;
    /// Goes home as soon as the box has taken the sign-in.
    void update(float seconds) override;
    void onBack() override;

protected:
    using BaseLayout::init;
    virtual bool init(engine::Size size);

private:
    enum class Step { DETECT, CHOOSE, NAME };

    void showDetection();
    void showBoxes();
    void showNaming();
    void showStep(Step step, TextId titleText, engine::ui::Layout* content);

    void sendBinding();
    /// What the box needs to sign in.
    std::string createSettings() const;

    Step m_step = Step::DETECT;
    std::string m_address;    // of the chosen box
    std::string m_deviceName; // kept on the way back and forth

    engine::ui::ListView* m_list = nullptr; // a child
};
