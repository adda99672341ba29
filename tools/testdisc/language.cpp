/*
 * Writes the file of the game's texts: a header, a table of 1024 offsets and then the texts, each
 * ended by a zero byte. The function texts() collects the known ones in a map from text number to
 * string, taken from a fixed list, the character table, the bosses and the hints. Language_File()
 * goes through the numbers in order, looks each one up and writes a numbered placeholder where the
 * map has none, so every offset leads to a string.
 */
#include "language.h"
#include "core/ids/text.h"
#include <map>
#include <string>

namespace {
// The table has this many entries whatever texts() returns. A text with the number 1024 or higher
// would be in the map but would silently stay out of the file.
constexpr int Count = 1024;
struct Header {
    i32 count;
    u32 table;  // offset of the list of the texts' offsets, which count from the file's start
};

// Keeps the first letter of each word and makes the other capitals from A to Z small: "AB CD"
// becomes "Ab Cd". Only a space begins a new word, so "A-B" becomes "A-b". The loop starts at 1
// because each step looks at the character before it; an empty name comes back empty.
std::string titleCase(std::string_view name) {
    std::string out(name);
    for (std::size_t i = 1; i < out.size(); ++i)
        if (out[i - 1] != ' ' && out[i] >= 'A' && out[i] <= 'Z') out[i] = char(out[i] - 'A' + 'a');
    return out;
}

// The numbers decide where the texts go, not the order of the entries, so gaps such as the one
// between 7 and 14 do no harm. Of two entries with the same number the later one would win.
struct HintTexts {
    int number;
    const char *title, *text;
};
constexpr HintTexts Hints[] = {
    {0, "WELCOME", "Five gates, sixteen tracks and one champion. Drive onto a glowing pad to race, and win to light it up."},
    {1, "CRATES", "Every crate with a question mark holds something useful. Or something that is useful behind you."},
    {2, "FRUIT", "Ten fruit make you faster and your weapons stronger. Whoever is hit loses some."},
    {3, "THE GARAGE", "The owner of this garage races only those who hold every trophy of his hub."},
    {4, "THE LAST GARAGE", "Four keys open this one. Come back when you hold them all."},
    {5, "A KEY IS MISSING", "This gate wants a key. Beat the boss of this hub and he will hand you his."},
    {6, "SAVE POINT", "Stop in front of the screen, and your adventure is written down."},
    {7, "AN OPEN GATE", "The gate is open for good. Behind it wait new tracks and a new boss."},
    {14, "RELICS", "Won tracks have a second race: alone, against the clock. Break the crates with numbers to stop it."},
    {15, "TOKENS", "Find the letters V, E and K on a won track and still come in first: that is worth a token."},
    {16, "GEM CUPS", "Four tokens of one colour open the cup of that colour."},
    {17, "ARENAS", "In the arenas all crystals have to be found before the time is up."},
    {18, "TWO KEYS", "Two keys turn in this gate. Yours are still too few."},
    {22, "A TROPHY", "Four trophies of a hub bring its boss out of his garage."},
    {23, "A KEY", "A key! The gates of the hubs ask for them."},
    {24, "THE FIRST WIN", "Well driven! Your prize is counted above, and the save point keeps it."},
    {25, "SLIDING", "Hop into a bend and hold the button: the kart slides. Press the other one when the smoke turns dark."},
    {26, "JUMPS", "Hop at the edge of a ramp. The longer you fly, the better the push when you land."},
    {27, "THE START", "Press the throttle just before the light turns green, not sooner."},
    {28, "SHIELDS", "A shield swallows one hit. Throw it when you have somebody in sight."},
    {29, "SHORT CUTS", "Not every road is on the map. Look for gaps in the walls."},
};

std::map<int, std::string> texts() {
    using namespace ids::Text;
    // If a number stood twice in this list, the map would keep the first entry. The assignments
    // after the list, in contrast, replace what is already there.
    std::map<int, std::string> out{
        {PauseResume, "RESUME"},
        {PauseQuit, "QUIT"},
        {PauseHintsVillain, "KOLO HINTS"},
        {PauseHintsHelper, "ZENO HINTS"},
        {PauseOptions, "OPTIONS"},
        {Time, "TIME"},
        {PausePage5, "PROGRESS"},
        {PausePage6, "RELICS AND KEYS"},
        {GemCup0, "RED GEM CUP"},
        {GemCup0 + 1, "GREEN GEM CUP"},
        {GemCup0 + 2, "BLUE GEM CUP"},
        {GemCup0 + 3, "YELLOW GEM CUP"},
        {GemCup0 + 4, "PURPLE GEM CUP"},
        {Lap, "LAP"},
        {Place1, "ST"},
        {Place1 + 1, "ND"},
        {Place1 + 2, "RD"},
        {Place1 + 3, "TH"},
        {MainTimeTrial, "TIME TRIAL"},
        {MainArcade, "ARCADE"},
        {SelectCharacter, "SELECT CHARACTER"},
        {GhostNew, "NEW GHOST"},
        {GhostDimmed, "CANNOT BE USED"},
        {ArcadeCup0, "DUNE CUP"},
        {ArcadeCup0 + 1, "STONE CUP"},
        {ArcadeCup0 + 2, "FROST CUP"},
        {ArcadeCup0 + 3, "STORM CUP"},
        {Empty, "EMPTY"},
        {PausedTitle, "PAUSED"},
        {TrophyRace, "TROPHY RACE"},
        {RelicRace, "RELIC RACE"},
        {CrystalChallenge, "CRYSTAL CHALLENGE"},
        {Total, "TOTAL"},
        {YourTime, "YOUR TIME"},
        {Sapphire, "SAPPHIRE"},
        {GoldRelic, "GOLD"},
        {PlatinumRelic, "PLATINUM"},
        {EnterName, "ENTER YOUR NAME"},
        {NameSave, "SAVE"},
        {NameDone, "DONE"},
        {NameCancel, "CANCEL"},
        {HitsLanded, "HITS LANDED"},
        {HitsTaken, "HITS TAKEN"},
        {Easy, "EASY"},
        {Easy + 1, "MEDIUM"},
        {Easy + 2, "HARD"},
        {BestLap, "BEST LAP"},
        {BestTimes, "BEST TIMES"},
        {RaceNumber, "RACE"},
        {TokenRace, "VEK CHALLENGE"},
        {HintsHelper, "ZENO'S HINTS"},
        {HintsVillain, "KOLO'S HINTS"},
        {HintsExit, "EXIT"},
        {DemoCaption, "DEMO"},
        {StartBanner, "START"},
        {FinalLap, "FINAL LAP!"},
    };
    for (int i = 0; i < ids::CharacterCount; ++i) out[CharacterName0 + i] = titleCase(ids::CharacterTable[std::size_t(i)].name);
    // Here the names stay as the table spells them, without titleCase.
    for (std::size_t i = 0; i < ids::CharacterOfBoss.size(); ++i)
        out[BossRace0 + int(i)] = std::string(ids::CharacterTable[std::size_t(ids::CharacterOfBoss[i])].name) + " RACE";
    // Set after the loop, so this text holds even if the loop has written one for index 5.
    out[BossRace0 + 5] = "FINAL CHALLENGE";
    for (const HintTexts& hint : Hints) {
        // Titles and texts alternate, so each hint takes two numbers: hint 14 has its title at
        // HintTitle0 + 28 and its text at HintTitle0 + 29.
        out[HintTitle0 + 2 * hint.number] = hint.title;
        out[HintTitle0 + 2 * hint.number + 1] = hint.text;
    }
    return out;
}
}  // namespace

Blob Language_File() {
    const std::map<int, std::string> known = texts();
    // The offsets come before the texts in the file, so the texts gather in letters until the
    // table is complete.
    Blob out, letters;
    Blob_Add(out, Header{Count, sizeof(Header)});
    for (int i = 0; i < Count; ++i) {
        const auto text = known.find(i);
        const std::string shown = text == known.end() ? "TEXT " + std::to_string(i) : text->second;
        // The size of letters is where this text will begin, so it must be read before the text is
        // appended. The first offset is 8 + 1024 * 4 = 4104; if that text were "LAP", 4 bytes with
        // its zero, the second would be 4108.
        Blob_Add(out, u32(sizeof(Header) + Count * sizeof(u32) + letters.size()));
        letters.insert(letters.end(), shown.c_str(), shown.c_str() + shown.size() + 1);
    }
    Blob_Add(out, letters);
    return out;
}
