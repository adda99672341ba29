/*
 * Pins down the text helpers by fixed inputs and exact results. The cases sit mostly at the edges
 * of each rule, such as empty input, the longest allowed token or a cut in mid-word. The wrapping
 * cases go through one helper that turns a whole result into a single string, so lines, their
 * order and overflow are compared at once.
 */
#include "core/one_line.h"
#include "core/text.h"

#include <gtest/gtest.h>

TEST(Text, Utf8IsStrict) {
    // These are first and last code points of the encoded ranges: U+0080, U+0800, U+D7FF and
    // U+E000 on both sides of the surrogates, U+10000 and U+10FFFF.
    for (const char* good : {"", "a", "\xC2\x80", "\xE0\xA0\x80", "\xED\x9F\xBF", "\xEE\x80\x80", "\xF0\x90\x80\x80", "\xF4\x8F\xBF\xBF"})
        EXPECT_TRUE(Utf8_IsValid(good)) << good;
    // Covers a lone continuation byte, overlong forms, the surrogate U+D800, values above
    // U+10FFFF, and sequences that end or break off too early.
    for (const char* bad : {"\x80", "\xC0\x80", "\xC1\xBF", "\xE0\x9F\xBF", "\xED\xA0\x80", "\xF0\x8F\xBF\xBF", "\xF4\x90\x80\x80", "\xF5\x80\x80\x80", "\xC3",
                            "\xE2\x82", "\xE2\x82x", "a\xFF"})
        EXPECT_FALSE(Utf8_IsValid(bad)) << bad;
}

TEST(Text, SmallTestsAndCopies) {
    EXPECT_EQ(Str_Trim(" \t a b\r\n"), "a b");
    EXPECT_EQ(Str_Trim(" \n"), "");
    EXPECT_TRUE(Str_ContainsNoCase("Crystal Cave", "CAVE") && Str_ContainsNoCase("x", ""));
    // An empty needle is found in "x" but not in an empty text.
    EXPECT_FALSE(Str_ContainsNoCase("", "") || Str_ContainsNoCase("Cave", "Caves"));
    EXPECT_EQ(Str_SanitisePrintable24("  \x01K\xC3\xA9n  "), "Kn");
    // The 24th character is the blank, so the cut must come before the trimming, which leaves 23
    // letters.
    EXPECT_EQ(Str_SanitisePrintable24("abcdefghijklmnopqrstuvw xyz"), "abcdefghijklmnopqrstuvw");
    EXPECT_TRUE(Str_IsIdentifierToken("a_B.9:/+-") && Str_IsIdentifierToken(std::string(64, 'a')));
    EXPECT_FALSE(Str_IsIdentifierToken("") || Str_IsIdentifierToken(std::string(65, 'a')) || Str_IsIdentifierToken("a b"));
    EXPECT_EQ(Url_PercentEncode("a b~\xC3\xA9/"), "a%20b~%C3%A9%2F");
    EXPECT_EQ(Path_JoinNormalized("base", "\\\\a\\b"), "base/a/b");
    // Three results are joined here: "a", then "b\..", which shows that a base with nothing to
    // join stays unaltered, then "c/d" with a single slash.
    EXPECT_EQ(Path_JoinNormalized("", "/a") + Path_JoinNormalized("b\\..", "") + Path_JoinNormalized("c/", "d"), "ab\\..c/d");
}

TEST(Text, OneLineSteersNoTerminal) {
    EXPECT_EQ(Text_OneLine("gr\xC3\xBCn\n"), "gr\xC3\xBCn\n");
    // Just the last newline survives; the inner "\n", "\r" and "\n" each become one blank.
    EXPECT_EQ(Text_OneLine("a\nb\r\n\n"), "a b  \n");
    // The two bytes of U+009B become two blanks, while U+00A0 and the lone lead byte at the end
    // are kept.
    EXPECT_EQ(Text_OneLine("\x1B[31m\x7F\xC2\x9B\xC2\xA0\xC2"), " [31m   \xC2\xA0\xC2");
    EXPECT_EQ(Text_OneLine(""), "");
}

// Width is counted in bytes here. Each line ends in "|", and "!" follows if the text did not fit.
static std::string wrapped(std::string_view text, int maxWidth, int maxLines, bool breakWords = false) {
    const WrappedText result = Text_WrapLines(
        text, maxWidth, [](std::string_view part) { return static_cast<int>(part.size()); }, maxLines, breakWords);
    std::string shown;
    for (int i = 0; i < result.lineCount; ++i) shown.append(result.lines[i]).append("|");
    return shown + (result.overflow ? "!" : "");
}

// With whole words, "one two three four" at width 14 becomes 7 and 10 characters instead of 13 and
// 4. With breakWords each line is filled as far as it goes. A word wider than the line is cut
// either way, and width 0 still puts one character on each line but reports overflow.
TEST(Text, WrapsAtSpacesIntoLinesOfSimilarLength) {
    const struct {
        const char* text;
        int width, lines;
        bool breakWords;
        const char* shown;
    } cases[] = {
        {"", 5, 3, false, "|"},
        {"  hello  ", 9, 3, false, "hello|"},
        {"one two three four", 14, 3, false, "one two|three four|"},
        {"one two three four", 14, 3, true, "one two three|four|"},
        {"abcdefgh ij", 5, 4, false, "abcde|fgh|ij|"},
        {"abcdefgh ij", 5, 4, true, "abcde|fgh i|j|"},
        {"one two three", 5, 2, false, "one|two|!"},
        {"ab", 0, 5, false, "a|b|!"},
    };
    for (const auto& c : cases) EXPECT_EQ(wrapped(c.text, c.width, c.lines, c.breakWords), c.shown);
}
