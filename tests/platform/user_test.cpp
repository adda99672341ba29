// Tests what is stored for the user outside the game's folder.
#include "platform/plat.h"
#include "platform/scheme_store.h"
#include "tests/support/places.h"

#include <cstdlib>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <sys/stat.h>

// Sends both of the user's XDG folders into a scratch folder, so the tests neither see nor change
// what the real user has stored there.
class UserTest : public testing::Test {
protected:
    ScratchFolder home;
    void SetUp() override {
        setenv("XDG_DATA_HOME", (home / "data").c_str(), 1);
        setenv("XDG_CONFIG_HOME", (home / "config").c_str(), 1);
    }
    void TearDown() override {
        unsetenv("XDG_DATA_HOME");
        unsetenv("XDG_CONFIG_HOME");
    }
    // A file that does not exist gives an empty text, just like an empty one.
    std::string text(const char* name) const {
        std::ifstream file(home / name);
        return {std::istreambuf_iterator<char>(file), {}};
    }
};

TEST_F(UserTest, SecretsAreForTheUserAlone) {
    std::string secret;
    EXPECT_FALSE(Plat_SecretGet("room", secret));
    EXPECT_TRUE(Plat_SecretSet("room", "p\xC3\xA4ss\n"));
    // A name with a path and a capital letter must be kept apart from "room": it is still there
    // after the other one is removed.
    EXPECT_TRUE(Plat_SecretSet("../Room", "other"));
    EXPECT_TRUE(Plat_SecretGet("room", secret));
    EXPECT_EQ(secret, "p\xC3\xA4ss\n");
    struct stat info;
    ASSERT_EQ(stat((home / "data/vek/secrets/room").c_str(), &info), 0);
    EXPECT_EQ(info.st_mode & 0777, 0600u);
    // An empty secret removes the stored one, and removing it a second time is no failure.
    EXPECT_TRUE(Plat_SecretSet("room", "") && Plat_SecretSet("room", ""));
    EXPECT_FALSE(Plat_SecretGet("room", secret));
    EXPECT_TRUE(Plat_SecretGet("../Room", secret));
}

static void registerProgram(SchemeStore& store, const std::string& command) {
    ASSERT_TRUE(store.createKey(SchemeStore::OpenCommand));
    ASSERT_TRUE(store.setText("", "VekApClient", "1"));
    ASSERT_TRUE(store.setText(SchemeStore::OpenCommand, "", command));
}

// Goes from the inside out, since a key can be deleted only without texts and keys below it: the
// first attempt meets the command's text, the one for "shell" meets "shell/open".
static void removeProgram(SchemeStore& store) {
    EXPECT_FALSE(store.deleteEmptyKey(SchemeStore::OpenCommand));
    EXPECT_TRUE(store.deleteText(SchemeStore::OpenCommand, "") && store.deleteText("", "VekApClient"));
    EXPECT_FALSE(store.deleteEmptyKey("shell"));
    for (const char* key : {SchemeStore::OpenCommand, "shell/open", "shell", ""}) EXPECT_TRUE(store.deleteEmptyKey(key)) << key;
}

TEST_F(UserTest, SchemeIsRegisteredWithTheDesktopAndTakenBack) {
    SchemeStore& store = Plat_SchemeStore();
    SchemeSnapshot seen;
    EXPECT_TRUE(store.snapshot(seen));
    EXPECT_EQ(seen, SchemeSnapshot{});

    // Contains what a desktop file must escape: % becomes %%, $ gets two backslashes because both
    // the quoting and the string need their own escape, and "%1" turns into %u.
    const std::string command = "\"/my games/100% $vek\" \"%1\"";
    registerProgram(store, command);
    EXPECT_TRUE(store.snapshot(seen));
    // Creating the innermost key has created the keys above it too.
    EXPECT_EQ(seen, (SchemeSnapshot{{"", "shell", "shell/open", "shell/open/command"}, {{"", "VekApClient", "1"}, {"shell/open/command", "", command}}}));
    EXPECT_NE(text("data/applications/vek-ap.desktop").find("\nExec=\"/my games/100%% \\\\$vek\" %u\n"), std::string::npos);
    EXPECT_EQ(text("config/mimeapps.list"), "[Default Applications]\nx-scheme-handler/vek-ap=vek-ap.desktop;\n");

    removeProgram(store);
    EXPECT_TRUE(store.snapshot(seen));
    EXPECT_EQ(seen, SchemeSnapshot{});
    EXPECT_EQ(text("data/applications/vek-ap.desktop"), "");
}

TEST_F(UserTest, AnotherProgramIsSeenAndComesBackAfterUs) {
    const std::string others =
        "# mine\n[Default Applications]\ntext/html=web.desktop\nx-scheme-handler/vek-ap=other.desktop;\n\n[Added Associations]\na/b=c.desktop\n";
    std::filesystem::create_directory(home / "config");
    std::ofstream(home / "config/mimeapps.list") << others;
    SchemeStore& store = Plat_SchemeStore();
    SchemeSnapshot before, after;
    EXPECT_TRUE(store.snapshot(before));
    // A program that somebody else has registered shows up as a nameless text of the topmost key.
    EXPECT_EQ(before, (SchemeSnapshot{{""}, {{"", "", "other.desktop"}}}));

    registerProgram(store, "\"/vek\" \"%1\"");
    // Ours goes in front and the other program stays in the list behind it, so it is first again
    // when ours is removed.
    EXPECT_NE(text("config/mimeapps.list").find("vek-ap=vek-ap.desktop;other.desktop;\n\n[Added"), std::string::npos);
    removeProgram(store);
    EXPECT_EQ(text("config/mimeapps.list"), others);
    EXPECT_TRUE(store.snapshot(after));
    EXPECT_EQ(after, before);
}

TEST_F(UserTest, DamagedStoreIsLeftAlone) {
    std::filesystem::create_directories(home / "data/vek");
    std::ofstream(home / "data/vek/link-scheme.json") << "[1, 2";
    SchemeSnapshot seen;
    EXPECT_FALSE(Plat_SchemeStore().snapshot(seen));
    // A change must fail as well, or it would replace contents that could not be read.
    EXPECT_FALSE(Plat_SchemeStore().createKey("a"));
    EXPECT_EQ(text("data/vek/link-scheme.json"), "[1, 2");
}
