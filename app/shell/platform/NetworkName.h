#pragma once

#include <string>

using GCancellable = struct _GCancellable;
using GDBusConnection = struct _GDBusConnection;
using GVariant = struct _GVariant;

/// The name of the network that the machine uses, as NetworkManager tells it over the system bus: asked for once, then
/// followed. Main thread only.
class NetworkName {
public:
    NetworkName();
    ~NetworkName();
    NetworkName(const NetworkName&) = delete;
    NetworkName& operator=(const NetworkName&) = delete;

    /// A wireless network's own name, any other connection's name in the settings, or "No Network". Empty until
    /// NetworkManager has answered, and for good where there is none.
    const std::string& get() const { return m_name; }

private:
    using Reader = void (NetworkName::*)(GVariant* properties);

    void follow(GDBusConnection* bus);
    void leave();
    void update();
    void readProperties(const char* path, const char* interface, Reader reader);
    void readManager(GVariant* properties);
    void readConnection(GVariant* properties);
    void readAccessPoint(GVariant* properties);

    std::string m_name;
    unsigned m_watch;
    unsigned m_subscription = 0;
    GDBusConnection* m_bus = nullptr;      // while NetworkManager is there
    GCancellable* m_cancellable = nullptr; // of the question that is on its way
};
