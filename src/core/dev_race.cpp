/*
 * Turns environment variables into one DevRaceSettings that the rest of the program shares. The
 * first call of DevEnv_RaceSettings loads it, and later calls return the same object, which
 * callers may change. Loading goes from the race number over the mode to the lists, because each
 * step can depend on or replace what the one before it set. The parsers for number lists and pad
 * scripts keep no state and stop at the first text they can't read.
 */
#include "core/dev_race.h"
#include "platform/plat.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <string_view>

namespace {
constexpr int LastCup = 4, LastArena = 24, CustomTrackLevel = 6;
constexpr std::size_t MostCups = 8, MostRaces = 16, MostHopPoints = 64;

void readMode(DevRaceSettings& s) {
    const char* const value = std::getenv("VEK_DEV_MODE");
    const std::string_view mode = value ? value : "";
    s.timeTrial = mode == "tt";
    s.cupMode = mode == "cup";
    if (mode == "arcadecup" && s.race < 0) s.race = 0;  // any level makes a race start; the cup then chooses its own levels
    // A set VEK_DEV_PROFILE is enough for an adventure, even if its value is later refused as a
    // profile number.
    s.adventure = s.cupMode || mode == "adv" || mode == "boss" || mode == "crystal" || std::getenv("VEK_DEV_PROFILE");
}

void readLists(DevRaceSettings& s) {
    if (s.cupMode) {
        const char* const cups = DevEnv_Value("VEK_DEV_CUPS");
        s.cups = DevEnv_ParseNumbers(cups ? cups : "4", LastCup, MostCups, false);
        s.podiumFile = std::getenv("VEK_DEV_PODIUM");
        if (!s.cups.empty() && s.race < 0) s.race = 0;
    } else if (s.adventure) {
        s.races = DevEnv_ParseNumbers(std::getenv("VEK_DEV_RACES"), LastArena, MostRaces, true);
        // An empty list leaves the level from VEK_DEV_RACE in place.
        if (s.races.empty()) return;
        s.race = s.races.front();
        // The first race of the list is already in s.race, so the list goes on with its second
        // entry.
        s.nextRace = 1;
    }
}

void readHopPoints(DevRaceSettings& s) {
    const char* const path = DevEnv_Value("VEK_DEV_HOP_AT");
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(path ? Plat_Open(path, "r") : nullptr, [](std::FILE* f) { return f ? std::fclose(f) : 0; });
    // Reads pairs of numbers until the file ends, something else stands in it, or 64 points are
    // there.
    DevRaceSettings::HopPoint point;
    while (file && s.hopPoints.size() < MostHopPoints && std::fscanf(file.get(), "%d %d", &point.x, &point.z) == 2) s.hopPoints.push_back(point);
}

void readWarp(DevRaceSettings& s) {
    const char* const value = DevEnv_Value("VEK_DEV_WARP");
    int* const w = s.warpValues;
    // All four numbers must be there. Three of them leave the warp off.
    s.warp = value && std::sscanf(value, "%d,%d,%d,%d", &w[0], &w[1], &w[2], &w[3]) == 4;
}

// Unknown letters give 0, so they add no button to a script.
int buttonOf(char letter) {
    static constexpr struct {
        char letter;
        int bit;
    } buttons[] = {{'E', 0x1},   {'Z', 0x8},   {'U', 0x10},  {'R', 0x20},   {'D', 0x40},   {'L', 0x80},   {'2', 0x100},
                   {'V', 0x200}, {'J', 0x400}, {'H', 0x800}, {'T', 0x1000}, {'O', 0x2000}, {'X', 0x4000}, {'S', 0x8000}};
    for (const auto& button : buttons)
        if (button.letter == letter) return button.bit;
    return 0;
}

DevRaceSettings s_settings;
}  // namespace

const char* DevEnv_Value(const char* name) {
    const char* const value = std::getenv(name);
    return value && *value ? value : nullptr;
}
int DevEnv_Number(const char* name, int unset) {
    const char* const value = DevEnv_Value(name);
    return value ? std::atoi(value) : unset;
}

