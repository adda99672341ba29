#include "core/settings.h"
#include "tests/support/mounts.h"
#include "tests/support/work_folder.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <set>
#include <sys/syscall.h>
#include <unistd.h>

static thread_local int s_flushes;
extern "C" int fsync(int file) {
    ++s_flushes;
    return int(syscall(SYS_fsync, file));
}

namespace {
class SettingsTest : public testing::Test {
protected:
    SettingsTest() { g_settings = {}; }
    ~SettingsTest() {
        g_settings = {};
        Settings_Apply();
    }
    static void load(const std::string& text) {
        g_settings = {};
        WorkFolder::write("config.ini", text);
        ConfigIni_Load();
    }
    static std::string saved() {
        ConfigIni_Save();
        return WorkFolder::read("config.ini");
    }
    const WorkFolder m_folder;
};

bool contains(const std::string& text, const std::string& part) { return text.find(part) != text.npos; }
}  // namespace

TEST_F(SettingsTest, EveryRowComesBack) {
    i32 number = 3;
    for (const ConfigEntry& entry : Config_Table()) {  // changes every setting
        if (entry.kind == ConfigKind::Switch) entry.flag() = !entry.flag();
        if (entry.kind == ConfigKind::Number) entry.number() = -++number;  // negative, like the position of a window left of the first screen
        if (entry.kind == ConfigKind::Choice) entry.number() = 1 - entry.number();
        if (entry.kind == ConfigKind::Text) Config_SetText(entry, std::string("text of ") + entry.key);
    }
    g_settings.trapDuration = 45;
    g_settings.renderScale = 3;
    g_settings.itemFeed = 2;
    const Settings wanted = g_settings;
    const std::string text = saved();
    EXPECT_FALSE(contains(text, "password"));
    g_settings = {};
    ConfigIni_Load();
    EXPECT_STREQ(g_settings.password, "text of password");
    EXPECT_EQ(saved(), text);
    EXPECT_EQ(g_settings.trapDuration, wanted.trapDuration);
    EXPECT_EQ(g_settings.raceTypeSelector, wanted.raceTypeSelector);
}

TEST_F(SettingsTest, FreshFileHasItsHeadersInOrder) {
    const std::string text = saved();
    std::string headers;
    for (std::size_t at = text.find('['); at != text.npos; at = text.find('[', at + 1)) headers += text.substr(at, text.find(']', at) + 1 - at);
    EXPECT_EQ(headers, "[Video & QoL][Extras][Video & QoL][State][Audio][Connection][Archipelago][Discord][State][Authoring]");
    EXPECT_TRUE(text.starts_with("[Video & QoL]\ndevice_aware_labels = true\n"));
    EXPECT_TRUE(contains(text, "fps60 = true\n\n[Extras]\n"));
}

TEST_F(SettingsTest, NobodyWaitsForTheDiskWhenAPageIsLeft) {
    saved();
    s_flushes = 0;
    g_settings.fullscreen = true;
    EXPECT_TRUE(contains(saved(), "fullscreen = true")) << "which is safe if the program is killed now";
    EXPECT_EQ(s_flushes, 0);
}

TEST_F(SettingsTest, AnEditorsByteOrderMarkHidesNoSection) {
    load("\xEF\xBB\xBF[Connection]\nuri = a.example:1\n");
    EXPECT_STREQ(g_settings.serverUri, "a.example:1");
    EXPECT_TRUE(saved().starts_with("[Connection]\nuri = a.example:1\n"));
}

TEST_F(SettingsTest, ForeignLinesStay) {
    const std::string path(400, 'p'), comment = std::string(253, 'c') + "fullscreen=0";
    load("stray = 1\r\n[Video & QoL]\nfullscreen=1 \n; " + comment + "\n\n[CustomTracks]\r\ntrack0 = " + path + "\r\nfullscreen=1\n[Broken\nno key");
    EXPECT_TRUE(g_settings.fullscreen);
    g_settings.fullscreen = false;
    const std::string text = saved();
    EXPECT_TRUE(text.starts_with("stray = 1\n[Video & QoL]\nfullscreen = false\n; " + comment + "\n\n[CustomTracks]\ntrack0 = " + path +
                                 "\nfullscreen=1\n[Broken\nno key\n\n[Video & QoL]\ndevice_aware_labels = true\n"))
        << text;
    EXPECT_EQ(saved(), text);

    for (const auto& [target, own] : {std::pair("dotfiles/config.ini", "[Video & QoL]\nprivate\n"),
                                      {"dotfiles/config.ini", "[Archipelago]\nskip_hints=1\nprivate\n"},
                                      {"letter", "private"},
                                      {"other/config.ini", "[Audio]\nvol_fx=1\n[Connection]\nuri=a:1\npassword=private\n"}}) {
        WorkFolder::write(target, own);
        std::filesystem::remove("config.ini");
        std::filesystem::create_symlink(target, "config.ini");
        const bool isPlayers = target == std::string("dotfiles/config.ini");  // true: the player has made this link; false: a stranger may have made it
        ConfigIni_Load();
        EXPECT_EQ(WorkFolder::read(target), own) << "the start alone changes nothing";
        EXPECT_STREQ(g_settings.password, "") << "no server gets another program's password";
        EXPECT_STRNE(g_settings.serverUri, "a:1") << "players send each other the file to which this setting is copied";
        EXPECT_EQ(contains(saved(), "private"), isPlayers) << target;
        EXPECT_EQ(std::filesystem::is_symlink("config.ini"), isPlayers) << target;
        EXPECT_EQ(WorkFolder::read(target) == own, !isPlayers) << target;
    }
}

