#pragma once

#include "app/net/EventCustonListenerManager.h"
#include "app/net/account/LateReplies.h"
#include "app/ui/BaseLayout.h"

#include <functional>
#include <map>
#include <set>
#include <string>

namespace Json {
class Value;
}

namespace engine::ui {
class ListView;
}

class SearchListView;

/// The base of the settings pages of the main pane: a title bar with the way back, rows that scroll below it, and the
/// server's replies while the page is on the stage. Main thread only.
class FormPage : public BaseLayout, public ovq::EventCustomDelegate {
public:
    void onEnter() override;
    void onExit() override;
    /// Closes a list to pick from first.
    void backView() override;
    /// Hands an expected reply to `onReply`. The last that the user waits for ends the busy indicator.
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

protected:
    static constexpr float ROW_HEIGHT = 100;

    using BaseLayout::init;
    bool init(const engine::Size& size, const std::string& title);

    /// Adds "Done" to the title bar, which runs `onDone`.
    void addDoneButton();
    virtual void onDone() {}

    // Rows

    engine::ui::ListView* getList() const { return m_list; }
    template <class Row>
    Row* addRow(Row* row) {
        appendRow(row);
        return row;
    }
    /// Between two rows.
    void addLine();
    /// A grey band between two groups of rows.
    void addGap();
    void addLogoutRow(const std::function<void()>& logout);

    /// Below the title, over all else.
    void showPickList(SearchListView* list);

    // Requests to the server

    /// Whether a reply is the page's: at first that to each request which is still awaited.
    virtual bool expectsReply(FrameCommand command) const { return m_awaited.count(command) != 0; }
    /// Whether it is the answer to a page that the user has left. The page goes on waiting for its own then.
    virtual bool isMeantForAnother(const EventCustonServerFrame& /*frame*/, const Json::Value& /*reply*/) const {
        return false;
    }
    virtual void onReply(FrameCommand command, const Json::Value& reply) = 0;
    /// What a success changes beyond the page, for when the user stops waiting after the request has left. It may run
    /// when the page is gone.
    virtual LateReplyAction getLateAction(FrameCommand /*command*/) const { return {}; }
    /// Shows the busy indicator until the reply has come.
    void request(FrameCommand command, const Json::Value& body);
    /// The same for a request that leaves in another way.
    void showBusyUntil(FrameCommand command);
    /// The page can be used meanwhile.
    void awaitReply(FrameCommand command);
    /// For a request that has left already, with that number. Call it before `showBusyUntil`.
    void awaitReply(FrameCommand command, int request);
    bool isAwaitingReplies() const { return !m_awaited.empty(); }
    void stopWaiting() override;

private:
    void appendRow(engine::ui::Widget* row);

    engine::ui::ListView* m_list = nullptr; // a child
    std::map<FrameCommand, int> m_awaited;  // commands without a reply yet, and the least number that it can have
    std::set<FrameCommand> m_keepingBusy;   // those of them that the user waits for
};
