#pragma once

#include <string>

class BaseLayout;
class UIEditCellButton;

// Rows that the settings pages of all cameras have. Main thread only.

UIEditCellButton* createScheduleRow(BaseLayout& page, int cameraId);
/// What that row says.
std::string describeSchedule(int cameraId);
