#pragma once

#include "engine/ui/Layout.h"

#include <functional>

class SelectTimeItem;

/// Offers three intervals for a time-lapse. A touch beside it closes it. Main thread only.
class SelectTimeView : public engine::ui::Layout {
public:
    static SelectTimeView* create();

    bool init() override;

    /// Runs with the view, whose owner then removes it.
    void setSelectCallback(const std::function<void(engine::Ref*)>& callback) { m_callback = callback; }
    /// The interval in seconds, or -1 before a choice.
    int getSelectedTag() const;

    void onEnter() override;
    void onExit() override;

private:
    void onItemSelected(SelectTimeItem* item);

    SelectTimeItem* m_selectedItem = nullptr;
    std::function<void(engine::Ref*)> m_callback;
};
