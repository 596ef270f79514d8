#include "app/shell/platform/NativeProxyLinux.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/shell/platform/PhotoAlbum.h"
#include "engine/platform/headless/HeadlessHost.h"
#include "tests/support/TemporaryHome.h"

#include <gio/gio.h>
#include <gmock/gmock.h>

using testing::Contains;
using testing::ElementsAre;

namespace {

class NativeProxyLinuxTest : public testing::Test {
protected:
    NativeProxyLinuxTest() {
        ::setenv("HOME", m_home.path().c_str(), 1);
        ::setenv("XDG_CONFIG_HOME", m_home.path().c_str(), 1);
        WritablePath = m_home.path();
    }

    std::vector<std::string> filesIn(const std::string& folder) const {
        std::vector<std::string> contents;
        std::error_code error;
        for (const auto& file : std::filesystem::directory_iterator(m_home.path() + folder, error))
            contents.push_back(m_home.read(folder + '/' + file.path().filename().string()));
        std::sort(contents.begin(), contents.end());
        return contents;
    }
    bool waitForFiles(const std::string& folder, const std::vector<std::string>& contents) const {
        const gint64 end = g_get_monotonic_time() + 20 * G_USEC_PER_SEC;
        while (filesIn(folder) != contents && g_get_monotonic_time() < end)
            g_main_context_iteration(nullptr, false);
        return filesIn(folder) == contents;
    }

    TemporaryHome m_home;
    NativeProxyLinux m_proxy;
};

} // namespace

TEST_F(NativeProxyLinuxTest, TellsAboutTheMachine) {
    ::setenv("TZ", "Asia/Tokyo", 1);
    EXPECT_EQ(m_proxy.getLocalTimeZoneName(), "Asia/Tokyo");
    const std::vector<std::string> zones = m_proxy.getKnownTimeZoneNames();
    EXPECT_GT(zones.size(), 300U);
    EXPECT_THAT(zones, Contains("Asia/Tokyo"));
    EXPECT_TRUE(std::is_sorted(zones.begin(), zones.end()));
    EXPECT_NE(m_proxy.getSystemName(), "");
    EXPECT_NE(m_proxy.getSystemVersion(), "");
    EXPECT_NE(m_proxy.getDeviceName(), "");
}

TEST_F(NativeProxyLinuxTest, SavesEachRecordingBesideTheOthers) {
    // The player records into the same file every time.
    const std::string clip = m_home.write("temp.mp4", "first");
    m_proxy.saveToPhotoAlbum(clip);
    m_home.write("temp.mp4", "second");
    m_proxy.saveToPhotoAlbum(clip);
    EXPECT_TRUE(waitForFiles("Videos", {"first", "second"}));
    m_proxy.saveToPhotoAlbum(m_home.write("picture.MP4", "picture"));
    EXPECT_TRUE(waitForFiles("Pictures", {"picture"}));
    m_proxy.saveToPhotoAlbum(m_home.path() + "missing.png");
    EXPECT_TRUE(waitForFiles("Pictures", {"picture"}));
}

TEST_F(NativeProxyLinuxTest, ARecordingThatHadNoTimeFollowsAtTheNextStart) {
    // The videos lie on a disk of their own. Before the end of the program, the copy has hardly begun.
    std::string disk = "/dev/shm/album-XXXXXX";
    ASSERT_TRUE(::mkdtemp(disk.data()));
    std::filesystem::create_directory_symlink(disk, m_home.path() + "Videos");
    const std::string name = "Brindlemar 2024-05-06 07.08.09.mp4";
    std::filesystem::create_directory(m_home.path() + "album");
    m_home.write("album/" + name, "all of it");
    m_home.write("Videos/." + name, "all");
    finishPhotoAlbum();
    EXPECT_TRUE(waitForFiles("album", {}));
    EXPECT_EQ(m_home.read("Videos/" + name), "all of it");
    EXPECT_EQ(filesIn("Videos").size(), 1);
    std::filesystem::remove_all(disk);
}

TEST_F(NativeProxyLinuxTest, OpensTheHelpCenterForTheUserWhereThereIsOne) {
    const engine::HeadlessHost host;
    m_proxy.initHelpCenter("42_ab&c");
    m_proxy.openHelpCenter();
    HelpCenterUrl = "https://help.example/";
    m_proxy.openHelpCenter();
    EXPECT_THAT(host.getOpenedURLs(), ElementsAre("https://help.example/?user=42_ab%26c"));
}
