#include "engine/platform/UserDefault.h"

#include "tests/support/TemporaryHome.h"

#include <csignal>
#include <glib.h>
#include <gtest/gtest.h>
#include <sys/resource.h>

using namespace engine;

namespace {

constexpr auto OWNER_ONLY = std::filesystem::perms::owner_read | std::filesystem::perms::owner_write;

/// Makes every file that is written while it lives end after a few bytes, as on a full disk.
class FullDisk {
public:
    FullDisk() {
        std::signal(SIGXFSZ, SIG_IGN);
        ::getrlimit(RLIMIT_FSIZE, &m_previous);
        const rlimit limit = {20, m_previous.rlim_max};
        ::setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { ::setrlimit(RLIMIT_FSIZE, &m_previous); }

private:
    rlimit m_previous = {};
};

class UserDefaultTest : public testing::Test {
protected:
    ~UserDefaultTest() override { UserDefault::destroyInstance(); }

    static UserDefault& settings() { return *UserDefault::getInstance(); }
    static UserDefault& restarted() {
        UserDefault::destroyInstance();
        return settings();
    }
    std::string saved() const { return home.read("data/brindlemar/settings.plist"); }
    void writeLegacy(const std::string& elements) const {
        home.write(LEGACY, "<?xml version=\"1.0\"?>\n<userDefaultRoot>" + elements + "</userDefaultRoot>\n");
    }
    bool legacyExists() const { return std::filesystem::exists(home.path() + LEGACY); }

