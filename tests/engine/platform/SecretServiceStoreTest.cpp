#include "engine/platform/SecretServiceStore.h"

#include "engine/platform/UserDefault.h"
#include "engine/platform/UserDirectories.h"
#include "tests/support/TemporaryHome.h"

#include <csignal>
#include <gio/gio.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace engine;

namespace {

/// A session bus with a keyring of its own, which lies in the temporary home.
class KeyringSession {
public:
    explicit KeyringSession(const std::string& directory)
        : m_directory(directory),
          m_bus(g_test_dbus_new(G_TEST_DBUS_NONE)) {
        g_test_dbus_up(m_bus);
        startDaemon();
    }
    ~KeyringSession() {
        stopDaemon();
        g_test_dbus_stop(m_bus);
        g_object_unref(m_bus);
    }

    static bool isServed() {
        SecretStore::Secrets secrets;
        return SecretServiceStore().load(secrets);
    }

    void lock() const {
        GDBusConnection* bus = g_bus_get_sync(G_BUS_TYPE_SESSION, nullptr, nullptr);
        GVariant* result = g_dbus_connection_call_sync(
            bus, "org.freedesktop.secrets", "/org/freedesktop/secrets", "org.freedesktop.Secret.Service", "Lock",
            g_variant_new_parsed("([objectpath '/org/freedesktop/secrets/aliases/default'],)"), nullptr,
            G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr);
        ASSERT_TRUE(result);
        g_variant_unref(result);
        g_object_unref(bus);
    }

    /// A new daemon opens the same keyring; the running one would ask for the password in a window.
    void unlock() {
        stopDaemon();
        startDaemon();
    }

    /// The daemon reads the keyring's password from its standard input; a missing keyring is made with it.
    void startDaemon() {
        int input[2];
        ASSERT_EQ(::pipe(input), 0);
        m_daemon = ::fork();
        if (m_daemon == 0) {
            ::dup2(input[0], STDIN_FILENO);
            ::close(input[0]);
            ::close(input[1]);
            const std::string control = "--control-directory=" + m_directory + "keyring";
            ::execlp("gnome-keyring-daemon", "gnome-keyring-daemon", "--foreground", "--unlock", "--components=secrets",
                     control.c_str(), nullptr);
            ::_exit(127);
        }
        ::close(input[0]);
        EXPECT_EQ(::write(input[1], "password", 8), 8);
        ::close(input[1]);
        for (int tries = 0; tries < 1000 && !isServed(); ++tries)
            ::usleep(10000);
    }

    void stopDaemon() const {
        ::kill(m_daemon, SIGTERM);
        ::waitpid(m_daemon, nullptr, 0);
    }

private:
    std::string m_directory;
    GTestDBus* m_bus;
    pid_t m_daemon = 0;
};

class SecretServiceStoreTest : public testing::Test {
protected:
    ~SecretServiceStoreTest() override { UserDefault::destroyInstance(); }

    static UserDefault& restarted() {
        UserDefault::destroyInstance();
        return *UserDefault::getInstance();
    }
    bool anyFileHolds(const std::string& text) const {
        for (const auto& file : std::filesystem::recursive_directory_iterator(home.path()))
            if (file.is_regular_file() &&
                home.read(file.path().lexically_relative(home.path())).find(text) != std::string::npos)
                return true;
        return false;
    }

