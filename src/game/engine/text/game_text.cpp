/*
 * Looks up texts by number and turns outside text into characters that the game can draw. Low
 * numbers lead to the strings loaded from the disc, and numbers from `ClientText::LevelTitle0` on
 * lead to texts built in here; an unknown number gives an empty string, so callers needn't test
 * for null. The functions for outside text first reduce it to plain letters and then replace or
 * leave out what remains unknown, each by its own rules.
 */
#include "game/engine/text/game_text.h"

#include "core/ids/character.h"
#include "core/ids/level.h"
#include "core/ids/text.h"
#include "core/table.h"
#include "core/utf8.h"
#include "game/engine/game_globals.h"

#include <algorithm>
#include <iterator>

using namespace ids;

namespace {
constexpr auto ClientTexts =
    Table_Of<const char*>({"TRACKER", "QUENNA SHOP", "PLAY SOLO", "MODS", "SPEED", "CLASSIC", "200CC", "TRAVEL", "GHOST REPLAY", "CHALLENGE GHOST"});
constexpr auto MoreClientTexts = Table_Of<const char*>({"RESTART", "SELECT TRACK", "1 PLAYER", "2 PLAYERS", "3 PLAYERS", "4 PLAYERS", "SINGLE RACE", "CUP RACE",
                                                        "CONTINUE", "NOT SAVED YET", "SAVE AND QUIT", "SAVE ADVENTURE",
                                                        // with three or four players, the following texts are shown in a quarter of the screen, so these texts
                                                        // have to be short
                                                        "THE LAST HIT", "WHAT A COMEBACK", "NEVER MISSES", "MASTER OF BOMBS", "POISON MIXER", "HEAVY WHEELS",
                                                        "STOPS THE CLOCK", "MISSILE MAGNET", "FINDS ALL CRATES", "BOMB MAGNET", "SCARES THE WALLS", "ADVENTURE",
                                                        "VERSUS", "BATTLE", "HIGH SCORES", "SCRAPBOOK"});
// These checks tie the length of each list to its range of numbers, but not the order: a new text
// needs its number at the same place in `ClientText`.
static_assert(ClientText::Tracker + std::size(ClientTexts) - 1 == ClientText::ChallengeGhost);
static_assert(ClientText::Restart + std::size(MoreClientTexts) - 1 == ClientText::MainScrapbook);

const char* clientText(i32 id) {
    if (id < ClientText::Tracker) return id < levelTitle(LevelCount) ? LevelTable[std::size_t(id - ClientText::LevelTitle0)].title.data() : "";
    if (id == ClientText::Chat) return "ARCHIPELAGO CHAT";
    if (id == ClientText::KartSetup) return "KART SETUP";
    if (id == ClientText::SaveGhost) return "SAVE GHOST";
    if (id - ClientText::Tracker < i32(std::size(ClientTexts))) return ClientTexts[id - ClientText::Tracker];
    // As an unsigned number, an id below `Restart` becomes very large and fails the range test
    // with the ids that are too high.
    const u32 more = u32(id - ClientText::Restart);
    return more < std::size(MoreClientTexts) ? MoreClientTexts[more] : "";
}

constexpr bool hasLetter(u8 c) { return c > ' ' && c <= 'z' && c != '`'; }
}  // namespace

const char* Text_LookupString(i32 id) {
    if (id >= ClientText::LevelTitle0) return clientText(id);
    const GameState& game = Game();
    const char* const text = id >= 0 && id < game.languageCount ? game.languageStrings[id].get() : nullptr;
    return text ? text : "";
}

const char* Character_DisplayName(i32 character) {
    static constexpr auto Names = Table_Of<const char*>({"DAX", "MALGRIM", "THROK", "MIRREN", "GORVIN", "GATORION", "FROSTBIT", "MEWLA", "DAPPERTON",
                                                         "GRAND OGU", "LOONY LOPE", "SCALY SAL", "TICKARD", "PIP FLIPPER", "FAKE DAX", "ZYROX"});
    static_assert(std::size(Names) == CharacterCount);
    return character >= 0 && character < CharacterCount ? Names[character] : "?";
}

