// Which words the command line takes.
#include "app/options.h"

#include <gtest/gtest.h>
#include <vector>

TEST(ProgramOptions, OnlyThoseThatThereAre) {
    const struct {
        std::vector<const char*> words;
        std::optional<int> end;
    } cases[] = {
        {{}, {}},
        {{"--disc", "--odd name.bin", "--validate-disc"}, {}},
        {{"--disc=a.bin"}, 1},
        {{"--record", "--toggle", "--detailed", "--perf", "--perf-dir", "out"}, {}},
        {{"--replay", "run", "--replay-bypass-header"}, {}},
        {{"--replay", "run", "--fast"}, 1},
        {{"--perf-dir"}, {}},
        {{"-"}, 1},
        {{"-vv"}, 1},
        {{"--"}, 1},
        {{"connect", "-x"}, {}},  // a request that is refused stops no start
        {{"vek-ap://connect?host=a", "", "word"}, {}},
        {{"--help"}, 0},
    };
    for (const auto& one : cases) {
        std::vector<const char*> words = {"vek"};
        words.insert(words.end(), one.words.begin(), one.words.end());
        testing::internal::CaptureStdout();
        testing::internal::CaptureStderr();
        EXPECT_EQ(Options_Check(int(words.size()), words.data()), one.end) << words.back();
        const std::string out = testing::internal::GetCapturedStdout(), errors = testing::internal::GetCapturedStderr();
        EXPECT_EQ((one.end == 1 ? errors : out).find("\n  --disc FILE ") != std::string::npos, one.end.has_value()) << words.back();
    }
}
