#pragma once

namespace engine::ui {
class Widget;
}

class BaseLayout;
enum class TextId;

// Rows that the settings pages of all cameras have. Main thread only.

/// A band with a small title above a group of rows.
engine::ui::Widget* createSectionHeader(TextId title);

engine::ui::Widget* createScheduleRow(BaseLayout& page, int cameraId);
