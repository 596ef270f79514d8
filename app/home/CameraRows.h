#pragma once

namespace engine::ui {
class Widget;
}

class BaseLayout;

// Rows that the settings pages of all cameras have. Main thread only.

/// A band with a small title above a group of rows. `title` is the number of a text.
engine::ui::Widget* createSectionHeader(int title);

engine::ui::Widget* createScheduleRow(BaseLayout& page, int cameraId);
