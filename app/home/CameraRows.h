#pragma once

namespace engine::ui {
class Widget;
}

class BaseLayout;

// Rows that the settings pages of all cameras have. Main thread only.

engine::ui::Widget* createScheduleRow(BaseLayout& page, int cameraId);
