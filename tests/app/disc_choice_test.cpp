/*
 * Checks how the program settles on a disc image: from the command line, the remembered path, the
 * assets folder or the player's answers. The fixture replaces the dialogs with functions that read
 * its fields, so a test sets these, calls `choose` and then looks at the result, `m_choice` and
 * the recorded questions. Files and fields carry over from one `choose` to the next within a test,
 * which makes the order of the steps matter. The last tests check the file with the remembered
 * path and the parsing of the options.
 */
#include "app/disc_choice.h"
#include "core/disc_path.h"
#include "psx/disc/assets.h"
#include "psx/disc/disc.h"
#include "tests/support/test_disc.h"
#include "tests/support/work_folder.h"

#include <gtest/gtest.h>

namespace fs = std::filesystem;

namespace {
class DiscChoiceTest : public testing::Test {
protected:
    // The folder is a global setting. It points to the test's own folder while the fixture exists,
    // and the destructor sets it back before that folder is destroyed.
    DiscChoiceTest() { Paths_SetFolderTrimmed(m_folder.path().string()); }
    ~DiscChoiceTest() override { Paths_SetFolderTrimmed("."); }

    // Clears the questions, so they belong to the latest call. `m_picks` isn't cleared: picks that
    // weren't used remain for the next call.
    DiscSetup choose(const char* image = nullptr, bool validateOnly = false, bool isForLink = false) {
        m_questions.clear();
        const DiscDialogs dialogs{[&] { return m_found; },
                                  [&] {
                                      // Each request for a file uses up one pick. An empty text
                                      // stands for a player who closes the dialog without
                                      // choosing.
                                      const std::string next = m_picks.empty() ? "" : m_picks.front();
                                      if (!m_picks.empty()) m_picks.erase(m_picks.begin());
                                      return next;
                                  },
                                  [&](const std::string& question) {
                                      // Ten characters are enough to tell the questions apart and
                                      // leave the rest of the wording free.
                                      m_questions.push_back(question.substr(0, 10));
                                      return m_answer;
                                  },
                                  [&] { return m_hasData; }};
        return DiscSetup_ChooseImage({image, validateOnly, isForLink}, dialogs, m_choice);
    }

    const WorkFolder m_folder;
    const std::string m_good = TestDisc_Image(), m_japan = TestDisc_Image("japan");
    std::string m_found;
    std::vector<std::string> m_picks, m_questions;
    bool m_answer = true, m_hasData = true;
    DiscChoice m_choice;
};
}  // namespace

TEST_F(DiscChoiceTest, NamedRememberedAndInTheGamesFolder) {
    EXPECT_EQ(choose(m_good.c_str()), DiscSetup::Continue);
    EXPECT_EQ(m_choice.source, DiscSource::Explicit);
    EXPECT_EQ(choose(m_japan.c_str(), true), DiscSetup::ValidationFailed);

    ASSERT_TRUE(DiscPath_Save(m_good));
    EXPECT_EQ(choose(m_japan.c_str()), DiscSetup::Continue);  // the remembered image must not replace a wrong image on the command line
    EXPECT_EQ(m_choice.source, DiscSource::None);
    EXPECT_EQ(choose(nullptr, true), DiscSetup::ValidationPassed);
    EXPECT_EQ(m_choice.source, DiscSource::Saved);

    // The remembered image is now the wrong one, so the link in the assets folder must be chosen.
    // Its name in capitals must be found too.
    ASSERT_TRUE(DiscPath_Save(m_japan));
    fs::create_symlink(m_good, m_folder / "assets/VEK-U.BIN");
    EXPECT_EQ(choose(), DiscSetup::Continue);
    EXPECT_EQ(m_choice.source, DiscSource::Assets);
    EXPECT_TRUE(m_questions.empty());
    // A good disc image alone isn't enough: without the game data the setup stops.
    m_hasData = false;
    EXPECT_EQ(choose(), DiscSetup::NoGameData);
}

TEST_F(DiscChoiceTest, ARoomLinkStartsWithTheOneThatWasNamedLast) {
    // Nothing here calls `DiscPath_Save`; naming the image is what makes it available to a later
    // start by room link.
    EXPECT_EQ(choose(m_good.c_str()), DiscSetup::Continue);
    EXPECT_EQ(choose(nullptr, false, true), DiscSetup::Continue);
    EXPECT_EQ(m_choice.source, DiscSource::Saved);
    EXPECT_EQ(m_choice.path, m_good);
    EXPECT_EQ(choose(), DiscSetup::Continue);  // without a room link the player is asked for an image
    EXPECT_EQ(m_choice.source, DiscSource::None);
}

