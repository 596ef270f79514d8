#pragma once

#include "engine/core/Color.h"
#include "engine/ui/ListView.h"

#include <functional>
#include <string>

namespace engine {
class EventListenerTouchOneByOne;
class Scene;
} // namespace engine

namespace engine::ui {
class Button;
}

class PopupCard;

/// The program's one modal pop-up: message box, confirmation and choice list. Main thread only.
///
/// It covers the screen and takes every touch; one beside its list and buttons closes it, as does the back key. Without
/// a running scene the static operations show nothing and no callback runs. Nor does one for a pop-up that a newer
/// message box replaces.
///
/// Whoever wants to hear of the answer names the owner: the page or row that the callbacks work on. The pop-up goes
/// with it. `NOBODY` is for callbacks that need no page.
///
/// A choice list is made by `create()`; its maker adds the rows, calls `refreshLayout` and then `showFor`. It closes
/// itself shortly after a row was picked.
class PopListView : public engine::ui::Layout {
public:
    enum class Buttons { NONE, OK, OK_AND_CANCEL };
    enum class LayoutMode {
        APART = 0,   ///< buttons one half of the list's height below it
        ATTACHED = 1 ///< buttons directly under the list, the message directly above
    };

    using Action = std::function<void()>;
    using CloseCallback = std::function<void(engine::Ref*)>;

    /// The node name by which the back key and a newer message box find the one that is open.
    static constexpr char NAME[] = "PopListView";
    /// The same for choice lists, of which one may lie under a message box.
    static constexpr char LIST_NAME[] = "choice list";

    static constexpr engine::Node* NOBODY = nullptr;

    /// One OK button; the message stands above the title.
    static void showMessage(const std::string& title, const std::string& message = {});
    /// `onClose` runs once when the user closes the box in any way.
    static void showMessage(engine::Node* owner, const std::string& title, const Action& onClose);
    static void showMessage(engine::Node* owner, const std::string& title, const std::string& message,
                            const Action& onClose);
    /// On a node, which is the owner, instead of the running scene.
    static void showMessageOn(engine::Node* node, const std::string& title, const Action& onClose = {});
    /// One button that says what it does. It alone runs `onAccept`, not a touch beside the box.
    static void showOffer(engine::Node* owner, const std::string& title, const std::string& buttonTitle,
                          const Action& onAccept);
    /// The same button beside an OK that only closes the box.
    static void showMessageWithOffer(engine::Node* owner, const std::string& title, const std::string& buttonTitle,
                                     const Action& onAccept);

    /// News from outside: what it is about, and large below that the text itself.
    static void showNotice(const std::string& heading, const std::string& text);

    /// OK and Cancel under the title. Neither action runs for a touch beside the buttons.
    static void showConfirm(engine::Node* owner, const std::string& title, const Action& onOk,
                            const Action& onCancel = {});
    /// On a node, which is the owner, instead of the running scene.
    static void showConfirmOn(engine::Node* node, const std::string& title, const Action& onOk);
    /// For what can't be taken back: Return answers Cancel, and that is the button that stands out.
    static void showWarning(engine::Node* owner, const std::string& title, const Action& onOk);

    /// Closes the pop-up of the running scene as a touch beside it does.
    static void close();
    /// The same for one on a node. False when there is none.
    static bool closeOn(const engine::Node& node);
    /// Answers the message box of the running scene as the button that stands out does. False when there is none.
    static bool accept();
    static bool acceptOn(const engine::Node& node);

    /// A choice list.
    static PopListView* create();
    static PopListView* create(Buttons buttons);
    /// Puts a choice list on the running scene.
    void showFor(engine::Node& owner);

    PopListView();
    ~PopListView() override;

    bool init() override;

    /// @name Rows
    /// @{
    void addItem(const std::string& text);
    void addItem(engine::ui::Widget* item);
    /// Marks the current choice. An index without a `PopListItem` is ignored.
    void selectItem(int index);
    /// The last that was selected or picked, -1 for none.
    std::ptrdiff_t getSelectedIndex() const { return m_selectedIndex; }
    /// The row that the user picked, or null.
    engine::ui::Widget* getSelectedItem() const { return m_selectedItem; }
    /// @}

    /// @name Layout
    /// @{
    void setLayoutMode(LayoutMode mode) { m_layoutMode = mode; }
    /// Fits the list to its rows and places the rest around it: to be called when all is added.
    void refreshLayout();
    /// To be called when rows came late.
    void refreshListView();
    /// @}

    /// @name Buttons
    /// Without effect when the pop-up has no such button.
    /// @{
    /// For a pop-up with both: lets the Cancel button stand out, and Return answer it.
    void preferCancel();
    void setOkButtonTitle(const std::string& title);
    void setOkButtonFontSize(int size);
    void setOkButtonColor(const engine::Color3B& color);
    void setCancelButtonTitle(const std::string& title);
    void setCancelButtonColor(const engine::Color3B& color);
    void setButtonsFontSize(int size);
    /// @}

    void setOkCallback(const Action& callback) { m_okCallback = callback; }
    void setCancelCallback(const Action& callback) { m_cancelCallback = callback; }
    /// It gets the pop-up, still on the scene.
    void setCloseCallback(const CloseCallback& callback) { m_closeCallback = callback; }

    void onEnter() override;
    void onExit() override;

protected:
    virtual void refreshSelectionMarks();
    virtual void onListEvent(engine::Ref* sender, engine::ui::ListView::EventType type);
    virtual void closeSelf();

private:
    static PopListView* create(Buttons buttons, const std::string& message);
    static PopListView* createConfirmBox(const std::string& title, const Action& onOk, const Action& onCancel);
    static PopListView* findOn(const engine::Node& node);
    static PopListView* createMessageBox(const std::string& title, const std::string& message, const Action& onClose);
    bool init(Buttons buttons, const std::string& message);
    void loadLayout(const std::string& message);
    void addMessageLayout(const std::string& message);
    void addButtons();
    /// Runs a button's callback and closes.
    void answer(Action PopListView::*callback);
    void finishMessageBox();
    void showOn(engine::Node& node);
    void show(engine::Scene& scene, engine::Node* owner, int zOrder);
    void placeCard();
    engine::ui::Button* addButton(const std::string& title, const std::string& image, const engine::Size& size, float x,
                                  Action PopListView::*callback);
    void resizeList();
    void registerEvent();

    Buttons m_buttons = Buttons::NONE;
    bool m_prefersCancel = false;
    LayoutMode m_layoutMode = LayoutMode::APART;
    std::ptrdiff_t m_selectedIndex = -1;
    int m_maxListHeight = 0;

    Action m_cancelCallback;
    Action m_okCallback;
    CloseCallback m_closeCallback;

    engine::RefPtr<engine::EventListenerTouchOneByOne> m_touchListener; // while on the stage

    engine::ui::Layout* m_shade = nullptr; // a child, under all others
    PopupCard* m_card = nullptr;           // a child, under the rest
    // Children, null when the pop-up has no such part
    engine::ui::ListView* m_listView = nullptr;
    engine::ui::Layout* m_messageLayout = nullptr;
    engine::ui::Button* m_okButton = nullptr;
    engine::ui::Button* m_cancelButton = nullptr;
    engine::ui::Widget* m_selectedItem = nullptr;
};
