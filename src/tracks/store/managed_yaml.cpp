/*
 * Turns a package record and the checked state of its track into one YAML entry. Texts and sizes
 * are checked first, then the two files are verified again and their digests compared with the
 * state, so that the entry fits the files as they are now. Names come from the record, the pad and
 * crate counts from the fresh report. A failed check gives an empty text.
 */
#include "tracks/store/managed_yaml.h"

#include "tracks/runtime/lev_file.h"
#include "tracks/runtime/level_pair.h"
#include "tracks/store/package_texts.h"
#include "tracks/store/relic_times.h"
#include "tracks/store/track_title.h"

#include <algorithm>
#include <sstream>

static constexpr std::size_t LongestId = 64, LongestName = 128, MostYamlBytes = 4095;
static constexpr u32 StartPositionsOfRace = 8;

// The YAML is written without any escapes, so no text may contain a character that needs one.
static bool isWritable(const PackageRecord& record, const ManagerPackageState& track) {
    // Stands for the fixed parts of the id, "package/" before the key and "/" before the version.
    // These 9 bytes leave 55 of the 64 for key and version together.
    constexpr std::string_view Quoted = "package//";
    const auto isName = [](const std::string& text) {
        // A UTF-8 byte above 127 fails whether char is signed or not, so a title like "Café" is
        // refused.
        const auto isPlain = [](char c) { return c >= ' ' && c <= '~' && c != '"' && c != '\\'; };
        return !text.empty() && text.size() <= LongestName && std::ranges::all_of(text, isPlain);
    };
    const auto fits = [](u64 bytes, u64 most) { return bytes && bytes <= most; };
    // The digest is computed anew and covers the laps, so a record with another number of laps no
    // longer matches the state.
    return PackageRecord_MatchesVerified(record, track) && TrackKey_IsWellFormed(record.key) && Text_IsRevision(record.version) &&
           record.key.size() + record.version.size() + Quoted.size() <= LongestId && isName(record.title) && isName(record.author) &&
           fits(track.levBytes, MostLevBytes) && fits(track.vrmBytes, MostVrmBytes) && PackageIdentity_Digest(record, track) == track.identity;
}

std::string CustomTracksYaml_Build(const PackageRecord& record, const ManagerPackageState& track, const std::optional<TrackRaceData>& relicTimes) {
    LevelReport report;
    if (!isWritable(record, track) || !LevelFiles_VerifyReport(track.levPath, track.vrmPath, report)) return {};
    if (report.levSha256 != track.levSha256 || report.vrmSha256 != track.vrmSha256) return {};
    // Times for a track without time crates are ignored, not refused; they have to be valid only
    // if they get written.
    const bool hasRelic = relicTimes && record.hasRelicCrates;
    if (hasRelic && !RelicTimes_AreValid(*relicTimes)) return {};

    const auto quoted = [](const std::string& text) { return '"' + text + '"'; };
    const auto yes = [](bool is) { return is ? "true" : "false"; };
    const auto file = [&](const char* role, const std::string& sha256, u64 bytes) {
        return std::string("      - {role: ") + role + ", sha256: " + quoted(sha256) + ", bytes: " + std::to_string(bytes) + ", format: vek-" + role +
               ", format_version: 1}\n";
    };
    std::ostringstream yaml;
    // Arcade needs lanes and 8 start positions: with 7 it is false, while ai_nav stays true.
    yaml << "custom_tracks:\n"
         << "  - id: " << quoted("package/" + record.key + "/" + record.version) << "\n    track_key: " << quoted(record.key)
         << "\n    uuid: " << quoted(record.uuid) << "\n    revision: " << quoted(record.version) << "\n    display_name: " << quoted(record.title)
         << "\n    author: " << quoted(record.author) << "\n    laps: " << record.laps
         << "\n    capabilities: {time_trial: true, arcade: " << yes(record.hasLanes && record.startPositions >= StartPositionsOfRace)
         << ", relic: " << yes(hasRelic) << ", vek_tokens: " << yes(record.hasLetters) << ", quenna: " << yes(record.hasQuenna)
         << ", checkpoints: " << record.checkpoints << ", ai_nav: " << yes(record.hasLanes) << ", super_turbo_pads: " << yes(report.counts.superTurboPadQuads)
         << ", weapon_crates: " << report.counts.weaponCrates << "}\n";
    if (hasRelic)
        yaml << "    relic_targets: {sapphire: " << relicTimes->sapphire << ", gold: " << relicTimes->gold << ", platinum: " << relicTimes->platinum << "}\n";
    yaml << "    files:\n" << file("lev", track.levSha256, track.levBytes) << file("vrm", track.vrmSha256, track.vrmBytes) << "    evidence: []\n";
    const std::string text = yaml.str();
    // A text of 4096 bytes is dropped whole, because a cut one could be broken YAML.
    return text.size() <= MostYamlBytes ? text : "";
}
