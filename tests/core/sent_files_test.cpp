#include "core/sent_files.h"
#include "tests/support/opened_files.h"
#include "tests/support/work_folder.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

namespace fs = std::filesystem;

namespace {
class SentFiles : public testing::Test {
protected:
    SentFiles() {
        m_folder.write("sent/save", "mine");
        m_folder.write("sent/empty", "");
        m_folder.write("private/letter", "private");
        Plat_ChDir(m_folder.path().string());
        fs::create_symlink("../private/letter", "sent/letter");
        fs::create_symlink("../private/letter", "sent/renamed");
        fs::create_directory_symlink("../private", "sent/folder");
        fs::create_directory_symlink("..", "sent/round");
        fs::create_symlink("/dev/zero", "sent/endless");
        m_folder.write("sent/sparse", "");
        fs::resize_file("sent/sparse", u64(200) << 30);
        EXPECT_EQ(mkfifo("sent/pipe", 0600), 0);
    }
    const WorkFolder m_folder;
};
}  // namespace

TEST_F(SentFiles, OnlyRealFilesOfTheirSizeAreRead) {
    const struct {
        const char *name, *fault;
    } cases[] = {{"save", nullptr},        {"empty", nullptr},         {"letter", "is too large"}, {"renamed", "is a link"},    {"folder", "is a link"},
                 {"endless", "is a link"}, {"sparse", "is too large"}, {"pipe", "can't be read"},  {"missing", "can't be read"}};
    for (const auto& [name, fault] : cases) {
        const std::string path = std::string("sent/") + name;
        EXPECT_STREQ(SentFile_Fault(path, 4), fault) << name;
        EXPECT_EQ(SentFile_CopyNew(path, std::string("copy-") + name, 4), !fault) << name;
    }
    EXPECT_EQ(m_folder.read("copy-save"), "mine");
    EXPECT_FALSE(SentFile_CopyNew("sent/save", "copy-save", 4)) << "nothing is replaced";
}

TEST_F(SentFiles, AFolderIsCopiedWithTheFilesThatItsLinksName) {
    m_folder.write("sent/inner/save", "too");
    fs::create_directory_symlink("sent", "linked");  // the copied folder may itself be a link, for example if the player keeps it elsewhere
    SentLimit limit(1 << 20);
    EXPECT_FALSE(SentFolder_Copy("linked", "copy", 1000, limit, [](std::string_view name) { return name != "empty"; })) << "not everything was copied";
    std::size_t entries = 0;
    for (const auto& entry : fs::recursive_directory_iterator("copy")) entries += !entry.is_symlink();
    EXPECT_EQ(entries, 4u);
    EXPECT_EQ(m_folder.read("copy/save") + m_folder.read("copy/letter") + m_folder.read("copy/inner/save"), "mineprivatetoo");
    EXPECT_TRUE(SentFolder_Copy("linked", "whole", 1000, limit, [](std::string_view name) { return name == "letter" || name == "save"; }));
}

TEST_F(SentFiles, ManyFilesTakeNoMoreThanTheirRoom) {
    for (int i = 0; i < 100; ++i) m_folder.write("many/" + std::to_string(i), std::string(10000, 'x'));
    SentLimit limit(600'000);
    const OpenedFiles opened("many");
    EXPECT_FALSE(SentFolder_Copy("many", "copy", 10000, limit, [](std::string_view) { return true; }));
    EXPECT_LT(opened.count(), 30) << "and no more time";
    EXPECT_EQ(std::distance(fs::directory_iterator("copy"), {}), 7);
}
