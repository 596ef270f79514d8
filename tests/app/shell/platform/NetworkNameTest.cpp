#include "app/shell/platform/NetworkName.h"

#include <gio/gio.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <functional>
#include <memory>
#include <string>

namespace {

bool waitUntil(const std::function<bool()>& condition) {
    const gint64 end = g_get_monotonic_time() + 20 * G_USEC_PER_SEC;
    while (!condition() && g_get_monotonic_time() < end)
        if (!g_main_context_iteration(nullptr, false))
            g_usleep(1000);
    return condition();
}

struct Unreference {
    void operator()(gpointer object) const { g_object_unref(object); }
};

/// Plays NetworkManager with one connection at a time.
class NetworkNameTest : public testing::Test {
protected:
    NetworkNameTest() {
        g_test_dbus_up(m_testBus.get());
        ::setenv("DBUS_SYSTEM_BUS_ADDRESS", g_test_dbus_get_bus_address(m_testBus.get()), 1);
    }
    ~NetworkNameTest() override {
        m_bus.reset();
        g_test_dbus_stop(m_testBus.get());
    }

    void startManager() {
        m_bus.reset(
            g_dbus_connection_new_for_address_sync(g_test_dbus_get_bus_address(m_testBus.get()),
                                                   GDBusConnectionFlags(G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT |
                                                                        G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION),
                                                   nullptr, nullptr, nullptr));
        registerObject("/org/freedesktop/NetworkManager", "org.freedesktop.NetworkManager",
                       "<property name='PrimaryConnection' type='o' access='read'/>");
        registerObject("/connection", "org.freedesktop.NetworkManager.Connection.Active",
                       "<property name='Id' type='s' access='read'/><property name='Type' type='s' access='read'/>"
                       "<property name='SpecificObject' type='o' access='read'/>");
        registerObject("/accesspoint", "org.freedesktop.NetworkManager.AccessPoint",
                       "<property name='Ssid' type='ay' access='read'/>");
        g_bus_own_name_on_connection(m_bus.get(), "org.freedesktop.NetworkManager", G_BUS_NAME_OWNER_FLAGS_NONE,
                                     nullptr, nullptr, nullptr, nullptr);
    }

    void connect(const std::string& type, const std::string& id, const std::string& ssid = "") {
        m_type = type;
        m_id = id;
        m_ssid = ssid;
        g_dbus_connection_emit_signal(m_bus.get(), nullptr, "/org/freedesktop/NetworkManager",
                                      "org.freedesktop.DBus.Properties", "PropertiesChanged",
                                      g_variant_new_parsed("('org.freedesktop.NetworkManager', @a{sv} {}, @as [])"),
                                      nullptr);
    }

    std::string m_type;
    std::string m_id;
    std::string m_ssid;

private:
    void registerObject(const char* path, const std::string& interface, const std::string& properties) {
        const std::string xml = "<node><interface name='" + interface + "'>" + properties + "</interface></node>";
        GDBusNodeInfo* node = g_dbus_node_info_new_for_xml(xml.c_str(), nullptr);
        static const GDBusInterfaceVTable functions = {nullptr, answer, nullptr, {}};
        g_dbus_connection_register_object(m_bus.get(), path, node->interfaces[0], &functions, this, nullptr, nullptr);
        g_dbus_node_info_unref(node);
    }

    static GVariant* answer(GDBusConnection*, const char*, const char*, const char*, const char* property, GError**,
                            gpointer data) {
        const auto* self = static_cast<NetworkNameTest*>(data);
        const std::string name = property;
        if (name == "PrimaryConnection")
            return g_variant_new_object_path(self->m_type.empty() ? "/" : "/connection");
        if (name == "SpecificObject")
            return g_variant_new_object_path(self->m_ssid.empty() ? "/" : "/accesspoint");
        if (name == "Ssid")
            return g_variant_new_fixed_array(G_VARIANT_TYPE_BYTE, self->m_ssid.data(), self->m_ssid.size(), 1);
        return g_variant_new_string((name == "Id" ? self->m_id : self->m_type).c_str());
    }

    std::unique_ptr<GTestDBus, Unreference> m_testBus{g_test_dbus_new(G_TEST_DBUS_NONE)};
    std::unique_ptr<GDBusConnection, Unreference> m_bus;
};

} // namespace

TEST_F(NetworkNameTest, FollowsTheMachineFromNetworkToNetwork) {
    const NetworkName network;
    EXPECT_EQ(network.get(), "");
    startManager();
    EXPECT_TRUE(waitUntil([&] { return network.get() == "No Network"; }));
    connect("802-3-ethernet", "Wired connection 1");
    EXPECT_TRUE(waitUntil([&] { return network.get() == "Wired connection 1"; }));
    connect("802-11-wireless", "Auto", "Sommarstuga");
    EXPECT_TRUE(waitUntil([&] { return network.get() == "Sommarstuga"; }));
    connect("", "");
    EXPECT_TRUE(waitUntil([&] { return network.get() == "No Network"; }));
}

TEST_F(NetworkNameTest, MayVanishWhileItAsks) {
    startManager();
    for (int turns = 0; turns < 30; ++turns) {
        const NetworkName network;
        for (int i = 0; i < turns; ++i) {
            g_main_context_iteration(nullptr, false);
            g_usleep(100);
        }
    }
    const NetworkName network;
    EXPECT_TRUE(waitUntil([&] { return !network.get().empty(); }));
}
