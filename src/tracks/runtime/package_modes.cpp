/*
 * Decides the usable lap count of a package and combines it with the level report into a yes or no
 * for each kind of race. The report is asked first, so its own refusal text stands, and the lap
 * count is read after it passes.
 */
#include "tracks/runtime/package_modes.h"

#include "tracks/refused_file.h"
#include "tracks/store/known_tracks.h"
#include "tracks/store/race_files.h"

static constexpr i32 DefaultLaps = 3, MostLaps = 7;

i32 VerifiedPackage_ReadLaps(const VerifiedPackage& package, std::string* error) {
    if (error) error->clear();
    const i32 laps = package.manifest.file("race_settings") ? CustomPackage_GetRaceLaps(package, error) : DefaultLaps;
    if (laps > MostLaps) {
        if (error) *error = "Authored laps exceed the engine's seven-lap timing storage";
        return 0;
    }
    // A count of 0 stays 0 even for a listed pair of files, so the list can't rescue an unusable
    // count. With a pair on the list, 5 laps become 1.
    return laps && KnownTracks_IsPairOf(g_knownTracks.lapTerrainPairs, package.report.levSha256, package.report.vrmSha256) ? 1 : laps;
}

static bool checkLaps(const VerifiedPackage& package, std::string* refusal, std::string* reason = nullptr) {
    if (VerifiedPackage_ReadLaps(package, reason)) return true;
    if (refusal) *refusal = "Lap count not supported";
    return false;
}

bool VerifiedPackage_CheckRaceMode(const VerifiedPackage& package, std::string* refusal) {
    return LevelReport_IsRaceReady(&package.report, refusal) && checkLaps(package, refusal);
}

bool VerifiedPackage_CheckLapMode(const VerifiedPackage& package, std::string* refusal) {
    std::string reason;
    if (!LevelReport_IsLapReady(&package.report, refusal)) return false;
    // `refusal` gets the general sentence for the player, while `reason` keeps the detail for the
    // log.
    if (checkLaps(package, refusal, &reason)) return true;
    RefusedFile refused(Made::Package, "assets/tracks/packages/" + package.manifest.pin, PlacedRefusal(reason.c_str(), "race_settings"));
    refused.setTitle(package.manifest.title);
    refused.log();
    return false;
}
