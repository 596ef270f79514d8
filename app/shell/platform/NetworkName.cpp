#include "app/shell/platform/NetworkName.h"

#include <gio/gio.h>

#include <memory>

namespace {

constexpr char SERVICE[] = "org.freedesktop.NetworkManager";
constexpr char MANAGER_PATH[] = "/org/freedesktop/NetworkManager";
constexpr char CONNECTION_INTERFACE[] = "org.freedesktop.NetworkManager.Connection.Active";
constexpr char ACCESS_POINT_INTERFACE[] = "org.freedesktop.NetworkManager.AccessPoint";

/// Empty when there is no such text or object path.
std::string textOf(GVariant* properties, const char* name) {
    const char* text = nullptr;
    if (!g_variant_lookup(properties, name, "&s", &text))
        g_variant_lookup(properties, name, "&o", &text);
    return text ? text : "";
}

/// Paths of objects that don't exist are a lone slash.
bool isObject(const std::string& path) {
    return path.size() > 1;
}

} // namespace

NetworkName::NetworkName()
    : m_watch(g_bus_watch_name(
          G_BUS_TYPE_SYSTEM, SERVICE, G_BUS_NAME_WATCHER_FLAGS_NONE,
          [](GDBusConnection* bus, const char*, const char*, gpointer self) {
              static_cast<NetworkName*>(self)->follow(bus);
          },
          // The network outlives a restart of its manager, and so does its name.
          [](GDBusConnection*, const char*, gpointer self) { static_cast<NetworkName*>(self)->leave(); }, this,
          nullptr)) {}

NetworkName::~NetworkName() {
    g_bus_unwatch_name(m_watch);
    leave();
}

void NetworkName::follow(GDBusConnection* bus) {
    leave();
    m_bus = G_DBUS_CONNECTION(g_object_ref(bus));
    m_subscription = g_dbus_connection_signal_subscribe(
        bus, SERVICE, "org.freedesktop.DBus.Properties", "PropertiesChanged", MANAGER_PATH, SERVICE,
        G_DBUS_SIGNAL_FLAGS_NONE,
        [](GDBusConnection*, const char*, const char*, const char*, const char*, GVariant*, gpointer self) {
            static_cast<NetworkName*>(self)->update();
        },
        this, nullptr);
    update();
}

void NetworkName::leave() {
    if (!m_bus)
        return;
    g_cancellable_cancel(m_cancellable);
    g_clear_object(&m_cancellable);
    g_dbus_connection_signal_unsubscribe(m_bus, m_subscription);
    g_clear_object(&m_bus);
}

void NetworkName::update() {
    g_cancellable_cancel(m_cancellable);
    g_clear_object(&m_cancellable);
    m_cancellable = g_cancellable_new();
    readProperties(MANAGER_PATH, SERVICE, &NetworkName::readManager);
}

void NetworkName::readProperties(const char* path, const char* interface, Reader reader) {
    struct Question {
        NetworkName* asker;
        Reader reader;
    };
    g_dbus_connection_call(
        m_bus, SERVICE, path, "org.freedesktop.DBus.Properties", "GetAll", g_variant_new("(s)", interface),
        G_VARIANT_TYPE("(a{sv})"), G_DBUS_CALL_FLAGS_NONE, -1, m_cancellable,
        [](GObject* bus, GAsyncResult* result, gpointer data) {
            const std::unique_ptr<Question> question(static_cast<Question*>(data));
            GVariant* reply = g_dbus_connection_call_finish(G_DBUS_CONNECTION(bus), result, nullptr);
            if (!reply)
                return; // out of date, or gone meanwhile: a signal has come or will
            GVariant* properties = g_variant_get_child_value(reply, 0);
            (question->asker->*question->reader)(properties);
            g_variant_unref(properties);
            g_variant_unref(reply);
        },
        new Question{this, reader});
}

void NetworkName::readManager(GVariant* properties) {
    const std::string connection = textOf(properties, "PrimaryConnection");
    if (isObject(connection))
        readProperties(connection.c_str(), CONNECTION_INTERFACE, &NetworkName::readConnection);
    else
        m_name = "No Network";
}

void NetworkName::readConnection(GVariant* properties) {
    const std::string accessPoint = textOf(properties, "SpecificObject");
    if (textOf(properties, "Type") == "802-11-wireless" && isObject(accessPoint))
        readProperties(accessPoint.c_str(), ACCESS_POINT_INTERFACE, &NetworkName::readAccessPoint);
    else
        m_name = textOf(properties, "Id");
}

void NetworkName::readAccessPoint(GVariant* properties) {
    GVariant* name = g_variant_lookup_value(properties, "Ssid", G_VARIANT_TYPE_BYTESTRING);
    if (!name)
        return;
    gsize length = 0;
    const auto* bytes = static_cast<const char*>(g_variant_get_fixed_array(name, &length, 1));
    m_name.assign(bytes, length);
    g_variant_unref(name);
}
