#pragma once

namespace engine::ui {
class Widget;
}

class BaseLayout;

// Rows that the settings pages of all cameras have, and where they lead. Main thread only.
//
// The other page opens in the main pane. While the phone is a camera or a hub it is a scene of its own, from which the
// way leads back to `page`.

/// A band with a small title above a group of rows. `title` is the number of a text.
engine::ui::Widget* createSectionHeader(int title);

engine::ui::Widget* createScheduleRow(BaseLayout& page, int cameraId);

void openCloudStorage(BaseLayout& page);
