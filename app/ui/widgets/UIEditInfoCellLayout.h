#pragma once

#include "engine/ui/EditBox.h"
#include "engine/ui/EditBoxDelegate.h"
#include "engine/ui/Layout.h"

/// One line to enter a text in, with a title or an icon beside it. Main thread only.
class UIEditInfoCellLayout : public engine::ui::Layout, public engine::ui::EditBoxDelegate {
public:
    enum class Input { OPTIONAL, REQUIRED };

    /// Without an edit box: the other operations then have no effect.
    static UIEditInfoCellLayout* create();
    static UIEditInfoCellLayout* create(const engine::Size& size, const std::string& placeholder);
    static UIEditInfoCellLayout* createWithTitle(const engine::Size& size, const std::string& title,
                                                 const std::string& text);
    /// A red asterisk marks what is required.
    static UIEditInfoCellLayout* createWithIcon(const engine::Size& size, const std::string& icon,
                                                const std::string& placeholder, Input input);

    ~UIEditInfoCellLayout() override;

    /// Without white space at either end.
    std::string getText() const;
    void setText(const std::string& text);
    void setInputFlag(engine::ui::EditBox::InputFlag flag);
    /// Also takes away any limit of the text's length.
    void setEnabled(bool enabled) override;

    engine::ui::EditBox* getEditBox() const { return m_editBox; }

    void editBoxReturn(engine::ui::EditBox* /*editBox*/) override {}

private:
    static UIEditInfoCellLayout* createWithSize(const engine::Size& size);
    void addEditBox(const engine::Size& size, const std::string& background, const std::string& placeholder);

    // Child
    engine::ui::EditBox* m_editBox = nullptr;
};