    static constexpr const char* LEGACY = "cache/brindlemar/UserDefault.xml";
    TemporaryHome home;
};

TEST_F(UserDefaultTest, ValuesKeepTheirTypesOverARestart) {
    const unsigned char bytes[] = {0, 1, 255};
    Data data;
    data.copy(bytes, sizeof(bytes));
    settings().setBool("bool", true);
    settings().setInt("int", -7);
    settings().setFloat("float", 0.1f);
    settings().setDouble("double", 1.0 / 3);
    settings().setString("string", "caf\xc3\xa9 <&>\x01");
    settings().setData("data", data);

    UserDefault& read = restarted();
    EXPECT_TRUE(read.getBool("bool", false));
    EXPECT_EQ(read.getInt("int"), -7);
    EXPECT_EQ(read.getFloat("float", 0), 0.1f);
    EXPECT_EQ(read.getDouble("double", 0), 1.0 / 3);
    EXPECT_EQ(read.getString("string"), "caf\xc3\xa9 <&>\x01");
    const Data readData = read.getData("data", Data());
    ASSERT_EQ(readData.getSize(), 3);
    EXPECT_TRUE(std::equal(bytes, bytes + 3, readData.getBytes()));

    read.removeKey("int");
    EXPECT_EQ(restarted().getInt("int", 5), 5);
    EXPECT_EQ(settings().getString("absent", "default"), "default");
}

TEST_F(UserDefaultTest, MainLoopSavesWithoutAFlush) {
    settings().setString("Language", "saved soon");
    ASSERT_EQ(saved(), "");
    while (saved().empty())
        g_main_context_iteration(nullptr, TRUE);
    EXPECT_NE(saved().find("saved soon"), std::string::npos);
}

TEST_F(UserDefaultTest, WriteCutShortLosesNothing) {
    settings().setString("Username", "old");
    settings().setString("Token", "old token");
    settings().flush();
    const std::string before = saved();
    const std::string secretsBefore = home.read("data/brindlemar/secrets.plist");
    {
        const FullDisk disk;
        settings().setString("Username", "new");
        settings().setString("Token", "new token");
        settings().flush();
    }
    EXPECT_EQ(saved(), before);
    EXPECT_EQ(home.read("data/brindlemar/secrets.plist"), secretsBefore);
    const std::filesystem::directory_iterator files(home.path() + "data/brindlemar");
    EXPECT_EQ(std::distance(begin(files), end(files)), 2) << "a partly written file was left behind";

    // Tried again as soon as there is room.
    EXPECT_EQ(restarted().getString("Username"), "new");
    EXPECT_EQ(settings().getString("Token"), "new token");
}

TEST_F(UserDefaultTest, LegacySettingsMoveOverOneByOne) {
    writeLegacy("<Mode>2</Mode><isFirstRun>TRUE</isFirstRun><Empty/><Name>a &amp; b</Name><Ratio>0.25</Ratio>"
                "<Bytes>AAH/</Bytes><Bad>A=</Bad><Token>legacy token</Token>");
    settings().setInt("Empty", 1);
    EXPECT_EQ(settings().getInt("Mode"), 2);
    EXPECT_EQ(home.read(LEGACY).find("Mode"), std::string::npos);
    EXPECT_NE(home.read(LEGACY).find("isFirstRun"), std::string::npos);
    EXPECT_NE(saved().find("Mode"), std::string::npos) << "it must be safe before the old one goes";

    EXPECT_FALSE(settings().getBool("isFirstRun", true)) << "only the exact text is true";
    EXPECT_EQ(settings().getInt("Empty"), 1);
    EXPECT_EQ(settings().getString("Name"), "a & b");
    EXPECT_EQ(settings().getDouble("Ratio", 0), 0.25);
    EXPECT_EQ(settings().getData("Bytes", Data()).getSize(), 3);
    EXPECT_EQ(settings().getString("Token"), "legacy token");
    EXPECT_TRUE(settings().getData("Bad", Data()).isNull());
    EXPECT_NE(home.read(LEGACY).find("Bad"), std::string::npos) << "what can't be read stays";
    settings().setString("Bad", "new");

    settings().getInt("any");
    EXPECT_FALSE(legacyExists());
    EXPECT_EQ(restarted().getInt("Mode"), 2);
    EXPECT_EQ(settings().getString("Bad"), "new");
}

TEST_F(UserDefaultTest, LegacySettingsStayUntilTheyAreSafeElsewhere) {
    writeLegacy("<Mode>2</Mode><Username>old</Username>");
    {
        const FullDisk disk;
        EXPECT_EQ(settings().getInt("Mode"), 2);
        settings().setString("Username", "new");
        EXPECT_EQ(settings().getString("Username"), "new");
        EXPECT_NE(home.read(LEGACY).find("<Mode>2"), std::string::npos);
        EXPECT_NE(home.read(LEGACY).find("<Username>old"), std::string::npos);
    }
    EXPECT_EQ(settings().getString("Username"), "new");
    EXPECT_EQ(settings().getInt("Mode"), 2);
    settings().getInt("any");
    EXPECT_FALSE(legacyExists());
}

TEST_F(UserDefaultTest, UnreadableLegacyFileIsLeftAlone) {
    for (const char* contents : {"", "no markup", "<root><Mode>2</Mode>"}) {
        home.write(LEGACY, contents);
        settings().setInt("Mode", 1);
        EXPECT_EQ(settings().getInt("Mode"), 1);
        EXPECT_EQ(home.read(LEGACY), contents);
    }
}

TEST_F(UserDefaultTest, WithoutAKeyringSecretsLieOnlyInAFileOfTheOwner) {
    for (const char* key : {"Token", "Password", "12-7"})
        settings().setString(key, "confidential");
    settings().setString("Username", "public");
    UserDefault& read = restarted();
    EXPECT_EQ(read.getString("Token"), "confidential");
    EXPECT_EQ(read.getString("12-7"), "confidential");

    for (const auto& file : std::filesystem::recursive_directory_iterator(home.path())) {
        if (file.is_regular_file()) {
            EXPECT_EQ(file.status().permissions(), OWNER_ONLY) << file.path();
            const bool isSecretFile = file.path().filename() == "secrets.plist";
            const std::string contents = home.read(file.path().lexically_relative(home.path()));
            EXPECT_EQ(contents.find("confidential") != std::string::npos, isSecretFile) << file.path();
        }
    }
}

} // namespace
