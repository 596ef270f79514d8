#include "app/foundation/FileSystem.h"

#include "tests/support/TemporaryHome.h"

#include <fcntl.h>
#include <gtest/gtest.h>

namespace {

std::string names(const DirectoryListing& listing) {
    std::string names;
    for (const DirectoryEntry& entry : listing.entries)
        names += entry.name;
    return names;
}

TEST(FileSystemTest, ListsRegularFilesInOrder) {
    const TemporaryHome home;
    const struct {
        const char* name;
        std::size_t size;
        std::time_t time;
    } files[] = {{"b", 20, 100}, {"a", 10, 300}, {"c", 30, 200}};
    for (const auto& file : files) {
        const std::string path = home.write(std::string("cache/") + file.name, std::string(file.size, 'x'));
        const timespec times[2] = {{file.time, 0}, {file.time, 0}};
        ASSERT_EQ(::utimensat(AT_FDCWD, path.c_str(), times, 0), 0);
    }
    home.write("cache/directory/ignored", "x");
    std::filesystem::create_symlink("a", home.path() + "cache/link");

    const std::string path = home.path() + "cache";
    EXPECT_EQ(names(listDirectoryFiles(path, 1, 1)), "bca");
    EXPECT_EQ(names(listDirectoryFiles(path, 1, 0)), "acb");
    EXPECT_EQ(names(listDirectoryFiles(path, 2, 1)), "abc");
    EXPECT_EQ(names(listDirectoryFiles(path, 2, 0)), "cba");

    const DirectoryListing listing = listDirectoryFiles(path, 0, 0);
    EXPECT_EQ(listing.path, path + "/");
    EXPECT_EQ(listing.entries.size(), 3u);
    EXPECT_EQ(listing.entries[0].path, path + "/" + listing.entries[0].name);
    EXPECT_EQ(listing.totalSize, 60);
    EXPECT_TRUE(listing.exists);
    EXPECT_FALSE(listDirectoryFiles(home.path() + "missing", 0, 0).exists);
}

TEST(FileSystemTest, ReadsWholeFilesIntoABuffer) {
    const TemporaryHome home;
    std::size_t length = 1;
    const std::unique_ptr<unsigned char[]> empty(readFileData(home.write("empty", "").c_str(), "rb", &length));
    EXPECT_TRUE(empty);
    EXPECT_EQ(length, 0u);
    const std::unique_ptr<unsigned char[]> full(readFileData(home.write("full", "abc").c_str(), "rb", &length));
    ASSERT_EQ(length, 3u);
    EXPECT_EQ(full[2], 'c');
    EXPECT_EQ(readFileData((home.path() + "missing").c_str(), "rb", &length), nullptr);
    EXPECT_EQ(length, 0u);
}

TEST(FileSystemTest, MakesOneDirectoryForTheOwner) {
    const TemporaryHome home;
    EXPECT_EQ(makeDirectory(home.path() + "missing/Key"), -1);
    EXPECT_EQ(makeDirectory(home.path() + "Key"), 0);
    EXPECT_EQ(std::filesystem::status(home.path() + "Key").permissions(), std::filesystem::perms::owner_all);
    EXPECT_FALSE(pathExists(home.path() + "missing"));
}

} // namespace
