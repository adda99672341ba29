// Tests how the command line options are checked.
#include "app/options.h"

#include <gtest/gtest.h>
#include <vector>

TEST(ProgramOptions, UnknownOptionsAreReported) {
    const struct {
        std::vector<const char*> words;
        // Empty where the check must not end the program. An empty value never equals 0, so such a
        // row also demands, further down, that no help was printed.
        std::optional<int> end;
        const char* complaint = "";
    } cases[] = {
        {{}, {}},
        {{"--disc", "--odd name.bin", "--validate-disc"}, {}},
        {{"--disc=a.bin"}, {}, "no option --disc=a.bin"},  // the path must be a separate word
        {{"--fullscreen", "--help"}, 0, "no option --fullscreen"},
        {{"--record", "--toggle", "--detailed", "--perf", "--perf-dir", "out"}, {}},
        {{"--perf-dir", "--disc", "a.bin"}, 1, "--perf-dir needs a path"},
        {{"--perf-dir"}, {}},
        {{"connect", "-x"}, {}},  // -x is taken as an invalid link to a room
        {{"vek-ap://connect?host=a", "", "word"}, {}},
        {{"--help"}, 0},
    };
    for (const auto& one : cases) {
        // The check gets its words as `main` does, so the program's own name has to stand first.
        std::vector<const char*> words = {"vek"};
        words.insert(words.end(), one.words.begin(), one.words.end());
        testing::internal::CaptureStdout();
        testing::internal::CaptureStderr();
        EXPECT_EQ(Options_Check(int(words.size()), words.data()), one.end) << words.back();
        const std::string out = testing::internal::GetCapturedStdout(), errors = testing::internal::GetCapturedStderr();
        // The help must be printed exactly when the result is 0. A row with 1 or with an empty
        // result fails if this line of it is found.
        EXPECT_EQ(out.find("\n  --disc FILE ") != std::string::npos, one.end == 0) << words.back();
        // A row without a complaint demands an empty stderr, so an unexpected warning fails too.
        EXPECT_TRUE(*one.complaint ? errors.find(one.complaint) != std::string::npos : errors.empty()) << errors;
    }
}
