#include "core/log.h"
#include "tests/support/places.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <sys/wait.h>
#include <unistd.h>

// Calls `run` in a child process, since some state of the logs stays until the program ends.
template <class F> static void runApart(const ScratchFolder& folder, F&& run) {
    const pid_t child = fork();
    if (child == 0) {
        const bool ready = chdir(folder.path().c_str()) == 0 && std::freopen("err", "w", stderr) && std::freopen("out", "w", stdout);
        ApLog_Close();  // earlier tests may have left the log open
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

TEST(Log, KeepsTheBeginningAndTheEndOfALongRun) {
    const ScratchFolder folder;
    std::ofstream(folder / "vek-ap.log") << "the run before\n";
    runApart(folder, [] {
        const std::string filler(9999, 'x');
        ApLog_WriteLine("first\n");
        for (int i = 0; i < 2000; ++i) ApLog_WriteLine((std::to_string(i) + ' ' + filler + '\n').c_str());  // writes 20 MB, far more than the log keeps
        ApLog_WriteLine("last\n");
    });
    const std::string log = textOf(folder / "vek-ap.log");
    EXPECT_LT(log.size(), 5'000'000u);
    EXPECT_TRUE(log.starts_with("the run before\nfirst\n0 xxx"));
    EXPECT_TRUE(log.ends_with("x\nlast\n"));
    EXPECT_NE(log.find("\n[...] what stood here was left out"), std::string::npos);
    EXPECT_NE(log.find("\n100 xxx"), std::string::npos);
    EXPECT_NE(log.find("\n1999 xxx"), std::string::npos);
}

TEST(Log, LeavesOutWhatIsSaidAgainAndAgain) {
    const ScratchFolder folder;
    runApart(folder, [] {
        for (int i = 0; i < 50'000; ++i) ApLog_Print("[AP] another seed: %d\n", i);
        ApLog_WriteLine("something else\n");
        usleep(300'000);
        for (const int number : {7, 8}) ApLog_Print("[AP] another seed: %d\n", number);
    });
    const std::string log = textOf(folder / "vek-ap.log");
    EXPECT_LT(std::ranges::count(log, '\n'), 5000);
    EXPECT_TRUE(log.starts_with("[AP] another seed: 0\n[AP] another seed: 1\n"));
    EXPECT_NE(log.find("\nsomething else\n"), std::string::npos);
    EXPECT_NE(log.find("\n[AP] another seed: 7 ("), std::string::npos);
    EXPECT_TRUE(log.ends_with(" like it were left out)\n[AP] another seed: 8\n"));
    long told = std::ranges::count(log, '\n') - 1;
    for (std::size_t at = 0; (at = log.find(" (", at)) != log.npos; ++at) told += std::atoi(log.c_str() + at + 2);
    EXPECT_EQ(told, 50'002) << "with how many were left out";
}

TEST(Log, AFileWithASecondNameGoesOnOnlyIfItIsALog) {
    for (const std::string text : {"[AP LINK] a fault\n", "-----BEGIN PRIVATE KEY-----\n"}) {
        const ScratchFolder folder;
        std::ofstream(folder / "other") << text;
        std::filesystem::create_hard_link(folder / "other", folder / "vek-ap.log");
        runApart(folder, [] { ApLog_Print("[AP] %d\n", 7); });
        EXPECT_EQ(textOf(folder / "vek-ap.log"), (text[0] == '[' ? text : "") + "[AP] 7\n");
    }
}

TEST(Log, RateLimitedLineTellsWhatItLeftOut) {
    const ScratchFolder folder;
    runApart(folder, [] {
        constexpr double Later = 1e12;  // ms; later than any line of earlier tests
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
        for (const char* const title : {"others", ""}) {  // earlier tests may have left a log open or a path set
            NativeLog_Close();
            NativeLog_SetPath("");
            if (*title) NativeLog_Open(title);
        }
        NativeLog_Print("before\n");
        EXPECT_EQ(NativeLog_SetPath(std::string(512, 'x').c_str()), 0);
        NativeLog_Open("VEK");
        EXPECT_EQ(NativeLog_SetPath("late.log"), 0);
        NativeLog_PrintError("one %s\n", "two");
        NativeLog_PrintText("100%s\n");
        NativeLog_Print("%s\n", "a file\n\x1B[31mof a stranger");
        NativeLog_Print("%s", std::string(5000, 'y').c_str());
        NativeLog_Close();
        NativeConsole_PrintLine("disc");
    });
    const std::string rest = "100%s\na file  [31mof a stranger\n" + std::string(4094, 'y') + '\n' + "[VEK Native] disc\n";
    const std::string filed = textOf(folder / "VEK.log"), shown = rest.substr(0, rest.find("[VEK Native]"));
    EXPECT_TRUE(filed.ends_with("before\none two\n" + shown)) << "what came before it was open is there, too";
    EXPECT_EQ(textOf(folder / "err"), "[VEK Native] Error: log path is too long\none two\n");
    EXPECT_EQ(textOf(folder / "out"), "before\n" + rest);
}
