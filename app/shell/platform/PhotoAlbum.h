#pragma once

#include <string>

// The user's folders for videos and pictures. Main thread only.

/// Moves a file there, beside those of before, and tells the user what has become of it. A folder on another disk takes
/// its time; what hasn't arrived when the program ends follows at its next start.
void moveToPhotoAlbum(const std::string& path);
/// Once at the program's start.
void finishPhotoAlbum();
