#include "core/secret_text.h"
#include "tests/support/work_folder.h"

#include <future>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <vector>

TEST(SecretText, AKeyThatCannotBeReadNowIsNotReplaced) {
    const WorkFolder game;
    const ScratchFolder home;
    setenv("XDG_DATA_HOME", home.path().c_str(), 1);
    const std::string sealed = Secret_Protect("password", "room"), key = home / "vek/secrets/saved-rooms", dotfile = home / "dotfile";
    ASSERT_EQ(Secret_Unprotect(sealed, "room"), "password");

    std::filesystem::rename(key, dotfile);
    // A pipe stands for a key that can't be read at the moment. A file without permissions would still be readable for root.
    ASSERT_EQ(mkfifo(key.c_str(), 0600), 0);
    EXPECT_EQ(Secret_Protect("other", "room"), "");
    EXPECT_EQ(Secret_NameOf("text"), "") << "no digits without a key";
    EXPECT_TRUE(std::filesystem::is_fifo(key));

    std::filesystem::remove(key);
    std::filesystem::create_symlink(dotfile, key);
    EXPECT_EQ(Secret_Unprotect(Secret_Protect("other", "room"), "room"), "other");
    EXPECT_EQ(Secret_Unprotect(sealed, "room"), "password");
}

TEST(SecretText, ThreadsThatBeginTogetherShareOneKey) {
    const WorkFolder game;
    std::vector<std::future<std::string>> sealed;
    for (int i = 0; i < 8; ++i) sealed.push_back(std::async(std::launch::async, [] { return Secret_Protect("password", "room"); }));
    for (auto& text : sealed) EXPECT_EQ(Secret_Unprotect(text.get(), "room"), "password");
}