TEST_F(SettingsTest, ValuesComeIntoRange) {
    load("[Archipelago]\ntrap_duration = 17\nitem_feed = 3\n[Video & QoL]\nrender_scale = 9\nsmooth_scaling = false\nfullscreen = yes\n[Extras]\nai_racers = "
         "7\ncolour_filter=-1\n");
    EXPECT_EQ(g_settings.trapDuration, 15);
    EXPECT_EQ(g_settings.itemFeed, 0);
    EXPECT_EQ(g_settings.renderScale, 4);
    EXPECT_EQ(g_settings.screenFilter, 1);  // `smooth_scaling = false` in an older file means the sharp filter
    EXPECT_FALSE(g_settings.fullscreen);
    EXPECT_EQ(g_settings.aiRacers, 2);
    EXPECT_EQ(g_settings.colourFilter, 0);
    load("[Archipelago]\ntrap_duration = 0\nitem_feed = 2\n[Video & QoL]\nrender_scale = -2\nsmooth_scaling = false\nscreen_filter = 3\n");
    EXPECT_EQ(Settings_TrapDurationMs(), 0);
    EXPECT_EQ(g_settings.itemFeed, 2);
    EXPECT_EQ(g_settings.renderScale, 1);
    EXPECT_EQ(g_settings.screenFilter, 3);
    load("[Connection]\nslot = " + std::string(100, 's') + "\n");
    EXPECT_EQ(std::string(g_settings.slot), std::string(63, 's'));
}

TEST_F(SettingsTest, PasswordMovesOutOfTheFile) {
    load("[Connection]\npassword = secret\nuri = a:1\n");
    EXPECT_STREQ(g_settings.password, "secret");
    EXPECT_FALSE(contains(m_folder.read("config.ini"), "secret"));
    EXPECT_FALSE(contains(m_folder.read("config.ini"), "password"));
    g_settings = {};
    ConfigIni_Load();
    EXPECT_STREQ(g_settings.password, "secret");
    g_settings.password[0] = 0;
    saved();
    ConfigIni_Load();
    EXPECT_STREQ(g_settings.password, "");
}

TEST_F(SettingsTest, PasswordIsKeptForItsOwnServer) {
    load("[Connection]\npassword = secret\nuri = a:1\nslot = ann\n");
    load("[Connection]\nuri = a:1\nslot = ann\n");
    EXPECT_STREQ(g_settings.password, "secret");
    load("[Connection]\nuri = evil:1\nslot = ann\n");
    EXPECT_STREQ(g_settings.password, "");
}

TEST_F(SettingsTest, AStartWithoutTheFileLosesNothing) {
    load("[Connection]\npassword = secret\nuri = a:1\nslot = ann\n");
    const std::string before = WorkFolder::read("config.ini");
    std::filesystem::resize_file("config.ini", 17 << 20);  // too large to be read
    g_settings = {};
    ConfigIni_Load();
    EXPECT_STREQ(g_settings.serverUri, "");
    std::filesystem::resize_file("config.ini", before.size());
    EXPECT_EQ(saved(), before) << "the file can be read again, but this run never knew its settings";
    ConfigIni_Load();
    EXPECT_STREQ(g_settings.password, "secret");
}

TEST_F(SettingsTest, PasswordStaysWithWhatThePlayerTypesForItsServer) {
    const auto type = [](const char* key, const char* text) { Config_TypeText(*Config_Find("Connection", key), text); };
    type("uri", "a:1 ");
    type("slot", " ann");
    type("password", " secret ");
    type("slot", "ben ");
    EXPECT_STREQ(g_settings.slot, "ben");
    saved();
    g_settings = {};
    ConfigIni_Load();
    EXPECT_STREQ(g_settings.password, " secret ");
    type("uri", " a:1");
    EXPECT_STREQ(g_settings.password, " secret ");
    type("uri", "b:1");
    EXPECT_STREQ(g_settings.password, "");
}

TEST_F(SettingsTest, SteamDeckStartsFullScreen) {
    setenv("SteamDeck", "10", 1);
    ConfigIni_Load();
    EXPECT_FALSE(ConfigIni_Present());
    EXPECT_FALSE(g_settings.fullscreen);
    setenv("SteamDeck", "1", 1);
    ConfigIni_Load();
    EXPECT_TRUE(g_settings.fullscreen);
    EXPECT_EQ(g_settings.aspectRatio, 2);
    unsetenv("SteamDeck");
}

TEST_F(SettingsTest, AFullDiskKeepsTheOldFile) {
    const ScratchFolder small;
    const TestMount disk = TestMount::smallDisk(small.path(), "size=16k");
    if (!disk) GTEST_SKIP() << "no small disk can be mounted here";
    std::filesystem::current_path(small.path());
    for (const bool isFullscreen : {true, false}) {
        const std::string before = saved();
        WorkFolder::write("filler", std::string(16000, 'x'));
        g_settings.fullscreen = isFullscreen;
        testing::internal::CaptureStdout();
        EXPECT_EQ(saved(), before);
        EXPECT_TRUE(contains(testing::internal::GetCapturedStdout(), "the disk is full")) << "each time that it happens";
        std::filesystem::remove("filler");
        EXPECT_TRUE(contains(saved(), isFullscreen ? "fullscreen = true" : "fullscreen = false"));
    }
    std::filesystem::current_path(m_folder.path());
}
