#include "core/log.h"
#include "tests/support/places.h"

#include <cstdio>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <sys/wait.h>
#include <unistd.h>

// Each case is a run of its own in a child process, since the logs keep their state for the whole run.
template <class F> static void runApart(const ScratchFolder& folder, F&& run) {
    const pid_t child = fork();
    if (child == 0) {
        const bool ready = chdir(folder.path().c_str()) == 0 && std::freopen("err", "w", stderr) && std::freopen("out", "w", stdout);
        ApLog_Close();  // of the tests before this one
        Log_SetPath(nullptr);
        if (ready) run();
        std::fflush(nullptr);
        _exit(ready ? 0 : 1);
    }
    int status = -1;
    waitpid(child, &status, 0);
    ASSERT_EQ(status, 0);
}

static std::string textOf(const std::string& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

TEST(Log, ClientLogTurnsOverAboveFourMebibytes) {
    for (const std::size_t size : {4194304, 4194305}) {
        const ScratchFolder folder;
        std::ofstream(folder / "vek-ap.log") << std::string(size, 'x');
        std::ofstream(folder / "vek-ap.log.old") << "older";
        runApart(folder, [] { ApLog_Print("[AP] %d\n", 7); });
        const bool turned = size > 4194304;
        EXPECT_EQ(textOf(folder / "vek-ap.log").size(), turned ? 7 : size + 7);
        EXPECT_EQ(textOf(folder / "vek-ap.log.old").size(), turned ? size : 5);
        EXPECT_EQ(textOf(folder / "err"), "[AP] 7\n");
    }
}

TEST(Log, TurnsOverOncePerRunOnly) {
    const ScratchFolder folder;
    runApart(folder, [] {
        ApLog_WriteLine("first\n");
        ApLog_WriteLine((std::string(5000000, 'x') + "\n").c_str());
        ApLog_Close();
        ApLog_WriteLine("last\n");
    });
    EXPECT_EQ(textOf(folder / "vek-ap.log").size(), 6 + 5000001 + 5);
}

TEST(Log, RateLimitedLineTellsWhatItLeftOut) {
    const ScratchFolder folder;
    runApart(folder, [] {
        constexpr double Later = 1e12;  // than what earlier tests have written
        Log_WriteRateLimited(Later);
        ApLog_Close();
        unlink("vek-ap.log");
        std::snprintf(g_rateLimitedText, sizeof g_rateLimitedText, "slow");
        for (const double now : {5000.0, 5999.0, 6000.0, 6001.0, 14000.0}) Log_WriteRateLimited(Later + now);
    });
    EXPECT_EQ(textOf(folder / "vek-ap.log"), "slow (suppressed=0)\nslow (suppressed=1)\nslow (suppressed=1)\n");
}

TEST(Log, NativeLogHoldsWhatThePrintersSay) {
    const ScratchFolder folder;
    runApart(folder, [] {
        NativeLog_Open("others");  // what was said before this test
        NativeLog_Close();
        NativeLog_SetPath("");
        NativeLog_Print("before\n");
        EXPECT_EQ(NativeLog_SetPath(std::string(512, 'x').c_str()), 0);
        NativeLog_Open("VEK");
        EXPECT_EQ(NativeLog_SetPath("late.log"), 0);
        NativeLog_PrintError("one %s\n", "two");
        NativeLog_PrintText("100%s\n");
        NativeLog_Print("%s", std::string(5000, 'y').c_str());
        NativeLog_Close();
        NativeConsole_PrintLine("disc");
    });
    EXPECT_TRUE(textOf(folder / "VEK.log").ends_with("before\none two\n100%s\n" + std::string(4095, 'y'))) << "what came before it was open is there, too";
    EXPECT_EQ(textOf(folder / "err"), "[VEK Native] Error: log path is too long\none two\n");
    EXPECT_EQ(textOf(folder / "out"), "before\n100%s\n" + std::string(4095, 'y') + "[VEK Native] disc\n");
}