std::string Text_Foreign(std::string_view utf8) {
    constexpr std::string_view Signs = "[]@*^~", Alike = "()a---";
    // The letters are converted first; then each sign found in `Signs` is replaced by the
    // character at the same place in `Alike`, so both strings need the same length.
    std::string text = Utf8_LettersToAscii(utf8);
    for (char& c : text)
        if (const std::size_t sign = Signs.find(c); sign != Signs.npos) c = Alike[sign];
    return text;
}

std::string Text_Capitals(std::string_view utf8, std::size_t most) {
    constexpr std::string_view Marks = "_!%'+,-./0123456789:<=>?";
    std::string out;
    for (char c : Utf8_LettersToAscii(utf8)) {
        if (c >= 'a' && c <= 'z') c = char(c - 'a' + 'A');
        const bool isDrawn = (c >= 'A' && c <= 'Z') || Marks.find(c) != Marks.npos;
        // A space counts as not drawn too, so leading spaces vanish and runs shrink to one:
        // "ab##1" becomes "AB 1".
        if (isDrawn || (!out.empty() && out.back() != ' ')) out += isDrawn ? c : ' ';  // several unknown characters become a single space
    }
    out.resize(std::min(out.size(), most));
    // The cut may fall right behind a space: "AB 1" cut to 3 characters is "AB ", which ends up as
    // "AB".
    if (out.ends_with(' ')) out.pop_back();
    return out;
}

char Text_SanitizeChar(u8 c) {
    switch (c) {
    case '\t':
    case '\n':
    case '\v':
    case '\f':
    case '\r':
    case ' ': return ' ';
    case '(':
    case '[': return '<';
    case ')':
    case ']': return '>';
    case '@': return 'a';
    case '"': return '\'';
    case '*':
    case '^':
    case '_': return '-';
    case ';': return ':';
    default: return hasLetter(c) ? char(c) : '?';
    }
}

std::string Text_FilterDrawable(std::string_view text, std::size_t size) {
    constexpr std::size_t BytesPerLetter = 16;  // enough for every alphabet; the rest of a long text isn't even read
    std::string out;
    // With `size` 8, the text is cut to 128 bytes and at most 7 characters are kept, which leaves
    // room for a closing zero in a buffer of `size` bytes. A `size` of 0 gives an empty text.
    for (const char c : Text_Foreign(Utf8_Cut(text, size * BytesPerLetter)))
        if ((c == ' ' || hasLetter(u8(c))) && out.size() + 1 < size) out += c;
    return out;
}

void Text_QueueWrappedLines(std::vector<QueuedLine>& queue, i32 kind, std::string_view text, i32 value) {
    constexpr std::size_t Longest = 34, EarliestBreak = 16;
    std::string clean;
    for (const char c : Utf8_ToAscii(text)) clean += Text_SanitizeChar(u8(c));
    std::string_view rest = clean;
    // If only spaces are left, the search finds nothing and the whole rest is removed, which ends
    // the loop. An empty or blank text therefore adds no line.
    const auto skipSpaces = [&] { rest.remove_prefix(std::min(rest.find_first_not_of(' '), rest.size())); };
    skipSpaces();
    for (i32 number = 0; !rest.empty(); ++number, skipSpaces()) {
        std::size_t length = rest.size();
        if (length > Longest) {
            // The search includes index 34, because a space there means that exactly 34 characters
            // come before it. A space before index 16 would leave a very short line, so then the
            // word is split at 34: 40 characters whose only space is at 10 become lines of 34 and
            // 6.
            const std::size_t space = rest.rfind(' ', Longest);
            length = space != rest.npos && space >= EarliestBreak ? space : Longest;
        }
        queue.push_back({kind, number, value, std::string(rest.substr(0, length))});
        rest.remove_prefix(length);
    }
}
