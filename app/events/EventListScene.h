#pragma once

#include "app/events/EventListPage.h"

/// What all cameras of the account have noticed. Main thread only.
class EventListScene : public EventListPage {
public:
    static EventListScene* create(const engine::Size& size);

    void onBack() override;
};
