#pragma once

#include <string>

namespace engine::ui {

class EditBox;

/// Hears what the user does in an edit box. It may remove the box.
class EditBoxDelegate {
public:
    virtual ~EditBoxDelegate() = default;

    virtual void editBoxDidBeginEditing(EditBox* editBox) {}
    virtual void editBoxDidEndEditing(EditBox* editBox) {}
    /// The text is as typed; `EditBox::getText` trims it.
    virtual void editBoxTextChanged(EditBox* editBox, const std::string& text) {}
    /// Comes right after every end of the editing, whatever ended it.
    virtual void editBoxReturn(EditBox* editBox) = 0;
    /// Comes in its place when the user gave the editing up.
    virtual void editBoxCancelled(EditBox* editBox) { editBoxReturn(editBox); }
};

} // namespace engine::ui
