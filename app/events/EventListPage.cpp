#include "app/events/EventListPage.h"

#include "app/events/EventRow.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/SGTime.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/account/ServerRequests.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/ui/ListView.h"

#include <algorithm>
#include <utility>

using namespace engine;

namespace {

constexpr char TAG[] = "EventList"; // the service repeats it
constexpr int MOST_EVENTS = 30;     // in one answer
constexpr int ROWS_PER_FRAME = 4;   // so that scrolling stays smooth
constexpr float PATIENCE = 20;      // seconds
constexpr float PAUSE_AFTER_SIGN_IN = 0.1F;

} // namespace

bool EventListPage::init(const Size& size, const std::string& title, const std::vector<CameraRecord>& cameras) {
    if (!FormPage::init(size, title))
        return false;
    for (const CameraRecord& camera : cameras)
        m_sources.push_back({camera, {}, nowMillis() / 1000});
    return true;
}

void EventListPage::onEnter() {
    FormPage::onEnter();
    scheduleUpdate();
    if (!m_sources.empty())
        showBusyUntil(FrameCommand::EVENT_GET_LIST);
}

void EventListPage::onExit() {
    unscheduleUpdate();
    FormPage::onExit();
}

void EventListPage::refresh() {
    for (Source& source : m_sources)
        source = {source.camera, {}, nowMillis() / 1000};
    m_isOutdated = true;
}

// ---- More while the user scrolls

void EventListPage::update(float seconds) {
    // What was asked before the connection broke gets no answer. Nothing is asked until the sign-in is renewed.
    const bool isSignedIn = LinuxNetMgr::getInstance()->isLoggedIn();
    for (Source& source : m_sources)
        source.patience = isSignedIn ? source.patience - seconds : PAUSE_AFTER_SIGN_IN;
    for (int i = 0; i < ROWS_PER_FRAME && (m_isOutdated || isEndNear()); ++i) {
        Source* next = findNext();
        if (!next)
            break;
        if (std::exchange(m_isOutdated, false))
            getList()->removeAllItems();
        addEvent(next->camera, next->events.front());
        next->events.pop_front();
    }
    if (getList()->getItems().empty() && std::ranges::all_of(m_sources, &Source::isExhausted))
        addRow(UITemplateLayout::create())
            ->loadTitle({m_contentSize.width, ROW_HEIGHT}, getLangText(TextId::NO_EVENTS));
}

bool EventListPage::isEndNear() const {
    return getList()->innerContainer()->getPosition().y > -getList()->getContentSize().height;
}

EventListPage::Source* EventListPage::findNext() {
    Source* next = nullptr;
    bool isComplete = true;
    for (Source& source : m_sources) {
        if (!source.events.empty()) {
            if (!next || source.events.front().time > next->events.front().time)
                next = &source;
        } else if (!source.isExhausted) {
            isComplete = false;
            if (source.patience <= 0)
                askForOlder(source);
        }
    }
    return isComplete ? next : nullptr;
}

void EventListPage::askForOlder(Source& source) {
    source.patience = PATIENCE;
    MYJson::Value body;
    body["cameraId"] = static_cast<unsigned>(source.camera.id);
    body["from"] = 0;
    body["to"] = static_cast<Json::Int64>(source.to);
    body["dir"] = false;
    body["type"].append("motion");
    body["type"].append("sound");
    body["Limit"] = MOST_EVENTS;
    body["tag"] = TAG;
    // Not in the queue, where those of a large home would take seconds.
    requestFromServer(FrameCommand::EVENT_GET_LIST, jsonToString(body));
}

bool EventListPage::expectsReply(FrameCommand command) const {
    return command == FrameCommand::EVENT_GET_LIST;
}

void EventListPage::onReply(FrameCommand, const MYJson::Value& body) {
    const EventListReply reply = EventListReply::parse(body);
    const auto source = std::ranges::find_if(m_sources, [&reply](const Source& candidate) {
        return static_cast<unsigned>(candidate.camera.id) == reply.cameraId && candidate.to == reply.to;
    });
    if (source == m_sources.end() || reply.tag != TAG || source->isExhausted)
        return;
    source->isExhausted = reply.isRefused || reply.events.size() < MOST_EVENTS;
    source->events.assign(reply.events.begin(), reply.events.end());
    source->patience = 0;
    if (!reply.events.empty())
        source->to = reply.events.back().time - 1;
}

void EventListPage::addEvent(const CameraRecord& camera, const Event& event) {
    const std::string cameraName = m_sources.size() > 1 ? camera.name : "";
    EventRow* row = EventRow::create(event, cameraName);
    row->setClickCallback([camera, moment = event.time * 1000](Ref*) { openRecording(camera, moment); });
    addRow(row);
    getList()->refreshItems();
}
