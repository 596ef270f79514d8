#pragma once

#include "app/ui/BaseLayout.h"
#include "engine/core/RefPtr.h"

namespace engine::ui {
class ListView;
}

/// The recording schedules of a camera. Main thread only.
class SchedulesList : public BaseLayout {
public:
    static SchedulesList* create(const engine::Size& size, unsigned cameraId);

    /// The way back leads to this layout, in a scene of its own, instead of the camera's settings.
    void setBackLayout(engine::Ref* layout);

    void refresh() override;
    void onBack() override;

private:
    bool init(const engine::Size& size, unsigned cameraId);
    using BaseLayout::init;

    int m_cameraId = 0;
    engine::ui::ListView* m_listView = nullptr; // a child
    engine::RefPtr<engine::Node> m_backLayout;
};
