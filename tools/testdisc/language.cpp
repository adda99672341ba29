#include "language.h"
#include "core/ids/level.h"
#include "core/ids/text.h"
#include <map>
#include <string>

namespace {
constexpr int Count = 1024;
struct Header {
    i32 count;
    u32 table;  // offsets of the texts from the file's start
};

std::string titleCase(std::string_view name) {
    std::string out(name);
    for (std::size_t i = 1; i < out.size(); ++i)
        if (out[i - 1] != ' ' && out[i] >= 'A' && out[i] <= 'Z') out[i] = char(out[i] - 'A' + 'a');
    return out;
}

std::map<int, std::string> texts() {
    using namespace ids::Text;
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
        {MainAdventure, "ADVENTURE"},
        {MainTimeTrial, "TIME TRIAL"},
        {MainArcade, "ARCADE"},
        {MainVersus, "VERSUS"},
        {MainBattle, "BATTLE"},
        {MainHighScores, "HIGH SCORES"},
        {MainScrapbook, "SCRAPBOOK"},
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
    for (int i = 0; i < ids::LevelCount; ++i)
        if (const std::string_view title = ids::LevelTable[std::size_t(i)].title; !title.empty()) out[ids::levelTitle(i)] = title;
    return out;
}
}  // namespace

Blob Language_File() {
    const std::map<int, std::string> known = texts();
    Blob out, letters;
    Blob_Add(out, Header{Count, sizeof(Header)});
    for (int i = 0; i < Count; ++i) {
        const auto text = known.find(i);
        const std::string shown = text == known.end() ? "TEXT " + std::to_string(i) : text->second;  // a wrong number shows itself
        Blob_Add(out, u32(sizeof(Header) + Count * sizeof(u32) + letters.size()));
        letters.insert(letters.end(), shown.c_str(), shown.c_str() + shown.size() + 1);
    }
    Blob_Add(out, letters);
    return out;
}
