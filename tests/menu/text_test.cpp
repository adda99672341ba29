/*
 * Checks how texts are cut, wrapped and scrolled to fit their boxes, and which words the options
 * show for a setting. The drawing functions write into Paper's entry, so tests can count the
 * glyphs and measure where they lie. One character is taken to be 13 wide. Tests that change
 * g_rendererOptions or g_settings put the old values back at the end, since later tests share
 * them.
 */
#include "core/ids/icon.h"
#include "game/engine/picture/font.h"
#include "game/engine/text/game_text.h"
#include "menu/pages/options_pages.h"
#include "menu/text/menu_text.h"
#include "menu/text/option_text.h"
#include "menu/text/ui_text.h"
#include "renderer/renderer.h"
#include "tests/support/paper.h"

#include <gtest/gtest.h>
#include <set>

TEST(ClientText, LinesEndAtSpacesOrWithinLongWords) {
    // Nine characters hold "one two t", so the line ends at the last space, after 7. A first word
    // that is too long is cut where the line is full. With fullLines a long word starts on the
    // current line and fills it up to 8, instead of leaving "a" alone. Even a width of 0 takes one
    // character, so a caller that goes on line by line gets ahead.
    const struct {
        const char* text;
        int characters;  // characters that fit into a line
        bool fullLines;
        std::size_t length;
    } cases[] = {{"one two three", 9, false, 7}, {"one two", 20, false, 7},  {"abcdefghijkl", 5, false, 5}, {"a bcdefghijkl", 8, false, 1},
                 {"a bcdefghijkl", 8, true, 8},  {"one\ntwo", 20, false, 3}, {"wide", 0, false, 1},         {"", 5, false, 0}};
    for (const auto& c : cases) EXPECT_EQ(Line_Length(c.text, {13 * c.characters, 100, c.fullLines}), c.length) << c.text;
}

TEST(ClientText, LongTextsAreCountedAndCut) {
    Paper paper;
    const TextWindow window = {0, 0, 13 * 8, 2, 1, 0, true};
    EXPECT_EQ(Menu_DrawTextBlock("", window, paper.entry), 0);
    // The count is that of the whole text, "aaaa bbb", "cccc ddd" and "eeee fff", without the
    // empty line. Only two lines are drawn, with 7 glyphs each.
    EXPECT_EQ(Menu_DrawTextBlock("aaaa bbb\n\ncccc ddd eeee fff", window, paper.entry), 3);
    EXPECT_EQ(paper.glyphs().size(), 14u) << "two lines, spaces have no glyph";
    paper.clear();
    EXPECT_EQ(Menu_DrawTextBlock("aaaa bbb cccc ddd eeee fff gggg", window, paper.entry), 4);
    for (const Paper::Shape& glyph : paper.glyphs()) EXPECT_LE(glyph.rect.x + glyph.rect.width, window.width);
}

TEST(ClientText, NothingLeavesItsBox) {
    Paper paper;
    for (const TextMode mode : {TextMode::Cut, TextMode::Cycle, TextMode::OnePass}) {
        paper.clear();
        UiText_DrawClipped("A LONG NAME THAT DOES NOT FIT", {100, 50, 120, ids::Font::Small, 0, mode, 3}, paper.entry);
        EXPECT_FALSE(paper.glyphs().empty());
        if (mode != TextMode::Cut) continue;
        for (const Paper::Shape& glyph : paper.glyphs()) EXPECT_LE(glyph.rect.x + 13, 100 + 120);
    }
    // The text sticks out by 4 here. Cycle is still at its end after 2599 ms and back at the start
    // at 2600, OnePass stays at the end, and Cut doesn't move.
    const struct {
        TextMode mode;
        i32 ms, offset;
    } scrolls[] = {{TextMode::Cycle, 1500, 0},  {TextMode::Cycle, 1600, 4},   {TextMode::Cycle, 2599, 4},   {TextMode::Cycle, 2600, 0},
                   {TextMode::OnePass, 500, 0}, {TextMode::OnePass, 1400, 2}, {TextMode::OnePass, 9000, 4}, {TextMode::Cut, 9000, 0}};
    for (const auto& s : scrolls) EXPECT_EQ(UiText_ScrollOffset(s.mode, 4, s.ms), s.offset) << s.ms;
}

TEST(ClientText, AWidePictureHasRoomForMore) {
    Paper paper;
    const int before = g_rendererOptions.aspect;
    for (const int isWide : {0, 1}) {
        paper.clear();
        g_rendererOptions.aspect = isWide;
        UiText_DrawClipped("TWENTYLETTERSINALINE", {100, 50, 200, ids::Font::Small}, paper.entry);
        // The narrow picture has 13 letters and the dots, the wide one all 20 letters in a box of
        // the same width.
        EXPECT_EQ(paper.glyphs().size(), isWide ? 20u : 16u) << "as many as fit, and three dots";
    }
    g_rendererOptions.aspect = before;
}