std::vector<int> DevEnv_ParseNumbers(const char* list, int most, std::size_t limit, bool suffixes) {
    std::vector<int> numbers;
    while (list && numbers.size() < limit) {
        char* end = nullptr;
        const long number = std::strtol(list, &end, 10);
        if (end == list) break;
        const bool reverse = suffixes && *end == 'r';
        // Given "3,7r,30" with a most of 24 and suffixes, the result is 3 and 0x107. The 30 is
        // left out and doesn't count towards the limit.
        if (number >= 0 && number <= most) numbers.push_back(int(number) + (reverse ? ReverseRace : 0));
        list = end + reverse;
        // Steps over a single comma. A second one in a row stops the list, since no number begins
        // there.
        list += *list == ',';
    }
    return numbers;
}

void DevEnv_LoadRaceSettings() {
    // Everything is gathered in a fresh object and moved over at the end, so a reload keeps
    // nothing from the earlier values.
    DevRaceSettings s;
    s.loaded = true;
    s.race = DevEnv_Number("VEK_DEV_RACE", -1);
    s.customTrack = std::getenv("VEK_DEV_CUSTOM");
    if (s.customTrack && s.race < 0) s.race = CustomTrackLevel;
    readMode(s);
    readLists(s);
    const int profile = DevEnv_Number("VEK_DEV_PROFILE", -1);
    s.profile = profile >= 0 && profile <= 3 ? profile : -1;

    s.laps = DevEnv_Number("VEK_DEV_LAPS", 0);
    s.autopilot = Autopilot(DevEnv_Number("VEK_DEV_AUTOPILOT", 0));
    s.autopilotLane = DevEnv_Number("VEK_DEV_AUTOPILOT_LANE", 0);
    s.hopEveryMs = DevEnv_Number("VEK_DEV_HOP_MS", 0);
    readHopPoints(s);
    s.exitAfterRace = DevEnv_Number("VEK_DEV_EXIT_AFTER_RACE", 0);
    s.ghostIn = std::getenv("VEK_DEV_GHOST_IN");
    s.ghostOut = std::getenv("VEK_DEV_GHOST_OUT");
    s.traceFile = std::getenv("VEK_DEV_TRACE");
    s.driverDumpFile = std::getenv("VEK_DEV_DRIVER_DUMP");
    s.resultsFile = std::getenv("VEK_DEV_RESULTS");
    s.resultsAtMs = DevEnv_Number("VEK_DEV_RESULTS_MS", 30000);
    readWarp(s);
    s.players = std::clamp(DevEnv_Number("VEK_DEV_PLAYERS", 1), 1, 4);
    s_settings = std::move(s);
}

DevRaceSettings& DevEnv_RaceSettings() {
    if (!s_settings.loaded) DevEnv_LoadRaceSettings();
    return s_settings;
}
int DevEnv_CharacterSelect() {
    // Read once for the whole run. DevEnv_LoadRaceSettings doesn't refresh it, unlike timeTrial in
    // the next line.
    static const bool wanted = DevEnv_Number("VEK_DEV_CHARACTER_SELECT", 0) > 0;
    return wanted ? 1 + DevEnv_RaceSettings().timeTrial : 0;
}
int DevEnv_Race() { return DevEnv_RaceSettings().race; }
int DevEnv_Players() { return DevEnv_RaceSettings().players; }

// Entries may overlap, and their buttons are joined. In "10:X:5,12:L" with a default length of 3,
// X is held from 10 to 14 and L from 12 to 14, so time 12 gives 0x4000 | 0x80 = 0x4080.
int DevPad_ParseScript(const char* script, int time, int defaultLength) {
    int held = 0;
    while (script && *script) {
        char* end = nullptr;
        const long start = std::strtol(script, &end, 10);
        if (end == script || *end != ':') break;
        int buttons = 0;
        for (script = end + 1; *script && *script != ':' && *script != ','; ++script) buttons |= buttonOf(*script);
        long length = defaultLength;
        if (*script == ':') {
            length = std::strtol(script + 1, &end, 10);
            script = end;
        }
        // The end is exclusive, so a length of 0 never holds anything.
        if (time >= start && time < start + length) held |= buttons;
        if (*script != ',') break;
        ++script;
    }
    return held;
}
