#pragma once

#include "app/net/EventCustonServerFrame.h"

#include <mutex>
#include <string>
#include <vector>

namespace ovq {

/// Whoever wants the frames that servers send. It gets every frame, on the main thread, and picks out its own.
class EventCustomDelegate {
public:
    /// May add and remove delegates, itself included. Look at command and type before parsing the body: every delegate
    /// is asked for every frame.
    virtual void onServerFrameEvent(EventCustonServerFrame* frame) = 0;

protected:
    ~EventCustomDelegate() = default;
};

/// Carries received frames from the connections' threads to the main thread, ten times a second.
class EventCustonListenerManager {
public:
    /// The first call, on the main thread, starts the deliveries on the director's scheduler. Never destroyed.
    static EventCustonListenerManager* getInstance();

    /// Does nothing for a delegate that is registered already. A delegate must be removed before it dies.
    void addListener(EventCustomDelegate* delegate);
    void removeListener(EventCustomDelegate* delegate);

    /// Any thread; never waits for the main thread.
    void postServerFrame(FrameEncryption encType, int sequence, int srcAddrId, int dstAddrId, FrameCommand command,
                         FrameType type, std::string body);

    /// Delivers all that was posted until now, in the order of posting.
    void updateData(float dt);
    void dispatchFrame(EventCustonServerFrame& frame);

private:
    EventCustonListenerManager();

    bool isRegistered(const EventCustomDelegate* delegate) const;

    std::vector<EventCustomDelegate*> m_listeners; // in the order of registration

    std::mutex m_queueMutex;
    std::vector<EventCustonServerFrame> m_queue; // guarded by m_queueMutex
};

} // namespace ovq