TEST(ClientText, HintsBreakWhereTheyHaveTo) {
    Paper paper;
    // Lines are counted by the different heights of their glyphs. An empty line has no glyph and
    // doesn't count, so "\nBelow" is one line.
    const auto linesOf = [&paper](const char* text) {
        std::set<i32> lines;
        paper.clear();
        Menu_DrawHint(text, paper.entry);
        for (const Paper::Shape& glyph : paper.glyphs()) {
            lines.insert(glyph.rect.y);
            EXPECT_GE(glyph.rect.x, 256 - HintWidth / 2) << text;
            EXPECT_LE(glyph.rect.x + 13, 256 + HintWidth / 2 + 1) << text;
        }
        return lines.size();
    };
    EXPECT_EQ(linesOf("\nBelow"), 1u);
    EXPECT_EQ(linesOf("One\nand another"), 2u);
    EXPECT_EQ(linesOf("For a room elsewhere: all installed tracks that anybody can have."), 2u);
    EXPECT_EQ(linesOf("For a room elsewhere: all of the installed\ntracks"), 2u);
}

TEST(ClientText, SettingsAsTheOptionsShowThem) {
    Paper paper;
    const Settings before = g_settings;
    g_settings = {};
    const auto shown = [](const char* key, const OptionContext& context = {}) {
        for (const ConfigEntry& entry : Config_Table())
            if (std::string_view(entry.key) == key) return Options_ValueText(entry, false, context).text;
        // None of the comparisons below expects this text, so a key missing from the table fails
        // there.
        return std::string("no such key");
    };
    g_settings.trapDuration = 35;
    g_settings.aiDifficulty = 120;
    g_settings.renderScale = 0;
    EXPECT_EQ(shown("trap_duration"), "15 SEC");
    EXPECT_EQ(shown("ai_difficulty"), "EASY") << "equally near: the lower one";
    EXPECT_EQ(shown("render_scale"), "NATIVE");
    EXPECT_EQ(shown("slot"), "SLOT NAME");
    std::strcpy(g_settings.password, "secret");
    EXPECT_EQ(shown("password").find("secret"), std::string::npos);
    EXPECT_EQ(shown("camera_far"), "NEAR");
    EXPECT_EQ(shown("death_link"), "SEED");
    OptionContext seed;
    // A loaded seed's values go before the player's settings, and solo play goes before the seed.
    seed.seedLoaded = true;
    seed.seedDeathLink = 3;
    seed.seedSends = 2;
    EXPECT_EQ(shown("death_link", seed), "SEED: RACE LOSS");
    EXPECT_EQ(shown("dl_send_hit", seed), "SEED: ON");
    EXPECT_EQ(shown("dl_send_fall", seed), "SEED: OFF");
    seed.playsSolo = true;
    EXPECT_EQ(shown("death_link", seed), "OFF IN SOLO");
    g_settings = before;
}

TEST(ClientText, EverySettingOfAPageHasHelpThatFits) {
    for (const OptionsPage& page : OptionsMenu_BuildLayout()) {
        EXPECT_TRUE(page.open || !page.items.empty()) << page.name;
        for (const ConfigEntry* const entry : page.items) {
            const auto help = Options_FindHelp(entry->key);
            // This has to stop the test, because help is dereferenced next.
            ASSERT_TRUE(help) << entry->key;
            for (const char* const line : {help->line1, help->line2}) EXPECT_LE(Font_MeasureAll(line, ids::Font::Small), 472) << line;
        }
    }
}

TEST(ClientText, UserTextsBreakAtSpaces) {
    std::vector<QueuedLine> queue;
    // A line holds 34 characters. "a first part of a long line and" has 31, and " the" would make
    // it 35. Spaces at the start are dropped, the tab becomes a space and brackets become angle
    // ones.
    Text_QueueWrappedLines(queue, 1, "  a first part of a long line\tand the [rest]", 7);
    // A word without spaces is cut after 34, which leaves 6 for a second line. Its number is 1, as
    // lines count from 0 within each text.
    Text_QueueWrappedLines(queue, 2, std::string(40, 'x'), 8);
    // Letters lose their marks. Other characters become one question mark for each code point, not
    // for each byte, so the thumb and its skin tone make two.
    Text_QueueWrappedLines(queue, 3, "J\u00f6rg: \u00dcml\u00e4ut, \u4f60\u597d \U0001F44D\U0001F3FD", 9);
    ASSERT_EQ(queue.size(), 5u);
    EXPECT_EQ(queue[4].text, "Jorg: Umlaut, ?? ??");
    EXPECT_EQ(queue[0].text, "a first part of a long line and");
    EXPECT_EQ(queue[1].text, "the <rest>");
    EXPECT_EQ(queue[2].text.size(), 34u);
    EXPECT_EQ(queue[3].number, 1);
}