    TemporaryHome home{TemporaryHome::Keyring::OF_SESSION};
    KeyringSession session{home.path()};
};

TEST_F(SecretServiceStoreTest, KeepsAnyBytesUntilTheyAreRemoved) {
    const std::string secret("\0\xff key", 6);
    SecretServiceStore store;
    EXPECT_TRUE(store.store("a", "first"));
    EXPECT_TRUE(store.store("a", secret));
    EXPECT_TRUE(store.store("b", ""));
    EXPECT_TRUE(store.store("c", "removed"));
    EXPECT_TRUE(store.remove("c"));
    EXPECT_TRUE(store.remove("never stored"));
    SecretStore::Secrets secrets;
    EXPECT_TRUE(store.load(secrets));
    EXPECT_EQ(secrets, (SecretStore::Secrets{{"a", secret}, {"b", ""}}));
}

TEST_F(SecretServiceStoreTest, KeepsSettingsAndKeychainItemsApart) {
    SecretServiceStore settings;
    SecretServiceStore items(SecretServiceStore::Kind::KEYCHAIN_ITEM);
    EXPECT_TRUE(settings.store("a", "setting"));
    EXPECT_TRUE(items.store("a", "replaced"));
    EXPECT_TRUE(items.store("a", "item"));
    SecretStore::Secrets found;
    EXPECT_TRUE(items.load(found));
    EXPECT_EQ(found, (SecretStore::Secrets{{"a", "item"}}));
    EXPECT_TRUE(items.remove("a"));
    found.clear();
    EXPECT_TRUE(items.load(found));
    EXPECT_TRUE(found.empty());
    EXPECT_TRUE(settings.load(found));
    EXPECT_EQ(found, (SecretStore::Secrets{{"a", "setting"}}));
}

TEST_F(SecretServiceStoreTest, SettingsLeaveNoSecretInAnyFile) {
    restarted().setString("Token", "confidential");
    restarted().setString("12-7", "confidential");
    EXPECT_EQ(restarted().getString("Token"), "confidential");
    EXPECT_EQ(restarted().getString("12-7"), "confidential");
    EXPECT_FALSE(anyFileHolds("confidential"));
}

TEST_F(SecretServiceStoreTest, ProgramOutlivesTheService) {
    restarted().setString("Token", "confidential");
    UserDefault::getInstance()->flush();
    session.stopDaemon();
    for (int turns = 0; turns < 20; ++turns) {
        g_main_context_iteration(nullptr, FALSE);
        ::usleep(5000);
    }
    UserDefault::getInstance()->setString("Token", "newer");
    session.startDaemon();
    EXPECT_EQ(restarted().getString("Token"), "newer");
}

TEST_F(SecretServiceStoreTest, LockedKeyringCountsAsNoneUntilItIsUnlocked) {
    restarted().setString("Password", "older");
    UserDefault::getInstance()->flush();

    // Locked while the program runs: the new value must not get lost.
    session.lock();
    UserDefault::getInstance()->setString("Password", "newer");
    UserDefault::getInstance()->flush();
    EXPECT_TRUE(anyFileHolds("newer"));
    EXPECT_FALSE(KeyringSession::isServed());
    EXPECT_EQ(restarted().getString("Password"), "newer");

    session.unlock();
    ASSERT_TRUE(KeyringSession::isServed());
    EXPECT_EQ(restarted().getString("Password"), "newer");
    UserDefault::getInstance()->flush();
    EXPECT_FALSE(anyFileHolds("newer"));
    EXPECT_EQ(restarted().getString("Password"), "newer");
}

constexpr int VIEWER = 1;
constexpr int CAMERA = 2;
constexpr int HUB = 3;

TEST_F(SecretServiceStoreTest, CameraAndHubFindTheirTokenWhileTheKeyringIsLocked) {
    for (const int mode : {CAMERA, HUB}) {
        SCOPED_TRACE(mode);
        const std::string token = "token " + std::to_string(mode);
        UserDefault& settings = restarted();
        settings.setInt("Mode", mode);
        settings.setString("Token", token);
        settings.setString("Password", "confidential");
        settings.setString("12-7", "confidential");
        restarted().flush(); // a start with an open keyring takes nothing away
        EXPECT_FALSE(anyFileHolds("confidential"));

        session.lock();
        EXPECT_EQ(restarted().getString("Token"), token);
        session.unlock();
        EXPECT_EQ(restarted().getString("Token"), token);
    }
}

TEST_F(SecretServiceStoreTest, ViewerFindsItsTokenOnceAStartHasFoundTheKeyringLocked) {
    restarted().setInt("Mode", VIEWER);
    UserDefault::getInstance()->setString("Token", "a viewer's");
    UserDefault::getInstance()->setString("Password", "confidential");
    restarted().flush();
    EXPECT_FALSE(anyFileHolds("a viewer's"));
    session.lock();
    EXPECT_EQ(restarted().getString("Token"), "");

    session.unlock();
    EXPECT_EQ(restarted().getString("Token"), "a viewer's");
    UserDefault::getInstance()->flush();
    EXPECT_FALSE(anyFileHolds("confidential"));
    session.lock();
    EXPECT_EQ(restarted().getString("Token"), "a viewer's");
    UserDefault::getInstance()->setString("Token", "newer"); // signed in again

    session.unlock();
    restarted().setString("Token", ""); // signed out
    UserDefault::getInstance()->flush();
    EXPECT_FALSE(anyFileHolds("newer"));
    SecretStore::Secrets kept;
    EXPECT_TRUE(SecretServiceStore().load(kept));
    EXPECT_EQ(kept["Token"], "");
}

TEST_F(SecretServiceStoreTest, TokenInTheFileComesAndGoesWithTheMode) {
    restarted().setString("Token", "confidential");
    for (const int mode : {VIEWER, HUB, VIEWER, CAMERA}) {
        restarted().setInt("Mode", mode);
        UserDefault::getInstance()->flush();
        EXPECT_EQ(anyFileHolds("confidential"), mode != VIEWER) << mode;
        EXPECT_EQ(restarted().getString("Token"), "confidential");
    }

    // Older versions left it in the keyring alone.
    UserDefault::destroyInstance();
    ASSERT_TRUE(std::filesystem::remove(userDataDirectory() + "secrets.plist"));
    restarted().flush();
    EXPECT_TRUE(anyFileHolds("confidential"));

    // A sign-out that the keyring misses holds all the same.
    session.lock();
    restarted().setInt("Mode", 0);
    UserDefault::getInstance()->setString("Token", "");
    UserDefault::getInstance()->flush();
    EXPECT_FALSE(anyFileHolds("confidential"));
    session.unlock();
    EXPECT_EQ(restarted().getString("Token"), "");
}

} // namespace
