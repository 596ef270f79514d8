#include "engine/platform/FileUtils.h"

#include "tests/support/TemporaryHome.h"

#include <gtest/gtest.h>
#include <minizip/zip.h>
#include <sys/stat.h>

using namespace engine;

namespace {

std::string text(const Data& data) {
    return std::string(reinterpret_cast<const char*>(data.getBytes()), static_cast<std::size_t>(data.getSize()));
}

class FileUtilsTest : public testing::Test {
protected:
    FileUtilsTest() {
        ::setenv("BRINDLEMAR_RESOURCES", (home.path() + "res").c_str(), 1);
        FileUtils::destroyInstance();
        files = FileUtils::getInstance();
    }
    ~FileUtilsTest() override { FileUtils::destroyInstance(); }

    TemporaryHome home;
    FileUtils* files;
};

TEST_F(FileUtilsTest, FindsResourcesBySearchPathThenBySubDirectory) {
    const std::string plain = home.write("res/a/f", "");
    home.write("res/b/x/f", "");
    const std::string sub = home.write("res/b/pictures/x/g", "");
    const std::string top = home.write("res/h", "");
    files->setSearchPaths({"a", "b"});
    files->setResolutionOrder({"x"});

    EXPECT_EQ(files->getSearchPaths(), (std::vector<std::string>{"a/", "b/", ""}));
    EXPECT_EQ(files->getResolutionOrder(), (std::vector<std::string>{"x/", ""}));
    EXPECT_EQ(files->resolvePath("f"), plain);
    EXPECT_EQ(files->resolvePath("pictures/g"), sub);
    EXPECT_EQ(files->resolvePath("h"), top);
    EXPECT_EQ(files->resolvePath("missing"), "");
    EXPECT_EQ(files->resolvePath("/missing"), "/missing");
    EXPECT_FALSE(files->fileExists("/missing"));
}

TEST_F(FileUtilsTest, RemembersWhatItFoundUntilToldToForget) {
    const std::string path = home.write("res/f", "");
    ASSERT_EQ(files->resolvePath("f"), path);
    std::filesystem::remove(path);
    EXPECT_EQ(files->resolvePath("f"), path);
    files->clearPathCache();
    EXPECT_EQ(files->resolvePath("f"), "");
}

TEST_F(FileUtilsTest, LookupFileRenamesResources) {
    const std::string path = home.write("res/b.png", "");
    const ValueMap names = {{"a.png", Value("b.png")}};
    const auto writeLookup = [&](int version) {
        return files->writeValueMapFile(
            {{"metadata", Value(ValueMap{{"version", Value(version)}})}, {"filenames", Value(names)}},
            home.path() + "res/names.plist");
    };
    ASSERT_TRUE(writeLookup(2));
    files->loadFilenameLookupFile("names.plist");
    EXPECT_EQ(files->resolvePath("a.png"), "");
    ASSERT_TRUE(writeLookup(1));
    files->loadFilenameLookupFile("names.plist");
    EXPECT_EQ(files->resolvePath("a.png"), path);
    EXPECT_EQ(files->resolvePathRelativeTo("a.png", "fonts/a.fnt"), "fonts/b.png");
}

TEST_F(FileUtilsTest, ReadsWholeFiles) {
    const std::string withZero("ab\0cd", 5);
    home.write("res/zero", withZero);
    home.write("res/empty", "");
    EXPECT_EQ(text(files->readDataFile("zero")), withZero);
    EXPECT_EQ(files->readTextFile("zero"), "ab");
    EXPECT_TRUE(files->readDataFile("empty").isNull());
    EXPECT_EQ(files->getFileSize("zero"), 5);
    EXPECT_EQ(files->getFileSize("missing"), 0);
    EXPECT_EQ(files->getFileSize("/missing"), -1);
}

TEST_F(FileUtilsTest, ReadsNothingButRegularFiles) {
    const std::string pipe = home.path() + "pipe";
    ASSERT_EQ(::mkfifo(pipe.c_str(), 0600), 0);
    for (const std::string& path : {home.path(), pipe, std::string("/dev/zero")}) {
        ssize_t size = -1;
        EXPECT_EQ(files->readFileBytes(path, "rb", &size), nullptr) << path;
        EXPECT_EQ(size, 0);
    }
}

TEST_F(FileUtilsTest, WritingTellsWhenTheDiskIsFull) {
    const std::string path = home.path() + "f";
    EXPECT_TRUE(files->writeTextFile("text", path));
    EXPECT_EQ(home.read("f"), "text");
    EXPECT_FALSE(files->writeTextFile("text", "/dev/full"));
    EXPECT_FALSE(files->writeValueMapFile({}, home.path() + "missing/f"));
}

TEST_F(FileUtilsTest, ReadsOneMemberOfAnArchive) {
    const std::string archive = home.path() + "a.zip";
    const std::string contents = "the contents of the member";
    zipFile zip = zipOpen(archive.c_str(), APPEND_STATUS_CREATE);
    zipOpenNewFileInZip(zip, "dir/member", nullptr, nullptr, 0, nullptr, 0, nullptr, 0, 0); // stored as it is
    zipWriteInFileInZip(zip, contents.data(), static_cast<unsigned>(contents.size()));
    zipCloseFileInZip(zip);
    zipClose(zip, nullptr);

    ssize_t size = 0;
    const std::unique_ptr<unsigned char, void (*)(void*)> member(files->readFileFromZip(archive, "dir/member", &size),
                                                                 std::free);
    ASSERT_TRUE(member);
    EXPECT_EQ(std::string(reinterpret_cast<char*>(member.get()), static_cast<std::size_t>(size)), contents);
    EXPECT_EQ(files->readFileFromZip(archive, "DIR/member", &size), nullptr);
    EXPECT_EQ(size, 0);

    std::string damaged = home.read("a.zip");
    damaged[damaged.find("contents")] = 'C';
    EXPECT_EQ(files->readFileFromZip(home.write("damaged.zip", damaged), "dir/member", &size), nullptr);
}

TEST_F(FileUtilsTest, MakesAndRemovesDirectoryTrees) {
    const std::string top = home.path() + "w";
    ASSERT_TRUE(files->createDirectory(top + "/Key//deep"));
    EXPECT_TRUE(files->directoryExists(top + "/Key/deep"));
    home.write("w/Key/f", "");
    EXPECT_FALSE(files->createDirectory(top + "/Key/f"));
    home.write("kept", "");
    std::filesystem::create_symlink(home.path() + "kept", top + "/link");

    EXPECT_FALSE(files->removeDirectory(top));
    EXPECT_TRUE(files->directoryExists(top));
    EXPECT_TRUE(files->removeDirectory(top + "/"));
    EXPECT_FALSE(files->directoryExists(top));
    EXPECT_TRUE(files->fileExists(home.path() + "kept"));
    EXPECT_FALSE(files->removeDirectory(""));
}

TEST_F(FileUtilsTest, ExtensionCountsFromTheLastDotOfThePath) {
    EXPECT_EQ(files->getFileExtension("Dir.old/Photo.PNG"), ".png");
    EXPECT_EQ(files->getFileExtension("dir.old/photo"), ".old/photo");
    EXPECT_EQ(files->getFileExtension("photo"), "");
}

TEST_F(FileUtilsTest, WritablePathIsTheUsersOwnUnlessChosen) {
    const std::string path = files->getWritablePath();
    EXPECT_EQ(path, home.path() + "data/brindlemar/");
    EXPECT_EQ(std::filesystem::status(path).permissions(), std::filesystem::perms::owner_all);
    files->setWritablePath("/tmp/x");
    EXPECT_EQ(files->getWritablePath(), "/tmp/x");
}

} // namespace