TEST_F(DiscChoiceTest, ThePlayerConfirmsOrPicksTheDisc) {
    // The player says Yes twice: to using the image that was found, and to copying it. The copy
    // becomes the source.
    m_found = m_good;
    EXPECT_EQ(choose(), DiscSetup::Continue);
    EXPECT_EQ(m_questions, (std::vector<std::string>{"Found your", "Copy this "}));
    EXPECT_EQ(m_choice.source, DiscSource::Assets);
    EXPECT_TRUE(Disc_IsValidImage(m_folder / "assets/vek-u.bin"));

    fs::remove(m_folder / "assets/vek-u.bin");
    m_answer = false;  // the player answers both questions with No: the image is chosen by hand, and isn't copied
    // The first pick is a wrong image and must lead to another request; the second is accepted and
    // remembered.
    m_picks = {m_japan, m_good};
    EXPECT_EQ(choose(), DiscSetup::Continue);
    EXPECT_EQ(m_choice.source, DiscSource::Picked);
    EXPECT_EQ(DiscPath_ReadRemembered(), m_good);

    fs::remove("disc-path.txt");
    fs::create_directory("assets/vek-u.bin");  // a folder with this name prevents copying the image there
    m_answer = true;
    EXPECT_EQ(choose(), DiscSetup::Continue);
    // `m_picks` is empty by now, so this is the image that was found. It is used where it lies,
    // since it can't be copied.
    EXPECT_EQ(m_choice.source, DiscSource::Picked);
    EXPECT_EQ(DiscPath_ReadRemembered(), m_good) << "or he would be asked at every start";
    fs::remove("assets/vek-u.bin");
    m_answer = false;

    fs::remove("disc-path.txt");
    EXPECT_EQ(choose(), DiscSetup::Continue);  // the player picks no file
    EXPECT_EQ(m_choice.source, DiscSource::None);
    // With these extracted files the game can start without an image, so the player must not be
    // asked, although `m_found` is still set.
    for (const char* name : {"BIGFILE.BIG", "SOUNDS/KART.HWL", "TEST.STR", "XA/ENG.XNF"}) m_folder.write("assets/" + std::string(name), "x");
    Paths_SetFolderTrimmed(m_folder.path().string());
    EXPECT_EQ(choose(), DiscSetup::Continue);
    EXPECT_TRUE(m_questions.empty());
}

// A byte order mark, the line end and spaces after the path are dropped. A leading space, a
// control character, invalid UTF-8 or a length of 1024 or more makes the whole entry count as
// empty.
TEST(DiscPath, SavesOnlyPathsThatCanBeReadBack) {
    const WorkFolder folder;
    EXPECT_EQ(DiscPath_ReadRemembered(), "");
    const struct {
        std::string text, path;
    } files[] = {
        {"\xEF\xBB\xBF/a b\r\n", "/a b"},
        {"/a \n", "/a"},
        {" /a\n", ""},
        {"\n", ""},
        {"/a\tb\n", ""},
        {"/\xFF\n", ""},
        {std::string("/a\0b", 4), ""},
        {std::string(1024, 'a'), ""},
        {std::string(1100, 'a'), ""},
    };
    for (const auto& file : files) {
        folder.write("disc-path.txt", file.text);
        EXPECT_EQ(DiscPath_ReadRemembered(), file.path) << file.text.substr(0, 20);
    }
    EXPECT_TRUE(DiscPath_Save("/a"));
    for (const std::string& bad : {std::string(1024, 'a'), std::string(" a"), std::string("a\n"), std::string("\xC3(")}) EXPECT_FALSE(DiscPath_Save(bad));
    // The four refused paths must leave the file as the last successful save wrote it.
    EXPECT_EQ(folder.read("disc-path.txt"), "/a\n");
}

TEST(DiscOptions, OneImageWithItsPath) {
    DiscOptions options;
    // One array serves three command lines, cut off by the count: 4 gives one image and the check,
    // 2 ends right after "--disc", and 6 names a second image.
    const char* const twice[] = {"vek", "--disc", "a", "--validate-disc", "--disc", "b"};
    EXPECT_EQ(CommandLine_ParseDiscOptions(4, twice, options), DiscArguments::Ok);
    EXPECT_STREQ(options.image, "a");
    EXPECT_TRUE(options.validateOnly);
    EXPECT_EQ(CommandLine_ParseDiscOptions(2, twice, options), DiscArguments::PathMissing);
    EXPECT_EQ(CommandLine_ParseDiscOptions(6, twice, options), DiscArguments::GivenTwice);
}
