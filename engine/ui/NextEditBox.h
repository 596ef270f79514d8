#pragma once

namespace engine::ui {

class EditBox;

enum class ReadingDirection { FORWARD, BACKWARD };

/// The edit box that comes next where people read line by line. Only those of the running scene count that a finger
/// could reach, where they are now. Null after the last one. Main thread only.
EditBox* findNextEditBox(const EditBox& from, ReadingDirection direction);

} // namespace engine::ui
