// Developer switches, read from environment variables, that start and drive races.
#pragma once
#include "core/types.h"
#include <string>
#include <vector>

// HandsOff: no buttons in races with laps; Careful: brakes for bends; Sliding: slides, boosts and fires
enum class Autopilot { Off, Steers, HandsOff, Careful, Sliding };

struct DevRaceSettings {
    bool loaded = false;
    int race = -1;  // level to begin with, except for cups; -1: none. `ReverseRace` is added for a relic race
    bool timeTrial = false, adventure = false, cupMode = false;
    std::vector<int> cups, races;
    std::size_t nextCup = 0, nextRace = 0;
    bool podiumPending = false;  // the running cup's podium has not been written to `podiumFile` yet
    const char *customTrack = nullptr, *podiumFile = nullptr;
    int profile = -1;  // number of the saved adventure to load, 0 to 3; -1: none
    int laps = 0;      // 0: the usual number of laps
    Autopilot autopilot = Autopilot::Off;
    int autopilotLane = 0;
    int hopEveryMs = 0;
    struct HopPoint {
        int x, z;
    };
    std::vector<HopPoint> hopPoints;
    int exitAfterRace = 0;
    const char *ghostIn = nullptr, *ghostOut = nullptr, *traceFile = nullptr, *driverDumpFile = nullptr, *resultsFile = nullptr;
    int resultsAtMs = 30000;
    bool warp = false;
    int warpValues[4] = {};  // place where the kart is held until two seconds into the race: x, y, z, and the direction in 4096ths of a full turn
    int players = 1;
    int raceMs = 0;  // milliseconds that the race has run, without pauses
};
inline constexpr int ReverseRace = 0x100;

DevRaceSettings& DevEnv_RaceSettings();
void DevEnv_LoadRaceSettings();  // reads the variables again; only tests, which change them, need to call this function
int DevEnv_Race();
int DevEnv_Players();
int DevEnv_CharacterSelect();  // 0: no choice of a racer, 1: before an arcade race, 2: before a time trial

// Reads a list like "3,7r,5". Numbers above `most` are left out. With `suffixes`, an r behind a number adds `ReverseRace`.
std::vector<int> DevEnv_ParseNumbers(const char* list, int most, std::size_t limit, bool suffixes);
// Buttons that a script like "10:X:5,12:L" (start, buttons, length) holds down at `time`. Bits as on the console's pads, but 1 means pressed.
int DevPad_ParseScript(const char* script, int time, int defaultLength);
// Value of a switch; null if it's unset or empty.
const char* DevEnv_Value(const char* name);
int DevEnv_Number(const char* name, int unset);
